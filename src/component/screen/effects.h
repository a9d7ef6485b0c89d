// Timeline effects on screens (platform/scene/effect.h). Their textures belong to a module, like those of pictures.
//
//   Effects::play("rgb-dianji", layer, {.once = true});
//   Effects::play("rgb-zj-huo", *this, {.once = true, .onComplete = handler(this, &X::onBurnt)}).setPosition(20, 30);
#pragma once
#include <string_view>

#include "platform/core/handler.h"
#include "platform/scene/effect.h"
#include "platform/scene/sprite.h"

struct EffectOptions {
  bool once = false;  // true: the effect is removed when it is complete
  Handler<void()> onComplete = {};
  Handler<void()> onCue = {};  // called at the effect's mark "pause", after which it plays on
};

class Effects {
 public:
  static Effect& play(std::string_view name, Node& parent, const EffectOptions& options = {});
  static Effect& playInMiddle(std::string_view name, Node& parent, const EffectOptions& options = {});

  // Plays a frame clip for ever, on a sprite of its own.
  static Sprite& playClip(std::string_view name, Node& parent);

  // Effects that nobody waits for needn't move while their branch isn't seen.
  static void pauseIn(Node& branch);
  static void resumeIn(Node& branch);
};
