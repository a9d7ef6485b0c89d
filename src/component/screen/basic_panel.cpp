#include "component/screen/basic_panel.h"

#include "component/screen/basic_module.h"
#include "component/screen/blurred_screen.h"
#include "component/screen/effects.h"
#include "component/screen/game_layer.h"
#include "component/screen/texture_manager.h"
#include "component/widget/component_utils.h"
#include "framework/look_up.h"
#include "framework/timer_manager.h"
#include "game/proxy/player/task_proxy.h"
#include "platform/core/cause.h"
#include "platform/core/log.h"
#include "platform/scene/action.h"
#include "platform/scene/director.h"
#include "platform/scene/keyboard.h"
#include "platform/scene/layout.h"
#include "platform/scene/list_view.h"
#include "platform/scene/touch_area.h"

namespace {
constexpr float kEntranceTime = 0.2f, kLeaveTime = 0.1f;
constexpr float kPageWay = 640, kPageTime = 0.2f, kPageRest = 0.05f;  // of a page that slides in by itself

int64_t openings = 0;  // of all panels

void fadeIn(Node& node) {
  node.stopActions();
  node.setOpacity(0);
  node.run(act::fadeTo(kEntranceTime, 255));
}
}  // namespace

BasicPanel::BasicPanel(const PanelPlace& place, std::string_view layout)
    : BasicComponent(Layout::load(layout)), module_(place.module), name_(place.name) {
  Node& layoutRoot = getPanelRoot();
  if (layoutRoot.fillsScreen()) {
    stage_ = ownLayout();
  } else {
    stage_ = makePopup(ownLayout());
    touchLock_ = &stage_->add<Node>();
    touchLock_->setSize(stage_->size());
    touchLock_->setTouchEnabled(true);
  }
  stage_->setVisible(false);

  if (PanelFrame::isIn(layoutRoot)) exposeToGuide("closeBtn", frame().getCloseBtn());

  const bool coversCityBars = isPopup() || frame_;
  Node& parent =
      coversCityBars && module_.popupLayer ? GameLayer::current().getLayer(*module_.popupLayer) : place.parent;
  parent.addChild(stage_, isPopup() ? UI_Z_ORDER_POPUP : 0);

  for (const std::string& key : Layout::textures(layout)) module_.addTextureKey(key);
  Director::beforeDraw(handler(this, &BasicPanel::doLayout));
}

// A damaged layout may lack the frame. It is made all the same: missing parts are reported, the panel stays closed.
PanelFrame& BasicPanel::frame() {
  if (!frame_) frame_ = std::make_unique<PanelFrame>(getPanelRoot(), handler(this, &BasicPanel::onClosePanelHandler));
  return *frame_;
}

// Widgets may call the panel as they leave the screen, as a text field does in which the player writes. But the derived
// class is gone by now, so their calls end first.
BasicPanel::~BasicPanel() {
  endCalls();
  stage_->removeFromParent();
}

void BasicPanel::listenTo(const AnyEvent& event, const AnyHandler& call) {
  Handler<void(const Anything&)> whileOpen = handler(this, [this, call](const Anything& payload) {
    if (!isOpen()) return;
    call.run(&payload);
    // An answer shows what the player has asked for: it comes into sight whole. Other events don't hold up the screen.
    const bool isAnswer = Cause::now().lastAsked.has_value();
    if (isAnswer) GameLayer::awaitPictures();
  });
  MsgCenter::add(event, whileOpen);
}

void BasicPanel::listenForWinnings(const AnyEvent& event, const AnyHandler& call) {
  hearOfWinnings(*this, event, call, handler(this, &BasicPanel::isOpen));
}

void BasicPanel::exposeToGuide(const std::string& field, Node& widget) {
  exposedWidgets_[field] = widget.weak_from_this();
  if (!taskWidget_.empty() && field == taskWidget_) placeTaskIcon(widget);
}

void BasicPanel::hideFromGuide(const std::string& field) { exposedWidgets_.erase(field); }

