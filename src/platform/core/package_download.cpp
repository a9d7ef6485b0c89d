#include "platform/core/package_download.h"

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

std::string wholePackage(const std::string& folder) { return folder + ".whole"; }
std::string removedFiles(const std::string& folder) { return folder + ".removed"; }
std::string archiveOf(const std::string& folder) { return folder + ".zip"; }
std::string unpackedPart(const std::string& folder) { return folder + ".part"; }

void giveItsPlace(const fs::path& file, const std::string& folder) {
  std::error_code error;
  fs::path place = folder;
  for (const fs::path& name : file) {  // an older package may have had a file where this one has a folder
    if (fs::is_regular_file(place, error)) fs::remove(place, error);
    fs::create_directory(place, error);
    place /= name;
  }
  if (fs::is_directory(place, error)) fs::remove_all(place, error);
  fs::rename(wholePackage(folder) / file, place, error);
  if (error) logger::error("更新文件无法放置：{}：{}", place.string(), error.message());
  Files::haveChanged();
}

void searchIn(const std::string& folder) {
  Files::searchFirst(folder);
  Files::searchFirst(folder + "/res");
}
void searchLeft(const std::string& folder) {
  if (Files::exists(wholePackage(folder))) searchIn(wholePackage(folder));
}

}  // namespace

// One update. Beside the folder lie the archive, what is unpacked of it, and a whole package on its way into the folder.
struct PackageDownload::Work : Owner {
  PackageDownload& owner;
  const fs::path folder = owner.folder_;
  const fs::path archive = archiveOf(owner.folder_), part = unpackedPart(owner.folder_);
  std::string version;
  std::ofstream out;
  int64_t received = 0;
  int percent = -1;
  std::unique_ptr<Unzip> unzip;
  std::vector<fs::path> files;  // of a whole package
  size_t next = 0;              // the next of them to take its place

  explicit Work(PackageDownload& o) : owner(o) {
    finishInstall(owner.folder_);
    Http::get(owner.versionUrl_, {}, handler(this, &Work::onVersion));
  }
  ~Work() {
    if (next < files.size()) finishInstall(owner.folder_);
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
        archive, part,
        Unzip::Events{owner.events_.onUnpacking, handler(this, &Work::onUnpacked), handler(this, &Work::onDamaged)});
  }
  void onDamaged(const UnzipError& error) {
    logger::error("更新包无法解压：{}", error.what);
    fail(error.cannotWrite ? PackageError::CREATE_FILE : PackageError::UNCOMPRESS);
  }
  void onUnpacked() {
    const auto& isWhole = owner.events_.isWhole;
    if (isWhole.alive() && !isWhole(part.string())) return fail(PackageError::INCOMPLETE);
    std::error_code error;
    fs::rename(part, wholePackage(owner.folder_), error);
    if (error) return fail(PackageError::CREATE_FILE);
    files = filesIn(wholePackage(owner.folder_));
    Scheduler::add(handler(this, &Work::frame));
  }

  // A patch has thousands of files, and a phone takes milliseconds for some of them.
  void frame() {
    constexpr int most = 100;
    constexpr double longest = 0.01;
    const double begin = Clock::seconds();
    for (int i = 0; i < most && next < files.size() && Clock::seconds() - begin < longest; ++i, ++next)
      giveItsPlace(files[next], owner.folder_);
    if (next == files.size()) finish();
  }
  void finish() {
    endCalls();
    finishInstall(owner.folder_);
    searchLeft(owner.folder_);
    Files::writeFile(owner.installed(), version);
    clear();
    owner.events_.onSuccess();
  }

  void fail(PackageError error) {
    endCalls();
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

void PackageDownload::finishInstall(const std::string& folder) {
  for (const fs::path& file : filesIn(wholePackage(folder))) giveItsPlace(file, folder);
  std::error_code ignored;
  if (filesIn(wholePackage(folder)).empty()) fs::remove_all(wholePackage(folder), ignored);
  for (const std::string& left : {removedFiles(folder), archiveOf(folder), unpackedPart(folder)})
    fs::remove_all(left, ignored);
}
void PackageDownload::search(const std::string& folder) {
  searchIn(folder);
  searchLeft(folder);
}
void PackageDownload::remove(const std::string& folder) {
  std::error_code ignored;
  for (const std::string& path : {wholePackage(folder), folder}) {
    fs::rename(path, removedFiles(folder), ignored);
    fs::remove_all(removedFiles(folder), ignored);
  }
  Files::haveChanged();
}

void PackageDownload::deleteVersion() {
  std::error_code ignored;
  fs::remove(installed(), ignored);
  Files::haveChanged();
}
