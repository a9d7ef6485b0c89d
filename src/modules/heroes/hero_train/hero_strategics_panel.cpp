#include "modules/heroes/hero_train/hero_strategics_panel.h"

#include "component/screen/node_utils.h"
#include "component/widget/component_utils.h"
#include "component/widget/ui_icon.h"
#include "framework/color_utils.h"
#include "modules/heroes/hero_train/hero_strategics_popups.h"
#include "modules/heroes/hero_train/hero_train_module.h"

void HeroStrategicsPanel::onShowHandler() {
  const HeroInfo* hero = module<HeroTrainModule>().hero();
  if (!hero) return;
  ::Row kind = HeroProxy::getHeroConfigInfo(hero->heroId);
  UIIcon::on(find("top/icon"))
      .updateData({GamePowerConfig::Hero, hero->heroId, 1}, {.showNum = false, .isTouchable = false});
  Text &name = find("top/nameTxt"), &level = find("top/lvTxt");
  name.setText(std::string(kind.text("name")));
  name.setColor(ColorUtils::onPaper(ColorUtils::getRichColorByQuality(kind.num("color"))));
  level.setText("Lv." + std::to_string(hero->heroLv));
  NodeUtils::alignNodeL2R({&name, &level}, 12);
  ComponentUtils::renderStar(find("top/stars"), hero->heroStar, kind.num("starmax"));
  rows(artList, WarArt::of(*hero), &HeroStrategicsPanel::drawArt);
}

void HeroStrategicsPanel::drawArt(WarArtRow& row, const WarArt& art, int) {
  row.show(art);
  onTap(row.root, &HeroStrategicsPanel::onArt, art.id);
  row.root.setTouchEnabled(art.level > 0);
}
void HeroStrategicsPanel::onArt(int id) {
  const HeroInfo* hero = module<HeroTrainModule>().hero();
  if (!hero) return;
  for (const WarArt& art : WarArt::of(*hero))
    if (art.id == id && art.level > 0)
      art.isAtTop() ? module().show<HeroStrategicsCheckPanel>(art) : module().show<HeroStrategicsUpPanel>(art);
}
