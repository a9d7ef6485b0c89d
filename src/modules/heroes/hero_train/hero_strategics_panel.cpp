#include "modules/heroes/hero_train/hero_strategics_panel.h"

#include "component/widget/heroes/hero_head.h"
#include "modules/heroes/hero_train/hero_strategics_popups.h"
#include "modules/heroes/hero_train/hero_train_module.h"

void HeroStrategicsPanel::onShowHandler() {
  const HeroInfo* hero = module<HeroTrainModule>().hero();
  if (!hero) return;
  HeroHead{find("top")}.show(*hero);
  fillRows(artList_, WarArt::of(*hero), &HeroStrategicsPanel::drawArt);
}

void HeroStrategicsPanel::drawArt(WarArtRow& row, const WarArt& art) {
  row.show(art);
  onTap(row.root, &HeroStrategicsPanel::onArt, art.id);
  row.root.setTouchEnabled(art.level > 0);
}

void HeroStrategicsPanel::onArt(int id) {
  const HeroInfo* hero = module<HeroTrainModule>().hero();
  if (!hero) return;
  for (const WarArt& art : WarArt::of(*hero)) {
    if (art.id != id || art.level <= 0) continue;
    if (art.isAtTop()) {
      module().show<HeroStrategicsCheckPanel>(art);
    } else {
      module().show<HeroStrategicsUpPanel>(art);
    }
  }
}
