// A show's turn in the effect queue (game/effect_queue_manager.h), from the moment it is queued. All copies are the
// same turn, which ends with the last of them at the latest.
#pragma once
#include <memory>

class EffectTurn {
 public:
  void end() const;     // a show that still waits won't be played
  bool isOpen() const;  // the show waits or plays; a new login ends all but notices and questions that wait

  struct Show;
  EffectTurn() = default;
  explicit EffectTurn(std::shared_ptr<Show> show) : show_(std::move(show)) {}  // made by the queue

 private:
  std::shared_ptr<Show> show_;
};
