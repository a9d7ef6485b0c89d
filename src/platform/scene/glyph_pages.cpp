#include "platform/scene/glyph_pages.h"

#include <algorithm>

#include "platform/scene/font.h"
#include "platform/scene/texture.h"

namespace {

constexpr size_t kWantedPages = 2;

// The oldest first. Never destroyed, since texts point to them.
auto& pages = *new std::vector<std::unique_ptr<GlyphPage>>;

}  // namespace

bool GlyphPage::addText(Font& font, int pixels, int rim, const std::u32string& text, std::vector<Quad>& glyphs) {
  glyphs.clear();
  glyphs.reserve(text.size() * (rim > 0 ? 2 : 1));
  if (!texture_) texture_ = Texture::letters(side, side);

  std::map<char32_t, GlyphPicture> inks;  // new letters without a rim; their rims are made from these
  for (int currentRim : {0, rim}) {
    auto& onPage = glyphs_[{&font, pixels, currentRim}];
    for (char32_t c : text) {
      auto [glyph, isNew] = onPage.try_emplace(c);
      if (isNew) {
        auto [ink, isNewInk] = inks.try_emplace(c);
        if (isNewInk) ink->second = font.draw(c, pixels);
        const float rimInPixels = float(currentRim) / GlyphPages::rimsPerPixel;
        const GlyphPicture picture = currentRim > 0 ? rimOf(ink->second, rimInPixels) : ink->second;
        const bool hasRoom = addGlyph(picture, glyph->second);
        if (!hasRoom) {
          onPage.erase(glyph);
          return false;
        }
      }
      glyphs.push_back(glyph->second);
    }
    if (rim == 0) break;
  }
  return true;
}

bool GlyphPage::addGlyph(const GlyphPicture& picture, Quad& glyph) {
  if (picture.covered.empty()) return true;

  // A clear edge of one pixel, since neighbours would show when a text is turned or scaled.
  Image image(picture.width + 2, picture.height + 2);
  auto place = shelves_.take(image.width, image.height);
  if (!place) return false;
  auto [x0, y0] = *place;

  for (int y = 0; y < picture.height; ++y) {
    for (int x = 0; x < picture.width; ++x)
      image.row(y + 1)[x + 1] = picture.covered[size_t(y * picture.width + x)] * 0x01010101u;
  }
  texture_->write(x0, y0, image);

  // The quad ends in the middle of that edge: what lies beyond, perhaps of letters long gone, is never mixed in.
  auto u = [&](int x) { return texture_->u(float(x) + 0.5f); };
  const int width = image.width - 1;
  const int height = image.height - 1;
  glyph = {float(picture.left) - 0.5f,
           float(picture.top - picture.height) - 0.5f,
           float(width),
           float(height),
           u(x0),
           u(y0),
           u(x0 + width),
           u(y0 + height)};
  return true;
}

void GlyphPage::empty() {
  glyphs_.clear();
  shelves_ = {side, side};
  ++edition_;
}

GlyphPage* GlyphPages::pageWith(Font& font, int pixels, int rim, const std::u32string& text, uint32_t pass,
                                std::vector<Quad>& glyphs) {
  const size_t first = pages.size() > 1 ? 1 : 0;  // the oldest takes no new characters, so that it gets out of use
  for (size_t i = pages.size(); i > first; --i)
    if (pages[i - 1]->addText(font, pixels, rim, text, glyphs)) return pages[i - 1].get();

  auto leastUsed = std::ranges::min_element(pages, {}, [](auto& page) { return page->lastUse_; });
  // While there are few pages, one that the last pass has used stays, too.
  const uint32_t firstNeededPass = pages.size() < kWantedPages ? pass - 1 : pass;
  const bool areAllNeeded = leastUsed == pages.end() || (*leastUsed)->lastUse_ >= firstNeededPass;
  if (areAllNeeded) {
    pages.emplace_back(new GlyphPage);
  } else {  // the page is emptied, and becomes the youngest
    (*leastUsed)->empty();
    std::rotate(leastUsed, leastUsed + 1, pages.end());
  }

  if (pages.size() > 1) ++pages.front()->edition_;  // its texts move to the youngest page
  return pages.back()->addText(font, pixels, rim, text, glyphs) ? pages.back().get() : nullptr;
}

void GlyphPages::clear() {
  for (auto& page : pages) {
    page->empty();
    page->texture_.reset();
  }
}

size_t GlyphPages::count() { return pages.size(); }
