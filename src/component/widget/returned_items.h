// What somebody leaves behind when he is sent away: two cells a row ("resolveCell") of a list.
//
//   ReturnedItems::on(find("list")).show(gives);
#pragma once
#include "component/screen/basic_component.h"
#include "game/game_power_config.h"
#include "platform/scene/text.h"

class ReturnedItems final : public BasicComponent {
 public:
  static ReturnedItems& on(Node& list) { return list.as<ReturnedItems>(); }
  explicit ReturnedItems(Node& list) : BasicComponent(list) {}  // by on()
  void show(const std::vector<RewardItem>& gives);

 private:
  struct Cell {
    Node& root;
    Node& icon = root.find("icon");
    Text &name = root.find("nameTxt"), &num = root.find("numTxt");
  };
  struct Line {
    Node& root;
    Cell cells[2] = {{root.find("cell1")}, {root.find("cell2")}};
  };
  void drawLine(Line& line, const std::vector<RewardItem>& gives, int index);
};
