#include "component/screen/basic_module.h"

#include "component/screen/effects.h"
#include "component/screen/game_layer.h"
#include "framework/timer_manager.h"
#include "game/global_config.h"
#include "game/winnings.h"
#include "platform/core/scheduler.h"
#include "platform/scene/action.h"
#include "platform/scene/director.h"
#include "platform/scene/list_view.h"
#include "platform/scene/screen.h"
#include "platform/scene/worker.h"

namespace {
constexpr float kSlideWay = 640, kSlideTime = 0.2f;
constexpr float kRest = 0.2f, kFirstRest = 0.3f;  // s after the slide, until the screen takes touches
constexpr int kLowZ = 100, kSuperZ = 400;         // where modules of these levels stand in their layer

// How far the player has moved the lists of a panel.
class ListPlaces {
 public:
  explicit ListPlaces(const Node& panel) { noteListsIn(panel); }
  void restore() const {
    for (const auto& [node, percent] : lists_) {
      if (auto list = std::static_pointer_cast<ListView>(node.lock()); list && list->percent() != percent)
        list->jumpTo(percent);
    }
  }

 private:
  void noteListsIn(const Node& node) {
    for (const auto& child : node.children()) {
      if (!child->isVisible()) continue;
      if (auto* list = dynamic_cast<ListView*>(child.get())) lists_.emplace_back(child, list->percent());
      noteListsIn(*child);
    }
  }
  std::vector<std::pair<std::weak_ptr<Node>, float>> lists_;
};
}  // namespace

BasicModule::BasicModule() {  // what most screens need
  moduleLevel = ModuleLevel::FREE_LEVEL;
  uiLayerName = ModuleLayer::UI_3_LAYER;
}

BasicModule::~BasicModule() {
  panels_.clear();
  if (root_) root_->removeFromParent();
}

void BasicModule::listenTo(const AnyEvent& event, const AnyHandler& call) {
  Handler<void(const Anything&)> whileOpen = handler(this, [this, call](const Anything& payload) {
    if (isListening_) call.run(&payload);
  });
  MsgCenter::add(event, whileOpen);
}

// A module shows what was won in a popup, so a covered one isn't told: the popup would come up behind another screen. A
// covered panel is told: it shows the winnings in their own place, where the player finds them when he comes back.
void BasicModule::listenForWinnings(const AnyEvent& event, const AnyHandler& call) {
  hearOfWinnings(*this, event, call, handler(this, &BasicModule::isInSight));
}

BasicModule* BasicModule::getModule(std::string_view name) {
  const ModuleRegistry* modules = ModuleRegistry::current();
  return modules ? static_cast<BasicModule*>(modules->getModule(name)) : nullptr;
}

BasicModule* BasicModule::of(const Node& widget) {
  for (const Node* at = &widget; at; at = at->parent())
    if (BasicModule* module = getModule(at->name()); module && &module->getRoot() == at) return module;
  return nullptr;
}

void BasicModule::hideSelf() { GameUi::current().closeModule({name}); }
void BasicModule::finalizeSelf() { ModuleRegistry::current()->finalizeModule({name}); }
void BasicModule::addTextureKey(const std::string& key) { ModuleRegistry::current()->addTextureKey(*this, key); }

// ---- panels

BasicModule::Slot* BasicModule::findSlot(std::string_view panelName) {
  for (Slot& s : panels_)
    if (s.name == panelName) return &s;
  return nullptr;
}

BasicPanel* BasicModule::getPanel(std::string_view panelName) {
  Slot* found = findSlot(panelName);
  if (found && !found->panel) {
    buildRoot();
    found->panel = found->make({*this, found->name, *root_});
    if (found->panel->getPanelRoot().isIncomplete()) found->panel->setDamaged();
  }
  return found ? found->panel.get() : nullptr;
}

BasicPanel* BasicModule::shownPanel(std::string_view panelName) {
  Slot* found = findSlot(panelName);
  return found && found->panel && found->panel->isVisible() ? found->panel.get() : nullptr;
}

BasicPanel* BasicModule::getMainPanel() { return panels_.empty() ? nullptr : getPanel(panels_.front().name); }

std::vector<BasicPanel*> BasicModule::builtPanels() const {
  std::vector<BasicPanel*> built;
  for (const Slot& s : panels_)
    if (s.panel) built.push_back(s.panel.get());
  return built;
}

Node* BasicModule::getWidget(std::string_view panelName, const std::string& field, bool direct) {
  if (isSliding_) return nullptr;
  BasicPanel* panel = direct ? getPanel(panelName) : shownPanel(panelName);
  return panel ? panel->exposed(field) : nullptr;
}

