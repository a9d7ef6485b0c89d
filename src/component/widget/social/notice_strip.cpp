#include "component/widget/social/notice_strip.h"

#include "component/screen/basic_component.h"
#include "component/screen/effects.h"
#include "component/screen/game_layer.h"
#include "framework/string_utils.h"
#include "framework/timer_manager.h"
#include "platform/scene/action.h"
#include "platform/scene/text.h"

namespace {

constexpr float kFromTop = 166;
constexpr float kReadTime = 3;  // s, before the text begins to run
constexpr float kSpeed = 30;    // units a second
constexpr float kExtraWay = 10;

// The effect with which the item that has sent a notice decorates it; none: plain.
const char* decoration(int type) {
  if (type == 3362) return "rpg-zimu-xin";     // 红豆传书
  if (type == 3363) return "rpg-zhimu-laba";   // 号角传书
  if (type == 3364) return "rpg-zimu-dangao";  // 寿桃传书
  return nullptr;
}

bool isHiddenByBattle() { return !GameLayer::current().getLayer(ModuleLayer::UI_POP_LAYER).isVisible(); }

}  // namespace

NoticeStrip::NoticeStrip() {
  MsgCenter::addEventListener(AppEvent::PROXY_PUBLIC_NOTICES, handler(this, &NoticeStrip::onNotices));
}

void NoticeStrip::onNotices(const std::vector<PublicNotice>& notices) {
  constexpr size_t mostWaiting = 30;  // a quarter of an hour
  for (const PublicNotice& notice : notices)
    if (!notice.name.empty()) waiting_.push_back(notice);  // the game shows none without a sender
  while (waiting_.size() > mostWaiting) waiting_.pop_front();
  showNext();
}

void NoticeStrip::showNext() {
  constexpr int soon = 1000;  // ms
  if (strip_ || waiting_.empty()) return;
  if (isHiddenByBattle()) return TimerManager::addOnce(soon, handler(this, &NoticeStrip::showNext));

  shownNotice_ = std::move(waiting_.front());
  waiting_.pop_front();

  Node& room = GameLayer::current().getScaledLayer(ModuleLayer::UI_POP_LAYER);
  strip_ = &room.addChild(BasicComponent::load("UINotice"));
  strip_->setPosition(room.width() / 2, room.height() - kFromTop);
  if (const char* effect = decoration(shownNotice_.type)) Effects::play(effect, strip_->find("decoration"));

  Node& window = strip_->find("window");
  Text& name = strip_->find("nameTxt");
  Text& text = window.find("txt");
  name.setText(shownNotice_.name + ":");

  const float nameWidth = name.width();  // the text's window begins behind the name
  window.setSize(window.width() - nameWidth, window.height());
  window.setX(window.x() + nameWidth / 2);

  text.setText(StringUtils::formatShortContent(shownNotice_.mess, PublicNotice::longest));
  float distance = text.width() + kExtraWay;
  text.run(act::sequence(act::delay(kReadTime), act::moveBy(text.width() / kSpeed, {-distance, 0}),
                         act::call(handler(this, &NoticeStrip::end))));
}

void NoticeStrip::end() {
  Node* ended = std::exchange(strip_, nullptr);
  ended->removeFromParent();
  if (isHiddenByBattle()) waiting_.push_front(std::move(shownNotice_));  // once more, when it can be read
  showNext();
}
