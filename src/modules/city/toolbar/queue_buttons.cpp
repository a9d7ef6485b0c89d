#include "modules/city/toolbar/queue_buttons.h"

#include <climits>

#include "component/widget/offer_button.h"
#include "framework/time_utils.h"
#include "game/module_jump_manager.h"
#include "game/proxy/city/technology_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/player/vip_proxy.h"
#include "game/say.h"
#include "game/text_words.h"
#include "game/words.h"
#include "platform/scene/action.h"

namespace {

constexpr int kMaxBuildQueues = 7;
constexpr int kUpgrade = 0;           // in place of an order's number: the building itself is upgraded
constexpr int kFanLockMs = 500;       // after a tap on the fan, until the next one counts
constexpr float kFlightTime = 0.15f;  // s that a button takes to its place
constexpr float kStagger = 0.05f;     // s from one button's start to the next one's

std::string timeText(int seconds) {
  return seconds < 60 ? fmt::format("{}s", seconds) : TimeUtils::getStandardFormatTimeString8(seconds);
}

// The seconds that an order or an upgrade still takes.
int secondsLeft(BuildingPos pos, int order) {
  auto& city = proxy<BuildingProxy>();
  return order == kUpgrade ? city.getBuildingUpReTime(pos) : city.getBuildingProLineReTime(pos, order);
}

}  // namespace

QueueButtons::QueueButtons(Node& layout) : BasicComponent(layout) {
  onTap(summaryBtn_, &QueueButtons::toggleFan, {}, {.lockMs = kFanLockMs});
  onTap(fan_, &QueueButtons::toggleFan, {}, {.lockMs = kFanLockMs, .mute = true});
  onTap(building_.root, &QueueButtons::onBuilding);
  onTap(barrack_.root, &QueueButtons::onBarrack);
  onTap(item_.root, &QueueButtons::onItem);
  onTap(science_.root, &QueueButtons::onScience);
  fan_.setVisible(false);
}

// ---- what they show

void QueueButtons::updateBuildingInfo() {
  drawBuildQueues();
  drawProductionQueue(barrack_, BuildingTypeConfig::BARRACK);
  drawProductionQueue(science_, BuildingTypeConfig::SCIENCE, proxy<TechnologyProxy>().isComplete());
  drawProductionQueue(item_, BuildingTypeConfig::MAKE);
  drawQueuesForSale();
  summaryDot_.show(building_.idle + barrack_.idle + science_.idle + item_.idle + vipBuild_.idle);
  update();
}

void QueueButtons::drawBuildQueues() {
  BuildingProxy::Upgrades upgrades = proxy<BuildingProxy>().buildingLvNum();
  building_.next.reset();
  if (upgrades.running > 0) building_.next = {secondsLeft(upgrades.next, kUpgrade), upgrades.next, kUpgrade};
  drawQueue(building_, upgrades.running, proxy<BuildingProxy>().getBuildQueues(), proxy<BuildingProxy>().isComplete());
}

void QueueButtons::drawProductionQueue(Queue& queue, int type, bool isComplete) {
  int built = 0, busy = 0;
  queue.next.reset();
  for (const Building& building : proxy<BuildingProxy>().getOneTypeBuildingInfo(type)) {
    if (building->level <= 0) continue;

    bool isBusy = false;
    for (const ProductionInfo& order : building->productionInfos) {
      if (order.state != ProductionInfo::RUNNING) continue;
      isBusy = true;
      int seconds = secondsLeft(building->pos(), order.order);
      if (!queue.next || seconds <= queue.next->seconds) queue.next = {seconds, building->pos(), order.order};
    }

    ++built;
    if (isBusy) ++busy;
  }

  queue.isBuilt = built > 0;
  drawQueue(queue, busy, built, isComplete);
}

void QueueButtons::drawQueue(Queue& queue, int busy, int all, bool isComplete) {
  queue.idle = isComplete ? 0 : std::max(0, all - busy);
  queue.dot.show(queue.idle);
  queue.state.setText(fmt::format("{}/{}", busy, all));  // if nothing is idle, update() writes the time left instead
}

void QueueButtons::drawQueuesForSale() {
  int owned = proxy<BuildingProxy>().getBuildQueues();
  int allowed = proxy<VipProxy>().getVipNum(VipDefine::VIP_BULIDQUEUE);
  vipBuild_.idle = owned < kMaxBuildQueues ? std::max(0, allowed - owned) : 0;
  vipBuild_.root.setVisible(owned < kMaxBuildQueues);
  offerOn(vipBuild_.root, this, handler(&QueueButtons::buyQueueOffer));
  vipBuild_.dot.show(vipBuild_.idle);
  vipBuild_.state.setText(fmt::format("{}/{}", owned, std::max(owned, allowed)));
}

