#include "modules/war/arena/arena_module.h"

#include "component/widget/social/ui_watch_player_info.h"
#include "framework/color_utils.h"
#include "framework/timer_manager.h"
#include "game/proxy/army/stronger_team.h"
#include "game/proxy/army/team_proxy.h"
#include "game/proxy/war/battle_proxy.h"
#include "game/say.h"
#include "game/text_words.h"
#include "game/words.h"
#include "modules/war/arena/arena_main_panel.h"
#include "modules/war/arena/arena_rew_panel.h"
#include "modules/war/arena/arena_squre_panel.h"

namespace {
bool hasTeam() { return proxy<ArenaProxy>().onGetIsSquire(); }
}  // namespace

void writeRank(Text& place, const ArenaInfo& info) {
  place.setText(info.isRanked() ? std::to_string(info.lasttimes) : TextWords::get(Words::notRanked));
  place.setColor(info.isRanked() ? ColorUtils::wordColorDark03 : ColorUtils::wordColorDark04);
}

ArenaModule::ArenaModule() {
  showActionType = ModuleShowType::LEFT;
  addPanels<ArenaPanel, ArenaMainPanel, ArenaSqurePanel, ArenaRewPanel>();
  listen(AppEvent::PROXY_ARENA_ALLINFOS, &ArenaModule::onInfo);
  listen(AppEvent::PROXY_ARENA_REFRESHTIME, &ArenaModule::onRefreshTime);
  listen(AppEvent::PROXY_BATTLE_END, &ArenaModule::refresh);  // the fight has cost a challenge, and may have won a rank
}

void ArenaModule::onOpenModule(const ExtraMsg&) {
  isLocked_ = !hasTeam();
  getPanel<ArenaPanel>().chooseUsualTab();
}

void ArenaModule::onHideModule() { TimerManager::remove(handler(this, &ArenaModule::refresh)); }

// The server tells of the arena only once the player has a team.
void ArenaModule::onInfo() {
  if (std::exchange(isLocked_, false)) getPanel<ArenaPanel>().selectTab(ArenaMainPanel::NAME);
}

void ArenaModule::onRefreshTime() {
  constexpr int64_t leastPause = 10;       // s
  constexpr int64_t mostPause = 3 * 3600;  // if new rivals come later than this, no timer is set
  int64_t left = proxy<ArenaProxy>().getRemainTime(ArenaProxy::NEW_RIVALS);
  if (left <= mostPause)
    TimerManager::addOnce(1000 * double(std::max(left, leastPause)), handler(this, &ArenaModule::refresh));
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
  listen(AppEvent::PROXY_DEFTEAM_UPDATE, &ArenaPanel::showStronger);
}

// The tab says if a stronger team is possible: the saved one stays as it is while soldiers and heroes grow.
void ArenaPanel::showStronger() {
  Team saved(proxy<TeamProxy>().getTeam(SavedTeam::ARENA));
  tabs_.strip().setLevelUp(tabs_.indexOf(ArenaSqurePanel::NAME), strongerThan(saved).has_value());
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
