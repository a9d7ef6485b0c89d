#include "modules/war/expedition/limit_exp_popups.h"

#include "component/screen/node_utils.h"
#include "component/widget/component_utils.h"
#include "framework/config_data_manager.h"
#include "framework/string_utils.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/war/battle_proxy.h"
#include "game/reward_manager.h"
#include "game/text_words.h"
#include "game/words.h"

// ---- ranks

LimitExpRankPanel::LimitExpRankPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(1900));  // 远征排行
}

void LimitExpRankPanel::setSubject(const LimitExpInfo& info) {
  constexpr int lastPlace = 100;
  int ownPlace = info.myIndexInfo.index;
  const bool isRanked = ownPlace >= 1 && ownPlace <= lastPlace;
  setText("own/myIndex", ComponentUtils::placeText(isRanked ? ownPlace : 0));
  setText("own/myGrade", std::to_string(info.myIndexInfo.grade));
  fillRows(list_, info.allIndexInfo, &LimitExpRankPanel::drawRank);
}

void LimitExpRankPanel::drawRank(Line& line, const LimitExpInfo::Rank& rank) {
  ComponentUtils::renderPlace(line.medal, line.index, rank.index);
  line.root.find("own")->setVisible(rank.name == proxy<RoleProxy>().getRoleName());
  line.name.setText(rank.name);
  ComponentUtils::colorByPlace(line.name, rank.index);
  line.fight.setText(StringUtils::formatNumberByK3(double(rank.fight)));
  line.grade.setText(std::to_string(rank.grade));
}

// ---- replays

LimitExpReplayPanel::LimitExpReplayPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(4100));  // 通关回放
}

void LimitExpReplayPanel::setSubject(const LimitExpInfo& info) {
  constexpr size_t latestPasses = 3;
  showPass(find("first"), info.firstPass);
  for (size_t i = 0; i < latestPasses; ++i) {
    const auto pass = i < info.nearPass.size() ? info.nearPass[i] : LimitExpInfo::Pass{};
    showPass(find("near" + std::to_string(i + 1)), pass);
  }
}

void LimitExpReplayPanel::showPass(Node& row, const LimitExpInfo::Pass& pass) {
  bool hasPassed = pass.lv > 0;  // otherwise nobody has passed the stage yet
  Text& name = row.find("nameLv");
  Text& level = row.find("labLv");
  name.setText(hasPassed ? pass.name : TextWords::get(4103));  // 虚位以待
  level.setText(hasPassed ? "Lv." + std::to_string(pass.lv) : "");
  NodeUtils::alignNodeL2R({&name, &level}, 12);
  row.find<Text>("time").setText(hasPassed ? pass.time : TextWords::get(4104));  // 暂无

  Node& button = row.find("repeatBtn");
  NodeUtils::setEnable(button, hasPassed);
  onTap(button, &LimitExpReplayPanel::onReplay, pass.battleId);
}

void LimitExpReplayPanel::onReplay(int battleId) { proxy<BattleProxy>().watchStored(battleId); }

// ---- what there is to win

LimitExpRewardPanel::LimitExpRewardPanel(const PanelPlace& place) : BasicPanel(place, "UIRankReward") {
  setTitle(TextWords::get(Words::allRewards));
}

void LimitExpRewardPanel::onShowHandler() {
  fillRows(find("list"), ConfigDataManager::filter(ConfigData::XiyuSpConfig, {}), &LimitExpRewardPanel::drawLayer);
}

void LimitExpRewardPanel::drawLayer(Line& line, const Row& layer) {
  line.title.setText(TextWords::get(4000, layer.num("layer")));  // 第{}关
  // Of a reward with several things only the first one is shown.
  ComponentUtils::renderRewards(line.root, RewardManager::getFirstOfEach(layer.cells<int>("reward")));
}

// ---- what a sweep has brought

LimitExpSweepRewardPanel::LimitExpSweepRewardPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(4101));  // 扫荡收获
}

void LimitExpSweepRewardPanel::setSubject(const std::vector<RewardItem>& rewards) {
  ComponentUtils::renderAllGoods(find("listView"), rewards);
}
