// The queues of the buildings that produce: the academy researches sciences, the barracks train soldiers, the drill
// ground retrains them, the workshop makes items.
#include "framework/look_up.h"
#include "framework/number_text.h"
#include "framework/time_utils.h"
#include "game/error_code_define.h"
#include "game/proxy/city/building_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/player/vip_proxy.h"
#include "game/say.h"
#include "game/text_words.h"
#include "platform/core/log.h"
#include "platform/core/whole.h"

namespace {

using Power = PlayerPowerDefine;
using Types = BuildingTypeConfig;

constexpr int kUnfinished = -2;                     // the result of an order that isn't done yet by the server's clock
constexpr int64_t kLongestTime = 10 * 365 * 86400;  // s

struct NewOrderRequest {
  int buildingType = 0, index = 0, typeid_ = 0, num = 0;
  FIELDS(buildingType, index, typeid_, num)
};
struct NewOrderAnswer {
  int buildingType = 0, index = 0;
  ProductionInfo productionInfo;
  FIELDS(buildingType, index, productionInfo)
};
struct SpeedUpRequest {
  int buildingType = 0, index = 0, order = 0, useType = 0;
  std::optional<int> useNum = {};
  FIELDS(buildingType, index, order, useType, useNum)
};
struct OrderAnswer {
  int rs = 0, buildingType = 0, index = 0, order = 0, nextOrder = 0, remainTime = 0;
  FIELDS(rs, buildingType, index, order, nextOrder, remainTime)
};
struct CancelAnswer {
  int buildingType = 0, index = 0, order = 0, nextOrder = 0;
  FIELDS(buildingType, index, order, nextOrder)
};

// Only buildings inside the walls produce, and no two of them have the same index: the key needs no type.
std::string orderKey(int index, int order) { return "Pro" + std::to_string(index) + "_" + std::to_string(order); }

// Texts that say which level of a building a product needs. There is one for each type of building: its number begins
// with these digits, and the type follows.
constexpr const char* kOpensAt = "800";  // 兵营达到{}级开放
constexpr const char* kNeeds = "8000";   // 兵营达到{}级

std::string needText(const char* firstDigits, int type, int level) {
  const auto number = textNumber(firstDigits + std::to_string(type));
  return TextWords::get(toWhole(number.value_or(0)), level);
}

}  // namespace

// ---- time

BuildingProxy::ProductionSpeed BuildingProxy::getProductionSpeedRate(BuildingPos pos, int productId) const {
  const auto& role = proxy<RoleProxy>();
  const int type = pos.buildingType;
  int64_t rate = 0;
  if (int attribute = BuildingConfig::speedAttribute(type)) rate = role.getRoleAttrValue(attribute);
  Building info = getBuildingInfo(pos);
  if (info) rate += BuildingConfig::level(type, info->level).num("producteffect", 0);

  int usualTime = 0;  // s
  if (productId != 0 && type == Types::SCIENCE) {
    int level = proxy<TechnologyProxy>().getTechnologyLevel(productId);
    usualTime = TechnologyProxy::stepFrom(productId, level).num("time");
    if (TechnologyProxy::isResourcesType(productId))
      rate += role.getRoleAttrValue(Power::NOR_POWER_technologyResSpeedAdd);
  } else if (productId != 0) {
    usualTime = BuildingConfig::products(type).find(productId).num("timeneed", 0);
  }

  int percent = int(std::clamp<int64_t>(rate, -99, 1'000'000));
  return {percent, int(TimeUtils::getTimeBySpeedRate(usualTime, percent))};
}

int BuildingProxy::getBuildingProductionTime(BuildingPos pos, int productId, int num) const {
  int64_t units = pos.buildingType == Types::SCIENCE ? 1 : std::max(0, num);  // research is always by one level
  return int(std::min(kLongestTime, getProductionSpeedRate(pos, productId).unitTime * units));
}

int BuildingProxy::getBuildingProLineReTime(BuildingPos pos, int order) const {
  return int(getRemainTime(orderKey(pos.index, order)));
}

// ---- orders

int BuildingProxy::getBuildingProductionQueue() const {
  return proxy<VipProxy>().getVipNum(VipDefine::VIP_WAITQUEUE) + BuildingDefine::MIN_WAITQUEUE;
}

int BuildingProxy::isBuildingCanProduction(BuildingPos pos) const {
  Building info = getBuildingInfo(pos);
  const bool isFull = info && int(info->productionInfos.size()) >= getBuildingProductionQueue();
  return isFull ? ErrorCodeDefine::M100006_4 : 0;
}

bool BuildingProxy::produce(BuildingPos pos, int productId, int num) {
  if (!isQueueFull(pos)) return request<PRODUCE>(NewOrderRequest{pos.buildingType, pos.index, productId, num});

  // For the barracks, whose screen offers ways to more room, nothing is said.
  if (pos.buildingType == Types::REFORM) say(358);   // 改造队列已满
  if (pos.buildingType == Types::SCIENCE) say(359);  // 研究队列已满
  if (pos.buildingType == Types::MAKE) say(360);     // 制作队列已满
  return false;
}

bool BuildingProxy::cancelProduction(BuildingPos pos, int order) {
  return request<CANCEL_ORDER>(OrderPos{pos.buildingType, pos.index, order});
}

