#include "modules/start/login/test_switch.h"

#include "framework/timer_manager.h"
#include "game/game_config.h"
#include "game/global_config.h"
#include "platform/scene/action.h"
#include "platform/scene/director.h"

namespace {
constexpr int kForTesters = 1, kReleased = 2;  // values of packageInfo: only the first shows the frame rate
}

// The client switches when no swipe follows the sequence for a second. The sequence swiped twice leads to other test
// servers, and shows the frame rate.
void TestSwitch::onSwipe(const Tap& tap) {
  constexpr int sequenceLength = 10, mostSwipes = 30;
  constexpr int pause = 1000;  // ms
  const std::string& sequence = GameConfig::build().switchSequence;
  TimerManager::remove(handler(this, &TestSwitch::toChangePackageInfo));

  swipes_ += tap.direction > 0 ? "→" : "←";  // a mere tap counts as a swipe to the left
  ++swipeCount_;
  // Testers may chat from the first level on, even if the swipes don't match the sequence.
  if (swipeCount_ == 2 * sequenceLength) GlobalConfig::chatMinLv() = 1;

  bool isOnce = swipeCount_ == sequenceLength && swipes_ == sequence;
  bool isTwice = swipeCount_ == 2 * sequenceLength && swipes_ == sequence + sequence;
  if (isOnce || isTwice) {
    packageInfo_ = isOnce ? kReleased : kForTesters;
    isTest_ = isOnce ? 3 : 1;  // the web service knows which servers these numbers stand for
    TimerManager::addOnce(pause, handler(this, &TestSwitch::toChangePackageInfo));
  }

  if (swipeCount_ >= mostSwipes) {
    swipeCount_ = 0;
    swipes_.clear();
  }
}

void TestSwitch::toChangePackageInfo() {
  background_.run(act::sequence(act::scaleTo(0.5f, 2), act::scaleTo(0.5f, 1)));
  GameConfig::run().packageInfo = packageInfo_;
  GameConfig::run().isTest = isTest_;
  if (packageInfo_ == kForTesters) Director::showStatistics(true);
  onSwitched_();
}
