#include "modules/world/map_military/map_military_central_target_panel.h"

#include "component/screen/basic_module.h"
#include "component/screen/effects.h"
#include "component/screen/texture_manager.h"
#include "component/widget/claim_button.h"
#include "component/widget/rich_label.h"
#include "component/widget/ui_icon.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "framework/nth.h"
#include "game/screen_ways.h"
#include "platform/core/log.h"
#include "platform/scene/action.h"

namespace {

constexpr int kRewards = 4;  // places for them in the layout

Row configOf(int task) { return ConfigDataManager::find(ConfigData::CentralPlainsMissionConfig, task); }

}  // namespace

MapMilitaryCentralTargetPanel::MapMilitaryCentralTargetPanel(BasicPanel& host, Node& place)
    : BasicComponent(place), host_(host) {
  onTap(find("getRewardBtn"), &MapMilitaryCentralTargetPanel::onTakeChapter);
}

// Shows the current chapter at once. Only a player who is watching when the next chapter comes sees the show.
void MapMilitaryCentralTargetPanel::open() {
  if (isShowRunning_) return;
  shownChapter_ = 0;
  updateUI();
}

void MapMilitaryCentralTargetPanel::updateUI() {
  const PlainsChapterInfo& chapter = proxy<MapMilitaryProxy>().getPlainsChapterInfo();
  if (chapter.id == 0 || isShowRunning_) return;
  const int shownBefore = shownChapter_;
  shownChapter_ = chapter.id;

  showAward();
  if (shownBefore != 0 && shownBefore != chapter.id) return burn();

  showChapter();
  showTasks();
}

void MapMilitaryCentralTargetPanel::showChapter() {
  const PlainsChapterInfo& chapter = proxy<MapMilitaryProxy>().getPlainsChapterInfo();
  TextureManager::updateImageView(title_, fmt::format("images/mapMilitary/target_{}.png", chapter.id));
  find("getRewardBtn")->setVisible(chapter.state == PlainsChapterInfo::READY);
  find("takenTxt")->setVisible(chapter.state == PlainsChapterInfo::TAKEN);
}

void MapMilitaryCentralTargetPanel::showAward() {
  const PlainsChapterInfo& chapter = proxy<MapMilitaryProxy>().getPlainsChapterInfo();
  Row row = ConfigDataManager::find(ConfigData::CentralPlainsChapterConfig, chapter.id);
  if (!row) logger::error("配置表中没有该章节：{}", chapter.id);

  const auto& award = row.cells<RewardItem>("award");
  for (int i = 0; i < kRewards; ++i) {
    Node& place = find("reward" + std::to_string(i + 1));
    place.setVisible(i < int(award.size()));
    if (place.isVisible()) UIIcon::on(place).updateData(award[size_t(i)]);
  }
}

void MapMilitaryCentralTargetPanel::showTasks() {
  auto tasks = proxy<MapMilitaryProxy>().getPlainsChapterInfo().taskInfo;
  std::ranges::sort(tasks, {}, [](const Task& task) { return configOf(task.id).num("sort"); });
  fillRows(targetList_, std::move(tasks), &MapMilitaryCentralTargetPanel::drawTask);
}

void MapMilitaryCentralTargetPanel::drawTask(TaskRow& row, const Task& task) {
  constexpr int notCounted[] = {68, 72};  // types of goals that are reached all at once
  Row goal = configOf(task.id);
  bool isRunning = task.state == PlainsChapterInfo::RUNNING;
  bool isCounted = std::ranges::find(notCounted, goal.num("type")) == std::end(notCounted);
  int needed = isCounted ? goal.num("finishcond2") : 1;
  int done = needed;
  if (isRunning) done = isCounted ? task.num : 0;

  const RichLine progress = {{fmt::format("{}（", goal.text("info"))},
                             {std::to_string(done), isRunning ? ColorUtils::wordRedColor : ColorUtils::wordGreenColor},
                             {fmt::format("/{}）", needed)}};
  RichLabel::on(row.goal).setString({progress});

  row.go.setVisible(isRunning);
  row.take.setVisible(!isRunning);
  showClaim(row.take, task.state == PlainsChapterInfo::TAKEN ? Claim::TAKEN : Claim::READY);
  onGuardedTap(row.go, &MapMilitaryCentralTargetPanel::onGo, task.id);
  onTap(row.take, &MapMilitaryCentralTargetPanel::onTakeTask, task.id);
}

void MapMilitaryCentralTargetPanel::onGo(int task) {
  if (ScreenWays::toTask(configOf(task))) host_.module().hideSelf();
}

// ---- the next chapter

void MapMilitaryCentralTargetPanel::burn() {
  isShowRunning_ = true;
  find("getRewardBtn")->setVisible(false);
  Effects::playInMiddle("rgb-zymb-huoshao", stage_,
                        {.once = true, .onCue = handler(this, &MapMilitaryCentralTargetPanel::unroll)});
}

void MapMilitaryCentralTargetPanel::unroll() {
  title_.setVisible(false);
  find("stage/scroll")->setVisible(false);
  Effects::playInMiddle("rgb-zymb-zhankai", stage_,
                        {.once = true, .onCue = handler(this, &MapMilitaryCentralTargetPanel::showTitle)});
}

void MapMilitaryCentralTargetPanel::showTitle() {
  constexpr const char* shows[] = {"rgb-zymb-dyz", "rgb-zymb-dez", "rgb-zymb-dsz"};
  find("stage/scroll")->setVisible(true);
  Effects::playInMiddle(nth(shows, shownChapter_), stage_,
                        {.once = true,
                         .onComplete = handler(this, &MapMilitaryCentralTargetPanel::endShow),
                         .onCue = handler(this, &MapMilitaryCentralTargetPanel::flipTasks)});
}

void MapMilitaryCentralTargetPanel::flipTasks() {
  constexpr float rowPause = 0.1f, halfFlip = 0.1f;
  showTasks();
  for (int i = 0; i < targetList_.count(); ++i) {
    Node* row = targetList_.item(i);
    if (!row) continue;
    const float start = rowPause * float(i + 1);
    row->run(act::sequence(act::delay(start), act::scaleTo(halfFlip, 1, 0), act::scaleTo(halfFlip, 1)));
    Effects::playInMiddle("rgb-zymb-fanzhuan", *row, {.once = true});
  }
}

void MapMilitaryCentralTargetPanel::endShow() {
  isShowRunning_ = false;
  title_.setVisible(true);
  shownChapter_ = 0;  // a chapter that has come meanwhile is shown without another show
  updateUI();
}
