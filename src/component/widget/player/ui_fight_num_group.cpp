#include "component/widget/player/ui_fight_num_group.h"

#include "platform/core/chance.h"
#include "platform/scene/action.h"
#include "platform/scene/pictures.h"

namespace {

constexpr auto kStrip = "ui/images/fonts/num_small.png";
constexpr Size kCell{24, 30};
constexpr Vec2 kFirstDigit{45, -23};
constexpr float kDigitPitch = 25;
constexpr float kStep = 0.03f, kTurnDelay = 0.2f;  // seconds; from one figure to the next, and until they begin to turn
constexpr int kTurn = 3;                           // figures a step, which leads past each of the ten

std::string figure(int value) { return std::to_string(value % 10); }

}  // namespace

UIFightNumGroup::UIFightNumGroup(int64_t from, int64_t to) {
  const std::string oldFigures = std::to_string(from);
  const std::string newFigures = std::to_string(to);
  const size_t count = std::max(oldFigures.size(), newFigures.size());
  const float turnStart = kStep * float(count) + kTurnDelay;
  for (size_t i = 0; i < count; ++i) {
    const bool isNew = i >= oldFigures.size();
    const bool stays = i < newFigures.size();
    int value = isNew ? Chance::pick(0, 9) : oldFigures[i] - '0';

    auto& digit = add<DigitLabel>(Pictures::find(kStrip), kCell, figure(value));
    digits_.push_back(&digit);
    digit.setAnchor(0, 0);
    digit.setPosition(kFirstDigit.x + kDigitPitch * float(i), kFirstDigit.y);
    digit.setVisible(false);

    const float appears = kStep * float(i + 1);
    std::vector<ActionPtr> steps;
    steps.push_back(act::delay(appears));
    if (!isNew) steps.push_back(act::show());
    steps.push_back(act::delay(turnStart - appears));

    auto showFigure = [&](int next) {
      auto turnTo = handler(&digit, [&digit, next] { digit.setText(figure(next)); });
      steps.push_back(act::call(turnTo));
      steps.push_back(act::delay(kStep));
    };

    if (stays) {
      steps.push_back(act::delay(appears));
      steps.push_back(act::show());
      showFigure(value + Chance::pick(1, 9));  // any other figure, in place of the first step
      value += kTurn;
      do {
        value += kTurn;
        showFigure(value);
      } while (figure(value)[0] != newFigures[i]);
    } else {
      steps.push_back(act::hide());
    }

    digit.run(act::sequence(std::move(steps)));
  }
}

std::string UIFightNumGroup::text() const {
  std::string text;
  for (const DigitLabel* digit : digits_)
    if (digit->isVisible()) text += digit->text();
  return text;
}
