#include "local_server/game_server.h"

#include <ranges>

#include "framework/timer_manager.h"
#include "game/error_code_define.h"
#include "game/net_channel.h"
#include "game/proxy/reward_delivery.h"
#include "platform/core/clock.h"
#include "platform/core/log.h"

namespace {

using namespace local;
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

struct Result {
  int rs = 0;
  FIELDS(rs)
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
  static constexpr int CHANGED = 0, ALL = 1;
  int rs = 0;
  std::vector<BuildingRecord> buildingInfos;
  FIELDS(rs, buildingInfos)
};

template <int Command, class T>
T read(const NetMessage& request) {
  (void)SchemaUse<Command, Way::C2S, T>::on;  // tests check the fields of T
  return request.data.as<T>();
}

template <int Command, class T>
NetMessage write(const T& body) {
  (void)SchemaUse<Command, Way::S2C, T>::on;
  return {Schemas::moduleOf(Command), Command, Message::of(Schemas::typeName(Command, Way::S2C), body)};
}

constexpr double kPatience = 15;  // seconds
constexpr int64_t kMoment = 5;    // seconds by which ends may differ between here and the game server

bool isOfBuilding(const TimeInfo& timer) {
  return timer.bigtype == TimerDefine::BUILDING_LEVEL_UP || timer.bigtype == TimerDefine::BUILD_CREATE;
}

// Whether the game server has the same upgrades and orders, except for those that begin or end just now.
bool agrees(const City& city, const TimeList& list) {
  std::map<std::tuple<int, int, int>, int64_t> here;
  std::map<std::tuple<int, int, int>, int64_t> there;
  auto add = [](auto& ends, std::tuple<int, int, int> timer, int64_t end) {
    if (end > now() + kMoment) ends[timer] = end;
  };
  for (const Site& one : city.sites) {
    add(here, {TimerDefine::BUILDING_LEVEL_UP, one.type, one.index}, one.end);
    for (size_t i = 0; i < one.orders.size(); ++i)
      add(here, {TimerDefine::BUILD_CREATE, one.index, one.orders[i].number}, one.endOf(i));
  }
  for (const TimeInfo& one : list.timeInfos)
    if (isOfBuilding(one)) add(there, {one.bigtype, one.smalltype, one.othertype}, one.lasttime);
  return std::ranges::equal(here, there, [](const auto& a, const auto& b) {
    return a.first == b.first && std::abs(a.second - b.second) <= kMoment;
  });
}

// The building that an answer tells of: to an upgrade, a cancellation, a demolition or an order.
std::optional<BuildingRecord> buildingIn(const NetMessage& answer) {
  constexpr std::array withBuilding{100001, 100003, 100005, 100006};
  if (std::ranges::count(withBuilding, answer.cmdId) == 0) return {};
  return answer.data.as<BuildingAnswer>().buildingInfo;
}

// Whether GameServer::obey() has a rule for it.
constexpr bool isAnswered(int command) {
  constexpr std::array commands{100001, 100003, 100004, 100005, 100006, 100009, 100010, 100011, 100012};
  return std::ranges::find(commands, command) != commands.end();
}

}  // namespace

void GameServer::launch(const Message& snapshot, const Message& timers) {
  asked_.clear();
  isBuilder_ = false;
  begun_ = 0;
  isOutdated_ = false;
  city_.load(snapshot);
  city_.update(timers.as<TimeList>());
}

// ---- what the client asks

void GameServer::onSendNetMsg(const NetMessage& request) {
  if (request.cmdId == 30000) return onTrigger30000();
  if (!isAnswered(request.cmdId) || city_.isAutoBuildOn()) return;
  const City before = city_;
  city_.settle();
  const City settled = city_;
  const auto [answer, shown] = obey(request);
  // A request that has switched automatic building on leaves the answer to the game server.
  bool isTold = !city_.isAutoBuildOn();
  if (isTold) {
    for (NetMessage& news : newsSince(before, shown)) NetChannel::answer(std::move(news));
    NetChannel::answer(answer);
  }
  remember({.command = request.cmdId,
            .answer = answer.cmdId,
            .rs = answer.data.num("rs").value_or(0),
            .isTold = isTold,
            .at = Clock::seconds()},
           settled);
}

