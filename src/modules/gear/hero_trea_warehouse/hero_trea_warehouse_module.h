// All treasures, what they are made of, and the materials that improve them.
#pragma once
#include "component/screen/screen_of.h"
#include "component/widget/ui_tab_control.h"
#include "game/text_words.h"
#include "game/words.h"
#include "modules/gear/hero_trea_warehouse/hero_trea_detail_panel.h"
#include "modules/gear/hero_trea_warehouse/hero_trea_pages.h"

class HeroTreaWarehousePanel final : public BasicPanel {
 public:
  static constexpr auto NAME = "HeroTreaWarehousePanel";
  explicit HeroTreaWarehousePanel(const PanelPlace& place) : BasicPanel(place) {
    setTitleImg("cangku");
    tabs_.add<HeroTreaAllItemPanel>(TextWords::get(Words::treasures));
    tabs_.add<HeroTreaFragmentPanel>(TextWords::get(3806));  // 宝具碎片
    tabs_.add<HeroTreaMaterialPanel>(TextWords::get(3816));  // 宝具材料
  }

 private:
  UITabControl tabs_{*this};
};

using HeroTreaWarehouseModule = ScreenOf<ModuleShowType::Animation, HeroTreaWarehousePanel, HeroTreaDetailPanel>;
