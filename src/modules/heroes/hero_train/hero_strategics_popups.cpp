#include "modules/heroes/hero_train/hero_strategics_popups.h"

#include "component/widget/heroes/hero_facts.h"
#include "game/game_ui.h"
#include "game/proxy/player/role_proxy.h"
#include "modules/heroes/hero_train/hero_train_module.h"

namespace {

// What a war art does at this level. It adds to each man whom the player commands.
LevelledArt levelled(const HeroInfo& hero, const WarArt& art) {
  Row now = WarArt::rowOf(art.id, art.level);
  return {.key = {hero.heroDbId, art.id},
          .picture = art.picture(),
          .name = std::string(art.config().text("name")),
          .info = HeroFacts::strategics(now),
          .level = art.level,
          .now = now,
          .next = WarArt::rowOf(art.id, art.level + 1),
          .factor = double(proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_command))};
}

}  // namespace

HeroStrategicsUpPanel::HeroStrategicsUpPanel(const PanelPlace& place)
    : LevelUpPopup(place, "兵法升级", 290016) {  // {}不足，是否花费{}元宝购买{}并提升兵法？
  listen(AppEvent::PROXY_HERO_UPDATE_INFO, &HeroStrategicsUpPanel::updateView);
  listen(AppEvent::PROXY_UPDATE_BUFF_NUM, &HeroStrategicsUpPanel::updateView);  // what it costs may be there now
  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &HeroStrategicsUpPanel::updateView);
}

void HeroStrategicsUpPanel::setSubject(const WarArt& art) {
  const HeroInfo* hero = module<HeroTrainModule>().hero();
  if (!hero) return;
  artId_ = art.id;
  const auto raise = [heroDbId = hero->heroDbId, artId = art.id] {
    proxy<HeroProxy>().raiseStrategics(heroDbId, artId);
  };
  draw(levelled(*hero, art), handler(this, raise));
}

void HeroStrategicsUpPanel::updateView() {
  const HeroInfo* hero = module<HeroTrainModule>().hero();
  if (!hero) return hide();
  for (const WarArt& art : WarArt::of(*hero)) {
    if (art.id != artId_) continue;
    if (!art.isAtTop()) return setSubject(art);
    GameUi::current().showSysMessage("兵法已升至满级");
  }
  hide();
}

void HeroStrategicsCheckPanel::setSubject(const WarArt& art) {
  if (const HeroInfo* hero = module<HeroTrainModule>().hero()) draw(levelled(*hero, art));
}
