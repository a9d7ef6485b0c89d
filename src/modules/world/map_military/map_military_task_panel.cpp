#include "modules/world/map_military/map_military_task_panel.h"

#include "component/screen/effects.h"
#include "component/screen/node_utils.h"
#include "component/widget/animation_factory.h"
#include "component/widget/badge.h"
#include "component/widget/offer_button.h"
#include "framework/string_utils.h"
#include "game/module_jump_manager.h"
#include "game/say.h"
#include "game/text_words.h"
#include "platform/scene/action.h"

namespace {

constexpr float kBarSpeed = 60;        // percent a second
constexpr int kBoxesOpening = 540013;  // 宝箱正在开启，请稍候

}  // namespace

MapMilitaryTaskPanel::MapMilitaryTaskPanel(Node& place)
    : BasicComponent(place), idleEffect_(Effects::play("rgb-jg-xiang", find("imgCCBNode/effect"))) {
  setText("txtTip2", TextWords::get(540001));  // 征战四方，积累战功，开启宝箱
  find("bar/imgNode")->setVisible(false);
  Effects::play("rgb-jdt-lv", light_);
  onGuardedTap(imgCCBNode_, &MapMilitaryTaskPanel::onBox);
}

void MapMilitaryTaskPanel::updateUI() {
  auto& military = proxy<MapMilitaryProxy>();
  const MilitaryExploitInfo& exploits = military.getExploits();
  setText("txtTip1", TextWords::get(540002, exploits.totalReward));  // 今日已获得奖励：{}份
  showBoxes(exploits.rewardNum);

  // Rounded down, and by little, since the next box may be only a few exploits away.
  const std::string value = exploits.value > 9'999'999 ? StringUtils::formatNumberByGMKFloor(double(exploits.value))
                                                       : StringUtils::formatNumberByK4Floor(double(exploits.value));
  setText("txtMilityry", value);
  NodeUtils::setEnable(find("btnReset"), exploits.value != 0);
  offerOn(find("btnReset"), this, &MapMilitaryTaskPanel::resetExploitsOffer);
  showMilestones();

  double target = scale_.percentOf(double(exploits.value));
  percent_ = std::min(target, scale_.percentOf(military.getOldMilitaryValue()));
  bar_.stopActions();
  updateProgress(float(percent_));
  if (target > percent_) {
    const float seconds = float(target - percent_) / kBarSpeed;
    auto onStep = handler(this, &MapMilitaryTaskPanel::updateProgress);
    bar_.run(act::change(seconds, float(percent_), float(target), onStep));
  }
}

void MapMilitaryTaskPanel::showBoxes(int num) {
  Badge{find("imgCCBNode/dotBg")}.show(num);
  if (!isOpening_) NodeUtils::setEnable(imgCCBNode_, num > 0);  // the last box is greyed once it has been opened
}

void MapMilitaryTaskPanel::stopBar() { bar_.stopActions(); }

void MapMilitaryTaskPanel::showMilestones() {
  Node& board = find("bar");
  Node& model = find("bar/imgNode");
  auto rows = proxy<MapMilitaryProxy>().getMilitaryAwardGroup();
  scale_.needs.clear();
  for (size_t i = 0; i < std::max(rows.size(), milestones_.size()); ++i) {
    if (i == milestones_.size()) milestones_.push_back(Milestone{board.addChild(model.clone())});
    Milestone& milestone = milestones_[i];
    milestone.root.setVisible(i < rows.size());
    if (i >= rows.size()) continue;

    constexpr float aboveBar = 62, belowBar = -58;
    bool isAbove = i % 2 == 0;
    scale_.needs.push_back(rows[i].num("activeNeed"));

    milestone.root.setPosition(board.width() * float(i + 1) / float(rows.size()), board.height() / 2);
    milestone.box.setY(milestone.root.height() / 2 + (isAbove ? aboveBar : belowBar));
    milestone.need.setY(milestone.root.height() / 2 + (isAbove ? belowBar : aboveBar) * 0.55f);
    milestone.boxes.setText(std::to_string(rows[i].num("awardNumber")));
    milestone.need.setText(StringUtils::formatNumberByK4(rows[i].num("activeNeed")));
  }
}

