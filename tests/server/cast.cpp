#include "server/cast.h"

#include <algorithm>

#include "game/world_layout.h"

namespace {

constexpr int64_t firstId = (1LL << 32) + 100, firstAfar = firstId + 1000;

WorldTile place(const Json& pair) { return {pair[0], pair[1]}; }

}  // namespace

Cast::Cast(const Json& data) {
  for (const Json& one : data["legions"]) legions_.push_back({one[0], one[1], one[3], one[2]});
  for (const Json& one : data["players"]) {
    Person person{.playerId = std::to_string(firstId + int64_t(people_.size())),
                  .name = one[0],
                  .iconId = one[1],
                  .level = one[2],
                  .vipLevel = one[3],
                  .capacity = one[4],
                  .city = place(one[6])};
    if (size_t legion = one[5]) person.legion = &legions_.at(legion - 1);
    person.road = one.size() > 7 ? place(one[7]) : person.city;
    people_.push_back(std::move(person));
  }
  for (const Json& one : data["afar"]) {
    meet(one[0], one[1], one[2], one[3], one[4]);
    if (one.size() > 5) afar_.back().city = afar_.back().road = place(one[5]);
  }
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

const Cast::Person* Cast::find(const std::string& nameOrId) const {
  for (const auto* some : {&people_, &afar_})
    for (const Person& person : *some)
      if (person.name == nameOrId || person.playerId == nameOrId) return &person;
  return nullptr;
}
const Cast::Legion* Cast::legionOf(const std::string& name) {
  if (name.empty()) return nullptr;
  for (auto* some : {&legions_, &smallLegions_})
    for (const Legion& legion : *some)
      if (legion.name == name) return &legion;
  return &smallLegions_.emplace_back(Legion{.legionId = "", .name = name, .leaderName = ""});
}
void Cast::renameLegion(const std::string& from, const std::string& to) {
  for (auto* some : {&legions_, &smallLegions_})
    for (Legion& legion : *some)
      if (legion.name == from) legion.name = to;
}
const Cast::Person& Cast::meet(const std::string& name, int iconId, int level, int64_t capacity,
                               const std::string& legionName) {
  constexpr int apart = 3, edge = 400;
  do {
    ground_ = ground_.x + apart < edge ? WorldTile{ground_.x + apart, ground_.y} : WorldTile{200, ground_.y + apart};
  } while (!WorldLayout::isFree(ground_.x, ground_.y));
  return afar_.emplace_back(Person{.playerId = std::to_string(firstAfar + int64_t(afar_.size())),
                                   .name = name,
                                   .iconId = iconId,
                                   .level = level,
                                   .capacity = capacity,
                                   .legion = legionOf(legionName),
                                   .city = ground_,
                                   .road = ground_});
}
void Cast::join(const std::string& playerId, const std::string& legionName) {
  if (auto* person = const_cast<Person*>(find(playerId))) person->legion = legionOf(legionName);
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
std::vector<const Cast::Person*> Cast::membersOf(const std::string& legionName) const {
  std::vector<const Person*> list;
  for (const auto* some : {&people_, &afar_})
    for (const Person& person : *some)
      if (person.isIn(legionName)) list.push_back(&person);
  std::ranges::sort(list, std::greater(), &Person::capacity);
  return list;
}
