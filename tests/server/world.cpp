#include "server/world.h"

#include <filesystem>
#include <fstream>

World::World(const std::string& folder) {
  for (const auto& file : std::filesystem::directory_iterator(folder))
    if (file.path().extension() == ".json") {
      std::ifstream in(file.path());
      data[file.path().stem().string()] = Json::parse(in, nullptr, true, true);
    }
  for (auto add : {addLoginRules, addRoleRules, addCityRules}) add(*this);
}

std::deque<std::pair<int, Json>> World::handle(int command, const Json& request) {
  auto rule = rules_.find(command);
  Json answer = rule == rules_.end() ? Json() : rule->second(request);
  auto said = std::exchange(pushed_, {});
  if (!answer.is_null()) said.emplace_front(command, std::move(answer));
  return said;
}
