#include "modules/heroes/hero_train/hero_lv_up_panel.h"

#include "component/screen/effects.h"
#include "component/screen/node_utils.h"
#include "component/widget/heroes/ui_hero_card.h"
#include "component/widget/ui_icon.h"
#include "framework/timer_manager.h"
#include "game/agreed_price.h"
#include "game/proxy/player/role_proxy.h"
#include "game/say.h"
#include "game/text_words.h"
#include "game/words.h"
#include "modules/heroes/hero_train/hero_gains.h"
#include "modules/heroes/hero_train/hero_train_module.h"
#include "platform/core/cause.h"
#include "platform/core/clock.h"
#include "platform/scene/action.h"
#include "platform/scene/touch_area.h"

namespace {

constexpr double kPortionTime = 240;  // ms between two portions while a button is held
constexpr int kDearColor = 3;         // the colour from which heroes are too good to be fed by mistake

// A hero whom the tables don't know yet is new, so he counts as too good, too.
int colorOf(const HeroInfo& hero) { return HeroProxy::getHeroConfigInfo(hero.heroId).num("color", kDearColor); }

// How many such cards or heroes take the hero to his next level. He is fed no more at once: if that level is his highest,
// the rest would be lost.
int64_t countToNextLevel(const HeroInfo& food, const HeroInfo& hero) {
  const int64_t expOfOne = std::max(1, HeroProxy::getEachEatenExp(food));
  const int64_t missingExp = HeroProxy::getNextLvExp(hero) - hero.heroExp;
  return std::max<int64_t>(1, (missingExp + expOfOne - 1) / expOfOne);  // rounded up
}

// How many are eaten at once, when the button has been held for this many seconds.
int portionAfter(int seconds) {
  if (seconds <= 3) return 1;
  return seconds <= 6 ? 5 : 10;
}

void blink(Node& bar, bool isBlinking) {
  constexpr float fade = 0.15f;  // seconds
  constexpr int faint = 60;
  bar.stopActions();
  bar.setOpacity(255);
  if (isBlinking) bar.run(act::forever(act::sequence(act::fadeTo(fade, faint), act::fadeTo(fade, 255))));
}

}  // namespace

HeroLvUpPanel::HeroLvUpPanel(const PanelPlace& place) : BasicPanel(place) {
  exposeToGuide("listBtn1", lists_.add(TextWords::get(290086)));  // 经验卡
  exposeToGuide("listBtn2", lists_.add(TextWords::get(Words::heroes)));
  lists_.select(CARDS);
  lists_.onSelected = handler(this, &HeroLvUpPanel::drawFood);

  // The area for swipes lies over the page, whose widgets hear the finger, too.
  find("swipe")->watchTouches(handler(this, &HeroLvUpPanel::onSwipe));
  onTap(leftBtn_, &HeroLvUpPanel::leaf, -1);
  onTap(rightBtn_, &HeroLvUpPanel::leaf, 1);

  listen(AppEvent::PROXY_HERO_UPDATE_INFO, &HeroLvUpPanel::lvUpSuccess);
  listen(AppEvent::PROXY_HERO_LVUPDATE, &HeroLvUpPanel::draw);  // the server has refused
  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &HeroLvUpPanel::onRoleUpdate);
}

void HeroLvUpPanel::onShowHandler() {
  const HeroInfo* hero = module<HeroTrainModule>().hero();
  shownHeroDbId_ = hero ? hero->heroDbId : 0;
  shownLevel_ = hero ? hero->heroLv : 0;
  draw();
}

void HeroLvUpPanel::lvUpSuccess() {
  const HeroInfo* hero = module<HeroTrainModule>().hero();
  if (!hero) return;
  bool hasRisen = hero->heroDbId == shownHeroDbId_ && hero->heroLv > shownLevel_;
  onShowHandler();
  if (!hasRisen) return;
  Effects::play("rgb-wjsj-shengji", find("light"), {.once = true});
  HeroGains::on(gains_).celebrate();
}

// What heroes are worth depends on the player's own level and command.
void HeroLvUpPanel::onRoleUpdate() {
  if (hold_.foodDbId == 0) draw();
}

void HeroLvUpPanel::draw() {
  const HeroInfo* hero = module<HeroTrainModule>().hero();
  if (!hero) return;
  UIHeroCard::on(card_).updateData({hero->heroId, hero->heroStar, HeroProxy::calculateHeroFight(*hero)});
  maxLvImg_.setVisible(HeroProxy::heroIsMaxLv(*hero));
  showArrows();
  preview(0);
  drawFood();
}

