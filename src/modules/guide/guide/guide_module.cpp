#include "modules/guide/guide/guide_module.h"

#include "component/screen/effects.h"
#include "component/screen/game_layer.h"
#include "framework/string_utils.h"
#include "framework/timer_manager.h"
#include "game/agreed_price.h"
#include "game/audio_manager.h"
#include "game/game_config.h"
#include "game/game_ui.h"
#include "game/guide_manager.h"
#include "game/modules/city.h"
#include "game/modules/guide.h"
#include "game/modules/war.h"
#include "game/modules/world.h"
#include "game/net_channel.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/player/task_proxy.h"
#include "game/proxy/war/battle_proxy.h"
#include "game/proxy/war/dungeon_proxy.h"
#include "game/say.h"
#include "game/text_words.h"
#include "game/way_home.h"
#include "modules/city/main_scene/main_scene_panel.h"
#include "modules/guide/guide/guide_actions.h"
#include "modules/guide/guide/guide_target.h"
#include "platform/core/cause.h"
#include "platform/core/fault.h"
#include "platform/core/log.h"
#include "platform/scene/action.h"

namespace {

constexpr double kTick = 30;                                    // ms between two looks for the target
constexpr double kOpenScreenAfter = 5000, kGiveUpAfter = 9000;  // ms without the target
constexpr int kFirstChapter = 101;
constexpr int kMostTries = 2;  // how often a step may be left for another before the guide ends

// Whether the button that ends the guide stands over this screen as it does over the city and the map. In a battle it
// does, so that it is already where it belongs when the player leaves the battle.
bool isHomeOrFight(std::string_view module) { return isHome(module) || module == Modules::BattleModule.name; }

// Whether a building's page, a camp's or a popup lies over the city or the map.
bool isPageOpen() {
  return std::ranges::any_of(std::array{Modules::MainSceneModule.name, Modules::MapModule.name}, [](auto name) {
    const BasicModule* home = BasicModule::getModule(name);
    return home && home->isOpen() && home->hasPageOpen();
  });
}

bool isTaskDone() {
  const TaskInfo* task = proxy<TaskProxy>().getMainTaskListByType(TaskInfo::MAIN_LINE);
  return task && task->state == TaskInfo::FINISHED;
}

bool isStageWon(int place) {
  const DungeonDetailInfo* chapter = proxy<DungeonProxy>().getDungeonById(kFirstChapter);
  return chapter && int(chapter->eventInfo.size()) >= place && chapter->eventInfo[size_t(place - 1)].star > 0;
}

}  // namespace

GuidePanel::Kind GuidePanel::kindOf(std::string_view name) {
  constexpr std::pair<std::string_view, Kind> kinds[] = {{"click", Kind::CLICK},   {"claim", Kind::CLAIM},
                                                         {"scroll", Kind::SCROLL}, {"plot", Kind::PLOT},
                                                         {"jump", Kind::JUMP},     {"battle", Kind::BATTLE}};
  for (const auto& [known, kind] : kinds)
    if (known == name) return kind;
  reportFault("a guide's step of no kind: " + std::string(name));
  return Kind::JUMP;
}

GuidePanel::GuidePanel(const PanelPlace& place) : BasicPanel(place) {
  onHarmlessTap(getPanelRoot(), &GuidePanel::onTouch, {}, {.mute = true});
  onHarmlessTap(skipBtn_, &GuidePanel::onSkip);
  listen(AppEvent::PROXY_BATTLE_END, &GuidePanel::onBattleEnd);

  Effects::play("rgb-xszy", ring_);
  Effects::play("rgb-xszy-shou", find("marker/ring/hand"));
  marker_.setPosition(getPanelRoot().width() / 2, getPanelRoot().height() / 2);
}

void GuidePanel::begin() {
  step_ = GuideManager::getStep();
  if (!step_) return placeSkip(nullptr);  // a guide's first step comes after a pause; touches are taken already

  kind_ = kindOf(step_.text("kind"));
  state_ = State::WAITING;
  timeInState_ = 0;
  if (kind_ != Kind::BATTLE) isBattleOver_ = false;  // a battle's step is about the fight that the one before begins

  talk_.end();
  for (const char* part : {"marker/hintBg", "marker/hintTxt"}) find(part)->setVisible(false);

  runGuideActions(step_.text("before"));
  placeSkip(target());
  TimerManager::add(kTick, handler(this, &GuidePanel::look));
}

