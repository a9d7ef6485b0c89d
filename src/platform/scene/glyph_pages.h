// Pages of characters: textures on which each character is drawn once for its font, size and rim. A text takes all of
// its characters from one page. Two pages are enough, however many characters come and go:
//
//   1. A new text is drawn on the younger page.
//   2. When that is full, the older one is emptied and becomes the younger. (If it is in use, there will be a third.)
//   3. The texts on the page that is now the older move over when they are next drawn. So it is soon out of use.
#pragma once
#include <cstdint>
#include <map>
#include <memory>
#include <tuple>
#include <unordered_map>
#include <vector>

#include "platform/scene/node.h"
#include "platform/scene/shelves.h"

class Font;
struct GlyphPicture;

class GlyphPage {
 public:
  const std::shared_ptr<Texture>& texture() const { return texture_; }
  uint32_t edition() const { return edition_; }     // when it changes, texts have to take their characters anew
  void noteUse(uint32_t pass) { lastUse_ = pass; }  // a text that uses it is drawn in this pass (Node::prepare)

 private:
  friend class GlyphPages;
  static constexpr int side = 2048;  // pixels
  // Both return false when the page has no room for all of it.
  bool addText(Font& font, int pixels, int rim, const std::u32string& text, std::vector<Quad>& glyphs);
  bool addGlyph(const GlyphPicture& picture, Quad& glyph);
  void empty();

  std::shared_ptr<Texture> texture_;
  // The characters of each font, size in pixels and rim.
  std::map<std::tuple<Font*, int, int>, std::unordered_map<char32_t, Quad>> glyphs_;
  Shelves shelves_{side, side};
  uint32_t edition_ = 0, lastUse_ = 0;
};

class GlyphPages {
 public:
  static constexpr int rimsPerPixel = 4;  // a rim counts in quarters of a pixel
  // Finds or makes a page with all characters of the text. `glyphs` gets them in their order, each in pixels from the
  // pen on the baseline. With a rim, the outlines of all characters follow. Null when the text is too much for a page.
  static GlyphPage* pageWith(Font& font, int pixels, int rim, const std::u32string& text, uint32_t pass,
                             std::vector<Quad>& glyphs);
  static void clear();  // to be called before the graphics context goes
  static size_t count();
};
