// What the client's stand-in pictures are painted with. Every picture is layers of one call, paint(shape, colour).
// A shape is a path or a distance field: a function that says how far a place lies outside of it, below 0 inside.
// A colour is one tone, or a function of the place or of the place and that distance. Units are design units, y points
// down, and the same strokes come out sharp at any number of pixels a unit.
//
// Painters share their short names: `c` is the canvas, `in` one with coordinates of its own, `o` what the picture's
// line in the style sheet says, `p` the place whose colour or distance is asked for, `q` that place in other
// coordinates, `d` how far it lies outside of the shape, `m` a middle, `r` a radius, `s` a side (-1 or 1), `k` a factor,
// `t` a part from 0 to 1, `w` and `h` a width and a height.
#pragma once
#include <algorithm>
#include <cmath>
#include <cstdint>
#include <memory>
#include <string_view>
#include <type_traits>
#include <vector>

#include "platform/scene/channels.h"
#include "platform/scene/geometry.h"

struct Image;

namespace paint {

using Tone = Channels;  // red, green, blue and opacity from 0 to 1

constexpr Tone tone(uint32_t rgb, float opacity = 1) {
  return Tone{float(rgb >> 16 & 255) / 255, float(rgb >> 8 & 255) / 255, float(rgb & 255) / 255, opacity};
}

inline float within01(float v) {
  if (v < 0) return 0;
  return v > 1 ? 1 : v;
}
inline Tone mix(Tone a, Tone b, float part) { return a + (b - a) * within01(part); }
inline Tone lit(Tone c, float by) { return c * Tone{by, by, by, 1}; }  // below 1 darker, above it brighter
inline Tone paler(Tone c, float part) { return mix(c, Tone{1, 1, 1, c[3]}, part); }
inline Tone faded(Tone c, float opacity) { return c * Tone{1, 1, 1, opacity}; }

// 0 up to a, 1 from b on, an S in between. If a is the larger one, it falls instead: 1 up to b, 0 from a on.
inline float smoothstep(float a, float b, float v) {
  v = within01((v - a) / (b - a));
  return v * v * (3 - 2 * v);
}

namespace ink {
inline constexpr Tone black = tone(0x1f1a17);
inline constexpr Tone shadow = tone(0x0c0604);  // under raised things, and in the corners of rooms
inline constexpr Tone wood = tone(0x3b2119);
inline constexpr Tone paper = tone(0xefe2c3);
inline constexpr Tone red = tone(0xb23322);
inline constexpr Tone jade = tone(0x2f7d63);
inline constexpr Tone gold = tone(0xd0a64e);
inline constexpr Tone lightGold = tone(0xf6dd97);
inline constexpr Tone darkGold = tone(0x9a6a22), deepGold = tone(0x8a6220);  // the shaded ends of gilded things
inline constexpr Tone azure = tone(0x3c6e86);
inline constexpr Tone grey = tone(0x8b857b);
inline constexpr Tone violet = tone(0x70508a);
inline constexpr Tone amber = tone(0xbf8a2b);
inline constexpr Tone cream = tone(0xfff0d2);
}  // namespace ink

// The random numbers from 0 to 1 behind noise(), clouds() and chance(). The last row is the first one again, so that
// there is a row below each.
struct Grain {
  float at[257][256];
  Grain();
};
extern const Grain grain;

// Soft random values from 0 to 1 that change over a distance of 1. They repeat after 256.
inline float noise(float x, float y) {
  x += 4096;  // so that int() rounds down left of 0, too
  y += 4096;
  int column = int(x);
  int row = int(y);
  x -= float(column);
  y -= float(row);
  x = x * x * (3 - 2 * x);
  y = y * y * (3 - 2 * y);

  const float* upper = grain.at[row & 255];
  const float* lower = grain.at[(row & 255) + 1];
  int left = column & 255;
  int right = (column + 1) & 255;
  float above = upper[left] + (upper[right] - upper[left]) * x;
  float below = lower[left] + (lower[right] - lower[left]) * x;
  return above + (below - above) * y;
}

// Noise with ever finer detail on top, up to four layers. All four are worked out at once, as one vector.
inline float clouds(float x, float y, int layers = 4) {
  constexpr Tone finer{1, 2.03f, 4.1209f, 8.3654f};  // not exactly twice, so that the layers' grids don't coincide
  constexpr Tone weights[] = {{}, {0.5f}, {0.5f, 0.25f}, {0.5f, 0.25f, 0.125f}, {0.5f, 0.25f, 0.125f, 0.0625f}};
  constexpr Tone shiftX{4096, 4103.1f, 4117.5f, 4146.8f};  // as in noise(), and another one for each layer
  constexpr Tone shiftY{4096, 4099.7f, 4107.2f, 4122.5f};
  Tone u = x * finer + shiftX;
  Tone v = y * finer + shiftY;
  Numbers column = __builtin_convertvector(u, Numbers);
  Numbers row = __builtin_convertvector(v, Numbers);
  u -= __builtin_convertvector(column, Tone);
  v -= __builtin_convertvector(row, Tone);
  u = u * u * (3 - 2 * u);
  v = v * v * (3 - 2 * v);

  auto corner = [&](int right, int down) {
    auto at = [&](int layer) { return grain.at[(row[layer] & 255) + down][(column[layer] + right) & 255]; };
    return Tone{at(0), at(1), at(2), at(3)};
  };
  Tone upper = corner(0, 0);
  Tone lower = corner(0, 1);
  Tone above = upper + (corner(1, 0) - upper) * u;
  Tone below = lower + (corner(1, 1) - lower) * u;
  Tone all = (above + (below - above) * v) * weights[layers];
  return all[0] + all[1] + all[2] + all[3];
}

// A random number from 0 to 1, always the same one for x and y: the ith tree takes chance(i, 1), chance(i, 2) and so on.
inline float chance(int x, int y = 0) { return grain.at[y & 255][x & 255]; }

// Distance fields. `half` is half of the width and height, `corner` the radius of rounded corners.
inline float box(Vec2 p, Vec2 centre, Vec2 half, float corner = 0) {
  float x = std::fabs(p.x - centre.x) - half.x + corner;
  float y = std::fabs(p.y - centre.y) - half.y + corner;
  float outX = std::max(x, 0.f);
  float outY = std::max(y, 0.f);
  return std::sqrt(outX * outX + outY * outY) + std::min(std::max(x, y), 0.f) - corner;
}

inline float length(Vec2 v) { return std::sqrt(v.x * v.x + v.y * v.y); }
inline float disc(Vec2 p, Vec2 centre, float radius) { return length(p - centre) - radius; }

// Beside a flat oval this is less than the true distance. With more, Canvas::paint() would skip too many pixels.
inline float oval(Vec2 p, Vec2 centre, Vec2 half) {
  Vec2 q{(p.x - centre.x) / half.x, (p.y - centre.y) / half.y};  // where the oval is a circle with the radius 1
  return (length(q) - 1) * std::min(half.x, half.y);
}

// The field of a line along the edge of another field's shape.
template <class Field>
auto rim(Field field, float width) {
  return [=](Vec2 p) { return std::fabs(field(p)) - width / 2; };
}

// A colour that changes downwards, from `top` at y = from to `bottom` at y = to.
struct Gradient {
  Tone top, bottom;
  float from, to;
  Tone operator()(Vec2 p, float) const { return mix(top, bottom, (p.y - from) / (to - from)); }
};
inline Gradient gradient(Tone top, Tone bottom, float from, float to) { return {top, bottom, from, to}; }

// A thing of this colour that is lit from above and reaches from y = top to y = bottom.
inline auto shaded(Tone base, float top, float bottom) {
  return gradient(paler(base, 0.25f), lit(base, 0.57f), top, bottom);
}

// Rect::top() is made for the screen, where y points up. Here it would be this.
inline float lowerEdge(const Rect& r) { return r.y + r.height; }

class Path {
 public:
  Path() = default;
  Path(std::initializer_list<Vec2> corners) : points_(corners) {}
  static Path curve(const std::vector<Vec2>& through, bool isClosed);  // line() and rounded() are short for it
  // An oval, or the part of its edge between two angles: degrees, clockwise from the right.
  static Path oval(Vec2 centre, Vec2 half, float from = 0, float to = 360);
  static Path rectangle(const Rect& r) {
    return {{r.x, r.y}, {r.right(), r.y}, {r.right(), lowerEdge(r)}, {r.x, lowerEdge(r)}};
  }

