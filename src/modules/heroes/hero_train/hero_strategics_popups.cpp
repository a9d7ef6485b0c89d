#include "modules/heroes/hero_train/hero_strategics_popups.h"

#include "component/screen/texture_manager.h"
#include "component/widget/heroes/hero_facts.h"
#include "component/widget/heroes/level_gains.h"
#include "component/widget/player/common_lv_up_enough.h"
#include "component/widget/rich_label.h"
#include "game/game_ui.h"
#include "game/player_power_define.h"
#include "game/proxy/player/role_proxy.h"
#include "game/text_words.h"
#include "modules/heroes/hero_train/hero_train_module.h"

namespace {
double command() { return double(proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_command)); }
}  // namespace

HeroStrategicsUpPanel::HeroStrategicsUpPanel(const PanelPlace& place) : BasicPanel(place, "HeroLevelUpPopup") {
  setTitle("兵法升级");
  onTap(find("upBtn"), &HeroStrategicsUpPanel::onLevelUp);
}

void HeroStrategicsUpPanel::onShow(const WarArt& art) {
  art_ = art;
  Row now = WarArt::rowOf(art.id, art.level), next = WarArt::rowOf(art.id, art.level + 1);
  TextureManager::updateImageView(find("icon/img"), art.picture());
  setText("nameTxt", std::string(art.config().text("name")));
  setText("lvTxt", "Lv." + std::to_string(art.level));
  setText("infoTxt", HeroFacts::strategics(now));
  RichLabel::on(find("gainTxt")).setString(LevelGains::toNext(now, next, command()));
  missing_ = costs.show(now.cells<RewardItem>("lvupneed"));
}

void HeroStrategicsUpPanel::updateView() {
  const HeroInfo* hero = module<HeroTrainModule>().hero();
  if (!hero) return hide();
  for (const WarArt& art : WarArt::of(*hero)) {
    if (art.id != art_.id) continue;
    if (!art.isAtTop()) return onShow(art);
    GameUi::current().showSysMessage("兵法已升至满级");
  }
  hide();
}

void HeroStrategicsUpPanel::onLevelUp() {
  CommonLvUpEnough(missing_, 290016, handler(this, &HeroStrategicsUpPanel::send));
}
void HeroStrategicsUpPanel::send() {
  if (const HeroInfo* hero = module<HeroTrainModule>().hero())
    proxy<HeroProxy>().raiseStrategics(hero->heroDbId, art_.id);
}

HeroStrategicsCheckPanel::HeroStrategicsCheckPanel(const PanelPlace& place) : BasicPanel(place, "HeroTopLevelPopup") {
  setTitle("兵法查看");
  onTap(find("sureBtn"), &HeroStrategicsCheckPanel::onSure);
}
void HeroStrategicsCheckPanel::onShow(const WarArt& art) {
  Row now = WarArt::rowOf(art.id, art.level);
  TextureManager::updateImageView(find("icon/img"), art.picture());
  setText("nameTxt", std::string(art.config().text("name")));
  setText("lvTxt", "Lv." + std::to_string(art.level));
  setText("infoTxt", HeroFacts::strategics(now));
  RichLabel::on(find("gainTxt")).setString(LevelGains::now(now, command()));
}
