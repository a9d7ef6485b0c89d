#include "modules/guide/guide/guide_module.h"

#include <fmt/core.h>

#include "component/screen/blurred_screen.h"
#include "component/screen/effects.h"
#include "component/screen/game_base_state.h"
#include "component/screen/game_layer.h"
#include "component/screen/texture_manager.h"
#include "framework/string_utils.h"
#include "framework/timer_manager.h"
#include "game/audio_manager.h"
#include "game/effect_queue_manager.h"
#include "game/game_config.h"
#include "game/module_jump_manager.h"
#include "game/modules.h"
#include "game/proxy/city/building_proxy.h"
#include "game/proxy/heroes/hero_proxy.h"
#include "game/proxy/heroes/pub_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/player/task_proxy.h"
#include "game/proxy/war/dungeon_proxy.h"
#include "game/proxy/world/bandit_dungeon_proxy.h"
#include "game/text_words.h"
#include "modules/city/main_scene/main_scene_panel.h"
#include "modules/city/toolbar/toolbar_panel.h"
#include "platform/core/log.h"
#include "platform/scene/action.h"
#include "platform/scene/scroll_view.h"

namespace {

constexpr double tick = 30;                                              // ms between two looks for the target
constexpr double offersSkip = 3000, opensScreen = 5000, givesUp = 9000;  // ms without it
constexpr int firstChapter = 101;
constexpr std::string_view heroine = "小婵", player = "主公";

struct Line {
  std::string speaker, memo;
  bool isMoved = false;  // he stands on the left, where the heroine mostly does
};
Line lineOf(std::string_view line) {
  constexpr std::string_view colon = "：";
  bool isMoved = line.starts_with("<");
  if (isMoved) line.remove_prefix(1);
  size_t end = line.find(colon);
  return {std::string(line.substr(0, end)), std::string(line.substr(end + colon.size())), isMoved};
}
std::string nameOf(const std::string& speaker) {
  return speaker == player ? proxy<RoleProxy>().getRoleName() : speaker;
}
std::string headOf(const std::string& speaker) {
  constexpr int woman = 2;
  int number = speaker == heroine ? 1 : speaker != player ? 3 : proxy<RoleProxy>().getSexByHeadId() == woman ? 6 : 5;
  return fmt::format("images/guideHeadIcon/head{}.png", number);
}

BasicModule* moduleOf(const Row& step) { return GameBaseState::current().getModule(std::string(step.text("module"))); }

bool isShown(const Node& node) {
  for (const Node* n = &node; n; n = n->parent())
    if (!n->isVisible()) return false;
  return true;
}

// A task may lead back to a chapter or a stage far behind the newest one, which lists and maps show.
void bringIntoView(Node& widget) {
  Vec2 centre{widget.width() / 2, widget.height() / 2};
  for (Node* at = widget.parent(); at; at = at->parent()) {
    auto* list = dynamic_cast<ScrollView*>(at);
    if (!list) continue;
    bool isVertical = list->direction() == ScrollView::Vertical;
    Vec2 seen = list->toLocal(widget.toWorld(centre)), place = list->inner().toLocal(widget.toWorld(centre));
    float room = isVertical ? list->height() : list->width(), shown = isVertical ? seen.y : seen.x;
    if (shown >= 0 && shown <= room) continue;
    float all = isVertical ? list->inner().height() : list->inner().width();
    float from = isVertical ? all - place.y : place.x;
    if (all > room) list->jumpTo(std::clamp((from - room / 2) / (all - room) * 100, 0.f, 100.f));
  }
}

// An empty field beside the slot that the name ends with, or any.
int emptyField(BasicModule& city, const std::string& name) {
  auto* fields = dynamic_cast<MainScenePanel*>(city.getMainPanel());
  if (!fields) return 0;
  int slot = std::atoi(name.c_str() + std::string_view("land").size());
  return slot != 0 ? fields->getOneOfAllLand(slot) : fields->getOneOfAllLand2();
}

// Where the name is one of several, the first one that is to be seen.
Node* widgetOf(const Row& step, std::string_view column) {
  BasicModule* module = moduleOf(step);
  std::string names(step.text(column));
  if (!module || !module->isVisible() || names.empty()) return nullptr;
  auto [chapter, place] = proxy<TaskProxy>().getGuideDungeonInfo();
  int open = std::min(place, std::max(1, proxy<DungeonProxy>().getDungeonOpenNum(chapter)));
  for (std::string name : StringUtils::splitString(names, "|")) {
    if (name == "chapter") name = fmt::format("panel{}", chapter);
    if (name == "stage") name = fmt::format("city{}", open);
    if (name.starts_with("land")) name = fmt::format("buildingPos{}", emptyField(*module, name));
    Node* widget = module->getWidget(step.text("panel"), name);
    if (widget && isShown(*widget)) return widget;
  }
  return nullptr;
}

bool isTaskDone() {
  const TaskInfo* task = proxy<TaskProxy>().getMainTaskListByType(TaskInfo::MAIN_LINE);
  return task && task->state == TaskInfo::FINISHED;
}
bool isStageWon(int place) {
  const DungeonDetailInfo* info = proxy<DungeonProxy>().getDungeonById(firstChapter);
  return info && int(info->eventInfo.size()) >= place && info->eventInfo[size_t(place - 1)].star > 0;
}

}  // namespace

