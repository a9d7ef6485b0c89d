// Judges taps: something has to come of each.
#pragma once
#include <optional>
#include <string>

class TapJudge {
 public:
  void onTap(const std::string& widget);  // the player taps it now
  void judgeFrame();                      // to be called with each frame

 private:
  struct Tapped {
    std::string widget;
    double time;
    std::string readable;  // all that could be read then
    int requests;          // how many had been sent by then
  };
  std::optional<Tapped> tapped_;  // the last tap, until something comes of it
};
