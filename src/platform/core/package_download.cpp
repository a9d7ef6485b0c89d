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
std::string tagFileOf(const std::string& folder) { return folder + ".zip.tag"; }  // names the archive: address and tag
std::string unpackedPart(const std::string& folder) { return folder + ".part"; }
// A file in each package, with its version and what tells it from others.
constexpr auto kVersionFile = "installed.version";

// Moves a file of the unpacked package into the folder.
void installFile(const fs::path& file, const std::string& folder) {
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
  Files::searchAnew();
}

void searchIn(const std::string& folder) {
  Files::searchFirst(folder);
  Files::searchFirst(folder + "/res");
}

// Files that couldn't be moved into the folder are found where they are.
void searchUnmoved(const std::string& folder) {
  const std::vector<fs::path> unmoved = filesIn(wholePackage(folder));
  if (std::ranges::any_of(unmoved, [](const fs::path& file) { return file != kVersionFile; }))
    searchIn(wholePackage(folder));
}

}  // namespace

// One update. Beside the folder lie the archive, what is unpacked of it, and a whole package on its way into the folder.
struct PackageDownload::Work : Owner {
  PackageDownload& owner;
  const fs::path folder = owner.folder_;
  const fs::path archive = archiveOf(owner.folder_);
  const fs::path part = unpackedPart(owner.folder_);
  // The last update was broken off while it moved files into the folder, and the constructor has moved the rest.
  const bool hasMovedFiles;

  std::string version;
  std::ofstream out;           // the archive
  int64_t received = 0;        // bytes of the archive; below 0 until this link brings the first piece
  int64_t receivedBefore = 0;  // bytes that were there before this link
  // The server has said which file it is, and sent no more than the rest of it.
  bool canGoOn = false;
  // The archive was damaged or replaced, and is fetched from its beginning.
  bool isRepeated = false;
  int percent = -1;

  std::unique_ptr<Unzip> unzip;
  std::vector<fs::path> files;  // of a whole package
  size_t next = 0;              // which of them is moved into the folder next

  explicit Work(PackageDownload& o) : owner(o), hasMovedFiles(wholeVersion(o.folder_) > 0) {
    finishInstall(owner.folder_);
    Http::get(owner.versionUrl_, {}, handler(this, &Work::onVersion));
  }
  // Moves the version's file, which onUnpacked() has left behind, or removes what was unpacked in vain. If the work is
  // broken off while it moves files, the next update or start of the client moves the rest.
  ~Work() {
    const bool isMoving = next < files.size();
    if (!isMoving) finishInstall(owner.folder_);
  }

  void onVersion(const HttpAnswer& answer) {
    version = std::to_string(owner.packageVersion_) + ' ';
    if (answer.isOk()) version += calcMD5(answer.body + owner.packageUrl_ + std::to_string(owner.packageVersion_));
    // Not every server says which version it has: then each package counts as new.
    const bool isInstalled = answer.isOk() && Files::readFile(owner.installed()) == version;
    if (!isInstalled) return fetch();
    if (hasMovedFiles) return finish();
    fail(PackageError::NO_NEW_VERSION);
  }

  // What an earlier link or client has fetched of the same archive isn't fetched again. Only its last byte is, so that
  // the server has something to send.
  void fetch() {
    const std::string tag = Files::readFile(tagFileOf(owner.folder_));
    const std::string address = owner.packageUrl_ + '\n';
    std::error_code error;
    const uintmax_t size = fs::file_size(archive, error);
    HttpBeginning beginning;
    if (!error && size > 0 && tag.starts_with(address)) beginning = {int64_t(size) - 1, tag.substr(address.size())};

    Files::createFolder(folder.parent_path());
    out.open(archive, std::ios::binary | std::ios::app);
    if (!out) return fail(PackageError::CREATE_FILE);

    received = -1;
    receivedBefore = beginning.size;
    Http::download(owner.packageUrl_, beginning, handler(this, &Work::onPiece), handler(this, &Work::onFetched));
  }

  bool onPiece(const HttpPiece& piece) {
    if (received < 0) {  // the first one of this link
      std::error_code ignored;
      fs::resize_file(archive, uintmax_t(piece.at), ignored);
      if (piece.at == 0) Files::writeFile(tagFileOf(owner.folder_), owner.packageUrl_ + '\n' + piece.tag);
      // A server that sends all of it again after a lost link might do so each time. Then the update fails, and the
      // player decides whether to go on: he may pay for what he fetches.
      canGoOn = !piece.tag.empty() && piece.at == receivedBefore;
      receivedBefore = received = piece.at;
    }

    out.write(piece.bytes.data(), std::streamsize(piece.bytes.size()));
    received += int64_t(piece.bytes.size());
    bool good = out && received <= Unzip::largest;
    int newPercent = piece.total > 0 ? int(received * 100 / piece.total) : 0;
    if (good && newPercent != percent) {
      percent = newPercent;
      owner.events_.onProgress(newPercent);
    }
    return good;
  }

