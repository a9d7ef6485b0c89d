#include "component/widget/player/power_roll.h"

#include <fmt/format.h>

#include "component/screen/effects.h"
#include "framework/color_utils.h"
#include "game/audio_manager.h"
#include "platform/scene/action.h"
#include "platform/scene/digit_label.h"
#include "platform/scene/panel.h"
#include "platform/scene/pictures.h"
#include "platform/scene/screen.h"
#include "platform/scene/text.h"

namespace {

constexpr auto kStrip = "ui/images/fonts/num_small.png";
constexpr Size kCell{24, 30};
constexpr Vec2 kWindowCorner{-76, -15};  // lower left, from the middle of the band that the effect shows
constexpr float kDigitPitch = 24, kWindowWidth = 300;
// seconds; a step for each digit
constexpr float kRollDelay = 0.45f, kFallTime = 0.24f, kOldStep = 0.07f, kNewStep = 0.11f;
constexpr float kChangeRest = 0.35f, kChangeTime = 0.6f, kChangeRise = 36;
constexpr float kShowTime = 2.35f, kFadeTime = 0.3f;  // as long as the band

// Adds every digit on its own, from left to right. They stand above the window, or in it.
void addDigits(Node& window, int64_t number, float y, float step) {
  std::string digits = std::to_string(number);
  for (size_t i = 0; i < digits.size(); ++i) {
    auto& digit = window.add<DigitLabel>(Pictures::find(kStrip), kCell, digits.substr(i, 1));
    digit.setAnchor(0, 0);
    digit.setPosition(float(i) * kDigitPitch, y);
    auto falling = act::moveTo(kFallTime, {digit.x(), y - kCell.height});
    digit.run(act::sequence(act::delay(kRollDelay + step * float(i + 1)),
                            act::ease(act::Curve::SineInOut, std::move(falling))));
  }
}

}  // namespace

void rollPower(Node& room, int64_t from, int64_t to, const Handler<void()>& onComplete) {
  AudioManager::playEffect("yx_power");
  Node& holder = room.add<Node>();
  holder.setPosition(Screen::layoutSize().width / 2, Screen::layoutSize().height * 0.48f);

  auto onEnd = handler(&holder, [&holder, onComplete] {
    holder.removeFromParent();
    onComplete();
  });
  Effects::play("rgb-fighting", holder, {.onComplete = onEnd});

  Panel& number = holder.addChild(std::make_shared<Panel>(), 10);
  number.setAnchor(0, 0);
  number.setSize(kWindowWidth, kCell.height);
  number.setPosition(kWindowCorner);
  number.setClipsChildren(true);

  addDigits(number, from, 0, kOldStep);
  addDigits(number, to, kCell.height, kNewStep);
  number.run(act::sequence(act::delay(kShowTime), act::fadeOut(kFadeTime)));

  float digits = float(std::max(std::to_string(from).size(), std::to_string(to).size()));
  bool isMore = to > from;
  auto& change = holder.addChild(std::make_shared<Text>(fmt::format("{:+}", to - from), 30.f, Font::brush), 11);
  change.setColor(isMore ? ColorUtils::wordGreenColor : ColorUtils::wordRedColor);
  change.setOutline({30, 16, 8}, 2.5f);
  change.setAnchor(0, 0.5f);
  change.setPosition(kWindowCorner + Vec2{digits * kDigitPitch + 12, kCell.height / 2});
  change.setMaxWidth(Screen::layoutSize().width / 2 - change.x() - 14);

  change.setOpacity(0);
  float rolled = kRollDelay + kNewStep * digits;
  change.run(act::sequence(act::delay(rolled), act::fadeIn(0.15f), act::delay(kChangeRest),
                           act::together(act::moveBy(kChangeTime, {0, kChangeRise}), act::fadeOut(kChangeTime))));
}
