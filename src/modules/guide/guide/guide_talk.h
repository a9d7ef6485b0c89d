// The talks of a guide, line by line. Two who talk stand face to face. One alone speaks to the player, and what lies
// behind him is out of focus.
#pragma once
#include "component/screen/basic_component.h"
#include "platform/scene/sprite.h"
#include "platform/scene/text.h"

class GuideTalk : public BasicComponent {
 public:
  explicit GuideTalk(Node& guide) : BasicComponent(guide) {}
  void begin(const std::vector<std::string>& lines);  // "小婵：随我来！", a "<" before one who is on the left for once
  bool sayNext();                                     // false when all was said
  bool isEntering() const { return plot_.hasActions(); }  // nothing has been said yet
  void end();

 private:
  struct Line {
    std::string speaker, memo;
    bool isMoved = false;  // the speaker stands on the left, where the heroine mostly does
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

  Panel& plot_ = find("plot");
  Sprite& leftHead_ = find("plot/leftHead");
  Sprite& rightHead_ = find("plot/rightHead");
  const float leftPlace_ = leftHead_.x();
  const float rightPlace_ = rightHead_.x();
  Node& bubbles_ = find("plot/lines");
  Panel& talk_ = find("talk");
  Sprite& head_ = find("talk/head");
  Text& talkName_ = find("talk/box/nameTxt");
  Text& talkTxt_ = find("talk/box/memoTxt");

  std::vector<Line> lines_;
  size_t said_ = 0;
  bool isAlone_ = false;
  Node* blurred_ = nullptr;
  std::vector<Node*> shown_;  // bubbles, the oldest first
};
