// Tells, while the answer to a request is heard, when the player asked for it. He may have tapped something else since
// then, and is left in peace by what comes late (GameUi::hasPlayerGoneOn). What is asked meanwhile counts as asked at that
// time, too. `Answering always({});` stands where something opens whatever he has done since.
#pragma once
#include <optional>
#include <utility>

class Answering {
 public:
  explicit Answering(std::optional<double> since) : outer_(std::exchange(since_, since)) {}
  ~Answering() { since_ = outer_; }
  Answering(const Answering&) = delete;
  static std::optional<double> since() { return since_; }  // none while no answer is heard

 private:
  static inline std::optional<double> since_;
  std::optional<double> outer_;
};