void GuidePanel::onHideHandler() {
  TimerManager::remove(handler(this, &GuidePanel::look));
  state_ = State::DONE;
  talk_.end();
  marker_.setVisible(false);
}

// ---- waiting for what the step points at

// What the player is to press, or to be shown; null: it isn't there.
Node* GuidePanel::target() const {
  if (kind_ == Kind::SCROLL) return guideWidget(GuideManager::getNextStep(), "widget");
  return isPress() ? guideWidget(step_, "widget") : nullptr;
}

void GuidePanel::look() {
  if (state_ == State::DONE) return;
  Node* widget = target();
  placeSkip(widget);  // also while the guide is held up: it is seen all the same
  if (state_ == State::SHOWN && !GuideManager::hasLink()) return follow(nullptr);  // the hand comes back with the link
  if (GuideManager::isHeldUp()) return;
  if (!GuideManager::noteAnswer() && state_ != State::SHOWN) return;  // the next press would be refused

  timeInState_ += kTick;
  if (kind_ == Kind::BATTLE) return awaitBattle();
  if (state_ == State::SHOWN) return follow(widget);

  // The main task that the step leads to may have been done while the link was cut.
  const int stepIfDone = step_.num("done");
  if (stepIfDone != 0 && isTaskDone()) return goTo(stepIfDone);
  // The server has refused to speed up the training of men whom the next fight needs: the player asks once more.
  if (tries() == 0 && GuideManager::isStillTraining()) return tryInstead(GuideManager::getPreviousStep().num("step"));
  if (isPast()) return finish();

  if (!widget && (isPress() || kind_ == Kind::SCROLL)) return wait();
  if (kind_ == Kind::CLAIM && !isTaskDone()) return;
  if (kind_ == Kind::PLOT && GameLayer::isMask()) return;  // the screen that the talk is about slides in

  if (state_ == State::WAITING) timeInState_ = 0;
  state_ = State::FOUND;
  const int pause = step_.num("pre");  // ms
  if (timeInState_ >= pause) draw(widget);
}

// Called while the step is shown: the ring stays on its widget.
void GuidePanel::follow(Node* widget) {
  constexpr double longestScroll = 2000;  // ms; a popup over the city may hold it up
  if (kind_ == Kind::SCROLL && timeInState_ > longestScroll) return finish();
  if (!isPress()) return;
  if (widget) return point(*widget);

  state_ = State::WAITING;  // the widget was drawn anew, or is gone
  timeInState_ = 0;
  marker_.setVisible(false);
}

// Whether the step is done already: by the last press, by itself, or before the client was closed.
bool GuidePanel::isPast() const {
  constexpr double untilTold = 1000;  // ms in which the server may tell that the task is done
  if (kind_ == Kind::CLAIM && !isTaskDone() && timeInState_ > untilTold) return true;
  // `next`: the widget or the screen to which the press leads.
  return isPress() && (GuideManager::isGranted(step_) || guideWidget(step_, "next") ||
                       GameUi::current().isModuleShow(step_.text("next")));
}

void GuidePanel::wait() {
  state_ = State::WAITING;
  const bool isTimeForScreen = timeInState_ >= kOpenScreenAfter && timeInState_ < kOpenScreenAfter + kTick;  // once
  if (isTimeForScreen) GuideManager::openScreen(step_);
  if (timeInState_ >= kGiveUpAfter) help();
}

int& GuidePanel::tries() { return tries_[{GuideManager::getCurGuideId(), step_.num("step")}]; }

void GuidePanel::goTo(int step) {
  state_ = State::DONE;
  GuideManager::goTo(step);
}

void GuidePanel::tryInstead(int step) {
  const bool mayTry = tries() < kMostTries;
  ++tries();
  if (mayTry) {
    goTo(step);
  } else {
    GuideManager::skipGuide();
  }
}

// For a step whose target doesn't come. The guide goes back to an earlier step, from which the target can be reached
// again, or that asks once more for what the server has refused. If that hasn't helped, it leaves this step out, and if
// it comes back here all the same, it ends.
//
// A step's returnStep is where its guide goes on after the client was closed, its reconnectStep after a lost link.
void GuidePanel::help() {
  const int step = step_.num("step");
  int back = step_.num("returnStep");
  logger::warn("guide {}: step {} found nothing to point at", GuideManager::getCurGuideId(), step);

  if (back == step && GuideManager::isRefused()) back = GuideManager::getPreviousStep().num("reconnectStep");
  const bool canGoBack = tries() == 0 && 0 < back && back < step;
  tryInstead(canGoBack ? back : step + 1);
}

