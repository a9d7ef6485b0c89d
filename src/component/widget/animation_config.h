// Times and paths of animations that belong to no single widget. Times are seconds; points are relative to the parent.
#pragma once
#include <array>
#include <utility>

#include "platform/scene/geometry.h"

// The celestial soldiers' draw: each effect moves to the next start of its side, waits, and flies on a curve.
namespace TJQB {
inline constexpr float TIME1 = 0.2f, TIME2 = 0.4f;  // moves, waits
inline constexpr float TIME3 = 1, TIME4 = 1.5f;     // flies; a random time between these, in steps of 0.1
using Starts = std::array<Vec2, 10>;
inline constexpr Starts startsRight{
    {{-48, 90}, {54, 128}, {-20, 90}, {15, 154}, {-18, 122}, {36, 111}, {-22, 122}, {50, 122}, {-55, 121}, {22, 131}}};
inline constexpr Starts startsLeft{
    {{-50, 90}, {52, 26}, {-10, 90}, {24, 154}, {-16, 122}, {16, 58}, {-32, 122}, {34, 122}, {-54, 90}, {42, 90}}};
// The curves' control points: one pair for each start on the right, one for all on the left.
using Curve = std::pair<Vec2, Vec2>;
inline constexpr std::array<Curve, 10> BEZIER_POINTS_JIN{{{{160, 1}, {160, -200}},
                                                          {{165, 4}, {160, -600}},
                                                          {{170, 7}, {160, -400}},
                                                          {{175, 10}, {160, -500}},
                                                          {{180, 13}, {160, -300}},
                                                          {{190, 16}, {160, -230}},
                                                          {{195, 19}, {160, -640}},
                                                          {{100, 22}, {160, -550}},
                                                          {{105, 25}, {160, -360}},
                                                          {{110, 28}, {160, -400}}}};
inline constexpr Curve BEZIER_POINTS_YIN{{-160, 1}, {-160, -380}};
}  // namespace TJQB

// Cards of the popular-support board leave, come back, and follow each other.
namespace POPULARSUPPORT {
inline constexpr float MISS_TIME = 0.7f, FADE_TIME = 0.3f, INTERVAL_TIME = 0.2f;
}