  void onFetched(const HttpAnswer& answer) {
    out.close();
    if (!out) return fail(PackageError::CREATE_FILE);

    constexpr int noRest = 416;  // the server has a shorter archive by now, and compares no tags
    if (answer.status == noRest && !isRepeated) {
      isRepeated = true;
      dropArchive(owner.folder_);
      return fetch();
    }
    if (!answer.isOk()) {  // a phone that was away for a minute, or has changed its network, has lost its link
      constexpr int64_t worthALink = 64 << 10;  // bytes
      const bool hasBroughtEnough = received - receivedBefore >= worthALink;
      return canGoOn && hasBroughtEnough ? fetch() : fail(PackageError::NETWORK);
    }

    unzip = std::make_unique<Unzip>(
        archive, part,
        Unzip::Events{owner.events_.onUnpacking, handler(this, &Work::onUnpacked), handler(this, &Work::onDamaged)});
  }

  void onDamaged(const UnzipError& error) {
    logger::error("更新包无法解压：{}", error.what);
    if (error.cannotWrite) return fail(PackageError::CREATE_FILE);
    dropArchive(owner.folder_);
    // What came over two links may be parts of different archives.
    if (receivedBefore > 0 && !isRepeated) {
      isRepeated = true;
      fetch();
    } else {
      fail(PackageError::UNCOMPRESS);
    }
  }

  void onUnpacked() {
    const auto& isWhole = owner.events_.isWhole;
    if (isWhole.alive() && !isWhole(part.string())) return fail(PackageError::INCOMPLETE);
    if (!Files::writeFile((part / kVersionFile).string(), version)) return fail(PackageError::CREATE_FILE);

    std::error_code error;
    fs::rename(part, wholePackage(owner.folder_), error);
    if (error) return fail(PackageError::CREATE_FILE);

    files = filesIn(wholePackage(owner.folder_));
    // The version's file stays there until onSuccess has noted the version elsewhere: if the client ends before, the
    // next one learns it from wholeVersion().
    std::erase(files, kVersionFile);
    Scheduler::add(handler(this, &Work::installSome));
  }

  // A patch has thousands of files, and a phone takes milliseconds for some of them.
  void installSome() {
    constexpr int mostFiles = 100;
    constexpr double longestFrame = 0.01;  // s
    const double begin = Clock::seconds();
    for (int i = 0; i < mostFiles && next < files.size(); ++i) {
      if (Clock::seconds() - begin >= longestFrame) break;
      installFile(files[next], owner.folder_);
      ++next;
    }
    if (next == files.size()) finish();
  }
  void finish() {
    endCalls();
    searchUnmoved(owner.folder_);
    dropArchive(owner.folder_);
    owner.events_.onSuccess();
  }

  void fail(PackageError error) {
    endCalls();
    finishInstall(owner.folder_);  // removes what was unpacked in vain, to make room
    owner.events_.onError(error);
  }
};

PackageDownload::PackageDownload(const std::string& versionUrl, const std::string& folder, const Events& events)
    : versionUrl_(versionUrl),
      folder_((fs::path(folder) / "").parent_path()),  // without a slash at its end
      events_(events) {}
PackageDownload::~PackageDownload() = default;

std::string PackageDownload::installed() const { return folder_ + "/" + kVersionFile; }

void PackageDownload::setPackage(const std::string& url, int version) {
  packageUrl_ = url;
  packageVersion_ = version;
}

void PackageDownload::update() {
  work_.reset();
  work_ = std::make_unique<Work>(*this);
}

void PackageDownload::finishInstall(const std::string& folder) {
  for (const fs::path& file : filesIn(wholePackage(folder))) installFile(file, folder);
  std::error_code ignored;
  if (filesIn(wholePackage(folder)).empty()) fs::remove_all(wholePackage(folder), ignored);
  for (const std::string& left : {removedFiles(folder), unpackedPart(folder)}) fs::remove_all(left, ignored);
}

int PackageDownload::wholeVersion(const std::string& folder) {
  return std::atoi(Files::readFile(wholePackage(folder) + "/" + kVersionFile).c_str());
}

void PackageDownload::dropArchive(const std::string& folder) {
  std::error_code ignored;
  for (const std::string& file : {archiveOf(folder), tagFileOf(folder)}) fs::remove(file, ignored);
}

void PackageDownload::search(const std::string& folder) {
  searchIn(folder);
  searchUnmoved(folder);
}

int64_t PackageDownload::countFiles(const std::string& folder) {
  std::vector<fs::path> unmoved = filesIn(wholePackage(folder));
  std::erase_if(unmoved, [&](const fs::path& file) { return Files::exists((folder / file).string()); });
  return std::ssize(filesIn(folder)) + std::ssize(unmoved);
}

void PackageDownload::remove(const std::string& folder) {
  std::error_code ignored;
  for (const std::string& path : {wholePackage(folder), folder}) {
    fs::rename(path, removedFiles(folder), ignored);
    fs::remove_all(removedFiles(folder), ignored);
  }
  Files::searchAnew();
}

void PackageDownload::deleteVersion() {
  finishInstall(folder_);
  std::error_code ignored;
  fs::remove(installed(), ignored);
  Files::searchAnew();
}
