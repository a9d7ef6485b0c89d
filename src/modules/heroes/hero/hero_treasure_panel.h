// A treasure that a place of the lineup wears.
#pragma once
#include "component/screen/basic_panel.h"
#include "game/proxy/gear/hero_treasure_proxy.h"

class HeroTreasurePanel final : public BasicPanel {
 public:
  static constexpr auto NAME = "HeroTreasurePanel";
  explicit HeroTreasurePanel(const PanelPlace& place);
  void onShow(int64_t id);
  void updateView();

 private:
  struct Fact {
    Node& root;
    Sprite& icon = root.find("icon");
    Text &name = root.find("nameTxt"), &value = root.find("valueTxt");
    void show(const std::string& picture, std::string_view what, const std::string& much);
  };
  void drawPicture(const TreasureInfo& treasure, const Row& kind);
  void onTrain();
  void onChange();

  int64_t id_ = 0;
  std::vector<Fact> basal = each<Fact>("basal", 3), high = each<Fact>("high", 4);
};