// Each milestone's own light fills while the bar runs through it.
void MapMilitaryTaskPanel::updateProgress(float percent) {
  constexpr double tolerance = 0.01;
  double part = scale_.part();
  double width = find("bar")->width();

  for (size_t i = 0; i < scale_.needs.size(); ++i) {
    Milestone& milestone = milestones_[i];
    double end = part * double(i + 1);                      // where the milestone stands
    double length = milestone.light.width() / width * 100;  // percent of the bar, as the others

    const bool wasReached = percent_ >= end - tolerance;
    const bool isReached = percent >= end - tolerance;
    if (isReached && !wasReached) playGetBoxAnima(int(i));

    milestone.light.setPercent(float(std::clamp((percent - end + length) / length * 100, 0., 100.)));
    NodeUtils::setGray(milestone.box, !isReached);
  }

  percent_ = percent;
  proxy<MapMilitaryProxy>().setOldMilitaryValue(scale_.valueAt(percent));
  bar_.setPercent(percent);
  light_.setX(bar_.x() - bar_.width() / 2 + bar_.width() * percent / 100);
}

// Three lights rise from the milestone and fly into the big box.
void MapMilitaryTaskPanel::playGetBoxAnima(int milestone) {
  constexpr int lights = 3;
  constexpr float rise = 0.3f, flight = 1, swell = 0.1f;
  Node& page = getPanelRoot();
  Node& from = milestones_[size_t(milestone)].root;
  auto middleOf = [&page](const Node& node) { return page.toLocal(node.toWorld(node.middle())); };
  Vec2 start = middleOf(from);
  Vec2 end = middleOf(imgCCBNode_);

  Effects::play("rgb-jg-shoujia", page, {.once = true}).setPosition(start);
  for (int i = 0; i < lights; ++i) {
    Effect& dot = Effects::play("rgb-energy-jinse", page);
    dot.setPosition(start);
    auto arrive = handler(this, [this, &page, end] {
      Effects::play("rgb-jg-shoujib", page, {.once = true}).setPosition(end);
      imgCCBNode_.run(act::sequence(act::scaleTo(swell, 1.1f), act::scaleTo(swell, 1)));
    });

    Vec2 aside{20 * float(i - 1), 30 + 10 * float(i)};
    dot.run(act::sequence(act::moveBy(rise, aside), act::moveTo(flight, end), act::call(arrive), act::removeSelf()));
  }
}

// ---- boxes

void MapMilitaryTaskPanel::onBox() {
  constexpr int boxesAtOnce = 5;
  if (isOpening_) return say(kBoxesOpening);
  proxy<MapMilitaryProxy>().openBoxes(fiveCheck_.isSelected() ? boxesAtOnce : 1);
}

void MapMilitaryTaskPanel::playGetAwardAnima(const ExploitRewards& answer) {
  std::vector<int> multiples;
  for (const ExploitRewards::Draw& draw : answer.rewards)
    multiples.insert(multiples.end(), draw.rewards.size(), draw.multiple);
  bool isLucky = std::ranges::any_of(multiples, [](int multiple) { return multiple > 1; });

  isOpening_ = true;
  idleEffect_.setPlaying(false);
  Effects::play(isLucky ? "rgb-jg-baoji" : "rgb-jg-dianji", find("imgCCBNode/effect"),
                {.once = true, .onComplete = handler(this, &MapMilitaryTaskPanel::onBoxOpened)});

  AnimationFactory::flyRewards(answer.allRewards(), multiples);
  showBoxes(answer.info.rewardNum);
  setText("txtTip1", TextWords::get(540002, answer.info.totalReward));  // 今日已获得奖励：{}份
}

void MapMilitaryTaskPanel::onBoxOpened() {
  isOpening_ = false;
  idleEffect_.setPlaying(true);
  showBoxes(proxy<MapMilitaryProxy>().getRewardNum());
}

// ---- a reset

std::optional<Offer> MapMilitaryTaskPanel::resetExploitsOffer() const {
  using Reset = MapMilitaryProxy::Reset;
  auto& military = proxy<MapMilitaryProxy>();
  const Reset reset = military.getReset();
  const int whyNotNow = isOpening_ ? kBoxesOpening : 0;
  if (military.getExploits().value <= 0) return {};

  if (reset.state == Reset::NEEDS_VIP) {
    return Offer{.key = {"VIP", reset.allowed},
                 .content = TextWords::get(540012, reset.allowed),  // 提升VIP等级可增加每日重置次数（当前{}次）
                 .onYes = handler([] { ModuleJumpManager::toRecharge(); }),
                 .okText = TextWords::get(540019),  // 提升VIP
                 .whyNot = whyNotNow};
  }

  return Offer{.key = {reset.left},
               .gold = reset.price,
               .content = TextWords::get(540014, reset.price),  // 是否花费{}元宝，重置今日战功？
               .onYes = handler(&military, &MapMilitaryProxy::reset),
               .tip = TextWords::get(540016),              // 重置后战功清零，可再次获得宝箱
               .num = TextWords::get(540017, reset.left),  // 今日剩余重置次数：{}
               .checksGoldFirst = true,
               .whyNot = reset.state == Reset::ALL_USED ? 540011 : whyNotNow};  // 今日重置次数已用完
}
