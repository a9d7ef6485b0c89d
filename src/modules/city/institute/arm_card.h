// The card of one arm in the military institute: its rank, its level, and below its sign the marks. They are lit one by
// one, and the last one brings the next level. A page of MilitaryProjectPanel, "armCard" in its layout.
#pragma once
#include "component/screen/basic_component.h"
#include "game/proxy/city/military_proxy.h"
#include "platform/scene/sprite.h"
#include "platform/scene/text.h"

class ArmCard : public BasicComponent {
 public:
  explicit ArmCard(Node& page) : BasicComponent(page) {}
  void show(int arm);
  // Plays the step that has just been taken. The model already holds its result.
  void playStep(MilitaryAction action);
  void setEffectsPaused(bool isPaused);  // for a card that is out of sight

 private:
  static constexpr int maxMarks = 8;
  struct Mark {
    Node& root;
    Sprite& image = root.find("image");
    Node& light = root.find("light");
  };

  MilitaryInfo info() const { return proxy<MilitaryProxy>().getMilitaryInfoByType(arm_); }
  bool isRankNext() const { return proxy<MilitaryProxy>().getActionStateByType(arm_) == MilitaryAction::RANK; }
  void drawForRank();  // the pictures, the lights and the places of the marks, which change with the rank
  void placeMarks();
  void showMarks();
  void showLevel();
  void lightUp(int mark);
  void onLastMarkLit();
  void onRankShown();

  int arm_ = 0;
  Text& level_ = find("levelTxt");
  Node& front_ = find("front");  // lights over the sign
  std::vector<Mark> marks_ = findNumbered<Mark>("stagePos", maxMarks);
};