  const std::vector<Vec2>& points() const { return points_; }
  void add(Vec2 p) { points_.push_back(p); }
  void add(const Path& more) { points_.insert(points_.end(), more.points_.begin(), more.points_.end()); }
  // The path scaled about (0, 0), then moved.
  Path moved(Vec2 by, float scaleX = 1, float scaleY = 1) const;

 private:
  std::vector<Vec2> points_;
};

// Soft lines through points: an open one, and one that goes around a shape.
inline Path line(const std::vector<Vec2>& through) { return Path::curve(through, false); }
inline Path rounded(const std::vector<Vec2>& through) { return Path::curve(through, true); }

// How a brush leads a line: even(3), tapered(3, 0.2f, 1).trembling(0.3f).
struct Brush {
  float width;        // in the middle of the line
  float start, end;   // at its ends, parts of the width
  float tremble = 0;  // part by which the width varies
  Brush trembling(float part) const { return {width, start, end, part}; }
};
inline Brush even(float width) { return {width, 1, 1}; }
inline Brush tapered(float width, float start, float end) { return {width, start, end}; }

// Characters: the font size, a colour for their upper and lower ends, and a rim behind them.
struct Lettering {
  float size = 20;
  Tone top = ink::cream, bottom = ink::cream;
  Tone rimColour = ink::black;
  float rim = 0;
  bool brushed = true;  // in the brush's font, not in the plain one

