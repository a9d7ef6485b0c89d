#include "component/widget/city/work_questions.h"

#include <algorithm>

#include "framework/time_utils.h"
#include "game/text_words.h"

namespace {

using Types = BuildingTypeConfig;

const ProductionInfo* find(const RunningOrder& asked) {
  Building building = proxy<BuildingProxy>().getBuildingInfo(asked.at.buildingType, asked.at.index);
  if (!building) return nullptr;
  auto order = std::ranges::find(building->productionInfos, asked.info);
  return order == building->productionInfos.end() ? nullptr : &*order;
}

OfferKey about(const RunningOrder& asked) { return {asked.at.buildingType, asked.at.index, asked.info.order}; }

}  // namespace

std::optional<Offer> cancellingOffer(const RunningUpgrade& upgrade) {
  auto [type, index] = upgrade.at;
  Building building = proxy<BuildingProxy>().getBuildingInfo(type, index);
  if (!building || building->level != upgrade.level || building->levelTime <= 0) return {};
  return Offer{.key = {type, index, upgrade.level},
               .content = TextWords::get(808),  // 取消后只返还部分资源，确定取消吗？
               .onYes = handler([at = upgrade.at] { proxy<BuildingProxy>().cancelUpgrade(at); })};
}

std::optional<Offer> cancellingOffer(const RunningOrder& order) {
  if (!find(order)) return {};
  return Offer{.key = about(order),
               // 取消研究只返还部分资源，确定取消吗？ / 取消后只返还部分资源，确定取消吗？
               .content = TextWords::get(order.at.buildingType == Types::SCIENCE ? 8308 : 808),
               .onYes = handler([at = order.at, number = order.info.order] {
                 proxy<BuildingProxy>().cancelProduction(at, number);
               })};
}

std::optional<Offer> speedingUpForGoldOffer(const RunningOrder& order) {
  const ProductionInfo* now = find(order);
  if (!now || now->state != ProductionInfo::RUNNING) return {};

  int number = order.info.order;
  // Of the buildings that produce no two have the same index, so the time is found without their type.
  int price = TimeUtils::getTimeCost(proxy<BuildingProxy>().getBuildingProLineReTime(order.at.index, number));

  return Offer{.key = about(order),
               .gold = price,
               .content = TextWords::get(811, price),  // 是否花费{}元宝立即完成？
               .onYes = handler(
                   [at = order.at, number] { proxy<BuildingProxy>().speedUpProduction(at, number, {SpeedUp::GOLD}); })};
}
