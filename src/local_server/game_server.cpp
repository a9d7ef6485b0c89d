#include "local_server/game_server.h"

#include <ranges>

#include "framework/timer_manager.h"
#include "game/error_code_define.h"
#include "game/net_channel.h"
#include "game/proxy/city/building_proxy.h"
#include "game/proxy/player/item_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/reward_delivery.h"
#include "game/proxy/war/team_detail_proxy.h"
#include "platform/core/clock.h"
#include "platform/core/log.h"

namespace {

using namespace local;
using enum GameServer::Command;
using Kind = GamePowerConfig;
using Types = BuildingTypeConfig;

struct UpgradeRequest {
  int buildingType = 0, index = 0, type = 0, isAutoLv = 0;
  FIELDS(buildingType, index, type, isAutoLv)
};
struct CancelRequest {
  int buildingType = 0, index = 0, order = 0;
  FIELDS(buildingType, index, order)
};
struct SpeedUpRequest {
  int buildingType = 0, index = 0, order = 0, useType = 0;
  FIELDS(buildingType, index, order, useType)
};
struct ProduceRequest {
  int buildingType = 0, index = 0, typeid_ = 0, num = 0;
  FIELDS(buildingType, index, typeid_, num)
};
struct SwitchRequest {
  int type = 0;
  FIELDS(type)
};

struct SweepAnswer {
  std::vector<SoldierInfo> soldierInfo;
  FIELDS(soldierInfo)
};
struct UseAnswer {
  std::vector<PieceInfo> iteminfos;
  FIELDS(iteminfos)
};

struct BuildingAnswer {
  int rs = 0;
  std::optional<BuildingRecord> buildingInfo;
  FIELDS(rs, buildingInfo)
};
struct DemolishAnswer {
  int rs = 0, index = 0, buildingType = 0;
  std::optional<BuildingRecord> buildingInfo;
  FIELDS(rs, index, buildingType, buildingInfo)
};
struct QueueOffer {
  int64_t rs = 0, gold = 0;
  FIELDS(rs, gold)
};
struct AutoBuildAnswer {
  static constexpr int ON = 1, OFF = 2;
  int rs = 0, type = 0;
  FIELDS(rs, type)
};
struct BuildingList {
  static constexpr int CHANGED = 0, ALL = 1;  // for `rs`: which buildings the list has
  int rs = 0;
  std::vector<BuildingRecord> buildingInfos;
  FIELDS(rs, buildingInfos)
};

template <int command, class T>
T read(const NetMessage& request) {
  (void)SchemaUse<command, Way::C2S, T>::on;  // tests check the fields of T
  return request.data.as<T>();
}

template <int command, class T>
NetMessage write(const T& body) {
  (void)SchemaUse<command, Way::S2C, T>::on;
  return {Schemas::moduleOf(command), command, Message::of(Schemas::typeName(command, Way::S2C), body)};
}

constexpr int kCityModule = 10;
constexpr double kPatience = 15;  // the seconds that the game server has for an answer
constexpr int64_t kMoment = 5;    // the seconds by which ends may differ between here and the game server

bool isOfBuilding(const TimeInfo& timer) { return TimerDefine::isOfBuilding(timer.bigtype); }

// Whether the game server has the same upgrades and orders, except for those that begin or end just now.
bool agrees(const City& city, const TimeList& list) {
  using Timer = std::tuple<int, int, int>;  // TimeInfo's bigtype, smalltype and othertype
  std::map<Timer, int64_t> here, there;     // when each of them ends
  auto add = [](std::map<Timer, int64_t>& ends, const Timer& timer, int64_t end) {
    if (end > now() + kMoment) ends[timer] = end;
  };

  for (const Site& building : city.sites) {
    add(here, {TimerDefine::BUILDING_LEVEL_UP, building.type, building.index}, building.end);
    for (size_t i = 0; i < building.orders.size(); ++i)
      add(here, {TimerDefine::BUILD_CREATE, building.index, building.orders[i].number}, building.endOf(i));
  }
  for (const TimeInfo& timer : list.timeInfos)
    if (isOfBuilding(timer)) add(there, {timer.bigtype, timer.smalltype, timer.othertype}, timer.lasttime);

  return std::ranges::equal(here, there, [](const auto& a, const auto& b) {
    return a.first == b.first && std::abs(a.second - b.second) <= kMoment;
  });
}

// The building that an answer tells of: to an upgrade, a cancellation, a demolition or an order.
std::optional<BuildingRecord> buildingIn(const NetMessage& answer) {
  constexpr std::array withBuilding{UPGRADE_BUILDING, CANCEL, DEMOLISH, PRODUCE};
  if (std::ranges::count(withBuilding, answer.cmdId) == 0) return {};
  return answer.data.as<BuildingAnswer>().buildingInfo;
}

// Whether GameServer::carryOut() has a rule for it.
constexpr bool isAnswered(int command) {
  constexpr std::array commands{UPGRADE_BUILDING, CANCEL,    SPEED_UP,       DEMOLISH,         PRODUCE,
                                OFFER_QUEUE,      BUY_QUEUE, BUY_AUTO_BUILD, SWITCH_AUTO_BUILD};
  return std::ranges::find(commands, command) != commands.end();
}

}  // namespace

