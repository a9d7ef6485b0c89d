#include "platform/core/files.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <cstdlib>
#include <deque>
#include <filesystem>
#include <fstream>
#include <map>
#include <mutex>

#include "platform/core/log.h"
#include "platform/core/until_restart.h"

namespace fs = std::filesystem;

namespace {

constexpr uintmax_t kLargestFile = 256 << 20;  // bytes that are read in one piece

// The project's res/, which has the settings, comes before the one that the build makes. Both are looked for in the
// folders above the program, then above the working folder: on phones the program that runs is one of the system's.
std::deque<fs::path> ownFolders() {
  std::error_code ignored;
  std::deque<fs::path> found;
  for (const fs::path& start : {fs::read_symlink("/proc/self/exe", ignored).parent_path(), fs::current_path(ignored)}) {
    for (fs::path at = start; at.has_relative_path(); at = at.parent_path()) {
      if (!fs::is_directory(at / "res", ignored)) continue;
      found.push_front(at / "res");
      if (fs::exists(at / "res/settings.txt", ignored)) return found;
    }
  }
  return found;
}

std::string dataFolder() {
  constexpr std::pair<const char*, const char*> places[] = {
      {"CLIENT_DATA", ""}, {"XDG_DATA_HOME", "three-kingdoms"}, {"HOME", ".local/share/three-kingdoms"}};
  for (auto [variable, below] : places)
    if (const char* folder = std::getenv(variable); folder && *folder) return (fs::path(folder) / below / "").string();
  std::error_code ignored;
  fs::path temporary = fs::temp_directory_path(ignored);  // without one: where the program was started
  return (temporary / "three-kingdoms" / "").string();
}

bool staysInside(const fs::path& name) { return std::ranges::find(name, "..") == name.end(); }

bool isBelow(const fs::path& path, const fs::path& folder) {
  const fs::path inside = path.lexically_normal().lexically_relative(folder.lexically_normal());
  return !inside.empty() && inside != "." && staysInside(inside);
}

using Names = std::map<std::string, const fs::path*, std::less<>>;  // of files, each with the first folder that has it

struct State {
  std::deque<fs::path> folders = ownFolders();
  std::mutex mutex;                                            // a worker thread looks for files, too
  std::map<std::string, Names, std::less<>> filesBySubfolder;  // the key is like "ui/war/"
  std::string writable = dataFolder();
  std::string publicFolder;  // empty: the writable one

  const Names& filesIn(std::string_view subfolder) {
    auto at = filesBySubfolder.find(subfolder);
    if (at != filesBySubfolder.end()) return at->second;

    Names& names = filesBySubfolder[std::string(subfolder)];
    std::error_code ignored;
    for (const fs::path& folder : folders) {
      for (fs::directory_iterator file(folder / subfolder, ignored), end; file != end; file.increment(ignored))
        if (file->is_regular_file(ignored)) names.try_emplace(file->path().filename().string(), &folder);
    }
    return names;
  }

  bool isSearched(const fs::path& path) const {
    return std::ranges::any_of(folders, [&](const fs::path& folder) { return isBelow(path, folder); });
  }
};
UntilRestart<State> state;

// Writes the bytes through to the disk itself, so that a dead battery can't leave a renamed but empty file.
bool writeThrough(const std::string& path, std::string_view content) {
  int file = open(path.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0644);
  if (file < 0) return false;

  bool good = true;
  while (good && !content.empty()) {
    ssize_t written = write(file, content.data(), content.size());
    good = written > 0;
    if (good) content.remove_prefix(size_t(written));
  }

  good = good && fsync(file) == 0;
  const bool isClosed = close(file) == 0;
  return good && isClosed;
}

}  // namespace

void Files::searchFirst(const std::string& folder) {
  std::lock_guard lock(state->mutex);
  state->folders.emplace_front(folder);
  state->filesBySubfolder.clear();
}

std::string Files::find(std::string_view name) {
  std::error_code ignored;
  if (name.find("..") != name.npos && !staysInside(name)) return {};
  if (name.starts_with('/')) return fs::is_regular_file(name, ignored) ? std::string(name) : std::string();

  const size_t fileBegin = name.rfind('/') + 1;  // 0 without a folder
  std::lock_guard lock(state->mutex);
  const Names& names = state->filesIn(name.substr(0, fileBegin));
  auto found = names.find(name.substr(fileBegin));
  return found == names.end() ? std::string() : (*found->second / name).string();
}

void Files::searchAnew() {
  std::lock_guard lock(state->mutex);
  state->filesBySubfolder.clear();
}

std::string Files::read(std::string_view name) { return readFile(find(name)); }

std::string Files::writablePath() { return state->writable; }
void Files::setWritablePath(const std::string& folder) { state->writable = (fs::path(folder) / "").string(); }
std::string Files::publicPath() { return state->publicFolder.empty() ? state->writable : state->publicFolder; }
void Files::setPublicPath(const std::string& folder) { state->publicFolder = (fs::path(folder) / "").string(); }

bool Files::exists(const std::string& path) {
  std::error_code ignored;
  return fs::exists(path, ignored);
}

std::string Files::readFile(const std::string& path) {
  std::error_code error;
  uintmax_t size = fs::file_size(path, error);
  if (error) return {};
  if (size > kLargestFile) {
    logger::error("文件过大，不予读取：{}", path);
    return {};
  }

  std::string content(size, '\0');
  std::ifstream in(path, std::ios::binary);
  in.read(content.data(), std::streamsize(size));
  content.resize(size_t(in.gcount()));
  dropByteOrderMark(content);
  return content;
}

bool Files::writeFile(const std::string& path, std::string_view content) {
  createFolder(fs::path(path).parent_path().string());
  std::string part = path + "." + std::to_string(getpid());  // a second client may write the same file
  std::error_code error;
  if (writeThrough(part, content)) {
    fs::rename(part, path, error);
    if (!error && state->isSearched(path)) searchAnew();
    if (!error) return true;
  }
  fs::remove(part, error);
  return false;
}

bool Files::createFolder(const std::string& path) {
  std::error_code error;
  fs::create_directories(path, error);
  return fs::is_directory(path, error);
}

void Files::remove(const std::string& path) {
  std::error_code error;
  if (!isBelow(path, writablePath()) && !isBelow(path, publicPath())) return;
  fs::remove_all(path, error);
  searchAnew();
}

void Files::dropByteOrderMark(std::string& text) {
  constexpr std::string_view mark = "\xEF\xBB\xBF";
  if (text.starts_with(mark)) text.erase(0, mark.size());
}
