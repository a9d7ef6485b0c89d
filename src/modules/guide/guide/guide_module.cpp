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

constexpr double kTick = 30;                                    // ms between two calls of updateStep()
constexpr double kOpenScreenAfter = 5000, kGiveUpAfter = 9000;  // ms without the target
constexpr int kMostDetours = 2;  // how often a step may be left for another before the guide ends

// Whether the button that ends the guide has the same place over this screen as over the city and the map. A battle
// counts, too, so that the button is already in that place when the player leaves the battle.
bool isHomeOrFight(std::string_view module) { return isHome(module) || module == Modules::BattleModule.name; }

// Whether a building's page, a camp's or a popup lies over the city or the map.
bool isPageOpen() {
  auto hasPage = [](std::string_view name) {
    const BasicModule* home = BasicModule::getModule(name);
    return home && home->isOpen() && home->hasPageOpen();
  };
  return hasPage(Modules::MainSceneModule.name) || hasPage(Modules::MapModule.name);
}

// The home city, if the step points at something in it.
MainScenePanel* cityOf(const Row& step) {
  return dynamic_cast<MainScenePanel*>(moduleOfGuide(step)->getPanel(step.text("panel")));
}

bool isMainTaskDone() {
  const TaskInfo* task = proxy<TaskProxy>().getMainTaskListByType(TaskInfo::MAIN_LINE);
  return task && task->state == TaskInfo::FINISHED;
}

bool isStageWon(int place) {
  const DungeonDetailInfo* chapter = proxy<DungeonProxy>().getDungeonById(DungeonProxy::FIRST_CHAPTER);
  if (!chapter || int(chapter->eventInfo.size()) < place) return false;
  return chapter->eventInfo[size_t(place - 1)].star > 0;
}

}  // namespace

GuidePanel::Kind GuidePanel::kindOf(std::string_view name) {
  constexpr std::pair<std::string_view, Kind> kinds[] = {{"click", Kind::CLICK},   {"claim", Kind::CLAIM},
                                                         {"scroll", Kind::SCROLL}, {"plot", Kind::PLOT},
                                                         {"jump", Kind::JUMP},     {"battle", Kind::BATTLE}};
  for (const auto& [kindName, kind] : kinds)
    if (kindName == name) return kind;
  reportFault("a guide's step of no kind: " + std::string(name));
  return Kind::JUMP;
}

GuidePanel::GuidePanel(const PanelPlace& place) : BasicPanel(place) {
  onTap(getPanelRoot(), &GuidePanel::onTouch, {}, {.mute = true});
  onTap(skipBtn_, &GuidePanel::onSkip);
  listen(AppEvent::PROXY_BATTLE_END, &GuidePanel::onBattleEnd);

  Effects::play("rgb-xszy", ring_);
  Effects::play("rgb-xszy-shou", find("marker/ring/hand"));
  marker_.setPosition(getPanelRoot().middle());
}

void GuidePanel::beginStep() {
  step_ = GuideManager::getStep();
  if (!step_) return placeSkipButton(nullptr);  // the first step follows after a pause, but touches are taken already

  kind_ = kindOf(step_.text("kind"));
  state_ = State::WAITING;
  timeInState_ = 0;
  if (kind_ != Kind::BATTLE) isBattleOver_ = false;  // a BATTLE step waits for the fight that the step before it begins

  talk_.end();
  hintBg_.setVisible(false);
  hint_.setVisible(false);

  runGuideActions(step_.text("before"));
  placeSkipButton(target());
  TimerManager::add(kTick, handler(this, &GuidePanel::updateStep));
}

void GuidePanel::onHideHandler() {
  TimerManager::remove(handler(this, &GuidePanel::updateStep));
  state_ = State::DONE;
  talk_.end();
  marker_.setVisible(false);
}

// ---- waiting for what the step points at

// What the player is to press, or to be shown; null: it isn't there.
Node* GuidePanel::target() const {
  if (kind_ == Kind::SCROLL) return guideWidget(GuideManager::getNextStep(), "widget");
  return isPressStep() ? guideWidget(step_, "widget") : nullptr;
}

