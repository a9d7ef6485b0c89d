#include "component/screen/overlays.h"

#include "component/screen/effects.h"
#include "platform/core/until_restart.h"
#include "platform/scene/text.h"

namespace {
constexpr int kMessageZ = 20000, kLoadingZ = 10000;  // a message can be read while something is loaded
UntilRestart<std::vector<std::string>> shownMessages;
}  // namespace

UISysMessage::UISysMessage(Node& layer, const std::string& said)
    : text(said), root_(BasicComponent::load("UISysMessage")) {
  layer.addChild(root_, kMessageZ);
  Effect& strip = Effects::play("rgb-tishitiao", root_->find("SysMessage"), {.once = true});
  Text& message = strip.find("bar/nameTxt");
  message.setText(text);

  constexpr size_t kept = 100;  // without a scripted play, nobody takes them
  if (shownMessages->size() == kept) shownMessages->erase(shownMessages->begin());
  shownMessages->push_back(text);
}

UISysMessage::~UISysMessage() { root_->removeFromParent(); }
std::vector<std::string> UISysMessage::takeShown() { return std::exchange(*shownMessages, {}); }

UILoading::UILoading(Node& layer) : root_(BasicComponent::load("UILoading")) { layer.addChild(root_, kLoadingZ); }
UILoading::~UILoading() { root_->removeFromParent(); }

void UILoading::setText(const std::string& text) {
  Text& content = root_->find("mainPanel/contentTxt");
  content.setText(text);
}
