#include "modules/player/person_info/person_info_mr_reward_panel.h"

#include "component/screen/node_utils.h"
#include "component/screen/texture_manager.h"
#include "component/widget/offer_button.h"
#include "component/widget/ui_icon.h"
#include "framework/config_data_manager.h"
#include "game/building_config.h"
#include "game/global_config.h"
#include "game/proxy/player/promotion_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/text_words.h"
#include "game/words.h"

PersonInfoMRRewardPanel::PersonInfoMRRewardPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("fengshang");
  setText("hintTxt", TextWords::get(516));  // 每日可受封一次，以提升声望
  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &PersonInfoMRRewardPanel::onShowHandler);
}

void PersonInfoMRRewardPanel::onShowHandler() {
  fillRows(list_, ConfigDataManager::filter(ConfigData::PrestigeGiveConfig, {}), &PersonInfoMRRewardPanel::drawGrant);
}

void PersonInfoMRRewardPanel::drawGrant(Line& line, const Row& grant, int index) {
  const AttrCell& price = grant.cell<AttrCell>("price");
  bool isTaken = proxy<RoleProxy>().getPrestigeState() != 0;

  constexpr int leastQuality = 2;  // the frame of the first grant; each further one has a better frame
  UIIcon::on(line.icon).updateData({GamePowerConfig::Other, grant.num("icon")},
                                   {.quality = leastQuality + index, .isTouchable = false});
  line.name.setText(grant.text("name"));
  line.price.setText(std::to_string(price.value));
  bool isGold = price.id == PlayerPowerDefine::POWER_gold;
  TextureManager::updateImageView(line.coin, isGold ? "images/newGui1/IconRes6.png" : "images/newGui1/IconRes1.png");

  line.take.setText(TextWords::get(isTaken ? 518 : 510));  // 已受封 / 受封
  NodeUtils::setEnable(line.take, !isTaken);
  offerOn(line.take, this, &PersonInfoMRRewardPanel::takeGrantOffer, grant.num("ID"));
}

// The player may take one grant a day.
std::optional<Offer> PersonInfoMRRewardPanel::takeGrantOffer(int id) const {
  const RoleProxy& role = proxy<RoleProxy>();
  if (role.getPrestigeState() != 0) return {};

  Row grant = ConfigDataManager::find(ConfigData::PrestigeGiveConfig, id);
  const AttrCell price = grant.cell<AttrCell>("price");
  int64_t gold = price.id == PlayerPowerDefine::POWER_gold ? price.value : 0;
  bool isHighest = role.getRoleAttrValue(PlayerPowerDefine::POWER_prestigeLevel) >= GlobalConfig::prestigeMaxLv;
  return Offer{.key = {id},
               .gold = gold,
               .costs = {{GamePowerConfig::Resource, price.id, price.value - gold}},
               .content = gold > 0 ? TextWords::get(Words::spendGold, gold) : "",
               .onYes = handler([id] { proxy<PromotionProxy>().takePrestige(id); }),
               .tip = std::string(grant.text("name")),
               .whyNot = isHighest ? 552 : 0};  // 声望已达最高等级
}
