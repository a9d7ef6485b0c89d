#include "modules/city/toolbar/queue_buttons.h"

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

constexpr int mostBuildQueues = 7;
constexpr int fanLock = 500;  // ms
constexpr float flight = 0.15f, stagger = 0.05f;

std::string timeText(int seconds) {
  return seconds < 60 ? fmt::format("{}s", seconds) : TimeUtils::getStandardFormatTimeString8(seconds);
}

int timeLeft(BuildingPos at, int order) {
  auto& city = proxy<BuildingProxy>();
  return order ? city.getBuildingProLineReTime(at.index, order) : city.getBuildingUpReTime(at.buildingType, at.index);
}

}  // namespace

QueueButtons::QueueButtons(Node& layout) : BasicComponent(layout) {
  onSafeTap(summaryBtn, &QueueButtons::onSummary, {}, {.lockMs = fanLock});
  onSafeTap(fan, &QueueButtons::onSummary, {}, {.lockMs = fanLock, .mute = true});
  onSafeTap(building.root, &QueueButtons::onBuilding);
  onSafeTap(barrack.root, &QueueButtons::onBarrack);
  onSafeTap(item.root, &QueueButtons::onItem);
  onSafeTap(science.root, &QueueButtons::onScience);
  fan.setVisible(false);
}

// ---- what they show

void QueueButtons::updateBuildingInfo() {
  drawBuilding();
  drawProduction(barrack, BuildingTypeConfig::BARRACK, {2, 3});
  drawProduction(science, BuildingTypeConfig::SCIENCE, {12}, proxy<TechnologyProxy>().isComplete());
  drawProduction(item, BuildingTypeConfig::MAKE, {11});
  drawBuyable();
  summaryDot.show(building.idle + barrack.idle + science.idle + item.idle + vipBuild.idle);
  update();
}

void QueueButtons::drawBuilding() {
  BuildingProxy::Upgrades upgrades = proxy<BuildingProxy>().buildingLvNum();
  building.next.reset();
  if (upgrades.running > 0) building.next = {timeLeft(upgrades.next, 0), upgrades.next, 0};
  drawState(building, upgrades.running, proxy<BuildingProxy>().getBuildQueues(), proxy<BuildingProxy>().isComplete());
}

void QueueButtons::drawProduction(Queue& queue, int type, std::initializer_list<int> indexes, bool isComplete) {
  int built = 0, busy = 0;
  queue.next.reset();
  for (int index : indexes) {
    Building at = proxy<BuildingProxy>().getBuildingInfo(type, index);
    if (!at || at->level <= 0) continue;
    bool isBusy = false;
    for (const ProductionInfo& order : at->productionInfos) {
      if (order.state != ProductionInfo::RUNNING) continue;
      isBusy = true;
      int left = timeLeft({type, index}, order.order);
      if (!queue.next || left <= queue.next->left) queue.next = {left, {type, index}, order.order};
    }
    ++built;
    busy += isBusy;
  }
  queue.isBuilt = built > 0;
  drawState(queue, busy, built, isComplete);
}

void QueueButtons::drawState(Queue& queue, int busy, int all, bool isComplete) {
  queue.idle = isComplete ? 0 : std::max(0, all - busy);
  queue.dot.show(queue.idle);
  queue.state.setText(fmt::format("{}/{}", busy, all));  // until update() knows better
}

void QueueButtons::drawBuyable() {
  int owned = proxy<BuildingProxy>().getBuildQueues();
  int allowed = proxy<VipProxy>().getVipNum(VipDefine::VIP_BULIDQUEUE);
  vipBuild.idle = owned < mostBuildQueues ? std::max(0, allowed - owned) : 0;
  vipBuild.root.setVisible(owned < mostBuildQueues);
  offerOn(vipBuild.root, handler(&QueueButtons::another), Question::isOpen(this));
  vipBuild.dot.show(vipBuild.idle);
  vipBuild.state.setText(fmt::format("{}/{}", owned, std::max(owned, allowed)));
}

