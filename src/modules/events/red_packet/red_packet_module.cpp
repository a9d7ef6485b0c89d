#include "modules/events/red_packet/red_packet_module.h"

#include <fmt/format.h>

#include "component/widget/component_utils.h"
#include "component/widget/trade/ui_recharge.h"
#include "component/widget/ui_tip.h"
#include "game/proxy/events/red_packet_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/say.h"
#include "game/text_words.h"
#include "game/words.h"

RedPacketPanel::RedPacketPanel(const PanelPlace& place) : ActivityPanel(place) {
  setTitleImg("redbag");
  frame().setBgType(ModulePanelBgType::ACTIVITY);
  frame().setHelpHandle(handler(this, &RedPacketPanel::onHelp));
  setText("headTxt", TextWords::get(Words::redBagsForAll));
  setText("price/coinsCaption", TextWords::get(250023));
  setText("price/payCaption", TextWords::get(250024));
  listen(AppEvent::PROXY_UPDATE_ACTVIEW, &RedPacketPanel::draw);
}
void RedPacketPanel::onHelp() { UITip::showTexts(250015, 250015); }

void RedPacketPanel::draw() {
  Row offer = RedPacketProxy::offerOf(activityId());
  if (!activity() || !offer) return;
  showDates("timeTxt");
  ComponentUtils::renderRewards(find("rewards"), offer.cells<RewardItem>("showreward"), 4);
  setText("price/fullTxt", std::to_string(offer.num("price")));
  setText("price/leastTxt", TextWords::get(250025, fmt::format("{:g}", (100 - offer.num("discount")) / 10.0)));
  setText("price/coinsTxt", std::to_string(proxy<RedPacketProxy>().of(activityId()).num));
  int64_t price = proxy<RedPacketProxy>().goldFor(activityId());
  setText("price/payTxt", std::to_string(price));
  onTap(find("payBtn"), &RedPacketPanel::onPay, price);
}

// A purchase that is under way uses up coins, so the next one costs more gold.
void RedPacketPanel::onPay(int64_t price) {
  if (!RedPacketProxy::offerOf(activityId()) || !proxy<RedPacketProxy>().mayAskOrSay()) return;
  if (proxy<RedPacketProxy>().goldFor(activityId()) > price) return say(Words::changedMeanwhile);
  askWhileOpen(lacks() > 0 ? &RedPacketPanel::wayToGold : &RedPacketPanel::purchase);
}
int64_t RedPacketPanel::lacks() const {
  return proxy<RedPacketProxy>().goldFor(activityId()) -
         proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_gold);
}
std::optional<Offer> RedPacketPanel::purchase() const {
  int64_t price = proxy<RedPacketProxy>().goldFor(activityId());
  return Offer{.of = {activityId()},
               .gold = unasked(price),
               .content = TextWords::get(230115, price),
               .onYes = handler([id = activityId()] { proxy<RedPacketProxy>().buy(id); })};
}
std::optional<Offer> RedPacketPanel::wayToGold() const {
  if (lacks() <= 0) return {};
  int64_t price = proxy<RedPacketProxy>().goldFor(activityId());
  return Offer{
      .of = {activityId()},
      .content = TextWords::get(250021, RedPacketProxy::offerOf(activityId()).num("price"), price - lacks(), lacks()),
      .onYes = handler([price] { UIRecharge::canPay(price); })};
}
