#include "platform/scene/paint/scenery.h"

namespace paint {

void roof(Canvas& c, Vec2 eaves, float half, float height, Tone tiles, Tone trim) {
  float halfRidge = half * 0.54f;
  auto onRoof = [=](float across, float down) {  // across: -1 to 1; down: 0 at the ridge, 1 at the eaves
    float reach = halfRidge + (half - halfRidge) * down * (0.6f + 0.4f * down);
    float fall = height * (1 - (1 - down) * (1 - down));
    float lift = height * 0.2f * smoothstep(0.7f, 1, down) * across * across * std::fabs(across);  // of the corners
    float sag = 3 * (1 - across * across) * down;
    return Vec2{eaves.x + across * reach, eaves.y - height + fall - lift + sag};
  };

  Path outline;
  for (int i = 0; i <= 10; ++i) outline.add(onRoof(-1, float(i) / 10));
  for (int i = 1; i < 12; ++i) outline.add(onRoof(float(i) / 6 - 1, 1));
  for (int i = 10; i >= 0; --i) outline.add(onRoof(1, float(i) / 10));
  c.draw(
      outline,
      [=](Vec2 p) {
        float down = (p.y - eaves.y + height) / height;
        return lit(mix(paler(tiles, 0.28f), lit(tiles, 0.55f), down), 0.9f + 0.2f * clouds(p.x * 0.2f, p.y * 0.2f, 2));
      },
      1.7f);

  // the seams between the tiles
  int rows = std::max(4, int(half / 4.5f));
  for (int i = 1; i < rows; ++i) {
    float across = float(i) * 2 / float(rows) - 1;
    Path seam;
    for (int step = 0; step <= 5; ++step) seam.add(onRoof(across, 0.06f + 0.9f * float(step) / 5));
    c.stroke(seam, tapered(0.9f, 0.7f, 1.2f).trembling(0.1f), lit(tiles, 0.38f));
  }

  // the trim along the eaves
  Path edge;
  for (int i = 0; i <= 12; ++i) edge.add(onRoof(float(i) / 6 - 1, 0.985f));
  c.stroke(edge, even(3.2f), lit(trim, 0.35f));
  c.stroke(edge, even(1.8f).trembling(0.1f), lit(trim, 0.95f));

  // the ridge, its ends lifted
  float top = eaves.y - height;
  c.draw(Path{{eaves.x - halfRidge - 4, top - 6},
              {eaves.x - halfRidge + 1, top - 2.5f},
              {eaves.x + halfRidge - 1, top - 2.5f},
              {eaves.x + halfRidge + 4, top - 6},
              {eaves.x + halfRidge + 2.5f, top + 2.5f},
              {eaves.x - halfRidge - 2.5f, top + 2.5f}},
         shaded(trim, top - 6, top + 4), 1.3f);
}

void hall(Canvas& c, Vec2 at, float half, float height, int bays, Tone pillars) {
  float top = at.y - height;
  float bay = 2 * half / float(bays);
  c.draw(Path::rectangle({at.x - half, top, 2 * half, height}),
         gradient(tone(0x8f7a58), town::plaster, top, top + height * 0.6f), 1.4f);

  // the door and the lattice windows
  for (int i = 0; i < bays; ++i) {
    float left = at.x - half + bay * float(i) + 4;  // the room between two pillars
    float right = left + bay - 8;
    bool isDoor = i == bays / 2;
    float bottom = isDoor ? at.y : at.y - height * 0.3f;
    if (right <= left) continue;

    c.draw(Path::rectangle({left, top + height * 0.2f, right - left, bottom - top - height * 0.2f}),
           isDoor ? tone(0x2a1610) : tone(0x7a4a2c), 1);
    if (isDoor) {  // light shines out of it
      float x = (left + right) / 2;
      c.paint([=](Vec2 p) { return oval(p, {x, at.y - 4}, {(right - left) * 0.4f, height * 0.4f}); },
              tone(0xf2a84a, 0.35f), 8);
      continue;
    }
    for (float barX = left + 2.5f; barX < right - 1; barX += 3.4f)
      c.paint(Path::rectangle({barX, top + height * 0.26f, 0.9f, bottom - top - height * 0.32f}),
              tone(0xf0cf90, 0.85f));
    c.paint(Path::rectangle({left + 1, (top + bottom) / 2 + 1, right - left - 2, 0.9f}), tone(0xf0cf90, 0.85f));
  }

  // the pillars
  for (int i = 0; i <= bays; ++i) {
    float x = at.x - half + bay * float(i);
    c.draw(Path::rectangle({x - 2.2f, top, 4.4f, height}),
           gradient(lit(pillars, 0.6f), paler(pillars, 0.1f), top, top + height * 0.5f), 0.9f);
  }
}

void terrace(Canvas& c, Vec2 at, float half, float height) {
  c.shadow({at.x + half * 0.05f, at.y + 1}, {half * 1.2f, 10}, 0.5f);
  float top = at.y - height;
  c.draw(Path{{at.x - half + 4, top}, {at.x + half - 4, top}, {at.x + half, at.y}, {at.x - half, at.y}},
         gradient(tone(0xe0d6c0), tone(0x968b76), top, at.y), 1.5f);

  // the stairs in its middle
  for (int i = 1; i < 4; ++i)
    c.paint(Path::rectangle({at.x - 9, top + height * float(i) / 4 - 0.4f, 18, 0.9f}), tone(0x5f5645));
  for (float x : {-9.f, 9.f}) c.paint(Path::rectangle({at.x + x - 0.5f, top, 1, height}), tone(0x5f5645));
}

void flag(Canvas& c, Vec2 at, float height, Tone colour) {
  float y = at.y - height;
  c.stroke(Path{at, {at.x, y}}, tapered(2.6f, 1, 0.8f), tone(0x2a1a12));
  c.draw(rounded({{at.x + 1, y + 1},
                  {at.x + 9, y + 3},
                  {at.x + 17, y},
                  {at.x + 23, y + 3},
                  {at.x + 19, y + 9},
                  {at.x + 23, y + 16},
                  {at.x + 13, y + 15},
                  {at.x + 1, y + 18}}),
         shaded(colour, y, y + 18), 1.2f);
  c.draw(Path::oval({at.x, y - 1}, {2, 2}), ink::gold, 0.8f);
}

void palisade(Canvas& c, Vec2 from, Vec2 to, float height) {
  int count = std::max(2, int(length(to - from) / 5.5f));
  for (int i = 0; i <= count; ++i) {
    Vec2 p = from + (to - from) * (float(i) / float(count));
    float h = height * (0.92f + 0.16f * chance(i, 9));
    c.draw(
        Path{
            {p.x - 2.6f, p.y - h + 4}, {p.x, p.y - h}, {p.x + 2.6f, p.y - h + 4}, {p.x + 2.6f, p.y}, {p.x - 2.6f, p.y}},
        shaded(town::timber, p.y - h, p.y + 2), 1);
  }
}

void cottage(Canvas& c, Vec2 at, float size, Tone tiles) {
  Canvas in = c.placed(at, size);
  in.shadow({3, 0}, {27, 6}, 0.4f);
  in.draw(Path::rectangle({-19, -14, 38, 14}), gradient(tone(0x9c8763), town::plaster, -14, -5), 1.2f);
  in.draw(Path::rectangle({-4, -10, 8, 10}), tone(0x3a2015), 0.8f);
  for (float x : {-13.f, 9.f}) in.draw(Path::rectangle({x, -9, 5, 4.5f}), tone(0x7a4a2c), 0.7f);
  roof(in, {0, -12}, 27, 14, tiles, tone(0x9a8a6a));
}

void tree(Canvas& c, Vec2 at, float size, Tone leaves) {
  Canvas in = c.placed(at, size);
  in.shadow({3, 0}, {11, 4}, 0.4f);
  in.stroke(line({{0, 0}, {1.2f, -8}, {-1, -17}}), tapered(3, 1.1f, 0.5f).trembling(0.2f), tone(0x33251b));

  // tufts of leaves, with a scalloped edge
  int seed = int(at.x * 3 + at.y * 7) & 255;
  for (int i = 0; i < 5; ++i) {
    Vec2 m{(chance(seed + i, 3) - 0.5f) * 15, -14 - 11 * chance(seed + i, 7)};
    float r = 5.2f + 3 * chance(seed + i, 11);
    Path crown;
    for (int corner = 0; corner < 28; ++corner) {
      float angle = float(corner) * 0.2244f;  // 28 of them go round
      float reach = r * (1 + 0.09f * std::fabs(std::sin(angle * 3.5f + float(i))));
      crown.add({m.x + std::cos(angle) * reach, m.y + std::sin(angle) * reach * 0.76f});
    }
    in.draw(crown, gradient(mix(leaves, tone(0xf6ebb8), 0.4f), lit(leaves, 0.55f), m.y - r * 0.8f, m.y + r * 0.9f),
            0.9f, tone(0x1c2618, 0.85f));
  }
}

void pine(Canvas& c, Vec2 at, float size) {
  Canvas in = c.placed(at, size);
  in.shadow({2, 0}, {9, 3.5f}, 0.4f);
  in.stroke(line({{0, 0}, {1, -12}, {-1, -30}}), tapered(2.8f, 1.1f, 0.4f).trembling(0.2f), tone(0x3a281c));
  constexpr Tone green = tone(0x3c6b52);
  for (int i = 0; i < 4; ++i) {
    float y = -10 - float(i) * 7;
    float half = 12 - float(i) * 2.4f;
    float x = i & 1 ? 1.5f : -1.5f;
    in.draw(rounded({{x - half, y},
                     {x - half * 0.5f, y - 5},
                     {x, y - 7},
                     {x + half * 0.5f, y - 5},
                     {x + half, y},
                     {x, y + 1.5f}}),
            shaded(green, y - 7, y + 3), 0.9f, tone(0x16241c));
  }
}

void rock(Canvas& c, Vec2 at, float size, Tone colour) {
  Canvas in = c.placed(at, size);
  in.shadow({2, 0}, {14, 4}, 0.35f);
  in.draw(Path{{-13, 0}, {-9, -9}, {-1, -14}, {8, -10}, {13, -1}, {4, 2}}, shaded(colour, -14, 4), 1.2f);
  in.paint(Path{{-9, -9}, {-1, -14}, {3, -6}, {-4, -5}}, tone(0xffffff, 0.25f));
  in.stroke(Path{{3, -6}, {4, 1}}, tapered(0.9f, 0.7f, 0.3f).trembling(0.2f), lit(colour, 0.4f));
}

void mountains(Canvas& c, const Range& range) {
  constexpr float step = 4;
  Rect seen = c.area();
  float firstX = std::floor(seen.x / step) * step - step;
  std::vector<float> ridge;  // its y at every step
  for (float x = firstX; x < seen.right() + 2 * step; x += step) {
    float n = clouds(x * range.density + range.seed, range.seed * 1.7f, 3);
    ridge.push_back(range.base - range.height * (0.12f + 1.05f * smoothstep(0.2f, 0.75f, n)) -
                    range.height * 0.05f * noise(x * 0.06f, range.seed));
  }
  auto ridgeAt = [&, last = ridge.size() - 1](float x) {
    float steps = std::max(0.f, (x - firstX) / step);
    size_t i = std::min(size_t(steps), last - 1);
    return ridge[i] + (ridge[i + 1] - ridge[i]) * (steps - float(i));
  };

  Path body, top;
  for (size_t i = 0; i < ridge.size(); ++i) top.add({firstX + step * float(i), ridge[i]});
  body.add(top);
  body.add({seen.right() + 2 * step, range.base + 20});
  body.add({firstX, range.base + 20});
  c.paint(body, [&](Vec2 p) {
    float below = p.y - ridgeAt(p.x);
    float part = below / range.height;
    float fold = clouds(p.x * 0.03f + below * 0.012f + range.seed, p.y * 0.011f, 2);
    Tone colour = mix(range.top, range.foot, part * 1.05f + 0.7f * (fold - 0.38f));
    return faded(colour, range.opacity * (1 - smoothstep(range.base - range.height * 0.34f, range.base + 18, p.y)));
  });
  // Folds: strokes that run down from the ridge, to the side on which it falls.
  Tone shade = faded(mix(lit(range.top, 0.35f), range.line, 0.4f), 0.5f * range.opacity);
  for (size_t i = 3; i + 3 < ridge.size(); i += 3) {
    float x = firstX + step * float(i);
    float height = range.base - ridge[i];
    float slope = ridge[i + 3] - ridge[i - 3];
    int place = int(x / step) & 255;  // so that neighbouring tiles of a landscape have the same folds
    if (height < range.height * 0.35f || chance(place, int(range.seed) & 255) < 0.35f) continue;
    float sideways = std::clamp(slope * 0.9f, -16.f, 16.f) + (chance(place, 7) - 0.5f) * 6;
    float down = height * (0.3f + 0.35f * chance(place, 9));
    c.stroke(line({{x, ridge[i] + 2},
                   {x + sideways * 0.5f, ridge[i] + down * 0.45f},
                   {x + sideways * 1.5f, ridge[i] + down}}),
             tapered(2.2f, 0.9f, 0.1f).trembling(0.5f), shade);
  }

  c.stroke(top, even(1.9f).trembling(0.8f), faded(range.line, range.opacity));
}

void mist(Canvas& c, const Rect& area, Tone colour, float seed) {
  c.wash(area, [=](Vec2 p) {
    float down = within01((p.y - area.y) / area.height);
    float band = 4 * down * (1 - down);  // 0 at both edges, 1 in the middle
    float n = clouds(p.x * 0.006f + seed, p.y * 0.022f + seed, 3);
    return faded(colour, band * smoothstep(0.28f, 0.62f, n));
  });
}

// Calm: a few strokes of the brush, longer and further apart towards the eye.
void water(Canvas& c, const Rect& area, Tone far, Tone near) {
  c.wash(area, [=](Vec2 p) {
    float t = (p.y - area.y) / area.height;
    return lit(mix(far, near, t), 0.96f + 0.08f * clouds(p.x * 0.003f, p.y * 0.03f, 2));
  });

  constexpr int strokes = 13;
  for (int i = 0; i < strokes; ++i) {
    float t = (float(i) + 0.6f) / strokes;
    float half = area.width * (0.05f + 0.13f * t) * (0.7f + 0.6f * chance(i, 61));
    float across = 0.2f + 0.618f * float(i);  // its fraction counts: by the golden ratio the strokes lie evenly
    Vec2 at{area.x + area.width * (across - std::floor(across)), area.y + area.height * t * (0.4f + 0.6f * t)};
    c.stroke(line({{at.x - half, at.y}, {at.x - half * 0.3f, at.y - 1 - 2 * t}, {at.x + half, at.y + 1}}),
             tapered(1.2f + 2.2f * t, 0, 0).trembling(0.2f), tone(0xf3f6e6, 0.5f));
  }
}

void vignette(Canvas& c, Size size, float strength, Tone colour) {
  c.wash([=](Vec2 p) {
    float x = p.x / size.width - 0.5f;
    float y = p.y / size.height - 0.5f;
    return faded(colour, strength * smoothstep(0.18f, 0.5f, x * x + y * y) + 0.05f * noise(p.x * 0.9f, p.y * 0.9f));
  });
}

}  // namespace paint