void HeroLvUpPanel::preview(int64_t addExp) {
  const HeroInfo* hero = module<HeroTrainModule>().hero();
  if (!hero) return;

  constexpr int digits = 1;
  auto [attrs, levels] = HeroProxy::getHeroLvUpAttr(*hero, addExp);
  HeroGains::on(gains_).show(*hero, attrs, digits);

  int neededExp = HeroProxy::getNextLvExp(*hero);
  level_.setText(fmt::format("Lv.{}/{}", hero->heroLv, HeroProxy::getHeroConfigInfo(hero->heroId).num("lvmax")));
  addedLevels_.setText(levels > 0 ? fmt::format("(+{})", levels) : "");
  NodeUtils::alignNodeL2R({&level_, &addedLevels_}, 8);

  setText("bar/num", neededExp > 0 ? fmt::format("{}/{}", hero->heroExp + addExp, neededExp) : "0/0");
  if (levels > 0) {
    bar_.setPercent(100);
  } else {
    bar_.setProgress(hero->heroExp, neededExp);
  }
  nextBar_.setProgress(hero->heroExp + addExp, neededExp);
  nextBar_.setVisible(addExp > 0 && levels == 0);
  blink(bar_, levels > 0);
  blink(nextBar_, nextBar_.isVisible());
}

// ---- what he can be fed

std::vector<HeroInfo> HeroLvUpPanel::listedFood() const {
  const auto& heroes = proxy<HeroProxy>();
  bool areCards = lists_.selected() != HEROES;
  std::vector<HeroInfo> foods = areCards ? heroes.getHeroByType(HeroProxy::EXP_CARD) : heroes.getUnAddHero();

  const HeroInfo* fed = module<HeroTrainModule>().hero();
  std::erase_if(foods, [&](const HeroInfo& food) { return fed && food.heroDbId == fed->heroDbId; });
  // The best cards stand first, but the least valuable heroes.
  std::ranges::stable_sort(foods, {}, [areCards](const HeroInfo& food) {
    return std::pair{areCards ? -colorOf(food) : colorOf(food), food.heroId};
  });
  return foods;
}

void HeroLvUpPanel::drawFood() {
  auto foods = listedFood();
  fillCells(list_, foods, &HeroLvUpPanel::drawCell);
}

void HeroLvUpPanel::drawCell(Cell& cell, const HeroInfo& food) {
  bool isCard = HeroProxy::isExpCar(food);
  const int eaten = hold_.foodDbId == food.heroDbId ? hold_.eaten : 0;
  const int left = proxy<HeroProxy>().getFreeNum(food) - eaten;
  const std::string caption = isCard ? std::to_string(left) : fmt::format("Lv.{}", food.heroLv);
  UIIcon::on(cell.icon).updateWithName({GamePowerConfig::Hero, food.heroId, isCard ? left : 1}, cell.name,
                                       {.fullNum = true, .num = {{caption}}, .heroDbId = food.heroDbId});

  NodeUtils::setGray(cell.use, left <= 0);
  cell.use.onTouch(handler(this, &HeroLvUpPanel::onUse, food.heroDbId));
}

// ---- feeding

void HeroLvUpPanel::onUse(int64_t foodDbId, const TouchEvent& event) {
  const HeroInfo* hero = module<HeroTrainModule>().hero();
  if (!hero) return;

  if (event.kind == TouchEvent::Press) {
    if (HeroProxy::heroIsMaxLv(*hero)) return say(290074);  // 武将已达最高等级
    if (!HeroProxy::isCanGrow(*hero)) return say(290082);   // 武将等级已达当前上限，请先提升主公等级
    hold_ = {foodDbId, 0, Clock::secondsAwake()};
    return TimerManager::add(kPortionTime, handler(this, &HeroLvUpPanel::eatPortion));
  }

  // From here on, only `hold_` tells what is eaten: the list may have moved, and put another card under the finger.
  if (hold_.foodDbId == 0) return;  // a level was reached: the request is on its way

  // A finger that moves wants to scroll or to leaf. Only one that has been feeding for a while may tremble.
  constexpr float tapReach = 10;
  bool hasMoved = event.kind == TouchEvent::Cancel || (event.at - event.start).length() > tapReach;
  if (hasMoved && hold_.eaten <= 1) {
    endHold();
    return draw();
  }

  if (event.kind == TouchEvent::Move) return;
  if (hold_.eaten == 0) eatPortion();
  finishMeal();  // does nothing if the portion has brought a level: then it has been sent already
}

