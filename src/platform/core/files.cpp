#include "platform/core/files.h"

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "platform/core/per_run.h"

namespace fs = std::filesystem;

namespace {

// The project's res/, known by its settings, before the one in which the build puts what it makes of it. Both stand
// above the program.
std::vector<fs::path> ownFolders() {
  std::error_code none;
  fs::path start = fs::read_symlink("/proc/self/exe", none).parent_path();
  if (start.empty()) start = fs::current_path(none);
  std::vector<fs::path> found;
  for (fs::path at = start; at.has_relative_path(); at = at.parent_path()) {
    if (!fs::is_directory(at / "res", none)) continue;
    found.insert(found.begin(), at / "res");
    if (fs::exists(at / "res/settings.txt", none)) break;
  }
  return found;
}

std::string dataFolder() {
  for (auto [variable, below] : {std::pair{"CLIENT_DATA", ""}, {"XDG_DATA_HOME", "three-kingdoms"}, {"HOME", ".local/share/three-kingdoms"}})
    if (const char* folder = std::getenv(variable); folder && *folder) return (fs::path(folder) / below / "").string();
  return (fs::temp_directory_path() / "three-kingdoms" / "").string();
}

// "../" and the like would reach files that nobody meant to hand out.
bool staysInside(const fs::path& name) {
  return std::find(name.begin(), name.end(), "..") == name.end();
}

struct State {
  std::vector<fs::path> folders = ownFolders();
  std::string writable = dataFolder();
};
PerRun<State> state;

}  // namespace

void Files::searchFirst(std::string folder) { state->folders.insert(state->folders.begin(), std::move(folder)); }

std::string Files::find(std::string_view name) {
  std::error_code none;
  if (name.empty() || !staysInside(name)) return {};
  for (const fs::path& folder : state->folders)
    if (fs::path file = folder / name; fs::is_regular_file(file, none)) return file.string();
  return {};
}

std::string Files::read(std::string_view name) { return readFile(find(name)); }
std::string Files::readFile(const std::string& path) {
  std::ifstream in(path, std::ios::binary);
  return {std::istreambuf_iterator<char>(in), {}};
}

std::string Files::writablePath() { return state->writable; }
void Files::setWritablePath(std::string folder) { state->writable = (fs::path(std::move(folder)) / "").string(); }

bool Files::writeFile(const std::string& path, std::string_view content) {
  std::error_code error;
  fs::create_directories(fs::path(path).parent_path(), error);
  std::string part = path + ".part";
  std::ofstream out(part, std::ios::binary);
  out.write(content.data(), std::streamsize(content.size()));
  out.close();
  if (out) fs::rename(part, path, error);
  bool written = out && !error;
  if (!written) fs::remove(part, error);
  return written;
}

bool Files::createFolder(const std::string& path) {
  std::error_code error;
  fs::create_directories(path, error);
  return fs::is_directory(path, error);
}

void Files::remove(const std::string& path) {
  std::error_code error;
  fs::path relative = fs::path(path).lexically_normal().lexically_relative(fs::path(state->writable).lexically_normal());
  if (relative.empty() || relative == "." || !staysInside(relative)) return;
  fs::remove_all(path, error);
}
