#include "platform/core/unzip.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>
#include <zip.h>

#include <algorithm>
#include <filesystem>
#include <fstream>

#include "platform/core/clock.h"
#include "platform/core/files.h"
#include "platform/core/scheduler.h"

namespace fs = std::filesystem;

namespace {

constexpr uint64_t kMostFiles = 100'000;
constexpr int64_t kBytesPerFrame = 2 << 20;
constexpr int64_t kBytesPerFile = 16 << 10;  // creating one takes as long as writing this many
constexpr double kLongestFrame = 0.01;       // s: some phones take milliseconds for a file

struct Close {
  void operator()(zip_t* zip) const { zip_discard(zip); }
  void operator()(zip_file_t* file) const { zip_fclose(file); }
};

// Some programs on Windows write backslashes.
std::string nameOf(const zip_stat_t& stat) {
  std::string name = stat.name;
  std::ranges::replace(name, '\\', '/');
  return name;
}

// Waits until the disk itself has the file: else a dead battery could leave it empty.
bool reachesDisk(const std::string& path) {
  int file = open(path.c_str(), O_RDONLY | O_CLOEXEC);
  bool good = file >= 0 && fsync(file) == 0;
  if (file >= 0) close(file);
  return good;
}

}  // namespace

struct Unzip::Work : Owner {
  std::string folder;
  Events events;
  std::unique_ptr<zip_t, Close> zip;
  uint64_t fileCount = 0, fileIndex = 0;  // the archive's files, and the place of the one under way
  uint64_t allBytes = 0, doneBytes = 0;   // of all files, and those that are unpacked
  std::unique_ptr<zip_file_t, Close> in;  // the file under way
  std::ofstream out;
  std::string path;        // where that file is written
  uint64_t bytesLeft = 0;  // how many that file still lacks
  int percent = -1;
  UnzipError error;

  Work(const std::string& archive, const std::string& to, const Events& e) : folder(to), events(e) {
    zip.reset(zip_open(archive.c_str(), ZIP_RDONLY, nullptr));
    error.what = zip ? checkList() : "no archive";
    Scheduler::add(handler(this, &Work::unpackSome));
  }

  // Checks the whole list of files before the first one is written. Returns what is wrong with it.
  std::string checkList() {
    fileCount = uint64_t(zip_get_num_entries(zip.get(), 0));
    if (fileCount > kMostFiles) return "too many files";

    for (uint64_t i = 0; i < fileCount; ++i) {
      zip_stat_t stat{};
      if (zip_stat_index(zip.get(), i, 0, &stat) != 0 || !(stat.valid & ZIP_STAT_SIZE)) return "damaged list";
      fs::path name = nameOf(stat);
      if (name.empty() || name.is_absolute() || std::ranges::find(name, "..") != name.end())
        return std::string("leads out of the folder: ") + stat.name;

      uint8_t system = 0;
      uint32_t attributes = 0;
      zip_file_get_external_attributes(zip.get(), i, 0, &system, &attributes);
      if (system == ZIP_OPSYS_UNIX && S_ISLNK(attributes >> 16)) return std::string("a link: ") + stat.name;

      if (stat.size > uint64_t(largest)) return "too large";
      allBytes += stat.size;
      if (allBytes > uint64_t(largest)) return "too large";
    }
    return {};
  }

  void unpackSome() {
    const double begin = Clock::seconds();
    int64_t workLeft = kBytesPerFrame;
    while (workLeft > 0 && error.what.empty() && fileIndex < fileCount) {
      workLeft -= in ? copy() : openNext();
      if (Clock::seconds() - begin > kLongestFrame) break;
    }

    std::weak_ptr<void> isHere = life();  // a callback may destroy this
    int newPercent = allBytes ? int(doneBytes * 100 / allBytes) : 100;
    if (error.what.empty() && newPercent != percent) {
      percent = newPercent;
      events.onProgress(newPercent);
    }
    if (isHere.expired() || (error.what.empty() && fileIndex < fileCount)) return;

    endCalls();
    if (error.what.empty()) {
      events.onSuccess();
    } else {
      events.onError(error);
    }
  }

  // Like copy(), returns how many bytes of work that was.
  int64_t openNext() {
    zip_stat_t stat{};
    zip_stat_index(zip.get(), fileIndex, 0, &stat);
    path = (fs::path(folder) / nameOf(stat)).string();
    if (path.ends_with('/')) {
      ++fileIndex;
      if (!Files::createFolder(path)) error = {.what = path, .cannotWrite = true};
      return kBytesPerFile;
    }

    Files::createFolder(fs::path(path).parent_path());
    out.open(path, std::ios::binary);
    Files::searchAnew();
    in.reset(zip_fopen_index(zip.get(), fileIndex, 0));
    bytesLeft = stat.size;

    if (!out) {
      error = {.what = path, .cannotWrite = true};
    } else if (!in) {
      error = {std::string("damaged: ") + stat.name};
    }
    return kBytesPerFile;
  }

  int64_t copy() {
    char bytes[64 << 10];
    int64_t size = zip_fread(in.get(), bytes, sizeof bytes);
    if (size < 0 || uint64_t(size) > bytesLeft || (size == 0 && bytesLeft > 0)) {
      error = {std::string("damaged: ") + zip_get_name(zip.get(), fileIndex, 0)};
      return 0;
    }

    out.write(bytes, size);
    bytesLeft -= uint64_t(size);
    doneBytes += uint64_t(size);
    if (size == 0) {
      in.reset();
      out.close();
      ++fileIndex;
    }
    if (!out || (!in && !reachesDisk(path))) error = {.what = "no room", .cannotWrite = true};
    return size;
  }
};

Unzip::Unzip(const std::string& archive, const std::string& folder, const Events& events)
    : work_(std::make_unique<Work>(archive, folder, events)) {}
Unzip::~Unzip() = default;
