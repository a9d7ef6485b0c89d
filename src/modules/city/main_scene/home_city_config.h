// How the home city is dressed: its labels, effects, patrols, weather and its bird. Positions are measured within
// the node that holds the thing; a marker is a named node of the city's layout. Times are seconds unless they say so;
// what is called a delay is how long a movement or a pause takes.
#pragma once
#include <array>
#include <string_view>

#include "platform/scene/geometry.h"

namespace HomeCityConfig {

// The z of what stands on the ground: things lower on the screen cover those above them.
inline int depthOf(Vec2 position) { return 2000 - int(position.y); }

// On entry the map zooms to the residence.
inline constexpr float fromScale = 2, toScale = 0.62f;
inline constexpr float delay = 0.5f;

// The middle of a picture that lies over the ground: a temple outside the wall, which is no place to go to.
inline constexpr Vec2 leftBuilding{378, 1405};

// Name labels. Fields show their level alone, these buildings their name alone, all others both.
inline constexpr std::array hideLevelList{11, 12, 13, 14, 15, 16, 17, 18, 20};

// Where a building has its progress bar and production panel. Others keep the layout's places.
struct BuildingInfoPos {
  int type, index;
  Vec2 icon;
};
inline constexpr std::array<BuildingInfoPos, 10> buildingInfoPos{{
    {1, 1, {0, 200}},
    {7, 9, {10, 120}},
    {7, 10, {10, 120}},
    {8, 12, {0, 110}},
    {9, 2, {0, 110}},
    {9, 3, {0, 110}},
    {10, 4, {0, 110}},
    {13, 6, {0, 115}},
    {15, 8, {0, 110}},
    {17, 14, {15, 125}},
}};

// Frame clips that loop on buildings, at markers of their effect panels.
struct BuildingEffect {
  int type, index;
  std::string_view effectName, pos;
};
// clang-format off
inline constexpr std::array<BuildingEffect, 27> MainSceneBuildEffectPos{{
    {8, 12, "rpg-the-ball", "pos1"},
    {8, 12, "rpg-water-wheel", "pos2"},
    {9, 2, "rpg-the-flags", "pos1"},
    {9, 2, "rpg-the-flags", "pos2"},
    {9, 2, "rpg-smoke", "pos3"},
    {9, 3, "rpg-the-flags", "pos1"},
    {9, 3, "rpg-the-flags", "pos2"},
    {10, 4, "rpg-the-flagss", "pos1"},
    {10, 4, "rpg-the-flags", "pos2"},
    {11, 11, "rpg-gears", "pos1"},
    {11, 11, "rpg-light", "pos2"},
    {11, 11, "rpg-smoke", "pos3"},
    {12, 5, "rpg-the-flags", "pos1"},
    {12, 5, "rpg-the-flags", "pos2"},
    {13, 6, "rpg-general", "pos1"},
    {14, 7, "rpg-lava", "pos1"},
    {14, 7, "rpg-the-flags", "pos2"},
    {14, 7, "rpg-smoke", "pos3"},
    {15, 8, "rpg-gossip", "pos1"},
    {16, 13, "rpg-the-flags", "pos1"},
    {16, 13, "rpg-the-flags", "pos2"},
    {16, 13, "rpg-the-flagss", "pos3"},
    {16, 13, "rpg-the-flagss", "pos4"},
    {17, 14, "rpg-the-fire", "pos1"},
    {17, 14, "rpg-the-flags", "pos2"},
    {20, 17, "rpg-gear", "pos1"},
    {20, 17, "rpg-tap", "pos2"},
}};
// clang-format on

// The boat bobs for ever, between two heights `movY`. `movT` is how long it takes to each.
struct BuildAction {
  int type;
  std::array<float, 2> movY, movT;
};
inline constexpr BuildAction buildAction{22, {-5, 0}, {1.5f, 1.5f}};

// The harvest icon over a field: it grows while it rises to two heights, swings all the while, and holds.
inline constexpr Vec2 fieldEffPos{0, 20};
inline constexpr std::array<float, 2> fieldEffSca{0, 1.5f};
inline constexpr float fieldEffDelay = 1.6f;
inline constexpr std::array<float, 3> fieldEffMov{-50, 20, 50};  // the first is where it starts
inline constexpr std::array<float, 2> fieldEffMovDelay{0.8f, 0.8f};
inline constexpr float fieldEffMovRate = 1;
inline constexpr float fieldEffEndDelay = 3;
inline constexpr float fieldEffRotateAncle = 6;  // degrees to either side
inline constexpr float fieldEffRotateDelay = 0.3f;

// Two walkers share each patrol route and take turns.
struct Patrol {
  std::string_view pos;  // the route's node
  float moveDelay;
  float standDelay = 0.4f, standScale = 1.2f;
  std::string_view right = "rpg-the-soldiers", left = "rpg-the-marines";
};
inline constexpr std::array<Patrol, 2> MainSceneSoldierEff{{{"movPos1", 6.08f}, {"movPos2", 12.4f}}};

// Effects at markers of the layout: "pos" and the number. One after the other starts, since each has pictures to load.
struct MarkerEffect {
  int number;
  std::string_view effectName;
};
inline constexpr std::array MainSceneEffectPos{21, 23, 24, 26, 27, 28, 29, 31, 32};  // ripples
inline constexpr std::string_view rippleEffect = "rpg-marinesxi";
inline constexpr float rippleScale = 1.2f;
inline constexpr int effectStart = 80;  // ms
inline constexpr std::array<MarkerEffect, 8> MainSceneWaterPos{{{11, "rgb-city-flow"},
                                                                {12, "rgb-city-tivers"},
                                                                {13, "rgb-city-tivers"},
                                                                {14, "rgb-city-tivers"},
                                                                {35, "rgb-zc-shuimiana"},
                                                                {36, "rgb-zc-shuimianb"},
                                                                {37, "rgb-zc-shuimianc"},
                                                                {38, "rgb-zc-shuimiand"}}};
inline constexpr std::array<MarkerEffect, 2> MainSceneTopEffect{
    {{1, "rgb-zc-yun"}, {2, "rgb-zc-shuimiane"}}};                // above the buildings
inline constexpr MarkerEffect MainSceneLowEffect{1, "rgb-fall"};  // below everything

// Rain and sunshine follow each other.
inline constexpr int rainDelayTime = 20000;  // ms from the first showing of the city
inline constexpr std::string_view rainEffect = "rgb-zc-yu", sunEffect = "rgb-zc-guang";
inline constexpr float rainFadeInTime = 2, rainTime = 120, sunTime = 300;
inline constexpr int rainOpacity = 30;  // of the dark layer
inline constexpr int weatherZOrder = 1000000;

// One eagle at a time crosses the sky on a curve. Pairs are the ends of random whole numbers, both included.
using Range = std::array<int, 2>;
inline constexpr int birdWaitDelay = 3000;  // ms
inline constexpr float birdScale = 2;
inline constexpr std::string_view birdEffect1 = "rpg-the-eagle", birdEffect2 = "rpg-the-eagles";
inline constexpr Range birdFlyCount1{1, 10}, birdFlyCount2{40, 200};  // repeats of the two animations
inline constexpr int birdBeginX = -460;
inline constexpr Range birdBeginRandomY{0, 480}, birdEndPosX{2200, 3000}, birdEndPosY{1200, 2300};
inline constexpr Range birdFlyDelay{20, 25};
inline constexpr Vec2 bezierPos1{200, 0}, bezierPos2{200, 0};  // the second counts back from the end
inline constexpr Range birdBeginRandomWait{120000, 150000};    // ms between two flights
inline constexpr std::string_view birdAudio = "yx_bird";

}  // namespace HomeCityConfig
