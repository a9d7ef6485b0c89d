#include "component/widget/events/prize_wheel.h"

#include <fmt/format.h>

#include <numbers>

#include "component/screen/effects.h"
#include "component/screen/texture_manager.h"
#include "component/widget/ui_icon.h"
#include "game/audio_manager.h"
#include "game/proxy/events/wheel_prizes.h"
#include "game/text_words.h"
#include "platform/scene/action.h"

PrizeWheel::PrizeWheel(Node& layout) : BasicComponent(layout) {}

void PrizeWheel::show(const std::vector<Row>& rows, Names names) {
  constexpr int smallWheel = 8;
  constexpr float radiusPart = 0.35f;  // of the wheel's width: how far from its middle the prizes lie
  constexpr float fullTurn = 2 * std::numbers::pi_v<float>;

  count_ = rows.size() <= smallWheel ? smallWheel : MOST;
  TextureManager::updateImageView(disc_, fmt::format("images/lottery/wheel{}.png", count_));
  rest();
  disc_.setRotation(180.f / float(count_));  // a prize lies in the middle of its part

  float radius = getPanelRoot().width() * radiusPart;
  Vec2 middle = disc_.position();
  for (int i = 0; i < MOST; ++i) {
    Slot& slot = slots_[size_t(i)];
    slot.rowId = i < int(rows.size()) ? rows[size_t(i)].num("ID") : 0;
    slot.root.setVisible(slot.rowId != 0);
    if (!slot.rowId) continue;

    float angle = fullTurn * float(i) / float(count_);
    slot.root.setPosition(middle + Vec2{std::sin(angle), std::cos(angle)} * radius);
    slot.root.setZ(int(slot.root.y()));  // no name is covered by the icon below it

    int points = rows[size_t(i)].num("ntegral");  // the table spells it so
    const std::string gainsPoints =
        points > 0 ? TextWords::get(280012) + std::to_string(points) : "";  // 抽中可获得积分：
    UIIcon::on(slot.icon).updateData(prizeOf(rows[size_t(i)]),
                                     {.showName = names == WITH_NAMES, .otherInfo = gainsPoints});
  }
}

int PrizeWheel::slotOf(int rowId) const {
  auto found = std::ranges::find(slots_, rowId, &Slot::rowId);
  return found == slots_.end() ? 0 : int(found - slots_.begin());
}

// All steps are one action, so that a slow phone can take several of them in one frame and the light stops in time.
void PrizeWheel::run(const std::vector<float>& pauses, const Handler<void()>& onStopped) {
  constexpr float lastPause = 0.2f;
  rest();
  running_.setVisible(true);

  std::vector<ActionPtr> steps;
  for (size_t i = 0; i <= pauses.size(); ++i) {
    const float pause = i < pauses.size() ? pauses[i] : lastPause;
    steps.push_back(act::call(handler(this, [this, i, pause] { light(i, pause); })));
    steps.push_back(act::delay(pause));
  }

  steps.push_back(act::call(onStopped));
  disc_.run(act::sequence(std::move(steps)));
}

void PrizeWheel::light(size_t step, float pause) {
  constexpr float turnTime = 0.1f;
  AudioManager::playEffect("Button");
  flash("rpg-zp-zd", int(step % size_t(count_)));
  needle_.run(act::rotateTo(std::min(pause, turnTime), 360.f * float(step) / float(count_)));
}

void PrizeWheel::shine(int slot) {
  running_.setVisible(false);
  flash("rpg-zp-hq", slot);
}

void PrizeWheel::flash(std::string_view effect, int slot) {
  Node& root = slots_[size_t(slot)].root;
  Effects::playInMiddle(effect, root, {.once = true});
}

void PrizeWheel::rest() {
  disc_.stopActions();
  needle_.stopActions();
  needle_.setRotation(0);
  running_.setVisible(false);
}
