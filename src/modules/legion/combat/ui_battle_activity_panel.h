// The battles that the server opens for everybody, as a list whose rows lead to their screens.
//
//   UIBattleActivityPanel battles_{list_};  // of "battleRow"
//   battles_.updateData(proxy<BattleActivityProxy>().getLegionFightActivity());
#pragma once
#include "component/screen/basic_component.h"
#include "component/widget/badge.h"
#include "game/proxy/war/battle_activity_proxy.h"
#include "platform/scene/sprite.h"
#include "platform/scene/text.h"

class UIBattleActivityPanel : public BasicComponent {
 public:
  explicit UIBattleActivityPanel(Node& list, bool hasBadges = false) : BasicComponent(list), hasBadges_(hasBadges) {}
  void updateData(std::vector<ServerActivityInfo> activities);

 private:
  struct Battle {
    Node& root;
    Sprite& scene = root.find("window/scene");
    Text& name = root.find("nameTxt");
    Text& info = root.find("infoTxt");
    Text& state = root.find("stateTxt");
    Badge dot{root.find("dot")};
  };
  void drawBattle(Battle& row, const ServerActivityInfo& activity);
  void onBattle(ServerAction kind);

  // Whether a row shows how many things wait for the player in its battle. The rows of the legion's list don't.
  bool hasBadges_;
};
