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

struct Today {
  std::map<int, std::vector<Troop>> left;  // by stronghold that was attacked; none: it has fallen
  std::set<int> boxes;
  int next = 1, fights = fightsADay;
};

class LegionDungeon {
 public:
  // The first chapter has fallen when this world begins, and the second is under attack.
  LegionDungeon(World& world, std::shared_ptr<Legions> legions)
      : world_(world), player_(world.player), legions_(std::move(legions)) {
    constexpr int underAttack = 8;
    Today& first = today();
    for (; first.next < underAttack; ++first.next) {
      first.left[first.next].clear();
      if (first.next % 2 == 0) first.boxes.insert(first.next);
    }
    first.left[underAttack] = troopsOf(underAttack);
    for (Troop& troop : first.left[underAttack]) troop.num = troop.num * 6 / 10;
    world_.atLogin["legionDungeonInfos"] = [this] { return isMember() ? summaries() : Json(); };
    world_.atLogin["legDunCurCount"] = [this] { return isMember() ? Json(today().fights) : Json(); };
  }

  Json state() const {
    if (!isMember()) return {{"rs", NOT_OPEN}};
    Json answer{
        {"rs", 0}, {"curCount", today().fights}, {"maxPassId", today().next - 1}, {"dungeonInfos", summaries()}};
    for (int id = 1; id <= lastOpen(); ++id) answer["eventInfos"].push_back(stronghold(id));
    return answer;
  }

  int check(int id) const {
    if (!isMember() || id != today().next) return NOT_OPEN;
    return today().fights > 0 ? 0 : NO_FIGHTS;
  }

  Json fight(const Json& request) {
    int id = request.value("id", 0);
    if (int rs = check(id)) return {{"rs", rs}};
    FightOrder order{.type = BattleType::legion};
    order.left = playersArmy(world_, request.value("infos", Json::array()));
    order.right = monsters(rowOf(id).num("monstergroup"));
    order.right.troops = troopsOf(id);
    order.rewards = rewards(id, "fixchandrop");
    constexpr int attacks = 5;  // it takes about so many: they share its experience
    order.rewards.push_back(
        {GamePowerConfig::Resource, PlayerPowerDefine::POWER_exp, rowOf(id).num("allexp") / attacks});
    order.consolation = order.rewards;
    world_.push(50000,
                showFight(world_, order, request, [this, id](const FightResult& result) { fought(id, result); }));
    return {{"rs", 0}};
  }

  Json openBox(int id) {
    if (!today().boxes.contains(id)) return {{"rs", NO_BOX}};
    const auto& price = rowOf(id).cells<int>("openprice");
    if (price.size() == 3 && !player_.pay({{price[0], price[1], price[2]}})) return {{"rs", NO_CONTRIBUTION}};
    today().boxes.erase(id);
    player_.did(Player::TRIAL_BOX);
    for (const RewardItem& reward : rewards(id, "fixkilldrop")) player_.add(reward);
    return {{"rs", 0}, {"id", id}};
  }

 private:
  Today& today() const { return player_.today.of<Today>(); }
  std::vector<Troop> troopsOf(int id) const {
    auto attacked = today().left.find(id);
    return attacked != today().left.end() ? attacked->second : monsters(rowOf(id).num("monstergroup")).troops;
  }
  static Row rowOf(int id) { return ConfigDataManager::find(ConfigData::LegionEventConfig, id); }
  static std::vector<RewardItem> rewards(int id, const char* column) {
    std::vector<RewardItem> all;
    for (int reward : rowOf(id).cells<int>(column))
      std::ranges::copy(ConfigDataManager::find(ConfigData::FixRewardConfig, reward).cells<RewardItem>("reward"),
                        std::back_inserter(all));
    return all;
  }
  bool isMember() const { return player_.attr(PlayerPowerDefine::POWER_LegionId) > 0; }
  int lastOpen() const { return std::min(today().next, chapters * ofChapter); }

  Json stronghold(int id) const {
    const auto troops = troopsOf(id);
    Army all = monsters(rowOf(id).num("monstergroup"));
    int progress = troops.empty() ? 0 : std::max(1, men(troops) * full / std::max(1, men(all.troops)));
    int64_t force = ConfigDataManager::find(ConfigData::MonsterGroupConfig, rowOf(id).num("monstergroup")).num("force");
    Json info{{"id", id},
              {"chapter", rowOf(id).num("chapter")},
              {"curProgress", progress},
              {"force", force * progress / full},
              {"haveBox", today().boxes.contains(id) ? 1 : 0}};
    for (const Troop& troop : troops)
      info["monsterInfos"].push_back({{"id", troop.typeId}, {"post", troop.post}, {"num", troop.num}});
    return info;
  }
  Json summaries() const {
    Json all = Json::array();
    for (int chapter = 1; chapter <= (lastOpen() - 1) / ofChapter + 1; ++chapter) {
      int stands = 0, waiting = 0;
      for (int id = (chapter - 1) * ofChapter + 1; id <= chapter * ofChapter; ++id)
        stands += !troopsOf(id).empty(), waiting += today().boxes.contains(id);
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
    Today& today = this->today();
    --today.fights;
    player_.did(Player::LEGION_TRIAL);
    today.left[id] = result.won ? std::vector<Troop>{} : result.right;
    if (result.won) {
      constexpr int worth = 10;  // for the legion's buildings, as the stronghold's description says
      legions_->hall.build += worth * rowOf(id).num("chapter");
      today.boxes.insert(id), ++today.next;
    }
    world_.push(270004, {{"rs", 0},
                         {"curCount", today.fights},
                         {"maxPassId", today.next - 1},
                         {"eventInfos", Json::array({stronghold(id)})}});
  }

  World& world_;
  Player& player_;
  std::shared_ptr<Legions> legions_;
};

}  // namespace

void addLegionDungeonRules(World& world, std::shared_ptr<Legions> legions) {
  auto dungeon = std::make_shared<LegionDungeon>(world, std::move(legions));
  world.on(270000, [dungeon](const Json&) { return dungeon->state(); });
  world.on(270001, [dungeon](const Json& request) { return Json{{"rs", dungeon->check(request.value("id", 0))}}; });
  world.on(270002, [dungeon](const Json& request) { return dungeon->fight(request); });
  world.on(270003, [dungeon](const Json& request) { return dungeon->openBox(request.value("id", 0)); });
}
