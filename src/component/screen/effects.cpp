#include "component/screen/effects.h"

#include "component/screen/texture_manager.h"
#include "platform/scene/frame_clip.h"

Effect& Effects::play(std::string_view name, Node& parent, const EffectOptions& options) {
  TextureManager::addEffectTextureKeys(std::string(name), Effect::textures(name), &parent);
  Effect& effect = parent.add<Effect>(name);
  if (options.onCue) effect.onMark("pause", options.onCue);
  if (options.once || options.onComplete) {
    effect.onMark("complete", handler(&effect, [&effect, options] {
                    options.onComplete();
                    if (options.once) effect.removeFromParent();
                  }));
  }
  return effect;
}

Effect& Effects::playInMiddle(std::string_view name, Node& parent, const EffectOptions& options) {
  Effect& effect = play(name, parent, options);
  effect.setPosition(parent.middle());
  return effect;
}

Sprite& Effects::playClip(std::string_view name, Node& parent) {
  TextureManager::addTextureKey2TopModule(clipTextureKey(name), &parent);
  Sprite& sprite = parent.add<Sprite>();
  sprite.run(act::forever(act::frames(clipFrames(name))));
  return sprite;
}

// An effect that somebody waits for goes on, and so do those inside it: the awaited marks may be theirs.
template <class F>
static void forIdleEffects(Node& branch, const F& change) {
  if (auto* effect = dynamic_cast<Effect*>(&branch)) {
    if (!effect->isAwaited()) change(*effect);
    return;
  }
  for (auto& child : branch.children()) forIdleEffects(*child, change);
}

void Effects::pauseIn(Node& branch) {
  forIdleEffects(branch, [](Effect& e) { e.pauseAll(); });
}

void Effects::resumeIn(Node& branch) {
  forIdleEffects(branch, [](Effect& e) { e.resumeAll(); });
}
