// painter FOLDER: paints the pictures that res/ui/painted.txt names into the folder, so that no player waits for them.
// Those that this program has painted before stay.
#include <algorithm>
#include <atomic>
#include <filesystem>
#include <iostream>
#include <set>
#include <thread>

#include "platform/core/files.h"
#include "platform/scene/font.h"
#include "platform/scene/image_file.h"
#include "platform/scene/paint/style_sheet.h"

namespace fs = std::filesystem;

namespace {

// False if the picture can't be written.
bool paintInto(const fs::path& file, const paint::Style& style) {
  constexpr int quality = 85;
  const Image image = paint::paintPicture(style, paint::viewDetail);
  const uint32_t* pixels = image.pixels.get();
  const bool isOpaque =
      std::all_of(pixels, pixels + image.width * image.height, [](uint32_t c) { return c >> 24 == 255; });
  const std::string name = file.string() + (isOpaque ? ".jpg" : ".png");

  const std::string part = name + ".part";
  const bool isWritten = isOpaque ? writeJpeg(part, image, quality) : writePng(part, image);
  if (!isWritten) return false;
  std::error_code error;
  fs::rename(part, name, error);  // a build that is interrupted leaves no half picture that would count as there
  return !error;
}

}  // namespace

int main(int count, char** arguments) {
  if (count != 2) {
    std::cerr << "painter FOLDER\n";
    return 2;
  }

  const fs::path folder = arguments[1];
  // A file beside the pictures tells which build of this program has painted them.
  const fs::path mark = folder / "painted/painter";
  const std::string thisProgram = std::to_string(std::hash<std::string>{}(Files::readFile("/proc/self/exe")));
  if (Files::readFile(mark.string()) != thisProgram) fs::remove_all(folder / "painted");
  fs::create_directories(folder / "painted");

  const paint::StyleSheet styles(Files::read("ui/styles.txt"));
  std::vector<paint::Style> missing;
  std::set<fs::path> wanted{mark};
  for (const std::string& name : paint::prepaintedNames()) {
    auto style = styles.find(name);
    if (!style) {
      std::cerr << "ui/painted.txt: no style paints " << name << '\n';
      return 1;
    }
    const fs::path file = folder / paint::prepaintedFile(*style);
    const bool isNew = wanted.insert(file).second;  // several names may share a picture
    if (!isNew) continue;
    if (!fs::exists(file.string() + ".jpg") && !fs::exists(file.string() + ".png"))
      missing.push_back(std::move(*style));
  }

  // The whole list first, since files are removed from the folder.
  const std::vector entries(fs::directory_iterator(folder / "painted"), fs::directory_iterator());
  for (const fs::directory_entry& entry : entries) {
    const fs::path& file = entry.path();
    if (!wanted.contains(file) && !wanted.contains(fs::path(file).replace_extension())) fs::remove(file);
  }

  std::atomic<size_t> next = 0;
  std::atomic<bool> isGood = true;
  std::vector<std::thread> threads;
  for (unsigned i = std::max(1u, std::thread::hardware_concurrency()); i > 0; --i) {
    threads.emplace_back([&, fonts = Font::makeForWorker()]() mutable {
      Font::useInThisThread(std::move(fonts));
      for (size_t at = next++; at < missing.size(); at = next++)
        if (!paintInto(folder / paint::prepaintedFile(missing[at]), missing[at])) isGood = false;
    });
  }
  for (std::thread& thread : threads) thread.join();

  if (!isGood || !Files::writeFile(mark.string(), thisProgram)) {
    std::cerr << "The pictures can't be written into " << folder << '\n';
    return 1;
  }
}
