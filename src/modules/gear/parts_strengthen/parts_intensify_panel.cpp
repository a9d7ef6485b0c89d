#include "modules/gear/parts_strengthen/parts_intensify_panel.h"

#include "component/screen/node_utils.h"
#include "component/widget/cost_icons.h"
#include "component/widget/offer_button.h"
#include "component/widget/ui_icon.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "framework/number_text.h"
#include "framework/string_utils.h"
#include "game/proxy/player/item_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/player/vip_proxy.h"
#include "game/proxy/trade/item_prices.h"
#include "game/say.h"
#include "game/text_words.h"
#include "game/words.h"

namespace {

constexpr int kStone = 4019;                          // 淬火石
constexpr int kRatePerStone = 5, kCertainRate = 100;  // percent

}  // namespace

PartsIntensifyPanel::PartsIntensifyPanel(const PanelPlace& place) : PartsPanel(place) {
  setText("highest/txt", TextWords::get(8230));  // 强化等级已达上限
  setText("info/leftCaption", TextWords::get(Words::remaining));

  UIIcon::on(find("info/metalIcon"))
      .updateWithName({GamePowerConfig::Item, kStone}, find("info/metalTxt"), {.showNum = false});

  onTap(find("info/addBtn"), &PartsIntensifyPanel::onAddBtnClicked, {}, {.lockMs = 0});
  onTap(find("info/subBtn"), &PartsIntensifyPanel::onSubBtnClicked, {}, {.lockMs = 0});
  listen(AppEvent::PROXY_PARTS_STRENG, &PartsIntensifyPanel::updateStrengState);
}

Row PartsIntensifyPanel::costRow() const {
  return ConfigDataManager::find(ConfigData::OrdnanceStrConfig,
                                 {{"level", part().strgthlv}, {"quality", part().quality}});
}

RewardItem PartsIntensifyPanel::cost() const {
  constexpr int lastCheapPlace = 4;
  const char* column = part().part <= lastCheapPlace ? "onetofourneed" : "fivetoreightneed";
  Row row = costRow();
  const auto& costs = row.cells<RewardItem>(column);
  return costs.empty() ? RewardItem{GamePowerConfig::Resource, PlayerPowerDefine::POWER_tael} : costs[0];
}

int PartsIntensifyPanel::ownedStones() { return proxy<ItemProxy>().getItemNumByType(kStone); }

double PartsIntensifyPanel::baseRate() const { return costRow().num("rate") / 10.0; }  // the table has thousandths

double PartsIntensifyPanel::vipBonus() const {
  return baseRate() * proxy<VipProxy>().getVipNum("StrengBaseRate") / 100;
}

void PartsIntensifyPanel::draw() {
  // A quality that is newer than the client's tables has no price there.
  bool isAtTop = part().strgthlv >= PartsProxy::HIGHEST_STRENGTHEN || !costRow();
  intensifyBtn_.setVisible(!isAtTop);
  if (isAtTop) return showPart(PartsLines::STRENGTHEN_FIRST);

  stones_ = std::min(stones_, ownedStones());
  NodeUtils::setGray(find("info/subBtn"), stones_ == 0);
  offerOn(intensifyBtn_, this, &PartsIntensifyPanel::nextLevelOffer);

  OrdnanceInfo next = part();
  ++next.strgthlv;
  const double rate = baseRate() + stones_ * kRatePerStone;
  const RichLine chance = {{TextWords::get(8208), ColorUtils::wordColorDark01},  // 成功率
                           {numberText(rate) + "%", ColorUtils::wordOrangeColor},
                           {TextWords::get(8209, numberText(vipBonus())), ColorUtils::wordColorDark03},  // +{}%
                           {TextWords::get(8210), ColorUtils::wordColorDark01}};                         // （VIP加成）
  showPart(PartsLines::STRENGTHEN_FIRST, &next, {chance});

  CostIcons(info_, 1, StringUtils::formatNumberByK3).show({cost()});
  setText("info/countTxt", std::to_string(stones_));
  setText("info/leftTxt", TextWords::get(8243, StringUtils::formatNumberByK3(ownedStones() - stones_)));  // {}
}

void PartsIntensifyPanel::onAddBtnClicked() {
  if (!ItemPrices::canPay({cost()})) return say(8215);  // 银两不足，无法强化
  if (ownedStones() <= stones_) return say(8216);       // 淬火石不足
  const double rate = baseRate() + vipBonus() + stones_ * kRatePerStone;
  if (rate >= kCertainRate) return say(8217);  // 成功率已经足够高了
  ++stones_;
  draw();
}

void PartsIntensifyPanel::onSubBtnClicked() {
  stones_ = std::max(0, stones_ - 1);
  draw();
}

std::optional<Offer> PartsIntensifyPanel::nextLevelOffer() {
  bool isTooHigh = proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_level) <= part().strgthlv;
  int whyNot = 0;
  if (!ItemPrices::canPay({cost()})) whyNot = 8215;  // 银两不足，无法强化
  if (isTooHigh) whyNot = 8234;                      // 强化等级不能超过主公等级

  constexpr int mostStones = 1000;  // success is certain with fewer
  return Offer{.key = {part().id},
               .level = part().strgthlv * mostStones + stones_,  // rises with the part's level and with the stones
               .costs = {cost(), {GamePowerConfig::Item, kStone, stones_}},
               .onYes = handler(this, &PartsIntensifyPanel::strengthen),
               .whyNot = whyNot};
}

void PartsIntensifyPanel::strengthen() {
  const bool isSent = proxy<PartsProxy>().ordnanceStrengthenReq(part().id, stones_);
  if (!isSent) return;
  stones_ = 0;  // what the player adds from now on is for the next try
  draw();
}

void PartsIntensifyPanel::updateStrengState(const PartsTried& tried) {
  if (tried.id != part().id) return;  // the player has opened another part meanwhile
  if (tried.rs == 0 || tried.rs == PartsProxy::STRENGTHEN_FAILED) {
    play(tried.rs == 0 ? "rgb-js-qianghua" : "rgb-js-shibai");
  } else {
    stones_ += tried.stones;  // a refusal uses up nothing
  }
  draw();
}