  float width(std::string_view text) const;
};

class Canvas {
 public:
  // The margin lies around the size, so that shadows have room. (0, 0) is the corner of the size.
  Canvas(Size size, float pixelsPerUnit, float margin = 0);
  static std::pair<int, int> pixelsOf(Size size, float pixelsPerUnit, float margin);  // width and height

  // The same picture in other coordinates: what is drawn at (0, 0) there lies at `origin` here. Without a scaleY both
  // directions are scaled alike. A scaleX below 0 mirrors what is drawn.
  Canvas placed(Vec2 origin, float scaleX = 1, float scaleY = 0) const;
  void scaleOutlines(float by) { outlineScale_ = by; }  // draw() makes them thicker or thinner by this
  float pixelsPerUnit() const { return std::fabs(scaleY_); }
  Rect area() const;  // the part of the coordinates that the picture covers

  template <class Colour>
  void paint(const Path& path, const Colour& colour) {
    enclose(path.points());
    cover(colour);
  }
  // `area` bounds where the field may be negative; `soft`: over how many units the edge spreads.
  template <class Field, class Colour>
    requires std::is_invocable_r_v<float, Field, Vec2>
  void paint(const Rect& area, const Field& field, const Colour& colour, float soft = 0);
  template <class Field, class Colour>
    requires std::is_invocable_r_v<float, Field, Vec2>
  void paint(const Field& field, const Colour& colour, float soft = 0) {
    paint(area(), field, colour, soft);
  }
  // Paints a rectangle, or the whole picture.
  template <class Colour>
  void wash(const Rect& area, const Colour& colour);
  template <class Colour>
  void wash(const Colour& colour) {
    wash(area(), colour);
  }

  void stroke(const Path& line, const Brush& brush, Tone colour) { stroke(line, brush, colour, false); }
  void outline(const Path& shape, const Brush& brush, Tone colour) { stroke(shape, brush, colour, true); }
  // Fills the path and draws its outline with a brush. `line` is the outline's width; 0 leaves it out.
  template <class Colour>
  void draw(const Path& path, const Colour& colour, float line = 1.5f, Tone lineColour = ink::black) {
    paint(path, colour);
    if (line > 0) outline(path, even(line * outlineScale_).trembling(0.5f), lineColour);
  }
  void shadow(Vec2 centre, Vec2 half, float opacity);  // an oval one on the ground

