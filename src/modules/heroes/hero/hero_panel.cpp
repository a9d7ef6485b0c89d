#include "modules/heroes/hero/hero_panel.h"

#include <cmath>

#include "component/screen/basic_module.h"
#include "component/screen/texture_manager.h"
#include "component/widget/heroes/hero_facts.h"
#include "component/widget/heroes/ui_hero_card.h"
#include "framework/nth.h"
#include "game/game_ui.h"
#include "game/modules/gear.h"
#include "game/modules/heroes.h"
#include "game/proxy/city/building_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/say.h"
#include "modules/heroes/hero/hero_info_panel.h"
#include "modules/heroes/hero/hero_team_panel.h"
#include "platform/scene/action.h"
#include "platform/scene/touch_area.h"

namespace {

constexpr float kCardDistance = 640;             // from beside the screen to the card's place
constexpr float kSlideTime = 0.3f;               // seconds for this distance
constexpr int kCardAction = 1, kLineAction = 2;  // tags, by which these actions are stopped
enum Line { COMMAND = 6, FIRST_ATTACK };         // after the attributes

// Whether an arrow invites to train the hero. For a star, the game shows it only above the level that opens stars.
bool hasTip(const HeroInfo& hero) {
  const auto& heroes = proxy<HeroProxy>();
  const bool canEat = heroes.getExpCardNum() > 0 && HeroProxy::isCanGrow(hero);
  return canEat || (hero.heroLv > HeroProxy::STAR_UP_LEVEL && heroes.isReadyForStar(hero));
}

}  // namespace

HeroPanel::HeroPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("hero");
  frame().setHtmlStr("html/help_equip.html");
  for (int post = 1; post <= HeroProxy::ITEM_COUNT; ++post) {
    Node& item = posts_[size_t(post) - 1].root;
    onTap(item, &HeroPanel::onPost, post, {.lockMs = 0});
    exposeToGuide("btnItem" + std::to_string(post), item);
  }

  for (Card& card : cards_) {
    onTap(card.root, &HeroPanel::onCard, {}, {.lockMs = 0});
    card.root.watchTouches(handler(this, &HeroPanel::onSwipe));
    UIHeroCard::on(card.root).setBtnCommentVisible(true);
  }

  onTap(middlePanel_, &HeroPanel::onMiddle, {}, {.lockMs = 0, .mute = true});
  onTap(leftBtn_, &HeroPanel::onArrow, -1, {.lockMs = 0});
  onTap(rightBtn_, &HeroPanel::onArrow, 1, {.lockMs = 0});
  onTap(find("pnlQingShangZhen/chooseBtn"), &HeroPanel::onChange);
  onTap(find("bottomPanel/btnTrain"), &HeroPanel::onTrain);
  onTap(find("bottomPanel/btnChange"), &HeroPanel::onChange);
  onTap(find("bottomPanel/btnTujian"), &HeroPanel::onOrigins);
  onTap(find("middlePanel/content/buttons/btnBuZhen"), &HeroPanel::onRearrange);
  onTap(find("middlePanel/content/buttons/jiangJunBtn"), &HeroPanel::onMansion);
  onTap(find("middlePanel/content/buttons/tuJianBtn"), &HeroPanel::onPokedex);
  onTap(find("middlePanel/content/buttons/treasureBtn"), &HeroPanel::onTreasures);

  for (const char* name : {"level", "item7", "item8", "item1", "item4", "item2", "item5", "item6", "item3", "talentImg",
                           "talentLab", "buttons"}) {
    Node& detail = content_.find(name);
    details_.push_back(&detail);
    detailHomes_.push_back(detail.x());
  }

  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &HeroPanel::updateView);
  listen(AppEvent::BUILDING_LEVEL_UP, &HeroPanel::updateView);     // a new level may open places
  listen(AppEvent::PROXY_UPDATE_BUFF_NUM, &HeroPanel::drawPosts);  // the items for a star may be there now
  listen(AppEvent::PROXY_HERO_UPDATE_INFO, &HeroPanel::updateView);
  listen(AppEvent::PROXY_TREASURE_UPDATE_INFO, &HeroPanel::updateView);
  listen(AppEvent::PROXY_TREASURE_POSTINFOS_UPDATE, &HeroPanel::updateView);
  listen(AppEvent::PROXY_HEROSZ_UPDATE_VIEW, &HeroPanel::onPlaced);
}

void HeroPanel::onShowHandler() {
  if (isChoosing()) heroes_.updateView(UIHeroPanel::Mode::Battle, curPos_);
  shownHeroDbId_ = 0;
  updateView();
}

