// Which buildings are open and which screens they lead to, the build queues, automatic building, and the resources
// that the server reports every minute.
#include <ranges>

#include "framework/config_data_manager.h"
#include "game/agreed_price.h"
#include "game/count_down_manager.h"
#include "game/game_config.h"
#include "game/game_ui.h"
#include "game/modules/player.h"
#include "game/proxy/army/march_proxy.h"
#include "game/proxy/city/building_proxy.h"
#include "game/proxy/legion/legion_help_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/player/vip_proxy.h"
#include "game/say.h"
#include "game/words.h"
#include "platform/core/clock.h"
#include "platform/core/log.h"

namespace {

using Power = PlayerPowerDefine;
using Types = BuildingTypeConfig;

const char* const autoBuildKey = "AutoBuild";

struct AutoUpgradeEnd {
  int rs = 0, autoRemainTime = 0;
  FIELDS(rs, autoRemainTime)
};
struct AutoUpgradeSwitch {
  int type = 0;
  FIELDS(type)
};
struct FieldRequest {
  int index = 0;
  FIELDS(index)
};
struct HelpAnswer {
  int rs = 0, buildingType = 0, index = 0;
  FIELDS(rs, buildingType, index)
};
struct ResourceAnswer {
  int rs = 0;
  std::vector<AttrInfo> diffs;
  int64_t serverTime = 0;
  FIELDS(rs, diffs, serverTime)
};

// What opens a place for a building: `opentype` of its row.
constexpr int kRoleLevel = 1, kNothing = 2, kCommandLevel = 3;

}  // namespace

// ---- what is open

bool BuildingProxy::isBuildingOpen(BuildingPos pos) const {
  Row place = BuildingConfig::place(pos);
  if (!place) logger::error("配置表中没有该建筑位置：{}_{}", pos.buildingType, pos.index);
  int opensBy = place.num("opentype");
  int64_t level = opensBy == kCommandLevel ? getCommandLv() : proxy<RoleProxy>().getRoleAttrValue(Power::POWER_level);
  return place && opensBy != kNothing && level >= place.num("condition");
}

bool BuildingProxy::isBuildingOpenOrSay(BuildingPos pos) const {
  if (isBuildingOpen(pos)) return true;
  Row place = BuildingConfig::place(pos);
  int needed = place.num("condition");
  int opensBy = place.num("opentype");
  if (opensBy == kCommandLevel) say(830, needed, place.text("name"));  // 官邸达到{}级开放这座{}
  // 主公达到{}级可加入{} / 主公达到{}级开放{}
  if (opensBy == kRoleLevel) say(pos.buildingType == Types::LEGIONHALL ? 832 : 831, needed, place.text("name"));
  return false;
}

std::optional<BuildingProxy::Target> BuildingProxy::getBuildConfigByModuleName(const std::string& target) const {
  const std::string name = target.substr(0, target.find_first_of("0123456789"));
  int type = 0, index = 0;
  const int numbers = std::sscanf(target.c_str() + name.size(), "%d_%d", &type, &index);

  std::vector<BuildingPos> candidates;
  if (numbers == 2) {
    candidates = {{type, index}};
  } else if (numbers == 1) {
    for (const Building& info : getOneTypeBuildingInfo(type)) candidates.push_back({type, info->index});
    if (candidates.empty()) return {};
  } else {
    for (Row place : ConfigDataManager::filter(ConfigData::BuildOpenConfig, {{"moduleName", name}}))
      candidates.push_back({place.num("type"), place.num("ID")});
  }

  Building highest;
  for (BuildingPos pos : candidates) {
    Building info = getBuildingInfo(pos);
    if (!info) return {};
    if (!highest || info->level > highest->level) highest = info;
  }
  if (!highest) return Target{name};
  return Target{name, highest->pos()};
}

bool BuildingProxy::getBuildOpenByModuleName(const std::string& moduleName) const {
  auto target = getBuildConfigByModuleName(moduleName);
  return target && target->building && isBuildingOpen(*target->building);
}

std::vector<Building> BuildingProxy::getBlankInfo() const { return getOneTypeBuildingInfo(Types::EMPTY); }

bool BuildingProxy::demolish(int fieldIndex) {
  Record field = fieldAt(fieldIndex);
  if (!field || isAsked({field->buildingType, fieldIndex})) return false;
  const bool isSent = request<DEMOLISH>(FieldRequest{fieldIndex});
  if (isSent) askedPlaces_[{field->buildingType, fieldIndex}] = AskedBy::PLAYER;
  return isSent;
}

