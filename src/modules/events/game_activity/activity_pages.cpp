#include "modules/events/game_activity/activity_pages.h"

#include <fmt/format.h>

#include "component/screen/node_utils.h"
#include "component/screen/texture_manager.h"
#include "component/widget/offer_button.h"
#include "component/widget/rich_label.h"
#include "component/widget/ui_icon.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "framework/string_utils.h"
#include "framework/time_utils.h"
#include "game/function_web_manager.h"
#include "game/game_config.h"
#include "game/proxy/events/charge_card_proxy.h"
#include "game/proxy/player/red_point_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/reward_manager.h"
#include "game/say.h"
#include "game/sdk_manager.h"
#include "game/state_text.h"
#include "game/words.h"

using Reward = ActivityInfo::Effect;
using LargeButton = ActivityInfo::Button;

namespace {

// Rewards that can be taken come first; taken ones are left out.
std::vector<Reward> untakenRewards(const ActivityInfo& activity) {
  std::vector<Reward> all = activity.effectInfos;
  std::erase_if(all, [](const Reward& reward) { return reward.iscanget == Reward::TAKEN; });
  std::ranges::sort(all, {},
                    [](const Reward& reward) { return std::pair(reward.iscanget != Reward::REWARD, reward.sort); });
  return all;
}

const Reward* rewardAt(const ActivityInfo* activity, int sort) {
  return activity ? lookUp(activity->effectInfos, sort, &Reward::sort) : nullptr;
}

RewardItem priceOf(const Reward& reward) {
  if (reward.disprice.empty()) return {GamePowerConfig::Resource, PlayerPowerDefine::POWER_gold, 0};
  const ActivityPrice& price = reward.disprice[0];
  return {price.power, price.typeId, price.num};
}

// On the page of offers a REWARD has to be bought, too.
bool isForSale(const Reward& reward) { return reward.iscanget == Reward::REWARD || reward.iscanget == Reward::OFFER; }

void drawReward(RewardRow& row, const Reward& reward) {
  row.name.setText(reward.conditionName);
  row.info.setText(reward.info);
  // A row without a state can be taken if it belongs to an investment; the other page hides its button.
  int state = reward.iscanget == Reward::NONE ? int(Reward::REWARD) : reward.iscanget;
  row.btn.setText(stateText(18000, state));  // by the state: 领取 / 购买 / 未达成
  NodeUtils::setEnable(row.btn, state < Reward::AHEAD);
}

// "content,size,#colour;...@next line"
RichLabelLines textOf(const std::string& text) {
  constexpr int usualSize = 24;
  RichLabelLines lines;
  for (std::string line : StringUtils::split(text, "@")) {
    std::erase(line, '\'');
    if (line.empty()) continue;

    RichLine& pieces = lines.emplace_back();
    for (const std::string& piece : StringUtils::split(line, ";")) {
      auto fields = StringUtils::split(piece, ",");
      if (fields[0].empty()) continue;
      int size = fields.size() > 1 ? std::atoi(fields[1].c_str()) : 0;
      RichText& words = pieces.emplace_back(fields[0], size > 0 ? size : usualSize);
      words.color = fields.size() > 2 ? fields[2] : "#ffffff";
    }
  }
  return lines;
}

}  // namespace

// ---- what pages have in common

void ActivityPage::onShowHandler() {
  const ActivityInfo* activity = hall().activity();
  if (!activity) return;
  if (activity->activityId != shownActivityId_) {
    shownActivityId_ = activity->activityId;
    ListView::rewindIn(getPanelRoot());
  }
  draw(*activity);
}

void ActivityPage::drawHead(const ActivityInfo& activity) {
  find("head")->setVisible(!hasGreetingPicture(activity));
  writeName(find("head/nameTxt"), find("head/art"), activity,
            fmt::format("bg/activity/artIcon{}.png", activity.artIcon));
  setText("head/infoTxt", activity.info);
  std::string period;
  if (activity.startTime > 0 && activity.endTime > 0) {
    period =
        TimeUtils::setTimestampToString(activity.startTime) + " - " + TimeUtils::setTimestampToString(activity.endTime);
  }
  setText("head/timeTxt", period);
}

