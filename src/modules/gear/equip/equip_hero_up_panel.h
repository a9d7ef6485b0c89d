// Gives the general of a post items that bring him experience.
#pragma once
#include "component/screen/basic_module.h"
#include "component/widget/level_bar.h"
#include "component/widget/question.h"
#include "game/proxy/gear/equip_proxy.h"

class EquipHeroUpPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "EquipHeroUpPanel";
  explicit EquipHeroUpPanel(const PanelPlace& place);
  void onShow(int position);

 private:
  static constexpr int ITEMS = 5, firstItem = 3401;
  struct Food {
    Node& root;
    Node& icon = root.find("icon");
    Text& exp = root.find("expTxt");
  };
  void refresh();
  void onHideHandler() override { expBar.stop(); }
  const GeneralInfo* general() const { return proxy<EquipProxy>().getInfoById(general_); }
  static int expOf(int level);
  void drawLevel(int level);
  void drawFood();
  std::optional<Offer> food(int item) const;

  int general_ = 0;
  Sprite& ground = find("card/ground");
  Text& name = find("nameTxt");
  Text& level = find("lvTxt");
  Text& command = find("commandTxt");
  Text& points = find("pointsTxt");
  Text& pointsNext = find("pointsNextTxt");
  LevelBar expBar{find("expBar"), handler(this, [](int reached) { return expOf(reached); })};
  std::vector<Food> foods = each<Food>("food", ITEMS);
};
