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
  // Without a count no number is shown. With 0 the post is shown as empty.
  std::optional<int64_t> count = {};
  bool showName = false;  // in place of the soldiers' grade
  // Whether the post gleams in the colour of their grade when other soldiers come.
  bool gleam = true;
  // Seconds until they walk in. Below 0 they stand there at once.
  float enterAfter = -1;
};

class SoldierSlot : public Owner {
 public:
  static SoldierSlot& on(Node& slot) { return slot.getOrAttach<SoldierSlot>(); }
  void showSoldier(int typeId, const SoldierLook& look = {});
  void showEmpty(int number = 0);                      // 0: without a number
  void setInfo(const std::string& text, Color color);  // replaces the count
  void setLocked(bool locked);
  void setEnemy(bool isEnemy);  // the post's ground is red for an enemy, else blue
  void setSelected(bool on);

  explicit SoldierSlot(Node& slot);  // made by on()

 private:
  void enter(float delay);
  void shine();
  void stop();

  Node& root_;
  Sprite& figure_;
  Node& info_;
  Vec2 figurePlace_;  // where the layout has it
  float figureScale_;
  int typeId_ = 0;
  std::weak_ptr<Node> light_;
};

class AdviserSlot : public Owner {
 public:
  static AdviserSlot& on(Node& slot) { return slot.getOrAttach<AdviserSlot>(); }
  void showAdviser(int typeId, int stars);  // a kind that isn't in the tables leaves the place empty
  void showEmpty();
  void setLocked(bool locked);

  explicit AdviserSlot(Node& slot);  // made by on()

 private:
  Node& root_;
  Sprite& picture_;
  Vec2 picturePlace_;  // where the layout has it
  std::weak_ptr<Node> light_;
};