GameServer::Reply GameServer::obey(const NetMessage& request) {
  auto record = [this](BuildingPos pos) {
    const Site* building = city_.find(pos);
    return building ? std::optional(city_.record(*building)) : std::nullopt;
  };
  auto autoBuildType = [this] { return city_.isAutoBuildOn() ? AutoBuildAnswer::ON : AutoBuildAnswer::OFF; };
  switch (request.cmdId) {
    case 100001: {
      auto [type, index, payType, isAutoLv] = read<100001, UpgradeRequest>(request);
      int rs = upgrade(city_, {type, index}, payType);
      const bool lacksQueue = rs == ErrorCodeDefine::M100001_6;
      if (lacksQueue && isAutoLv != 1) return {write<100009>(QueueOffer{offerQueue(city_), queuePrice(city_)})};
      return {write<100001>(BuildingAnswer{rs, record({type, index})}), BuildingPos{type, index}};
    }
    case 100003: {
      auto [type, index, order] = read<100003, CancelRequest>(request);
      int rs = cancel(city_, {type, index}, order);
      return {write<100003>(BuildingAnswer{rs, record({type, index})}), BuildingPos{type, index}};
    }
    case 100004: {
      auto [type, index, order, useType] = read<100004, SpeedUpRequest>(request);
      return {write<100004>(Result{speedUp(city_, {type, index}, order, useType)})};
    }
    case 100005: {
      auto [type, index] = read<100005, BuildingPos>(request);
      int rs = demolish(city_, {type, index});
      if (rs != 0) return {write<100005>(DemolishAnswer{rs, index, type, {}})};
      BuildingPos slot{Types::EMPTY, index};
      return {write<100005>(DemolishAnswer{rs, index, type, record(slot)}), slot};
    }
    case 100006: {
      auto [type, index, product, num] = read<100006, ProduceRequest>(request);
      int rs = produce(city_, {type, index}, product, num);
      if (rs != 0) return {write<100006>(BuildingAnswer{rs, {}})};
      return {write<100006>(BuildingAnswer{rs, record({type, index})}), BuildingPos{type, index}};
    }
    case 100009:
      return {write<100009>(QueueOffer{offerQueue(city_), queuePrice(city_)})};
    case 100010: {
      int rs = buyQueue(city_);  // also switches automatic building on, if time for it is left
      return {write<100010>(AutoBuildAnswer{rs, autoBuildType()})};
    }
    case 100011: {
      int rs = buyAutoBuild(city_);
      return {write<100011>(AutoBuildAnswer{rs, autoBuildType()})};
    }
    default: {
      int type = read<100012, SwitchRequest>(request).type;
      return {write<100012>(AutoBuildAnswer{switchAutoBuild(city_, type == AutoBuildAnswer::ON), type})};
    }
  }
}

void GameServer::onTrigger30000() {
  const City before = city_;
  city_.settle();
  if (city_.isAutoBuildOn()) return buildByItself();
  auto news = newsSince(before);
  if (std::ranges::count(news, 30000, &NetMessage::cmdId) == 0) news.push_back(timers());
  for (NetMessage& one : news) NetChannel::answer(std::move(one));
}

// The next upgrades wait until these are answered: what comes of them decides about the next.
void GameServer::buildByItself() {
  if (!isBuilder_ || !city_.isAutoBuildOn() || begun_ > 0) return;
  City plan = city_;
  for (const auto& [type, index] : upgradeByItself(plan)) {
    ++begun_;
    NetChannel::send<100001>(
        UpgradeRequest{.buildingType = type, .index = index, .type = WITH_RESOURCES, .isAutoLv = 1});
  }
}

NetMessage GameServer::timers() const { return write<30000>(city_.timers()); }

