#include "modules/events/day_recharge/day_recharge_module.h"

#include "component/screen/node_utils.h"
#include "component/screen/texture_manager.h"
#include "component/widget/component_utils.h"
#include "component/widget/player/ui_get_prop.h"
#include "component/widget/rich_label.h"
#include "component/widget/ui_icon.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "game/proxy/player/role_proxy.h"
#include "game/say.h"
#include "game/words.h"

DayRechargePanel::DayRechargePanel(const PanelPlace& place) : ActivityPanel(place) {
  setTitleImg("dayRecharge");
  frame().setBgType(ModulePanelBgType::ACTIVITY);
  setText("info1Txt", TextWords::get(230371));  // 每日充值达标即计一日，累计天数可开启宝箱
  setText("info2Txt", TextWords::get(230372));  // 错过的日子可用元宝一次补齐
  onTap(leftBtn_, &DayRechargePanel::scrollChests, -1);
  onTap(rightBtn_, &DayRechargePanel::scrollChests, 1);
  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &DayRechargePanel::onRole);
  listen(AppEvent::PROXY_UPDATE_ACTVIEW_DAYRECHARGE, &DayRechargePanel::draw);
}

// The page opens with the first chest that can be taken.
void DayRechargePanel::startAnew() {
  auto rewards = DayRechargeProxy::rewards();
  auto ready = std::ranges::find_if(rewards, [](const Row& row) { return proxy<DayRechargeProxy>().isReady(row); });
  firstChest_ = ready == rewards.end() ? 0 : int(ready - rewards.begin());
}

void DayRechargePanel::onRole(const RoleInfoChange& change) {
  if (change.has(PlayerPowerDefine::POWER_gold)) drawButton();
}

void DayRechargePanel::draw() {
  showPeriodWithoutCaption("timeTxt");
  int64_t today = DayRechargeProxy::rechargedToday();
  int64_t target = DayRechargeProxy::rules().num("rechargeLimit");
  const RichLine progress{{TextWords::get(230374, target)},  // 今日充值达{}元宝（
                          {std::to_string(today), ColorUtils::enoughColor(today >= target)},
                          {"/" + std::to_string(target) + "）"}};
  RichLabel::on(find("todayTxt")).setString({progress});
  drawDays();

  // The last reward is the large one.
  auto rewards = DayRechargeProxy::rewards();
  if (rewards.empty()) return;
  Row grandReward = rewards.back();
  rewards.pop_back();

  firstChest_ = std::clamp(firstChest_, 0, std::max(0, int(rewards.size()) - CHESTS));
  for (int i = 0; i < CHESTS; ++i) {
    bool hasChest = firstChest_ + i < int(rewards.size());
    chests_[size_t(i)].root.setVisible(hasChest);
    if (hasChest) drawChest(chests_[size_t(i)], rewards[size_t(firstChest_ + i)]);
  }
  leftBtn_.setVisible(firstChest_ > 0);
  rightBtn_.setVisible(firstChest_ + CHESTS < int(rewards.size()));

  ComponentUtils::renderRewards(grand_, grandReward.cells<RewardItem>("reward"));
  setText("grand/titleTxt", TextWords::get(230383, grandReward.num("day")));  // 充值{}日
  find("grand/taken")->setVisible(proxy<DayRechargeProxy>().isTaken(grandReward));
  onTap(find("grand/lookBtn"), &DayRechargePanel::onChest, grandReward.num("ID"));
  drawButton();
}

void DayRechargePanel::drawDays() {
  constexpr Color grey{155, 155, 155};
  constexpr Color white{255, 255, 255};
  const auto& recharge = proxy<DayRechargeProxy>();
  int currentDay = recharge.getDayRechargeInfos().nowDay;

  for (int i = 1; i <= DayRechargeProxy::DAYS; ++i) {
    Day& day = days_[size_t(i - 1)];
    bool isCharged = recharge.isCharged(i);
    bool awaitsRecharge = i == currentDay && !isCharged;
    bool isDecided = i <= currentDay && !awaitsRecharge;
    day.ground.setTint(isCharged || i == currentDay ? white : grey);
    day.today.setVisible(awaitsRecharge);
    day.state.setVisible(isDecided);
    if (isDecided)
      TextureManager::updateImageView(day.state, isCharged ? "images/dayRecharge/14.png" : "images/dayRecharge/15.png");
  }
}

