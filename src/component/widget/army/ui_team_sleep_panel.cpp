#include "component/widget/army/ui_team_sleep_panel.h"

#include "component/widget/army/ui_team_detail_panel.h"
#include "component/widget/player/ui_command.h"
#include "component/widget/ui_icon.h"
#include "framework/app_event.h"
#include "framework/config_data_manager.h"
#include "framework/string_utils.h"
#include "framework/timer_manager.h"
#include "game/game_ui.h"
#include "game/proxy/army/team_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/say.h"
#include "game/text_words.h"
#include "game/words.h"

namespace {

constexpr double kUntilCountdown = 800, kCountdownStep = 700;  // ms
constexpr int kIcons = 4;

std::string ownSilver() {
  const int64_t silver = proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_tael);
  return StringUtils::formatNumberByK(double(silver));
}

}  // namespace

UITeamSleepPanel::UITeamSleepPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(Words::sweep));
  onGuardedTap(find("controlBtn"), &UITeamSleepPanel::onControl);
  listen(AppEvent::PROXY_BUYEVENT_UPDATE, &UITeamSleepPanel::onEnergyBought);
  listen(AppEvent::PROXY_DUNGEON_BUY_TIMES, &UITeamSleepPanel::onTimes);
  listen(AppEvent::NET_FAIL_CONNECT, &UITeamSleepPanel::onLinkLost);
  listen(AppEvent::PROXY_SWEPT, &UITeamSleepPanel::onSwept);
}

void UITeamSleepPanel::setSubject(const FightRequest& run) {
  request_ = run;
  runCount_ = stopReason_ = countdown_ = 0;
  wantsTimes_ = isRunDue_ = false;
  lastResult_ = nullptr;

  proxy<TeamDetailProxy>().beginSweep();
  list_.removeAll();
  moneyTxt_.setText(ownSilver());
  timeTxt_.setText("");

  setState(State::RUNNING);
  beginRun();
}

void UITeamSleepPanel::onHideHandler() {
  state_ = State::PAUSED;
  TimerManager::remove(handler(this, &UITeamSleepPanel::countDown));
  reveal_.breakOff();
}

void UITeamSleepPanel::setState(State state) {
  state_ = state;
  int title = Words::sweep;
  if (state == State::RUNNING) title = 752;  // 暂停
  if (state == State::PAUSED) title = 751;   // 继续
  setText("controlBtn", TextWords::get(title));
}

// ---- the runs

void UITeamSleepPanel::beginRun() {
  if (state_ != State::RUNNING || reveal_.isRunning()) return;
  isRunDue_ = true;
  if (proxy<TeamDetailProxy>().isRequesting()) return;

  FightRequest run = request_;
  run.infos = TeamProxy::setCheckExample(request_.infos);  // with the losses of the last one
  if (std::ranges::none_of(run.infos, &TeamSlot::isSoldiers)) {
    isRunDue_ = false;
    setState(State::PAUSED);
    return say(753);  // 没有可以出战的士兵
  }

  proxy<TeamDetailProxy>().sweepOnce(run);
}

// Begins a run that had to wait, since a fight or an earlier sweep's run had no answer yet.
void UITeamSleepPanel::update() {
  if (!isRunDue_ || proxy<TeamDetailProxy>().isRequesting()) return;
  CausedByPlayer scope;  // the player has ordered it, so he is told of a refusal
  beginRun();
}

WinningsShown UITeamSleepPanel::onSwept(const SweepRun& run) {
  if (run.isEarlier) return WinningsShown::NO;
  isRunDue_ = false;

  const SweepResult& result = run.result;
  if (result.rs != 0) {  // the server has said why; the player may try again
    setState(State::PAUSED);
    return WinningsShown::NO;
  }

  const bool isKnownReason = (result.continue_ >= 0 && result.continue_ <= NO_TIMES) || result.continue_ == BAG_FULL;
  if (!isKnownReason) {  // a newer server's reason: the player may go on
    setState(State::PAUSED);
    return WinningsShown::NO;
  }

  // A rule of the game: in a campaign a lack of silver doesn't end a sweep.
  stopReason_ = result.continue_ == NO_SILVER && dungeon().isChapter() ? 0 : result.continue_;
  ++runCount_;
  addResult(result);
  if (stopReason_ == NO_TIMES) proxy<DungeonProxy>().askTimesPrice(dungeon().id);
  if (stopReason_ == 0 && !result.costInfos.empty()) say(755);  // 有士兵受伤

  reveal_.begin(result.rewards);
  constexpr int steps = 3;
  countdown_ = steps;
  TimerManager::addOnce(kUntilCountdown, handler(this, &UITeamSleepPanel::countDown));
  return WinningsShown::YES;
}

// The run's answer went down with the link.
void UITeamSleepPanel::onLinkLost() {
  if (isRunDue_ && state_ == State::RUNNING) setState(State::PAUSED);
  isRunDue_ = false;
}

