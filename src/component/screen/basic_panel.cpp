#include "component/screen/basic_panel.h"

#include "component/screen/basic_module.h"
#include "component/screen/blurred_screen.h"
#include "component/screen/effects.h"
#include "component/screen/game_layer.h"
#include "component/screen/texture_manager.h"
#include "component/widget/component_utils.h"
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
  Node& shown = getPanelRoot();
  if (shown.fillsScreen()) {
    stage_ = ownLayout();
  } else {
    stage_ = makePopup(ownLayout());
    lock_ = &stage_->add<Node>();
    lock_->setSize(stage_->size());
    lock_->setTouchEnabled(true);
  }
  stage_->setVisible(false);

  if (PanelFrame::isIn(shown)) {
    frame_ = std::make_unique<PanelFrame>(shown, handler(this, &BasicPanel::onClosePanelHandler));
    exposeToGuide("closeBtn", frame_->getCloseBtn());
  }

  // Framed screens cover the city's bars, as popups do.
  Node& parent =
      (isPopup() || frame_) && module_.popupLayer ? GameLayer::current().getLayer(*module_.popupLayer) : place.parent;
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
  fields_[field] = widget.weak_from_this();
  if (!taskField_.empty() && field == taskField_) placeTaskIcon(widget);
}

void BasicPanel::hideFromGuide(const std::string& field) { fields_.erase(field); }

Node* BasicPanel::exposed(const std::string& field) const {
  auto found = fields_.find(field);
  return found == fields_.end() ? nullptr : found->second.lock().get();
}

static bool isIn(const Node* widget, const Node& branch) {
  while (widget && widget != &branch) widget = widget->parent();
  return widget;
}

void BasicPanel::beginRow(const Node& row) {
  std::erase_if(fields_, [&](const auto& field) {
    const auto widget = field.second.lock();
    return !widget || isIn(widget.get(), row);
  });
  if (const auto icon = taskIcon_.lock(); isIn(icon.get(), row)) icon->removeFromParent();
}

void BasicPanel::renderTaskIcon(int buildingType) {
  removeTaskIcon();
  Row task = proxy<TaskProxy>().getOpenMainTask();
  if (!task || task.text("reaches", "") != name_ || !task.has("markControl")) return;
  if (buildingType != 0 && task.num("buildingType") != buildingType) return;

  auto at = task.cells<int>("markXY");
  at.resize(2);
  taskField_ = std::string(task.text("markControl")) + taskPlace;
  taskAt_ = {float(at[0]), float(at[1])};
  if (Node* widget = exposed(taskField_)) placeTaskIcon(*widget);
}

void BasicPanel::removeTaskIcon() {
  taskField_.clear();
  if (auto icon = taskIcon_.lock()) icon->removeFromParent();
}

void BasicPanel::placeTaskIcon(Node& widget) {
  constexpr int inFront = 99;
  if (auto icon = taskIcon_.lock()) icon->removeFromParent();
  auto icon = TextureManager::createImageView("images/newGui2/taskImg.png");
  icon->setName("taskImg");
  icon->setPosition(taskAt_);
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
    if (panel->hiding_) leaving.push_back(panel->stage_.get());

  for (Node* popup : leaving) popup->setVisible(false);
  Frame picture = blurredScreen();
  for (Node* popup : leaving) popup->setVisible(true);
  if (!picture) return;

  blurred_ = &stage_->addChild(std::make_shared<Sprite>(picture), -1);
  blurred_->setSize(stage_->size());
  blurred_->setPosition(stage_->width() / 2, stage_->height() / 2);
  fadeIn(*blurred_);
}

void BasicPanel::rewindLists() {
  if (!isVisible() && !keepsPlace_) ListView::rewindIn(*stage_);
}

void BasicPanel::showKeepingLists() {
  if (!isVisible()) {  // forgets where it returned to the last time
    onClosed_ = {};
    before_ = nullptr;
  }
  appear();
}

