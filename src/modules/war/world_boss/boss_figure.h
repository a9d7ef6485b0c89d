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
  void run(float part);  // moves him to that part of his way, from 0 to 1

  void setTalking(bool on);
  void setSmoking(bool on) { smoke_.setVisible(on); }
  void beHit();
  void showDamage(int64_t damage);
  void die(const Handler<void()>& done);

 private:
  // The right edge of what is seen. A tall screen enlarges the scene and cuts off its sides.
  float edge() const;
  void talk();

  Skeleton* model_ = nullptr;
  std::weak_ptr<Node> damage_;  // the latest number of his damage
  Vec2 home_ = getPanelRoot().position();
  Node& teamImg_ = find("teamImg");
  Node& talkImg_ = find("talkImg");
  Node& nameBgImg_ = find("nameBgImg");
  Node& smoke_ = find("smoke");
};
