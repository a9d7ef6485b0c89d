#include "component/widget/city/work_questions.h"

#include <algorithm>

#include "framework/time_utils.h"
#include "game/text_words.h"

namespace {

using Types = BuildingTypeConfig;

const ProductionInfo* findOrder(const RunningOrder& order) {
  Building building = proxy<BuildingProxy>().getBuildingInfo(order.at);
  if (!building) return nullptr;
  auto found = std::ranges::find(building->productionInfos, order.info);
  return found == building->productionInfos.end() ? nullptr : &*found;
}

OfferKey keyOf(const RunningOrder& order) { return {order.at.buildingType, order.at.index, order.info.order}; }

}  // namespace

std::optional<Offer> cancelUpgradeOffer(const RunningUpgrade& upgrade) {
  Building building = proxy<BuildingProxy>().getBuildingInfo(upgrade.at);
  if (!building || building->level != upgrade.level || building->levelTime <= 0) return {};
  return Offer{.key = {upgrade.at.buildingType, upgrade.at.index, upgrade.level},
               .content = TextWords::get(808),  // 取消后只返还部分资源，确定取消吗？
               .onYes = handler([at = upgrade.at] { proxy<BuildingProxy>().cancelUpgrade(at); })};
}

std::optional<Offer> cancelOrderOffer(const RunningOrder& order) {
  if (!findOrder(order)) return {};
  return Offer{.key = keyOf(order),
               // 取消研究只返还部分资源，确定取消吗？ / 取消后只返还部分资源，确定取消吗？
               .content = TextWords::get(order.at.buildingType == Types::SCIENCE ? 8308 : 808),
               .onYes = handler([at = order.at, number = order.info.order] {
                 proxy<BuildingProxy>().cancelProduction(at, number);
               })};
}

std::optional<Offer> speedUpForGoldOffer(const RunningOrder& order) {
  const ProductionInfo* now = findOrder(order);
  if (!now || now->state != ProductionInfo::RUNNING) return {};

  int number = order.info.order;
  int price = TimeUtils::getTimeCost(proxy<BuildingProxy>().getBuildingProLineReTime(order.at, number));

  return Offer{.key = keyOf(order),
               .gold = price,
               .content = TextWords::get(811, price),  // 是否花费{}元宝立即完成？
               .onYes = handler(
                   [at = order.at, number] { proxy<BuildingProxy>().speedUpProduction(at, number, {SpeedUp::GOLD}); })};
}
