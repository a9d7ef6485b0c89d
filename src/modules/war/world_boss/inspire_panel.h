// What strengthens the player's team against the world boss, bought level by level.
#pragma once
#include "framework/table.h"
#include "modules/war/world_boss/world_boss_module.h"

class InspirePanel : public BasicPanel {
 public:
  static constexpr auto NAME = "InspirePanel";
  explicit InspirePanel(const PanelPlace& place);
  void updateView();

 private:
  struct Line {
    Node& root;
    Sprite& icon = root.find("iconImg");
    Text& name = root.find("nameTxt");
    Text& info = root.find("infoTxt");
    Text& price = root.find("priceTxt");
    Node& levelUp = root.find("levelUpBtn");
  };
  void onShowHandler() override;
  void drawLine(Line& line, const Row& inspire, int index);
  int levelOf(const Row& inspire) const;
  void sendLevelUpReq(const Row& inspire);
};
