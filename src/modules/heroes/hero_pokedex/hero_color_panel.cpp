#include "modules/heroes/hero_pokedex/hero_color_panel.h"

#include <fmt/format.h>

#include <cmath>

#include "component/screen/basic_module.h"
#include "component/screen/texture_manager.h"
#include "component/widget/heroes/ui_hero_card.h"
#include "component/widget/rich_label.h"
#include "framework/config_data_manager.h"
#include "game/proxy/heroes/hero_proxy.h"
#include "platform/scene/action.h"
#include "platform/scene/touch_area.h"

namespace {

constexpr float kCardSpacing = 320, kGlideTime = 0.15f, kSmallestScale = 0.8f, kShortestSwipe = 20;

int wrapped(int place, int count) { return (place % count + count) % count; }

}  // namespace

HeroColorPanel::HeroColorPanel(const PanelPlace& place, int color) : BasicPanel(place, "HeroColorPanel") {
  heroes_ = ConfigDataManager::filter(ConfigData::HeroConfig, {{"color", color}, {"type", HeroProxy::HERO}});
  constexpr int white = 1;  // too few heroes for a circle: each stands there twice
  if (color == white) heroes_.insert(heroes_.end(), heroes_.begin(), heroes_.end());

  onHarmlessTap(leftBtn_, &HeroColorPanel::onArrow, -1, {.lockMs = 0});
  onHarmlessTap(rightBtn_, &HeroColorPanel::onArrow, 1, {.lockMs = 0});
  stage_.watchTouches(handler(this, &HeroColorPanel::onSwipe));
}

void HeroColorPanel::onShowHandler() {
  stage_.stopActions();
  isLocked_ = false;
  stage_.setVisible(!module().isModuleRunAction());
  for (Card& card : cards_) card.root.setVisible(false);
  find("info")->setVisible(count() > 0);
  if (heroes_.empty()) return;

  turnTo(float(centre_));
  updateBottomPanel();
}

const Row& HeroColorPanel::hero(int place) const { return heroes_[size_t(wrapped(place, count()))]; }

// ---- the circle

void HeroColorPanel::turnTo(float place) {
  at_ = place;
  float middle = stage_.width() / 2;
  int nearest = int(std::lround(place));
  // Further away than these, a hero would be seen twice.
  int first = nearest - (count() - 1) / 2;
  int last = nearest + count() / 2;
  int seen = int(cards_.size());

  for (int at = nearest - seen / 2; at <= nearest + seen / 2; ++at) {
    Card& card = cards_[size_t(wrapped(at, seen))];
    card.root.setVisible(first <= at && at <= last);
    if (!card.root.isVisible()) continue;

    drawCard(card, at, at == centre_);
    float way = (float(at) - place) * kCardSpacing;
    card.root.setX(middle + way);
    card.root.setScale(std::clamp(1 - std::abs(way) / middle, kSmallestScale, 1.f));
  }
}

void HeroColorPanel::drawCard(Card& card, int place, bool isLit) {
  if (card.place == place && card.isLit == isLit) return;
  card.place = place;
  card.isLit = isLit;
  UIHeroCard& shown = UIHeroCard::on(card.root);
  shown.updateData({.heroId = hero(place).num("ID"), .isDisableCCB = !isLit});  // "CCB": the light
  shown.setBtnCommentVisible(true);
}

void HeroColorPanel::glideTo(int place) {
  centre_ = place;
  stage_.stopActions();
  stage_.run(act::sequence(act::change(kGlideTime, at_, float(place), handler(this, &HeroColorPanel::turnTo)),
                           act::call(handler(this, [this] {
                             isLocked_ = false;
                             updateBottomPanel();
                           }))));
}

// Arrows don't lead beyond the ends of the list; only a finger does, which drags the next card to the middle.
void HeroColorPanel::step(int by) {
  int next = wrapped(centre_, count()) + by;
  glideTo(next < 0 || next >= count() ? centre_ : centre_ + by);
}

void HeroColorPanel::onArrow(int by) {
  if (isLocked_ || heroes_.empty()) return;
  step(by);
  isLocked_ = true;
}

FollowsFinger HeroColorPanel::onSwipe(const TouchEvent& event) {
  if (!isOpen() || heroes_.empty()) return false;
  if (event.kind == TouchEvent::Press) return stage_.hitTest(event.at);

  float scale = stage_.toWorld({1, 0}).x - stage_.toWorld({0, 0}).x;
  float way = (event.at.x - event.start.x) / scale;
  if (event.kind == TouchEvent::Move) {
    stage_.stopActions();
    isLocked_ = false;
    turnTo(at_ - event.moved().x / scale / kCardSpacing);
    return true;
  }

  int nearest = int(std::lround(at_));
  if (nearest == centre_ && std::abs(way) > kShortestSwipe) {
    step(way < 0 ? 1 : -1);
  } else {
    glideTo(nearest);
  }
  return true;
}

// ---- the one in the middle

void HeroColorPanel::updateBottomPanel() {
  int at = wrapped(centre_, count());
  leftBtn_.setVisible(at > 0);
  rightBtn_.setVisible(at + 1 < count());

  const Row& shown = hero(centre_);
  for (const char* trait : {"lead", "brave", "sta"})
    setText(fmt::format("info/{}Txt", trait), std::to_string(shown.num(trait)));
  TextureManager::updateImageView(find("info/talentImg"), fmt::format("images/hero/talent{}.png", shown.num("color")));

  std::string talent, effects;  // no hero has more than one talent, though the table has room for several
  for (int gift : shown.cells<int>("talent")) {
    if (Row row = ConfigDataManager::find(ConfigData::HeroGiftConfig, gift)) {
      talent = row.text("name");
      effects += row.text("otherInfo");
    }
  }
  setText("info/talentNameTxt", talent);
  setText("info/talentTxt", effects);

  Row ways = ConfigDataManager::find(ConfigData::HeroShowConfig, shown.num("ID"));
  RichLabel::on(find("info/getTxt")).setString(ways.cells<RichLine>("getinfo"));
  RichLabel::on(find("info/pieceTxt")).setString(ways.cells<RichLine>("pieceGetInfo"));
  find("info/pieceImg")->setVisible(ways.has("pieceGetInfo"));
}
