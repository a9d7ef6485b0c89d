#include "component/panel_frame.h"

#include "platform/scene/button.h"
#include "platform/scene/layout.h"

PanelFrame::PanelFrame(Kind kind, Node& parent, float height, const Handler<void()>& onClose)
    : root_(Layout::load(kind == FullScreen ? "UIPanelBg" : "UISecLvPanelBg")),
      ground_(root_->find("ground")),
      title_(root_->find(kind == FullScreen ? "top/plate/name" : "ground/plate/name")),
      closeBtn_(root_->find(kind == FullScreen ? "top/closeBtn" : "ground/closeBtn")),
      helpBtn_(root_->find(kind == FullScreen ? "top/helpBtn" : "ground/helpBtn")),
      onClose_(onClose) {
  parent.addChild(root_);
  if (kind == Popup) setContentHeight(height);
  Taps::wire(closeBtn_, handler(this, &PanelFrame::onCloseTouch));
  Taps::wire(helpBtn_, handler(this, &PanelFrame::onHelpTouch));
}

void PanelFrame::setTitle(const std::string& title) {
  title_.setText(title);
  title_.setMaxWidth(title_.parent()->width() - 40);
}

void PanelFrame::setHtmlStr(const std::string& page) {
  htmlStr_ = page;
  helpBtn_.setVisible(!page.empty());
}
void PanelFrame::onHelpTouch() {}

void PanelFrame::setContentHeight(float height) {
  float grown = height - ground_.height();
  ground_.setSize(ground_.width(), height);
  for (auto& part : ground_.children()) part->setY(part->y() + grown);  // they hang at the upper edge
}
