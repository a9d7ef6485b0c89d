#include "component/screen/overlays.h"

#include "component/screen/effects.h"
#include "platform/core/until_restart.h"
#include "platform/scene/text.h"

namespace {
constexpr int kMessageZ = 20000, kLoadingZ = 10000;  // a message can be read while something is loaded
UntilRestart<std::vector<std::string>> shown;
}  // namespace

UISysMessage::UISysMessage(Node& layer, const std::string& text) : root_(BasicComponent::load("UISysMessage")) {
  layer.addChild(root_, kMessageZ);
  Text& name = Effects::play("rgb-tishitiao", root_->find("SysMessage"), {.once = true}).find("bar/nameTxt");
  name.setText(text);

  constexpr size_t kept = 100;  // only scripted plays take them
  if (shown->size() == kept) shown->erase(shown->begin());
  shown->push_back(text);
}

UISysMessage::~UISysMessage() { root_->removeFromParent(); }
std::vector<std::string> UISysMessage::takeShown() { return std::exchange(*shown, {}); }

UILoading::UILoading(Node& layer) : root_(BasicComponent::load("UILoading")) { layer.addChild(root_, kLoadingZ); }
UILoading::~UILoading() { root_->removeFromParent(); }

void UILoading::setText(const std::string& text) {
  Text& content = root_->find("mainPanel/contentTxt");
  content.setText(text);
}