// Buildings that are being upgraded come first, those that are ready soon before the others; then the lowest and
// quickest.
std::vector<Building> BuildingProxy::getPersonBuildingDetailInfos() const {
  auto rankOf = [this](const BuildingInfo& info) {
    if (info.levelTime > 0) return std::tuple(0, getBuildingUpReTime(info.pos()), 0);
    return std::tuple(1, info.level, getBuildingUpLevelTime(info.buildingType, info.level));
  };
  // Each rank is worked out once: a second may end during the sorting and change what is left of the upgrades.
  std::vector<std::pair<std::tuple<int, int, int>, Building>> ranked;
  for (const auto& [pos, record] : records_) {
    if (pos.buildingType > 0 && record->level > 0 && BuildingConfig::level(pos.buildingType, record->level + 1))
      ranked.emplace_back(rankOf(*record), record);
  }
  std::ranges::stable_sort(ranked, {}, [](const auto& entry) { return entry.first; });

  std::vector<Building> all;
  all.reserve(ranked.size());
  for (const auto& [rank, building] : ranked) all.push_back(building);
  return all;
}

bool BuildingProxy::endsProtection(const BuildingInfo& building) {
  int level = ConfigDataManager::find(ConfigData::MiscellanyConfig, 1).num("protectLevel");
  return building.buildingType == Types::COMMAND && building.level + 1 == level &&
         proxy<MarchProxy>().getAttackPlayerTimes() == 0;
}

// ---- build queues

int BuildingProxy::getBuildQueues() const {
  int queues = 0;
  for (int attribute : {Power::POWER_buildsize, Power::POWER_buildingOnce, Power::POWER_buildingBuff})
    queues += proxy<RoleProxy>().getRoleAttrInt(attribute);
  return queues;
}

BuildingProxy::QueueOffer BuildingProxy::askBuyBuildSize() const {
  return queueOfferFor(proxy<RoleProxy>().getRoleAttrInt(Power::POWER_buildsize), proxy<VipProxy>().getVipLevel());
}

BuildingProxy::QueueOffer BuildingProxy::queueOfferFor(int owned, int vipLevel) {
  int allowed = VipProxy::getVipNum(VipDefine::VIP_BULIDQUEUE, vipLevel);
  int mostAllowed = VipProxy::getVipNum(VipDefine::VIP_BULIDQUEUE, VipProxy::getMaxVIPLv());

  // Without a VIP level that brings queues, the player is told so, whatever he owns.
  if (allowed <= BuildingDefine::MIN_BUILD_SIZE) return {QueueOffer::NEEDS_VIP};
  if (mostAllowed <= owned) return {QueueOffer::ALL_OWNED};
  if (allowed <= owned) return {QueueOffer::NEEDS_VIP};
  return {QueueOffer::PRICE, BuildingDefine::queuePrice(owned)};
}

// ---- automatic building

bool BuildingProxy::switchAutoBuild(bool on) { return request<SWITCH_AUTO_BUILD>(AutoUpgradeSwitch{on}); }

int BuildingProxy::getAutoBuildReTime() const {
  return getAutoBuildState() ? int(getRemainTime(autoBuildKey)) : autoBuild_.autoRemainTime;
}

void BuildingProxy::setAutoBuild(const AutoBuildInfo& info) {
  autoBuild_ = {info.type, std::max(0, info.autoRemainTime)};
  const int seconds = getAutoBuildState() ? autoBuild_.autoRemainTime : 0;
  pushRemainTime(autoBuildKey, seconds, CONFIRM_AUTO_BUILD, &BuildingProxy::confirmAutoBuild);
  triggerAutoBuild();
}

void BuildingProxy::triggerAutoBuild() {
  if (getRemainTime(autoBuildKey) == 0) return;
  int freeQueues = getBuildQueues() - buildingLvNum().running - int(askedPlaces_.size());
  if (freeQueues <= 0) return;

  // What can be upgraded, the quickest first. The residence is among them, though it may end a new player's protection:
  // no other building can rise above it.
  std::multimap<int, BuildingPos> byTime;
  for (const auto& [pos, record] : records_) {
    const bool isBuilding = pos.buildingType > 0 && record->level > 0;
    if (!isBuilding || askedPlaces_.contains(pos) || cancelled_.contains(pos)) continue;
    if (isBuildingCanUpgrade(pos, PayType::RESOURCE) != 0) continue;
    byTime.emplace(getBuildingUpLevelTime(pos.buildingType, record->level), pos);
  }

  // Reserves what an upgrade costs. Returns false if the player can't pay it beside all that was reserved before.
  std::map<int, int64_t> reserved;
  auto reservePrice = [this, &reserved](BuildingPos pos) {
    std::map<int, int64_t> costs = reserved;
    Record record = recordAt(pos);
    Row row = BuildingConfig::level(pos.buildingType, record ? record->level : 0);
    for (const auto& [id, amount] : row.cells<AttrCell>("need")) costs[id] += getNeedNumberByDiscount(amount);
    auto canPay = [](const auto& cost) { return proxy<RoleProxy>().getRoleAttrValue(cost.first) >= cost.second; };
    const bool canPayAll = std::ranges::all_of(costs, canPay);
    if (canPayAll) reserved = std::move(costs);
    return canPayAll;
  };

  for (BuildingPos unanswered : std::views::keys(askedPlaces_)) reservePrice(unanswered);
  std::vector<BuildingPos> quickest;
  for (const auto& [time, pos] : byTime) {
    if (int(quickest.size()) == freeQueues) break;
    const bool isReserved = reservePrice(pos);
    if (isReserved) quickest.push_back(pos);
  }
  if (quickest.empty()) return;

  AgreedByPlayer agreed(AgreedPrice::readElsewhere());  // to any price, by switching automatic building on
  sendUpgrades(quickest, PayType::RESOURCE, AskedBy::AUTO_BUILD);
}