void GuidePanel::updateStep() {
  if (state_ == State::DONE) return;
  Node* widget = target();
  placeSkipButton(widget);  // also while the guide is held up, since the button is visible then, too
  const bool isLinkLost = !GuideManager::hasLink();
  const bool isWidgetGone = isPressStep() && !widget;
  // Hides the hand even while an effect holds the guide up. It comes back with the link or the widget.
  if (state_ == State::SHOWN && (isLinkLost || isWidgetGone)) return followWidget(nullptr);
  if (GuideManager::isHeldUp()) return;
  const bool isAnswered = GuideManager::noteAnswer();
  if (!isAnswered && state_ != State::SHOWN) return;  // the server would refuse the next press

  timeInState_ += kTick;
  if (kind_ == Kind::BATTLE) return awaitBattle();
  if (state_ == State::SHOWN) return followWidget(widget);

  // The main task that the step leads to may have been done while the link was cut.
  const int stepIfDone = step_.num("done");
  if (stepIfDone != 0 && isMainTaskDone()) return goTo(stepIfDone);
  // If the server has refused to speed up the training of men whom the next fight needs, the player asks once more.
  const bool mustAskAgain = detours() == 0 && GuideManager::isStillTraining();
  if (mustAskAgain) return detourTo(GuideManager::getPreviousStep().num("step"));
  if (isStepDone()) return finishStep();

  if (!widget && (isPressStep() || kind_ == Kind::SCROLL)) return waitForWidget();
  if (kind_ == Kind::CLAIM && !isMainTaskDone()) return;
  if (kind_ == Kind::PLOT && GameLayer::isMask()) return;  // the screen that the talk is about is still sliding in

  if (isPressStep() && !bringCityTo(*widget)) return;

  if (state_ == State::WAITING) timeInState_ = 0;
  state_ = State::FOUND;
  const int pause = step_.num("pre");  // ms
  if (timeInState_ >= pause) showStep(widget);
}

// Called while the step is shown: keeps the ring on the step's widget.
void GuidePanel::followWidget(Node* widget) {
  constexpr double longestScroll = 2000;  // ms; a popup over the city may hold it up
  if (kind_ == Kind::SCROLL && timeInState_ > longestScroll) return finishStep();
  if (!isPressStep()) return;
  if (widget) return moveRing(*widget);

  state_ = State::WAITING;  // for the widget, which was drawn anew or is gone
  timeInState_ = 0;
  marker_.setVisible(false);
}

// Whether the step is done already: by the last press, by itself, or before the client was closed.
bool GuidePanel::isStepDone() const {
  constexpr double answerTime = 1000;  // ms in which the server may tell the client that the task is done
  if (kind_ == Kind::CLAIM && !isMainTaskDone() && timeInState_ > answerTime) return true;
  if (!isPressStep()) return false;
  if (GuideManager::isGranted(step_)) return true;
  // `next` is the widget or the screen to which the press leads.
  return guideWidget(step_, "next") || GameUi::current().isModuleShow(step_.text("next"));
}

void GuidePanel::waitForWidget() {
  state_ = State::WAITING;
  const bool opensScreen = timeInState_ >= kOpenScreenAfter && timeInState_ < kOpenScreenAfter + kTick;  // true once
  if (opensScreen) GuideManager::openScreen(step_);
  if (timeInState_ >= kGiveUpAfter) leaveStuckStep();
}

int& GuidePanel::detours() { return detours_[{GuideManager::getCurGuideId(), step_.num("step")}]; }

void GuidePanel::goTo(int step) {
  state_ = State::DONE;
  GuideManager::goTo(step);
}

void GuidePanel::detourTo(int step) {
  const bool mayTry = detours() < kMostDetours;
  ++detours();
  if (mayTry) {
    goTo(step);
  } else {
    GuideManager::skipGuide();
  }
}

// If the target of a step doesn't come, the guide goes back to an earlier step, from which the target can be reached
// again, or that asks once more for what the server has refused. If that hasn't helped, it leaves this step out, and if
// it comes back here all the same, it ends.
//
// A step's returnStep is where its guide goes on after the client was closed, its reconnectStep after a lost link.
void GuidePanel::leaveStuckStep() {
  const int step = step_.num("step");
  int earlierStep = step_.num("returnStep");
  logger::warn("引导{}：第{}步没有找到所指的目标", GuideManager::getCurGuideId(), step);

  if (earlierStep == step && GuideManager::isRefused())
    earlierStep = GuideManager::getPreviousStep().num("reconnectStep");
  const bool canGoBack = detours() == 0 && 0 < earlierStep && earlierStep < step;
  detourTo(canGoBack ? earlierStep : step + 1);
}