void GameServer::launch(const Message& snapshot, const Message& timers) {
  pending_.clear();
  asksForUpgrades_ = false;
  unansweredUpgrades_ = 0;
  isOutdated_ = false;
  city_.load(snapshot);
  city_.update(timers.as<TimeList>());
}

// ---- what the client asks

void GameServer::onSendNetMsg(const NetMessage& request) {
  if (request.cmdId == NetChannel::TIMERS) return onTrigger30000();
  if (!isAnswered(request.cmdId) || city_.isAutoBuildOn()) return;
  const City before = city_;
  city_.settle();
  const City settled = city_;
  const auto [answer, shown] = carryOut(request);

  // A request that has switched automatic building on leaves the answer to the game server.
  bool isAnsweredHere = !city_.isAutoBuildOn();
  if (isAnsweredHere) {
    for (NetMessage& news : newsSince(before, shown)) NetChannel::answer(std::move(news));
    NetChannel::answer(answer);
  }

  remember({.command = request.cmdId,
            .answerCommand = answer.cmdId,
            .rs = answer.data.num("rs").value_or(0),
            .isAnsweredHere = isAnsweredHere,
            .sentAt = Clock::seconds()},
           settled);
}

GameServer::Reply GameServer::carryOut(const NetMessage& request) {
  auto recordOf = [this](BuildingPos pos) {
    const Site* building = city_.findBuilding(pos);
    return building ? std::optional(city_.record(*building)) : std::nullopt;
  };
  auto autoBuildType = [this] { return city_.isAutoBuildOn() ? AutoBuildAnswer::ON : AutoBuildAnswer::OFF; };

  switch (request.cmdId) {
    case UPGRADE_BUILDING: {
      auto [type, index, payType, isAutoLv] = read<UPGRADE_BUILDING, UpgradeRequest>(request);
      int rs = upgrade(city_, {type, index}, PayType(payType));
      const bool lacksQueue = rs == ErrorCodeDefine::M100001_6;
      const bool isAskedByPlayer = isAutoLv != 1;
      if (lacksQueue && isAskedByPlayer) return {write<OFFER_QUEUE>(QueueOffer{offerQueue(city_), queuePrice(city_)})};
      return {write<UPGRADE_BUILDING>(BuildingAnswer{rs, recordOf({type, index})}), BuildingPos{type, index}};
    }
    case CANCEL: {
      auto [type, index, order] = read<CANCEL, CancelRequest>(request);
      int rs = cancel(city_, {type, index}, order);
      return {write<CANCEL>(BuildingAnswer{rs, recordOf({type, index})}), BuildingPos{type, index}};
    }
    case SPEED_UP: {
      auto [type, index, order, useType] = read<SPEED_UP, SpeedUpRequest>(request);
      int rs = speedUp(city_, {type, index}, order, useType);
      return {write<SPEED_UP>(ResultAnswer{rs})};
    }
    case DEMOLISH: {
      auto [type, index] = read<DEMOLISH, BuildingPos>(request);
      int rs = demolish(city_, {type, index});
      if (rs != 0) return {write<DEMOLISH>(DemolishAnswer{rs, index, type, {}})};
      BuildingPos slot{Types::EMPTY, index};
      return {write<DEMOLISH>(DemolishAnswer{rs, index, type, recordOf(slot)}), slot};
    }
    case PRODUCE: {
      auto [type, index, product, num] = read<PRODUCE, ProduceRequest>(request);
      int rs = produce(city_, {type, index}, product, num);
      if (rs != 0) return {write<PRODUCE>(BuildingAnswer{rs, {}})};
      return {write<PRODUCE>(BuildingAnswer{rs, recordOf({type, index})}), BuildingPos{type, index}};
    }
    case OFFER_QUEUE:
      return {write<OFFER_QUEUE>(QueueOffer{offerQueue(city_), queuePrice(city_)})};
    case BUY_QUEUE: {
      int rs = buyQueue(city_);  // also switches automatic building on, if time for it is left
      return {write<BUY_QUEUE>(AutoBuildAnswer{rs, autoBuildType()})};
    }
    case BUY_AUTO_BUILD: {
      int rs = buyAutoBuild(city_);
      return {write<BUY_AUTO_BUILD>(AutoBuildAnswer{rs, autoBuildType()})};
    }
    default: {
      int type = read<SWITCH_AUTO_BUILD, SwitchRequest>(request).type;
      int rs = switchAutoBuild(city_, type == AutoBuildAnswer::ON);
      return {write<SWITCH_AUTO_BUILD>(AutoBuildAnswer{rs, type})};
    }
  }
}