void BasicModule::onPanelClosed(BasicPanel& panel) {
  bool isMain = panel.getName() == panels_.front().name;
  bool fades = panel.isPopup() && panel.isVisible();  // a popup with a damaged layout was never shown
  auto closeWhenHidden = isMain ? &BasicModule::hideSelf : &BasicModule::closeIfEmpty;
  if (fades) return panel.hide(handler(this, closeWhenHidden));
  if (isMain) return hideSelf();
  panel.hide();
  closeIfEmpty();
}

// Without a panel the module would only keep the player from what lies beneath.
void BasicModule::closeIfEmpty() {
  for (const Slot& s : panels_)
    if (s.panel && s.panel->isVisible()) return;
  hideSelf();
}

// ---- showing and hiding

// The root takes every touch that reaches it, so that nothing beneath the module can be pressed.
void BasicModule::buildRoot() {
  if (root_) return;
  Size seen = Screen::size();
  root_ = std::make_shared<Node>();
  root_->setName(name);
  root_->setSize(seen);
  root_->setTouchEnabled(blocksTouches_);
  GameLayer::current().getLayer(uiLayerName).addChild(root_);
}

void BasicModule::showModule(const ExtraMsg& extraMsg, bool atOnce) {
  isOpen_ = true;
  buildRoot();
  if (showActionType != ModuleShowType::Animation || atOnce) return open(extraMsg, atOnce);

  readGround(extraMsg);
  root_->setVisible(false);
  constexpr int inFront = 10000;  // of message boxes
  Node& layer = GameLayer::current().getLayer(ModuleLayer::TOP_LAYER);
  Effect& clouds = Effects::playInMiddle(GlobalConfig::moduleJumpAnimationName, layer, {.once = true});
  clouds.setZ(inFront);
  // The mask makes way for questions, but nobody can read one that comes up behind the clouds.
  clouds.setTouchMargin(layer.width(), layer.height());
  clouds.setTouchEnabled(true);

  mask_.set(true);
  TimerManager::addOnce(GlobalConfig::moduleJumpAnimationDelay,
                        handler(this, &BasicModule::openBehindClouds, extraMsg));
  constexpr int clearing = 950;  // ms, until the next screen can be seen between the clouds
  TimerManager::addOnce(clearing, handler(this, [this] { mask_.set(false); }));
  // A question comes into sight only now. A tap before the clouds are gone was made before the player could read it.
  TimerManager::addOnce(clearing,
                        handler(&clouds, [&clouds] { clouds.setTouchEnabled(GameUi::current().isAnyBoxOpen()); }));
}

void BasicModule::openBehindClouds(const ExtraMsg& extraMsg) {
  if (isOpen_) open(extraMsg);
}

void BasicModule::open(const ExtraMsg& extraMsg, bool atOnce) {
  hidden_.clear();  // another screen may have lain over it when it was closed
  root_->setVisible(true);
  root_->setCulled(false);
  isListening_ = true;
  if (moduleLevel == ModuleLevel::LOW_LEVEL) root_->setZ(kLowZ);
  if (moduleLevel == ModuleLevel::SUPER_LEVEL) root_->setZ(kSuperZ);

  hideAllPanels();  // those of a module that opens again before it was hidden: it begins with the main panel
  onOpenModule(extraMsg);
  root_->raise();
  bool slides = showActionType == ModuleShowType::LEFT || showActionType == ModuleShowType::RIGHT;
  if (slides && !atOnce) slide();

  sinceUpdate_ = 0;
  TimerManager::add(1000, handler(this, &BasicModule::everySecond));
  choosePanel(extraMsg);
}

void BasicModule::hideAllPanels() {
  for (BasicPanel* panel : builtPanels()) panel->hideAtOnce();
}

void BasicModule::choosePanel(const ExtraMsg& extraMsg) {
  if (panels_.empty()) return;
  BasicPanel& main = *getMainPanel();
  std::vector<BasicPanel*> pages;  // that the module has opened over the main panel already
  for (BasicPanel* panel : builtPanels())
    if (panel != &main && panel->isVisible() && !panel->isPopup()) pages.push_back(panel);

  if (!main.isVisible()) main.show();
  showPanel(extraMsg.panelName);
  for (BasicPanel* page : pages) page->getPanelRoot().raise();
}

// Selects the panel's tab in the main panel, or shows the panel over it if it is no tab. The main panel's own name
// stands for the usual tab.
void BasicModule::showPanel(std::string_view panelName) {
  BasicPanel& main = *getMainPanel();
  if (main.selectTab(panelName == main.getName() ? "" : panelName) || panelName.empty()) return;
  if (BasicPanel* panel = getPanel(panelName); panel && !panel->isVisible()) panel->show();
}

