#include "platform/core/files.h"

#include <filesystem>
#include <fstream>

#include "platform/core/per_run.h"

namespace fs = std::filesystem;

namespace {

// Tests and tools start somewhere below the project's folder, and the build makes some files in a res/ of its own.
std::vector<fs::path> ownFolders() {
  std::error_code none;
  fs::path start = fs::current_path(none);
  std::vector<fs::path> found;
  for (fs::path at = start; at.has_relative_path(); at = at.parent_path())
    if (fs::is_directory(at / "res", none)) found.push_back(at / "res");
  return found;
}

struct State {
  std::vector<fs::path> folders = ownFolders();
};
PerRun<State> state;

}  // namespace

void Files::searchFirst(std::string folder) {
  state->folders.insert(state->folders.begin(), std::move(folder));
}

std::string Files::find(std::string_view name) {
  std::error_code none;
  for (const fs::path& folder : state->folders)
    if (fs::path file = folder / name; fs::is_regular_file(file, none)) return file.string();
  return {};
}

std::string Files::read(std::string_view name) {
  std::ifstream in(find(name), std::ios::binary);
  return {std::istreambuf_iterator<char>(in), {}};
}
