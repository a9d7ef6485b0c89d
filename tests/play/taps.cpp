#include "play/taps.h"

#include "game/game_config.h"
#include "platform/core/clock.h"
#include "platform/core/fault.h"
#include "platform/scene/button.h"
#include "platform/scene/digit_label.h"
#include "platform/scene/director.h"
#include "platform/scene/text.h"

namespace {

// Adds what can be read in a widget, what is ticked, and which widgets are there.
void read(const Node& node, std::string& all) {
  if (!node.isVisible()) return;
  all += node.name();
  if (auto* text = dynamic_cast<const Text*>(&node)) all += text->text();
  if (auto* digits = dynamic_cast<const DigitLabel*>(&node)) all += digits->text();
  if (auto* box = dynamic_cast<const CheckBox*>(&node)) all += box->isSelected() ? '1' : '0';

  all += '(';
  for (const auto& child : node.children()) read(*child, all);
  all += ')';
}

std::string readScreen() {
  std::string all;
  if (Director::scene()) read(*Director::scene(), all);
  return all;
}

}  // namespace

void TapJudge::onTap(const std::string& widget) {
  tapped_ = {widget, Clock::seconds(), readScreen(), GameConfig::run().curSendNetNum};
}

void TapJudge::judgeFrame() {
  if (!tapped_) return;
  const bool hasSent = GameConfig::run().curSendNetNum != tapped_->requests;
  if (hasSent || readScreen() != tapped_->readable) return tapped_.reset();

  constexpr double patience = 0.9;  // s
  if (Clock::seconds() - tapped_->time < patience) return;
  reportFault("nothing has come of the tap on " + tapped_->widget);
  tapped_.reset();
}