// If there is something new to show, the screen begins anew with that. So does one that is about to close because its
// last popup fades.
void BasicModule::onOpenedAgain(const ExtraMsg& extraMsg) {
  const bool isLeaving = isInSight() && std::ranges::none_of(builtPanels(), &BasicPanel::isOpen);
  if (!extraMsg.data.has_value() && !isLeaving) return showAskedPanel(extraMsg);
  if (!mayOpenOrSay(extraMsg)) return refresh();  // closes the module if nothing is left to show
  hideAllPanels();
  onOpenModule(extraMsg);
  choosePanel(extraMsg);
}

void BasicModule::showAskedPanel(const ExtraMsg& extraMsg) {
  if (!extraMsg.panelName.empty()) showPanel(extraMsg.panelName);
}

void BasicModule::refresh() {
  if (!hasSubject()) return hideSelf();
  for (BasicPanel* panel : builtPanels()) {
    if (!panel->isVisible() || panel->isPopup()) continue;
    const ListPlaces places(panel->getPanelRoot());
    panel->show();
    places.restore();
  }
}

void BasicModule::slide() {
  constexpr float longestWait = 1;  // for its pictures, in units of kSlideTime
  mask_.set(true);
  if (!isSliding_) home_ = root_->position();
  isSliding_ = true;
  root_->stopActions();
  root_->setClipsChildren(true);  // on tall screens the ground is wider than the screen

  slideStart_ = longestWait;
  isDrawn_ = false;
  Director::beforeDraw(handler(this, [this] { isDrawn_ = true; }));
  root_->run(act::change((longestWait + 1) * kSlideTime, 0, longestWait + 1, handler(this, &BasicModule::slideTo)));
  slideTo(0);
}

// The screen is drawn once before it slides in, so that pictures that have given their memory back are loaded again. On
// a slow phone, too, it is there when the registry hides what lies beneath: else the player would see black there.
void BasicModule::slideTo(float passed) {  // since it was opened, in units of kSlideTime
  if (isDrawn_ && Worker::isIdle()) slideStart_ = std::min(slideStart_, passed);
  const float left = std::clamp(slideStart_ + 1 - passed, 0.f, 1.f);
  const float start = showActionType == ModuleShowType::RIGHT ? kSlideWay : -kSlideWay;
  root_->setPosition(home_ + Vec2{start * left, 0});
  if (left > 0) return;

  const float rest = hasSlid_ ? kRest : kFirstRest;
  hasSlid_ = true;
  root_->stopActions();
  root_->run(act::after(rest, handler(this, &BasicModule::endSlide)));
}

void BasicModule::endSlide() {
  if (!isSliding_) return;
  isSliding_ = false;
  root_->stopActions();
  root_->setClipsChildren(false);
  root_->setPosition(home_);
  mask_.set(false);
  for (BasicPanel* panel : builtPanels())
    if (panel->isOpen()) panel->onAfterActionHandler();
}

void BasicModule::hideModule() {
  isOpen_ = false;
  endSlide();
  root_->setVisible(false);
  onSightChange(false);
  TimerManager::remove(handler(this, &BasicModule::everySecond));
  if (hideRemoveEvent) isListening_ = false;
  hideAllPanels();
  onHideModule();
}

void BasicModule::setHidden(Hidden why, bool on) {
  if (!isOpen_) return;
  if (on) {
    hidden_.insert(why);
  } else {
    hidden_.erase(why);
  }

  root_->setVisible(!hidden_.contains(Hidden::COVERED) && !hidden_.contains(Hidden::ASIDE));
  root_->setCulled(hidden_.contains(Hidden::CULLED));
  for (BasicPanel* panel : builtPanels()) panel->comeIntoSight();
  if (why == Hidden::COVERED) onSightChange(!on);
}

// Screens that float among popups call this themselves, and come in front of those that were there before.
void BasicModule::setLocalZOrder(int z) {
  if (!root_) return;
  if (uiLayerName == ModuleLayer::UI_TOP_LAYER) {
    root_->moveTo(*root_->parent(), z);
  } else {
    root_->setZ(z);
  }
}

bool BasicModule::canPlayerClose() const {
  return !panels_.empty() && panels_.front().panel && panels_.front().panel->hasFrame();
}

bool BasicModule::hasPageOpen() const {
  return std::ranges::any_of(panels_,
                             [](const Slot& s) { return s.panel && s.panel->isVisible() && s.panel->hasFrame(); });
}

// Updates the panels once a real second, however fast a battle replay makes time run.
void BasicModule::everySecond() {
  constexpr double second = 0.999;  // its parts may add up to a little less than 1
  sinceUpdate_ += 1 / Scheduler::timeScale();
  if (sinceUpdate_ < second) return;
  sinceUpdate_ = 0;
  for (BasicPanel* panel : builtPanels())  // an update may open a panel for the first time
    if (panel->isOpen()) panel->update();
}
