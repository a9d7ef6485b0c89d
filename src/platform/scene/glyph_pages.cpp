#include "platform/scene/glyph_pages.h"

#include <algorithm>

#include "platform/scene/font.h"
#include "platform/scene/texture.h"

namespace {

constexpr size_t kWantedPages = 2;

// The oldest first. Never destroyed, since texts point to them.
auto& pages = *new std::vector<std::unique_ptr<GlyphPage>>;

}  // namespace

bool GlyphPage::add(Font& font, int pixels, int rim, const std::u32string& text, std::vector<Quad>& glyphs) {
  glyphs.clear();
  glyphs.reserve(text.size() * (rim > 0 ? 2 : 1));
  if (!texture_) texture_ = Texture::letters(side, side);

  std::map<char32_t, GlyphPicture> inks;  // of new letters; each is drawn once, and its rim made of that
  for (int r : {0, rim}) {
    auto& known = glyphs_[{&font, pixels, r}];
    for (char32_t c : text) {
      auto [entry, isNew] = known.try_emplace(c);
      if (isNew) {
        auto [ink, isFirst] = inks.try_emplace(c);
        if (isFirst) ink->second = font.draw(c, pixels);
        if (!draw(r > 0 ? rimOf(ink->second, float(r) / 4) : ink->second, entry->second)) {
          known.erase(entry);
          return false;
        }
      }
      glyphs.push_back(entry->second);
    }
    if (rim == 0) break;
  }
  return true;
}

bool GlyphPage::draw(const GlyphPicture& picture, Quad& glyph) {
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

  // Cut through the middle of that edge: what lies beyond it, maybe of letters long gone, is never mixed in.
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

GlyphPage* GlyphPages::take(Font& font, int pixels, int rim, const std::u32string& text, uint32_t pass,
                            std::vector<Quad>& glyphs) {
  const size_t first = pages.size() > 1 ? 1 : 0;  // the oldest takes no new characters, so that it gets out of use
  for (size_t i = pages.size(); i > first; --i)
    if (pages[i - 1]->add(font, pixels, rim, text, glyphs)) return pages[i - 1].get();

  auto next = std::ranges::min_element(pages, {}, [](auto& page) { return page->lastUse_; });
  // While there are few pages, one that the last pass has used stays, too.
  const uint32_t stillNeeded = pages.size() < kWantedPages ? pass - 1 : pass;
  if (next == pages.end() || (*next)->lastUse_ >= stillNeeded) {
    pages.emplace_back(new GlyphPage);
  } else {
    (*next)->empty();
    std::rotate(next, next + 1, pages.end());
  }

  if (pages.size() > 1) ++pages.front()->edition_;  // its texts move to the new page
  return pages.back()->add(font, pixels, rim, text, glyphs) ? pages.back().get() : nullptr;
}

void GlyphPages::clear() {
  for (auto& page : pages) {
    page->empty();
    page->texture_.reset();
  }
}

size_t GlyphPages::count() { return pages.size(); }
