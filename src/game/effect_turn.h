// The turn of one effect among all that fill the screen one after another (game/effect_queue_manager.h). The next one
// plays when it has ended: by end(), or because no copy of the turn is left.
#pragma once
#include <memory>

class EffectTurn {
 public:
  void end() const;     // an effect that still waits won't be played
  bool isOpen() const;  // the effect waits or plays

  struct Effect;
  EffectTurn() = default;
  explicit EffectTurn(std::shared_ptr<Effect> effect) : effect_(std::move(effect)) {}  // made by the queue

 private:
  std::shared_ptr<Effect> effect_;
};