GuidePanel::GuidePanel(const PanelPlace& place) : BasicPanel(place) {
  onTap(getPanelRoot(), &GuidePanel::onTouch, {}, {.mute = true});
  onTap(skipBtn, &GuidePanel::onSkip);
  Node& ring = find("marker/ring");
  Effects::play("rgb-xszy", ring);
  Effects::play("rgb-xszy-shou", ring);
  marker.setPosition(getPanelRoot().width() / 2, getPanelRoot().height() / 2);
}

void GuidePanel::begin() {
  step_ = GuideManager::getStep();
  if (!step_) return;
  kind_ = step_.text("kind");
  state_ = State::WAITING;
  since_ = 0;
  said_ = 0;
  endTalk();
  for (const char* part : {"marker/hintBg", "marker/hintTxt"}) find(part)->setVisible(false);
  run(step_.text("before"));
  TimerManager::add(tick, handler(this, &GuidePanel::look));
}
void GuidePanel::onHideHandler() {
  TimerManager::remove(handler(this, &GuidePanel::look));
  state_ = State::DONE;
  endTalk();
  marker.setVisible(false);
  skipBtn.setVisible(true);
}

// ---- waiting for what the step points at

// The story's scroll, a battle, or an effect that fills the screen.
bool GuidePanel::isHeldUp() const {
  const GameUi& ui = GameUi::current();
  return ui.isModuleShow(Modules::DramaModule) || ui.isModuleShow(Modules::BattleModule) || ui.isAsking() ||
         !EffectQueueManager::isComplete() || !GameConfig::run().isConnected;
}

Node* GuidePanel::target() const { return widgetOf(step_, "widget"); }

// What the last step has asked for is still to be answered: the next press would be refused. A silent server is not
// waited for.
bool GuidePanel::awaitsAnswer() {
  constexpr double longest = 5000;  // ms
  bool isAsking = proxy<BuildingProxy>().isAsking() || proxy<TaskProxy>().isAsking() || proxy<PubProxy>().isAsking() ||
                  proxy<HeroProxy>().isAsking() || proxy<DungeonProxy>().isAsking() || proxy<RoleProxy>().isAsking();
  asked_ = isAsking ? asked_ + tick : 0;
  return isAsking && asked_ < longest;
}

