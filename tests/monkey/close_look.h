// A player who now and then stops and looks closely. Time stands still meanwhile, on the server, too, so nothing grows
// and nobody else talks: what he sees must not change when
//   - the panels are told that whatever they listen for has just happened: else they were out of date,
//   - they are shown anew, as after a lost link: else they have forgotten what he had chosen, or were out of date,
//   - he logs in again: else the login tells something else than what came before it.
// Besides, no text may be cut off or covered, a badge must show the right number, and no countdown may stay at zero.
#pragma once
#include <set>

#include "monkey/random_player.h"
#include "monkey/seen.h"

class Button;

class CloseLook : public RandomPlayer {
 public:
  using RandomPlayer::RandomPlayer;

 protected:
  void stopTime();
  void startTime();
  Seen seenNow() const { return wasLate_ ? Seen::nowWithoutSeconds() : Seen::now(); }
  static std::set<std::string> panelNames();  // of those that are seen

  void lookClosely();
  void checkTexts();       // none is cut off or written over
  void checkCountdowns();  // one that has run out must soon make way for something else
  // Each button must do something, or say why not. If `looksClosely`, the player also looks closely at what they open,
  // unless he has done so before.
  void tryButtons(bool looksClosely);
  // Logs in again, and compares what `look` returns then with what was seen before. `look` may add to `restless`.
  void logInAgain(const Seen& before, const std::function<Seen()>& look, std::set<std::string>& restless);

  bool wasLate_ = false;                // the server was late, so seconds may be wrong until the next login
  std::set<std::string> lookedAt_;      // panels
  std::set<std::string> triedButtons_;  // their paths, with # for each number

 private:
  void playFrame() override;
  void checkBadges();
  // Compares what is seen after the deed with what was seen before it, and returns it. What changes by itself counts as
  // restless from then on.
  Seen compareAfter(const std::function<void()>& deed, const std::string& when, const Seen& before,
                    std::set<std::string>& restless, bool mayClosePanels = false);
  void reportChanges(const std::string& when, const Seen& before, const Seen& after, std::set<std::string> restless);
  Json outcomes();
  bool tryButton(const Button& button, bool looksClosely);  // false: it does nothing

  std::optional<double> stoppedAt_;  // the server's time, while it stands still
};