void ActivityPage::showRewards(Node& row, const std::vector<RewardItem>& rewards, int places) {
  for (int i = 0; i < places; ++i) {
    Node& icon = row.find("icon" + std::to_string(i + 1));
    icon.setVisible(size_t(i) < rewards.size());
    if (size_t(i) < rewards.size()) UIIcon::on(icon).updateData(rewards[size_t(i)], {.showName = true});
  }
}

void ActivityPage::showLargeButton(Button& button, const ActivityInfo& activity, size_t index) {
  const LargeButton* info = index < activity.buttons.size() ? &activity.buttons[index] : nullptr;
  button.setVisible(info && info->type != LargeButton::GONE);
  if (!info) return;
  button.setText(info->name);
  NodeUtils::setEnable(button, info->type <= LargeButton::REWARD);
  wireLargeButton(button, {activity.activityId, int(index)}, *info);
}

void ActivityPage::wireLargeButton(Button& button, const ButtonPlace& place, const LargeButton& info) {
  if (info.type == LargeButton::GO) {
    wireLink(button, {info.jump, info.jumpPanel});
  } else {
    onTap(button, &ActivityPage::onLargeButton, place);
  }
}

void ActivityPage::wireLink(Button& button, const Link& link) { onGuardedTap(button, &ActivityPage::onLink, link); }
void ActivityPage::onLink(const Link& link) { hall().leaveFor(link.module, link.panel); }

void ActivityPage::onLargeButton(const ButtonPlace& place) {
  const ActivityInfo* activity = proxy<ActivityProxy>().getDataById(place.activityId);
  if (activity) proxy<ActivityProxy>().claimButton(*activity, size_t(place.at));
}

void ActivityPage::showLargeButtons(Button& left, Button& right, const ActivityInfo& activity) {
  showLargeButton(left, activity, 0);
  showLargeButton(right, activity, 1);
  float middle = left.parent()->width() / 2;
  float aside = left.isVisible() && right.isVisible() ? 134 : 0;
  left.setX(middle - aside);
  right.setX(middle + aside);
}

void ActivityPage::wireClaim(Button& button, const Reward& reward) {
  onTap(button, &ActivityPage::onClaim, ButtonPlace{hall().chosenId(), reward.sort});
}

void ActivityPage::onClaim(const ButtonPlace& place) {
  const ActivityInfo* activity = proxy<ActivityProxy>().getDataById(place.activityId);
  const Reward* reward = rewardAt(activity, place.at);
  // What an investment brings has been paid for.
  bool isGift = reward && (reward->iscanget != Reward::OFFER || activity->uitype == ActivityInfo::INVESTMENT);
  if (isGift) {
    proxy<ActivityProxy>().claim(*activity, *reward);
  } else {
    say(Words::changedMeanwhile);
  }
}

void ActivityPage::wirePurchase(Button& button, const Reward& reward) {
  offerOn(button, this, &ActivityPage::purchaseOffer, ButtonPlace{hall().chosenId(), reward.sort});
}

std::optional<Offer> ActivityPage::purchaseOffer(const ButtonPlace& place) const {
  const ActivityInfo* activity = proxy<ActivityProxy>().getDataById(place.activityId);
  const Reward* reward = rewardAt(activity, place.at);
  if (!reward || !isForSale(*reward)) return {};

  const RewardItem price = priceOf(*reward);
  const bool isGold = price.power == GamePowerConfig::Resource && price.typeid_ == PlayerPowerDefine::POWER_gold;
  const std::string thing = RewardManager::getConfigByPowerAndID(price.power, price.typeid_).name;

  // Another price in goods makes another offer. A price in gold is compared by itself.
  return Offer{.key = {place.activityId, place.at, reward->effectId, isGold ? 0 : price.num},
               .level = reward->limit,  // how often the player has bought it
               .gold = isGold ? price.num : 0,
               .costs = isGold ? std::vector<RewardItem>() : std::vector{price},
               .content = fmt::format("是否花费{}{}？", price.num, thing),
               .onYes = handler([place] {
                 const ActivityInfo* now = proxy<ActivityProxy>().getDataById(place.activityId);
                 if (const Reward* bought = rewardAt(now, place.at)) proxy<ActivityProxy>().buy(*now, *bought);
               }),
               .gameSettingKey = std::string(namesPrice(*reward) ? GameConfig::PAYTWOCONFIRM : ""),
               .checksGoldFirst = true};
}

