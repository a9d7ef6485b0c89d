// Tests paint each picture once: what one of them has painted, the others read. The build drops all of them with each new
// painter (src/platform/CMakeLists.txt).
#include <fmt/format.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>

#include "platform/core/digest.h"
#include "platform/scene/paint/style_sheet.h"
#include "platform/scene/painted_pictures.h"
#include "support/folders.h"

namespace {

Image readOrPaint(const paint::Style& style, float pixelsPerUnit) {
  static const std::string folder = inBuild("painted/");
  const std::string file = folder + calcMD5(fmt::format("{} {}", paint::prepaintedFile(style), pixelsPerUnit));
  auto [width, height] = paint::pixelsOf(style, pixelsPerUnit);
  Image image(width, height);
  const std::streamsize bytes = std::streamsize(width) * height * 4;
  if (std::ifstream(file, std::ios::binary).read(reinterpret_cast<char*>(image.pixels.get()), bytes)) return image;

  image = paint::paintPicture(style, pixelsPerUnit);

  std::error_code ignored;
  std::filesystem::create_directories(folder, ignored);
  const std::string part = fmt::format("{}.{}", file, gettid());  // another test may paint the same
  std::ofstream out(part, std::ios::binary);
  out.write(reinterpret_cast<const char*>(image.pixels.get()), bytes);
  out.close();
  if (out) {
    std::filesystem::rename(part, file, ignored);
  } else {
    std::filesystem::remove(part, ignored);
  }
  return image;
}

[[maybe_unused]] const bool isSet = (PaintedPictures::setPainter(readOrPaint), true);

}  // namespace