void DayRechargePanel::drawChest(Chest& chest, const Row& reward) {
  const auto& recharge = proxy<DayRechargeProxy>();
  int day = reward.num("day");
  UIIcon::on(chest.icon).updateData({GamePowerConfig::Item, reward.num("chestsIcon"), 1}, {.isTouchable = false});
  chest.name.setText(reward.text("iconName", ""));
  chest.days.setText(day == 1 ? TextWords::get(230382) : TextWords::get(230383, day));  // 充值1日 / 充值{}日
  chest.taken.setVisible(recharge.isTaken(reward));
  chest.ready.setVisible(recharge.isReady(reward));
  onTap(chest.root, &DayRechargePanel::onChest, reward.num("ID"));
}

// When all days are done, the button takes what is left; until then it makes up for the days that were missed.
bool DayRechargePanel::takesAll() const {
  const DayRechargeInfo& recharges = proxy<DayRechargeProxy>().getDayRechargeInfos();
  return recharges.nowDay == DayRechargeProxy::DAYS && recharges.day.size() >= DayRechargeProxy::DAYS;
}

std::vector<int> DayRechargePanel::untakenRewards() {
  std::vector<int> untaken;
  for (Row reward : DayRechargeProxy::rewards())
    if (!proxy<DayRechargeProxy>().isTaken(reward)) untaken.push_back(reward.num("ID"));
  return untaken;
}

void DayRechargePanel::drawButton() {
  const auto& recharge = proxy<DayRechargeProxy>();
  int64_t cost = recharge.getCatchUpPrice();
  bool isUseful = takesAll() ? !untakenRewards().empty() : recharge.getMissedDays() > 0;
  NodeUtils::setGray(button_, !isUseful);  // a tap says why
  bool canPay = proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_gold) >= cost;
  button_.setText(TextWords::get(takesAll() ? Words::take : 230370));  // 一键补签
  price_.setVisible(!takesAll());
  priceTxt_.setText(std::to_string(cost));
  priceTxt_.setColor(canPay ? priceTxt_.ownColor() : ColorUtils::wordRedColor);

  if (takesAll()) {
    onTap(button_, &DayRechargePanel::onTakeAll);
  } else {
    offerOn(button_, &DayRechargePanel::catchUpOffer);
  }
}

void DayRechargePanel::scrollChests(int steps) {
  firstChest_ += steps;
  draw();
}

void DayRechargePanel::onChest(int rewardId) {
  Row reward = ConfigDataManager::find(ConfigData::DayRewardConfig, rewardId);
  auto takeButton = [this, rewardId, reward] {
    const auto& recharge = proxy<DayRechargeProxy>();
    return UIShowReward::Button{.caption = TextWords::get(recharge.isTaken(reward) ? Words::taken : Words::take),
                                .isReady = recharge.isReady(reward),
                                .onTap = handler(this, &DayRechargePanel::takeReward, rewardId)};
  };
  UIShowReward::show(reward.cells<RewardItem>("reward"), handler(this, takeButton));
}

void DayRechargePanel::takeReward(int rewardId) {
  auto& recharge = proxy<DayRechargeProxy>();
  Row reward = ConfigDataManager::find(ConfigData::DayRewardConfig, rewardId);
  if (recharge.isReady(reward)) {
    recharge.take({rewardId});
  } else {
    say(recharge.isTaken(reward) ? Words::taken : 230380);  // 累计充值天数不足
  }
}

void DayRechargePanel::onTakeAll() {
  std::vector<int> untaken = untakenRewards();
  if (untaken.empty()) {
    say(Words::taken);
  } else {
    proxy<DayRechargeProxy>().take(untaken);
  }
}

std::optional<Offer> DayRechargePanel::catchUpOffer() const {
  const auto& recharge = proxy<DayRechargeProxy>();
  int missed = recharge.getMissedDays();
  int64_t cost = recharge.getCatchUpPrice();
  return Offer{.key = {missed},
               .gold = cost,
               .content = TextWords::get(230378, missed, cost),  // 共错过{}日，是否花费{}元宝全部补齐？
               .onYes = handler([] { proxy<DayRechargeProxy>().catchUp(); }),
               .checksGoldFirst = true,
               .whyNot = missed == 0 ? 230379 : 0};  // 没有需要补签的日子
}
