// Legion riches: the legion goes on gathering by itself, and stands just below its first targets.
#include "framework/config_data_manager.h"
#include "game/proxy/events/legion_rich_proxy.h"
#include "server/activities.h"
#include "server/ranking.h"

namespace {

constexpr int activityId = 822, pause = 30;  // pause: seconds

class Riches {
 public:
  explicit Riches(World& world) : world_(world), wasMember_(isMember()) {
    begin();
    gatherMore();
  }
  std::vector<RewardItem> close() {
    countOwn();
    const bool tookPart = isMember() && std::ranges::any_of(own_, [](const auto& one) { return one.second > 0; });
    std::vector<RewardItem> left;
    for (const LegionRichMission& mission : missions_)
      for (int i = 0; tookPart && i < mission.remainTimes; ++i) join(left, rewardsOf(mission.id));
    for (auto& [id, gathered] : own_) before_[id] += std::exchange(gathered, 0);
    begin();
    return left;
  }

  Json info() {
    countOwn();
    Json all = Json::array();
    if (!isMember()) return {{"activityId", activityId}, {"missionInfos", all}};
    for (const LegionRichMission& mission : missions_)
      all.push_back({{"id", mission.id}, {"gather", mission.gather}, {"remainTimes", mission.remainTimes}});
    return {{"activityId", activityId}, {"missionInfos", all}};
  }
  Json claim(int id) {
    auto mission = std::ranges::find(missions_, id, &LegionRichMission::id);
    if (!isMember() || mission == missions_.end() || mission->remainTimes == 0) return {{"rs", -1}};
    --mission->remainTimes;
    world_.player.add(rewardsOf(id));
    return {{"rs", 0}, {"activityId", activityId}, {"info", info()}};
  }
  Json members(int id) {
    countOwn();
    constexpr int64_t most = 31'000'000, less = 2'600'000;
    Scores scores;
    int64_t gather = most + id;
    for (const Cast::Person* person : world_.cast.othersOf(world_.cast.self().legionName()))
      if (gather >= less) scores[person->name] = std::exchange(gather, gather - less);
    const std::string& name = world_.cast.self().name;
    scores[name] = own_[id];
    Json all = Json::array();
    std::vector<Place> places = ranked(world_, scores);
    for (const Place& place : places)
      all.push_back({{"rank", place.rank}, {"name", place.name}, {"gather", place.score}});
    return {{"rs", 0},
            {"id", id},
            {"myRank", std::max(0, placeOf(name, places).rank)},
            {"myGather", own_[id]},
            {"gatherInfos", all}};
  }
  // What a legion has gathered is there for who has just joined it.
  void followLegion() {
    if (std::exchange(wasMember_, isMember()) != isMember()) tell();
  }
  int64_t points() {  // the player's points, for the ranking of all
    constexpr int64_t each = 100'000;
    countOwn();
    int64_t sum = 0;
    for (auto [mission, gathered] : own_) sum += gathered;
    return sum / each;
  }

 private:
  void begin() {
    constexpr int64_t gathered = 99'100'000;
    int group = ConfigDataManager::find(ConfigData::LegionRichConfig, 1).num("missionGroup");
    missions_.clear();
    for (Row row : ConfigDataManager::filter(ConfigData::LegionRichMissionConfig, {{"missonGroup", group}}))
      missions_.push_back({row.num("ID"), gathered, 0});
  }
  static std::vector<RewardItem> rewardsOf(int mission) {
    return ConfigDataManager::find(ConfigData::LegionRichMissionConfig, mission).cells<RewardItem>("reward");
  }
  bool isMember() const { return world_.cast.own() != nullptr; }
  // Adds what the player has brought home since the last time.
  void countOwn() {
    for (LegionRichMission& mission : missions_) {
      const auto& content =
          ConfigDataManager::find(ConfigData::LegionRichMissionConfig, mission.id).cells<int64_t>("missionContent");
      int64_t all = world_.player.deeds[{Player::HAUL, int(content.at(0))}] - before_[mission.id];
      add(mission, all - std::exchange(own_[mission.id], all));
    }
  }
  static void add(LegionRichMission& mission, int64_t gathered) {
    int64_t target =
        ConfigDataManager::find(ConfigData::LegionRichMissionConfig, mission.id).cells<int64_t>("missionContent").at(1);
    bool wasBelow = mission.gather < target;
    mission.gather += gathered;
    if (wasBelow && mission.gather >= target) ++mission.remainTimes;
  }
  void gatherMore() {
    constexpr int64_t each = 400'000;
    world_.after(pause, [this] {
      for (LegionRichMission& mission : missions_) add(mission, each);
      if (!world_.isLongPast()) tell();
      gatherMore();
    });
  }
  void tell() { world_.pushState(230055, {{"activityId", activityId}, {"info", info()}}); }

  World& world_;
  bool wasMember_;
  std::vector<LegionRichMission> missions_;
  std::map<int, int64_t> own_, before_;  // what the player has gathered, by mission: in this activity, and before it
};

}  // namespace

void addLegionRichRules(World& world) {
  auto riches = std::make_shared<Riches>(world);
  world.activities->add({.activityId = activityId,
                         .uitype = ActivityDefine::LIMIT_LEGIONRICH_ID,
                         .rankId = 10,
                         .points = [riches] { return riches->points(); },
                         .list = "legionRichInfos",
                         .record = [riches] { return riches->info(); },
                         .close = [riches] { return riches->close(); }});
  world.afterEach.push_back([riches] { riches->followLegion(); });
  world.on(230053, [riches](const Json& request) { return riches->claim(request["id"]); });
  world.on(230054, [riches](const Json& request) { return riches->members(request["id"]); });
  world.on(230056, [riches](const Json&) {
    return Json{{"rs", 0}, {"activityId", activityId}, {"legionRichInfo", riches->info()}};
  });
}
