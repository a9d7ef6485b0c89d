#include "server/cast.h"

#include <algorithm>

namespace {

constexpr int64_t firstId = (1LL << 32) + 100;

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
}

Json Cast::Person::as(std::initializer_list<const char*> fields) const {
  std::string legionName = legion ? legion->name : "";
  const Json all{{"playerId", playerId},
                 {"name", name},
                 {"iconId", iconId},
                 {"icon", iconId},
                 {"pendantId", pendantId},
                 {"level", level},
                 {"vipLevel", vipLevel},
                 {"vipLv", vipLevel},
                 {"capacity", capacity},
                 {"legionName", legionName},
                 {"legion", legionName},
                 {"x", city.x},
                 {"y", city.y}};
  Json wanted;
  for (const char* field : fields) wanted[field] = all.at(field);
  return wanted;
}

const Cast::Person* Cast::find(const std::string& nameOrId) const {
  auto found =
      std::ranges::find_if(people_, [&](const Person& p) { return p.name == nameOrId || p.playerId == nameOrId; });
  return found == people_.end() ? nullptr : &*found;
}
void Cast::renameLegion(const std::string& from, const std::string& to) {
  for (Legion& legion : legions_)
    if (legion.name == from) legion.name = to;
}
const Cast::Person* Cast::at(WorldTile place) const {
  auto found = std::ranges::find(people_, place, &Person::city);
  return found == people_.end() ? nullptr : &*found;
}
std::vector<const Cast::Person*> Cast::byPower() const {
  std::vector<const Person*> list;
  for (const Person& person : people_) list.push_back(&person);
  std::ranges::sort(list, std::greater(), &Person::capacity);
  return list;
}
std::vector<const Cast::Person*> Cast::membersOf(const std::string& legionName) const {
  auto list = byPower();
  std::erase_if(list, [&](const Person* person) { return !person->legion || person->legion->name != legionName; });
  return list;
}