void UITeamSleepPanel::addResult(const SweepResult& result) {
  lastResult_ = &list_.append().getOrAttach<Result>();
  lastResult_->title.setText(TextWords::get(7065) + std::to_string(runCount_) + TextWords::get(7066));  // 第 / 次扫荡
  lastResult_->content.setVisible(false);

  for (int i = 0; i < kIcons; ++i) {
    Node& icon = lastResult_->root.find("content/icon" + std::to_string(i + 1));
    icon.setVisible(i < int(result.rewards.size()));
    if (icon.isVisible()) UIIcon::on(icon).updateData(result.rewards[size_t(i)], {.showName = true});
  }

  std::string losses;
  for (auto [typeId, num] : result.costInfos) {
    std::string_view name = ConfigDataManager::find(ConfigData::ArmKindsConfig, typeId).text("name");
    losses += (losses.empty() ? TextWords::get(761) : "　") + std::string(name) + "×" + std::to_string(num);  // 损失
  }
  if (result.costTael > 0)
    losses += TextWords::get(762, StringUtils::formatNumberByK(double(result.costTael)));  // 银两 {}
  // A lost run may cost nobody, too: 无功而返 / 毫发无伤
  if (losses.empty()) losses = TextWords::get(result.rewards.empty() ? 763 : 764);

  lastResult_->losses.setText(losses);
  list_.jumpToBottom();
}

void UITeamSleepPanel::countDown() {
  timeTxt_.setText(countdown_ > 0 ? TextWords::get(143) + " " + std::to_string(countdown_) : "");  // 距战果揭晓
  if (countdown_ == 0) return showLastRun();
  --countdown_;
  TimerManager::addOnce(kCountdownStep, handler(this, &UITeamSleepPanel::countDown));
}

void UITeamSleepPanel::showLastRun() {
  reveal_.end();
  lastResult_->loading.setVisible(false);
  lastResult_->content.setVisible(true);
  moneyTxt_.setText(ownSilver());

  if (runCount_ < mostRuns && stopReason_ == 0) return beginRun();
  setState(runCount_ == mostRuns ? State::DONE : State::STOPPED);
  if (stopReason_ == 0) return;

  timesAtStop_ = proxy<DungeonProxy>().getTimes(dungeon());
  constexpr int beforeReasons = 7060;  // 7061 to 7064: 体力 / 士兵 / 银两 / 次数不足，扫荡已停止
  const int reason = stopReason_ == BAG_FULL ? 7076 : beforeReasons + stopReason_;  // 背包已满，扫荡已停止
  GameUi::current().showMessageBox({.content = TextWords::get(reason)});
}

// ---- what the player does

void UITeamSleepPanel::onControl() {
  switch (state_) {
    case State::RUNNING:
      return setState(State::PAUSED);
    case State::PAUSED:
      if (reveal_.isRunning()) return say(7077);  // 请等待本次扫荡完成
      return goOn();
    case State::DONE:
      return say(750);  // 本轮扫荡已完成
    case State::STOPPED:
      // There is more energy or there are more challenges by now: a new day has begun, or the player has bought some.
      if ((stopReason_ == NO_ENERGY || stopReason_ == NO_TIMES) &&
          proxy<DungeonProxy>().getTimes(dungeon()) > timesAtStop_)
        return goOn();
      if (stopReason_ == NO_ENERGY) return UICommand::askToBuy(CommandKind::ENERGY);
      if (stopReason_ == NO_TIMES) return askForTimes();
      if (stopReason_ == BAG_FULL) return goOn();
      return say(stopReason_ == NO_SOLDIERS ? 7062 : 7063);  // 士兵不足，扫荡已停止 / 银两不足，扫荡已停止
  }
}

void UITeamSleepPanel::goOn() {
  if (runCount_ == mostRuns) return setState(State::DONE);
  stopReason_ = 0;
  setState(State::RUNNING);
  beginRun();
}

void UITeamSleepPanel::onEnergyBought() {
  if (state_ == State::STOPPED && stopReason_ == NO_ENERGY) goOn();
}

void UITeamSleepPanel::onTimes(const ChallengeTimesAnswer& answer) {
  const bool wantsTimes = wantsTimes_;
  wantsTimes_ = false;
  if (!answer.isGranted() || state_ != State::STOPPED || stopReason_ != NO_TIMES) return;
  if (answer.type != ChallengeTimes::ASK) return goOn();
  if (wantsTimes) UITeamDetailPanel::askToBuyTimes(*this, dungeon().id);
}

void UITeamSleepPanel::askForTimes() {
  if (proxy<DungeonProxy>().getTimesPrice(dungeon().id)) return UITeamDetailPanel::askToBuyTimes(*this, dungeon().id);
  wantsTimes_ = true;
  proxy<DungeonProxy>().askTimesPrice(dungeon().id);
}
