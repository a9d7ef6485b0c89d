#include "modules/events/red_packet/red_packet_module.h"

#include <fmt/format.h>

#include "component/widget/component_utils.h"
#include "component/widget/trade/ui_recharge.h"
#include "component/widget/ui_tip.h"
#include "framework/color_utils.h"
#include "game/proxy/events/red_packet_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/text_words.h"
#include "game/words.h"

RedPacketPanel::RedPacketPanel(const PanelPlace& place) : ActivityPanel(place) {
  setTitleImg("redbag");
  frame().setBgType(ModulePanelBgType::ACTIVITY);
  frame().setHelpHandle(handler(this, &RedPacketPanel::onHelp));
  setText("headTxt", TextWords::get(Words::redBagsForAll));
  setText("price/coinsCaption", TextWords::get(250023));  // 已得红包
  setText("price/payCaption", TextWords::get(250024));    // 实付元宝
  listen(AppEvent::PROXY_UPDATE_ACTVIEW, &RedPacketPanel::draw);
  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &RedPacketPanel::draw);
}

// 抢得的红包可抵扣大礼的部分价格，其余以元宝支付
void RedPacketPanel::onHelp() { UITip::showTexts(250015, 250015); }

void RedPacketPanel::draw() {
  Row offer = RedPacketProxy::getRules(activityId());
  if (!activity() || !offer) return;

  showPeriodWithoutCaption("timeTxt");
  ComponentUtils::renderRewards(find("rewards"), offer.cells<RewardItem>("showreward"));
  setText("price/fullTxt", std::to_string(offer.num("price")));
  // The part of the price that gold has to pay. The text tells it in tenths: with 30 % off, it is 7.
  const double leastTenths = (100 - offer.num("discount")) / 10.0;
  setText("price/leastTxt", TextWords::get(250025, fmt::format("{:g}", leastTenths)));  // 最低仅需付{}成元宝
  setText("price/coinsTxt", std::to_string(proxy<RedPacketProxy>().recordOf(activityId()).num));

  int64_t price = proxy<RedPacketProxy>().goldFor(activityId());
  setText("price/payTxt", std::to_string(price));
  bool isEnough = proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_gold) >= price;
  find<Text>("price/payTxt").setColor(ColorUtils::enoughColor(isEnough));
  offerOn(find("payBtn"), &RedPacketPanel::purchaseOffer);
}

// A player with too little gold is asked whether he wants to buy more.
std::optional<Offer> RedPacketPanel::purchaseOffer() const {
  int64_t price = proxy<RedPacketProxy>().goldFor(activityId());
  int64_t ownedGold = proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_gold);
  if (ownedGold < price) {
    return Offer{.key = {"more gold"},
                 // 大礼原价{}元宝，扣去红包，现有的{}元宝还差{}元宝。是否充值？
                 .content = TextWords::get(250021, RedPacketProxy::getRules(activityId()).num("price"), ownedGold,
                                           price - ownedGold),
                 .onYes = handler([] { UIRecharge::show(); })};
  }
  return Offer{.key = {activityId()},
               .gold = price,
               .isOnlyAboutGold = true,
               .content = TextWords::get(230115, price),  // 是否花费{}元宝购买红包大礼？
               .onYes = handler([id = activityId()] { proxy<RedPacketProxy>().buy(id); })};
}
