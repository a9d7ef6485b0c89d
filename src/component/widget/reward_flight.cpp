#include "component/widget/reward_flight.h"

#include "component/screen/effects.h"
#include "component/widget/ui_icon.h"
#include "game/audio_manager.h"
#include "platform/scene/action.h"
#include "platform/scene/panel.h"
#include "platform/scene/screen.h"
#include "platform/scene/sprite.h"
#include "platform/scene/touch_area.h"

namespace {

// Times in seconds.
constexpr float kFlight = 0.3f;
constexpr float kUsualInterval = 0.07f;    // from one thing to the next
constexpr float kLongestAppearing = 1.4f;  // of all things: many follow one another faster
constexpr float kShowTime = 0.7f;          // from the appearing of the last thing until the first one flies
constexpr float kGlance = 0.35f;           // in which the player sees what a thing is
constexpr float kDimTime = 0.15f, kLightTime = 0.1f;
constexpr int kDimOpacity = 104;

// The grid in which the things appear. More columns make it smaller.
constexpr int kUsualColumns = 5, kMostUsualRows = 7;
constexpr float kColumnWidth = 100, kRowHeight = 120, kMiddleY = 555, kIconSize = 80;

// There are as many columns as keep the rows on the screen.
int columnsFor(int count) {
  int columns = kUsualColumns;
  auto rows = [&] { return (count + columns - 1) / columns; };
  auto rowsThatFit = [&] { return kMostUsualRows * columns / kUsualColumns; };
  while (rows() > rowsThatFit()) ++columns;
  return columns;
}

float intervalFor(int count) { return std::min(kUsualInterval, kLongestAppearing / float(std::max(1, count))); }

}  // namespace

void flyToBag(Node& thing, Vec2 bag, float delay, const Handler<void()>& onLanded) {
  Node& parent = *thing.parent();
  Vec2 to = parent.toLocal(bag);
  Vec2 from = thing.position();

  auto leave = handler(&thing, [&thing] {
    AudioManager::playEffect("TouchMarket");
    thing.setZ(1);
  });
  auto land = handler(&parent, [&parent, to, onLanded] {
    Effects::play("rgb-huoquwuping-beibao", parent, {.once = true}).setPosition(to);
    onLanded();
  });

  constexpr float lateShrinking = 3;  // power of the ease: the thing keeps its size for most of the way
  Vec2 aside = from + Vec2{(from.x - to.x) * 0.25f, 40};  // the thing swings out first
  auto flying = act::ease(act::Curve::SineIn, act::bezierTo(kFlight, aside, (from + to) * 0.5f, to));
  auto shrinking = act::ease(act::Curve::PowerIn, act::scaleTo(kFlight, 0), lateShrinking);
  thing.run(act::sequence(act::delay(delay), act::call(leave), act::together(std::move(flying), std::move(shrinking)),
                          act::call(land)));
}

void flyIcon(Node& screen, const RewardItem& thing, Node& from, Node& to, float delay) {
  constexpr float size = 64;
  auto middle = [](Node& of) { return of.toWorld(of.middle()); };
  Node& picture = screen.add<Node>();
  picture.setSize(size, size);
  picture.setAnchor(0.5f, 0.5f);
  picture.setWorldPosition(middle(from));
  UIIcon::on(picture).updateData(thing, {.isTouchable = false});
  flyToBag(picture, middle(to), delay, handler(&picture, [&picture] { picture.removeFromParent(); }));
}

Vec2 UIRewardWithAct::getShowPos(int index, int count) {
  int columns = columnsFor(count);
  int rows = (count + columns - 1) / columns;
  int row = index / columns;
  int inRow = std::min(columns, count - row * columns);
  const float scale = float(kUsualColumns) / float(columns);
  const float columnsFromMiddle = float(index % columns) - float(inRow - 1) / 2;
  const float rowsFromMiddle = float(rows - 1) / 2 - float(row);
  return {Screen::canvas.width / 2 + columnsFromMiddle * kColumnWidth * scale,
          kMiddleY + rowsFromMiddle * kRowHeight * scale};
}

void UIRewardWithAct::show(Node& screen, const std::vector<RewardItem>& rewards, Vec2 bag,
                           const Handler<void()>& onAllSeen, const Handler<void()>& onComplete,
                           const std::vector<int>& multiples) {
  Panel& dim = screen.add<Panel>(Screen::layoutSize(), color(0), kDimOpacity);
  dim.setName("mask");
  dim.setOpacity(0);
  dim.run(act::fadeTo(kDimTime, 255));

  auto& self = dim.getOrAttach<UIRewardWithAct>();
  dim.watchTouches(handler(&self, &UIRewardWithAct::onTouch));
  self.rewards_ = rewards;
  self.multiples_ = multiples;
  self.onAllSeen_ = onAllSeen;
  self.onComplete_ = onComplete;

  int count = int(rewards.size());
  const float interval = intervalFor(count);
  float size = kIconSize * float(kUsualColumns) / float(columnsFor(count));
  Vec2 up{0, (Screen::layoutSize().height - Screen::canvas.height) / 2};  // the canvas stands in the middle

  // Without a band behind them, the things would be lost among the icons of the bag and other lists.
  Sprite& band = dim.add<Sprite>("images/ui/strip");
  band.setPosition(Vec2{Screen::canvas.width / 2, kMiddleY - 10} + up);
  band.setSize(Screen::layoutSize().width, getShowPos(0, count).y - getShowPos(count - 1, count).y + kRowHeight + 30);

  for (int i = 0; i < count; ++i) {
    Node& place = dim.add<Node>();
    self.places_.push_back(&place);
    place.setSize(size, size);
    place.setAnchor(0.5f, 0.5f);
    place.setPosition(getShowPos(i, count) + up);
    const bool isLast = i == count - 1;
    const float shownFor = float(count + i) * interval + kShowTime;
    flyToBag(place, bag, shownFor, isLast ? handler(&self, &UIRewardWithAct::fadeAway) : Handler<void()>());
    place.run(act::after(float(i) * interval, handler(&self, &UIRewardWithAct::appear, i)));
  }
  if (rewards.empty()) self.fadeAway();
}

void UIRewardWithAct::appear(int index) {
  Node& place = *places_[size_t(index)];
  AudioManager::playEffect("yx_item");

  auto comeOut = handler(&place, [this, &place, index] {
    int multiple = size_t(index) < multiples_.size() ? multiples_[size_t(index)] : 1;
    UIIcon::on(place).updateData(rewards_[size_t(index)],
                                 {.showName = true,
                                  .multiple = multiple,
                                  .mulUrl = "images/mapMilitary/SpTimes" + std::to_string(multiple) + ".png",
                                  .isTouchable = false});
    Effects::playInMiddle("rgb-huoquwupin-wu", place, {.once = true}).setZ(-1);

    if (index == 0) dim_.run(act::after(kGlance, handler(this, [this] { canSkip_ = true; })));
    if (&place == places_.back()) dim_.run(act::after(kGlance, onAllSeen_));
  });
  Effects::playInMiddle("rgb-huoquwupin", place, {.once = true, .onCue = comeOut});
}

void UIRewardWithAct::fadeAway() {
  dim_.run(act::sequence(act::fadeOut(kLightTime), act::call(handler(this, &UIRewardWithAct::finish))));
}

void UIRewardWithAct::finish() {
  Handler<void()> done = onComplete_;
  dim_.removeFromParent();
  done();
}

// The touch still reaches what lies beneath.
FollowsFinger UIRewardWithAct::onTouch(const TouchEvent& /*event*/) {
  if (canSkip_) finish();
  return false;
}
