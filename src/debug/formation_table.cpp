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

// The number that follows a name's beginning; 0 when there is none.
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
  auto refuse = [&problem](const std::string& why) {
    problem = why;
    return std::string();
  };

  std::map<std::pair<int, int>, std::set<int>> eyes;  // the numbers of the places, by formation and side
  std::string rows;
  int key = 0;
  for (auto& side : panels.children()) {
    std::string_view letter;
    const int type = numberAfter("zhenfa", side->name(), letter);
    const int camp = letter == "_R" ? kRight : kLeft;
    if (type <= 0 || !letter.starts_with('_')) return refuse(side->name() + " 不是阵法");
    if (eyes.contains({type, camp})) return refuse(side->name() + " 重复");

    for (auto& place : side->children()) {
      std::string_view rest;
      const int eye = numberAfter("p", place->name(), rest);
      std::set<int>& numbers = eyes[{type, camp}];
      if (eye <= 0 || !rest.empty() || numbers.contains(eye))
        return refuse(fmt::format("{} 的位置 {} 不对", side->name(), place->name()));
      numbers.insert(eye);
      rows += fmt::format("{}[{}, {}, {}, {}, {}, {}]", key ? ",\n" : "", key + 1, type, eye, camp,
                          std::lround(place->x()), std::lround(place->y()));
      ++key;
    }
  }

  if (rows.empty()) return refuse("没有阵法");
  for (const auto& [side, numbers] : eyes) {
    const auto [type, camp] = side;
    const int opposite = camp == kLeft ? kRight : kLeft;
    if (eyes[{type, opposite}] != numbers) return refuse(fmt::format("阵法 {} 两边不一样", type));
  }

  for (Row known : ConfigDataManager::table(ConfigData::ZhenfaConfig)) {
    if (!eyes[{known.num("type"), known.num("camp")}].contains(known.num("eye")))
      return refuse(fmt::format("缺少阵法 {} 的位置 {}", known.num("type"), known.num("eye")));
  }
  return kHead + rows + "\n]}\n";
}
