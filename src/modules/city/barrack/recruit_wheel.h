// The four arms on a turning ellipse; the one in front is chosen. A finger turns it, a flick goes on by one, and a tap
// beside the middle fetches the neighbour.
#pragma once
#include "component/screen/basic_component.h"
#include "platform/scene/button.h"

class RecruitWheel : public BasicComponent {
 public:
  static constexpr int armCount = 4;  // 1 sabres, 2 cavalry, 3 spears, 4 bows, as soldiers are numbered
  static RecruitWheel& on(Node& layout) { return layout.getOrAttach<RecruitWheel>(); }
  explicit RecruitWheel(Node& layout);  // called by on()

  void setGrade(int arm, int grade);
  void select(int arm);  // turns the arm to the front, without a call of onSelect
  // Writes on the arm in front why it can't be ordered. If it can, `reason` is empty.
  void setLocked(const std::string& reason);
  Node& getFigure(int arm) { return figures_[size_t(arm - 1)].root; }
  Handler<void(int arm)> onSelect;  // called when the player has chosen an arm

 private:
  struct Figure {
    Node& root;
    Sprite& image = root.find("image");
    Node& lock = root.find("lock");
    Text& reason = root.find("lock/whyTxt");
  };

  void onWheel(const TouchEvent& event);
  int armChosenBy(const TouchEvent& event) const;  // may be one below the first arm or above the last
  void turnTo(float angle);

  std::vector<Figure> figures_ = findNumbered<Figure>("figure", armCount);
  float angle_ = 0;  // radians; an arm is in front at minus its number of quarter turns
  int selected_ = 1;
  double pressedAt_ = 0;  // s, when the finger came down
};