  void write(std::string_view text, Vec2 centre, const Lettering& lettering);
  void write(std::string_view text, Vec2 centre, float size, Tone colour) {
    write(text, centre, Lettering{size, colour, colour});
  }

  Image picture() const;

  // A thread keeps the memory of its last picture for the next one. This frees it, when there is nothing to paint.
  static void freeKeptPixels() { keptPixels_.reset(); }

 private:
  struct Pixels {
    int width, height;
    std::vector<Tone> at;  // premultiplied
    // How much of each pixel a path covers, as the difference to the pixel before it; cleared as it is read.
    std::vector<float> edges;
    int left, top, right, bottom;  // touched part of `edges`
    // The colours that were painted last. While the pixel x is painted, the one at x is the colour of the pixel before
    // it, the one at x + 1 that of the pixel above it.
    std::vector<Tone> lastColours;
  };

  static float noField(Vec2) { return 0; }  // for colours that are painted without a shape's field
  static Tone colourAt(Tone colour, Vec2, float) { return colour; }
  template <class Colour>
  static Tone colourAt(const Colour& colour, Vec2 p, float d) {
    if constexpr (std::is_invocable_v<Colour, Vec2, float>) {
      return colour(p, d);
    } else {
      return colour(p);
    }
  }
  static void blend(Tone& under, Tone colour, float covered) {  // covered: the part of the pixel
    float opacity = colour[3] * covered;
    colour[3] = 1;
    under = under * (1 - opacity) + colour * opacity;
  }

  Vec2 toPixel(Vec2 p) const { return {p.x * scaleX_ + offset_.x, p.y * scaleY_ + offset_.y}; }
  Vec2 toUnit(float x, float y) const { return {(x - offset_.x) * unitX_, (y - offset_.y) * unitY_}; }
  struct PixelArea {
    int left, top, right, bottom;
  };
  PixelArea pixelArea(const Rect& area, float margin) const;

  void stroke(const Path& line, const Brush& brush, Tone colour, bool isClosed);
  // A path is painted in two steps: its edges are noted, then the pixels that they enclose are coloured.
  void addEdge(Vec2 a, Vec2 b);  // in pixels
  void beginEdges();
  void enclose(const std::vector<Vec2>& points);  // notes the edges of a closed path
  template <class Colour>
  void cover(const Colour& colour);

  // Whether a colour never jumps from one pixel to the next.
  template <class Colour>
  static constexpr bool isSmooth = std::is_same_v<Colour, Tone> || std::is_same_v<Colour, Gradient>;
  void forgetColours(int left, int right);  // before a new shape is painted between these columns
  template <class Colour, class Field>
  Tone pixelColour(int x, int y, const Colour& colour, const Field& field, float d);
  template <class Colour, class Field>
  Tone meanColour(int x, int y, const Colour& colour, const Field& field);

