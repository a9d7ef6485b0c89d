// Judges taps: something has to come of each.
#pragma once
#include <optional>
#include <string>

class TapJudge {
 public:
  void onTap(const std::string& widget);  // the player taps it now
  void look();                            // with each frame

 private:
  struct Tapped {
    std::string widget;
    double when;
    std::string seen;  // all that can be read then
    int sent;
  };
  std::optional<Tapped> tapped_;  // the last tap, until something comes of it
};