// Amounts first, so that whoever draws a building anew knows them; a building that the answer carries is left out.
std::vector<NetMessage> GameServer::newsSince(const City& before, std::optional<BuildingPos> known) const {
  AttrChanges attributes;
  RewardDelivery things;
  for (const auto& [thing, amount] : city_.held) {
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
    const Site& one = city_.sites[i];
    bool isChanged = i >= before.sites.size() || one != before.sites[i];
    isAnyChanged |= isChanged;
    bool hasOpened = hasCommandChanged && one.level == 0 && isOpen(city_, one.pos()) && !isOpen(before, one.pos());
    bool mayReformMore = hasBarrackChanged && one.type == Types::REFORM;
    if ((isChanged && one.pos() != known) || hasOpened || mayReformMore)
      list.buildingInfos.push_back(city_.record(one));
  }

  std::vector<NetMessage> news;
  if (!attributes.diffs.empty()) news.push_back(write<20002>(attributes));
  if (isAnyChanged) news.push_back(timers());
  if (!things.itemList.empty() || !things.soldierList.empty()) news.push_back(write<20007>(things));
  if (!list.buildingInfos.empty()) news.push_back(write<100000>(list));
  return news;
}

// ---- what the game server says

void GameServer::remember(Asked asked, const City& before) {
  for (const auto& [thing, amount] : city_.held)
    if (int64_t gained = city_.confirmed(thing) - before.confirmed(thing)) asked.gained[thing] = gained;
  for (size_t i = 0; i < before.sites.size(); ++i)
    if (before.sites[i] != city_.sites[i]) asked.before.push_back(before.sites[i]);
  asked.autoBuild = before.autoBuild;
  if (asked_.empty()) TimerManager::addOnce(kPatience * 1000, handler(this, &GameServer::onLate));
  asked_.push_back(std::move(asked));
}

// A late request isn't sent again, as the game server may have carried it out. What it cost is given back here, unless
// the game server has told the amounts itself.
void GameServer::onLate() {
  constexpr double early = 0.1;  // s by which the timer may come too soon
  auto isLate = [](const Asked& one) { return Clock::seconds() - one.at >= kPatience - early; };
  const City before = city_;
  for (const Asked& one : std::views::reverse(asked_))
    if (isLate(one)) takeBack(one);
  if (std::erase_if(asked_, isLate) > 0) {
    for (NetMessage& news : newsSince(before)) NetChannel::answer(std::move(news));
    isOutdated_ = true;
    refresh();
  }
  if (asked_.empty()) return;
  double left = kPatience - (Clock::seconds() - asked_.front().at);
  TimerManager::addOnce(left * 1000, handler(this, &GameServer::onLate));
}

std::vector<NetMessage> GameServer::onRespNetMsg(const NetMessage& message) {
  auto heard = hear(message);
  // An upgrade that was refused would be refused again until the city or its stores have changed.
  constexpr int attributes = 20002, yield = 280015, timers = 30000;
  constexpr std::array changes{attributes, yield, timers};
  bool isGranted = message.mId == 10 && message.data.num("rs").value_or(0) >= 0;
  if (isGranted || std::ranges::count(changes, message.cmdId) > 0) buildByItself();
  return heard;
}

std::vector<NetMessage> GameServer::hear(const NetMessage& message) {
  auto setAll = [this](int kind, const auto& infos) {
    for (const auto& one : infos) set(kind, one.typeid_, one.num);
  };
  switch (message.cmdId) {
    case 20002:   // changed attributes
    case 280015:  // what the city yields
      for (const AttrInfo& one : message.data.as<AttrChanges>().diffs) set(Kind::Resource, one.typeid_, one.value);
      return {message};
    case 20007: {  // what was handed out or taken
      // Orders that are about to end here may be among its totals already, and mustn't be added once more.
      const City before = city_;
      city_.settle(kMoment);
      auto heard = city_.isAutoBuildOn() ? std::vector<NetMessage>() : newsSince(before);
      auto push = message.data.as<RewardDelivery>();
      for (const AttrInfo& one : push.diffs) set(Kind::Resource, one.typeid_, one.value);
      setAll(Kind::Item, push.itemList);
      setAll(Kind::Soldier, push.soldierList);
      heard.push_back(message);
      return heard;
    }
    case 60005:  // soldiers who have fought without being watched
      setAll(Kind::Soldier, message.data.as<SweepAnswer>().soldierInfo);
      return {message};
    case 90001:
    case 90004:  // items that were used
      setAll(Kind::Item, message.data.as<UseAnswer>().iteminfos);
      return {message};
    case 30000:
      return hearTimers(message);
    case 100000:
      return hearBuildings(message);
    default:
      return message.mId == 10 ? hearAnswer(message) : std::vector{message};
  }
}