  static thread_local std::shared_ptr<Pixels> keptPixels_;
  std::shared_ptr<Pixels> pixels_;
  float scaleX_, scaleY_;  // pixels to a unit; below 0 in a mirrored picture
  float unitX_, unitY_;    // units to a pixel
  Vec2 offset_;            // the pixel at which (0, 0) lies
  float outlineScale_ = 1;
};

// The colour of a pixel. Where the colour jumps, it is the mean of several points: otherwise the edge would have steps,
// which show in a large picture.
template <class Colour, class Field>
Tone Canvas::pixelColour(int x, int y, const Colour& colour, const Field& field, float d) {
  const Tone own = colourAt(colour, toUnit(float(x) + 0.5f, float(y) + 0.5f), d);
  if constexpr (isSmooth<Colour>) return own;

  Tone* last = &pixels_->lastColours[size_t(x)];
  const Tone before = last[0] - own;
  const Tone above = last[1] - own;
  last[1] = own;                 // the next pixel finds it in last[0], the one below in last[1]
  constexpr float far = 0.008f;  // the square of a difference; forgetColours() leaves NaN, which is never far
  const Numbers isFar = (before * before > far) | (above * above > far);
  if (!(isFar[0] | isFar[1] | isFar[2] | isFar[3])) return own;
  return meanColour(x, y, colour, field);
}

// The mean of points around the pixel's upper left corner: between its own middle and those of the pixels before and
// above it. pixelColour() is quicker if this isn't inlined there.
template <class Colour, class Field>
[[gnu::noinline]] Tone Canvas::meanColour(int x, int y, const Colour& colour, const Field& field) {
  constexpr Vec2 offsets[] = {{-0.375f, -0.125f}, {0.125f, -0.375f}, {0.375f, 0.125f}, {-0.125f, 0.375f}};
  Tone sum{};
  for (Vec2 by : offsets) {
    Vec2 p = toUnit(float(x) + by.x, float(y) + by.y);
    Tone c = colourAt(colour, p, field(p));
    sum += c * Tone{c[3], c[3], c[3], 1};  // what is more opaque counts for more
  }

  const float part = sum[3] > 0 ? 1 / sum[3] : 0;
  return sum * Tone{part, part, part, 1 / float(std::size(offsets))};
}

template <class Field, class Colour>
  requires std::is_invocable_r_v<float, Field, Vec2>
void Canvas::paint(const Rect& area, const Field& field, const Colour& colour, float soft) {
  constexpr float roughness = 4;  // units by which noise may shift an edge
  const PixelArea reached = pixelArea(area, soft / 2);
  const float k = pixelsPerUnit();
  const float sharpness = soft > 0 ? 1 / soft : k;  // a hard edge is one pixel wide
  const float reach = 0.5f / sharpness;             // how far outside the edge still shows
  if (!isSmooth<Colour>) forgetColours(reached.left, reached.right);

  for (int y = reached.top; y < reached.bottom; ++y) {
    Tone* row = &pixels_->at[size_t(y) * size_t(pixels_->width)];
    for (int x = reached.left; x < reached.right; ++x) {
      Vec2 p = toUnit(float(x) + 0.5f, float(y) + 0.5f);
      float d = field(p);
      if (d >= reach) {
        // From as far away as this, the edge shows in none of the next pixels.
        if (d > reach + roughness) x += int((d - reach - roughness) * k);
        continue;
      }

      float covered = within01(0.5f - d * sharpness);
      if (soft > 0) covered = covered * covered * (3 - 2 * covered);
      blend(row[x], pixelColour(x, y, colour, field, d), covered);
    }
  }
}

template <class Colour>
void Canvas::wash(const Rect& area, const Colour& colour) {
  const PixelArea washed = pixelArea(area, 0);
  if (!isSmooth<Colour>) forgetColours(washed.left, washed.right);

  for (int y = washed.top; y < washed.bottom; ++y) {
    Tone* row = &pixels_->at[size_t(y) * size_t(pixels_->width)];
    for (int x = washed.left; x < washed.right; ++x) blend(row[x], pixelColour(x, y, colour, noField, 0), 1);
  }
}

template <class Colour>
void Canvas::cover(const Colour& colour) {
  constexpr float visible = 0.004f;  // a smaller part of a pixel wouldn't be seen
  Pixels& all = *pixels_;
  if (!isSmooth<Colour>) forgetColours(all.left, all.right);

  for (int y = all.top; y < all.bottom; ++y) {
    float* edges = &all.edges[size_t(y) * size_t(all.width + 2)];
    Tone* row = &all.at[size_t(y) * size_t(all.width)];
    float sum = 0;
    for (int x = all.left; x < all.right; ++x) {
      sum += edges[x];
      edges[x] = 0;
      float covered = std::min(std::fabs(sum), 1.f);
      if (covered > visible && x < all.width) blend(row[x], pixelColour(x, y, colour, noField, 0), covered);
    }
  }
}

}  // namespace paint
