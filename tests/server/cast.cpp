#include "server/cast.h"

#include <algorithm>
#include <cmath>

#include "framework/config_data_manager.h"
#include "game/world_layout.h"

namespace {

using Power = PlayerPowerDefine;
constexpr int64_t kFirstId = (1LL << 32) + 100;  // players' ids have 64 bits
constexpr int64_t kFirstIdAfar = kFirstId + 1000;
constexpr int64_t kFirstSmallLegion = 8'589'934'601;

WorldTile place(const Json& pair) { return {pair[0], pair[1]}; }

// A member's part of his legion's power, where only the legion's numbers are known. The leader, at place 0, has twice as
// much as the last one.
int64_t partOf(int64_t capacity, int64_t members, int64_t place) {
  const int64_t shares = 2 * members - place;
  const int64_t allShares = members * (3 * members + 1) / 2;
  return capacity * shares / allShares;
}

// The level that players of such power usually have.
int levelOf(int64_t capacity, int least) {
  constexpr double ofWeakest = 12, perPowerOfTen = 14.3, weakest = 10'000;
  constexpr int highest = 65;
  double level = ofWeakest + perPowerOfTen * std::log10(std::max(double(capacity), weakest) / weakest);
  return std::clamp(int(level), least, std::max(least, highest));
}

}  // namespace

Cast::Cast(const Json& people, const Json& legions, const Player& player) {
  // The comments in cast.json and legions.json say what their columns are.
  for (const Json& row : people["legions"]) {
    const Json& terms = legions["cast"][row[1].get<std::string>()];
    legions_.push_back({.id = row[0],
                        .name = row[1],
                        .level = row[2],
                        .isGreat = true,
                        .joinType = terms[0],
                        .leastLevel = terms[1],
                        .leastCapacity = terms[2],
                        .notice = terms[3]});
  }

  const auto great = this->great();
  for (const Json& row : people["players"]) {
    Person person{.playerId = std::to_string(kFirstId + int64_t(people_.size())),
                  .name = row[0],
                  .iconId = row[1],
                  .level = row[2],
                  .vipLevel = row[3],
                  .capacity = row[4],
                  .city = place(row[6])};
    if (size_t legion = row[5]) person.legion = great.at(legion - 1);
    person.road = row.size() > 7 ? place(row[7]) : person.city;
    people_.push_back(std::move(person));
  }

  for (const Json& row : people["afar"]) {
    addAfar(row[0], row[1], row[2], row[3], row[4]);
    if (row.size() > 5) afar_.back().city = afar_.back().road = place(row[5]);
  }

  for (const Json& row : people["legions"])
    std::ranges::find(legions_, row[1].get<std::string>(), &Legion::name)->leader = findOther(row[3]);

  int64_t id = kFirstSmallLegion;
  for (const Json& row : legions["others"]) {
    const int members = row[4];
    const int64_t capacity = row[5];
    const int64_t leaders = partOf(capacity, members, 0);
    Legion& legion = legions_.emplace_back(Legion{.id = std::to_string(id),
                                                  .name = row[0],
                                                  .level = row[3],
                                                  .joinType = row[6],
                                                  .leastLevel = row[7],
                                                  .leastCapacity = row[8],
                                                  .notice = row[9],
                                                  .unmet = members - 1,
                                                  .unmetCapacity = capacity - leaders});
    legion.leader = &addAfar(row[1], row[2], levelOf(leaders, legion.leastLevel), leaders, legion.name);
    ++id;
  }

  // A player who is in a legion when the world begins leads it.
  if (Legion* own = legionById(player.info.value("legionId", "0"))) own->leader = &self_;
  updateSelf(player);
}

Json Cast::Person::as(std::initializer_list<const char*> fields) const {
  const Json all{{"playerId", playerId},
                 {"name", name},
                 {"iconId", iconId},
                 {"icon", iconId},
                 {"pendantId", pendantId},
                 {"level", level},
                 {"vipLevel", vipLevel},
                 {"vipLv", vipLevel},
                 {"capacity", capacity},
                 {"legionName", legionName()},
                 {"legion", legionName()},
                 {"x", city.x},
                 {"y", city.y}};
  Json wanted;
  for (const char* field : fields) wanted[field] = all.at(field);
  return wanted;
}

// ---- players

void Cast::updateSelf(const Player& player) {
  const Json& info = player.info;
  self_ = {.playerId = info.value("playerId", ""),
           .name = info.value("name", ""),
           .iconId = info.value("iconId", 0),
           .pendantId = info.value("pendantId", 1),
           .level = int(player.attr(Power::POWER_level)),
           .vipLevel = int(player.attr(Power::POWER_vipLevel)),
           .capacity = player.attr(Power::POWER_highestCapacity),
           .legion = lookUp(legions_, info.value("legionId", "0"), &Legion::id),
           .city = player.home(),
           .road = player.home()};
}

std::vector<const Cast::Person*> Cast::all() const {
  std::vector<const Person*> list{&self_};
  for (const Person& person : people_) list.push_back(&person);
  return list;
}

