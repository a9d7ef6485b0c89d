// Frame clips: pictures that are shown one after another, as in a film. They are NAME/0000 to NAME/0089 of the frame
// file "effect/frame/NAME.plist" (SpriteFrames).
//
//   sprite.run(act::forever(act::frames(clipFrames("rpg-the-fire"))));
#pragma once
#include <string_view>

#include "platform/scene/action.h"
#include "platform/scene/sprite.h"

// The clip's pictures in their order. Without a file they are the 20 that the style sheet paints, from
// "images/clip/NAME_0000" on.
std::vector<Frame> clipFrames(std::string_view name);
std::string clipTextureKey(std::string_view name);  // names the texture with these pictures in TextureCache

namespace act {
// Plays frames on a sprite. The last one stays.
ActionPtr frames(std::vector<Frame> frames, float secondsEach = 0.04f);
}  // namespace act