void GuidePanel::look() {
  if (state_ == State::DONE || isHeldUp()) return;
  if (state_ != State::SHOWN && awaitsAnswer()) return;
  since_ += tick;
  if (kind_ == "battle") return awaitBattle();
  bool isClick = kind_ == "click" || kind_ == "claim";
  Node* widget = isClick ? target() : kind_ == "scroll" ? widgetOf(GuideManager::getNextStep(), "widget") : nullptr;
  if (state_ == State::SHOWN) {
    constexpr double longestWay = 2000;  // ms; a popup over the city may hold it up
    if (kind_ == "scroll" && since_ > longestWay) return finish();
    if (!isClick) return;
    if (widget) return point(*widget);
    state_ = State::WAITING;  // it was drawn anew, or is gone
    since_ = 0;
    marker.setVisible(false);
    return;
  }
  bool isThere = widgetOf(step_, "next") || GameUi::current().isModuleShow(step_.text("next"));
  if ((isClick && isThere) || (kind_ == "claim" && !isTaskDone() && since_ > 1000)) return finish();
  if (!widget && kind_ != "plot" && kind_ != "jump") return wait();
  if (kind_ == "claim" && !isTaskDone()) return;
  if (kind_ == "plot" && GameLayer::current().isMask()) return;  // the screen that it speaks of slides in
  if (state_ == State::WAITING) {
    state_ = State::FOUND;
    since_ = 0;
  }
  if (since_ >= step_.num("pre")) draw(widget);
}

void GuidePanel::wait() {
  state_ = State::WAITING;
  if (since_ >= offersSkip) skipBtn.setVisible(true);
  if (since_ >= opensScreen && since_ < opensScreen + tick) GuideManager::openScreen(step_);
  if (since_ >= givesUp) help();
}

// From an earlier step the target can be reached again. Where that has not helped, the guide does without it.
void GuidePanel::help() {
  int step = step_.num("step"), back = step_.num("returnStep");
  bool goesBack = back > 0 && back < step && helped_ != step;
  helped_ = step;
  logger::warn("guide {}: step {} found nothing to point at", GuideManager::getCurGuideId(), step);
  state_ = State::DONE;
  GuideManager::goTo(goesBack ? back : step + 1);
}

// The server's word on the end of the battle has come. A fight that never began or was lost is fought again, where the
// next steps need the victory.
void GuidePanel::awaitBattle() {
  constexpr double refused = 8000, settled = 600;  // ms
  BasicModule* battle = GameBaseState::current().getModule(Modules::BattleModule.name);
  BasicPanel* result = battle ? battle->getPanel("BattleResultPanel") : nullptr;
  bool isOver = result && result->published("exitBtn");
  if (!isOver && since_ < refused) return;
  if (isOver && since_ < settled) return;
  if (isOver) result->unpublish("exitBtn");
  int needed = step_.num("arg");
  if (isOver && (needed == 0 || isStageWon(needed))) return finish();
  skipBtn.setVisible(true);
  state_ = State::DONE;
  GuideManager::goTo(step_.num("reconnectStep"));
}

// ---- what it shows

void GuidePanel::draw(Node* widget) {
  state_ = State::SHOWN;
  since_ = 0;
  if (kind_ == "plot") {
    marker.setVisible(false);
    beginTalk();
    say();
  } else if (kind_ == "scroll") {
    marker.setVisible(false);
    scroll();
  } else if (kind_ == "jump") {
    GuideManager::openScreen(GuideManager::getNextStep());
    finish();
  } else {
    marker.setVisible(true);
    auto hints = StringUtils::splitString(step_.text("info"), "|");  // the second one: the campaign is not yet there
    auto [chapter, place] = proxy<TaskProxy>().getGuideDungeonInfo();
    bool isAhead = hints.size() > 1 && proxy<DungeonProxy>().getDungeonOpenNum(chapter) < place;
    hint.setText(hints.empty() ? "" : hints[isAhead ? 1 : 0]);
    bringIntoView(*widget);
    isGliding_ = true;
    point(*widget);
  }
}

void GuidePanel::scroll() {
  Row next = GuideManager::getNextStep();
  auto* city = dynamic_cast<MainScenePanel*>(moduleOf(next)->getPanel(next.text("panel")));
  Node* building = widgetOf(next, "widget");
  if (!city || !building) return finish();
  city->moveToBuildingPanel(*building, handler(this, &GuidePanel::finish));
}

// The ring glides to the widget and stays on it while that moves.
void GuidePanel::point(Node& widget) {
  Vec2 to = getPanelRoot().toLocal(widget.toWorld({widget.width() / 2, widget.height() / 2}));
  Vec2 way = to - marker.position();
  if (!isGliding_) return marker.setPosition(to);
  constexpr float slow = 700, fast = 1400, near = 300;  // units a second
  float step = (way.length() < near ? slow : fast) * float(tick) / 1000;
  if (way.length() > step) return marker.setPosition(marker.position() + way * (step / way.length()));
  marker.setPosition(to);
  isGliding_ = false;
  showHint();
}

