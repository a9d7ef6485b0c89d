#include "modules/player/person_info/person_info_mr_reward_panel.h"

#include "component/screen/node_utils.h"
#include "component/screen/texture_manager.h"
#include "component/widget/ui_icon.h"
#include "framework/config_data_manager.h"
#include "game/building_config.h"
#include "game/global_config.h"
#include "game/proxy/player/promotion_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/say.h"
#include "game/text_words.h"
#include "game/words.h"

PersonInfoMRRewardPanel::PersonInfoMRRewardPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("fengshang");
  setText("hintTxt", TextWords::get(516));
  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &PersonInfoMRRewardPanel::onShowHandler);
  listen(AppEvent::PROXY_PROMOTED, &PersonInfoMRRewardPanel::onShowHandler);
}

void PersonInfoMRRewardPanel::onShowHandler() {
  const Table& grants = ConfigDataManager::table(ConfigData::PrestigeGiveConfig);
  rows(list, std::vector<Row>(grants.begin(), grants.end()), &PersonInfoMRRewardPanel::drawGrant);
}

void PersonInfoMRRewardPanel::drawGrant(Line& line, const Row& grant, int index) {
  const AttrCell& price = grant.cell<AttrCell>("price");
  bool isTaken = proxy<RoleProxy>().getPrestigeState() != 0;
  UIIcon::on(line.icon).updateData({GamePowerConfig::Other, grant.num("icon")},
                                   {.color = index + 2, .isTouchable = false});
  line.name.setText(grant.text("name"));
  line.price.setText(std::to_string(price.value));
  bool isGold = price.id == PlayerPowerDefine::POWER_gold;
  TextureManager::updateImageView(line.coin, isGold ? "images/newGui1/IconRes6.png" : "images/newGui1/IconRes1.png");
  line.take.setText(TextWords::get(isTaken ? 518 : 510));
  NodeUtils::setEnable(line.take, !isTaken);
  onTap(line.take, &PersonInfoMRRewardPanel::onTake, grant);
}

void PersonInfoMRRewardPanel::onTake(const Row& grant) {
  if (proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_prestigeLevel) >= GlobalConfig::prestigeMaxLv)
    return say(552);
  if (grant.cell<AttrCell>("price").id == PlayerPowerDefine::POWER_gold)
    Question::ask(this, &PersonInfoMRRewardPanel::forGold, grant);
  else
    proxy<PromotionProxy>().takePrestige(grant.num("ID"));
}
// The player may take one grant a day.
std::optional<Offer> PersonInfoMRRewardPanel::forGold(const Row& grant) const {
  if (proxy<RoleProxy>().getPrestigeState() != 0) return {};
  int id = grant.num("ID");
  int64_t price = grant.cell<AttrCell>("price").value;
  return Offer{.of = {id},
               .gold = unasked(price),
               .content = TextWords::get(Words::spendGold, price),
               .onYes = handler([id] { proxy<PromotionProxy>().takePrestige(id); })};
}