// ---- rewards

void ActivityOnePanel::draw(const ActivityInfo& activity) {
  constexpr float gap = 8;
  drawHead(activity);
  bool isRecharge = activity.uitype == ActivityInfo::RECHARGE;
  progress_.setVisible(isRecharge);
  NodeUtils::adaptiveListView(list_, nullptr, isRecharge ? &progress_ : &head_, gap);  // down to the screen's edge
  bar_.setProgress(activity.already, activity.total);
  amount_.setText(std::to_string(activity.already) + TextWords::get(1334, activity.total));  // /{}
  fillRows(list_, untakenRewards(activity), &ActivityOnePanel::drawRow);
}

void ActivityOnePanel::drawRow(RewardRow& row, const Reward& reward) {
  drawReward(row, reward);
  showRewards(row.root, reward.rewards);
  row.btn.setVisible(reward.iscanget != Reward::NONE);
  if (reward.iscanget == Reward::OFFER) {
    wirePurchase(row.btn, reward);
  } else {
    wireClaim(row.btn, reward);
  }
}

// ---- the first recharge

void ActivityTwoPanel::draw(const ActivityInfo& activity) {
  constexpr int places = 4;
  std::vector<RewardItem> rewards;
  if (!activity.effectInfos.empty()) rewards = activity.effectInfos[0].rewards;
  showRewards(getPanelRoot(), rewards, places);
  showLargeButton(btn_, activity, 0);
}

// ---- a ranking

void ActivityThreePanel::draw(const ActivityInfo& activity) {
  drawHead(activity);
  std::vector<Reward> tiers = activity.effectInfos;
  std::erase_if(tiers, [](const Reward& tier) { return tier.iscanget == Reward::TAKEN; });
  std::ranges::sort(tiers, {}, &Reward::sort);
  fillRows(list_, tiers, &ActivityThreePanel::drawRow);

  foot_.setVisible(!activity.buttons.empty());
  showLargeButtons(goBtn_, takeBtn_, activity);
  int64_t place = activity.already;                                 // below 0: how far the player still is from one
  rankCaption_.setText(TextWords::get(place < 0 ? 18007 : 18006));  // 距离上榜还差 / 我的排名
  rank_.setText(place == 0 ? TextWords::get(Words::notRanked) : std::to_string(std::abs(place)));
  rank_.setColor(place == 0 ? ColorUtils::wordColorDark04 : ColorUtils::wordColorDark03);
}

void ActivityThreePanel::drawRow(Tier& row, const Reward& reward) {
  row.name.setText(reward.conditionName);
  showRewards(row.root, reward.rewards);
}

// The first of the two buttons leads on and the second takes the reward, whatever the server calls them.
void ActivityThreePanel::wireLargeButton(Button& button, const ButtonPlace& place, const LargeButton& info) {
  LargeButton byPlace = info;
  byPlace.type = place.at == 0 ? LargeButton::GO : LargeButton::REWARD;
  ActivityPage::wireLargeButton(button, place, byPlace);
}

// ---- an investment

void ActivityFourPanel::draw(const ActivityInfo& activity) {
  constexpr int vipLevelNeeded = 2;
  drawHead(activity);
  showLargeButtons(goBtn_, payBtn_, activity);
  if (proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_vipLevel) < vipLevelNeeded)
    NodeUtils::setEnable(payBtn_, false);
  fillRows(list_, untakenRewards(activity), &ActivityFourPanel::drawRow);
}

void ActivityFourPanel::drawRow(RewardRow& row, const Reward& reward) {
  drawReward(row, reward);
  if (reward.iscanget == Reward::OFFER) row.btn.setText(TextWords::get(18001));  // 领取: it has been paid for
  showRewards(row.root, reward.rewards);
  wireClaim(row.btn, reward);
}

