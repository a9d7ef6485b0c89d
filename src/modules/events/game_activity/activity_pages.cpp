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
using BigButton = ActivityInfo::Button;

namespace {

// Rewards that can be taken come first; taken ones are gone.
std::vector<Reward> openRows(const ActivityInfo& activity) {
  std::vector<Reward> all = activity.effectInfos;
  std::erase_if(all, [](const Reward& row) { return row.iscanget == Reward::TAKEN; });
  std::ranges::sort(all, {}, [](const Reward& row) { return std::pair(row.iscanget != Reward::REWARD, row.sort); });
  return all;
}

const Reward* rowOf(const ActivityInfo* activity, int sort) {
  return activity ? lookUp(activity->effectInfos, sort, &Reward::sort) : nullptr;
}

RewardItem priceOf(const Reward& row) {
  if (row.disprice.empty()) return {GamePowerConfig::Resource, PlayerPowerDefine::POWER_gold, 0};
  const ActivityPrice& price = row.disprice[0];
  return {price.power, price.typeId, price.num};
}

// On the page of offers a REWARD has to be bought, too.
bool isForSale(const Reward& row) { return row.iscanget == Reward::REWARD || row.iscanget == Reward::OFFER; }

void drawReward(RewardRow& row, const Reward& reward) {
  row.name.setText(reward.conditionName);
  row.info.setText(reward.info);
  // A row without a state can be taken if it belongs to an investment; the other page hides its button.
  int state = reward.iscanget == Reward::NONE ? int(Reward::REWARD) : reward.iscanget;
  row.btn.setText(stateText(18000, state));  // 领取 / 购买 / 未达成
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
  if (activity->activityId != shownActivity_) {
    shownActivity_ = activity->activityId;
    ListView::rewindIn(getPanelRoot());
  }
  draw(*activity);
}

void ActivityPage::drawHead(const ActivityInfo& activity) {
  find("head")->setVisible(!hasGreetingPicture(activity));
  writeName(find("head/nameTxt"), find("head/art"), activity,
            fmt::format("bg/activity/artIcon{}.png", activity.artIcon));
  setText("head/infoTxt", activity.info);
  bool isTimed = activity.startTime > 0 && activity.endTime > 0;
  setText("head/timeTxt", isTimed ? TimeUtils::setTimestampToString(activity.startTime) + " - " +
                                        TimeUtils::setTimestampToString(activity.endTime)
                                  : "");
}

void ActivityPage::showRewards(Node& row, const std::vector<RewardItem>& rewards, int places) {
  for (int i = 0; i < places; ++i) {
    Node& icon = row.find("icon" + std::to_string(i + 1));
    icon.setVisible(size_t(i) < rewards.size());
    if (size_t(i) < rewards.size()) UIIcon::on(icon).updateData(rewards[size_t(i)], {.showName = true});
  }
}

void ActivityPage::showButton(Button& button, const ActivityInfo& activity, size_t index) {
  const BigButton* info = index < activity.buttons.size() ? &activity.buttons[index] : nullptr;
  button.setVisible(info && info->type != BigButton::GONE);
  if (!info) return;
  button.setText(info->name);
  NodeUtils::setEnable(button, info->type <= BigButton::REWARD);
  wire(button, {activity.activityId, int(index)}, *info);
}

void ActivityPage::wire(Button& button, const Place& place, const BigButton& info) {
  if (info.type == BigButton::GO) {
    lead(button, {info.jump, info.jumpPanel});
  } else {
    onHarmlessTap(button, &ActivityPage::onReward, place);
  }
}

void ActivityPage::lead(Button& button, const Way& way) { onTap(button, &ActivityPage::onGo, way); }
void ActivityPage::onGo(const Way& way) { hall().follow(way.module, way.panel); }

void ActivityPage::onReward(const Place& place) {
  const ActivityInfo* activity = proxy<ActivityProxy>().getDataById(place.activityId);
  if (activity) proxy<ActivityProxy>().claimButton(*activity, size_t(place.at));
}

void ActivityPage::showButtons(Button& left, Button& right, const ActivityInfo& activity) {
  showButton(left, activity, 0);
  showButton(right, activity, 1);
  float middle = left.parent()->width() / 2;
  float aside = left.isVisible() && right.isVisible() ? 134 : 0;
  left.setX(middle - aside);
  right.setX(middle + aside);
}

void ActivityPage::wireClaim(Button& button, const Reward& row) {
  onHarmlessTap(button, &ActivityPage::onClaim, Place{hall().chosen(), row.sort});
}

void ActivityPage::onClaim(const Place& place) {
  const ActivityInfo* activity = proxy<ActivityProxy>().getDataById(place.activityId);
  const Reward* row = rowOf(activity, place.at);
  // What an investment brings has been paid for.
  bool isGift = row && (row->iscanget != Reward::OFFER || activity->uitype == ActivityInfo::INVESTMENT);
  if (isGift) {
    proxy<ActivityProxy>().claim(*activity, *row);
  } else {
    say(Words::changedMeanwhile);
  }
}

void ActivityPage::offer(Button& button, const Reward& row) {
  offerOn(button, this, &ActivityPage::purchaseOffer, Place{hall().chosen(), row.sort});
}

std::optional<Offer> ActivityPage::purchaseOffer(const Place& which) const {
  const ActivityInfo* activity = proxy<ActivityProxy>().getDataById(which.activityId);
  const Reward* row = rowOf(activity, which.at);
  if (!row || !isForSale(*row)) return {};

  const RewardItem price = priceOf(*row);
  const bool isGold = price.power == GamePowerConfig::Resource && price.typeid_ == PlayerPowerDefine::POWER_gold;
  const std::string thing = RewardManager::getConfigByPowerAndID(price.power, price.typeid_).name;

  // Another price in goods makes another offer. A price in gold is compared by itself.
  return Offer{.key = {which.activityId, which.at, row->effectId, isGold ? 0 : price.num},
               .level = row->limit,  // how often the player has bought it
               .gold = isGold ? price.num : 0,
               .costs = isGold ? std::vector<RewardItem>() : std::vector{price},
               .content = fmt::format("是否花费{}{}？", price.num, thing),
               .onYes = handler([which] {
                 const ActivityInfo* now = proxy<ActivityProxy>().getDataById(which.activityId);
                 if (const Reward* bought = rowOf(now, which.at)) proxy<ActivityProxy>().buy(*now, *bought);
               }),
               .gameSettingKey = std::string(namesPrice(*row) ? GameConfig::PAYTWOCONFIRM : ""),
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
  fillRows(list_, openRows(activity), &ActivityOnePanel::drawRow);
}

void ActivityOnePanel::drawRow(RewardRow& row, const Reward& reward) {
  drawReward(row, reward);
  showRewards(row.root, reward.rewards);
  row.btn.setVisible(reward.iscanget != Reward::NONE);
  if (reward.iscanget == Reward::OFFER) {
    offer(row.btn, reward);
  } else {
    wireClaim(row.btn, reward);
  }
}

// ---- the first recharge

void ActivityTwoPanel::draw(const ActivityInfo& activity) {
  constexpr int places = 4;
  showRewards(getPanelRoot(),
              activity.effectInfos.empty() ? std::vector<RewardItem>{} : activity.effectInfos[0].rewards, places);
  showButton(btn_, activity, 0);
}

// ---- a ranking

void ActivityThreePanel::draw(const ActivityInfo& activity) {
  drawHead(activity);
  std::vector<Reward> tiers = activity.effectInfos;
  std::erase_if(tiers, [](const Reward& tier) { return tier.iscanget == Reward::TAKEN; });
  std::ranges::sort(tiers, {}, &Reward::sort);
  fillRows(list_, tiers, &ActivityThreePanel::drawRow);

  foot_.setVisible(!activity.buttons.empty());
  showButtons(goBtn_, takeBtn_, activity);
  int64_t place = activity.already;                                 // below 0: how far he still is from a place
  rankCaption_.setText(TextWords::get(place < 0 ? 18007 : 18006));  // 距离上榜还差 / 我的排名
  rank_.setText(place == 0 ? TextWords::get(Words::notRanked) : std::to_string(std::abs(place)));
  rank_.setColor(place == 0 ? ColorUtils::wordColorDark04 : ColorUtils::wordColorDark03);
}

void ActivityThreePanel::drawRow(Tier& row, const Reward& reward) {
  row.name.setText(reward.conditionName);
  showRewards(row.root, reward.rewards);
}

// The first of the two buttons leads on and the second takes the reward, whatever the server calls them.
void ActivityThreePanel::wire(Button& button, const Place& place, const BigButton& info) {
  BigButton here = info;
  here.type = place.at == 0 ? BigButton::GO : BigButton::REWARD;
  ActivityPage::wire(button, place, here);
}

// ---- an investment

void ActivityFourPanel::draw(const ActivityInfo& activity) {
  constexpr int vipLevelNeeded = 2;
  drawHead(activity);
  showButtons(goBtn_, payBtn_, activity);
  if (proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_vipLevel) < vipLevelNeeded)
    NodeUtils::setEnable(payBtn_, false);
  fillRows(list_, openRows(activity), &ActivityFourPanel::drawRow);
}

void ActivityFourPanel::drawRow(RewardRow& row, const Reward& reward) {
  drawReward(row, reward);
  if (reward.iscanget == Reward::OFFER) row.btn.setText(TextWords::get(18001));  // 领取: it has been paid for
  showRewards(row.root, reward.rewards);
  wireClaim(row.btn, reward);
}

void ActivityFourPanel::wire(Button& button, const Place& place, const BigButton& info) {
  if (info.type == BigButton::REWARD) {
    offerOn(button, this, &ActivityFourPanel::investmentOffer, place);
  } else {
    ActivityPage::wire(button, place, info);
  }
}

std::optional<Offer> ActivityFourPanel::investmentOffer(const Place& which) const {
  constexpr int price = 500;
  const ActivityInfo* activity = proxy<ActivityProxy>().getDataById(which.activityId);
  if (!activity || size_t(which.at) >= activity->buttons.size()) return {};
  if (activity->buttons[size_t(which.at)].type != BigButton::REWARD) return {};

  return Offer{.key = {which.activityId},
               .gold = price,
               .content = TextWords::get(Words::spendGold, price),
               .onYes = handler([which] {
                 if (const ActivityInfo* now = proxy<ActivityProxy>().getDataById(which.activityId))
                   proxy<ActivityProxy>().claimButton(*now, size_t(which.at));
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
    lead(row.btn, {.module = offer.jumpbutton, .panel = offer.jumpmodule});  // named so by the server
  } else {
    ActivityPage::offer(row.btn, offer);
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
  constexpr int lastWithHead = 9;
  bool isText = activity.uitype == ActivityInfo::TEXT;
  drawHead(activity);
  if (activity.uitype > lastWithHead) find("head")->setVisible(false);
  RichLabel::on(text_).setString(isText ? textOf(activity.text) : RichLabelLines{});
  showButton(btn_, activity, 0);
  if (!isText) btn_.setVisible(false);
}

// ---- gift codes

GiftCodePanel::GiftCodePanel(const PanelPlace& place) : ActivityPage(place) {
  constexpr int longest = 440;
  codeBox_.setMaxLength(longest);
  codeBox_.setPlaceholder(TextWords::get(18008));  // 请输入礼包码
  setText("btn", TextWords::get(Words::exchange));
  onTap(find("btn"), &GiftCodePanel::onBtn);
}

void GiftCodePanel::draw(const ActivityInfo&) {
  bool isUsual = FunctionWebManager::isFunctionOpen(FunctionWebConfig::MR_CHANNEL);
  TextureManager::updateImageView(find("picture/scene"), isUsual ? "bg/activity/mr.jpg" : "bg/activity/Mi.jpg");
  if (proxy<RedPointProxy>().isGiftCodeNew()) proxy<RedPointProxy>().setGiftCodeNew(false);  // he has seen it now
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
  const ChargeCardInfo* own = cards.getWeekCardInfo();
  Row card = ConfigDataManager::find(ConfigData::ChargeCardConfig, own ? own->id : cards.getWeekCardOpenInfo());
  if (!card) return;

  showRewards(getPanelRoot(), card.cells<RewardItem>("dayReward"), places);
  days_.setVisible(own);
  if (own) setText("days/daysTxt", TextWords::get(18010, own->remainTimes));  // {}天

  const std::string price = TextWords::get(18011, card.num("limit"));                // {}元购买
  const std::string reward = TextWords::get(cards.isRewardReady() ? 18012 : 18013);  // 领取今日奖励 / 今日已领取
  btn_.setText(own ? reward : price);
  NodeUtils::setEnable(btn_, !own || cards.isRewardReady());
  onTap(btn_, own ? &WeekCardPanel::onTake : &WeekCardPanel::onBuy, card.num("ID"), {.lockMs = lockMs});
}

void WeekCardPanel::onTake(int card) { proxy<ChargeCardProxy>().takeReward(card); }

// By the time of the tap he may have a card, or another one may be for sale.
void WeekCardPanel::onBuy(int card) {
  auto& cards = proxy<ChargeCardProxy>();
  bool isOffered = !cards.getWeekCardInfo() && cards.getWeekCardOpenInfo() == card;
  if (isOffered) {
    cards.buy(card);
  } else {
    say(Words::changedMeanwhile);
  }
}

void WeekCardPanel::onOpenSDKWeekCard(int id) {
  Row card = ConfigDataManager::find(ConfigData::ChargeCardConfig, id);
  if (card) SDKManager::charge(card.num("limit"), card.num("chargeType"));  // limit: its price in yuan
}
