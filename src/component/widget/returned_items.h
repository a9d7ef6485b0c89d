// What somebody leaves behind when he is sent away: two cells a row ("resolveCell") of a list.
//
//   ReturnedItems::on(find("list")).show(gives);
#pragma once
#include "component/screen/basic_component.h"
#include "game/game_power_config.h"

class ReturnedItems final : public BasicComponent {
 public:
  static ReturnedItems& on(Node& list) { return list.as<ReturnedItems>(); }
  explicit ReturnedItems(Node& list) : BasicComponent(list) {}  // by on()
  void show(const std::vector<RewardItem>& gives);

 private:
  struct Line {
    Node& root;
  };
  void drawLine(Line& line, const std::vector<RewardItem>& gives, int index);
};