void GameServer::onTrigger30000() {
  const City before = city_;
  city_.settle();
  if (city_.isAutoBuildOn()) return askForUpgrades();

  auto news = newsSince(before);
  if (std::ranges::count(news, NetChannel::TIMERS, &NetMessage::cmdId) == 0) news.push_back(timers());
  for (NetMessage& message : news) NetChannel::answer(std::move(message));
}

// Further upgrades wait until these are answered, since the answers decide which can follow.
void GameServer::askForUpgrades() {
  if (!asksForUpgrades_ || !city_.isAutoBuildOn() || unansweredUpgrades_ > 0) return;
  City plan = city_;  // a copy, since the upgrades begin only when the game server has granted them
  for (const auto& [type, index] : upgradeByItself(plan)) {
    ++unansweredUpgrades_;
    NetChannel::send<UPGRADE_BUILDING>(
        UpgradeRequest{.buildingType = type, .index = index, .type = int(PayType::RESOURCE), .isAutoLv = 1});
  }
}

NetMessage GameServer::timers() const { return write<NetChannel::TIMERS>(city_.timers()); }

// What has changed since `before`, in messages like the game server's. Amounts come first, so that screens know them
// when they draw a building anew. The building at `known` is left out, as the client hears of it anyway.
std::vector<NetMessage> GameServer::newsSince(const City& before, std::optional<BuildingPos> known) const {
  AttrChanges attributes;
  RewardDelivery things;
  for (const auto& [thing, amount] : city_.amounts) {
    const auto [kind, id] = thing;
    if (amount == before.amountOf(kind, id)) continue;
    if (kind == Kind::Resource) attributes.diffs.push_back({id, amount});
    if (kind == Kind::Item) things.itemList.push_back({id, int(amount)});
    if (kind == Kind::Soldier) things.soldierList.push_back({id, int(amount)});
  }

  BuildingList list{BuildingList::CHANGED, {}};
  bool hasCommandChanged = city_.highestLevel(Types::COMMAND) != before.highestLevel(Types::COMMAND);
  bool hasBarrackChanged = city_.highestLevel(Types::BARRACK) != before.highestLevel(Types::BARRACK);
  bool isAnyChanged = false;
  for (size_t i = 0; i < city_.sites.size(); ++i) {
    const Site& site = city_.sites[i];
    bool isChanged = i >= before.sites.size() || site != before.sites[i];
    isAnyChanged |= isChanged;
    const bool isNews = isChanged && site.pos() != known;
    bool hasOpened = hasCommandChanged && site.level == 0 && isOpen(city_, site.pos()) && !isOpen(before, site.pos());
    bool mayReformMore = hasBarrackChanged && site.type == Types::REFORM;
    if (isNews || hasOpened || mayReformMore) list.buildingInfos.push_back(city_.record(site));
  }

  std::vector<NetMessage> news;
  if (!attributes.diffs.empty()) news.push_back(write<RoleProxy::ATTRIBUTES_CHANGED>(attributes));
  if (isAnyChanged) news.push_back(timers());
  if (!things.itemList.empty() || !things.soldierList.empty())
    news.push_back(write<RoleProxy::THINGS_DELIVERED>(things));
  if (!list.buildingInfos.empty()) news.push_back(write<BUILDINGS>(list));
  return news;
}

