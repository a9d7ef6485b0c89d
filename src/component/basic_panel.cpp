#include "component/basic_panel.h"

#include "component/basic_module.h"
#include "component/game_layer.h"
#include "component/panel_frame.h"
#include "platform/scene/action.h"
#include "platform/scene/button.h"
#include "platform/scene/director.h"
#include "platform/scene/layout.h"
#include "platform/scene/panel.h"
#include "platform/scene/screen.h"

namespace {
constexpr int dimmed = 158;  // of 255: the screen behind a popup
}

BasicPanel::BasicPanel(const PanelPlace& place, PanelKind kind, float height)
    : module_(place.module),
      name_(place.name),
      kind_(kind),
      root_(std::make_shared<Node>()),
      layout_(Layout::load(place.name)) {
  Size seen = Screen::visible();
  root_->setName(std::string(name_));
  root_->setVisible(false);
  if (kind == PanelKind::Popup) root_->add<Panel>(seen, color(0x0c0705), dimmed).setTouchEnabled(true);
  body_ = &root_->add<Node>();
  body_->setSize(seen);
  body_->setAnchor(0.5f, 0.5f);
  body_->setPositionIsCorner(true);
  if (kind != PanelKind::Plain) {
    frame_ = std::make_unique<PanelFrame>(kind == PanelKind::Popup ? PanelFrame::Popup : PanelFrame::FullScreen, *body_,
                                          height, handler(this, &BasicPanel::onClosePanelHandler));
    publish("closeBtn", frame_->getCloseBtn());
  }
  body_->addChild(layout_);
  place.parent.addChild(root_);
  for (const std::string& key : Layout::textures(name_)) module_.addTextureKey(key);
  Director::beforeDraw(handler(this, &BasicPanel::doLayout));
}

BasicPanel::~BasicPanel() { root_->removeFromParent(); }

void BasicPanel::setTitle(const std::string& title) { frame_->setTitle(title); }

void BasicPanel::publish(const std::string& field, Node& widget) { fields_[field] = widget.weak_from_this(); }
Node* BasicPanel::published(const std::string& field) const {
  auto found = fields_.find(field);
  return found == fields_.end() ? nullptr : found->second.lock().get();
}
void BasicPanel::beginRow(const Node& row) {
  std::erase_if(fields_, [&](auto& field) {
    auto widget = field.second.lock();
    const Node* at = widget.get();
    while (at && at != &row) at = at->parent();
    return !widget || at;
  });
}

void BasicPanel::show() {
  bool wasVisible = isVisible();
  root_->setVisible(true);
  onShowHandler();
  if (kind_ != PanelKind::Popup || wasVisible) return;
  GameLayer::current().setMask(true);
  root_->stopActions();
  root_->setOpacity(255);
  body_->stopActions();
  body_->setScale(0.6f);
  body_->run(act::sequence(act::ease(act::Curve::BackOut, act::scaleTo(0.2f, 1)),
                           act::call(handler(this, &BasicPanel::finishShow))));
}
void BasicPanel::finishShow() { GameLayer::current().setMask(false); }

void BasicPanel::hide() {
  if (!isVisible()) return;
  onHideHandler();
  if (kind_ != PanelKind::Popup) return root_->setVisible(false);
  finishShow();
  body_->stopActions();
  body_->run(act::scaleTo(0.1f, 0.8f));
  root_->run(act::sequence(act::fadeOut(0.1f), act::hide()));
}
void BasicPanel::hideAtOnce() {
  if (!isVisible()) return;
  root_->stopActions();
  onHideHandler();
  root_->setVisible(false);
}

void BasicPanel::onClosePanelHandler() { module_.onPanelClosed(*this); }