Node* BasicPanel::exposed(const std::string& field) const { return lookUpOrEmpty(exposedWidgets_, field).lock().get(); }

void BasicPanel::beginRow(const Node& row) {
  std::erase_if(exposedWidgets_, [&](const auto& field) {
    const auto widget = field.second.lock();
    return !widget || widget->isWithin(row);
  });
  if (const auto icon = taskIcon_.lock(); icon && icon->isWithin(row)) icon->removeFromParent();
}

void BasicPanel::renderTaskIcon(int buildingType) {
  removeTaskIcon();
  Row task = proxy<TaskProxy>().getOpenMainTask();
  if (!task || task.text("reaches", "") != name_ || !task.has("markControl")) return;
  if (buildingType != 0 && task.num("buildingType") != buildingType) return;

  auto at = task.cells<int>("markXY");
  at.resize(2);
  taskWidget_ = std::string(task.text("markControl")) + taskPlace;
  taskIconPosition_ = {float(at[0]), float(at[1])};
  if (Node* widget = exposed(taskWidget_)) placeTaskIcon(*widget);
}

void BasicPanel::removeTaskIcon() {
  taskWidget_.clear();
  if (auto icon = taskIcon_.lock()) icon->removeFromParent();
}

void BasicPanel::placeTaskIcon(Node& widget) {
  constexpr int inFront = 99;
  if (auto icon = taskIcon_.lock()) icon->removeFromParent();
  auto icon = TextureManager::createImageView("images/newGui2/taskImg.png");
  icon->setName("taskImg");
  icon->setPosition(taskIconPosition_);
  taskIcon_ = icon;
  widget.addChild(std::move(icon), inFront);
}

// ---- showing and hiding

namespace {
bool isPopupOpen(const BasicPanel& panel) {
  bool isOpen = panel.isPopup() && panel.isVisible();
  if (isOpen) logger::error("{}:panel已经显示了，不处理了", panel.getName());
  return isOpen;
}
}  // namespace

// A panel that replaces one that was just hidden is shown without asking this: the screen can't stay empty.
bool BasicPanel::canShow() const {
  return !isPopupOpen(*this) && (isVisible() || !GameUi::current().hasPlayerMovedOn());
}

// A popup that makes room for this one is still fading, but is left out of the blurred picture behind it.
void BasicPanel::blurScreen() {
  std::vector<Node*> leaving;
  for (BasicPanel* panel : module_.builtPanels())
    if (panel->isFading_) leaving.push_back(panel->stage_.get());

  for (Node* popup : leaving) popup->setVisible(false);
  Frame picture = blurredScreen();
  for (Node* popup : leaving) popup->setVisible(true);
  if (!picture) return;

  blurred_ = &stage_->addChild(std::make_shared<Sprite>(picture), -1);
  blurred_->setSize(stage_->size());
  blurred_->setPosition(stage_->middle());
  fadeIn(*blurred_);
}

void BasicPanel::rewindLists() {
  if (!isVisible() && !keepsPlace_) ListView::rewindIn(*stage_);
}

void BasicPanel::showKeepingLists() {
  if (!isVisible()) {  // closing it no longer leads where it led the last time
    onClosed_ = {};
    previous_ = nullptr;
  }
  appear();
}

void BasicPanel::appear() {
  if (isPopupOpen(*this)) return;
  // An update may bring a layout that can't be read. There may be nothing to press in it, not even to leave.
  if (isDamaged_) return TimerManager::addOnce(0, handler(this, &BasicPanel::onClosePanelHandler));

  if (!isVisible()) {
    ++openings;
    stage_->dropPressIfChanged({.key = {openings}});  // a press that was meant for the last opening does nothing
    stage_->raise();                                  // in front of what was built later
    GameLayer::awaitPictures();
  }
  openedAt_ = Clock::seconds();
  if (isPopup()) {
    Keyboard::leave();
    blurScreen();
  }

  stage_->setVisible(true);
  Effects::resumeIn(*stage_);
  beforeShow();
  onShowHandler();
  comeIntoSight();
  if (isFading_) return finishHide();  // it has closed itself, as what it shows is gone: it isn't seen at all
  if (!isPopup() || !isVisible()) return;

  stage_->setOpacity(255);
  touchLock_->setVisible(true);
  fadeIn(*stage_->child("dim"));
  Node& layoutRoot = getPanelRoot();
  layoutRoot.setScale(0.6f);
  auto unlock = handler(this, [this] { touchLock_->setVisible(false); });
  layoutRoot.run(act::sequence(act::ease(act::Curve::BackOut, act::scaleTo(kEntranceTime, 1)), act::call(unlock)));
}

