// Frame clips: the pictures NAME/0000 to NAME/0089 of "effect/frame/NAME.plist", shown one after another.
//
//   sprite.run(act::forever(act::frames(clipFrames("rpg-the-fire"))));
#pragma once
#include <string_view>

#include "platform/scene/action.h"
#include "platform/scene/sprite.h"

// The frames that exist, by number. Without a file, the 20 that the style sheet paints as "images/clip/NAME_0000".
std::vector<Frame> clipFrames(std::string_view name);
std::string clipTextureKey(std::string_view name);  // of its texture in the cache

namespace act {
// Plays frames on a sprite. The last picture is shown for its full time, too, and stays.
ActionPtr frames(std::vector<Frame> frames, float secondsEach = 0.04f);
}  // namespace act