// Waits until the server knows that the battle is over. While the battle's screen is open, the guide is held up and no
// time counts. A fight that never began is fought again, and so is a lost one if the next steps need the victory. After
// kMostDetours times the guide ends: with too few men the player would lose energy again and again.
void GuidePanel::awaitBattle() {
  constexpr double longestWait = 8000;      // ms for a battle that hasn't ended
  constexpr double pauseAfterBattle = 600;  // ms
  if (timeInState_ < (isBattleOver_ ? pauseAfterBattle : longestWait)) return;

  const int stageToWin = step_.num("arg");  // 0: any end of the battle will do
  const bool isWon = isBattleOver_ && (stageToWin == 0 || isStageWon(stageToWin));
  isBattleOver_ = false;
  if (isWon) {
    finishStep();
  } else {
    detourTo(step_.num("reconnectStep"));
  }
}

// ---- what it shows

void GuidePanel::showStep(Node* widget) {
  state_ = State::SHOWN;
  timeInState_ = 0;

  if (kind_ == Kind::PLOT) {
    marker_.setVisible(false);
    talk_.begin(step_.cells<std::string>("lines"));
    sayNextLine();
  } else if (kind_ == Kind::SCROLL) {
    marker_.setVisible(false);
    scrollCity(*widget);
  } else if (kind_ == Kind::JUMP) {
    GuideManager::openScreen(GuideManager::getNextStep());
    finishStep();
  } else {
    marker_.setVisible(true);
    auto hints = StringUtils::splitString(step_.text("info"), "|");  // the second is for a stage that isn't open yet
    auto [chapter, place] = proxy<TaskProxy>().getGuideDungeonInfo();
    const bool isStageClosed = hints.size() > 1 && proxy<DungeonProxy>().getDungeonOpenNum(chapter) < place;
    const size_t hintIndex = isStageClosed ? 1 : 0;
    hint_.setText(hints.empty() ? "" : hints[hintIndex]);

    bringIntoView(*widget);
    startRing(*widget);
    moveRing(*widget);
  }
}

// After a new login the city shows its centre, and the place that the step points at may lie outside the screen. Returns
// whether the widget is in sight.
bool GuidePanel::bringCityTo(Node& widget) {
  const Rect screen{0, 0, getPanelRoot().width(), getPanelRoot().height()};
  MainScenePanel* city = cityOf(step_);
  if (!city || screen.contains(centreOf(widget))) return true;

  city->moveToBuildingPanel(widget);
  return false;
}

void GuidePanel::scrollCity(Node& building) {
  MainScenePanel* city = cityOf(GuideManager::getNextStep());
  if (!city) return finishStep();
  city->moveToBuildingPanel(building, handler(this, &GuidePanel::finishStep));
}

// The button that ends the guide lies where screens have their close button, but in the city and on the map below the
// bars, between their buttons. It goes aside when it would cover what is to be pressed.
void GuidePanel::placeSkipButton(const Node* target) {
  constexpr float edge = 44, gapX = 300, head = 38, belowBars = 170, reachX = 130, reachY = 90;
  const bool isOutside = ModuleRegistry::current()->showsOnly(isHomeOrFight) && !isPageOpen();

  const float right = getPanelRoot().width() - edge;
  const float y = getPanelRoot().height() - (isOutside ? belowBars : head);
  const float x = isOutside ? gapX : right;
  const float otherX = isOutside ? right : edge;

  const Vec2 centre = target ? centreOf(*target) : Vec2{};
  const bool wouldCover = target && std::abs(centre.x - x) < reachX && std::abs(centre.y - y) < reachY;
  skipBtn_.setPosition(wouldCover ? otherX : x, y);
}

// Sets the ring's size and speed: it is smaller for a small widget, and quicker if the widget is far away.
void GuidePanel::startRing(const Node& widget) {
  constexpr float largeHeight = 197, smallScale = 0.8f, shortDistance = 300, longDistance = 600;
  ring_.setScale(widget.height() > largeHeight ? 1 : smallScale);

  const float distance = (centreOf(widget) - marker_.position()).length();
  ringSpeed_ = 1400;
  if (distance < longDistance) ringSpeed_ = 1050;
  if (distance < shortDistance) ringSpeed_ = 700;
}