void QueueButtons::update() {
  for (Queue* queue : {&building, &barrack, &science, &item})
    if (queue->next && queue->idle == 0) queue->state.setText(timeText(timeLeft(queue->next->at, queue->next->order)));
  int left = building.next ? timeLeft(building.next->at, 0) : 0;
  showFree(left > 0 && left <= proxy<RoleProxy>().getFreeTime());
  summaryTxt.setText(building.state.text());
}

// An upgrade can be finished for nothing.
void QueueButtons::showFree(bool free) {
  if (free) building.state.setText(TextWords::get(8404));
  if (std::exchange(isFree, free) == free) return;
  if (!free) drawBuilding();
  for (Node* node : std::initializer_list<Node*>{&building.state, &summaryBtn}) {
    node->stopActions();
    node->setScale(1);
    if (free) node->run(act::forever(act::sequence(act::scaleTo(0.5f, 1.2f), act::scaleTo(0.5f, 1))));
  }
}

// ---- the fan

void QueueButtons::closeFan() {
  fan.stopActions();
  fan.setVisible(false);
  if (std::exchange(isOpen, false)) onFan(false);
}

void QueueButtons::onSummary() {
  isOpen = !isOpen;
  fan.stopActions();
  fan.setVisible(true);
  float start = 0;
  for (Queue* queue : std::initializer_list<Queue*>{&item, &science, &barrack, &building, &vipBuild}) {
    Node& button = queue->root;
    button.stopActions();
    if (isOpen) {
      button.setPosition(burst.position());
      button.setOpacity(0);
    }
    button.run(
        act::sequence(act::delay(start), act::together(act::moveTo(flight, isOpen ? queue->home : burst.position()),
                                                       act::fadeTo(flight, isOpen ? 255 : 0))));
    start += stagger;
  }
  if (isOpen) {
    burst.stopActions();
    burst.setOpacity(255);
    burst.setScale(0.1f);
    burst.run(act::sequence(act::scaleTo(0.2f, 1.5f), act::together(act::scaleTo(0.2f, 0.1f), act::fadeOut(0.2f))));
  } else {
    fan.run(act::sequence(act::delay(start + flight), act::hide()));
  }
  onFan(isOpen);
}

// ---- the way to each queue's screen

void QueueButtons::onBuilding() { ModuleJumpManager::jump("PersonInfoModule", "PersonInfoBuildPanel"); }

// Leads to the barracks with fewer orders, or else to those of the higher level.
void QueueButtons::onBarrack() {
  if (!barrack.isBuilt) return;
  auto rank = [](int index) {
    Building at = proxy<BuildingProxy>().getBuildingInfo(BuildingTypeConfig::BARRACK, index);
    return at && at->level > 0 ? std::pair{-int(at->productionInfos.size()), at->level} : std::pair{INT_MIN, 0};
  };
  ModuleJumpManager::jump(rank(3) > rank(2) ? "BarrackModule9_3" : "BarrackModule9_2", "BarrackRecruitPanel");
}
void QueueButtons::onItem() {
  if (!item.isBuilt) return say(317);
  ModuleJumpManager::jump("BarrackModule11_11", "BarrackRecruitPanel");
}
void QueueButtons::onScience() {
  if (!science.isBuilt) return say(305);
  ModuleJumpManager::jump("ScienceMuseumModule", "ScienceResearchPanel");
}
std::optional<Offer> QueueButtons::another() {
  using Queue = BuildingProxy::QueueOffer;
  const auto& city = proxy<BuildingProxy>();
  const auto [state, price] = city.askBuyBuildSize();
  const bool isBusy = city.buildingLvNum().running >= city.getBuildQueues();
  return Offer{.of = {price},  // each is dearer than the one before
               .gold = price,
               .content = (isBusy ? TextWords::get(8306) : "") + TextWords::get(8304, price),
               .onYes = handler([] { proxy<BuildingProxy>().buyBuildSize(); }),
               .okText = TextWords::get(Words::buy),
               .cancelText = TextWords::get(Words::cancel),
               .whyNot = state == Queue::NEEDS_VIP   ? 304
                         : state == Queue::ALL_OWNED ? 8305
                                                     : 0};
}