void HeroPanel::onHideHandler() {
  showList(false);
  curPos_ = 1;
}

// What is said of a hero comes in line by line only if he is another one than before.
void HeroPanel::updateView() {
  drawPosts();
  const HeroInfo* hero = chosenHero();
  if (!hero || hero->heroDbId != shownHeroDbId_) return choosePost(curPos_, 0);
  drawHero(*hero);
  treasures_.draw(curPos_);
}

// ---- the places

void HeroPanel::drawPosts() {
  for (int post = 1; post <= HeroProxy::ITEM_COUNT; ++post) {
    HeroPost& item = posts_[size_t(post) - 1];
    item.show(post);
    const HeroInfo* hero = proxy<HeroProxy>().getHeroInfoWithPos(post);
    item.tip.setVisible(hero && hasTip(*hero));
  }
}

void HeroPanel::choosePost(int post, int direction) {
  curPos_ = post;
  for (int i = 0; i < HeroProxy::ITEM_COUNT; ++i) posts_[size_t(i)].selected.setVisible(i + 1 == post);
  const HeroInfo* hero = chosenHero();
  shownHeroDbId_ = hero ? hero->heroDbId : 0;

  const bool isListShown = isChoosing();
  content_.setVisible(hero);
  bottomPanel_.setVisible(hero && !isListShown);
  hint_.setVisible(!hero && !isListShown);
  showArrows();
  treasures_.draw(post);
  if (!hero) return;

  if (direction != 0) frontCard_ = 1 - frontCard_;
  drawHero(*hero);
  slideCard(direction);
}

// The right arrow stands beside the card or, at an empty place, at the edge as the left one always does.
void HeroPanel::showArrows() {
  const bool hasOthers = std::ranges::count(proxy<HeroProxy>().getUnlockPos(), true) > 1;
  for (Node* arrow : {&leftBtn_, &rightBtn_}) arrow->setVisible(hasOthers);
  rightBtn_.setX(chosenHero() ? rightArrowX_ : middlePanel_.width() - leftBtn_.x());
}

void HeroPanel::drawHero(const HeroInfo& hero) {
  UIHeroCard::on(cards_[size_t(frontCard_)].root)
      .updateData({hero.heroId, hero.heroStar, proxy<HeroProxy>().getHeroFight(curPos_)});

  int neededExp = HeroProxy::getNextLvExp(hero);
  setText("middlePanel/content/level/LvLab", "Lv. " + std::to_string(hero.heroLv));
  setText("middlePanel/content/level/bar/num", fmt::format("{}/{}", hero.heroExp, neededExp));
  ProgressBar& bar = find("middlePanel/content/level/bar/bar");
  bar.setProgress(hero.heroExp, neededExp);

  const int quality = HeroProxy::getHeroConfigInfo(hero.heroId).num("color");
  TextureManager::updateImageView(find("middlePanel/content/talentImg"),
                                  fmt::format("images/hero/talent{}.png", quality));
  setText("middlePanel/content/talentLab", HeroFacts::talent(hero.heroId));

  HeroFacts::showAttributes(lines_, HeroProxy::getAttrsWithTreasures(hero, curPos_));
  lines_[COMMAND].value.setText(std::to_string(HeroProxy::getHeroCommandNumWithData(hero)));
  lines_[FIRST_ATTACK].value.setText(std::to_string(HeroProxy::getFirstnumFromData(hero)));
}

// ---- leafing

void HeroPanel::slideCard(int direction) {
  Node& in = cards_[size_t(frontCard_)].root;
  Node& out = cards_[size_t(1 - frontCard_)].root;
  for (Node* card : {&in, &out}) card->stopActions(kCardAction);  // they may still slide from the last time
  for (Node* detail : details_) {
    detail->stopActions(kLineAction);
    detail->setOpacity(0);
  }

  in.setVisible(true);
  out.setVisible(direction != 0);
  in.setPosition(cardHome_ + kCardDistance * float(direction), in.y());
  if (direction == 0) return showDetails(0);

  auto glide = [&](float x) { return act::ease(act::Curve::BackOut, act::moveTo(kSlideTime, {x, in.y()})); };
  out.setPosition(cardHome_, out.y());
  out.run(act::sequence(glide(cardHome_ - kCardDistance * float(direction)), act::hide()), kCardAction);
  in.run(act::sequence(glide(cardHome_), act::call(handler(this, [this, direction] { showDetails(direction); }))),
         kCardAction);
}

