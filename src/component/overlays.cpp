#include "component/overlays.h"

#include "component/effects.h"
#include "platform/core/per_run.h"
#include "platform/scene/text.h"

namespace {
PerRun<std::vector<std::string>> shown;
}

UISysMessage::UISysMessage(Node& layer) : root_(BasicComponent::load("UISysMessage")) { layer.addChild(root_, 20000); }
UISysMessage::~UISysMessage() { root_->removeFromParent(); }

void UISysMessage::show(const std::string& text) {
  shown->push_back(text);
  Node& place = root_->find("SysMessage");
  place.removeChildren();
  Text& name = Effects::play("rgb-tishitiao", place, {.once = true}).find("bar/nameTxt");
  name.setText(text);
}
std::vector<std::string> UISysMessage::takeShown() { return std::exchange(*shown, {}); }

UILoading::UILoading(Node& layer) : root_(BasicComponent::load("UILoading")) {
  layer.addChild(root_, 10000);
  hide();
}
UILoading::~UILoading() { root_->removeFromParent(); }
void UILoading::show(const std::string& text) {
  Text& content = root_->find("mainPanel/contentTxt");
  content.setText(text);
  root_->setVisible(true);
  Effects::resumeIn(*root_);
}
void UILoading::hide() {
  root_->setVisible(false);
  Effects::pauseIn(*root_);
}
bool UILoading::isVisible() const { return root_->isVisible(); }
