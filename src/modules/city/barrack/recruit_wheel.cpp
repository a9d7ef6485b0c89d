#include "modules/city/barrack/recruit_wheel.h"

#include <fmt/format.h>

#include <numbers>

#include "component/screen/node_utils.h"
#include "component/screen/texture_manager.h"
#include "game/global_config.h"
#include "platform/scene/touch_area.h"

namespace {

using Config = GlobalConfig;
constexpr float kQuarter = std::numbers::pi_v<float> / 2;
constexpr float kQuarterWay = Config::Module_Width / 2;  // how far a finger moves for a quarter turn
constexpr double kFlickTime = 0.3;                       // s; a longer touch has turned the wheel
constexpr float kTapReach = 10;                          // a finger that moves less has tapped
constexpr float kMiddleLeft = 200, kMiddleRight = 440;   // a tap left or right of them chooses the neighbour

// The wheel has no end: 0 is the last arm, and 5 the first one again.
int wrapped(int arm) {
  constexpr int arms = RecruitWheel::arms;
  int place = (arm - 1) % arms;
  return (place + arms) % arms + 1;
}

}  // namespace

RecruitWheel::RecruitWheel(Node& layout) : BasicComponent(layout) {
  layout.onTouch(handler(this, &RecruitWheel::onWheel));
  select(1);
}

void RecruitWheel::setGrade(int arm, int grade) {
  constexpr const char* names[arms] = {"dao", "qi", "qiang", "gong"};
  TextureManager::updateImageViewFile(figures_[size_t(arm - 1)].image,
                                      fmt::format("bg/barrack/{}_{}.png", names[arm - 1], grade));
}

void RecruitWheel::select(int arm) {
  selected_ = arm;
  turnTo(-kQuarter * float(arm));
}

void RecruitWheel::setLocked(const std::string& why) {
  for (int arm = 1; arm <= arms; ++arm) {
    Figure& figure = figures_[size_t(arm - 1)];
    bool isFront = arm == selected_;
    NodeUtils::setGray(figure.image, !isFront || !why.empty());
    figure.lock.setVisible(isFront && !why.empty());
    if (isFront) figure.why.setText(why);
  }
}

void RecruitWheel::turnTo(float angle) {
  angle_ = angle;
  for (int arm = 1; arm <= arms; ++arm) {
    Node& figure = getFigure(arm);
    float at = float(arm) * kQuarter + angle;
    float shifted = at + Config::Offset_Angel;  // the figure in front, the largest, stands a little right of the middle
    float y = Config::Module_CenterY - Config::Module_Height / 8 * std::cos(shifted);
    figure.setPosition(Config::Module_CenterX + Config::Module_Width / 3 * std::sin(shifted), y);
    figure.setZ(-int(std::ceil(y)));  // the lower ones stand in front
    figure.setOpacity(int(Config::Opacity_Basic + Config::Opacity_Factor * std::cos(at)));
    figure.setScale(Config::Scale_Basic + Config::Scale_Factor * std::cos(at));
  }
}

void RecruitWheel::onWheel(const TouchEvent& event) {
  if (event.kind == TouchEvent::Press) {
    pressedAt_ = event.when;
  } else if (event.kind == TouchEvent::Move) {
    float way = getPanelRoot().toLocal(event.at).x - getPanelRoot().toLocal(event.last).x;
    turnTo(angle_ + way / kQuarterWay * kQuarter);
  } else {
    int arm = wrapped(chosenBy(event));
    select(arm);
    onSelect(arm);
  }
}

int RecruitWheel::chosenBy(const TouchEvent& event) const {
  float at = getPanelRoot().toLocal(event.at).x;
  float way = at - getPanelRoot().toLocal(event.start).x;
  if (event.when - pressedAt_ >= kFlickTime) return int(std::lround(-angle_ / kQuarter));  // the nearest arm
  if (std::fabs(way) >= kTapReach) return way < 0 ? selected_ + 1 : selected_ - 1;
  if (at < kMiddleLeft) return selected_ - 1;
  return at > kMiddleRight ? selected_ + 1 : selected_;
}
