// The talks of a guide, line by line. In a dialogue, two speakers stand face to face. In a monologue, one speaks to the
// player, and the screen behind him is blurred.
#pragma once
#include "component/screen/basic_component.h"
#include "platform/scene/sprite.h"
#include "platform/scene/text.h"

class GuideTalk : public BasicComponent {
 public:
  explicit GuideTalk(Node& guide) : BasicComponent(guide) {}

  // A line names its speaker: "小婵：随我来！". With a "<" before the name, he stands on the left for once.
  void begin(const std::vector<std::string>& lines);
  bool sayNext();  // false: no line was left
  // Whether the speakers of a dialogue are still sliding in, before the first line.
  bool isEntering() const { return dialogue_.hasActions(); }
  void end();

 private:
  struct Line {
    std::string speaker, memo;
    bool isOnHeroineSide = false;  // although the speaker isn't the heroine
  };
  enum class Side { LEFT, RIGHT };

  static Line parseLine(std::string_view text);
  void sayInMonologue(const Line& line);

  static Side sideOf(const Line& line);
  Sprite& headOn(Side side) { return side == Side::LEFT ? leftHead_ : rightHead_; }
  void beginDialogue();
  void slideIn(Side side, float x);
  void sayInDialogue(const Line& line);
  void addBubble(const Line& line, Side side);
  static void showSpeaking(Sprite& head);
  static void showListening(Sprite& head);

  Panel& dialogue_ = find("plot");
  Sprite& leftHead_ = find("plot/leftHead");
  Sprite& rightHead_ = find("plot/rightHead");
  const float leftX_ = leftHead_.x();
  const float rightX_ = rightHead_.x();
  Node& bubbles_ = find("plot/lines");

  Panel& monologue_ = find("talk");
  Sprite& head_ = find("talk/head");
  Text& name_ = find("talk/box/nameTxt");
  Text& text_ = find("talk/box/memoTxt");

  std::vector<Line> lines_;
  size_t saidCount_ = 0;             // how many lines have been said
  bool isMonologue_ = false;         // all lines have the same speaker
  Node* blurred_ = nullptr;          // the picture of the screen behind a monologue
  std::vector<Node*> shownBubbles_;  // the oldest first
};
