#include "modules/war/arena/arena_module.h"

#include "component/widget/component_utils.h"
#include "component/widget/social/ui_watch_player_info.h"
#include "framework/color_utils.h"
#include "framework/timer_manager.h"
#include "game/proxy/army/stronger_team.h"
#include "game/proxy/army/team_proxy.h"
#include "game/proxy/war/battle_proxy.h"
#include "game/say.h"
#include "game/text_words.h"
#include "modules/war/arena/arena_main_panel.h"
#include "modules/war/arena/arena_rew_panel.h"
#include "modules/war/arena/arena_squre_panel.h"

namespace {
bool hasTeam() { return proxy<ArenaProxy>().onGetIsSquire(); }
}  // namespace

void showRewardedRank(Text& text, const ArenaInfo& info) {
  text.setText(ComponentUtils::placeText(info.lasttimes));
  text.setColor(info.isRanked() ? ColorUtils::wordColorDark03 : ColorUtils::wordColorDark04);
}

ArenaModule::ArenaModule() {
  showActionType = ModuleShowType::LEFT;
  addPanels<ArenaPanel, ArenaRewPanel>();
  listen(AppEvent::PROXY_ARENA_ALLINFOS, &ArenaModule::onInfo);
  listen(AppEvent::PROXY_ARENA_REFRESHTIME, &ArenaModule::scheduleRefresh);
  listen(AppEvent::PROXY_BATTLE_END, &ArenaModule::refresh);  // the fight has cost a challenge, and may have won a rank
}

void ArenaModule::onOpenModule(const ExtraMsg&) {
  waitsForTeam_ = !hasTeam();
  getPanel<ArenaPanel>().chooseUsualTab();
}

void ArenaModule::onHideModule() { TimerManager::remove(handler(this, &ArenaModule::refresh)); }

// The server sends the arena's state only to players who have a team.
void ArenaModule::onInfo() {
  if (!waitsForTeam_) return;
  waitsForTeam_ = false;
  getPanel<ArenaPanel>().selectTab(ArenaMainPanel::NAME);
}

void ArenaModule::scheduleRefresh() {
  constexpr int64_t leastPause = 10;       // s
  constexpr int64_t mostPause = 3 * 3600;  // if new rivals come later than this, no timer is set
  int64_t secondsLeft = proxy<ArenaProxy>().getRemainTime(ArenaProxy::NEW_RIVALS);
  if (secondsLeft > mostPause) return;
  const int64_t pause = std::max(secondsLeft, leastPause);
  TimerManager::addOnce(1000 * double(pause), handler(this, &ArenaModule::refresh));
}

void ArenaModule::watchRival(Id playerId) {
  if (const PlayerBriefInfo* known = proxy<ArenaProxy>().findRival(playerId)) {
    show<UIWatchPlayerInfo>(*known);
  } else {
    getPanel<UIWatchPlayerInfo>().ask(playerId);
  }
}

ArenaPanel::ArenaPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("yanwuchang");
  tabs_.add<ArenaMainPanel>(TextWords::get(1806));   // 挑战
  tabs_.add<ArenaSqurePanel>(TextWords::get(1807));  // 防守阵容
  tabs_.condition = handler(this, &ArenaPanel::onTab);
  listen(AppEvent::PROXY_DEFTEAM_UPDATE, &ArenaPanel::markStrongerTeam);
}

// The saved team stays as it is while the player's soldiers and heroes grow. When a stronger one is possible, the
// team's tab is marked.
void ArenaPanel::markStrongerTeam() {
  Team saved(proxy<TeamProxy>().getTeam(SavedTeam::ARENA));
  tabs_.strip().setLevelUp(tabs_.indexOf(ArenaSqurePanel::NAME), fightOfStrongerTeam(saved).has_value());
}

void ArenaPanel::chooseUsualTab() {
  if (hasTeam()) {
    tabs_.setDefault<ArenaMainPanel>();
  } else {
    tabs_.setDefault<ArenaSqurePanel>();
  }
}

bool ArenaPanel::onTab(std::string_view panel) {
  bool isTeam = panel == ArenaSqurePanel::NAME;
  if (!isTeam && !hasTeam()) {
    say(19001);  // 请先保存防守阵容
    return false;
  }
  frame().setBgType(isTeam ? ModulePanelBgType::TEAM : ModulePanelBgType::NONE);
  return true;
}