// An amount from the game server needs no taking back: it doesn't contain what was granted only here.
void GameServer::set(int kind, int id, int64_t amount) {
  city_.set(kind, id, amount);
  for (Asked& one : asked_) one.gained.erase({kind, id});
}

std::vector<NetMessage> GameServer::hearTimers(const NetMessage& message) {
  auto list = message.data.as<TimeList>();
  TimeList others = list;
  std::erase_if(others.timeInfos, isOfBuilding);
  city_.update(others);
  if (!city_.isAutoBuildOn()) {
    // The city's screens ask the game server for some things directly, so the buildings here may be out of date.
    isOutdated_ |= !agrees(city_, list);
    refresh();
    others.fromSysServer = true;
    return {write<30000>(others)};
  }
  for (Site& one : city_.sites) one.end = 0;
  city_.update(list);
  list.fromAllServer = true;
  return {write<30000>(list)};
}

std::vector<NetMessage> GameServer::hearBuildings(const NetMessage& message) {
  const City before = city_;
  auto list = message.data.as<BuildingList>();
  if (list.rs == BuildingList::CHANGED && !city_.isAutoBuildOn()) return {};  // known here already
  if (list.rs == BuildingList::ALL) {
    city_.load(list.buildingInfos);
    isOutdated_ = !asked_.empty();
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
  constexpr std::array ofAutoBuild{100010, 100011, 100012};  // a queue is bought, time is bought, it is switched
  if (rs == 0 && std::ranges::count(ofAutoBuild, message.cmdId) > 0)
    isBuilder_ = message.data.num("type") == AutoBuildAnswer::ON;
  auto isMeant = [command = message.cmdId](const Asked& one) {
    return one.command == command || (one.command == 100001 && command == 100009);  // in place of "no free queue"
  };
  const std::optional<BuildingRecord> building = buildingIn(message);
  auto found = std::ranges::find_if(asked_, isMeant);
  if (found == asked_.end()) {
    if (message.cmdId == 100001) begun_ = std::max(0, begun_ - 1);
    if (rs >= 0 && building) city_.update({*building});
    return {message};
  }
  const Asked asked = std::move(*found);
  asked_.erase(found);
  std::vector<NetMessage> heard;
  bool isSame = message.cmdId == asked.answer && rs == asked.rs;
  if (!isSame) {
    logger::warn("{}: the local server said {}, the game server {}", asked.command, asked.rs, rs);
    if (rs != 0) {
      const City before = city_;
      takeBack(asked);
      heard = newsSince(before);
    }
  }
  const Site* known = building ? city_.find({building->buildingType, building->index}) : nullptr;
  isOutdated_ |= !isSame || (known && known->level != building->level);
  refresh();
  // What the client has heard already is not said twice; that the game server refuses is news.
  if (!asked.isTold || (!isSame && rs != 0 && asked.rs == 0)) heard.push_back(message);
  return heard;
}

// Asks for the list of buildings once all is answered, so that the list lacks nothing.
void GameServer::refresh() {
  if (!isOutdated_ || !asked_.empty()) return;
  isOutdated_ = false;
  NetChannel::send<100000>();
}

void GameServer::takeBack(const Asked& asked) {
  city_.settle();
  for (const auto& [thing, gained] : asked.gained) city_.held[thing] = std::max<int64_t>(0, city_.held[thing] - gained);
  for (const Site& before : asked.before) *city_.at(before.pos()) = before;
  // What those buildings have finished since then was handed out already.
  City later = city_;
  later.settle();
  city_.sites = std::move(later.sites);
  if (!asked.isTold) city_.autoBuild = asked.autoBuild;  // no other request changes it
}
