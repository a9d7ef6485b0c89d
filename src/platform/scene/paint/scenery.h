// What houses and landscapes are put together from. Everything stands with the middle of its foot on `at`. `half` is
// half of its width, `size` a factor for the whole thing.
#pragma once
#include "platform/scene/paint/canvas.h"

namespace paint {

namespace town {
inline constexpr Tone slate = tone(0x4c5864);
inline constexpr Tone goldTiles = tone(0xc8922f);
inline constexpr Tone jadeTiles = tone(0x2f7d63);
inline constexpr Tone brownTiles = tone(0x8c5d3a);
inline constexpr Tone redTiles = tone(0xa8442c);
inline constexpr Tone plaster = tone(0xf0e1bf);
inline constexpr Tone pillar = tone(0xb23322);
inline constexpr Tone timber = tone(0x8a5a34);
inline constexpr Tone stone = tone(0xb9ad96);
inline constexpr Tone plainTrim = tone(0xb9a27a);
inline constexpr Tone beamTop = tone(0x3c6e60), beamFoot = tone(0x1c3a34);  // painted beams under a roof
}  // namespace town

// Curved, with lifted corners; `eaves` is the middle of its lower edge, the trim the colour of edge and ridge.
void roof(Canvas& c, Vec2 eaves, float half, float height, Tone tiles, Tone trim = ink::gold);
// Walls between pillars, a door in the middle, lattice windows beside it.
void hall(Canvas& c, Vec2 at, float half, float height, int bays, Tone pillars = town::pillar);
void terrace(Canvas& c, Vec2 at, float half, float height);  // stone steps, with their shadow on the ground
void flag(Canvas& c, Vec2 at, float height, Tone colour);
void palisade(Canvas& c, Vec2 from, Vec2 to, float height);
void cottage(Canvas& c, Vec2 at, float size, Tone tiles);
void tree(Canvas& c, Vec2 at, float size, Tone leaves);
void pine(Canvas& c, Vec2 at, float size);
void rock(Canvas& c, Vec2 at, float size, Tone colour = town::stone);

// A range of hills. Its foot fades away, as in mist.
struct Range {
  float base, height;  // where the foot lies, how far the peaks rise
  float seed;          // each gives other hills
  Tone top, foot;
  float opacity = 1;
  float density = 0.006f;  // about how many peaks per unit
  Tone line = tone(0x1c2a2b, 0.75f);
};
void mountains(Canvas& c, const Range& range);
void mist(Canvas& c, const Rect& area, Tone colour, float seed);
void water(Canvas& c, const Rect& area, Tone far, Tone near);
void vignette(Canvas& c, Size size, float strength, Tone colour = tone(0x2a1608));  // darkens the corners

}  // namespace paint