void QueueButtons::update() {
  for (Queue* queue : {&building_, &barrack_, &science_, &item_})
    if (queue->next && queue->idle == 0)
      queue->state.setText(timeText(secondsLeft(queue->next->pos, queue->next->order)));

  int seconds = building_.next ? secondsLeft(building_.next->pos, kUpgrade) : 0;
  showFreeFinish(seconds > 0 && seconds <= proxy<RoleProxy>().getFreeTime());
  summaryTxt_.setText(building_.state.text());
}

void QueueButtons::showFreeFinish(bool isFree) {
  if (isFree) building_.state.setText(TextWords::get(8404));  // 免费完成
  if (isFinishFree_ == isFree) return;
  isFinishFree_ = isFree;
  if (!isFree) drawBuildQueues();

  for (Node* node : std::initializer_list<Node*>{&building_.state, &summaryBtn_}) {
    node->stopActions();
    node->setScale(1);
    if (isFree) node->run(act::forever(act::sequence(act::scaleTo(0.5f, 1.2f), act::scaleTo(0.5f, 1))));
  }
}

// ---- the fan

void QueueButtons::closeFan() {
  fan_.stopActions();
  fan_.setVisible(false);
  if (!isFanOpen_) return;
  isFanOpen_ = false;
  onFan(false);
}

void QueueButtons::toggleFan() {
  isFanOpen_ = !isFanOpen_;
  fan_.stopActions();
  fan_.setVisible(true);

  float start = 0;
  for (Queue* queue : std::initializer_list<Queue*>{&item_, &science_, &barrack_, &building_, &vipBuild_}) {
    Node& button = queue->root;
    button.stopActions();
    if (isFanOpen_) {
      button.setPosition(burst_.position());
      button.setOpacity(0);
    }
    const Vec2 target = isFanOpen_ ? queue->home : burst_.position();
    auto flight = act::together(act::moveTo(kFlightTime, target), act::fadeTo(kFlightTime, isFanOpen_ ? 255 : 0));
    button.run(act::sequence(act::delay(start), std::move(flight)));
    start += kStagger;
  }

  if (isFanOpen_) {
    burst_.stopActions();
    burst_.setOpacity(255);
    burst_.setScale(0.1f);
    auto vanish = act::together(act::scaleTo(0.2f, 0.1f), act::fadeOut(0.2f));
    burst_.run(act::sequence(act::scaleTo(0.2f, 1.5f), std::move(vanish)));
  } else {
    fan_.run(act::sequence(act::delay(start + kFlightTime), act::hide()));
  }
  onFan(isFanOpen_);
}

// ---- the way to each queue's screen

void QueueButtons::onBuilding() { ModuleJumpManager::jump("PersonInfoModule", "PersonInfoBuildPanel"); }

// Leads to the barracks with fewer orders, or if they have the same number, to those of the higher level. The two stand
// on the places 2 and 3.
void QueueButtons::onBarrack() {
  if (!barrack_.isBuilt) return;
  auto rank = [](int index) {
    Building barracks = proxy<BuildingProxy>().getBuildingInfo({BuildingTypeConfig::BARRACK, index});
    if (!barracks || barracks->level <= 0) return std::pair{INT_MIN, 0};
    return std::pair{-int(barracks->productionInfos.size()), barracks->level};
  };
  ModuleJumpManager::jump(rank(3) > rank(2) ? "BarrackModule9_3" : "BarrackModule9_2", "BarrackRecruitPanel");
}

void QueueButtons::onItem() {
  if (!item_.isBuilt) return say(317);  // 尚未建造工匠坊
  ModuleJumpManager::jump("BarrackModule11_11", "BarrackRecruitPanel");
}

void QueueButtons::onScience() {
  if (!science_.isBuilt) return say(305);  // 尚未建造太学院
  ModuleJumpManager::jump("ScienceMuseumModule", "ScienceResearchPanel");
}

std::optional<Offer> QueueButtons::buyQueueOffer() {
  using QueueOffer = BuildingProxy::QueueOffer;
  const auto& city = proxy<BuildingProxy>();
  const QueueOffer next = city.askBuyBuildSize();                                    // sends nothing
  const std::string reason = city.areBuildQueuesBusy() ? TextWords::get(8306) : "";  // 建造队列都在使用中。

  int whyNot = 0;
  if (next.state == QueueOffer::NEEDS_VIP) whyNot = 304;   // 提升VIP等级可购买更多建造队列
  if (next.state == QueueOffer::ALL_OWNED) whyNot = 8305;  // 建造队列已达上限

  return Offer{.key = {next.price},  // each is dearer than the one before
               .gold = next.price,
               .content = reason + TextWords::get(8304, next.price),  // 是否花费{}元宝购买一条建造队列？
               .onYes = handler([] { proxy<BuildingProxy>().buyBuildSize(); }),
               .okText = TextWords::get(Words::buy),
               .cancelText = TextWords::get(Words::cancel),
               .whyNot = whyNot};
}
