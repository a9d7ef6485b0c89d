// A post of a team: the soldiers on it, its number while it is empty, or a lock ("soldierSlot" of a layout). And the
// adviser's place beside the posts ("adviserSlot").
//
//   SoldierSlot::on(post).showSoldier(typeId, {.count = 300, .enterAfter = 0.08f});
//   SoldierSlot::on(post).showEmpty(3);
//
// What stands where is known by the team alone; these only show it. Posts that the player may exchange: IDrag.
#pragma once
#include <optional>
#include <string>

#include "platform/scene/node.h"

class Sprite;

struct SoldierLook {
  std::optional<int64_t> count = {};  // 0 is an empty post
  bool showName = false;              // instead of the soldiers' grade
  bool gleam = true;                  // when other soldiers come, in the colour of their grade
  float enterAfter = -1;              // s until they walk in; below 0 they stand there at once
};

class SoldierSlot : public Owner {
 public:
  static SoldierSlot& on(Node& slot) { return slot.attached<SoldierSlot>(); }
  void showSoldier(int typeId, const SoldierLook& look = {});
  void showEmpty(int number = 0);                      // 0: without a number
  void setInfo(const std::string& text, Color color);  // in place of the count
  void setLocked(bool locked);
  void setEnemy(bool isEnemy);  // the colour of its ground
  void setSelected(bool on);

  explicit SoldierSlot(Node& slot);  // made by on()

 private:
  void enter(float after);
  void shine();
  void stop();

  Node& root_;
  Sprite& figure_;
  Node& info_;
  Vec2 home_;  // of the figure
  float scale_;
  int typeId_ = 0;
  std::weak_ptr<Node> light_;
};

struct AdviserLook {
  int icon = 0;
  std::string name = {};
  int quality = 1, stars = 0;
};

class AdviserSlot : public Owner {
 public:
  static AdviserSlot& on(Node& slot) { return slot.attached<AdviserSlot>(); }
  void showAdviser(const AdviserLook& look);
  void showEmpty();
  void setLocked(bool locked);

  explicit AdviserSlot(Node& slot);  // made by on()

 private:
  Node& root_;
  Sprite& picture_;
  Vec2 home_;
  std::weak_ptr<Node> light_;
};
