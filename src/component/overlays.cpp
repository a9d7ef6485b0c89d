#include "component/overlays.h"

#include "platform/core/per_run.h"
#include "platform/scene/action.h"
#include "platform/scene/layout.h"

namespace {
PerRun<std::vector<std::string>> shown;
}

void UISysMessage::show(const std::string& text) {
  shown->push_back(text);
  remove();
  auto message = Layout::load("UISysMessage");
  message->setTouchEnabled(false);
  message_ = message;
  Node& line = message->find("line");
  Text& name = line.find("nameTxt");
  name.setText(text);
  name.setMaxWidth(line.width() - 60);
  line.setOpacity(0);
  line.run(act::sequence(act::together(act::fadeIn(0.12f), act::moveBy(0.25f, {0, 30})), act::delay(1.3f),
                         act::together(act::fadeOut(0.4f), act::moveBy(0.4f, {0, 40})),
                         act::call(handler(message.get(), &Node::removeFromParent))));
  layer_.addChild(message, 20000);
}
void UISysMessage::remove() {
  if (auto message = message_.lock()) message->removeFromParent();
  message_.reset();
}
std::vector<std::string> UISysMessage::takeShown() { return std::exchange(*shown, {}); }

UILoading::UILoading(Node& layer) : root_(Layout::load("UILoading")), content_(root_->find("mainPanel/contentTxt")) {
  layer.addChild(root_, 10000);
  hide();
}
UILoading::~UILoading() { root_->removeFromParent(); }
void UILoading::show(const std::string& text) {
  content_.setText(text);
  root_->setVisible(true);
  Node& wheel = root_->find("mainPanel/wheel");
  wheel.stopActions();
  wheel.run(act::forever(act::rotateBy(1.2f, 360)));
}
void UILoading::hide() { root_->setVisible(false); }
bool UILoading::isVisible() const { return root_->isVisible(); }
