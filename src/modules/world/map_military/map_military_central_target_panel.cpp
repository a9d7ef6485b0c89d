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

Row goalOf(int task) { return ConfigDataManager::find(ConfigData::CentralPlainsMissionConfig, task); }

}  // namespace

MapMilitaryCentralTargetPanel::MapMilitaryCentralTargetPanel(BasicPanel& host, Node& place)
    : BasicComponent(place), host_(host) {
  onHarmlessTap(find("getRewardBtn"), &MapMilitaryCentralTargetPanel::onTakeChapter);
}

// Opens with the current chapter, without a show: that is for a player who is watching when the next chapter comes.
void MapMilitaryCentralTargetPanel::open() {
  if (isShowRunning_) return;
  chapter_ = 0;
  updateUI();
}

void MapMilitaryCentralTargetPanel::updateUI() {
  const PlainsChapterInfo& chapter = proxy<MapMilitaryProxy>().getPlainsChapterInfo();
  if (chapter.id == 0 || isShowRunning_) return;
  int before = std::exchange(chapter_, chapter.id);

  showAward();
  if (before != 0 && before != chapter.id) return burn();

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
  if (!row) logger::error("CentralPlainsChapterConfig: no chapter {}", chapter.id);

  const auto& award = row.cells<RewardItem>("award");
  for (int i = 0; i < kRewards; ++i) {
    Node& place = find("reward" + std::to_string(i + 1));
    place.setVisible(i < int(award.size()));
    if (place.isVisible()) UIIcon::on(place).updateData(award[size_t(i)]);
  }
}

void MapMilitaryCentralTargetPanel::showTasks() {
  auto tasks = proxy<MapMilitaryProxy>().getPlainsChapterInfo().taskInfo;
  std::ranges::sort(tasks, {}, [](const Task& task) { return goalOf(task.id).num("sort"); });
  fillRows(targetList_, std::move(tasks), &MapMilitaryCentralTargetPanel::drawTask);
}

void MapMilitaryCentralTargetPanel::drawTask(TaskRow& row, const Task& task) {
  constexpr int yesOrNo[] = {68, 72};  // types of goals that are reached at one stroke
  Row goal = goalOf(task.id);
  bool isRunning = task.state == PlainsChapterInfo::RUNNING;
  bool isCounted = std::ranges::find(yesOrNo, goal.num("type")) == std::end(yesOrNo);
  int need = isCounted ? goal.num("finishcond2") : 1;
  int done = isRunning ? (isCounted ? task.num : 0) : need;

  RichLabel::on(row.goal).setString(
      {{{fmt::format("{}（", goal.text("info"))},
        {std::to_string(done), isRunning ? ColorUtils::wordRedColor : ColorUtils::wordGreenColor},
        {fmt::format("/{}）", need)}}});

  row.go.setVisible(isRunning);
  row.take.setVisible(!isRunning);
  showClaim(row.take, task.state == PlainsChapterInfo::TAKEN ? Claim::TAKEN : Claim::READY);
  onTap(row.go, &MapMilitaryCentralTargetPanel::onGo, task.id);
  onHarmlessTap(row.take, &MapMilitaryCentralTargetPanel::onTakeTask, task.id);
}

void MapMilitaryCentralTargetPanel::onGo(int task) {
  if (ScreenWays::toTask(goalOf(task))) host_.module().hideSelf();
}

// ---- the next chapter

void MapMilitaryCentralTargetPanel::burn() {
  isShowRunning_ = true;
  find("getRewardBtn")->setVisible(false);
  Effects::play("rgb-zymb-huoshao", stage_,
                {.once = true, .onCue = handler(this, &MapMilitaryCentralTargetPanel::unroll)})
      .setPosition(stage_.width() / 2, stage_.height() / 2);
}

void MapMilitaryCentralTargetPanel::unroll() {
  title_.setVisible(false);
  find("stage/scroll")->setVisible(false);
  Effects::play("rgb-zymb-zhankai", stage_,
                {.once = true, .onCue = handler(this, &MapMilitaryCentralTargetPanel::showTitle)})
      .setPosition(stage_.width() / 2, stage_.height() / 2);
}

void MapMilitaryCentralTargetPanel::showTitle() {
  constexpr const char* shows[] = {"rgb-zymb-dyz", "rgb-zymb-dez", "rgb-zymb-dsz"};
  find("stage/scroll")->setVisible(true);
  Effects::play(nth(shows, chapter_), stage_,
                {.once = true,
                 .onComplete = handler(this, &MapMilitaryCentralTargetPanel::endShow),
                 .onCue = handler(this, &MapMilitaryCentralTargetPanel::flipTasks)})
      .setPosition(stage_.width() / 2, stage_.height() / 2);
}

void MapMilitaryCentralTargetPanel::flipTasks() {
  constexpr float rowPause = 0.1f, halfFlip = 0.1f;
  showTasks();
  for (int i = 0; i < targetList_.count(); ++i) {
    Node* row = targetList_.item(i);
    if (!row) continue;
    row->run(
        act::sequence(act::delay(rowPause * float(i + 1)), act::scaleTo(halfFlip, 1, 0), act::scaleTo(halfFlip, 1)));
    Effect& light = Effects::play("rgb-zymb-fanzhuan", *row, {.once = true});
    light.setPosition(row->width() / 2, row->height() / 2);
  }
}

void MapMilitaryCentralTargetPanel::endShow() {
  isShowRunning_ = false;
  title_.setVisible(true);
  chapter_ = 0;  // what has come meanwhile is shown at once
  updateUI();
}