void HeroPanel::showDetails(int direction) {
  constexpr float distance = 50;
  constexpr float stagger = 0.05f, time = 0.2f;  // seconds
  const int side = direction == 0 ? 1 : direction;
  for (size_t i = 0; i < details_.size(); ++i) {
    Node& detail = *details_[i];
    detail.setX(detailHomes_[i] + distance * float(side));
    detail.run(act::sequence(act::delay(stagger * float(i + 1)),
                             act::together(act::moveTo(time, {detailHomes_[i], detail.y()}), act::fadeIn(time))),
               kLineAction);
  }
}

// Leafs through the open places, leaving out the others.
void HeroPanel::leaf(int direction, Turn turn) {
  auto open = proxy<HeroProxy>().getUnlockPos();
  int next = curPos_;
  do {
    next = inRing(next + direction, HeroProxy::ITEM_COUNT);
  } while (next != curPos_ && !open[size_t(next) - 1]);
  if (next != curPos_) choosePost(next, turn == SLIDING ? direction : 0);
}

void HeroPanel::onArrow(int direction) { leaf(direction, chosenHero() ? SLIDING : AT_ONCE); }

void HeroPanel::onCard(const Tap& tap) {
  if (tap.direction == 0 && chosenHero()) module().show<HeroInfoPanel>(curPos_);
}

// Follows a finger that was put down on the card, even if it leaves the card on its way.
FollowsFinger HeroPanel::onSwipe(const TouchEvent& event) {
  constexpr float leastSwipe = 10;
  const int direction = event.swipeDirection(leastSwipe);
  if (event.kind == TouchEvent::Release && direction != 0) leaf(-direction, SLIDING);
  return event.node->hitTest(event.start);
}

// Only a swipe on the card itself slides it.
void HeroPanel::onMiddle(const Tap& tap) {
  if (tap.direction != 0) leaf(-tap.direction, AT_ONCE);
}

void HeroPanel::onPost(int post) {
  if (!HeroPost::isUnlockedOrSay(post)) return;
  choosePost(post, 0);
  if (!chosenHero()) showChangePanel();
}

// ---- choosing a hero

void HeroPanel::showChangePanel() {
  wasPlaceEmpty_ = !chosenHero();
  heroes_.updateView(UIHeroPanel::Mode::Battle, curPos_);
  showList(true);
  // If all heroes stand in the lineup already, the list can only take them off: nobody is left for the empty place.
  const auto& heroes = proxy<HeroProxy>();
  // 没有空闲的武将，可以去酒馆寻访
  if (wasPlaceEmpty_ && !heroes.getAllHeroData().empty() && heroes.getUnAddHero().empty()) say(290084);
}

void HeroPanel::showList(bool isShown) {
  heroes_.getPanelRoot().setVisible(isShown);
  for (Node* part : {&topPanel_, &middlePanel_}) part->setVisible(!isShown);
  for (Node* part : {&bottomPanel_, &hint_}) part->setVisible(false);
  setTitleImg(isShown ? "heroChoose" : "hero");
}

// The answer may be about a place whose list the player has left meanwhile.
void HeroPanel::onPlaced() {
  if (heroes_.isOwnAnswer()) closeList();
}

void HeroPanel::closeList() {
  if (!isChoosing()) return;
  showList(false);
  drawPosts();
  choosePost(curPos_, 0);
}

void HeroPanel::onClosePanelHandler() {
  if (!isChoosing()) return module().hideSelf();
  closeList();
  // If the place stays empty, the next one is shown. It slides in, though it doesn't after an arrow at an empty place.
  if (wasPlaceEmpty_ && !chosenHero()) leaf(1, SLIDING);
}

// ---- where the buttons lead

void HeroPanel::onTrain() {
  if (const HeroInfo* hero = chosenHero())
    GameUi::current().openModule(Modules::HeroTrainModule, {.heroDbId = hero->heroDbId, .isLineup = true});
}

void HeroPanel::onOrigins() {
  if (const HeroInfo* hero = chosenHero())
    say(290054, HeroProxy::getHeroName(hero->heroId).name, HeroFacts::comesFrom(hero->heroId));  // {}：{}
}

void HeroPanel::onRearrange() { module().show<HeroTeamPanel>(); }

void HeroPanel::onMansion() {
  if (GameUi::current().isModuleShow(Modules::HeroHallModule)) return module().hideSelf();
  GameUi::current().openModule(Modules::HeroHallModule);
}

void HeroPanel::onPokedex() { GameUi::current().openModule(Modules::HeroPokedexModule); }

void HeroPanel::onTreasures() {
  if (proxy<RoleProxy>().isOpenOrSay(FunctionId::TREASURES))
    GameUi::current().openModule(Modules::HeroTreaWarehouseModule);
}
