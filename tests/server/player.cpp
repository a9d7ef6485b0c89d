#include "server/player.h"

#include "framework/config_data_manager.h"
#include "framework/look_up.h"
#include "game/proxy/city/building_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "platform/core/clock.h"
#include "server/bonuses.h"
#include "server/modules/world/seasons.h"

namespace {

using Power = PlayerPowerDefine;
using Types = BuildingTypeConfig;
using Kind = GamePowerConfig;

// The attributes of a resource that the city yields. `moreCapacity` and `moreYield` are percentages.
struct Resource {
  int held, capacity, moreCapacity, yield, moreYield;
};
constexpr Resource kResourceKinds[] = {
    {Power::POWER_tael, Power::POWER_tael_Capacity, Power::NOR_POWER_taelcontent, Power::POWER_tael_Yield,
     Power::NOR_POWER_taelyield},
    {Power::POWER_iron, Power::POWER_iron_Capacity, Power::NOR_POWER_ironcontent, Power::POWER_iron_Yield,
     Power::NOR_POWER_ironyield},
    {Power::POWER_stones, Power::POWER_stones_Capacity, Power::NOR_POWER_stonescontent, Power::POWER_stones_Yield,
     Power::NOR_POWER_stonesyield},
    {Power::POWER_wood, Power::POWER_wood_Capacity, Power::NOR_POWER_woodcontent, Power::POWER_wood_Yield,
     Power::NOR_POWER_woodyield},
    {Power::POWER_food, Power::POWER_food_Capacity, Power::NOR_POWER_foodcontent, Power::POWER_food_Yield,
     Power::NOR_POWER_foodyield},
};

int64_t withPercent(int64_t amount, int64_t percent) { return amount * (100 + percent) / 100; }

}  // namespace

std::vector<RewardItem> resources(const std::vector<AttrCell>& cells) {
  std::vector<RewardItem> price;
  for (const AttrCell& cell : cells) price.push_back({Kind::Resource, cell.id, cell.value});
  return price;
}

std::vector<RewardItem> fixedRewards(const std::vector<int>& fixRewards) {
  std::vector<RewardItem> all;
  for (int id : fixRewards)
    append(all, ConfigDataManager::find(ConfigData::FixRewardConfig, id).cells<RewardItem>("reward"));
  return all;
}

void append(std::vector<RewardItem>& all, const std::vector<RewardItem>& more) {
  all.insert(all.end(), more.begin(), more.end());
}

std::vector<RewardItem> summedUp(const std::vector<RewardItem>& rewards) {
  std::vector<RewardItem> all;
  for (const RewardItem& reward : rewards) {
    auto same = std::ranges::find_if(
        all, [&](const RewardItem& known) { return known.power == reward.power && known.typeid_ == reward.typeid_; });
    if (same == all.end()) {
      all.push_back(reward);
    } else {
      same->num += reward.num;
    }
  }
  return all;
}

Player::Player(Json snapshot)
    : info(snapshot["actorInfo"]), holdings(snapshot), snapshot_(std::move(snapshot)), settled_(Clock::now()) {
  for (const Json& attr : info["attrInfos"]) attrs_[attr["typeid"]] = attr["value"];
  info.erase("attrInfos");

  // "soldiers" are only the wounded. All others stand in "soldierList", which `holdings` reads.
  for (const Json& soldier : snapshot_.value("soldiers", Json::array())) wounded[soldier["typeid"]] = soldier["num"];

  for (const Json& told : snapshot_["buildingInfos"]) {
    CityBuilding building{told["buildingType"], told["index"], told["level"]};
    if (int left = told.value("levelTime", 0)) building.end = settled_ + left;
    for (const Json& order : told.value("productionInfos", Json::array())) {
      int left = order.value("remainTime", 0);
      building.orders.push_back({order["typeid"], order["num"], order["order"], left ? settled_ + left : 0});
    }
    for (const Json& science : told.value("technologyInfos", Json::array()))
      sciences[science["typeid"]] = science["level"];
    buildings.push_back(building);
  }
}

