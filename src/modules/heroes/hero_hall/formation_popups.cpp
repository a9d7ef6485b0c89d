#include "modules/heroes/hero_hall/formation_popups.h"

#include <fmt/format.h>

#include "component/screen/texture_manager.h"
#include "component/widget/heroes/level_gains.h"
#include "component/widget/player/common_lv_up_enough.h"
#include "component/widget/rich_label.h"
#include "framework/config_data_manager.h"
#include "game/game_ui.h"
#include "game/proxy/heroes/hero_proxy.h"
#include "game/text_words.h"

namespace {

Row kindOf(int id) { return ConfigDataManager::find(ConfigData::FormationsConfig, id); }
Row levelOf(int id, int level) {
  return ConfigDataManager::find(ConfigData::FormationLvConfig, {{"FormationID", id}, {"lv", level}});
}
void describe(Node& popup, int id, int level) {
  Text &name = popup.find("nameTxt"), &lv = popup.find("lvTxt"), &info = popup.find("infoTxt");
  TextureManager::updateImageView(popup.find("icon/img"), fmt::format("images/heroFormation/{}.png", id));
  name.setText(std::string(kindOf(id).text("name")));
  lv.setText(fmt::format("Lv.{}", level));
  info.setText(std::string(levelOf(id, level).text("info")));
}

}  // namespace

HeroFormationLvUpPanel::HeroFormationLvUpPanel(const PanelPlace& place) : BasicPanel(place, "HeroLevelUpPopup") {
  setTitle(TextWords::get(290010));
  onTap(find("upBtn"), &HeroFormationLvUpPanel::onLevelUp);
}
void HeroFormationLvUpPanel::onShow(int id) {
  id_ = id;
  int level = proxy<HeroProxy>().getFormationById(id);
  describe(getPanelRoot(), id, level);
  RichLabel::on(find("gainTxt")).setString(LevelGains::toNext(levelOf(id, level), levelOf(id, level + 1)));
  missing_ = costs.show(levelOf(id, level).cells<RewardItem>("lvupneed"));
}
void HeroFormationLvUpPanel::refresh(bool tellsTheTop) {
  if (proxy<HeroProxy>().getFormationById(id_) < kindOf(id_).num("lvmax")) return onShow(id_);
  if (tellsTheTop) GameUi::current().showSysMessage("阵法已升至满级");
  hide();
}
void HeroFormationLvUpPanel::onLevelUp() {
  CommonLvUpEnough(missing_, 290018, handler(this, &HeroFormationLvUpPanel::send));
}
void HeroFormationLvUpPanel::send() { proxy<HeroProxy>().raiseFormation(id_); }

HeroFormationCheckPanel::HeroFormationCheckPanel(const PanelPlace& place) : BasicPanel(place, "HeroTopLevelPopup") {
  setTitle(TextWords::get(290010));
  onTap(find("sureBtn"), &HeroFormationCheckPanel::onSure);
}
void HeroFormationCheckPanel::onShow(int id) {
  int level = std::max(1, proxy<HeroProxy>().getFormationById(id));
  describe(getPanelRoot(), id, level);
  RichLabel::on(find("gainTxt")).setString(LevelGains::now(levelOf(id, level)));
}
