// The number that shows what a blow has done, in the look of its kind. It counts up in several steps, each a Showing.
#pragma once
#include "game/proxy/war/battle_report.h"
#include "platform/scene/node.h"

class DigitLabel;

class HurtNumber {
 public:
  HurtNumber(Node& layer, HurtType type);
  ~HurtNumber() { root_.removeFromParent(); }
  HurtNumber(const HurtNumber&) = delete;

  struct Showing {
    int64_t value = 0;
    float seconds = 0;  // how long it stays
    bool isFirst = true;
    int count = 1;  // how many showings there are in all
  };
  void show(const Showing& showing);

 private:
  Node& addWord(const char* picture, Vec2 at);
  void popWords(float seconds);

  HurtType type_;
  Node& root_;
  DigitLabel* digits_ = nullptr;  // a dodge has none
  std::vector<Node*> words_;      // a background, then the characters over it
};
