#include "modules/legion/task/legion_task_module.h"

#include "component/screen/node_utils.h"
#include "component/screen/texture_manager.h"
#include "component/widget/component_utils.h"
#include "component/widget/player/ui_get_prop.h"
#include "component/widget/ui_icon.h"
#include "component/widget/ui_tip.h"
#include "framework/config_data_manager.h"
#include "framework/string_utils.h"
#include "game/modules/legion.h"
#include "game/proxy/legion/legion_proxy.h"
#include "game/screen_ways.h"
#include "game/text_words.h"
#include "game/words.h"
#include "platform/scene/layout.h"

namespace {

Row rowOf(const LegionTaskEntry& task) { return ConfigDataManager::find(ConfigData::LegionTaskConfig, task.id); }

}  // namespace

LegionTaskPanel::LegionTaskPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("legionTask");
  tabs_.add(find("taskPage"), TextWords::get(560200));  // 同盟任务
  tabs_.add(find("rankPage"), TextWords::get(560201));  // 功绩榜
  onTap(find("board/tipBtn"), &LegionTaskPanel::onHelp);
  listen(AppEvent::PROXY_LEGION_TASKINFO_UPDATE, &LegionTaskPanel::refresh);
  makeMilestones();
}

void LegionTaskPanel::makeMilestones() {
  Node& bar = find("board/bar");
  for (Row row : ConfigDataManager::table(ConfigData::LegionTaskPerformanceConfig))
    scale_.needs.push_back(row.num("performanceRequire"));

  for (size_t i = 0; i < scale_.needs.size(); ++i) {
    const float partOfBar = float(i + 1) / float(scale_.needs.size());
    Node& root = bar.addChild(Layout::make("legionMilestone"));
    root.setName("box" + std::to_string(i + 1));
    root.setPosition(bar.width() * partOfBar, bar.height() / 2);

    Milestone& milestone = root.getOrAttach<Milestone>();
    milestone.need.setText(std::to_string(int(scale_.needs[i])));
    onTap(milestone.chest, &LegionTaskPanel::onChest, int(i));
    milestones_.push_back(&milestone);
  }
}

void LegionTaskPanel::onShowHandler() {
  proxy<LegionTaskProxy>().askTasksIfOld();
  refresh();
}

// Asks again from time to time, since the other members win points while the player looks.
void LegionTaskPanel::update() {
  ++secondsSinceAnswer_;
  if (secondsSinceAnswer_ < LegionTaskProxy::refreshTime) return;

  secondsSinceAnswer_ = 0;
  proxy<LegionTaskProxy>().askTasks();
}

void LegionTaskPanel::refresh() {
  secondsSinceAnswer_ = 0;
  const auto& knownInfo = proxy<LegionTaskProxy>().getLegionTaskInfo();
  const LegionTaskInfo info = knownInfo.value_or(LegionTaskInfo());

  setText("board/dayTxt", knownInfo ? std::to_string(info.dayNum) : "");
  setText("board/weekTxt", knownInfo ? std::to_string(info.weekNum) : "");
  setText("board/myTxt", knownInfo ? std::to_string(info.myNum) : "");
  setText("board/rankTxt", info.rank > 0 ? TextWords::get(Words::rank, info.rank) : "");
  showBar(info.dayNum);

  auto tasks = info.taskList;
  std::erase_if(tasks, [](const LegionTaskEntry& task) { return !rowOf(task); });
  std::ranges::stable_sort(tasks, {}, [](const LegionTaskEntry& task) { return rowOf(task).num("sort"); });
  // Until the server has answered, the lists show that they wait.
  fillRows(find("taskPage/list"), knownInfo ? std::optional(tasks) : std::nullopt, &LegionTaskPanel::drawTask);
  fillRows(find("rankPage/list"), knownInfo ? std::optional(info.rankInfo) : std::nullopt, &LegionTaskPanel::drawPlace);
}

// Of the chests that the members have reached, only the last one is still shown. Those to come are grey.
void LegionTaskPanel::showBar(int performance) {
  ProgressBar& bar = find("board/bar/bar");
  bar.setPercent(float(scale_.percentOf(performance)));

  const auto firstUnreached = std::ranges::upper_bound(scale_.needs, double(performance));
  const size_t reachedCount = size_t(firstUnreached - scale_.needs.begin());
  for (size_t i = 0; i < milestones_.size(); ++i) {
    Milestone& milestone = *milestones_[i];
    const bool isReached = i < reachedCount;
    TextureManager::updateImageView(milestone.node, isReached ? "images/mapMilitary/SpProgressNodeFull.png"
                                                              : "images/mapMilitary/SpProgressNodeEmpty.png");
    milestone.chest.setVisible(i + 1 >= reachedCount);
    NodeUtils::setGray(milestone.chest, !isReached);
  }
}

void LegionTaskPanel::drawTask(Task& row, const LegionTaskEntry& task) {
  Row config = rowOf(task);
  UIIcon::on(row.icon).updateData({GamePowerConfig::Other, config.num("Icon"), 0}, {.isTouchable = false});
  row.name.setText(config.text("describe"));
  row.num.setText(TextWords::get(560207, task.num, config.num("finishcond2")));  // 进度 {}/{}
  row.times.setText(TextWords::get(560208, task.finish, config.num("limit")));   // 完成 {}/{}
  row.go.setVisible(!config.text("jumpmodule").empty());
  onGuardedTap(row.go, &LegionTaskPanel::onGo, task.id);
}

void LegionTaskPanel::drawPlace(Place& row, const LegionTaskRankEntry& place) {
  ComponentUtils::renderPlace(row.medal, row.rank, place.rank);
  row.name.setText(place.name);
  row.level.setText(std::to_string(place.level));
  row.power.setText(StringUtils::formatNumberByK(double(place.capacity)));
  row.value.setText(std::to_string(place.performance));
}

// Shows what a member of the player's job gets for a chest. The table has nothing for custom jobs, so to them it shows
// nothing.
void LegionTaskPanel::onChest(int milestoneIndex) {
  const auto milestones = ConfigDataManager::filter(ConfigData::LegionTaskPerformanceConfig, {});
  const int rewardId = milestones[size_t(milestoneIndex)].num("rewardID");
  Row salary = ConfigDataManager::find(ConfigData::LegionTaskSalaryConfig,
                                       {{"rewardID", rewardId}, {"positionID", proxy<LegionProxy>().getMineJob()}});
  if (!salary) return;

  std::vector<RewardItem> rewards{salary.cell<RewardItem>("salary")};
  for (const RewardItem& more : salary.cells<RewardItem>("reward")) rewards.push_back(more);
  std::erase_if(rewards, [](const RewardItem& item) { return item.power == 0; });
  if (!rewards.empty())
    UIShowReward::show(rewards, {.caption = TextWords::get(Words::ok), .title = TextWords::get(560203)});  // 功绩奖励
}

void LegionTaskPanel::onGo(int taskId) {
  Row row = ConfigDataManager::find(ConfigData::LegionTaskConfig, taskId);
  // Only the academy opens on top of this screen: the player is back here when he closes it.
  const bool staysOpen = row.text("jumpmodule") == Modules::LegionScienceTechModule.name;
  const bool hasOpened = ScreenWays::toTask(row);
  if (hasOpened && !staysOpen) module().hideSelf();
}

void LegionTaskPanel::onHelp() {
  constexpr int firstRule = 560210, lastRule = 560214;  // 盟友完成任务，会为同盟积累今日功绩。 …
  UITip::showTexts(firstRule, lastRule, Words::notice);
}
