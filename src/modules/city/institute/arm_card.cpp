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
  showRank();
  showMarks();
  showLevel();
}

void ArmCard::showRank() {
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

// The marks stand in a row. Empty places fill up a low rank.
void ArmCard::placeMarks() {
  constexpr int leastPlaces = 5;
  constexpr float width = 570, foot = 58, widestGap = 100;
  int rank = info().rank;
  int count = std::clamp(proxy<MilitaryProxy>().getMaxStagePosByType(arm_), 0, mostMarks);
  int places = std::max(count, leastPlaces);
  float gap = std::min(widestGap, width / float(places));

  for (int i = 0; i < mostMarks; ++i) {
    Mark& mark = marks_[size_t(i)];
    mark.root.setVisible(i < places);
    if (i >= places) continue;

    mark.root.setPosition(getPanelRoot().width() / 2 + gap * (float(i) - float(places - 1) / 2), foot);
    constexpr bool isLit = false;  // an effect lights it
    std::string id = MilitaryProxy::getStagePosImgId(arm_, rank, isLit, i + 1);
    TextureManager::updateImageView(
        mark.image, i < count ? fmt::format("images/military/icon_stage{}.png", id) : "images/military/later.png");
  }
}

void ArmCard::showMarks() {
  int lit = info().segment;
  for (int i = 0; i < mostMarks; ++i) {
    marks_[size_t(i)].light.removeChildren();
    if (i < lit) lightUp(i + 1);
  }
}

void ArmCard::lightUp(int mark) {
  if (mark < 1 || mark > mostMarks) return;
  Node& light = marks_[size_t(mark) - 1].light;
  if (light.children().empty()) Effects::play(fmt::format("rgb-jgs-liang{}", colorOf(arm_)), light);
}

void ArmCard::showLevel() {
  int highest = proxy<MilitaryProxy>().getMaxLevelByType(arm_);
  level_.setText(fmt::format("{}{}/{}", TextWords::get(510020), info().level, highest));  // 等级
}

void ArmCard::play(MilitaryAction action) {
  Node& root = getPanelRoot();
  root.stopActions();

  if (action == MilitaryAction::RANK) {
    showRank();
    for (Mark& mark : marks_) mark.light.removeChildren();
    level_.setText("");
    Effects::play("rgb-jgs-sj", front_, {.once = true});
    return root.run(act::after(kFlash, handler(this, &ArmCard::onRankDone)));
  }

  bool isLast = action == MilitaryAction::LAST_MARK;  // then the model counts from the first mark again
  int mark = std::clamp(isLast ? proxy<MilitaryProxy>().getMaxStagePosByType(arm_) : info().segment, 1, mostMarks);
  Effects::play("rgb-jgs-dianliang", marks_[size_t(mark) - 1].root, {.once = true});

  auto lit = act::after(kFlash, handler(this, &ArmCard::lightUp, mark));
  if (!isLast) return root.run(std::move(lit));
  root.run(act::sequence(std::move(lit), act::delay(kSettle), act::call(handler(this, &ArmCard::onLevelDone))));
}

void ArmCard::onLevelDone() {
  showMarks();
  Effects::play("rgb-jgs-shuaxin", find("levelLight"), {.once = true, .onCue = handler(this, &ArmCard::showLevel)});
  if (!isRankNext()) return;

  showRank();
  Effects::play(fmt::format("rgb-jgs-jihuo{}", colorOf(arm_)), front_, {.once = true});
}

void ArmCard::onRankDone() {
  showMarks();
  showLevel();
}

void ArmCard::setResting(bool rests) {
  if (rests) {
    Effects::pauseIn(getPanelRoot());
  } else {
    Effects::resumeIn(getPanelRoot());
  }
}
