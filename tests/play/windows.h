// Judges windows: one that a tap has opened must lie in front of all that was there before, or the next taps would miss
// it.
#pragma once
#include <memory>
#include <string>
#include <vector>

class Node;

class WindowJudge {
 public:
  void look();  // with each frame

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
  double looked_ = 0;           // when it has last looked at them
  double woke_ = 0;             // until when the phone has last slept
  std::string front_;           // the foremost screen at the last look
  unsigned playerActions_ = 0;  // how often the player had done something until the last frame
};
