#include "component/widget/player/ui_get_prop.h"

#include <utility>

#include "component/screen/node_utils.h"
#include "component/widget/component_utils.h"
#include "game/effect_queue_manager.h"
#include "game/proxy/player/role_proxy.h"
#include "game/text_words.h"
#include "platform/scene/action.h"
#include "platform/scene/button.h"
#include "platform/scene/sight.h"

UIGetProp::UIGetProp(Node& layout) : TipPopup(layout) {
  keepEffectsBack();
  const auto& newLogin = AppEvent::PROXY_GET_ROLE_INFO;  // it ends all effects, and effectTurn_ with them
  MsgCenter::addEventListener(newLogin, handler(this, &UIGetProp::keepEffectsBack));
}

void UIGetProp::keepEffectsBack() { effectTurn_ = EffectQueueManager::keepEffectsBack(); }

void UIGetProp::show(const std::vector<RewardItem>& rewards, const Handler<void()>& onClosed) {
  if (rewards.empty()) return onClosed();

  auto& popup = open<UIGetProp>("UIGetProp", BelongsTo::NoScreen);
  popup.rewards_.insert(popup.rewards_.end(), rewards.begin(), rewards.end());
  popup.onClosed_.push_back(onClosed);

  popup.reveal_.end();
  popup.reveal_.begin(popup.rewards_);
  ComponentUtils::renderAllGoods(popup.find("listView"), popup.rewards_);

  popup.setTapHarmless(false);  // only this popup says what was won: a tap that was on its way doesn't close it
  popup.getPanelRoot().run(act::after(float(Sight::glance), handler(&popup, &UIGetProp::onSeen)));
}

void UIGetProp::onSeen() {
  reveal_.end();
  setTapHarmless(true);
}

void UIGetProp::setTapHarmless(bool on) {
  Node& root = getPanelRoot();
  for (Node* ground : {&root, root.parent()->child("dim")}) ground->setTapHarmless(on);
}

void UIGetProp::onClose() {
  const auto calls = std::exchange(onClosed_, {});
  for (const auto& onClosed : calls) onClosed();
}

UIShowReward::UIShowReward(Node& layout) : TipPopup(layout, ClosedBy::TapBeside) {
  onTap(find("sureBtn"), &UIShowReward::onButton);
}

void UIShowReward::show(const std::vector<RewardItem>& rewards, const Handler<Button()>& button) {
  auto& popup = open<UIShowReward>("UIShowReward");
  popup.button_ = button;
  popup.update();
  ComponentUtils::renderAllGoods(popup.find("listView"), rewards);
}

void UIShowReward::show(const std::vector<RewardItem>& rewards, const Button& button) {
  show(rewards, handler([button] { return button; }));
}

void UIShowReward::update() {
  const Button button = button_();
  setText("top/plate/name", button.title.empty() ? TextWords::get(338) : button.title);  // 奖励内容
  ::Button& sure = find("sureBtn");
  sure.setText(button.caption);
  NodeUtils::setGray(sure, !button.isReady);
}

void UIShowReward::onButton() {
  Handler<void()> onTap = button_().onTap;
  close();
  onTap();
}
