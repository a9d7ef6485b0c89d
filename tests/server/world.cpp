#include "server/world.h"

#include <filesystem>
#include <fstream>

namespace {

Json readAll(const std::string& folder) {
  Json data;
  for (const auto& file : std::filesystem::directory_iterator(folder))
    if (file.path().extension() == ".json") {
      std::ifstream in(file.path());
      data[file.path().stem().string()] = Json::parse(in, nullptr, true, true);
    }
  return data;
}

}  // namespace

World::World(const std::string& folder) : data(readAll(folder)), player(data["snapshot"]) {
  for (auto add : {addStartRules, addPlayerRules, addCityRules, addArmyRules, addHeroesRules, addGearRules,
                   addWorldRules, addWarRules, addSocialRules, addLegionRules, addTradeRules, addEventsRules})
    add(*this);
}

std::deque<std::pair<int, Json>> World::handle(int command, const Json& request) {
  player.settle();
  auto rule = rules_.find(command);
  Json answer = rule == rules_.end() ? Json() : rule->second(request);
  if (auto [changed, message] = player.changes(); changed != 0) push(changed, message);
  auto said = std::exchange(pushed_, {});
  if (!answer.is_null()) said.emplace_front(command, std::move(answer));
  return said;
}
