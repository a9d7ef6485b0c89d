// The legion's own campaign: its strongholds stay worn down until the next day, and leave every member a box.
#include "framework/config_data_manager.h"
#include "game/battle_type.h"
#include "server/fight.h"
#include "server/modules/legion/legions.h"

namespace {

enum { NOT_OPEN = -1, NO_FIGHTS = -2, NO_BOX = -3, NO_CONTRIBUTION = -4 };
constexpr int chapters = 5, ofChapter = 5, fightsADay = 5, full = 10000;

int men(const std::vector<Troop>& troops) {
  int sum = 0;
  for (const Troop& troop : troops) sum += troop.num;
  return sum;
}

class LegionDungeon {
 public:
  // The first chapter has fallen today, and the second is under attack.
  LegionDungeon(World& world, std::shared_ptr<Legions> legions)
      : world_(world), player_(world.player), legions_(std::move(legions)) {
    for (Row row : ConfigDataManager::table(ConfigData::LegionEventConfig))
      left_[row.num("ID")] = monsters(row.num("monstergroup")).troops;
    for (int id = 1; id < next_; ++id) {
      left_[id].clear();
      if (id % 2 == 0) boxes_.insert(id);
    }
    for (Troop& troop : left_[next_]) troop.num = troop.num * 6 / 10;
    world_.atLogin.push_back([this](Json& snapshot) {
      if (!isMember()) return;
      snapshot["legionDungeonInfos"] = summaries();
      snapshot["legDunCurCount"] = fights_;
    });
  }

  Json state() const {
    if (!isMember()) return {{"rs", NOT_OPEN}};
    Json answer{{"rs", 0}, {"curCount", fights_}, {"maxPassId", next_ - 1}, {"dungeonInfos", summaries()}};
    for (int id = 1; id <= lastOpen(); ++id) answer["eventInfos"].push_back(stronghold(id));
    return answer;
  }

  int check(int id) const {
    if (!isMember() || id != next_) return NOT_OPEN;
    return fights_ > 0 ? 0 : NO_FIGHTS;
  }

  Json fight(const Json& request) {
    int id = request.value("id", 0);
    if (int rs = check(id)) return {{"rs", rs}};
    FightOrder order{.type = BattleType::legion};
    order.left = playersArmy(world_, request.value("infos", Json::array()));
    order.right = monsters(rowOf(id).num("monstergroup"));
    order.right.troops = left_[id];
    order.rewards = order.consolation = rewards(id, "fixchandrop");
    world_.push(50000,
                showFight(world_, order, request, [this, id](const FightResult& result) { fought(id, result); }));
    return {{"rs", 0}};
  }

  Json openBox(int id) {
    if (!boxes_.contains(id)) return {{"rs", NO_BOX}};
    const auto& price = rowOf(id).cells<int>("openprice");
    if (price.size() == 3 && !player_.pay({{price[0], price[1], price[2]}})) return {{"rs", NO_CONTRIBUTION}};
    boxes_.erase(id);
    for (const RewardItem& reward : rewards(id, "fixkilldrop")) player_.add(reward);
    return {{"rs", 0}, {"id", id}};
  }

 private:
  static Row rowOf(int id) { return ConfigDataManager::find(ConfigData::LegionEventConfig, id); }
  static std::vector<RewardItem> rewards(int id, const char* column) {
    std::vector<RewardItem> all;
    for (int reward : rowOf(id).cells<int>(column))
      std::ranges::copy(ConfigDataManager::find(ConfigData::FixRewardConfig, reward).cells<RewardItem>("reward"),
                        std::back_inserter(all));
    return all;
  }
  bool isMember() const { return player_.attr(PlayerPowerDefine::POWER_LegionId) > 0; }
  int lastOpen() const { return std::min(next_, chapters * ofChapter); }

  Json stronghold(int id) const {
    const auto& troops = left_.at(id);
    Army all = monsters(rowOf(id).num("monstergroup"));
    int progress = troops.empty() ? 0 : std::max(1, men(troops) * full / std::max(1, men(all.troops)));
    int64_t force = ConfigDataManager::find(ConfigData::MonsterGroupConfig, rowOf(id).num("monstergroup")).num("force");
    Json info{{"id", id},
              {"chapter", rowOf(id).num("chapter")},
              {"curProgress", progress},
              {"force", force * progress / full},
              {"haveBox", boxes_.contains(id) ? 1 : 0}};
    for (const Troop& troop : troops)
      info["monsterInfos"].push_back({{"id", troop.typeId}, {"post", troop.post}, {"num", troop.num}});
    return info;
  }
  Json summaries() const {
    Json all = Json::array();
    for (int chapter = 1; chapter <= (lastOpen() - 1) / ofChapter + 1; ++chapter) {
      int stands = 0, waiting = 0;
      for (int id = (chapter - 1) * ofChapter + 1; id <= chapter * ofChapter; ++id)
        stands += !left_.at(id).empty(), waiting += boxes_.contains(id);
      all.push_back({{"id", chapter},
                     {"openFlag", 1},
                     {"curCapterCount", stands},
                     {"maxCapterCount", ofChapter},
                     {"curBoxCount", waiting},
                     {"maxBoxCount", ofChapter - stands}});
    }
    return all;
  }

  void fought(int id, const FightResult& result) {
    --fights_;
    legions_->did(7);
    legions_->beActive(2);
    left_[id] = result.won ? std::vector<Troop>{} : result.right;
    if (result.won) boxes_.insert(id), ++next_;
    world_.push(
        270004,
        {{"rs", 0}, {"curCount", fights_}, {"maxPassId", next_ - 1}, {"eventInfos", Json::array({stronghold(id)})}});
  }

  World& world_;
  Player& player_;
  std::shared_ptr<Legions> legions_;
  std::map<int, std::vector<Troop>> left_;  // by stronghold; none: it has fallen
  std::set<int> boxes_;
  int next_ = 8, fights_ = fightsADay;
};

}  // namespace

void addLegionDungeonRules(World& world, std::shared_ptr<Legions> legions) {
  auto dungeon = std::make_shared<LegionDungeon>(world, std::move(legions));
  world.on(270000, [dungeon](const Json&) { return dungeon->state(); });
  world.on(270001, [dungeon](const Json& request) { return Json{{"rs", dungeon->check(request.value("id", 0))}}; });
  world.on(270002, [dungeon](const Json& request) { return dungeon->fight(request); });
  world.on(270003, [dungeon](const Json& request) { return dungeon->openBox(request.value("id", 0)); });
}