void ActivityFourPanel::wireLargeButton(Button& button, const ButtonPlace& place, const LargeButton& info) {
  if (info.type == LargeButton::REWARD) {
    offerOn(button, this, &ActivityFourPanel::investmentOffer, place);
  } else {
    ActivityPage::wireLargeButton(button, place, info);
  }
}

std::optional<Offer> ActivityFourPanel::investmentOffer(const ButtonPlace& place) const {
  constexpr int price = 500;
  const ActivityInfo* activity = proxy<ActivityProxy>().getDataById(place.activityId);
  if (!activity || size_t(place.at) >= activity->buttons.size()) return {};
  if (activity->buttons[size_t(place.at)].type != LargeButton::REWARD) return {};

  return Offer{.key = {place.activityId},
               .gold = price,
               .content = TextWords::get(Words::spendGold, price),
               .onYes = handler([place] {
                 if (const ActivityInfo* now = proxy<ActivityProxy>().getDataById(place.activityId))
                   proxy<ActivityProxy>().claimButton(*now, size_t(place.at));
               }),
               .checksGoldFirst = true};
}

// ---- offers

void ActivityFivePanel::draw(const ActivityInfo& activity) {
  drawHead(activity);
  std::vector<Reward> offers = activity.effectInfos;
  std::ranges::sort(offers, {}, &Reward::sort);
  fillRows(list_, offers, &ActivityFivePanel::drawRow);
}

void ActivityFivePanel::drawRow(OfferRow& row, const Reward& offer) {
  row.name.setText(offer.conditionName);
  showRewards(row.root, offer.rewards);
  for (Text* name : row.names) name->setText("");
  if (offer.rewards.empty()) drawItems(row, offer.icon);

  bool isPriced = namesPrice(offer);
  row.prices.setVisible(isPriced);
  row.count.setVisible(isPriced);
  if (isPriced) drawPrices(row, offer);

  const bool leadsOn = !offer.jumpbutton.empty();
  const bool areSomeLeft = !isPriced || offer.limit < offer.totalLimit;
  row.btn.setText(TextWords::get(leadsOn ? Words::goThere : Words::buy));
  NodeUtils::setEnable(row.btn, leadsOn || (isForSale(offer) && areSomeLeft));
  if (leadsOn) {
    wireLink(row.btn, {.module = offer.jumpbutton, .panel = offer.jumpmodule});  // named so by the server
  } else {
    wirePurchase(row.btn, offer);
  }
}

void ActivityFivePanel::drawPrices(OfferRow& row, const Reward& offer) {
  constexpr float overhang = 10;
  auto drawIcon = [](Sprite& icon, const std::vector<ActivityPrice>& price) {
    if (price.empty()) return;
    const RewardItem thing{price[0].power, price[0].typeId, 1};
    TextureManager::updateImageView(icon, ItemLook::of(thing, {.isRes = true}).url);
  };

  drawIcon(row.oldIcon, offer.originalprice);
  drawIcon(row.newIcon, offer.disprice);

  row.old.setText(std::to_string(offer.originalprice[0].num));
  row.now.setText(std::to_string(priceOf(offer).num));
  row.strike.setSize(row.old.width() + overhang, row.strike.height());
  // How often the player has bought it, and how often he may in all.
  row.count.setText(fmt::format("可购买{}/{}次数", offer.limit, offer.totalLimit));
}

// "3061,粮食丰收;3051,木材采伐": the items that an offer is about, with their names.
void ActivityFivePanel::drawItems(OfferRow& row, const std::string& items) {
  std::string text = items;
  std::erase(text, '\'');
  const auto all = StringUtils::splitString(text, ";");

  for (size_t i = 0; i < std::min(all.size(), row.names.size()); ++i) {
    const auto fields = StringUtils::split(all[i], ",");
    row.names[i]->setText(fields.size() > 1 ? fields[1] : "");
    Node& icon = row.root.find("icon" + std::to_string(i + 1));
    icon.setVisible(true);
    UIIcon::on(icon).updateData({GamePowerConfig::Other, std::atoi(fields[0].c_str()), 0}, {.isTouchable = false});
  }
}

// ---- a text

