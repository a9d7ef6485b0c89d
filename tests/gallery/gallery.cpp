// Draws the pictures that the style sheet paints onto one sheet, to look at them:
//   gallery OUT.png [PATTERN [SCALE [VALUES]]]     gallery people.png 'headIcon|heroIcon' 1.5 1,2,3
// PATTERN is a regular expression on names; VALUES take the place of the stars in them. A single picture is written as
// it is, without a ground, to be painted over.
#include <fmt/format.h>

#include <chrono>
#include <regex>
#include <sstream>

#include "platform/core/files.h"
#include "platform/scene/image_file.h"
#include "platform/scene/paint/style_sheet.h"

namespace {

constexpr int kGap = 10;

struct Placed {
  Image image;
  int x, y;
};

std::vector<std::string> filledIn(const std::string& name, const std::string& values) {
  if (name.find('*') == name.npos) return {name};
  std::vector<std::string> names;
  std::istringstream all(values);
  for (std::string value; std::getline(all, value, ',');) {
    names.push_back(name);
    for (size_t star; (star = names.back().find('*')) != name.npos;) names.back().replace(star, 1, value);
  }
  return names;
}

void lay(const Image& from, Image& onto, int x, int y) {
  for (int v = 0; v < from.height; ++v) {
    for (int u = 0; u < std::min(from.width, onto.width - x); ++u) {
      uint32_t c = from.row(v)[u];
      uint32_t& under = onto.row(y + v)[x + u];
      uint32_t rest = 255 - (c >> 24);
      auto channel = [&](int s) { return std::min(255u, (c >> s & 255) + (under >> s & 255) * rest / 255) << s; };
      under = channel(0) | channel(8) | channel(16) | 0xff000000;
    }
  }
}

}  // namespace

int main(int count, char** arguments) {
  auto argument = [&](int i, const char* otherwise) { return std::string(i < count ? arguments[i] : otherwise); };
  std::string out = argument(1, "gallery.png");
  std::string values = argument(4, "1,2,3,4,5,6");
  std::regex pattern(argument(2, "."));
  float scale = std::stof(argument(3, "1"));
  paint::StyleSheet sheet(Files::read("ui/styles.txt"));
  std::vector<Placed> all;
  int width = 1600, x = kGap, y = kGap, row = 0;
  auto start = std::chrono::steady_clock::now();
  for (const std::string& line : sheet.names()) {
    if (!std::regex_search(line, pattern)) continue;
    for (const std::string& name : filledIn(line, values)) {
      auto style = sheet.find(name);
      if (!style) continue;
      Image image = paint::paintPicture(*style, scale);
      if (x + image.width + kGap > width) {
        x = kGap;
        y += row + kGap;
        row = 0;
      }
      row = std::max(row, image.height);
      all.push_back({std::move(image), x, y});
      x += all.back().image.width + kGap;
    }
  }
  double seconds = std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
  Image whole(width, y + row + kGap);
  for (int i = 0; i < whole.width * whole.height; ++i)
    whole.pixels[size_t(i)] = (i / whole.width / 16 + i % whole.width / 16) & 1 ? 0xff4a5058 : 0xff565c64;
  for (const Placed& p : all) lay(p.image, whole, p.x, p.y);
  fmt::print("{} pictures in {:.0f} ms\n", all.size(), seconds * 1000);
  if (all.size() == 1) return writePng(out, all[0].image) ? 0 : 1;
  return writePng(out, whole) ? 0 : 1;
}
