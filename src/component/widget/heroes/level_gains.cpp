#include "component/widget/heroes/level_gains.h"

#include <map>

#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "framework/number_text.h"
#include "platform/core/whole.h"

namespace {

std::vector<std::pair<int, double>> totals(const Row& level, double factor) {
  std::vector<std::pair<int, double>> sums;
  for (const auto& pair : level.cells<std::vector<double>>("property")) {
    if (pair.size() < 2) continue;
    int attribute = toWhole(pair[0]);
    auto sum = std::ranges::find(sums, attribute, &std::pair<int, double>::first);
    if (sum == sums.end()) sum = sums.insert(sums.end(), {attribute, 0});
    sum->second += pair[1] * factor;
  }
  return sums;
}

RichText nameOf(int attribute) {
  return {std::string(ConfigDataManager::find(ConfigData::ResourceConfig, attribute).text("name")) + "  "};
}

}  // namespace

RichLabelLines LevelGains::now(const Row& level, double factor) {
  RichLabelLines lines;
  for (auto [attribute, value] : totals(level, factor)) lines.push_back({nameOf(attribute), {numberText(value)}});
  return lines;
}

RichLabelLines LevelGains::toNext(const Row& level, const Row& next, double factor) {
  auto currentTotals = totals(level, factor);
  RichLabelLines lines;
  for (auto [attribute, value] : totals(next, factor)) {
    auto current = std::ranges::find(currentTotals, attribute, &std::pair<int, double>::first);
    double now = current == currentTotals.end() ? 0 : current->second;
    lines.push_back(
        {nameOf(attribute), {numberText(now)}, {" +" + numberText(value - now), ColorUtils::wordGoodColor}});
  }
  return lines;
}