bool BuildingProxy::speedUpProduction(BuildingPos pos, int order, SpeedUp means) {
  return request<SPEED_UP_ORDER>(SpeedUpRequest{pos.buildingType, pos.index, order, means.useType, means.useNum});
}

void BuildingProxy::setOrderTimeLeft(const BuildingInfo& building, int order, int seconds) {
  pushRemainTime(orderKey(building.index, order), std::max(0, seconds), CONFIRM_ORDER,
                 {building.buildingType, building.index, order}, &BuildingProxy::confirmOrders);
}

void BuildingProxy::startOrder(const BuildingInfo& building, const ProductionInfo& order) {
  int seconds = getBuildingProductionTime(building.pos(), order.typeid_, order.num);
  setOrderTimeLeft(building, order.order, stillLeft(seconds));
}

void BuildingProxy::confirmOrders(const std::vector<OrderPos>& ended) {
  for (const OrderPos& order : ended) send<CONFIRM_ORDER>(order);
}

void BuildingProxy::endOrder(const Record& record, int order, OrderEnd end, int nextOrder) {
  auto& orders = record->productionInfos;
  removeRemainTime(orderKey(record->index, order));
  auto ended = std::ranges::find(orders, order, &ProductionInfo::order);
  if (ended == orders.end()) return logger::error("建筑{}_{}没有队列{}", record->buildingType, record->index, order);

  if (end == OrderEnd::DONE && record->buildingType == Types::SCIENCE) {
    const int level = ended->num + 1;
    proxy<TechnologyProxy>().updateTechnologyInfo(ended->typeid_, level);
    Row science = TechnologyProxy::rowOf(ended->typeid_);
    if (science) say(815, science.text("name"), level);  // {}升到了{}级
  }
  orders.erase(ended);

  // When a waiting order is cancelled, the server may name the one that goes on running.
  ProductionInfo* next = lookUp(orders, nextOrder, &ProductionInfo::order);
  if (next && next->state != ProductionInfo::RUNNING) {
    next->state = ProductionInfo::RUNNING;
    startOrder(*record, *next);
  }
  updateBuilding(record);
}

void BuildingProxy::listenToProduction() {
  onGranted<PRODUCE>([this](const NewOrderAnswer& answer) {
    Record record = recordAt({answer.buildingType, answer.index});
    if (!record) return;
    const ProductionInfo& order = answer.productionInfo;
    if (order.state == ProductionInfo::RUNNING) startOrder(*record, order);
    record->productionInfos.push_back(order);

    updateBuilding(record);
    MsgCenter::sendNotification(AppEvent::PROXY_BUILDING_PROD_UPDATE,
                                {{answer.buildingType, answer.index}, order.typeid_});
  });

  onMessage<CONFIRM_ORDER>([this](const OrderAnswer& answer) {
    Record record = recordAt({answer.buildingType, answer.index});
    if (!record) return;
    if (answer.rs == 0) endOrder(record, answer.order, OrderEnd::DONE, answer.nextOrder);
    if (answer.rs == kUnfinished) setOrderTimeLeft(*record, answer.order, stillLeft(answer.remainTime));
  });

  onGranted<CANCEL_ORDER>([this](const CancelAnswer& answer) {
    if (Record record = recordAt({answer.buildingType, answer.index}))
      endOrder(record, answer.order, OrderEnd::CANCELLED, answer.nextOrder);
  });

  onGranted<SPEED_UP_ORDER>([this](const OrderAnswer& answer) {
    Record record = recordAt({answer.buildingType, answer.index});
    if (!record) return;
    if (answer.remainTime <= 0) {
      endOrder(record, answer.order, OrderEnd::DONE, answer.nextOrder);
    } else {
      setOrderTimeLeft(*record, answer.order, answer.remainTime);
    }
  });
}

// ---- what can be made

BuildingProxy::Condition BuildingProxy::getProductConditionResult(BuildingPos pos, Row product) const {
  if (!product) return {};
  const std::vector<int>& need = product.cells<int>("Lvneed");
  if (need.size() != 2) return {true};
  const int neededType = need[0];
  const int neededLevel = need[1];

  Building info = getBuildingInfo(pos);
  int level = info ? info->level : 0;
  // For the drill ground, the level of the barracks decides.
  if (pos.buildingType == Types::REFORM) level = getBuildingMaxLvByType(neededType).level;
  int neededRoleLevel = product.num("commanderLv");
  int64_t roleLevel = proxy<RoleProxy>().getRoleAttrValue(Power::POWER_level);
  if (neededLevel <= level && neededRoleLevel <= roleLevel) return {true};

  if (neededRoleLevel == 0) return {false, needText(kOpensAt, neededType, neededLevel)};
  // 主公等级达到{}级
  return {false, needText(kNeeds, neededType, neededLevel) + "," + TextWords::get(805, neededRoleLevel)};
}

std::vector<int> BuildingProxy::getCanProductIdList(int type) const {
  std::vector<int> ids;
  const BuildingPos highest{type, getBuildingMaxLvByType(type).index};
  for (Row product : BuildingConfig::products(type))
    if (getProductConditionResult(highest, product).isMet) ids.push_back(product.num("ID"));
  return ids;
}