// Activities of kinds without a page of their own come here, too. They show their heading up to kind 9, then nothing.
void ActivityTextPanel::draw(const ActivityInfo& activity) {
  constexpr int lastKindWithHead = 9;
  bool isText = activity.uitype == ActivityInfo::TEXT;
  drawHead(activity);
  if (activity.uitype > lastKindWithHead) find("head")->setVisible(false);
  RichLabel::on(text_).setString(isText ? textOf(activity.text) : RichLabelLines{});
  showLargeButton(btn_, activity, 0);
  if (!isText) btn_.setVisible(false);
}

// ---- gift codes

GiftCodePanel::GiftCodePanel(const PanelPlace& place) : ActivityPage(place) {
  constexpr int maxLength = 440;
  codeBox_.setMaxLength(maxLength);
  codeBox_.setPlaceholder(TextWords::get(18008));  // 请输入礼包码
  setText("btn", TextWords::get(Words::exchange));
  onGuardedTap(find("btn"), &GiftCodePanel::onBtn);
}

void GiftCodePanel::draw(const ActivityInfo&) {
  bool isMrChannel = FunctionWebManager::isFunctionOpen(FunctionWebConfig::MR_CHANNEL);
  TextureManager::updateImageView(find("picture/scene"), isMrChannel ? "bg/activity/mr.jpg" : "bg/activity/Mi.jpg");
  if (proxy<RedPointProxy>().isGiftCodeNew())
    proxy<RedPointProxy>().setGiftCodeNew(false);  // the player has seen it now
}

void GiftCodePanel::onBtn() {
  const std::string code(StringUtils::trim(codeBox_.text()));  // blanks come along when it is pasted
  if (code.empty()) {
    say(18018);  // 请先输入礼包码
  } else {
    proxy<ActivityProxy>().redeem(code);
  }
}

// ---- the week card

WeekCardPanel::WeekCardPanel(const PanelPlace& place) : ActivityPage(place) {
  listen(AppEvent::PROXY_ACTIVITY_CANBUY_WEEKCARD, &WeekCardPanel::onOpenSDKWeekCard);
}

void WeekCardPanel::draw(const ActivityInfo&) {
  constexpr int places = 2, lockMs = 2000;
  const auto& cards = proxy<ChargeCardProxy>();
  const ChargeCardInfo* ownCard = cards.getWeekCardInfo();
  Row card = ConfigDataManager::find(ConfigData::ChargeCardConfig, ownCard ? ownCard->id : cards.getWeekCardOpenInfo());
  if (!card) return;

  showRewards(getPanelRoot(), card.cells<RewardItem>("dayReward"), places);
  days_.setVisible(ownCard);
  if (ownCard) setText("days/daysTxt", TextWords::get(18010, ownCard->remainTimes));  // {}天

  const std::string price = TextWords::get(18011, card.num("limit"));                // {}元购买
  const std::string reward = TextWords::get(cards.isRewardReady() ? 18012 : 18013);  // 领取今日奖励 / 今日已领取
  btn_.setText(ownCard ? reward : price);
  NodeUtils::setEnable(btn_, !ownCard || cards.isRewardReady());
  onGuardedTap(btn_, ownCard ? &WeekCardPanel::onTake : &WeekCardPanel::onBuy, card.num("ID"), {.lockMs = lockMs});
}

void WeekCardPanel::onTake(int cardId) { proxy<ChargeCardProxy>().takeReward(cardId); }

// By the time of the tap the player may have a card, or another one may be for sale.
void WeekCardPanel::onBuy(int cardId) {
  auto& cards = proxy<ChargeCardProxy>();
  bool isOffered = !cards.getWeekCardInfo() && cards.getWeekCardOpenInfo() == cardId;
  if (isOffered) {
    cards.buy(cardId);
  } else {
    say(Words::changedMeanwhile);
  }
}

void WeekCardPanel::onOpenSDKWeekCard(int cardId) {
  Row card = ConfigDataManager::find(ConfigData::ChargeCardConfig, cardId);
  if (card) SDKManager::charge(card.num("limit"), card.num("chargeType"));  // limit: its price in yuan
}