const Cast::Person* Cast::find(const std::string& nameOrId) const {
  const bool isOwn = !nameOrId.empty() && (self_.name == nameOrId || self_.playerId == nameOrId);
  return isOwn ? &self_ : findOther(nameOrId);
}

const Cast::Person* Cast::findOther(const std::string& nameOrId) const {
  for (const auto* some : {&people_, &afar_}) {
    for (const Person& person : *some)
      if (person.name == nameOrId || person.playerId == nameOrId) return &person;
  }
  return nullptr;
}

const Cast::Person* Cast::at(WorldTile place) const {
  for (const auto* some : {&people_, &afar_})
    if (auto found = std::ranges::find(*some, place, &Person::city); found != some->end()) return &*found;
  return nullptr;
}

std::vector<const Cast::Person*> Cast::byPower() const {
  std::vector<const Person*> list;
  for (const Person& person : people_) list.push_back(&person);
  std::ranges::sort(list, std::greater(), &Person::capacity);
  return list;
}

const Cast::Person& Cast::addAfar(const std::string& name, int iconId, int level, int64_t capacity,
                                  const std::string& legionName) {
  constexpr int apart = 3, leftEdge = 200, rightEdge = 400;
  do {
    ground_.x += apart;
    if (ground_.x >= rightEdge) ground_ = {leftEdge, ground_.y + apart};
  } while (!WorldLayout::isFree(ground_.x, ground_.y));

  return afar_.emplace_back(Person{.playerId = std::to_string(kFirstIdAfar + int64_t(afar_.size())),
                                   .name = name,
                                   .iconId = iconId,
                                   .level = level,
                                   .capacity = capacity,
                                   .legion = legion(legionName),
                                   .city = ground_,
                                   .road = ground_});
}

const Cast::Person& Cast::makeUp(int64_t capacity, int leastLevel, const std::string& legionName) {
  auto surnames = ConfigDataManager::filter(ConfigData::NameLibrary, {{"list", "manSurname"}});
  auto names = ConfigDataManager::filter(ConfigData::NameLibrary, {{"list", "manName"}});
  constexpr int heads = 8, firstHead = 101;

  std::string name;
  do {  // the steps of 7 and 11 mix the two lists
    ++madeUp_;
    name = surnames[madeUp_ * 7 % surnames.size()].text("name");
    name += names[(madeUp_ * 11 + madeUp_ / surnames.size()) % names.size()].text("name");
  } while (find(name));

  return addAfar(name, firstHead + int(madeUp_ % heads), levelOf(capacity, leastLevel), capacity, legionName);
}

// ---- legions

std::vector<const Cast::Legion*> Cast::great() const {
  std::vector<const Legion*> list;
  for (const Legion& legion : legions_)
    if (legion.isGreat) list.push_back(&legion);
  return list;
}

std::vector<const Cast::Legion*> Cast::warring() const {
  auto list = great();
  if (const Legion* legion = ownLegion(); legion && !legion->isGreat) list.push_back(legion);
  return list;
}

std::vector<const Cast::Person*> Cast::othersOf(const std::string& legionName) const {
  std::vector<const Person*> list;
  for (const auto* some : {&people_, &afar_}) {
    for (const Person& person : *some)
      if (person.isIn(legionName)) list.push_back(&person);
  }
  std::ranges::sort(list, std::greater(), &Person::capacity);
  return list;
}

std::vector<const Cast::Person*> Cast::membersOf(const std::string& legionName) const {
  auto list = othersOf(legionName);
  if (self_.isIn(legionName))
    list.insert(std::ranges::upper_bound(list, self_.capacity, std::greater(), &Person::capacity), &self_);
  return list;
}

int Cast::sizeOf(const Legion& legion) const { return legion.unmet + int(membersOf(legion.name).size()); }

int64_t Cast::powerOf(const Legion& legion) const {
  int64_t sum = legion.unmetCapacity;
  for (const Person* member : membersOf(legion.name)) sum += member->capacity;
  return sum;
}

Cast::Legion& Cast::foundLegion(const std::string& name) {
  return legions_.emplace_back(Legion{.id = std::to_string(++lastFounded_), .name = name, .leader = &self_});
}

void Cast::dissolve(const std::string& id) {
  for (auto* some : {&people_, &afar_}) {
    for (Person& person : *some)
      if (person.legion && person.legion->id == id) person.legion = nullptr;
  }
  if (self_.legion && self_.legion->id == id) self_.legion = nullptr;
  std::erase_if(legions_, [&](const Legion& legion) { return legion.id == id; });
}

void Cast::meetMembers(Legion& legion) {
  const int64_t members = std::exchange(legion.unmet, 0) + 1;
  const int64_t capacity = std::exchange(legion.unmetCapacity, 0) + legion.leader->capacity;
  for (int64_t i = 1; i < members; ++i) makeUp(partOf(capacity, members, i), legion.leastLevel, legion.name);
}

void Cast::setLegion(const std::string& playerId, const std::string& legionName) {
  for (auto* some : {&people_, &afar_}) {
    for (Person& person : *some)
      if (person.playerId == playerId) person.legion = legion(legionName);
  }
}
