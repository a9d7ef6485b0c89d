#include "modules/gear/equip/equip_hero_up_panel.h"

#include <fmt/format.h>

#include "component/screen/node_utils.h"
#include "component/screen/texture_manager.h"
#include "component/widget/gear/equip_piece.h"
#include "component/widget/offer_button.h"
#include "component/widget/ui_icon.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "game/item_config.h"
#include "game/proxy/player/item_proxy.h"
#include "game/text_words.h"
#include "game/words.h"

EquipHeroUpPanel::EquipHeroUpPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle("武将升级");
  expBar_.onLevel = handler(this, [this](int reached) {
    GameUi::current().showSysMessage("武将升级成功!");
    drawLevel(reached);
  });
  listen(AppEvent::PROXY_UPDATE_ALL_HERO, &EquipHeroUpPanel::refresh);
  listen(AppEvent::PROXY_UPDATE_EQUIP_VIEW, &EquipHeroUpPanel::refresh);  // souls were reset
  listen(AppEvent::PROXY_UPDATE_IMG_VIEW, &EquipHeroUpPanel::refresh);    // a soul has risen
  listen(AppEvent::PROXY_ITEMINFO_UPDATE, &EquipHeroUpPanel::drawFood);
}

void EquipHeroUpPanel::setSubject(int position) {
  const GeneralInfo* general = proxy<EquipProxy>().getGeneralinfoByPos(position);
  if (!general) return;
  generalId_ = general->generalId;
  int color = ConfigDataManager::find(ConfigData::GeneralsConfig, general->generalId).num("color");
  TextureManager::updateImageView(ground_, fmt::format("images/equip/wujiangBg{}", color));
  drawLevel(general->generalLevel);
  expBar_.show({general->generalLevel, general->exp});
  drawFood();
}

void EquipHeroUpPanel::refresh() {
  drawFood();
  const GeneralInfo* general = fedGeneral();
  if (!general) return;
  expBar_.runTo({general->generalLevel, general->exp});
  if (expForNextLevel(general->generalLevel) == 0)
    drawLevel(general->generalLevel);  // the bar doesn't run to the highest level
}

int EquipHeroUpPanel::expForNextLevel(int level) {
  bool isTop = !ConfigDataManager::find(ConfigData::GeneralsExpConfig, level + 1);
  return isTop ? 0 : ConfigDataManager::find(ConfigData::GeneralsExpConfig, level).num("expneed");
}

void EquipHeroUpPanel::drawLevel(int reached) {
  const GeneralInfo* general = fedGeneral();
  if (!general) return;

  GeneralInfo atLevel = *general;
  atLevel.generalLevel = reached;
  showGeneral(&atLevel, name_, level_);
  command_.setText(std::to_string(atLevel.command));

  int points = EquipProxy::getPointsLeft(atLevel);  // for his souls
  points_.setText(std::to_string(points));
  if (expForNextLevel(reached) == 0) return pointsNext_.setText(TextWords::get(Words::topLevel));
  ++atLevel.generalLevel;
  pointsNext_.setText(fmt::format("（下级+{}）", EquipProxy::getPointsLeft(atLevel) - points));
}

void EquipHeroUpPanel::drawFood() {
  for (int i = 0; i < ITEMS; ++i) {
    int item = firstItem + i;
    int owned = proxy<ItemProxy>().getItemNumByType(item);
    UIIcon::on(foods_[size_t(i)].icon)
        .updateData({GamePowerConfig::Item, item, owned}, {.fullNum = true, .isTouchable = false});
    NodeUtils::setGray(foods_[size_t(i)].icon, owned == 0);  // a tap on it still says that there is none

    Text& exp = foods_[size_t(i)].exp;
    exp.setText(fmt::format("经验+{}", itemEffect(item)));
    int color = ConfigDataManager::find(ConfigData::ItemConfig, item).num("color");
    exp.setColor(ColorUtils::getColorByQuality(color));

    offerOn(foods_[size_t(i)].root, this, &EquipHeroUpPanel::feedGeneralOffer, item);
  }
}

std::optional<Offer> EquipHeroUpPanel::feedGeneralOffer(int item) const {
  const GeneralInfo* general = fedGeneral();
  if (!general) return {};

  int whyNot = 0;
  if (expForNextLevel(general->generalLevel) == 0) whyNot = 749;     // 武将已满级!
  if (proxy<ItemProxy>().getItemNumByType(item) == 0) whyNot = 748;  // 当前此经验丹数量不足

  return Offer{.key = {generalId_, item},
               .costs = {{GamePowerConfig::Item, item, 1}},
               .onYes = handler([id = generalId_, item] { proxy<EquipProxy>().feedGeneral(id, item); }),
               .whyNot = whyNot};
}
