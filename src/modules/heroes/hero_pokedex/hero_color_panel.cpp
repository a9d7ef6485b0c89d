#include "modules/heroes/hero_pokedex/hero_color_panel.h"

#include <fmt/format.h>

#include <cmath>

#include "component/screen/basic_module.h"
#include "component/screen/texture_manager.h"
#include "component/widget/heroes/ui_hero_card.h"
#include "component/widget/rich_label.h"
#include "framework/config_data_manager.h"
#include "framework/nth.h"
#include "game/proxy/heroes/hero_proxy.h"
#include "platform/scene/action.h"
#include "platform/scene/touch_area.h"

namespace {

constexpr float kCardSpacing = 320, kSmallestScale = 0.8f, kShortestSwipe = 20;
constexpr float kGlideTime = 0.15f;  // s

}  // namespace

HeroColorPanel::HeroColorPanel(const PanelPlace& place, int color) : BasicPanel(place, "HeroColorPanel") {
  heroes_ = ConfigDataManager::filter(ConfigData::HeroConfig, {{"color", color}, {"type", HeroProxy::HERO}});
  constexpr int white = 1;  // there are too few white heroes for a circle, so each stands in it twice
  if (color == white) heroes_.insert(heroes_.end(), heroes_.begin(), heroes_.end());

  onTap(leftBtn_, &HeroColorPanel::onArrow, -1, {.lockMs = 0});
  onTap(rightBtn_, &HeroColorPanel::onArrow, 1, {.lockMs = 0});
  stage_.watchTouches(handler(this, &HeroColorPanel::onSwipe));
}

void HeroColorPanel::onShowHandler() {
  stage_.stopActions();
  isArrowTurning_ = false;
  stage_.setVisible(!module().isModuleRunAction());
  for (Card& card : cards_) card.root.setVisible(false);
  find("info")->setVisible(heroCount() > 0);
  if (heroes_.empty()) return;

  turnTo(float(restPlace_));
  updateBottomPanel();
}

const Row& HeroColorPanel::heroAt(int place) const { return heroes_[size_t(wrapped(place, heroCount()))]; }

// ---- the circle

void HeroColorPanel::turnTo(float place) {
  middlePlace_ = place;
  float middle = stage_.width() / 2;
  int nearest = int(std::lround(place));
  // Further away than these, a hero would be seen twice.
  int first = nearest - (heroCount() - 1) / 2;
  int last = nearest + heroCount() / 2;
  int cardCount = int(cards_.size());

  for (int cardPlace = nearest - cardCount / 2; cardPlace <= nearest + cardCount / 2; ++cardPlace) {
    Card& card = cards_[size_t(wrapped(cardPlace, cardCount))];
    card.root.setVisible(first <= cardPlace && cardPlace <= last);
    if (!card.root.isVisible()) continue;

    drawCard(card, cardPlace, cardPlace == restPlace_);
    float distance = (float(cardPlace) - place) * kCardSpacing;
    card.root.setX(middle + distance);
    card.root.setScale(std::clamp(1 - std::abs(distance) / middle, kSmallestScale, 1.f));
  }
}

void HeroColorPanel::drawCard(Card& card, int place, bool isLit) {
  if (card.place == place && card.isLit == isLit) return;
  card.place = place;
  card.isLit = isLit;
  UIHeroCard& heroCard = UIHeroCard::on(card.root);
  heroCard.updateData({.heroId = heroAt(place).num("ID"), .isDisableCCB = !isLit});  // "CCB": the light
  heroCard.setBtnCommentVisible(true);
}

void HeroColorPanel::glideTo(int place) {
  restPlace_ = place;
  const auto rest = [this] {
    isArrowTurning_ = false;
    updateBottomPanel();
  };
  stage_.stopActions();
  stage_.run(act::sequence(act::change(kGlideTime, middlePlace_, float(place), handler(this, &HeroColorPanel::turnTo)),
                           act::call(handler(this, rest))));
}

// Arrows don't lead beyond the ends of the list; only a finger does, which drags the next card to the middle.
void HeroColorPanel::leaf(int direction) {
  const int next = wrapped(restPlace_, heroCount()) + direction;
  const bool isBeyondEnd = next < 0 || next >= heroCount();
  glideTo(isBeyondEnd ? restPlace_ : restPlace_ + direction);
}

void HeroColorPanel::onArrow(int direction) {
  if (isArrowTurning_ || heroes_.empty()) return;
  leaf(direction);
  isArrowTurning_ = true;
}

FollowsFinger HeroColorPanel::onSwipe(const TouchEvent& event) {
  if (!isOpen() || heroes_.empty()) return false;
  if (event.kind == TouchEvent::Press) return stage_.hitTest(event.at);

  float scale = stage_.toWorld({1, 0}).x - stage_.toWorld({0, 0}).x;  // of the stage on the screen
  float swiped = (event.at.x - event.start.x) / scale;
  if (event.kind == TouchEvent::Move) {
    const float movedPlaces = event.moved().x / scale / kCardSpacing;
    stage_.stopActions();
    isArrowTurning_ = false;
    turnTo(middlePlace_ - movedPlaces);
    return true;
  }

  int nearest = int(std::lround(middlePlace_));
  if (nearest == restPlace_ && std::abs(swiped) > kShortestSwipe) {
    leaf(swiped < 0 ? 1 : -1);
  } else {
    glideTo(nearest);
  }
  return true;
}

// ---- the one in the middle

void HeroColorPanel::updateBottomPanel() {
  const int index = wrapped(restPlace_, heroCount());
  leftBtn_.setVisible(index > 0);
  rightBtn_.setVisible(index + 1 < heroCount());

  const Row& hero = heroAt(restPlace_);
  for (const char* trait : {"lead", "brave", "sta"})
    setText(fmt::format("info/{}Txt", trait), std::to_string(hero.num(trait)));
  TextureManager::updateImageView(find("info/talentImg"), fmt::format("images/hero/talent{}.png", hero.num("color")));

  std::string talent, effects;  // no hero has more than one talent, though the table has room for several
  for (int gift : hero.cells<int>("talent")) {
    if (Row row = ConfigDataManager::find(ConfigData::HeroGiftConfig, gift)) {
      talent = row.text("name");
      effects += row.text("otherInfo");
    }
  }
  setText("info/talentNameTxt", talent);
  setText("info/talentTxt", effects);

  Row sources = ConfigDataManager::find(ConfigData::HeroShowConfig, hero.num("ID"));
  RichLabel::on(find("info/getTxt")).setString(sources.cells<RichLine>("getinfo"));
  RichLabel::on(find("info/pieceTxt")).setString(sources.cells<RichLine>("pieceGetInfo"));
  find("info/pieceImg")->setVisible(sources.has("pieceGetInfo"));
}
