// The war book of one side: the formation that its mix of arms earns, with the two skills that come with it, and who
// strikes first. On the place "warBook" of a layout.
//
//   UIWarBookFight::on(row.warBook).updateUI({.warBookFightId = 2, .skillLevel = {3, 1}});
//   UIWarBookFight::on(find("ownBook")).updateUIBySelfData(board.team().slots());
#pragma once
#include <array>

#include "game/proxy/army/team_slot.h"
#include "platform/scene/sprite.h"
#include "platform/scene/text.h"

class UIWarBookFight {
 public:
  struct Info {
    int warBookFightId = 0;  // of WarBookFightConfig; 0: the side has none
    std::array<int, 2> skillLevel = {};
    // Who strikes first: a number of BattleProxy::getFirstAtkArr, from 1 on. Only battles show it.
    int sequenceIcon = 0;
    bool isShowFirstAtkUI = false;
  };
  static UIWarBookFight& on(Node& place) { return place.getOrAttach<UIWarBookFight>(); }
  void updateUI(const Info& info);
  // For the team that the player forms. Hides the war book while the team earns none.
  void updateUIBySelfData(const TeamSlots& team);

  explicit UIWarBookFight(Node& place) : root_(place) {}  // made by on()

 private:
  struct Skill {
    Node& root;
    Sprite& icon = root.find("icon");
    Text& name = root.find("nameTxt");
    Text& level = root.find("levelTxt");
  };
  Node& root_;
  Text& firstAtk_ = root_.find("labFirstAtk");
  Sprite& formation_ = root_.find("imgZhen");
  Skill skills_[2] = {{root_.find("skill1")}, {root_.find("skill2")}};
};
