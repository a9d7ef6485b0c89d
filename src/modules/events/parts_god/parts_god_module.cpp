#include "modules/events/parts_god/parts_god_module.h"

#include "framework/config_data_manager.h"
#include "game/game_ui.h"
#include "game/text_words.h"
#include "modules/events/parts_god/parts_god_create_main_panel.h"

PartsGodModule::PartsGodModule() : ActivityModule(ActivityDefine::LIMIT_ACTION_ORDNANCEFORGING_ID) {
  panels<PartsGodCreatePanel, PartsGodCreateMainPanel, PartsGodRankPanel>();
  listen(AppEvent::PROXY_ACTIVITY_PARTSGOD_GETREWARD, &PartsGodCreateMainPanel::onForged);
  listen(AppEvent::PROXY_ACTIVITY_PARTSGOD_SETFREE, &PartsGodCreateMainPanel::showButtons);
  listen(AppEvent::PROXY_UPDATE_ACTIVITY_RANK, &PartsGodRankPanel::onRanking);
}

// ---- the frame

PartsGodCreatePanel::PartsGodCreatePanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("partsGod");
  tabs.add<PartsGodCreateMainPanel>(TextWords::get(18019));
  tabs.add<PartsGodRankPanel>(TextWords::get(18017));
  tabs.condition = handler(this, &PartsGodCreatePanel::onTab);
}

void PartsGodCreatePanel::onShowHandler() {
  const LimitActivityInfo* activity = module<PartsGodModule>().activity();
  tabs.strip().setVisible(1, activity && activity->rankId != 0);
}
bool PartsGodCreatePanel::onTab(std::string_view panel) {
  // What comes out of the fire is shown there alone.
  bool isForging =
      proxy<ForgingProxy>().isAsking() || module().call(&PartsGodCreateMainPanel::isForging).value_or(false);
  if (panel != PartsGodRankPanel::NAME || !isForging) return true;
  GameUi::current().showSysMessage(TextWords::get(280010));
  return false;
}

// ---- the ranking

void PartsGodRankPanel::onShowHandler() {
  const LimitActivityInfo* activity = module<PartsGodModule>().activity();
  if (!activity) return;
  Row rules = ConfigDataManager::find(ConfigData::CurrentRankingConfig, activity->rankId);
  const ActivityRanking& heard = proxy<ActivityProxy>().getRankInfoById(activity->activityId);
  rank.updateData({.activityRankInfos = heard.activityRankInfos,
                   .myRankInfo = heard.myRankInfo,
                   .num = proxy<ForgingProxy>().getScore(activity->activityId),
                   .tipText = TextWords::get(280003, rules.num("ntegralcondition"), rules.num("levelcondition"),
                                             rules.num("number")),
                   .rankID = rules.num("rankingreward")});
}
void PartsGodRankPanel::onRanking(int activityId) {
  if (activityId == module<PartsGodModule>().activityId()) onShowHandler();
}
