#include "modules/war/arena/arena_main_panel.h"

#include "component/widget/badge.h"
#include "component/widget/component_utils.h"
#include "component/widget/offer_button.h"
#include "component/widget/ui_tip.h"
#include "framework/string_utils.h"
#include "framework/time_utils.h"
#include "game/modules/war.h"
#include "game/proxy/army/team_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/say.h"
#include "game/text_words.h"
#include "game/words.h"
#include "modules/war/arena/arena_rew_panel.h"
#include "modules/war/arena/arena_squre_panel.h"

namespace {

int64_t pauseLeft() { return proxy<ArenaProxy>().getRemainTime(ArenaProxy::PAUSE); }
bool isOwn(const ArenaRivalInfo& rival) { return rival.name == proxy<RoleProxy>().getRoleName(); }

}  // namespace

ArenaMainPanel::ArenaMainPanel(const PanelPlace& place) : BasicPanel(place) {
  onTap(find("top/helpBtn"), &ArenaMainPanel::onHelp);
  onTap(find("down/hisBtn"), &ArenaMainPanel::onHistory);
  onTap(find("down/scoreBtn"), &ArenaMainPanel::onShop);
  onTap(find("down/rewBtn"), &ArenaMainPanel::onReward);
  listen(AppEvent::PROXY_ARENA_ALLINFOS, &ArenaMainPanel::refresh);
  listen(AppEvent::PROXY_ARENA_GETREWARD, &ArenaMainPanel::refresh);
  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &ArenaMainPanel::showScore);
}

// Until the answer comes, the last known rivals are shown.
void ArenaMainPanel::onShowHandler() {
  refresh();
  proxy<ArenaProxy>().askInfo();
}

void ArenaMainPanel::refresh() {
  const ArenaInfo* info = proxy<ArenaProxy>().getAllInfos();
  for (RivalRow& row : rivals_) row.root.setVisible(false);
  offerOn(find("top/addBtn"), this, &ArenaMainPanel::moreFightsOffer);
  showScore();
  update();
  if (!info) return;

  auto rivals = info->fightInfos;
  std::ranges::sort(rivals, {}, &ArenaRivalInfo::rank);
  for (size_t i = 0; i < std::min(rivals.size(), rivals_.size()); ++i) drawRival(rivals_[i], rivals[i]);

  setText("top/count", std::to_string(info->challengetimes));
  setText("down/hisBtn/hisTxt", std::to_string(info->wintimes));
  showRewardedRank(rewTxt_, *info);
  Badge{find("down/rewBtn/dotBg")}.show(info->lastReward == ArenaInfo::READY);
}

void ArenaMainPanel::showScore() {
  const int64_t score = proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_arenaGrade);
  setText("down/scoreBtn/scoreTxt", std::to_string(score));
}

void ArenaMainPanel::update() {
  int64_t secondsLeft = pauseLeft();
  coldTime_.setVisible(secondsLeft > 0);
  coldTime_.setText(TextWords::get(319, TimeUtils::getStandardFormatTimeString(secondsLeft)));  // 休整中 {}
}

void ArenaMainPanel::drawRival(RivalRow& row, const ArenaRivalInfo& rival) {
  row.root.setVisible(true);
  ComponentUtils::renderPlace(row.medal, row.rank, rival.rank);
  row.name.setText(rival.name);
  row.level.setText("Lv." + std::to_string(rival.level));
  row.fight.setText(StringUtils::formatNumberByK3(double(rival.capity)));
  row.attack.setVisible(!isOwn(rival));
  row.own.setVisible(isOwn(rival));
  offerOn(row.attack, this, &ArenaMainPanel::attackOffer, Seat{rival.rank, rival.name});
  onTap(row.root, &ArenaMainPanel::onRival, rival, {.lockMs = 0, .mute = true});
}

void ArenaMainPanel::onRival(const ArenaRivalInfo& rival) {
  if (!isOwn(rival) && !rival.playerId.isNoPlayer()) module<ArenaModule>().watchRival(rival.playerId);
}

// ---- challenges, and what more of them cost

std::optional<Offer> ArenaMainPanel::attackOffer(const Seat& seat) const {
  const ArenaInfo* info = proxy<ArenaProxy>().getAllInfos();
  auto hasSeat = [&seat](const ArenaRivalInfo& rival) { return rival.rank == seat.rank && rival.name == seat.name; };
  if (!info || std::ranges::none_of(info->fightInfos, hasSeat)) return {};

  if (!proxy<TeamProxy>().hasMen(SavedTeam::ARENA))  // checked first, as the next offers cost gold
    return Offer{.key = {"team"}, .onYes = handler(this, &ArenaMainPanel::openTeamTab)};
  if (info->challengetimes <= 0) return moreFightsOffer();
  const int64_t seconds = pauseLeft();
  if (seconds > 0) return endPauseOffer(seat, seconds);
  return Offer{.key = {seat.rank, seat.name},
               .onYes = handler([rank = seat.rank] { proxy<ArenaProxy>().challenge(rank); })};
}

std::optional<Offer> ArenaMainPanel::moreFightsOffer() const {
  const ArenaInfo* info = proxy<ArenaProxy>().getAllInfos();
  if (!info) return {};
  return Offer{.key = {info->challengetimes > 0},  // a new day brings new challenges; then the question closes
               .gold = info->money,
               // 是否花费…元宝购买一次挑战机会？
               .content = TextWords::get(19003) + std::to_string(info->money) + TextWords::get(19004),
               .onYes = handler([] { proxy<ArenaProxy>().buyChallenge(); })};
}

Offer ArenaMainPanel::endPauseOffer(const Seat& seat, int64_t seconds) const {
  int64_t price = TimeUtils::getTimeCost(seconds);
  // If the pause ends while the player reads this, attackOffer() offers the fight itself under the same `key`. The
  // question then closes with the text of `sayWhenFree`; the fight needs another tap.
  return Offer{.key = {seat.rank, seat.name},
               .gold = price,
               // 是否花费…元宝结束等待？
               .content = TextWords::get(19003) + std::to_string(price) + TextWords::get(19005),
               .onYes = handler([] { proxy<ArenaProxy>().endPause(); }),
               .sayWhenFree = Words::restOver};
}

// ---- the ways from here

// Called when the saved team has no soldiers left.
void ArenaMainPanel::openTeamTab() const {
  say(19009);  // 演武场的防守阵容已无士兵，请重新布阵
  module().getPanel<ArenaPanel>().selectTab(ArenaSqurePanel::NAME);
}

void ArenaMainPanel::onHelp() {
  constexpr int firstRule = 18113, lastRule = 18121;  // 演武场按排名与其他玩家的阵容交锋，胜者取而代之...
  UITip::showTexts(firstRule, lastRule, Words::notice);
}

void ArenaMainPanel::onHistory() { GameUi::current().openModule(Modules::ArenaMailModule); }

void ArenaMainPanel::onShop() {
  GameUi::current().openModule({.moduleName = Modules::ArenaShopModule, .srcModule = Modules::ArenaModule});
}

void ArenaMainPanel::onReward() { module().show<ArenaRewPanel>(); }
