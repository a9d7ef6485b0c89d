// Draws the pictures that the style sheet paints onto one sheet, to look at them:
//   gallery OUT.png [PATTERN [SCALE [VALUES]]]
//   gallery people.png 'headIcon|heroIcon' 1.5 1,2,3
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

constexpr int kWidth = 1600, kGap = 10;

// Lays pictures in rows, one after the other.
class Rows {
 public:
  void add(Image picture) {
    const bool isRowFull = x_ + picture.width + kGap > kWidth;
    if (isRowFull) {
      x_ = kGap;
      y_ += rowHeight_ + kGap;
      rowHeight_ = 0;
    }
    rowHeight_ = std::max(rowHeight_, picture.height);
    const int x = x_;
    x_ += picture.width + kGap;
    placed_.push_back({std::move(picture), x, y_});
  }

  size_t count() const { return placed_.size(); }
  const Image& first() const { return placed_.front().picture; }
  Image sheet() const {
    Image sheet(kWidth, y_ + rowHeight_ + kGap);
    paintChequers(sheet);
    for (const auto& [picture, x, y] : placed_) blendOnto(sheet, x, y, picture);
    return sheet;
  }

 private:
  struct Placed {
    Image picture;
    int x, y;
  };

  static void paintChequers(Image& sheet) {
    constexpr int side = 16;
    constexpr uint32_t dark = 0xff4a5058, light = 0xff565c64;
    for (int y = 0; y < sheet.height; ++y)
      for (int x = 0; x < sheet.width; ++x) sheet.row(y)[x] = (y / side + x / side) % 2 ? dark : light;
  }
  // Colours are multiplied by their opacity, which is the highest byte.
  static void blendOnto(Image& sheet, int left, int top, const Image& picture) {
    const int width = std::min(picture.width, sheet.width - left);
    for (int y = 0; y < picture.height; ++y) {
      for (int x = 0; x < width; ++x) {
        const uint32_t over = picture.row(y)[x];
        uint32_t& under = sheet.row(top + y)[left + x];
        const uint32_t seenThrough = 255 - (over >> 24);
        auto channel = [&](int shift) {
          return std::min(255u, (over >> shift & 255) + (under >> shift & 255) * seenThrough / 255) << shift;
        };
        under = channel(0) | channel(8) | channel(16) | 0xff000000;
      }
    }
  }

  std::vector<Placed> placed_;
  int x_ = kGap, y_ = kGap, rowHeight_ = 0;
};

// The names that a line of the style sheet stands for: one for each value, which takes the place of the stars.
std::vector<std::string> namesFor(const std::string& line, const std::string& values) {
  if (line.find('*') == line.npos) return {line};
  std::vector<std::string> names;
  std::istringstream all(values);
  for (std::string value; std::getline(all, value, ',');) {
    std::string name = line;
    for (size_t star = name.find('*'); star != name.npos; star = name.find('*')) name.replace(star, 1, value);
    names.push_back(name);
  }
  return names;
}

}  // namespace

int main(int count, char** arguments) {
  auto argument = [&](int i, const char* otherwise) { return std::string(i < count ? arguments[i] : otherwise); };
  const std::string out = argument(1, "gallery.png");
  const std::regex pattern(argument(2, "."));
  const float scale = std::stof(argument(3, "1"));
  const std::string values = argument(4, "1,2,3,4,5,6");

  const paint::StyleSheet styles(Files::read("ui/styles.txt"));
  Rows rows;
  const auto start = std::chrono::steady_clock::now();
  for (const std::string& line : styles.names()) {
    if (!std::regex_search(line, pattern)) continue;
    for (const std::string& name : namesFor(line, values))
      if (auto style = styles.find(name)) rows.add(paint::paintPicture(*style, scale));
  }
  const std::chrono::duration<double, std::milli> taken = std::chrono::steady_clock::now() - start;
  fmt::print("{} pictures in {:.0f} ms\n", rows.count(), taken.count());

  const bool isSaved = rows.count() == 1 ? writePng(out, rows.first()) : writePng(out, rows.sheet());
  return isSaved ? 0 : 1;
}