Json Player::buildingInfo(const CityBuilding& building) const {
  int64_t now = Clock::now();
  Json told{{"buildingType", building.type},
            {"index", building.index},
            {"level", building.level},
            {"levelTime", building.end ? building.end - now : 0}};

  for (const auto& order : building.orders) {
    told["productionInfos"].push_back({{"typeid", order.typeId},
                                       {"num", order.num},
                                       {"order", order.number},
                                       {"state", order.end ? ProductionInfo::RUNNING : ProductionInfo::WAITING},
                                       {"remainTime", order.end ? std::max<int64_t>(1, order.end - now) : 0}});
  }
  if (building.type == Types::SCIENCE)
    for (const auto& [type, level] : sciences) told["technologyInfos"].push_back({{"typeid", type}, {"level", level}});
  return told;
}

void Player::rename(const std::string& name) {
  const std::string before = info["name"];
  info["name"] = name;
  for (const auto& learn : onRenamed) learn(before, name);
}

Json Player::snapshot() {
  takeChanges();  // the snapshot holds them all
  Json all = snapshot_;

  all["actorInfo"] = info;
  std::set<int> told;
  for (const auto& [id, value] : attrs_)
    if (id < UntoldPower::FIRST) told.insert(id);
  all["actorInfo"]["attrInfos"] = attrList(told);

  holdings.writeTo(all);
  all["soldiers"] = Json::array();
  for (const auto& [typeId, num] : wounded) all["soldiers"].push_back({{"typeid", typeId}, {"num", num}});

  all["autoUpgradeInfo"] = {{"type", int(autoBuild.on)}, {"autoRemainTime", autoBuild.left(Clock::now())}};
  all["buildingInfos"] = Json::array();
  for (const CityBuilding& building : buildings) all["buildingInfos"].push_back(buildingInfo(building));
  return all;
}

// ---- amounts

int64_t Player::attr(int id) const { return int64_t(lookUpOrEmpty(attrs_, id)); }

Row Player::vip() const {
  return ConfigDataManager::find(ConfigData::VipDataConfig, {{"level", int(attr(Power::POWER_vipLevel))}});
}

void Player::set(int id, int64_t value) {
  if (attr(id) == value) return;
  attrs_[id] = double(value);
  if (id < UntoldPower::FIRST) changedAttrs_.insert(id);
}

void Player::change(int id, int64_t amount) {
  const double before = attrs_[id];
  double after = std::max(0.0, before + double(amount));
  if (id == Power::POWER_boom) {  // prosperity grows no further than its limit
    const double most = std::max(before, attrs_[Power::POWER_boomUpLimit]);
    after = std::min(after, most);
  }

  attrs_[id] = after;
  added_[id] += after - before;
  changedAttrs_.insert(id);
}

void Player::change(const std::vector<RewardItem>& things) {
  for (const RewardItem& thing : things) {
    if (thing.power != Kind::Resource) {
      holdings.add(thing);
    } else if (thing.typeid_ == Power::POWER_exp) {
      gainExperience(thing.num);
    } else {
      change(thing.typeid_, thing.num);
    }
  }
}

void Player::add(int id, int64_t amount) {
  tellAs(NOT);
  change(id, amount);
}

void Player::add(const std::vector<RewardItem>& gains) {
  append(gained, gains);
  tellAs(isAsking ? FLYING : RISING);
  change(gains);
}

void Player::addWelcomeGift(const std::vector<RewardItem>& gift) {
  append(gained, gift);
  tellAs(WELCOME);
  change(gift);
}

void Player::won(const std::vector<RewardItem>& gains) {
  append(gained, gains);
  book(gains);
}

void Player::book(const std::vector<RewardItem>& things) {
  tellAs(NOT);
  change(things);
}