void GuidePanel::showHint() {
  constexpr float away = 110, margin = 44, least = 200;
  Vec2 at = marker.position();
  float width = std::max(least, hint.width() + margin), half = width / 2, room = getPanelRoot().width();
  int dir = step_.num("arrowDir") != 0 ? step_.num("arrowDir") : at.y > getPanelRoot().height() * 0.6f ? -1 : 1;
  Vec2 place{std::clamp(at.x, half, room - half) - at.x, away * float(dir)};
  hintBg.setSize(width, hintBg.height());
  for (Node* part : std::initializer_list<Node*>{&hintBg, &hint}) {
    part->setPosition(place);
    part->setVisible(true);
    part->setOpacity(0);
    part->run(act::fadeIn(0.3f));
  }
}

// ---- the talk

// Two who talk stand face to face. One alone speaks to the player, and what lies behind is out of focus.
void GuidePanel::beginTalk() {
  const auto& all = step_.cells<std::string>("lines");
  isAlone_ = std::ranges::all_of(all, [&](const auto& line) { return lineOf(line).speaker == lineOf(all[0]).speaker; });
  shownLines_.clear();
  lines.removeChildren();
  if (!isAlone_) return plot.setVisible(true);

  if (Frame picture = blurredScreen()) {
    auto blurred = std::make_shared<Sprite>(picture);
    blurred->setSize(talk.width(), talk.height());
    blurred->setPosition(talk.width() / 2, talk.height() / 2);
    blurred_ = &talk.addChild(std::move(blurred), -1);
  }
  talk.setVisible(true);
  talk.setOpacity(0);
  talk.run(act::fadeIn(0.2f));
  constexpr float entrance = 0.5f;
  Vec2 place{155, head.y()};
  head.stopActions();
  head.setPosition(0, place.y);
  head.run(act::ease(act::Curve::BackOut, act::moveTo(entrance, place)));
}
void GuidePanel::endTalk() {
  plot.setVisible(false);
  talk.setVisible(false);
  if (Node* blurred = std::exchange(blurred_, nullptr)) blurred->removeFromParent();
}

void GuidePanel::say() {
  constexpr float gap = 8, aside = 50, slide = 0.15f;
  const auto& all = step_.cells<std::string>("lines");
  if (said_ >= all.size()) return finish();
  auto [speaker, memo, isMoved] = lineOf(all[said_++]);
  if (isAlone_) {
    TextureManager::updateImageView(head, headOf(speaker));
    talkName.setText(nameOf(speaker));
    talkTxt.setText(memo);
    talkTxt.stopActions();
    talkTxt.setOpacity(0);
    return talkTxt.run(act::fadeIn(0.5f));
  }
  bool isLeft = isMoved || speaker == heroine;

  std::shared_ptr<Node> bubble = load("GuideLine");
  Node& shown = *bubble;
  Text &name = shown.find("nameTxt"), &text = shown.find("memoTxt");
  name.setText(nameOf(speaker));
  text.setText(memo);
  constexpr float aboveText = 48, below = 18;
  float height = text.height() + aboveText + below, grown = height - shown.height();
  shown.setSize(shown.width(), height);
  name.setY(name.y() + grown);
  text.setY(text.y() + grown);
  for (Node* earlier : shownLines_) {
    earlier->setTint({170, 170, 170});
    earlier->run(act::moveBy(slide, {0, -height - gap}));
  }
  shown.setPosition(lines.width() / 2 + (isLeft ? -aside : aside), -height / 2);
  shown.setOpacity(0);
  shown.run(act::fadeIn(slide));
  lines.addChild(std::move(bubble));
  shownLines_.push_back(&shown);
  constexpr size_t most = 4;
  if (shownLines_.size() > most) {
    shownLines_.front()->run(act::fadeOut(slide));
    shownLines_.erase(shownLines_.begin());
  }

  showHead(isLeft ? leftHead : rightHead, speaker, true);
  showHead(isLeft ? rightHead : leftHead, "", false);
}

