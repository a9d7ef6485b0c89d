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
    int warBookFightId = 0;  // WarBookFightConfig; 0: the side has none
    std::array<int, 2> skillLevel = {};
    int sequenceIcon = 0;           // from 1 on: who strikes first (BattleProxy::getFirstAtkArr)
    bool isShowFirstAtkUI = false;  // only in battles; elsewhere nobody sees sequenceIcon
  };
  static UIWarBookFight& on(Node& place) { return place.attached<UIWarBookFight>(); }
  void updateUI(const Info& info);
  void updateUIBySelfData(const TeamSlots& team);  // the team that the player forms: hidden while it earns none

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
