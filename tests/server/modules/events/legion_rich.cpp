// Legion riches: what its members bring home counts for the whole legion. The others go on gathering by themselves, and
// those of a large legion stand just below its first targets.
#include "framework/config_data_manager.h"
#include "game/proxy/events/legion_rich_proxy.h"
#include "server/activities.h"
#include "server/ranking.h"

namespace {

using enum LegionRichProxy::Command;
constexpr int kActivityId = 822;
constexpr int kPause = 30;  // seconds

class Riches {
 public:
  explicit Riches(World& world) : world_(world), wasMember_(isMember()) { gatherMore(); }
  std::vector<RewardItem> untaken() {
    countOwn();
    std::vector<RewardItem> left;
    for (Row mission : missions()) {
      if (isMember() && world_.activities->wasOnlineDuring(kActivityId) && isReady(mission))
        append(left, mission.cells<RewardItem>("reward"));
    }
    return left;
  }

  void beginAnew() {
    for (auto& [id, gathered] : own_) {
      before_[id] += gathered;
      gathered = 0;
    }
    taken_.clear();
    ofMany_ = gatheredAtFirst;
  }

  Json info() {
    countOwn();
    Json all = Json::array();
    if (isMember()) {
      for (Row mission : missions()) {
        all.push_back({{"id", mission.num("ID")},
                       {"gather", ofMates() + own_[mission.num("ID")]},
                       {"remainTimes", int(isReady(mission))}});
      }
    }
    return {{"activityId", kActivityId}, {"missionInfos", all}};
  }

  Json claim(int id) {
    countOwn();
    Row mission = ConfigDataManager::find(ConfigData::LegionRichMissionConfig, id);
    constexpr int nothingToTake = -1;
    if (!isMember() || !mission || !isReady(mission)) return {{"rs", nothingToTake}};
    taken_.insert(id);
    world_.player.add(mission.cells<RewardItem>("reward"));
    return {{"rs", 0}, {"activityId", kActivityId}, {"info", info()}};
  }

  Json members(int id) {
    countOwn();
    Scores scores;
    const auto mates = this->mates();
    const auto all = int64_t(mates.size());
    for (int64_t i = 0; i < all; ++i)  // the stronger one is, the more he has brought home
      scores[mates[size_t(i)]->name] = ofMates() * 2 * (all - i) / (all * (all + 1));

    const std::string& name = world_.cast.self().name;
    scores[name] = own_[id];

    Json list = Json::array();
    std::vector<Place> places = ranked(world_, scores);
    for (const Place& place : places)
      list.push_back({{"rank", place.rank}, {"name", place.name}, {"gather", place.score}});
    return {{"rs", 0},
            {"id", id},
            {"myRank", std::max(0, placeOf(name, places).rank)},
            {"myGather", own_[id]},
            {"gatherInfos", list}};
  }

  // A player who has just joined a legion is told what it has gathered.
  void followLegion() {
    if (isMember() == wasMember_) return;
    wasMember_ = isMember();
    tell();
  }

  int64_t points() {  // the player's points, for the ranking of all
    constexpr int64_t haulForAPoint = 100'000;
    countOwn();
    int64_t sum = 0;
    for (auto [mission, gathered] : own_) sum += gathered;
    return sum / haulForAPoint;
  }

 private:
  static constexpr int64_t gatheredAtFirst = 99'100'000;
  static constexpr int64_t fullLegion = 12;
  static std::vector<Row> missions() {
    int group = ConfigDataManager::find(ConfigData::LegionRichConfig, 1).num("missionGroup");
    return ConfigDataManager::filter(ConfigData::LegionRichMissionConfig, {{"missonGroup", group}});
  }
  bool isMember() const { return world_.cast.ownLegion() != nullptr; }
  std::vector<const Cast::Person*> mates() const { return world_.cast.othersOf(world_.cast.self().legionName()); }
  int64_t ofMates() const { return ofMany_ * std::min(fullLegion, int64_t(mates().size())) / fullLegion; }
  bool isReady(const Row& mission) {
    return ofMates() + own_[mission.num("ID")] >= mission.cells<int64_t>("missionContent").at(1) &&
           !taken_.contains(mission.num("ID"));
  }

  // Adds what the player has brought home since the last time.
  void countOwn() {
    for (Row mission : missions()) {
      const int resource = int(mission.cells<int64_t>("missionContent").at(0));
      const int id = mission.num("ID");
      own_[id] = world_.player.deeds[{Player::HAUL, resource}] - before_[id];
    }
  }

  void gatherMore() {
    constexpr int64_t more = 400'000;
    world_.after(kPause, [this] {
      ofMany_ += more;
      if (!world_.isCatchingUp()) tell();
      gatherMore();
    });
  }

  void tell() { world_.pushState(RICHES_CHANGED, {{"activityId", kActivityId}, {"info", info()}}); }

  World& world_;
  bool wasMember_;
  int64_t ofMany_ = gatheredAtFirst;     // what `fullLegion` members have gathered of each resource
  std::map<int, int64_t> own_, before_;  // what the player has gathered, by mission: in this activity, and before it
  std::set<int> taken_;                  // missions whose reward he has
};

}  // namespace

void addLegionRichRules(World& world) {
  auto riches = std::make_shared<Riches>(world);
  world.activities->add({.activityId = kActivityId,
                         .uitype = ActivityDefine::LIMIT_LEGIONRICH_ID,
                         .rankId = 10,
                         .points = [riches] { return riches->points(); },
                         .snapshotField = "legionRichInfos",
                         .records = [riches] { return riches->info(); },
                         .mailedAtEnd = [riches] { return riches->untaken(); },
                         .beginAnew = [riches] { riches->beginAnew(); }});

  world.afterEach.push_back([riches] { riches->followLegion(); });
  world.on(CLAIM, [riches](const Json& request) { return riches->claim(request["id"]); });
  world.on(GET_MEMBERS, [riches](const Json& request) { return riches->members(request["id"]); });

  world.on(GET_OVERVIEW, [riches](const Json&) {
    return Json{{"rs", 0}, {"activityId", kActivityId}, {"legionRichInfo", riches->info()}};
  });
}
