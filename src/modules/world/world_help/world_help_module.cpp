#include "modules/world/world_help/world_help_module.h"

#include "component/screen/effects.h"
#include "component/screen/node_utils.h"
#include "component/screen/texture_manager.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "framework/string_utils.h"
#include "framework/timer_manager.h"
#include "game/proxy/world/world_schedule.h"
#include "game/text_words.h"
#include "platform/scene/touch_area.h"

namespace {

constexpr int kTextLines = 3;  // lines of text below a page, and below a show
constexpr Color kOtherTabColor = color(0xd9c195);
constexpr auto kNoPicture = "images/newGui1/none.png";

std::string mapPicture(std::string_view name) { return fmt::format("images/map/{}.png", name); }

}  // namespace

WorldHelpPanel::WorldHelpPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(290028));  // 世界指引
  for (int demo : {ATTACK, GATHER, HELP}) onTap(find("btn" + std::to_string(demo)), &WorldHelpPanel::topBtnTouch, demo);

  for (int group = 1; group <= int(tabs_.size()); ++group) {
    Tab& tab = tabs_[size_t(group) - 1];
    tab.name.setText(ConfigDataManager::find(ConfigData::WorldHelpConfig, {{"group", group}}).text("name"));
    onTap(tab.root, &WorldHelpPanel::updateCheckBox, group);
  }

  onTap(find("leftBtn"), &WorldHelpPanel::dirBtnTouch, -1);
  onTap(find("right"), &WorldHelpPanel::dirBtnTouch, 1);
  onTap(find("sureBtn"), &WorldHelpPanel::onClosePanelHandler);
  find("touchPanel")->onTouch(handler(this, &WorldHelpPanel::onSwipe));
}

void WorldHelpPanel::onShowHandler() {
  updateGroup(group_, page_);
  topBtnTouch(demo_ == 0 ? int(ATTACK) : demo_);
}

void WorldHelpPanel::onHideHandler() {
  endEffect();
  demo_ = 0;
}

// ---- pages

void WorldHelpPanel::updateGroup(int group, int page) {
  group_ = group;
  page_ = page;
  pageCount_ = int(ConfigDataManager::filter(ConfigData::WorldHelpConfig, {{"group", group}}).size());

  Row row = ConfigDataManager::find(ConfigData::WorldHelpConfig, {{"group", group}, {"sort", page}});
  TextureManager::updateImageViewFile(find("Image_8"), fmt::format("bg/worldHelp/{}{}.webp", group, page));

  std::string opening = WorldSchedule::getWorldTimeConfig(group);
  find("Panel_bg")->setVisible(!opening.empty());
  setText("Panel_bg/Label_75", opening);

  setText("Label_name", row.text("title"));
  auto lines = StringUtils::split(row.text("describe"), "#");
  for (int i = 0; i < kTextLines; ++i)
    setText("desc" + std::to_string(i + 1), i < int(lines.size()) ? lines[size_t(i)] : "");

  for (int i = 1; i <= int(tabs_.size()); ++i) {
    auto& tab = tabs_[size_t(i) - 1].root.as<Sprite>();
    TextureManager::updateImageView(tab, i == group ? "images/ui/tabSelected" : "images/ui/tab");
    tabs_[size_t(i) - 1].name.setColor(i == group ? ColorUtils::wordNameColor : kOtherTabColor);
  }

  updateIcon();
}

void WorldHelpPanel::updateIcon() {
  const auto dots = NodeUtils::showRow(getPanelRoot(), "tip", size_t(pageCount_));
  for (size_t i = 0; i < dots.size(); ++i) {
    TextureManager::updateImageView(dots[i]->as<Sprite>(),
                                    int(i) + 1 == page_ ? "images/ui/pageDotOn" : "images/ui/pageDot");
  }
}

void WorldHelpPanel::updateCheckBox(int group) {
  if (group != group_) updateGroup(group, 1);
}

void WorldHelpPanel::dirBtnTouch(int step) {
  int page = page_ + step;
  if (page > pageCount_) page = 1;
  if (page < 1) page = pageCount_;
  updateGroup(group_, page);
}

void WorldHelpPanel::onSwipe(const TouchEvent& event) {
  if (event.isOver() && event.at.x != event.start.x) dirBtnTouch(event.at.x < event.start.x ? 1 : -1);
}

// ---- shows

void WorldHelpPanel::topBtnTouch(int demo) {
  constexpr double pause = 500;                         // ms
  const int firstText = 290031 + (demo - ATTACK) * 10;  // 点击敌方城池，选择攻击; each show's begin ten numbers later

  for (int i : {ATTACK, GATHER, HELP}) find("btn" + std::to_string(i))->find("img")->setVisible(i != demo);
  for (int line = 0; line < kTextLines; ++line)
    setText("demo/descLab" + std::to_string(line + 1), TextWords::get(firstText + line));

  if (demo == demo_) return;
  endEffect();
  demo_ = demo;
  showMap();
  TimerManager::addOnce(pause, handler(this, &WorldHelpPanel::changEffect));
}

void WorldHelpPanel::showMap() {
  bool isField = demo_ == GATHER;
  find("demo/cityNode1")->setVisible(demo_ == HELP);
  TextureManager::updateImageView(target_, mapPicture(isField ? "res2" : "building52"));
  target_.setScale(isField ? 1 : 0.6f);
  TextureManager::updateImageView(find("demo/cityNode3"), mapPicture(demo_ == HELP ? "building52" : "building54"));

  iconImg_.setVisible(false);
  stateImg_.setVisible(false);
}

void WorldHelpPanel::changEffect() {
  constexpr const char* shows[] = {"", "rgb-wfsm-gongjidiren", "rgb-wfsm-caiji", "rgb-wfsm-yuanzhu"};
  step_ = 0;
  effect_ =
      Effects::play(shows[demo_], effectNode_, {.onCue = handler(this, &WorldHelpPanel::pauseFunc)}).weak_from_this();
}

void WorldHelpPanel::endEffect() {
  TimerManager::remove(handler(this, &WorldHelpPanel::changEffect));
  if (auto effect = effect_.lock()) effect->removeFromParent();
}

// The show's next step: changes the mark on the target, or the target itself.
void WorldHelpPanel::pauseFunc() {
  // For each show the marks that its steps put on the target. "" leaves the mark as it is.
  static const std::vector<std::string> marks[] = {
      {},
      {mapPicture("bg_Selected"), kNoPicture, ""},
      {mapPicture("bg_Selected"), kNoPicture, mapPicture("bg_collection"), kNoPicture},
      {mapPicture("bg_gotogar"), mapPicture("bg_Garrison")}};

  const auto& steps = marks[demo_];
  Sprite& mark = demo_ == GATHER ? iconImg_ : stateImg_;
  mark.setVisible(true);
  if (const std::string& picture = steps[size_t(step_)]; !picture.empty())
    TextureManager::updateImageView(mark, picture);

  // The attack ends in ruins (51). When the show begins anew, the city (52) is whole again.
  if (demo_ == ATTACK && step_ != 1)
    TextureManager::updateImageView(target_, mapPicture(step_ == 0 ? "building52" : "building51"));

  step_ = (step_ + 1) % int(steps.size());
}