void BasicPanel::appear() {
  if (isPopupOpen(*this)) return;
  // An update may bring a layout that can't be read. There may be nothing to press in it, not even to leave.
  if (damaged_) return TimerManager::addOnce(0, handler(this, &BasicPanel::onClosePanelHandler));

  if (!isVisible()) {
    stage_->dropPressIfChanged({.key = {++openings}});  // a press that was meant for the last opening does nothing
    stage_->moveTo(*stage_->parent(), stage_->z());     // in front of what was built later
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
  if (!isPopup() || !isVisible()) return;

  stage_->setOpacity(255);
  lock_->setVisible(true);
  fadeIn(*stage_->child("dim"));
  Node& shown = getPanelRoot();
  shown.setScale(0.6f);
  shown.run(act::sequence(act::ease(act::Curve::BackOut, act::scaleTo(kEntranceTime, 1)),
                          act::call(handler(this, [this] { lock_->setVisible(false); }))));
}

bool BasicPanel::isOpen() const { return isVisible() && module_.isOpen(); }

void BasicPanel::whenSeen(const Handler<void()>& draw) {
  if (std::ranges::find(unseen_, draw) == unseen_.end()) unseen_.push_back(draw);
  comeIntoSight();
}

void BasicPanel::comeIntoSight() {
  if (!isVisible() || !module_.isInSight()) return;
  for (const auto& draw : std::exchange(unseen_, {})) draw();
}

void BasicPanel::returnTo(BasicPanel& before) {
  if (&before == this) return;
  for (BasicPanel* earlier = before.before_; earlier; earlier = earlier->before_)
    if (earlier == this) return before.hide();
  before_ = &before;
  if (!showsAction_) before.makeRoom();  // a page that slides in must not do so over black
}

void BasicPanel::hide(const Handler<void()>& onHidden) {
  if (!isVisible() || hiding_) return;
  onClosed_ = {};
  before_ = nullptr;
  if (isPopup()) onHidden_ = onHidden;
  makeRoom();
}

void BasicPanel::makeRoom() {
  if (!isVisible() || hiding_) return;
  if (!isPopup()) return finishHide();

  hiding_ = true;
  lock_->setVisible(true);
  getPanelRoot().stopActions();
  getPanelRoot().run(act::scaleTo(kLeaveTime, 0.8f));
  stage_->run(act::sequence(act::fadeOut(kLeaveTime), act::call(handler(this, &BasicPanel::finishHide))));
}

void BasicPanel::hideAtOnce() {
  onClosed_ = onHidden_ = {};  // a popup that was leaving no longer takes its screen with it
  before_ = nullptr;
  if (isVisible()) finishHide();
}

void BasicPanel::finishHide() {
  hiding_ = false;
  if (std::exchange(showsAction_, false)) getPanelRoot().setPosition(home_);  // closed while it slid in
  if (Node* blurred = std::exchange(blurred_, nullptr)) blurred->removeFromParent();
  stage_->stopActions();
  getPanelRoot().stopActions();
  stage_->setVisible(false);
  Effects::pauseIn(*stage_);

  beforeHide();
  onHideHandler();
  std::exchange(onHidden_, {})();
}

void BasicPanel::onClosePanelHandler() {
  Handler<void()> onClosed = onClosed_;
  BasicPanel* before = before_;
  if (!onClosed && !before) return module_.onPanelClosed(*this);
  hide();
  if (before) before->appear();
  onClosed();
}

void BasicPanel::showPanelAction() {
  Node& page = getPanelRoot();
  if (!std::exchange(showsAction_, true)) home_ = page.position();
  page.stopActions();
  page.setPosition(home_ - Vec2{kPageWay, 0});
  page.run(act::sequence(act::moveTo(kPageTime, home_), act::delay(kPageRest), act::call(handler(this, [this] {
                           showsAction_ = false;
                           if (before_) before_->makeRoom();
                           panelActionCallback();
                         }))));
}

Node* BasicPanel::playWarningAction(Node* parent, int times, bool forever) {
  return ComponentUtils::playFullScreenWarningAction(
      parent ? *parent : GameLayer::current().getLayer(ModuleLayer::WARN_LAYER), times, forever);
}
