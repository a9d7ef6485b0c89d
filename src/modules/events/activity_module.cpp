#include "modules/events/activity_module.h"

#include "framework/time_utils.h"
#include "framework/timer_manager.h"
#include "game/effect_queue_manager.h"
#include "game/module_jump_manager.h"
#include "game/module_name.h"
#include "game/modules/trade.h"
#include "game/proxy/events/activity_rank_proxy.h"
#include "game/say.h"
#include "game/words.h"
#include "platform/scene/action.h"

ActivityModule::ActivityModule(int uitype) : uitype_(uitype) {
  showActionType = ModuleShowType::LEFT;
  listen(AppEvent::PROXY_UPDATE_LIMIT, &ActivityModule::onActivitiesChanged);
}

const LimitActivityInfo* ActivityModule::firstOfKind() const {
  const auto& activities = proxy<LimitedActivityProxy>();
  if (uitype_ != ANY_RANKED) return activities.getLimitActivityDataByUitype(uitype_);
  const auto& all = activities.getLimitActivityInfo();
  auto ranked = std::ranges::find_if(all, [](const LimitActivityInfo& activity) { return activity.rankId != 0; });
  return ranked != all.end() ? &*ranked : nullptr;
}

int ActivityModule::wantedActivityId(const ExtraMsg& extraMsg) const {
  if (const auto* wanted = std::any_cast<ActivityOpen>(&extraMsg.data)) return wanted->activityId;
  const LimitActivityInfo* first = firstOfKind();
  return first ? first->activityId : 0;
}

void ActivityModule::chooseActivity(const ExtraMsg& extraMsg) {
  const int wanted = wantedActivityId(extraMsg);
  const bool isOther = wanted != activityId_;
  activityId_ = wanted;
  if (isOther) reveal.breakOff();

  isActivityRunning_ = proxy<LimitedActivityProxy>().isLimitActivityOpen(activityId_);
  if (activity()) {
    endTime_ = activity()->endTime;
    effectId_ = activity()->effectId;
  }
}

// A link or a button may lead here after the activity was withdrawn.
bool ActivityModule::mayOpenOrSay(const ExtraMsg& extraMsg) {
  const auto& activities = proxy<LimitedActivityProxy>();
  const LimitActivityInfo* listed = activities.getLimitActivityInfoById(wantedActivityId(extraMsg));
  if (!listed) GameUi::current().showSysMessage("活动已经结束");
  return listed && activities.isKnownOrSay(*listed);
}

void ActivityModule::onOpenModule(const ExtraMsg& extraMsg) {
  constexpr double interval = 300 * 1000;  // ms
  chooseActivity(extraMsg);
  askRanking();
  TimerManager::add(interval, handler(this, &ActivityModule::askRanking));
}

void ActivityModule::onOpenedAgain(const ExtraMsg& extraMsg) {
  if (!mayOpenOrSay(extraMsg)) return;
  chooseActivity(extraMsg);
  askRanking();
  refresh();
  showAskedPanel(extraMsg);
}

void ActivityModule::onHideModule() {
  TimerManager::remove(handler(this, &ActivityModule::askRanking));
  reveal.breakOff();
}

void ActivityModule::onActivitiesChanged() {
  const bool wasRunning = isActivityRunning_;
  isActivityRunning_ = proxy<LimitedActivityProxy>().isLimitActivityOpen(activityId_);
  // A player who has gone from here to the recharge screen is told, too: his money would bring nothing any more.
  const bool concernsPlayer = isInSight() || GameUi::current().isModuleShow(Modules::RechargeModule);
  if (wasRunning && !isActivityRunning_ && concernsPlayer) say(Words::activityOver);

  const LimitActivityInfo* current = activity();
  if (!current || !proxy<LimitedActivityProxy>().isKnownOrSay(*current)) return hideSelf();

  const bool hasNewRules = current->effectId != effectId_;
  const bool hasNewEnd = current->endTime != endTime_;
  effectId_ = current->effectId;
  endTime_ = current->endTime;
  if (hasNewRules) leaveOldRules();
  if (hasNewRules || hasNewEnd) refresh();
}

