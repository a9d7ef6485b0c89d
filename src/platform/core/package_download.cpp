#include "platform/core/package_download.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <filesystem>
#include <fstream>

#include "platform/core/clock.h"
#include "platform/core/digest.h"
#include "platform/core/files.h"
#include "platform/core/http.h"
#include "platform/core/log.h"
#include "platform/core/scheduler.h"
#include "platform/core/unzip.h"

namespace fs = std::filesystem;

namespace {

std::vector<fs::path> filesIn(const fs::path& folder) {
  std::vector<fs::path> files;
  std::error_code error;
  for (fs::recursive_directory_iterator at(folder, error), end; at != end; at.increment(error))
    if (!at->is_directory(error)) files.push_back(at->path().lexically_relative(folder));
  return files;
}

// A new file reaches the disk before it takes the place of an older one, so that a dead battery can't leave it empty.
void reachDisk(const fs::path& path) {
  int file = open(path.c_str(), O_RDONLY | O_CLOEXEC);
  if (file < 0) return;
  fsync(file);
  close(file);
}

fs::path wholePackage(const std::string& folder) { return folder + ".whole"; }

bool giveItsPlace(const fs::path& file, const std::string& folder) {
  std::error_code error;
  fs::path place = fs::path(folder) / file;
  fs::create_directories(place.parent_path(), error);
  fs::rename(wholePackage(folder) / file, place, error);
  Files::haveChanged();
  return !error;
}

}  // namespace

// One update. Beside the folder lie the archive, what is unpacked of it, and a whole package on its way into the folder.
struct PackageDownload::Work : Owner {
  PackageDownload& owner;
  const fs::path folder = owner.folder_;
  const fs::path archive = owner.folder_ + ".zip", part = owner.folder_ + ".part";
  std::string version;
  std::ofstream out;
  int64_t received = 0;
  int percent = -1;
  std::unique_ptr<Unzip> unzip;
  std::vector<fs::path> files;  // that were unpacked
  size_t next = 0;              // the next of them to reach the disk, and then to take its place
  bool isMoving = false;

  explicit Work(PackageDownload& o) : owner(o) {
    finishInstall(owner.folder_);
    Http::get(owner.versionUrl_, {}, handler(this, &Work::onVersion));
  }
  ~Work() {
    if (isMoving) finishInstall(owner.folder_);  // old and new files don't go together
    clear();
  }
  void clear() {
    std::error_code ignored;
    for (const fs::path& path : {archive, part}) fs::remove_all(path, ignored);
  }

  void onVersion(const HttpAnswer& answer) {
    // Not every server says which version it has: then each package counts as new.
    version = answer.isOk() ? calcMD5(answer.body + owner.packageUrl_ + std::to_string(owner.packageVersion_)) : "";
    if (answer.isOk() && Files::readFile(owner.installed()) == version) return fail(PackageError::NO_NEW_VERSION);
    clear();
    Files::createFolder(folder);
    out.open(archive, std::ios::binary);
    if (!out) return fail(PackageError::CREATE_FILE);
    Http::download(owner.packageUrl_, handler(this, &Work::onPiece), handler(this, &Work::onFetched));
  }
  bool onPiece(const HttpPiece& piece) {
    out.write(piece.bytes.data(), std::streamsize(piece.bytes.size()));
    received += int64_t(piece.bytes.size());
    bool good = out && received <= Unzip::largest;
    int now = piece.total > 0 ? int(received * 100 / piece.total) : 0;
    if (good && std::exchange(percent, now) != now) owner.events_.onProgress(now);
    return good;
  }
  void onFetched(const HttpAnswer& answer) {
    out.close();
    if (!out) return fail(PackageError::CREATE_FILE);
    if (!answer.isOk()) return fail(PackageError::NETWORK);
    unzip = std::make_unique<Unzip>(
        archive, part, Unzip::Events{{}, handler(this, &Work::onUnpacked), handler(this, &Work::onDamaged)});
  }
  void onDamaged(const UnzipError& error) {
    logger::error("更新包无法解压：{}", error.what);
    fail(error.cannotWrite ? PackageError::CREATE_FILE : PackageError::UNCOMPRESS);
  }
  void onUnpacked() {
    const auto& isWhole = owner.events_.isWhole;
    if (isWhole.alive() && !isWhole(part.string())) return fail(PackageError::INCOMPLETE);
    files = filesIn(part);
    Scheduler::add(handler(this, &Work::frame));
  }

  // A patch has thousands of files, and a phone takes milliseconds for some of them.
  void frame() {
    constexpr int most = 100;
    constexpr double longest = 0.01;
    const double begin = Clock::seconds();
    for (int i = 0; i < most && next < files.size() && Clock::seconds() - begin < longest; ++i, ++next) {
      if (!isMoving)
        reachDisk(part / files[next]);
      else if (!giveItsPlace(files[next], owner.folder_))
        return fail(PackageError::CREATE_FILE);
    }
    if (next < files.size()) return;
    if (isMoving) return finish();
    std::error_code error;
    fs::rename(part, wholePackage(owner.folder_), error);
    if (error) return fail(PackageError::CREATE_FILE);
    isMoving = true;
    next = 0;
  }
  void finish() {
    endCalls();
    isMoving = false;
    std::error_code ignored;
    fs::remove_all(wholePackage(owner.folder_), ignored);
    Files::writeFile(owner.installed(), version);
    clear();
    owner.events_.onSuccess();
  }

  void fail(PackageError error) {
    endCalls();
    std::error_code ignored;
    if (std::exchange(isMoving, false)) fs::remove_all(wholePackage(owner.folder_), ignored);
    clear();
    owner.events_.onError(error);
  }
};

PackageDownload::PackageDownload(const std::string& packageUrl, const std::string& versionUrl,
                                 const std::string& folder, const Events& events)
    : packageUrl_(packageUrl),
      versionUrl_(versionUrl),
      folder_((fs::path(folder) / "").parent_path()),
      events_(events) {}
PackageDownload::~PackageDownload() = default;

std::string PackageDownload::installed() const { return folder_ + "/installed.version"; }
void PackageDownload::setPackage(const std::string& url, int version) {
  packageUrl_ = url;
  packageVersion_ = version;
}
void PackageDownload::update() {
  work_.reset();
  work_ = std::make_unique<Work>(*this);
}
bool PackageDownload::finishInstall(const std::string& folder) {
  bool good = std::ranges::all_of(filesIn(wholePackage(folder)),
                                  [&](const fs::path& file) { return giveItsPlace(file, folder); });
  std::error_code ignored;
  fs::remove_all(wholePackage(folder), ignored);
  return good;
}

void PackageDownload::deleteVersion() {
  std::error_code ignored;
  fs::remove(installed(), ignored);
  Files::haveChanged();
}