int64_t Player::done(int deed) const {
  int64_t sum = 0;
  for (auto entry = deeds.lower_bound({deed, 0}); entry != deeds.end() && entry->first.first == deed; ++entry)
    sum += entry->second;
  return sum;
}

int64_t Player::held(int kind, int typeId) const {
  return kind == Kind::Resource ? attr(typeId) : holdings.count(kind, typeId);
}

bool Player::has(const std::vector<RewardItem>& price, int times) const {
  // A price may name the same thing more than once, and a negative one would bring him something.
  return std::ranges::all_of(summedUp(price), [&](const RewardItem& part) {
    const int64_t cost = part.num * times;
    return cost >= 0 && held(part.power, part.typeid_) >= cost;
  });
}

void Player::take(const std::vector<RewardItem>& price, int times) {
  for (const RewardItem& part : price) {
    const int64_t cost = part.num * times;
    if (cost > 0) paid.push_back({part.power, part.typeid_, cost});
    if (part.power == Kind::Resource && part.typeid_ == Power::POWER_gold && cost > 0) {
      add(Power::POWER_all_spend_coin, cost);  // counted for today
      did(SPEND_GOLD);
    }
    book({{part.power, part.typeid_, -cost}});
  }
}

bool Player::pay(const std::vector<RewardItem>& price, int times) {
  if (!has(price, times)) return false;
  take(price, times);
  return true;
}

int64_t Player::priced(int item, int64_t listed) const {
  constexpr int fromLevel = 20;  // the player's
  const bool isLowered = ConfigDataManager::find(ConfigData::ItemConfig, item).num("itemCoupon") != 0;
  if (!isLowered || attr(Power::POWER_level) < fromLevel) return listed;

  const Json* world = snapshot_.lookUp(std::string(WORLD_AGE));
  int worldLevel = world ? world->value("worldLevel", 1) : 1;

  constexpr int whole = 100, perStep = 5, levelsOfStep = 20, mostSteps = 4;  // 5% less for each 20 levels of the world
  int64_t percent = whole - perStep * std::min(mostSteps, worldLevel / levelsOfStep);
  return (listed * percent + whole - 1) / whole;
}

bool Player::payOrBuy(const std::vector<RewardItem>& price) {
  std::vector<RewardItem> taken, spare;  // spare: what is left of packs, since some things are sold only in these
  int64_t gold = 0;
  for (const RewardItem& part : price) {
    const int64_t has = std::min(held(part.power, part.typeid_), part.num);
    const int64_t lacks = part.num - has;
    if (has > 0) taken.push_back({part.power, part.typeid_, has});
    if (lacks == 0) continue;

    Row offer =
        part.power == Kind::Item ? ConfigDataManager::find(ConfigData::ShopConfig, {{"itemID", part.typeid_}}) : Row();
    if (!offer) return false;
    const int64_t ofPack = offer.num("num");
    const int64_t packs = (lacks + ofPack - 1) / ofPack;
    gold += priced(part.typeid_, offer.num("goldprice")) * packs;
    if (int64_t left = packs * ofPack - lacks; left > 0) spare.push_back({part.power, part.typeid_, left});
  }

  if (gold > 0) taken.push_back({Kind::Resource, PlayerPowerDefine::POWER_gold, gold});
  if (!pay(taken)) return false;
  if (!spare.empty()) add(spare);
  return true;
}

void Player::lose(const std::vector<SoldierLoss>& fallen) {
  for (const SoldierLoss& loss : fallen) {
    book({{Kind::Soldier, loss.typeId, -loss.num}});
    if (loss.wounded > 0) wounded[loss.typeId] += loss.wounded;
  }
}

Json Player::attrList(const std::set<int>& ids) const {
  Json list = Json::array();
  for (int id : ids) list.push_back({{"typeid", id}, {"value", attr(id)}});
  return list;
}

void Player::tellAs(Shown shown) {
  if (shown != shown_) tell();
  shown_ = shown;
}

