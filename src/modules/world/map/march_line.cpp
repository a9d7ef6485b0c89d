#include "modules/world/map/march_line.h"

#include "component/screen/texture_manager.h"
#include "framework/time_utils.h"
#include "game/proxy/player/role_proxy.h"
#include "modules/world/map/map_def.h"
#include "platform/core/clock.h"
#include "platform/scene/layout.h"
#include "platform/scene/pictures.h"
#include "platform/scene/text.h"

namespace {

constexpr float kDashStep = 22;      // from one dash to the next
constexpr float kDashSpeed = 33;     // points a second
constexpr Vec2 kTimeAt{-2, 44};      // the time, above the team
constexpr float kTeamScale = 0.65f;  // compared with a city
constexpr float kSetOffTime = 0.6f;  // s in which a new team rides out of its gate
constexpr float kDegreesPerRadian = 57.29578f;

const char* roadOf(const MarchLineInfo& march) {
  auto& role = proxy<RoleProxy>();
  if (march.playerId == role.getPlayerId()) return "images/map/roadLine1.png";
  bool isMate = !march.legionId.isZero() && march.legionId == role.getLegionId();
  return isMate ? "images/map/roadLine2.png" : "images/map/roadLine3.png";
}

// A part of a way: 0 is where the way begins, 1 where it ends.
struct Part {
  float first = 0, last = 1;
};

// The part of the way between two points that lies inside of a rectangle. None if the way passes by.
std::optional<Part> partInside(const Rect& r, Vec2 from, Vec2 to) {
  auto [first, last] = Part{};
  Vec2 way = to - from;
  // For each edge of `r`: by how much the whole way comes closer to it, and how far `from` is on its inner side. So a
  // place on the way, from 0 to 1, is on the inner side if place * step <= room.
  for (auto [step, room] : {std::pair{-way.x, from.x - r.x}, std::pair{way.x, r.right() - from.x},
                            std::pair{-way.y, from.y - r.y}, std::pair{way.y, r.top() - from.y}}) {
    if (step == 0 && room < 0) return {};
    if (step < 0) first = std::max(first, room / step);
    if (step > 0) last = std::min(last, room / step);
  }
  if (first >= last) return {};
  return Part{first, last};
}

}  // namespace

MarchLine::Walk MarchLine::walkAt(float degrees) {
  constexpr const char* right = "rgb-chubing-you";
  constexpr const char* upRight = "rgb-chubing-youshang";
  constexpr const char* up = "rgb-chubing-shang";
  constexpr const char* downRight = "rgb-chubing-youxia";
  constexpr const char* down = "rgb-chubing-xia";
  // To the left the bounds aren't quite those to the right.
  if (degrees >= -30 && degrees <= 30) return {right, false};
  if (degrees >= 160 || degrees <= -150) return {right, true};
  if (degrees > 120) return {upRight, true};
  if (degrees > 60) return {up, false};
  if (degrees > 0) return {upRight, false};
  if (degrees >= -60) return {downRight, false};
  if (degrees > -120) return {down, false};
  return {downRight, true};
}

MarchLine::MarchLine(WorldMapFloor& floor)
    : road_(floor.layer(WorldMapFloor::MARCH_LINES).add<Sprite>()),
      team_(floor.layer(WorldMapFloor::MARCH_ACTORS).add<Node>()),
      time_(floor.layer(WorldMapFloor::NAMES).addChild(Layout::make("marchTime"))),
      timeTxt_(time_.find("txt")) {
  road_.setAnchor(0, 0.5f);
}

MarchLine::~MarchLine() {
  for (Node* part : {static_cast<Node*>(&road_), &team_, &time_}) part->removeFromParent();
}

void MarchLine::setInfo(const MarchLineInfo& info) {
  info_ = info;
  start_ = MapDef::worldTileToScreen(info.startX, info.startY);
  end_ = MapDef::worldTileToScreen(info.endX, info.endY);
  Vec2 wayBack = start_ - end_;
  backwards_ = wayBack.length() > 0 ? wayBack * (1 / wayBack.length()) : Vec2{};
  walk_ = walkAt(std::atan2(-wayBack.y, -wayBack.x) * kDegreesPerRadian);

  dashes_ = Pictures::find(roadOf(info));
  if (dashes_) TextureManager::addTextureKey2TopModule(dashes_.texture->key(), &road_);
  road_.setRotation(-std::atan2(wayBack.y, wayBack.x) * kDegreesPerRadian);
}

void MarchLine::draw(const Rect& seen) {
  float wholeWay = (start_ - end_).length();
  auto shareLeft = float((info_.arrivalTime - Clock::preciseNow()) / std::max(1, info_.totalTime));
  float wayLeft = wholeWay * std::clamp(shareLeft, 0.f, 1.f);
  Vec2 team = end_ + backwards_ * wayLeft;
  drawRoad(seen, team, wayLeft);

  bool isSeen = seen.contains(team);
  team_.setVisible(isSeen);
  time_.setVisible(isSeen);
  if (isSeen) {
    drawTeam(team);
  } else {
    walker_.show("");
  }
}

// Draws as many whole dashes as are seen, creeping towards the end of the way.
void MarchLine::drawRoad(const Rect& seen, Vec2 team, float wayLeft) {
  const auto inView = partInside(seen, end_, team);
  if (!inView) return road_.setVisible(false);

  float firstDash = kDashStep - float(std::fmod(Clock::seconds() * kDashSpeed, kDashStep));
  float skippedDashes = std::ceil((inView->first * wayLeft - firstDash) / kDashStep);
  float from = skippedDashes * kDashStep + firstDash;
  float seenDashes = std::floor((inView->last * wayLeft - from) / kDashStep);
  float length = std::min(seenDashes * kDashStep, dashes_.size.width);
  road_.setVisible(length > 0);
  if (length <= 0) return;

  Frame part = dashes_;
  part.pixels.width *= length / dashes_.size.width;
  part.size.width = length;
  road_.setFrame(part);
  road_.setPosition(end_ + backwards_ * from);
}

void MarchLine::drawTeam(Vec2 team) {
  walker_.show(walk_.effect);
  if (firstSeen_ < 0) firstSeen_ = Clock::seconds();

  float grown = std::min(1.f, float(Clock::seconds() - firstSeen_) / kSetOffTime);
  float scale = kTeamScale * grown * (2 - grown);
  team_.setScale(walk_.mirrored ? -scale : scale, scale);
  time_.setOpacity(int(255 * grown));
  team_.setPosition(team);
  time_.setPosition(team + kTimeAt);

  auto seconds = int64_t(std::ceil(info_.arrivalTime - Clock::preciseNow()));
  if (shownTime_ == seconds) return;
  shownTime_ = seconds;
  timeTxt_.setText(TimeUtils::getStandardFormatTimeString4(seconds));
}
