#include "modules/city/barrack/recruit_wheel.h"

#include <fmt/format.h>

#include <numbers>

#include "component/screen/node_utils.h"
#include "component/screen/texture_manager.h"
#include "framework/nth.h"
#include "game/global_config.h"
#include "platform/scene/touch_area.h"

namespace {

using Config = GlobalConfig;
constexpr float kQuarterTurn = std::numbers::pi_v<float> / 2;
constexpr float kSwipeForQuarter = Config::Module_Width / 2;  // how far a finger moves for a quarter turn
constexpr double kFlickTime = 0.3;                            // s; a longer touch has turned the wheel
constexpr float kTapReach = 10;                               // a finger that moves less than this taps
constexpr float kMiddleLeft = 200, kMiddleRight = 440;        // a tap outside of them chooses the neighbour

}  // namespace

RecruitWheel::RecruitWheel(Node& layout) : BasicComponent(layout) {
  layout.onTouch(handler(this, &RecruitWheel::onWheel));
  select(1);
}

void RecruitWheel::setGrade(int arm, int grade) {
  constexpr const char* names[armCount] = {"dao", "qi", "qiang", "gong"};
  TextureManager::updateImageViewFile(figures_[size_t(arm - 1)].image,
                                      fmt::format("bg/barrack/{}_{}.png", names[arm - 1], grade));
}

void RecruitWheel::select(int arm) {
  selected_ = arm;
  turnTo(-kQuarterTurn * float(arm));
}

void RecruitWheel::setLocked(const std::string& reason) {
  for (int arm = 1; arm <= armCount; ++arm) {
    Figure& figure = figures_[size_t(arm - 1)];
    bool isFront = arm == selected_;
    NodeUtils::setGray(figure.image, !isFront || !reason.empty());
    figure.lock.setVisible(isFront && !reason.empty());
    if (isFront) figure.reason.setText(reason);
  }
}

void RecruitWheel::turnTo(float angle) {
  angle_ = angle;
  for (int arm = 1; arm <= armCount; ++arm) {
    Node& figure = getFigure(arm);
    float figureAngle = float(arm) * kQuarterTurn + angle;
    // The figure in front, the largest, stands a little right of the middle.
    float shifted = figureAngle + Config::Offset_Angel;
    float y = Config::Module_CenterY - Config::Module_Height / 8 * std::cos(shifted);
    figure.setPosition(Config::Module_CenterX + Config::Module_Width / 3 * std::sin(shifted), y);
    figure.setZ(-int(std::ceil(y)));  // the lower ones stand in front
    figure.setOpacity(int(Config::Opacity_Basic + Config::Opacity_Factor * std::cos(figureAngle)));
    figure.setScale(Config::Scale_Basic + Config::Scale_Factor * std::cos(figureAngle));
  }
}

void RecruitWheel::onWheel(const TouchEvent& event) {
  if (event.kind == TouchEvent::Press) {
    pressedAt_ = event.when;
  } else if (event.kind == TouchEvent::Move) {
    float moved = getPanelRoot().toLocal(event.at).x - getPanelRoot().toLocal(event.last).x;
    turnTo(angle_ + moved / kSwipeForQuarter * kQuarterTurn);
  } else {
    int arm = inRing(armChosenBy(event), armCount);
    select(arm);
    onSelect(arm);
  }
}

int RecruitWheel::armChosenBy(const TouchEvent& event) const {
  float x = getPanelRoot().toLocal(event.at).x;
  float moved = x - getPanelRoot().toLocal(event.start).x;
  if (event.when - pressedAt_ >= kFlickTime) return int(std::lround(-angle_ / kQuarterTurn));  // the nearest arm
  if (std::fabs(moved) >= kTapReach) return moved < 0 ? selected_ + 1 : selected_ - 1;
  if (x < kMiddleLeft) return selected_ - 1;
  return x > kMiddleRight ? selected_ + 1 : selected_;
}