void BuildingProxy::updateRoleInfo(const std::vector<int>& changedAttributes) {
  constexpr std::array needed{Power::POWER_tael,         Power::POWER_iron,        Power::POWER_wood,
                              Power::POWER_stones,       Power::POWER_food,        Power::POWER_buildsize,
                              Power::POWER_buildingOnce, Power::POWER_buildingBuff};
  if (std::ranges::find_first_of(changedAttributes, needed) != changedAttributes.end()) triggerAutoBuild();
}

// ---- resources, the server's clock

// Asks every minute, whatever came of the last time: the answers also show that the link is alive. The countdown goes by
// the clock. If it counted frames, a sound link would seem silent on a phone that stutters, or after a laptop was closed
// for a moment.
void BuildingProxy::askForResources() {
  constexpr int pause = 60;  // s
  pushRemainTime("resources", pause, handler(this, &BuildingProxy::askForResources));
  if (GameConfig::run().isConnected) send<ASK_FOR_RESOURCES>();
}

void BuildingProxy::listenToRules() {
  onMessage<DEMOLISH>([this](const ResultAnswer& answer, const FieldRequest& asked) {
    Record field = fieldAt(asked.index);
    if (!field) return;
    const BuildingPos pulledDown = field->pos();
    askedPlaces_.erase(pulledDown);
    if (answer.rs != 0) return;

    changeBuilding(field, Types::EMPTY, 0, 0);
    triggerAutoBuild();
    MsgCenter::sendNotification(AppEvent::PROXY_BUILDING_MULT_UPDATE);
    MsgCenter::sendNotification(AppEvent::BUILDING_GONE, pulledDown);
  });

  // A build queue was bought. The answer also tells how automatic building stands, which can use the queue at once.
  onGranted<BUY_BUILD_QUEUE>([this](const AutoBuildInfo& answer) {
    setAutoBuild(answer);
    say(Words::bought);
    MsgCenter::sendNotification(AppEvent::BUILDING_SUCCESS_UPDATE);
  });

  onGranted<BUY_AUTO_BUILD>([this](const AutoBuildInfo& answer) {
    ++autoBuildBought_;
    // If automatic building had ended, it begins anew, also with upgrades that the player has cancelled.
    if (getRemainTime(autoBuildKey) == 0) cancelled_.clear();

    // The game doesn't say so while the bag is open.
    if (!GameUi::current().isModuleShow(Modules::BagModule)) say(555);  // 自动升级时间购买成功
    setAutoBuild(answer);
    MsgCenter::sendNotification(AppEvent::BUILDING_AUTO_UPGRATE, AppEvent::AutoBuildChange::BOUGHT);
  });

  onGranted<SWITCH_AUTO_BUILD>([this](const AutoBuildInfo& answer) {
    cancelled_.clear();
    setAutoBuild(answer);
    say(Words::done);
    MsgCenter::sendNotification(AppEvent::BUILDING_AUTO_UPGRATE, AppEvent::AutoBuildChange::SWITCHED);
  });

  onMessage<CONFIRM_AUTO_BUILD>([this](const AutoUpgradeEnd& answer) {
    int left = answer.rs == 0 ? 0 : stillLeft(answer.autoRemainTime);
    pushRemainTime(autoBuildKey, left, CONFIRM_AUTO_BUILD, &BuildingProxy::confirmAutoBuild);
  });

  onMessage<ASK_FOR_RESOURCES>([](const ResourceAnswer& answer) {
    if (answer.rs == 0) proxy<RoleProxy>().onTriggerNet20002Resp({answer.diffs});  // the new amounts
    GameConfig::run().lastHeartbeatTime = Clock::now();
    if (answer.serverTime > 0) CountDownManager::setServerTime(double(answer.serverTime));
  });

  onGranted<ASK_LEGION_FOR_HELP>([this](const HelpAnswer& answer) {
    const BuildingPos pos{answer.buildingType, answer.index};
    proxy<LegionHelpProxy>().addHelpInfos(pos);
    say(8406);  // 已向同盟成员求助
    // The event of this update redraws the building's help button.
    if (Record helped = recordAt(pos)) updateBuilding(helped);
  });
}