void Player::tell() {
  const auto attrs = std::exchange(changedAttrs_, {});
  const auto added = std::exchange(added_, {});
  Json lists = holdings.takeChanges();
  if (lists.empty() && attrs.empty()) return;

  const bool isDelivery = !lists.empty() || shown_ != NOT;
  lists["diffs"] = attrList(attrs);
  if (!isDelivery) {
    said_.emplace_back(RoleProxy::ATTRIBUTES_CHANGED, lists);
    return;
  }

  // The client shows by how much a delivery raises what it knows, so it hears first what the city has yielded.
  Json yields = Json::array();
  for (const Resource& kind : kResourceKinds) {
    if (const double gain = lookUpOrEmpty(added, kind.held); shown_ != NOT && gain > 0)
      yields.push_back({{"typeid", kind.held}, {"value", attr(kind.held) - std::llround(gain)}});
  }
  if (!yields.empty()) said_.emplace_back(RoleProxy::ATTRIBUTES_CHANGED, Json{{"diffs", yields}});

  lists["gettype"] = int(shown_);
  said_.emplace_back(RoleProxy::THINGS_DELIVERED, lists);
}

std::vector<std::pair<int, Json>> Player::takeChanges() {
  tellAs(NOT);
  tell();
  return std::exchange(said_, {});
}

// ---- time

void Player::beginDay(int64_t now, bool isMonday) {
  today.beginAnew(now);
  if (isMonday) thisWeek.beginAnew(now);
  for (int ofToday :
       {Power::POWER_today_charge, Power::POWER_all_spend_coin, Power::POWER_active, Power::POWER_exploits})
    set(ofToday, 0);
}

void Player::yield(int64_t until) {
  const bool isRuined = RoleProxy::calcBoomState(attr(Power::POWER_boom), attr(Power::POWER_boomUpLimit)).isLow;
  const double share = isRuined ? 0.5 : 1;
  const double hours = double(until - settled_) / 3600;
  settled_ = until;

  for (const Resource& kind : kResourceKinds) {
    double& held = attrs_[kind.held];
    const double filled = std::min(held + attrs_[kind.yield] * share * hours, attrs_[kind.capacity]);
    held = std::max(held, filled);  // gifts may have brought more than the city holds
  }
}

// A boost counts until its end, however late anybody looks: the time is counted in pieces, from the end of one boost to
// that of the next.
void Player::settle(int64_t until) {
  if (until <= settled_) return;
  for (;;) {
    auto next = std::ranges::min_element(boosts_, {}, &Boost::end);
    if (next == boosts_.end() || next->end > until) break;
    int64_t over = next->end;
    if (over > settled_) yield(over);
    std::erase_if(boosts_, [over](const Boost& boost) { return boost.end <= over; });
    sumUp();
  }
  yield(until);
}

void Player::boost(Boost boost, int64_t seconds) {
  bool ofHonour = isHonour(boost);
  auto running = std::ranges::find_if(boosts_, [&](const Boost& other) {
    return other.attribute == boost.attribute && other.value == boost.value && isHonour(other) == ofHonour;
  });

  boost.end = (running == boosts_.end() ? Clock::now() : running->end) + seconds;
  // A boost from the player's file already has its whole time, of which only `seconds` are left.
  boost.time = std::max(boost.time, boost.end - Clock::now());

  if (running == boosts_.end()) {
    boosts_.push_back(boost);
  } else {
    *running = boost;
  }
  sumUp();
}

void Player::endBoost(int attribute) {
  if (std::erase_if(boosts_, [=](const Boost& b) { return b.attribute == attribute; })) sumUp();
}

int64_t Player::AutoBuild::left(int64_t now) const {
  return on ? std::max<int64_t>(0, seconds - (now - since)) : seconds;
}

void Player::AutoBuild::change(int64_t now, bool isOn, int64_t more) { *this = {isOn, left(now) + more, now}; }