// The ring glides to the widget, and then stays on it wherever the widget moves.
void GuidePanel::moveRing(Node& widget) {
  const Vec2 destination = centreOf(widget);
  const Vec2 path = destination - marker_.position();
  if (ringSpeed_ == 0) return marker_.setPosition(destination);

  const float stepLength = ringSpeed_ * float(kTick) / 1000;
  const float distance = path.length();
  if (distance > stepLength) return marker_.setPosition(marker_.position() + path * (stepLength / distance));

  marker_.setPosition(destination);
  ringSpeed_ = 0;
  showHint();
}

void GuidePanel::showHint() {
  constexpr float distance = 110, margin = 44, leastWidth = 200;
  const Vec2 ring = marker_.position();
  const float width = std::max(leastWidth, hint_.width() + margin);
  const float halfWidth = width / 2;
  const float screenWidth = getPanelRoot().width();
  const float x = std::clamp(ring.x, halfWidth, screenWidth - halfWidth);

  const bool isHigh = ring.y > getPanelRoot().height() * 0.6f;
  int direction = step_.num("arrowDir");  // 1: above the ring, -1: below it, 0: wherever there is more room
  if (direction == 0) direction = isHigh ? -1 : 1;
  const Vec2 place{x - ring.x, distance * float(direction)};

  hintBg_.setSize(width, hintBg_.height());
  for (Node* part : std::initializer_list<Node*>{&hintBg_, &hint_}) {
    part->setPosition(place);
    part->setVisible(true);
    part->setOpacity(0);
    part->run(act::fadeIn(0.3f));
  }
}

void GuidePanel::sayNextLine() {
  const bool wasLineLeft = talk_.sayNext();
  if (!wasLineLeft) finishStep();
}

// ---- the player's touch

void GuidePanel::onTouch() {
  if (!GameConfig::run().isConnected) return NetChannel::offerLink();
  if (state_ != State::SHOWN || GuideManager::isHeldUp()) return;
  if (kind_ == Kind::PLOT) {
    if (talk_.isEntering()) return;
    AudioManager::playEffect("Button");
    sayNextLine();
  } else if (ringSpeed_ == 0 && kind_ != Kind::SCROLL) {
    pressWidget();
  }
}

// Looks the widget up again, since lists and maps may be drawn anew at any time.
void GuidePanel::pressWidget() {
  Node* widget = guideWidget(step_, "widget");
  if (!widget) return;

  const int number = step_.num("arg");  // for the widget's screen, such as how many soldiers to recruit; 0: none
  const auto argument = number != 0 ? std::optional(number) : std::nullopt;
  const bool isWired = Taps::isWired(*widget);

  GuideManager::beginPress();
  AgreedByPlayer agreed(AgreedPrice::readElsewhere());  // to any price, since the guide has told the player to press
  constexpr bool silent = true;                         // the guide plays the button's sound itself
  auto answer = Taps::press(*widget, argument, silent);
  if (isWired && !answer) return;  // the button is still locked by its last press, so the player has to press again
  AudioManager::playEffect("Button");

  constexpr int campaignGuide = 105;  // whose next step lies inside the chapter
  const bool isChapterShut = answer == TapAnswer::Shut;
  if (isChapterShut && GuideManager::getCurGuideId() == campaignGuide) return GuideManager::skipGuide();
  finishStep();
}

void GuidePanel::onSkip() { Question::ask(this, &GuidePanel::skipOffer); }

std::optional<Offer> GuidePanel::skipOffer() const {
  const int guideId = GuideManager::getCurGuideId();
  if (guideId == 0) return {};
  const bool isFirst = guideId == GuideManager::EndGuideId;  // at whose end a new player gets a gift
  return Offer{.key = {guideId},
               // 跳过新手引导？ / 跳过本次引导？
               .content = TextWords::get(isFirst ? 113 : 130),
               .onYes = handler(&GuideManager::skipGuide)};
}

void GuidePanel::finishStep() {
  if (state_ == State::DONE) return;
  state_ = State::DONE;
  if (kind_ == Kind::JUMP || kind_ == Kind::BATTLE) AudioManager::playEffect("Button");  // as after a press

  talk_.end();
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
  getPanel<GuidePanel>().beginStep();
}

void GuideModule::onOpenedAgain(const ExtraMsg&) { getPanel<GuidePanel>().beginStep(); }
