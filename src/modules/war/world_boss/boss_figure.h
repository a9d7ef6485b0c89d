// The world boss as he runs over the battlefield: his figure and its name, what he shouts, and the blows that he takes.
#pragma once
#include "component/screen/basic_component.h"
#include "game/proxy/war/world_boss_proxy.h"

class Skeleton;

class BossFigure : public BasicComponent {
 public:
  explicit BossFigure(Node& place);

  void show(const WorldBossInfo& boss);
  void hide();  // takes his figure away
  bool isThere() const { return model_ != nullptr; }
  Size size() const;
  Vec2 position() const { return getPanelRoot().position(); }
  void setProgress(float progress);  // puts him at this part of his way, from 0 to 1

  void setTalking(bool on);
  void setSmoking(bool on) { smoke_.setVisible(on); }
  void beHit();
  void showDamage(int64_t damage);
  void die(const Handler<void()>& onDone);

 private:
  // The right edge of the scene's visible part: a tall screen enlarges the scene and cuts off its sides.
  float rightEdge() const;
  void talk();

  Skeleton* model_ = nullptr;
  std::weak_ptr<Node> lastNumber_;  // the latest one that shows his damage
  Vec2 home_ = getPanelRoot().position();
  Node& teamImg_ = find("teamImg");
  Node& talkImg_ = find("talkImg");
  Node& nameBgImg_ = find("nameBgImg");
  Node& smoke_ = find("smoke");
};