// Waits for the server's word on the end of the battle. While the battle is open, the guide is held up and no time
// counts. A fight that never began or was lost is fought again, where the next steps need the victory. With too few men
// the player would lose again and again, and energy each time: the guide ends.
void GuidePanel::awaitBattle() {
  constexpr double patience = 8000, pause = 600;  // ms
  if (timeInState_ < (isBattleOver_ ? pause : patience)) return;

  const int stageToWin = step_.num("arg");  // 0: any end of the battle will do
  const bool isWon = isBattleOver_ && (stageToWin == 0 || isStageWon(stageToWin));
  isBattleOver_ = false;
  if (isWon) {
    finish();
  } else {
    tryInstead(step_.num("reconnectStep"));
  }
}

// ---- what it shows

void GuidePanel::draw(Node* widget) {
  state_ = State::SHOWN;
  timeInState_ = 0;

  if (kind_ == Kind::PLOT) {
    marker_.setVisible(false);
    talk_.begin(step_.cells<std::string>("lines"));
    say();
  } else if (kind_ == Kind::SCROLL) {
    marker_.setVisible(false);
    scroll();
  } else if (kind_ == Kind::JUMP) {
    GuideManager::openScreen(GuideManager::getNextStep());
    finish();
  } else {
    marker_.setVisible(true);
    auto hints = StringUtils::splitString(step_.text("info"), "|");  // the second is for a stage that isn't open yet
    auto [chapter, place] = proxy<TaskProxy>().getGuideDungeonInfo();
    bool isAhead = hints.size() > 1 && proxy<DungeonProxy>().getDungeonOpenNum(chapter) < place;
    hint_.setText(hints.empty() ? "" : hints[isAhead ? 1 : 0]);

    bringIntoView(*widget);
    setOut(*widget);
    point(*widget);
  }
}

void GuidePanel::scroll() {
  Row next = GuideManager::getNextStep();
  auto* city = dynamic_cast<MainScenePanel*>(moduleOfGuide(next)->getPanel(next.text("panel")));
  Node* building = guideWidget(next, "widget");
  if (!city || !building) return finish();
  city->moveToBuildingPanel(*building, handler(this, &GuidePanel::finish));
}

// The button that ends the guide lies where screens have their close button, but in the city and on the map below the
// bars, between their buttons. It goes aside when it would cover what is to be pressed.
void GuidePanel::placeSkip(const Node* target) {
  constexpr float edge = 44, gapX = 300, head = 38, belowBars = 170, reachX = 130, reachY = 90;
  const bool isOutside = ModuleRegistry::current()->showsOnly(isHomeOrFight) && !isPageOpen();

  const float right = getPanelRoot().width() - edge;
  const float y = getPanelRoot().height() - (isOutside ? belowBars : head);
  const float x = isOutside ? gapX : right;
  const float aside = isOutside ? right : edge;

  const Vec2 toPress = target ? centreOf(*target) : Vec2{};
  const bool isCovered = target && std::abs(toPress.x - x) < reachX && std::abs(toPress.y - y) < reachY;
  skipBtn_.setPosition(isCovered ? aside : x, y);
}

// The ring is smaller on what is small, and quicker on a long way.
void GuidePanel::setOut(const Node& widget) {
  constexpr float largeHeight = 197, smallScale = 0.8f, shortWay = 300, longWay = 600;
  ring_.setScale(widget.height() > largeHeight ? 1 : smallScale);

  const float way = (centreOf(widget) - marker_.position()).length();
  ringSpeed_ = 1400;
  if (way < longWay) ringSpeed_ = 1050;
  if (way < shortWay) ringSpeed_ = 700;
}

// The ring glides to the widget and stays on it while that moves.
void GuidePanel::point(Node& widget) {
  Vec2 to = centreOf(widget);
  Vec2 way = to - marker_.position();
  if (ringSpeed_ == 0) return marker_.setPosition(to);

  const float nextPart = ringSpeed_ * float(kTick) / 1000;
  if (way.length() > nextPart) return marker_.setPosition(marker_.position() + way * (nextPart / way.length()));

  marker_.setPosition(to);
  ringSpeed_ = 0;
  showHint();
}

