// A show's turn in the effect queue (game/effect_queue_manager.h), from its waiting on. Copies stand for the same turn,
// which ends with the last of them at the latest.
#pragma once
#include <memory>

class EffectTurn {
 public:
  void end() const;     // what still waits won't be played
  bool isOpen() const;  // waits or plays; a new login ends all

  struct Show;
  EffectTurn() = default;
  explicit EffectTurn(std::shared_ptr<Show> show) : show_(std::move(show)) {}  // made by the queue

 private:
  std::shared_ptr<Show> show_;
};
