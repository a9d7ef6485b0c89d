// Judges windows: one that a tap has opened must lie in front of all that was there before, or the next taps would miss
// it.
#pragma once
#include <memory>
#include <string>
#include <vector>

class Node;

class WindowJudge {
 public:
  void judgeFrame();  // to be called with each frame

 private:
  struct Window {
    std::weak_ptr<Node> node;
    double since;
    bool isJudged;  // or needn't be, since no tap has opened it
  };
  using Windows = std::vector<Window>;
  Windows::const_iterator find(const Node* node) const;
  void judge(const Window& window) const;

  Windows windows_;             // those that are shown
  double lastFrame_ = 0;        // Clock::seconds()
  double awakeSince_ = 0;       // when the phone has last woken up
  std::string frontScreen_;     // in the last frame
  unsigned playerActions_ = 0;  // how often the player had done something by the last frame
};
