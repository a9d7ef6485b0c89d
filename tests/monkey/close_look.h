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
  void waitForTheEnd();
  void lookClosely();
  void readClosely();  // no text is cut off or written over
  // Each button must do something, or say why not. `looksOn`: he looks closely at what they open, if it is new to him.
  void tryButtons(bool looksOn);
  void compare(const std::string& how, const Seen& before, const Seen& after, std::set<std::string> restless);
  // Logs in again, and then sees what `look` leads to, which may add to what is restless.
  void logInAgain(const Seen& before, const std::function<Seen()>& look, std::set<std::string>& restless);
  static std::set<std::string> panels();
  static Json listOf(const std::set<std::string>& names);

  bool wasLate_ = false;                  // the server was late, so seconds may be wrong until the next login
  std::set<std::string> looked_, tried_;  // panels; buttons

 private:
  void frame() override;
  void checkBadges();
  // What is seen after the deed, which must be what was seen before it. Adds to `restless` what changes by itself.
  Seen mustStay(const std::string& how, const Seen& before, std::set<std::string>& restless,
                const std::function<void()>& deed, bool mayClosePanels = false);
  Json traces();
  bool tryButton(const Button& button, bool looksOn);

  std::optional<double> still_;  // the server's time, while it stands still
};
