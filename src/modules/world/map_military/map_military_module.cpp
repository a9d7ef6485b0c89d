#include "modules/world/map_military/map_military_module.h"

#include "game/proxy/player/red_point_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/text_words.h"

MapMilitaryModule::MapMilitaryModule() {
  isFullScreen = false;
  addPanels<MapMilitaryPanel>();
}

MapMilitaryPanel::MapMilitaryPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(540101));  // 军务
  frame().setHtmlStr("html/help_military.html");

  tabs_.add(find("targetPage"), TextWords::get(540100));  // 中原目标
  tabs_.add(find("taskPage"), TextWords::get(540000));    // 今日战功
  for (int i = 0; i < tabs_.strip().count(); ++i) exposeToGuide("tabBtn" + std::to_string(i + 1), tabs_.strip().tab(i));
  tabs_.condition = handler(this, &MapMilitaryPanel::mayOpenTabOrSay);
  tabs_.strip().onSelected = handler(this, &MapMilitaryPanel::onTabChanged);

  listen(AppEvent::PROXY_MAP_MILITARY_PLAINSCHAPTER_UPDATE, &MapMilitaryPanel::plainschapterUpdate);
  listen(AppEvent::PROXY_MAP_MILITARY_UPDATE, &MapMilitaryPanel::updateMilitary);
  listen(AppEvent::PROXY_MAP_MILITARY_PLAY_ANIM, &MapMilitaryPanel::onMapMilitaryPlayAnima);
  listen(AppEvent::PROXY_REDPOINT_UPDATE, &MapMilitaryPanel::updateRedPoint);
  // A new login may have brought other numbers.
  listen(AppEvent::PROXY_GET_ROLE_INFO, &MapMilitaryPanel::plainschapterUpdate);
  listen(AppEvent::PROXY_GET_ROLE_INFO, &MapMilitaryPanel::updateMilitary);
}

void MapMilitaryPanel::onShowHandler() {
  if (isOnExploits()) {
    exploits_.updateUI();
  } else {
    targets_.open();
  }
  updateRedPoint();
}

void MapMilitaryPanel::onHideHandler() {
  exploits_.stopBar();
  tabs_.strip().select(PLAINS);
}

bool MapMilitaryPanel::mayOpenTabOrSay(int tab) {
  return tab == PLAINS || proxy<RoleProxy>().isOpenOrSay(FunctionId::EXPLOITS);
}

void MapMilitaryPanel::onTabChanged() {
  if (isOnExploits()) return exploits_.updateUI();
  exploits_.stopBar();
  targets_.open();
}

void MapMilitaryPanel::updateRedPoint() {
  const auto& military = proxy<MapMilitaryProxy>();
  tabs_.strip().setItemCount(PLAINS, military.getPlainsChapterRewardNum());
  tabs_.strip().setItemCount(EXPLOITS, military.getRewardNum());
}

void MapMilitaryPanel::plainschapterUpdate() {
  if (!isOnExploits()) targets_.updateUI();
}

void MapMilitaryPanel::updateMilitary() {
  if (isOnExploits()) exploits_.updateUI();
}

WinningsShown MapMilitaryPanel::onMapMilitaryPlayAnima(const ExploitRewards& answer) {
  if (!isOnExploits()) return WinningsShown::NO;
  exploits_.playGetAwardAnima(answer);
  return WinningsShown::YES;
}
