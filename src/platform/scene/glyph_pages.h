// Textures that hold the characters on the screen, each drawn once for its font, size and rim. A text takes all of its
// characters from one page. When none has room, a page that the last picture didn't use is emptied, and its texts take
// their characters again when they are next seen. So do the texts of the oldest page, which takes no new characters and
// is emptied next. So two pages are enough, however many letters come and go.
#pragma once
#include <cstdint>
#include <map>
#include <memory>
#include <tuple>
#include <unordered_map>
#include <vector>

#include "platform/scene/shelves.h"

class Font;
class Texture;
struct GlyphPicture;

struct Glyph {
  float left = 0, top = 0, width = 0, height = 0;  // pixels; from the pen on the baseline, y up
  uint16_t u0 = 0, v0 = 0, u1 = 0, v1 = 0;
};

class GlyphPage {
 public:
  const std::shared_ptr<Texture>& texture() const { return texture_; }
  uint32_t edition() const { return edition_; }  // changes when the page is emptied
  void usedIn(uint32_t pass) { lastPass_ = pass; }

 private:
  friend class GlyphPages;
  bool add(Font& font, int pixels, int rim, const std::u32string& text, std::vector<Glyph>& glyphs);
  bool draw(const GlyphPicture& picture, Glyph& glyph);
  void empty();

  std::shared_ptr<Texture> texture_;
  std::map<std::tuple<Font*, int, int>, std::unordered_map<char32_t, Glyph>> glyphs_;
  Shelves shelves_;
  uint32_t edition_ = 0, lastPass_ = 0;
};

class GlyphPages {
 public:
  // A page with all characters of the text, which are added to `glyphs` in order. `rim` counts in quarters of a
  // pixel; with one, the outlines follow. None when the text is too much for a page of its own.
  static GlyphPage* take(Font& font, int pixels, int rim, const std::u32string& text, uint32_t pass,
                         std::vector<Glyph>& glyphs);
  static void clear();  // before the graphics context goes
  static size_t count();
};
