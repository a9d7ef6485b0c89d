#include "modules/city/institute/arm_card.h"

#include <fmt/format.h>

#include "component/screen/effects.h"
#include "component/screen/texture_manager.h"
#include "framework/nth.h"
#include "game/text_words.h"
#include "game/words.h"
#include "platform/scene/action.h"

namespace {

// Each arm has its colour, by which its effects are named.
const char* colorOf(int arm) {
  constexpr const char* colors[] = {"huang", "lan", "lv", "hong"};
  return nth(colors, arm);
}

constexpr float kFlash = 0.3f;   // s from the flash of a new mark or rank until it shows
constexpr float kSettle = 0.2f;  // s from the last mark until the next level's marks

}  // namespace

void ArmCard::show(int arm) {
  arm_ = arm;
  getPanelRoot().stopActions();
  drawForRank();
  showMarks();
  showLevel();
}

void ArmCard::drawForRank() {
  constexpr int iconOf[] = {2, 1, 3, 4};  // the pictures of the arms' signs have another order
  Sprite& name = find("nameImg");
  Sprite& rank = find("rankImg");
  Sprite& type = find("midIcon/typeIcon");
  Sprite& middle = find("midIcon");

  TextureManager::updateImageView(name, fmt::format("images/military/font_name{}.png", arm_));
  TextureManager::updateImageView(rank, fmt::format("images/military/font_rank{}.png", info().rank));
  TextureManager::updateImageView(middle, fmt::format("images/military/icon_mid{}.png", arm_));
  TextureManager::updateImageView(type, fmt::format("images/newGui1/IconBingYing{}.png", nth(iconOf, arm_)));
  placeMarks();

  Node& back = find("window/back");
  back.removeChildren();
  front_.removeChildren();
  Effects::play(fmt::format("rgb-jgs-{}huo", colorOf(arm_)), back);
  Effects::play(fmt::format("rgb-jgs-{}qian", colorOf(arm_)), front_);
  if (isRankNext()) Effects::play(fmt::format("rgb-jgs-jh{}", colorOf(arm_)), front_);
}

// The marks stand in a row. If the rank has only a few, empty places follow them.
void ArmCard::placeMarks() {
  constexpr int minPlaces = 5;
  constexpr float rowWidth = 570, y = 58, maxGap = 100;
  int rank = info().rank;
  int count = std::clamp(proxy<MilitaryProxy>().getMaxStagePosByType(arm_), 0, maxMarks);
  int places = std::max(count, minPlaces);
  float gap = std::min(maxGap, rowWidth / float(places));

  for (int i = 0; i < maxMarks; ++i) {
    Mark& mark = marks_[size_t(i)];
    mark.root.setVisible(i < places);
    if (i >= places) continue;

    const float fromMiddle = gap * (float(i) - float(places - 1) / 2);
    mark.root.setPosition(getPanelRoot().width() / 2 + fromMiddle, y);
    constexpr bool isLit = false;  // an effect lights it
    std::string id = MilitaryProxy::getStagePosImgId(arm_, rank, isLit, i + 1);
    std::string picture = i < count ? fmt::format("images/military/icon_stage{}.png", id) : "images/military/later.png";
    TextureManager::updateImageView(mark.image, picture);
  }
}

void ArmCard::showMarks() {
  int lit = info().segment;
  for (int i = 0; i < maxMarks; ++i) {
    marks_[size_t(i)].light.removeChildren();
    if (i < lit) lightUp(i + 1);
  }
}

void ArmCard::lightUp(int mark) {
  if (mark < 1 || mark > maxMarks) return;
  Node& light = marks_[size_t(mark) - 1].light;
  if (light.children().empty()) Effects::play(fmt::format("rgb-jgs-liang{}", colorOf(arm_)), light);
}

void ArmCard::showLevel() {
  int maxLevel = proxy<MilitaryProxy>().getMaxLevelByType(arm_);
  level_.setText(fmt::format("{}{}/{}", TextWords::get(510020), info().level, maxLevel));  // 等级
}

void ArmCard::playStep(MilitaryAction action) {
  Node& root = getPanelRoot();
  root.stopActions();

  if (action == MilitaryAction::RANK) {
    drawForRank();
    for (Mark& mark : marks_) mark.light.removeChildren();
    level_.setText("");
    Effects::play("rgb-jgs-sj", front_, {.once = true});
    return root.run(act::after(kFlash, handler(this, &ArmCard::onRankShown)));
  }

  // After the last mark, the model has already begun to count the next level's marks.
  bool isLast = action == MilitaryAction::LAST_MARK;
  int lastLit = isLast ? proxy<MilitaryProxy>().getMaxStagePosByType(arm_) : info().segment;
  int mark = std::clamp(lastLit, 1, maxMarks);
  Effects::play("rgb-jgs-dianliang", marks_[size_t(mark) - 1].root, {.once = true});

  auto lightMark = act::after(kFlash, handler(this, &ArmCard::lightUp, mark));
  if (!isLast) return root.run(std::move(lightMark));
  root.run(act::sequence(std::move(lightMark), act::delay(kSettle), act::call(handler(this, &ArmCard::onLastMarkLit))));
}

void ArmCard::onLastMarkLit() {
  showMarks();
  Effects::play("rgb-jgs-shuaxin", find("levelLight"), {.once = true, .onCue = handler(this, &ArmCard::showLevel)});
  if (!isRankNext()) return;

  drawForRank();
  Effects::play(fmt::format("rgb-jgs-jihuo{}", colorOf(arm_)), front_, {.once = true});
}

void ArmCard::onRankShown() {
  showMarks();
  showLevel();
}

void ArmCard::setEffectsPaused(bool isPaused) {
  if (isPaused) {
    Effects::pauseIn(getPanelRoot());
  } else {
    Effects::resumeIn(getPanelRoot());
  }
}
