#include "server/ranking.h"

#include "framework/config_data_manager.h"
#include "server/modules/social/mail.h"

std::vector<Place> ranked(const World& world, const Scores& scores) {
  std::vector<std::pair<std::string, Score>> order(scores.begin(), scores.end());
  std::ranges::sort(order, {},
                    [](const auto& entry) { return std::pair(-int64_t(entry.second), entry.second.turn()); });

  std::vector<Place> places;
  for (const auto& [name, score] : order) {
    if (score <= 0) continue;
    const Cast::Person* person = world.cast.find(name);
    places.push_back({int(places.size()) + 1, name, score, person ? person->level : 0});
  }
  return places;
}

Place placeOf(const std::string& name, const std::vector<Place>& places) {
  auto found = std::ranges::find(places, name, &Place::name);
  return found == places.end() ? Place{-1, name} : *found;
}

std::vector<RewardItem> prizesOf(int ranking, int rank) {
  int group = ConfigDataManager::find(ConfigData::CurrentRankingConfig, ranking).num("rankingreward");
  for (Row tier : ConfigDataManager::filter(ConfigData::CRankingRewardConfig, {{"rankingreward", group}}))
    if (tier.num("ranking") <= rank && rank <= tier.num("rankingii")) return tier.cells<RewardItem>("reward");
  return {};
}

void mailPlace(World& world, const std::string& contest, int ranking, int rank) {
  mailPrizes(world, contest + "排名奖励",
             "恭喜主公在" + contest + "中名列第" + std::to_string(rank) + "名，特奉上奖励。", prizesOf(ranking, rank));
}

void mailUntaken(World& world, const std::string& contest, const std::vector<RewardItem>& prizes) {
  mailPrizes(world, contest + "奖励补发", "主公在" + contest + "中有一份奖励尚未领取，现为您送上。", prizes);
}