// ---- what the game server says

void GameServer::remember(PendingRequest request, const City& before) {
  for (const auto& [thing, amount] : city_.amounts) {
    const int64_t gained = city_.confirmedAmount(thing) - before.confirmedAmount(thing);
    if (gained != 0) request.gained[thing] = gained;
  }
  for (size_t i = 0; i < before.sites.size(); ++i)
    if (before.sites[i] != city_.sites[i]) request.sitesBefore.push_back(before.sites[i]);
  request.autoBuildBefore = before.autoBuild;

  if (pending_.empty()) TimerManager::addOnce(kPatience * 1000, handler(this, &GameServer::dropLateRequests));
  pending_.push_back(std::move(request));
}

// A request without an answer isn't sent again, as the game server may have carried it out. What it has cost is given
// back here, unless the game server has told the amounts itself since then.
void GameServer::dropLateRequests() {
  constexpr double early = 0.1;  // the seconds by which the timer may come too soon
  auto isLate = [](const PendingRequest& request) { return Clock::seconds() - request.sentAt >= kPatience - early; };

  const City before = city_;
  for (const PendingRequest& request : std::views::reverse(pending_))
    if (isLate(request)) takeBack(request);
  const bool hasDropped = std::erase_if(pending_, isLate) > 0;
  if (hasDropped) {
    for (NetMessage& news : newsSince(before)) NetChannel::answer(std::move(news));
    isOutdated_ = true;
    refreshBuildings();
  }

  if (pending_.empty()) return;
  double left = kPatience - (Clock::seconds() - pending_.front().sentAt);
  TimerManager::addOnce(left * 1000, handler(this, &GameServer::dropLateRequests));
}

std::vector<NetMessage> GameServer::onRespNetMsg(const NetMessage& message) {
  auto heard = hear(message);
  // An upgrade that was refused would be refused again until the city or its stores have changed.
  constexpr std::array<int, 3> changes{RoleProxy::ATTRIBUTES_CHANGED, BuildingProxy::ASK_FOR_RESOURCES,
                                       NetChannel::TIMERS};
  bool isGranted = message.mId == kCityModule && message.data.num("rs").value_or(0) >= 0;
  if (isGranted || std::ranges::count(changes, message.cmdId) > 0) askForUpgrades();
  return heard;
}

std::vector<NetMessage> GameServer::hear(const NetMessage& message) {
  auto setAll = [this](int kind, const auto& infos) {
    for (const auto& info : infos) set(kind, info.typeid_, info.num);
  };

  switch (message.cmdId) {
    case RoleProxy::ATTRIBUTES_CHANGED:
    case BuildingProxy::ASK_FOR_RESOURCES:
      for (const AttrInfo& attr : message.data.as<AttrChanges>().diffs) set(Kind::Resource, attr.typeid_, attr.value);
      return {message};
    case RoleProxy::THINGS_DELIVERED: {
      // What the game server tells here are totals. They may already contain orders that are about to end here, so
      // these end now: later they would be added once more.
      const City before = city_;
      city_.settle(kMoment);
      auto heard = city_.isAutoBuildOn() ? std::vector<NetMessage>() : newsSince(before);

      auto push = message.data.as<RewardDelivery>();
      for (const AttrInfo& attr : push.diffs) set(Kind::Resource, attr.typeid_, attr.value);
      setAll(Kind::Item, push.itemList);
      setAll(Kind::Soldier, push.soldierList);
      heard.push_back(message);
      return heard;
    }
    case TeamDetailProxy::SWEEP:  // soldiers who have fought without being watched
      setAll(Kind::Soldier, message.data.as<SweepAnswer>().soldierInfo);
      return {message};
    case ItemProxy::USE_ITEM:
    case ItemProxy::USE_ITEM_WITH_NAME:
      setAll(Kind::Item, message.data.as<UseAnswer>().iteminfos);
      return {message};
    case NetChannel::TIMERS:
      return hearTimers(message);
    case BUILDINGS:
      return hearBuildings(message);
    default:
      return message.mId == kCityModule ? hearAnswer(message) : std::vector{message};
  }
}

// The game server's amounts don't contain what was granted only here, so there is nothing left to take back.
void GameServer::set(int kind, int id, int64_t amount) {
  city_.set(kind, id, amount);
  for (PendingRequest& request : pending_) request.gained.erase({kind, id});
}

