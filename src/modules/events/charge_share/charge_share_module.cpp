#include "modules/events/charge_share/charge_share_module.h"

#include "component/widget/ui_icon.h"
#include "component/widget/ui_tip.h"
#include "framework/config_data_manager.h"
#include "framework/time_utils.h"
#include "game/charge_goods.h"
#include "game/reward_manager.h"
#include "game/text_words.h"
#include "game/words.h"

ChargeSharePanel::ChargeSharePanel(const PanelPlace& place) : ActivityPanel(place) {
  setTitleImg("legshare");
  frame().setBgType(ModulePanelBgType::ACTIVITY);
  frame().setHelpHandle(handler(this, &ChargeSharePanel::onHelp));
  tabs_.add<ActDescPanel>(TextWords::get(Words::activityRules));
  tabs_.add<GetRewardPanel>(TextWords::get(249998));  // 领取奖励
  listen(AppEvent::PROXY_PKG_INFO, &ChargeSharePanel::updateRad);
}

void ChargeSharePanel::updateRad() { tabs_.setBadge<GetRewardPanel>(proxy<LegionShareProxy>().count()); }

void ChargeSharePanel::onHelp() {
  constexpr int title = 249999;  // 活动规则
  UITip::showTexts(250000, 250002, title);
}

void ShareLine::show(int shareId) {
  const auto& rewards = ConfigDataManager::find(ConfigData::LegionShareConfig, shareId).cells<int>("reward");
  if (auto firstReward = RewardManager::getRewardConfigById(rewards.empty() ? 0 : rewards[0]))
    UIIcon::on(icon).updateWithName(*firstReward, name);
}

// ---- what the legion shares for each recharge

ActDescPanel::ActDescPanel(const PanelPlace& place) : ActivityPanel(place) {
  setText("top/headTxt", TextWords::get(Words::redBagsForAll));
  onGuardedTap(find("rechargeBtn"), &ActDescPanel::onRecharge);
}

void ActDescPanel::onShowHandler() {
  if (activity()) setText("top/infoTxt", activity()->info);
  showPeriodWithoutCaption("top/timeTxt");
  fillRows(find("list"), ConfigDataManager::filter(ConfigData::LegionShareConfig, {}), &ActDescPanel::drawShare);
}

void ActDescPanel::drawShare(ShareLine& line, const Row& share) {
  line.show(share.num("ID"));
  int yuan = ConfigDataManager::find(ConfigData::ChargeConfig, share.num("chargeID")).num("limit");
  std::string info(share.text("info"));
  if (size_t place = info.find("{}"); place != info.npos)
    info.replace(place, 2, std::to_string(yuan * ChargeGoods::goldPerYuan));
  line.info.setText(info);
}

// ---- what the player may take

void GetRewardPanel::draw() { fillRows(list_, proxy<LegionShareProxy>().returnInfo(), &GetRewardPanel::drawPackage); }

void GetRewardPanel::drawPackage(Line& line, const LegionShareInfo& package) {
  line.packagePos = package.pos;
  line.share.show(package.id);
  line.player.setText(package.player);
  line.takeBtn.setText(TextWords::get(Words::take));
  onTap(line.takeBtn, &GetRewardPanel::onTake, package.pos);
  drawTime(line);
}

void GetRewardPanel::drawTime(Line& line) {
  int64_t left = proxy<LegionShareProxy>().getTimeLeft(line.packagePos);
  line.time.setText(TimeUtils::getStandardFormatTimeString6(left) + TextWords::get(249993));  // 后过期
}

void GetRewardPanel::update() {
  eachShown<Line>(list_, [this](Line& row) { drawTime(row); });
}

void GetRewardPanel::onTake(int packagePos) { proxy<LegionShareProxy>().take(packagePos); }