void HeroLvUpPanel::eatPortion() {
  const auto& heroes = proxy<HeroProxy>();
  const HeroInfo* hero = module<HeroTrainModule>().hero();
  const HeroInfo* food = heroes.getInfoById(hold_.foodDbId);
  if (!hero || !food) return endHold();

  int seconds = int(Clock::secondsAwake() - hold_.since);
  int most = int(std::min<int64_t>(heroes.getFreeNum(*food), countToNextLevel(*food, *hero)));
  if (hold_.eaten >= most) return;
  hold_.eaten = std::min(most, hold_.eaten + portionAfter(seconds));

  int64_t exp = int64_t(HeroProxy::getEachEatenExp(*food)) * hold_.eaten;
  preview(exp);
  drawFood();
  Effects::play("rgb-wjsj-jingyan", find("light"), {.once = true});
  if (HeroProxy::getHeroLvUpAttr(*hero, exp).levels > 0) finishMeal();
}

void HeroLvUpPanel::endHold() {
  TimerManager::remove(handler(this, &HeroLvUpPanel::eatPortion));
  hold_ = {};
}

void HeroLvUpPanel::finishMeal() {
  const HeroInfo* hero = module<HeroTrainModule>().hero();
  const HeroInfo* food = proxy<HeroProxy>().getInfoById(hold_.foodDbId);
  const Meal meal{hero ? hero->heroDbId : 0, {hold_.foodDbId, hold_.eaten}};
  endHold();
  if (!hero || !food || meal.food.num <= 0) return;

  if (HeroProxy::isExpCar(*food) || colorOf(*food) < kDearColor) {
    // The timer may have led here, not a tap. But the player holds the button and sees what it brings: what follows is
    // his doing, and he has agreed to it.
    CausedByPlayer scope;
    AgreedByPlayer agreement(AgreedPrice::readElsewhere());
    return send(meal);
  }
  Question::ask(this, &HeroLvUpPanel::dearMealOffer, meal);
}

std::optional<Offer> HeroLvUpPanel::dearMealOffer(const Meal& meal) {
  const auto& heroes = proxy<HeroProxy>();
  const HeroInfo* hero = heroes.getInfoById(meal.heroDbId);
  const HeroInfo* food = heroes.getInfoById(meal.food.heroId);  // here `heroId` is a heroDbId
  if (!hero || !HeroProxy::isCanGrow(*hero)) return {};
  if (!food || food->heroPosition != 0 || heroes.getFreeNum(*food) == 0) return {};

  return Offer{.key = {meal.heroDbId, meal.food.heroId, food->heroLv, food->heroStar},
               // {}品质不凡，培养他人后便会离去，是否继续？
               .content = TextWords::get(290072, HeroProxy::getHeroName(food->heroId).name),
               .onYes = handler(this, &HeroLvUpPanel::send, meal),
               .onNo = handler(this, &HeroLvUpPanel::draw)};
}

void HeroLvUpPanel::send(const Meal& meal) {
  const bool isSent = proxy<HeroProxy>().feedHero(meal.heroDbId, meal.food);
  if (isSent) {
    drawFood();
  } else {
    draw();
  }
}

// ---- leafing

FollowsFinger HeroLvUpPanel::onSwipe(const TouchEvent& event) {
  constexpr float shortestSwipe = 30;
  const Vec2 swiped = event.at - event.start;
  const bool isSideways = std::abs(swiped.x) > std::abs(swiped.y);  // else the finger scrolls the list
  const bool isSwipe = isSideways && std::abs(swiped.x) > shortestSwipe;
  if (event.kind == TouchEvent::Release && isSwipe) leaf(swiped.x > 0 ? -1 : 1);
  return true;
}

void HeroLvUpPanel::showArrows() {
  leftBtn_.setVisible(heroBeside(-1) != 0);
  rightBtn_.setVisible(heroBeside(1) != 0);
}

void HeroLvUpPanel::leaf(int direction) {
  const int64_t next = heroBeside(direction);
  if (next == 0) return;
  endHold();
  module<HeroTrainModule>().setHero(next);
  onShowHandler();
}

int64_t HeroLvUpPanel::heroBeside(int direction) const {
  const auto heroes = heroesToLeaf();
  const auto shown = std::ranges::find(heroes, shownHeroDbId_);
  if (shown == heroes.end()) return 0;
  const bool isLast = direction < 0 ? shown == heroes.begin() : shown + 1 == heroes.end();
  return isLast ? 0 : *(shown + direction);
}

std::vector<int64_t> HeroLvUpPanel::heroesToLeaf() const {
  const auto& heroes = proxy<HeroProxy>();
  std::vector<int64_t> all;
  for (int post = 1; post <= HeroProxy::ITEM_COUNT; ++post)
    if (const HeroInfo* hero = heroes.getHeroInfoWithPos(post)) all.push_back(hero->heroDbId);
  if (module<HeroTrainModule>().isLineup()) return all;

  auto others = heroes.getUnAddHero();
  std::ranges::stable_sort(others, std::ranges::greater(), colorOf);  // the best first
  for (const HeroInfo& hero : others) all.push_back(hero.heroDbId);
  return all;
}
