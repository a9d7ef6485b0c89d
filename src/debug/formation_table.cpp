#include "debug/formation_table.h"

#include <fmt/format.h>

#include <charconv>
#include <cmath>
#include <map>
#include <set>

#include "framework/config_data_manager.h"
#include "platform/scene/node.h"

namespace {

constexpr const char* kHead =
    "{\"columns\": {\"ID\": \"number\", \"type\": \"number\", \"eye\": \"number\", \"camp\": \"number\", "
    "\"x\": \"number\",\n  \"y\": \"number\"},\n\"rows\": [\n";
constexpr int kLeft = 1, kRight = 2;

// The number that follows a name's beginning, such as 1 in "zhenfa1_L"; 0 if there is none. `rest` is what follows the
// number.
int numberAfter(std::string_view beginning, std::string_view name, std::string_view& rest) {
  int number = 0;
  if (!name.starts_with(beginning)) return 0;
  name.remove_prefix(beginning.size());
  const char* end = std::from_chars(name.data(), name.data() + name.size(), number).ptr;
  rest = name.substr(size_t(end - name.data()));
  return number;
}

}  // namespace

std::string formationTable(const Node& panels, std::string& problem) {
  auto refuse = [&problem](const std::string& reason) {
    problem = reason;
    return std::string();
  };

  // An "eye" is the number of a place within its formation. These are all of them, by the formation's type and camp.
  std::map<std::pair<int, int>, std::set<int>> eyes;
  std::string rows;
  int rowCount = 0;
  for (auto& side : panels.children()) {
    std::string_view suffix;
    const int type = numberAfter("zhenfa", side->name(), suffix);
    const int camp = suffix == "_R" ? kRight : kLeft;
    if (type <= 0 || !suffix.starts_with('_')) return refuse(side->name() + " 不是阵法");
    if (eyes.contains({type, camp})) return refuse(side->name() + " 重复");

    for (auto& place : side->children()) {
      std::string_view rest;
      const int eye = numberAfter("p", place->name(), rest);
      std::set<int>& numbers = eyes[{type, camp}];
      if (eye <= 0 || !rest.empty() || numbers.contains(eye))
        return refuse(fmt::format("{} 的位置 {} 不对", side->name(), place->name()));
      numbers.insert(eye);
      ++rowCount;
      if (!rows.empty()) rows += ",\n";
      rows += fmt::format("[{}, {}, {}, {}, {}, {}]", rowCount, type, eye, camp, std::lround(place->x()),
                          std::lround(place->y()));
    }
  }

  if (rows.empty()) return refuse("没有阵法");
  for (const auto& [formation, numbers] : eyes) {
    const auto [type, camp] = formation;
    const int opposite = camp == kLeft ? kRight : kLeft;
    if (eyes[{type, opposite}] != numbers) return refuse(fmt::format("阵法 {} 两边不一样", type));
  }

  for (Row present : ConfigDataManager::table(ConfigData::ZhenfaConfig)) {
    const int type = present.num("type");
    const int eye = present.num("eye");
    if (!eyes[{type, present.num("camp")}].contains(eye))
      return refuse(fmt::format("缺少阵法 {} 的位置 {}", type, eye));
  }
  return kHead + rows + "\n]}\n";
}
