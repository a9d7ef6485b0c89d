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
  void setSubject(int position);

 private:
  static constexpr int ITEMS = 5, firstItem = 3401;  // 兵法残页; the better ones follow it
  // An item that brings experience.
  struct Food {
    Node& root;
    Node& icon = root.find("icon");
    Text& exp = root.find("expTxt");
  };
  void refresh();
  void onHideHandler() override { expBar_.stop(); }
  const GeneralInfo* fedGeneral() const { return proxy<EquipProxy>().getInfoById(generalId_); }
  static int expForNextLevel(int level);  // what the next level takes; 0 at the highest one
  void drawLevel(int reached);            // shows what the general is worth at a level that the bar has reached
  void drawFood();
  std::optional<Offer> feedGeneralOffer(int item) const;

  int generalId_ = 0;
  Sprite& ground_ = find("card/ground");
  Text& name_ = find("nameTxt");
  Text& level_ = find("lvTxt");
  Text& command_ = find("commandTxt");
  Text& points_ = find("pointsTxt");
  Text& pointsNext_ = find("pointsNextTxt");
  LevelBar expBar_{find("expBar"), handler(this, [](int reached) { return expForNextLevel(reached); })};
  std::vector<Food> foods_ = findNumbered<Food>("food", ITEMS);
};