std::vector<NetMessage> GameServer::hearTimers(const NetMessage& message) {
  auto list = message.data.as<TimeList>();
  TimeList others = list;
  std::erase_if(others.timeInfos, isOfBuilding);
  city_.update(others);

  if (!city_.isAutoBuildOn()) {
    // The city's screens ask the game server for some things directly, so the buildings here may be out of date.
    isOutdated_ |= !agrees(city_, list);
    refreshBuildings();
    others.fromSysServer = true;
    return {write<NetChannel::TIMERS>(others)};
  }

  for (Site& building : city_.sites) building.end = 0;
  city_.update(list);
  list.fromAllServer = true;
  return {write<NetChannel::TIMERS>(list)};
}

std::vector<NetMessage> GameServer::hearBuildings(const NetMessage& message) {
  const City before = city_;
  auto list = message.data.as<BuildingList>();
  if (list.rs == BuildingList::CHANGED && !city_.isAutoBuildOn()) return {};  // the client has heard it from here

  if (list.rs == BuildingList::ALL) {
    city_.load(list.buildingInfos);
    isOutdated_ = !pending_.empty();
  } else {
    city_.update(list.buildingInfos);
  }

  if (city_.isAutoBuildOn()) return {message};
  auto heard = newsSince(before);
  heard.push_back(message);
  return heard;
}

std::vector<NetMessage> GameServer::hearAnswer(const NetMessage& message) {
  int64_t rs = message.data.num("rs").value_or(INT64_MIN);
  constexpr std::array ofAutoBuild{BUY_QUEUE, BUY_AUTO_BUILD, SWITCH_AUTO_BUILD};  // their answers tell if it is on
  if (rs == 0 && std::ranges::count(ofAutoBuild, message.cmdId) > 0)
    asksForUpgrades_ = message.data.num("type") == AutoBuildAnswer::ON;

  auto isMeant = [command = message.cmdId](const PendingRequest& request) {
    // An upgrade for which no queue is free is answered by the offer of another queue.
    return request.command == command || (request.command == UPGRADE_BUILDING && command == OFFER_QUEUE);
  };
  const std::optional<BuildingRecord> building = buildingIn(message);
  auto found = std::ranges::find_if(pending_, isMeant);
  if (found == pending_.end()) {
    if (message.cmdId == UPGRADE_BUILDING) unansweredUpgrades_ = std::max(0, unansweredUpgrades_ - 1);
    if (rs >= 0 && building) city_.update({*building});
    return {message};
  }
  const PendingRequest request = std::move(*found);
  pending_.erase(found);

  std::vector<NetMessage> heard;
  bool isSame = message.cmdId == request.answerCommand && rs == request.rs;
  if (!isSame) {
    logger::warn("命令{}：本地服务器返回{}，游戏服务器返回{}", request.command, request.rs, rs);
    if (rs != 0) {
      const City before = city_;
      takeBack(request);
      heard = newsSince(before);
    }
  }

  const Site* own = building ? city_.findBuilding({building->buildingType, building->index}) : nullptr;
  const bool isOtherLevel = own && own->level != building->level;
  isOutdated_ |= !isSame || isOtherLevel;
  refreshBuildings();

  // The client has heard this server's answer already. The game server's one is news only if it refuses what was
  // granted here.
  const bool isRefusalAfterAll = !isSame && rs != 0 && request.rs == 0;
  if (!request.isAnsweredHere || isRefusalAfterAll) heard.push_back(message);
  return heard;
}

// Asks for the list of buildings once all requests are answered, so that the list lacks nothing.
void GameServer::refreshBuildings() {
  if (!isOutdated_ || !pending_.empty()) return;
  isOutdated_ = false;
  NetChannel::send<BUILDINGS>();
}

void GameServer::takeBack(const PendingRequest& request) {
  city_.settle();
  for (const auto& [thing, gained] : request.gained) city_.add({thing.first, thing.second, -gained});
  for (const Site& before : request.sitesBefore) *city_.siteAt(before.pos()) = before;  // a city never loses a site

  // What those buildings have finished since then was handed out already, so only the sites are taken over.
  City later = city_;
  later.settle();
  city_.sites = std::move(later.sites);
  if (!request.isAnsweredHere) city_.autoBuild = request.autoBuildBefore;  // no other request changes it
}
