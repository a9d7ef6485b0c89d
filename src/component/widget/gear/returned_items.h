// What somebody leaves behind when he is sent away: the cells ("resolveCell") of a list.
//
//   ReturnedItems::on(find("list")).show(gives);
#pragma once
#include "component/screen/basic_component.h"
#include "game/game_power_config.h"

class ReturnedItems final : public BasicComponent {
 public:
  static ReturnedItems& on(Node& list) { return list.as<ReturnedItems>(); }
  explicit ReturnedItems(Node& list) : BasicComponent(list) {}  // made by on()
  void show(const std::vector<RewardItem>& gives);

 private:
  struct Cell {
    Node& root;
  };
  void drawCell(Cell& cell, const RewardItem& good);
};