void GuidePanel::showHead(Sprite& head, const std::string& speaker, bool speaks) {
  if (said_ == 1) head.setVisible(speaks);  // the other one comes when he speaks
  if (speaks) {
    TextureManager::updateImageView(head, headOf(speaker));
    head.setVisible(true);
  }
  head.setTint(speaks ? Color{} : Color{130, 130, 130});
  head.run(act::scaleTo(0.15f, speaks ? 1.1f : 0.95f));
}

// ---- the player's touch

void GuidePanel::onTouch() {
  if (state_ != State::SHOWN || isHeldUp()) return;
  if (kind_ == "plot") {
    AudioManager::playEffect("Button");
    say();
  } else if (!isGliding_ && kind_ != "scroll") {
    press();
  }
}

// Lists and maps are drawn anew at any time: the widget is looked up again.
void GuidePanel::press() {
  Node* widget = target();
  if (!widget) return;
  std::optional<int> argument;
  if (int arg = step_.num("arg"); arg != 0) argument = arg;
  bool isWired = Taps::isWired(*widget);
  auto answer = Taps::press(*widget, argument, true);
  if (isWired && !answer) return;  // locked by the last press: the next touch will do
  AudioManager::playEffect("Button");
  constexpr int campaignGuide = 105;
  if (answer == TapAnswer::Close && GuideManager::getCurGuideId() == campaignGuide) return GuideManager::skipGuide();
  finish();
}

void GuidePanel::onSkip() {
  bool isFirst = GuideManager::getCurGuideId() == GuideManager::EndGuideId;
  GameUi::current().showMessageBox(
      {.content = TextWords::get(isFirst ? 113 : 130), .onOk = handler(&GuideManager::skipGuide), .localZOrder = 3000});
}

void GuidePanel::finish() {
  if (state_ == State::DONE) return;
  state_ = State::DONE;
  endTalk();
  hint.setVisible(false);
  hintBg.setVisible(false);
  marker.setVisible(false);
  run(step_.text("after"));
  GuideManager::nextAction();
}

// ---- what a step does besides

void GuidePanel::run(std::string_view actions) {
  GameUi& ui = GameUi::current();
  for (const std::string& action : StringUtils::splitString(std::string(actions), ";")) {
    auto words = StringUtils::splitString(action, " ");
    if (words.empty() || words[0].empty()) continue;
    if (words[0] == "close") {
      for (size_t i = 1; i < words.size(); ++i)
        if (ui.isModuleShow(words[i])) ui.closeModule({words[i], true});
    } else if (action == "world") {
      ui.openModule(ModuleOpenMsg{.moduleName = std::string(Modules::MapModule.name), .isPerLoad = true});
      proxy<DungeonProxy>().getDungeon(firstChapter);
    } else if (action == "home") {
      ModuleJumpManager::jump(Modules::MainSceneModule, "MainScenePanel");
    } else if (action == "bandits") {
      if (auto camp = proxy<BanditDungeonProxy>().getOneBanditPosition()) ModuleJumpManager::showTile(*camp);
    } else if (action == "createRole") {
      if (proxy<RoleProxy>().getRoleName().empty()) ui.openModule(Modules::CreateRoleModule);  // it has no way out
    } else if (action == "closeBuilding") {
      if (BasicModule* city = GameBaseState::current().getModule(Modules::MainSceneModule.name))
        if (BasicPanel* building = city->getPanel("BuildingUpPanel"); building->isVisible()) building->hide();
    } else if (action == "unfold") {
      if (BasicModule* bar = GameBaseState::current().getModule(Modules::ToolbarModule.name))
        bar->call(&ToolbarPanel::showOffers);
    }
  }
}

GuideModule::GuideModule() {
  uiLayerName = ModuleLayer::UI_TOP_LAYER;
  isFullScreen = false;
  panels<GuidePanel>();
}
void GuideModule::onOpenModule(const ExtraMsg&) {
  setLocalZOrder(UI_Z_ORDER_SEC_TOP);
  getPanel<GuidePanel>().begin();
}
void GuideModule::onAskedAgain(const ExtraMsg&) { getPanel<GuidePanel>().begin(); }
