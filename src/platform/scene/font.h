// Fonts by the names that the game gives them. A font is the file of that name, if the resources have one. Characters
// that it lacks, or all, are taken from the system's fonts.
#pragma once
#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

// The picture of a character, in pixels. Its place counts from the pen on the baseline, y up.
struct GlyphPicture {
  int left = 0, top = 0;
  int width = 0, height = 0;
  std::vector<uint8_t> covered;  // how much of each pixel is inked, row by row; 255: all of it
};
// The picture of an outline: it covers all that is at most `rim` pixels away from the ink.
GlyphPicture rimOf(const GlyphPicture& ink, float rim);

class Font {
 public:
  static constexpr const char* plain = "ui/fonts/DroidSansFallback.ttf";  // small text
  static constexpr const char* brush = "ui/fonts/brush.ttf";              // titles, seals, buttons

  static Font& named(std::string_view name);  // an unknown name gives the plain font
  // Replaced files are read anew afterwards. No text may be left.
  static void closeAll();

  // Each thread has fonts of its own, since two can't share an open file. Those of a worker are made before it starts,
  // and don't report damaged files, since workers have no log.
  using ByName = std::map<std::string, std::unique_ptr<Font>, std::less<>>;
  static ByName makeForWorker();
  static void useInThisThread(ByName fonts);
  ~Font();
  Font(const Font&) = delete;
  Font& operator=(const Font&) = delete;

  // Lines are of one height, whatever fonts their characters come from.
  static float lineHeight(float fontSize);
  static float baseline(float fontSize);  // how high it lies above the line's lower edge
  // How far the next character is from this one, as a part of the font size.
  float advance(char32_t c) { return character(c).advance; }
  // Draws it in a size of this many pixels. The picture is empty for characters without ink, and a box for those that
  // no font has.
  GlyphPicture draw(char32_t c, int pixels);

 private:
  struct Character {
    float advance = -1;  // -1: not looked up yet
    int file = 0;        // which of files_ draws it, or kBox or kNoInk (font.cpp)
  };
  struct FontFiles;
  explicit Font(std::string_view name);
  const Character& character(char32_t c) {
    auto& page = pages_[c >> 8];
    const bool isKnown = page && page[c & 255].advance >= 0;
    return isKnown ? page[c & 255] : addCharacter(c);
  }
  const Character& addCharacter(char32_t c);
  Character findCharacter(char32_t c);  // in the font's files

  std::string name_;
  std::unique_ptr<Character[]> pages_[0x1100];  // each holds 256 characters, and is made when one of them is needed
  std::unique_ptr<FontFiles> files_;            // in the order in which characters are looked for
};
