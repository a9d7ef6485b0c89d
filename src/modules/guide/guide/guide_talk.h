// The talks of a guide, line by line. Two who talk stand face to face. One alone speaks to the player, and what lies
// behind him is out of focus.
#pragma once
#include "component/screen/basic_component.h"
#include "platform/scene/sprite.h"
#include "platform/scene/text.h"

class GuideTalk : public BasicComponent {
 public:
  explicit GuideTalk(Node& guide) : BasicComponent(guide) {}

  // A line names its speaker: "小婵：随我来！". With a "<" before the name, he stands on the left for once.
  void begin(const std::vector<std::string>& lines);
  bool sayNext();  // false: all has been said
  // Whether the speakers are still coming in. Nothing has been said until then.
  bool isEntering() const { return plot_.hasActions(); }
  void end();

 private:
  struct Line {
    std::string speaker, memo;
    bool isMoved = false;  // the speaker stands on the heroine's side
  };
  enum class Side { LEFT, RIGHT };

  static Line lineOf(std::string_view line);
  void sayAlone(const Line& line);

  static Side sideOf(const Line& line);
  Sprite& headOn(Side side) { return side == Side::LEFT ? leftHead_ : rightHead_; }
  void enter();
  void comeIn(Side side, float place);
  void sayToOther(const Line& line);
  void addBubble(const Line& line, Side side);
  static void showSpeaking(Sprite& head);
  static void showListening(Sprite& head);

  // Two who talk.
  Panel& plot_ = find("plot");
  Sprite& leftHead_ = find("plot/leftHead");
  Sprite& rightHead_ = find("plot/rightHead");
  const float leftPlace_ = leftHead_.x();
  const float rightPlace_ = rightHead_.x();
  Node& bubbles_ = find("plot/lines");

  // One who speaks alone.
  Panel& talk_ = find("talk");
  Sprite& head_ = find("talk/head");
  Text& talkName_ = find("talk/box/nameTxt");
  Text& talkTxt_ = find("talk/box/memoTxt");

  std::vector<Line> lines_;
  size_t said_ = 0;                  // how many lines have been said
  bool isAlone_ = false;             // all lines have the same speaker
  Node* blurred_ = nullptr;          // the picture behind one who speaks alone
  std::vector<Node*> bubblesShown_;  // the oldest first
};