bool BasicPanel::isOpen() const { return isVisible() && !isFading_ && module_.isOpen(); }

void BasicPanel::whenSeen(const Handler<void()>& draw) {
  if (std::ranges::find(drawsWhenSeen_, draw) == drawsWhenSeen_.end()) drawsWhenSeen_.push_back(draw);
  comeIntoSight();
}

void BasicPanel::comeIntoSight() {
  if (!isVisible() || !module_.isInSight()) return;
  const auto draws = std::exchange(drawsWhenSeen_, {});
  for (const auto& draw : draws) draw();
}

void BasicPanel::returnTo(BasicPanel& previous) {
  if (&previous == this) return;
  for (BasicPanel* earlier = previous.previous_; earlier; earlier = earlier->previous_)
    if (earlier == this) return previous.hide();
  previous_ = &previous;
  if (!isSlidingIn_) previous.makeRoom();  // a page that slides in must not do so over black
}

void BasicPanel::hide(const Handler<void()>& onHidden) {
  if (!isVisible() || isFading_) return;
  onClosed_ = {};
  previous_ = nullptr;
  onHidden_ = onHidden;
  makeRoom();
}

void BasicPanel::makeRoom() {
  if (!isVisible() || isFading_) return;
  if (!isPopup()) return finishHide();

  isFading_ = true;
  touchLock_->setVisible(true);
  getPanelRoot().stopActions();
  getPanelRoot().run(act::scaleTo(kLeaveTime, 0.8f));
  stage_->run(act::sequence(act::fadeOut(kLeaveTime), act::call(handler(this, &BasicPanel::finishHide))));
}

void BasicPanel::hideAtOnce() {
  onClosed_ = onHidden_ = {};  // a popup that was leaving no longer takes its screen with it
  previous_ = nullptr;
  if (isVisible()) finishHide();
}

void BasicPanel::finishHide() {
  isFading_ = false;
  if (isSlidingIn_) getPanelRoot().setPosition(home_);
  isSlidingIn_ = false;
  if (blurred_) blurred_->removeFromParent();
  blurred_ = nullptr;
  stage_->stopActions();
  getPanelRoot().stopActions();
  Keyboard::closeIn(*stage_);
  stage_->setVisible(false);
  Effects::pauseIn(*stage_);

  beforeHide();
  onHideHandler();
  const Handler<void()> onHidden = std::exchange(onHidden_, {});
  onHidden();
}

void BasicPanel::onClosePanelHandler() {
  Handler<void()> onClosed = onClosed_;
  BasicPanel* previous = previous_;
  if (!onClosed && !previous) return module_.onPanelClosed(*this);
  hide();
  if (previous) previous->appear();
  onClosed();
}

void BasicPanel::showPanelAction() {
  if (isSlidingIn_) return;
  isSlidingIn_ = true;
  Node& page = getPanelRoot();
  home_ = page.position();
  page.stopActions();
  page.setPosition(home_ - Vec2{kPageWay, 0});
  auto onArrived = handler(this, [this] {
    isSlidingIn_ = false;
    if (previous_) previous_->makeRoom();
    panelActionCallback();
  });
  page.run(act::sequence(act::moveTo(kPageTime, home_), act::delay(kPageRest), act::call(onArrived)));
}

Node* BasicPanel::playWarningAction(Node* parent, int times, bool forever) {
  return ComponentUtils::playFullScreenWarningAction(
      parent ? *parent : GameLayer::current().getLayer(ModuleLayer::WARN_LAYER), times, forever);
}
