// Fonts by the names that the game gives them. Characters that one lacks are taken from others. A font file of that
// name among the resources wins over the system's.
#pragma once
#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

// How much of each pixel a character covers. `left` and `top` count from the pen on the baseline, y up.
struct GlyphPicture {
  int left = 0, top = 0, width = 0, height = 0;
  std::vector<uint8_t> covered;
};
GlyphPicture rimOf(const GlyphPicture& ink, float rim);  // everything within that many pixels of the ink

class Font {
 public:
  static constexpr const char* plain = "ui/fonts/DroidSansFallback.ttf";  // small text
  static constexpr const char* brush = "ui/fonts/brush.ttf";              // titles, seals, buttons

  static Font& named(std::string_view name);  // an unknown name gives the plain font
  static void closeAll();                     // their files may have been replaced; no text may be left
  // Each thread has its own, since two can't share an open font file. A worker's are looked up before it starts.
  using All = std::map<std::string, std::unique_ptr<Font>, std::less<>>;
  static All forWorker();
  static void use(All fonts);
  ~Font();
  Font(const Font&) = delete;
  Font& operator=(const Font&) = delete;

  // Lines are of one height, whatever fonts their characters come from.
  static float lineHeight(float fontSize);
  static float baseline(float fontSize);                      // above the line's lower edge
  float advance(char32_t c) { return character(c).advance; }  // part of the font size
  GlyphPicture draw(char32_t c, int pixels);  // empty for characters without ink, a box for those that no font has

 private:
  struct Character {
    float advance = -1;  // not looked up yet
    int file = 0;
  };
  struct Chain;
  explicit Font(std::string_view name);
  const Character& character(char32_t c) {
    auto& page = pages_[c >> 8];
    return page && page[c & 255].advance >= 0 ? page[c & 255] : look(c);
  }
  const Character& look(char32_t c);

  std::string name_;
  std::unique_ptr<Character[]> pages_[0x1100];  // 256 characters each, made when needed
  std::unique_ptr<Chain> files_;
};