void GuidePanel::showHint() {
  constexpr float distance = 110, margin = 44, leastWidth = 200;
  const Vec2 ring = marker_.position();
  float width = std::max(leastWidth, hint_.width() + margin);
  float half = width / 2;
  float screenWidth = getPanelRoot().width();

  const bool isHigh = ring.y > getPanelRoot().height() * 0.6f;
  int side = step_.num("arrowDir");  // 1: above the ring, -1: below it, 0: wherever there is more room
  if (side == 0) side = isHigh ? -1 : 1;
  Vec2 place{std::clamp(ring.x, half, screenWidth - half) - ring.x, distance * float(side)};

  hintBg_.setSize(width, hintBg_.height());
  for (Node* part : std::initializer_list<Node*>{&hintBg_, &hint_}) {
    part->setPosition(place);
    part->setVisible(true);
    part->setOpacity(0);
    part->run(act::fadeIn(0.3f));
  }
}

void GuidePanel::say() {
  if (!talk_.sayNext()) finish();
}

// ---- the player's touch

void GuidePanel::onTouch() {
  if (!GameConfig::run().isConnected) return NetChannel::offerLink();
  if (state_ != State::SHOWN || GuideManager::isHeldUp()) return;
  if (kind_ == Kind::PLOT) {
    if (talk_.isEntering()) return;
    AudioManager::playEffect("Button");
    say();
  } else if (ringSpeed_ == 0 && kind_ != Kind::SCROLL) {
    press();
  }
}

// Lists and maps are drawn anew at any time: the widget is looked up again.
void GuidePanel::press() {
  Node* widget = guideWidget(step_, "widget");
  if (!widget) return;

  const int arg = step_.num("arg");  // for the widget's screen, such as how many soldiers to recruit
  const auto argument = arg != 0 ? std::optional(arg) : std::nullopt;
  const bool isWired = Taps::isWired(*widget);

  GuideManager::beginPress();
  AgreedByPlayer agreed(AgreedPrice::readElsewhere());  // to whatever it costs: the guide has told the player to press
  constexpr bool silent = true;                         // the guide has a sound of its own
  auto answer = Taps::press(*widget, argument, silent);
  if (isWired && !answer) return;  // locked by the last press: the next touch will do
  AudioManager::playEffect("Button");

  constexpr int campaignGuide = 105;  // its next step lies inside the chapter
  const bool isChapterShut = answer == TapAnswer::Shut;
  if (isChapterShut && GuideManager::getCurGuideId() == campaignGuide) return GuideManager::skipGuide();
  finish();
}

void GuidePanel::onSkip() { Question::ask(this, &GuidePanel::endOffer); }

std::optional<Offer> GuidePanel::endOffer() const {
  int guide = GuideManager::getCurGuideId();
  if (guide == 0) return {};
  const bool isFirst = guide == GuideManager::EndGuideId;  // whose end brings a new player's gift
  return Offer{.key = {guide},
               // 跳过新手引导？ / 跳过本次引导？
               .content = TextWords::get(isFirst ? 113 : 130),
               .onYes = handler(&GuideManager::skipGuide)};
}

void GuidePanel::finish() {
  if (state_ == State::DONE) return;
  state_ = State::DONE;
  if (kind_ == Kind::JUMP || kind_ == Kind::BATTLE) AudioManager::playEffect("Button");  // as if it were pressed

  talk_.end();
  hint_.setVisible(false);
  hintBg_.setVisible(false);
  marker_.setVisible(false);

  runGuideActions(step_.text("after"));
  GuideManager::nextAction();
}

GuideModule::GuideModule() {
  uiLayerName = ModuleLayer::UI_TOP_LAYER;
  isFullScreen = false;
  addPanels<GuidePanel>();
}

void GuideModule::onOpenModule(const ExtraMsg&) {
  setLocalZOrder(UI_Z_ORDER_SEC_TOP);
  getPanel<GuidePanel>().begin();
}

void GuideModule::onOpenedAgain(const ExtraMsg&) { getPanel<GuidePanel>().begin(); }

// Otherwise the guide would go on looking for its target, and open the screen again that the player has closed.
void GuideModule::onHideModule() { getPanel<GuidePanel>().hideAtOnce(); }
