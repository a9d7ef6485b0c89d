#include "platform/scene/paint/canvas.h"

#include <limits>

#include "platform/core/characters.h"
#include "platform/scene/font.h"
#include "platform/scene/image.h"

namespace paint {

const Grain grain;

Grain::Grain() {
  uint32_t seed = 0x9e3779b9;
  for (int y = 0; y < 256; ++y) {
    for (float& v : at[y]) {
      seed ^= seed << 13;
      seed ^= seed >> 17;
      seed ^= seed << 5;
      v = float(seed >> 8) / float(1 << 24);
    }
  }
  std::copy_n(at[0], 256, at[256]);
}

// ---- paths

Path Path::curve(const std::vector<Vec2>& through, bool isClosed) {
  constexpr int steps = 6;  // from one point to the next
  int n = int(through.size());
  // Beyond its ends, a closed line goes on with the points at the other end, an open one repeats the last point.
  auto at = [&](int i) { return through[size_t(isClosed ? (i + n) % n : std::clamp(i, 0, n - 1))]; };

  Path path;
  for (int i = 0; i < (isClosed ? n : n - 1); ++i) {  // a Catmull-Rom spline
    Vec2 a = at(i - 1);
    Vec2 b = at(i);
    Vec2 c = at(i + 1);
    Vec2 d = at(i + 2);
    for (int s = 0; s < steps; ++s) {
      float t = float(s) / steps;
      float t2 = t * t;
      float t3 = t2 * t;
      path.add((b * 2 + (c - a) * t + (a * 2 - b * 5 + c * 4 - d) * t2 + (b * 3 - a - c * 3 + d) * t3) * 0.5f);
    }
  }
  if (!isClosed) path.add(through.back());
  return path;
}

Path Path::oval(Vec2 centre, Vec2 half, float from, float to) {
  int steps = std::max(8, int(std::fabs(to - from) / 360 * (12 + std::max(half.x, half.y))));
  bool isWhole = std::fabs(to - from) >= 360;
  int count = isWhole ? steps : steps + 1;  // a whole one ends where it begins

  Path path;
  for (int i = 0; i < count; ++i) {
    float angle = (from + (to - from) * float(i) / float(steps)) * float(M_PI / 180);
    path.add({centre.x + std::cos(angle) * half.x, centre.y + std::sin(angle) * half.y});
  }
  return path;
}

Path Path::moved(Vec2 by, float scaleX, float scaleY) const {
  Path path;
  for (Vec2 p : points_) path.add({p.x * scaleX + by.x, p.y * scaleY + by.y});
  return path;
}

// ---- canvas

thread_local std::shared_ptr<Canvas::Pixels> Canvas::keptPixels_;

Canvas::Canvas(Size size, float pixelsPerUnit, float margin)
    : scaleX_(pixelsPerUnit), scaleY_(pixelsPerUnit), unitX_(1 / pixelsPerUnit), unitY_(1 / pixelsPerUnit) {
  if (!keptPixels_ || keptPixels_.use_count() > 1)
    keptPixels_ = std::make_shared<Pixels>();  // another picture may still use the old one
  pixels_ = keptPixels_;
  auto [w, h] = pixelsOf(size, pixelsPerUnit, margin);
  offset_ = {margin * pixelsPerUnit, margin * pixelsPerUnit};

  pixels_->width = w;
  pixels_->height = h;
  pixels_->at.assign(size_t(w) * size_t(h), Tone{});
  pixels_->edges.resize(size_t(w + 2) * size_t(h));
  pixels_->lastColours.resize(size_t(w + 1));
}

std::pair<int, int> Canvas::pixelsOf(Size size, float pixelsPerUnit, float margin) {
  // What lies a little over a whole pixel is a rounding error.
  auto pixels = [&](float length) {
    return std::max(1, int(std::ceil((length + 2 * margin) * pixelsPerUnit - 0.01f)));
  };
  return {pixels(size.width), pixels(size.height)};
}

Canvas Canvas::placed(Vec2 origin, float scaleX, float scaleY) const {
  Canvas inner = *this;
  inner.offset_ = toPixel(origin);
  inner.scaleX_ *= scaleX;
  inner.scaleY_ *= scaleY ? scaleY : std::fabs(scaleX);
  inner.unitX_ = 1 / inner.scaleX_;
  inner.unitY_ = 1 / inner.scaleY_;
  return inner;
}

Rect Canvas::area() const {
  Vec2 a = toUnit(0, 0);
  Vec2 b = toUnit(float(pixels_->width), float(pixels_->height));
  return {std::min(a.x, b.x), std::min(a.y, b.y), std::fabs(b.x - a.x), std::fabs(b.y - a.y)};
}

Canvas::PixelArea Canvas::pixelArea(const Rect& area, float margin) const {
  Vec2 a = toPixel({area.x - margin, area.y - margin});
  Vec2 b = toPixel({area.right() + margin, lowerEdge(area) + margin});
  if (a.x > b.x) std::swap(a.x, b.x);  // in a mirrored picture

  // With a pixel more on each side, as an edge covers parts of pixels.
  auto cut = [](float v, int most) { return int(std::clamp(v, 0.f, float(most))); };
  return {cut(a.x - 1, pixels_->width), cut(a.y - 1, pixels_->height), cut(b.x + 2, pixels_->width),
          cut(b.y + 2, pixels_->height)};
}

// Notes in each row how much more of a pixel than of the one before it lies right of the edge. Summed up along the row,
// all edges of a closed path give how much of each pixel it covers.
void Canvas::addEdge(Vec2 a, Vec2 b) {
  if (a.y == b.y) return;
  float sign = 1;
  if (a.y > b.y) {
    std::swap(a, b);
    sign = -1;
  }

  Pixels& all = *pixels_;
  float slope = (b.x - a.x) / (b.y - a.y);
  float x = a.x;
  float width = float(all.width);
  if (a.y < 0) x -= a.y * slope;
  int top = int(std::max(a.y, 0.f));
  int bottom = std::min(all.height, int(std::ceil(b.y)));
  if (top >= bottom) return;
  all.top = std::min(all.top, top);
  all.bottom = std::max(all.bottom, bottom);

  for (int y = top; y < bottom; ++y) {
    float* row = &all.edges[size_t(y) * size_t(all.width + 2)];
    float crossed = std::min(float(y + 1), b.y) - std::max(float(y), a.y);  // part of the row's height
    float next = x + slope * crossed;
    float covered = sign * crossed;
    float leftmost = std::clamp(std::min(x, next), 0.f, width);
    float rightmost = std::clamp(std::max(x, next), 0.f, width);
    x = next;

    int left = int(leftmost);
    int right = int(std::ceil(rightmost));
    if (right <= left + 1) {  // within one pixel
      float beyond = (leftmost + rightmost) / 2 - float(left);
      row[left] += covered * (1 - beyond);
      row[left + 1] += covered * beyond;
      all.left = std::min(all.left, left);
      all.right = std::max(all.right, left + 2);
      continue;
    }

    float perPixel = 1 / (rightmost - leftmost);
    float passed = 0;  // the part of the row's height at which the edge lies left of this pixel
    for (int i = left; i < right; ++i) {
      float from = std::max(leftmost, float(i));
      float to = std::min(rightmost, float(i + 1));
      float inside = (to - from) * perPixel;  // the part at which the edge lies in this pixel
      float filled = passed + inside * (float(i + 1) - (from + to) / 2);
      row[i] += covered * filled;
      row[i + 1] -= covered * filled;
      passed += inside;
    }

    row[right] += covered;
    all.left = std::min(all.left, left);
    all.right = std::max(all.right, right + 1);
  }
}

void Canvas::beginEdges() {
  pixels_->left = pixels_->width;
  pixels_->top = pixels_->height;
  pixels_->right = pixels_->bottom = 0;
}

void Canvas::enclose(const std::vector<Vec2>& points) {
  beginEdges();
  for (size_t i = 0; i < points.size(); ++i) {
    const size_t before = i > 0 ? i - 1 : points.size() - 1;
    addEdge(toPixel(points[before]), toPixel(points[i]));
  }
}

void Canvas::forgetColours(int left, int right) {
  constexpr float none = std::numeric_limits<float>::quiet_NaN();
  auto first = pixels_->lastColours.begin();
  right = std::min(right, pixels_->width);
  if (left < right) std::fill(first + left, first + right + 1, Tone{none, none, none, none});
}

namespace {

// The left and right rim of a line at one place of it.
struct Rims {
  Vec2 left, right;
};

// The line through these points, as a brush leads it. In pixels, `k` to a unit.
std::vector<Rims> rimsAlong(const std::vector<Vec2>& points, const Brush& brush, float k, bool isClosed) {
  constexpr float rightPart = 1.04f;  // makes lines 2 % wider than asked for: all pictures are painted that way
  std::vector<Rims> rims;
  float total = 0;  // the line's length
  for (size_t i = 1; i < points.size(); ++i) total += length(points[i] - points[i - 1]);

  float passed = 0;  // the length up to the point whose rims are added
  auto addRims = [&](Vec2 p, Vec2 normal) {
    float t = passed / total;
    float swell = isClosed ? 1 : 4 * t * (1 - t);  // 0 at the ends, 1 in the middle
    float part = brush.start + (brush.end - brush.start) * t;
    part += (1 - part) * swell;  // to the whole width in the middle
    part *= 1 + brush.tremble * (noise(p.x / k * 0.09f + 17, p.y / k * 0.09f) * 2 - 1);
    Vec2 side = normal * (std::max(0.f, part) * brush.width * k / 2);
    rims.push_back({p - side, p + side * rightPart});
  };

  auto normal = [&](size_t i) {  // of the piece that ends at i
    Vec2 d = points[i] - points[i - 1];
    return Vec2{-d.y, d.x} * (1 / length(d));
  };

  const size_t n = points.size();
  const size_t beforeFirst = isClosed ? n - 1 : 1;  // a closed line ends where it begins
  const size_t afterLast = isClosed ? 1 : n - 1;
  for (size_t i = 0; i < n; ++i) {
    Vec2 before = normal(i > 0 ? i : beforeFirst);
    Vec2 after = normal(i + 1 < n ? i + 1 : afterLast);
    Vec2 sum = before + after;
    float sumLength = length(sum);
    // At a corner the line is wider, so that its outer rim closes; not at a very sharp one, which would get a spike.
    constexpr float sharpest = 0.6f;
    addRims(points[i], sumLength > sharpest ? sum * (2 / (sumLength * sumLength)) : after);

    if (i + 1 == n) break;
    float pieceLength = length(points[i + 1] - points[i]);
    int steps = std::clamp(int(pieceLength / (4 * k)), 1, 200);  // of 4 units, as the width changes along the line
    for (int step = 1; step < steps; ++step) {
      passed += pieceLength / float(steps);
      addRims(points[i] + (points[i + 1] - points[i]) * (float(step) / float(steps)), after);
    }
    passed += pieceLength / float(steps);
  }
  return rims;
}

}  // namespace

void Canvas::stroke(const Path& line, const Brush& brush, Tone colour, bool isClosed) {
  std::vector<Vec2> points;  // in pixels, without those that nearly coincide
  auto addPoint = [&points](Vec2 p) {
    if (points.empty() || length(p - points.back()) > 0.3f) points.push_back(p);
  };
  for (Vec2 p : line.points()) addPoint(toPixel(p));
  if (isClosed && points.size() > 2) addPoint(points.front());
  if (points.size() < 2) return;
  const std::vector<Rims> rims = rimsAlong(points, brush, pixelsPerUnit(), isClosed);

  // Encloses the line piece by piece.
  beginEdges();
  auto addSide = [this](Vec2 from, Vec2 to, bool isBack) {
    if (isBack) std::swap(from, to);
    addEdge(from, to);
  };

  bool wasTurned = false;
  for (size_t i = 1; i < rims.size(); ++i) {
    const Rims& a = rims[i - 1];
    const Rims& b = rims[i];
    const Vec2 u = b.right - a.left;
    const Vec2 v = b.left - a.right;
    const bool isTurned = u.x * v.y - u.y * v.x < 0;  // its corners run the other way round, as in a narrow bend
    if (i == 1) {
      addSide(a.left, a.right, isTurned);
    } else if (isTurned != wasTurned) {  // both pieces go along this edge in the same direction; else they cancel out
      addSide(a.left, a.right, isTurned);
      addSide(a.left, a.right, isTurned);
    }
    addSide(a.right, b.right, isTurned);
    addSide(b.left, a.left, isTurned);
    wasTurned = isTurned;
  }

  addSide(rims.back().left, rims.back().right, !wasTurned);
  cover(colour);
}

void Canvas::shadow(Vec2 centre, Vec2 half, float opacity) {
  Rect seen = area();
  bool isAlone = seen.width < 4 * half.x;  // a picture of one thing: the shadow ends before the picture does

  float soft = isAlone ? 0.5f : 0.9f;
  float reach = 1 + soft / 2;  // with its soft edge the oval is this much larger
  if (isAlone) {
    float roomBeside = std::min(centre.x - seen.x, seen.right() - centre.x);
    float roomBelow = lowerEdge(seen) - centre.y;
    half.x = std::min(half.x, roomBeside / reach);
    half.y = std::min(half.y, roomBelow / reach);
  }
  if (half.x <= 0 || half.y <= 0) return;

  paint(
      {centre.x - half.x * reach, centre.y - half.y * reach, half.x * reach * 2, half.y * reach * 2},
      [=](Vec2 p) { return paint::oval(p, centre, half); }, tone(0x1c1408, opacity), std::min(half.x, half.y) * soft);
}

// ---- characters

static Font& font(bool brushed) { return Font::named(brushed ? Font::brush : Font::plain); }

float Lettering::width(std::string_view text) const {
  float sum = 0;
  while (!text.empty()) {
    const char32_t character = takeCharacter(text);
    sum += font(brushed).advance(character);
  }
  return sum * size;
}

void Canvas::write(std::string_view text, Vec2 centre, const Lettering& lettering) {
  Font& f = font(lettering.brushed);
  float k = pixelsPerUnit();
  int size = std::max(4, int(std::lround(lettering.size * k)));
  Vec2 pen = toPixel(centre);
  float middle = pen.y;
  pen.x -= lettering.width(text) * k / 2;
  pen.y += float(size) * 0.37f;  // down to the characters' base line

  std::string_view rest = text;
  char32_t first = 0;
  if (!text.empty()) first = takeCharacter(rest);
  constexpr char32_t firstChinese = 0x2e80;
  if (rest.empty() && first > firstChinese) {  // a single character: the middle of its ink lies on `centre`
    GlyphPicture g = f.draw(first, size);
    pen = toPixel(centre);
    pen.x -= float(g.left) + float(g.width) / 2;
    pen.y += float(g.top) - float(g.height) / 2;
  }

  auto drawText = [&](float rim) {  // with a rim: the wider text behind the other, which shows as its rim
    float x = pen.x;
    for (std::string_view remaining = text; !remaining.empty();) {
      char32_t c = takeCharacter(remaining);
      GlyphPicture g = f.draw(c, size);
      if (rim > 0) g = rimOf(g, rim);
      int x0 = int(std::lround(x)) + g.left;
      int y0 = int(std::lround(pen.y)) - g.top;

      for (int y = std::max(0, -y0); y < std::min(g.height, pixels_->height - y0); ++y) {
        float down = 0.5f + (float(y0 + y) - middle) / float(size) * 1.2f;  // 0 at the text's top, 1 at its foot
        Tone colour = rim > 0 ? lettering.rimColour : mix(lettering.top, lettering.bottom, down);
        Tone* row = &pixels_->at[size_t(y0 + y) * size_t(pixels_->width)];
        for (int i = std::max(0, -x0); i < std::min(g.width, pixels_->width - x0); ++i) {
          uint8_t covered = g.covered[size_t(y * g.width + i)];
          if (covered > 0) blend(row[x0 + i], colour, float(covered) / 255);
        }
      }
      x += f.advance(c) * float(size);
    }
  };
  if (lettering.rim > 0) drawText(lettering.rim * k);
  drawText(0);
}

// Eight bits a channel would show steps in soft gradients; a little noise hides them.
Image Canvas::picture() const {
  Image image(pixels_->width, pixels_->height);
  for (int y = 0; y < image.height; ++y) {
    const Tone* from = &pixels_->at[size_t(y) * size_t(image.width)];
    const float* rough = grain.at[y & 255];
    uint32_t* to = image.row(y);
    for (int x = 0; x < image.width; ++x) {
      Numbers c = __builtin_convertvector(from[x] * 255 + rough[x & 255], Numbers);
      const int opacity = std::min(c[3], 255);
      c = c < opacity ? c : opacity;  // lit() may have made a colour brighter than white
      to[x] = std::bit_cast<uint32_t>(__builtin_convertvector(c, Bytes));
    }
  }
  return image;
}

}  // namespace paint
