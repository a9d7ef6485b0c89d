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

constexpr auto strip = "ui/images/fonts/num_small.png";
constexpr Size cell{24, 30};
constexpr Vec2 window{-76, -15};  // its lower left corner, from the middle of the band
constexpr float pitch = 24, widest = 300;
constexpr float begin = 0.45f, fall = 0.24f, oldStep = 0.07f, newStep = 0.11f;  // seconds; a step for each digit
constexpr float changeAfter = 0.35f, changeRises = 0.6f, changeWay = 36;
constexpr float seen = 2.35f, fade = 0.3f;  // as long as the band

// Adds every digit on its own, from left to right. They stand above the window, or in it.
void addDigits(Node& in, int64_t number, float y, float step) {
  std::string digits = std::to_string(number);
  for (size_t i = 0; i < digits.size(); ++i) {
    auto& digit = in.add<DigitLabel>(Pictures::find(strip), cell, digits.substr(i, 1));
    digit.setAnchor(0, 0);
    digit.setPosition(float(i) * pitch, y);
    digit.run(act::sequence(act::delay(begin + step * float(i + 1)),
                            act::ease(act::Curve::SineInOut, act::moveTo(fall, {digit.x(), y - cell.height}))));
  }
}

}  // namespace

void rollPower(Node& room, int64_t from, int64_t to, const Handler<void()>& onComplete) {
  AudioManager::playEffect("yx_power");
  Node& holder = room.add<Node>();
  holder.setPosition(Screen::room().width / 2, Screen::room().height * 0.48f);
  Effects::play("rgb-fighting", holder, {.onComplete = handler(&holder, [&holder, onComplete] {
                                           holder.removeFromParent();
                                           onComplete();
                                         })});
  Panel& number = holder.addChild(std::make_shared<Panel>(), 10);
  number.setAnchor(0, 0);
  number.setSize(widest, cell.height);
  number.setPosition(window);
  number.setClipsChildren(true);
  addDigits(number, from, 0, oldStep);
  addDigits(number, to, cell.height, newStep);
  number.run(act::sequence(act::delay(seen), act::fadeOut(fade)));

  float digits = float(std::max(std::to_string(from).size(), std::to_string(to).size()));
  bool isMore = to > from;
  auto& change = holder.addChild(std::make_shared<Text>(fmt::format("{:+}", to - from), 30.f, Font::brush), 11);
  change.setColor(isMore ? ColorUtils::wordGreenColor : ColorUtils::wordRedColor);
  change.setOutline({30, 16, 8}, 2.5f);
  change.setAnchor(0, 0.5f);
  change.setPosition(window + Vec2{digits * pitch + 12, cell.height / 2});
  change.setMaxWidth(Screen::room().width / 2 - change.x() - 14);
  change.setOpacity(0);
  float rolled = begin + newStep * digits;
  change.run(act::sequence(act::delay(rolled), act::fadeIn(0.15f), act::delay(changeAfter),
                           act::together(act::moveBy(changeRises, {0, changeWay}), act::fadeOut(changeRises))));
}