void Player::sumUp() {
  Bonuses sum, built;
  for (const auto& source : sources) source(sum);
  for (const CityBuilding& building : buildings) {
    const bool isOfResources = building.type > 0 && building.type <= Types::WAREHOUSE;  // yields or keeps them
    if (isOfResources) {
      for (const auto& [id, value] : BuildingConfig::level(building.type, building.level).cells<AttrCell>("effect"))
        built[id] += value;
    }
  }

  for (const Resource& kind : kResourceKinds) {
    sum[kind.yield] =
        built[kind.yield] * (100 + sum[kind.moreYield]) * (100 + sum[Power::NOR_POWER_cityspeedrate]) / (100 * 100);
    sum[kind.capacity] = withPercent(built[kind.capacity], sum[kind.moreCapacity]);
  }
  sum[Power::POWER_warehouse_Yield] =
      withPercent(built[Power::POWER_warehouse_Yield], sum[Power::POWER_warehouse_Yield_Per]);

  for (const auto& [id, value] : summed_) sum.try_emplace(id, 0);  // what no source gives any more
  for (const auto& [id, value] : sum) {
    const int64_t before = summed_[id];
    if (value == before) continue;
    summed_[id] = value;
    set(id, attr(id) + value - before);
  }
}

// ---- the city

CityBuilding* Player::find(int type, int index) {
  auto found = std::ranges::find_if(buildings, [&](const auto& b) { return b.type == type && b.index == index; });
  return found == buildings.end() ? nullptr : &*found;
}

CityBuilding* Player::field(int index) {
  for (CityBuilding& building : buildings)
    if (BuildingConfig::isField(building.type) && building.index == index) return &building;
  Row slot = ConfigDataManager::find(ConfigData::BuildBlankConfig, index);
  if (!slot || slot.num("openlv") > highestLevel(Types::COMMAND)) return nullptr;
  return &buildings.emplace_back(CityBuilding{Types::EMPTY, index});
}

int Player::highestLevel(int type) const {
  int level = 0;
  for (const CityBuilding& building : buildings)
    if (building.type == type) level = std::max(level, building.level);
  return level;
}

int Player::runningUpgrades() const {
  return int(std::ranges::count_if(buildings, [](const CityBuilding& b) { return b.end != 0; }));
}

int64_t Player::buildQueues() const {
  return attr(Power::POWER_buildsize) + attr(Power::POWER_buildingOnce) + attr(Power::POWER_buildingBuff);
}

void Player::levelUp(CityBuilding& building) {
  building.end = 0;
  ++building.level;
  did(BUILD);
  sumUp();
  if (building.level <= building.levelBefore) return;  // reached here before: it brings nothing again

  constexpr int experienceOfLevel = 100;
  const int prosperity = building.type == Types::COMMAND ? 10 : 2;
  add(Power::POWER_boomUpLimit, prosperity);
  add(Power::POWER_boom, prosperity);
  gainExperience(experienceOfLevel * building.level);
}

void Player::learn(int science) {
  ++sciences[science];
  did(RESEARCH);
  sumUp();
}

void Player::gainExperience(int64_t amount) {
  constexpr int risesByHand = 30;  // from this level on the player asks for the next one himself
  change(Power::POWER_exp, amount);
  while (attr(Power::POWER_level) < risesByHand && raiseLevel()) {
  }
}

bool Player::raiseLevel() {
  int level = int(attr(Power::POWER_level));
  Row now = ConfigDataManager::find(ConfigData::CommanderConfig, level);
  Row next = ConfigDataManager::find(ConfigData::CommanderConfig, level + 1);
  if (!next || attr(Power::POWER_exp) < now.num("exp")) return false;
  if (int64_t most = attr(UntoldPower::MOST_LEVEL); most > 0 && level >= most) return false;

  change(Power::POWER_exp, -now.num("exp"));
  change(Power::POWER_level, 1);
  change(Power::POWER_command, next.num("command") - now.num("command"));
  return true;
}