// An open popup and a running reveal go by the old rules, with other prizes and prices, so both end.
void ActivityModule::leaveOldRules() {
  reveal.breakOff();
  for (BasicPanel* panel : builtPanels()) {
    if (panel->isPopup() && panel->isVisible()) {
      panel->hide();
      say(Words::changedMeanwhile);
    }
  }
}

void ActivityModule::askRanking() {
  if (hasRanking()) proxy<ActivityRankProxy>().askRanking(activityId_);
}

constexpr bool kHasCaption = true;

void ActivityPanel::showPeriod(std::string_view path) const {
  if (!activity()) return;
  setText(path, TimeUtils::getLimitActFormatTimeString(activity()->startTime, activity()->endTime, kHasCaption));
}

void ActivityPanel::showPeriodToLastMinute(std::string_view path) const {
  constexpr int second = 1;
  if (!activity()) return;
  setText(path,
          TimeUtils::getLimitActFormatTimeString(activity()->startTime, activity()->endTime - second, kHasCaption));
}

void ActivityPanel::showPeriodWithoutCaption(std::string_view path) const {
  if (activity()) setText(path, TimeUtils::getLimitActFormatTimeString(activity()->startTime, activity()->endTime));
}

void ActivityPanel::after(float seconds, const Handler<void()>& call) { getPanelRoot().run(act::after(seconds, call)); }

// Gold that is bought after the activity's end brings nothing here.
void ActivityPanel::onRecharge() {
  if (isIdleOrSay() && isOpenOrSay()) ModuleJumpManager::toRecharge();
}

void ActivityPanel::keepAnnouncementsBack() { effectTurn_ = EffectQueueManager::keepEffectsBack(); }

void ActivityPanel::beforeShow() {
  const bool isNew = rules() != shownRules_;
  shownRules_ = rules();
  if (isNew) startAnew();
}

void ActivityPanel::beforeHide() {
  shownRules_ = {};
  letAnnouncementsCome();
}

void ActivityPanel::onClosePanelHandler() {
  const auto& screen = module<ActivityModule>();
  if (!isPopup() && screen.isBusy()) return say(screen.busyTexts().onClosing);
  BasicPanel::onClosePanelHandler();
}

bool ActivityPanel::isIdleOrSay() const {
  const auto& screen = module<ActivityModule>();
  if (screen.isBusy()) say(screen.busyTexts().onTap);
  return !screen.isBusy();
}

bool ActivityPanel::isOpenOrSay() const {
  bool isOpen = proxy<LimitedActivityProxy>().isLimitActivityOpen(activityId());
  if (!isOpen) say(Words::activityOver);
  return isOpen;
}

void ActivityPanel::offerOn(Node& button, const Terms& terms, const TapOptions& options) {
  ::offerOn(button, this, offeringOf(terms), options);
}

void ActivityPanel::showPrice(Node& price, const std::optional<Offer>& offer) {
  const bool costsGold = offer && offer->gold > 0;
  price.setVisible(costsGold);
  Text& num = price.find("numTxt");
  if (costsGold) num.setText(std::to_string(offer->gold));
}

std::optional<Offer> ActivityPanel::currentOffer(const Terms& terms) const {
  std::optional<Offer> offer = terms.rules == rules() ? terms.offering() : std::nullopt;
  if (!offer) return {};

  const auto& screen = module<ActivityModule>();
  const bool isOpen = proxy<LimitedActivityProxy>().isLimitActivityOpen(activityId());
  // What outlasts the activity's end does so only while the player can pay for it.
  const bool canBeHad = isOpen || (terms.outlastsActivity && !offer->whyNot);
  if (!canBeHad) offer->whyNot = Words::activityOver;
  if (screen.isBusy()) offer->whyNot = screen.busyTexts().onTap;
  return offer;
}
