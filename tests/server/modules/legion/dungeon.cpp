// The legion's own campaign: its strongholds stay worn down until the next day, and leave every member a box. Boxes that
// cost nothing come by mail at the day's end; the others wait until their stronghold has fallen again.
#include "framework/config_data_manager.h"
#include "framework/look_up.h"
#include "game/battle_type.h"
#include "game/proxy/war/battle_proxy.h"
#include "game/proxy/war/dungeon_x_proxy.h"
#include "game/proxy/war/team_detail_proxy.h"
#include "server/fight.h"
#include "server/modules/legion/legions.h"
#include "server/ranking.h"

namespace {

using enum DungeonXProxy::Command;

enum Refusal { NOT_OPEN = -1, NO_FIGHTS = -2, NO_BOX = -3, NO_CONTRIBUTION = -4 };
constexpr int kChapters = 5, kStagesOfChapter = 5, kFightsADay = 5, kFullProgress = 10000;

struct Trial {
  std::map<int, std::vector<Troop>> left = {};  // who still stands, by stronghold that was attacked; nobody: it fell
  std::set<int> boxes = {};                     // boxes of today that wait for the player
  int next = 1;                                 // the first stronghold that hasn't fallen
};
struct Today {
  std::map<std::string, Trial> trials;  // by legion: the player's own, and those that he was in today
  int fights = kFightsADay;
};

class LegionDungeon {
 public:
  LegionDungeon(World& world, std::shared_ptr<Legions> legions)
      : world_(world), player_(world.player), legions_(std::move(legions)) {
    // When this world begins the player is taken to have been in the legion for all that it has done, and to have
    // opened half of the boxes.
    if (isMember())
      for (int id = 2; id < trial().next; id += 2) trial().boxes.insert(id);
    legions_->storm = [this] { return storm(); };
    legions_->mailedWhenDissolved.push_back([this] { return takeFree(trial().boxes); });
    world_.onDayOver.push_back([this] {
      for (auto& [legion, trial] : today().trials) {
        mailUntaken(world_, "同盟试炼", takeFree(trial.boxes));
        for (int id : trial.boxes) ++kept_[legion][id];
      }
    });
    world_.onNewDay.push_back([this] {
      // A new day begins without attacks. Without a record, trial() would take the player for one who joins later.
      if (isMember()) today().trials[legions_->own()->id] = {};
    });
    world_.atLogin["legionDungeonInfos"] = [this] { return isMember() ? summaries() : Json(); };
    world_.atLogin["legDunCurCount"] = [this] { return isMember() ? Json(today().fights) : Json(); };
  }

  Json state() const {
    if (!isMember()) return {{"rs", NOT_OPEN}};
    Json answer{
        {"rs", 0}, {"curCount", today().fights}, {"maxPassId", trial().next - 1}, {"dungeonInfos", summaries()}};
    for (int id = 1; id <= lastOpen(); ++id) answer["eventInfos"].push_back(stronghold(id));
    return answer;
  }

  int check(int id) const {
    if (!isMember() || id != trial().next) return NOT_OPEN;
    return today().fights > 0 ? 0 : NO_FIGHTS;
  }

  Json fight(const Json& request) {
    int id = request["id"];
    if (int rs = check(id)) return {{"rs", rs}};

    FightOrder order{.type = BattleType::legion};
    order.left = playersArmy(world_, request["infos"]);
    order.right = monsters(rowOf(id).num("monstergroup"));
    order.right.troops = troopsOf(id);
    order.rewards = rewards(id, "fixchandrop");
    constexpr int attacks = 5;  // a stronghold takes about this many attacks: they share its experience
    order.rewards.push_back(
        {GamePowerConfig::Resource, PlayerPowerDefine::POWER_exp, rowOf(id).num("allexp") / attacks});
    order.consolation = order.rewards;

    world_.push(BattleProxy::FIGHT,
                showFight(world_, order, request, [this, id](const FightResult& result) { fought(id, result); }));
    return {{"rs", 0}};
  }

  Json openBox(int id) {
    if (!isMember() || !isFull(id)) return {{"rs", NO_BOX}};
    const auto& price = rowOf(id).cells<int>("openprice");
    if (price.size() == 3 && !player_.pay({{price[0], price[1], price[2]}})) return {{"rs", NO_CONTRIBUTION}};

    int& kept = kept_[legions_->own()->id][id];
    if (kept > 0) {
      --kept;
    } else {
      trial().boxes.erase(id);
    }

    player_.did(Player::TRIAL_BOX);
    player_.add(rewards(id, "fixkilldrop"));
    if (isFull(id)) world_.push(GET_CAMPAIGN, state());  // a box of another day may still wait
    return {{"rs", 0}, {"id", id}};
  }

 private:
  Today& today() const { return player_.today.of<Today>(); }
  // The stronghold has fallen, and there is a box in it.
  bool isFull(int id) const {
    return id < trial().next &&
           (trial().boxes.contains(id) || lookUpOrEmpty(lookUpOrEmpty(kept_, legions_->own()->id), id) > 0);
  }

  static std::vector<RewardItem> takeFree(std::set<int>& boxes) {
    std::vector<RewardItem> all;
    std::erase_if(boxes, [&all](int id) {
      const bool isFree = rowOf(id).cells<int>("openprice").empty();
      if (isFree) append(all, rewards(id, "fixkilldrop"));
      return isFree;
    });
    return all;
  }

  // A player who comes into a legion finds what its members have done today without him.
  Trial& trial() const {
    const Legions::Legion& legion = *legions_->own();
    auto [known, isNew] = today().trials.try_emplace(legion.id);
    auto& [left, boxes, next] = known->second;
    if (isNew && reachOf(legion) > 1) {
      for (; next < reachOf(legion); ++next) left[next].clear();
      left[next] = monsters(rowOf(next).num("monstergroup")).troops;
      for (Troop& troop : left[next]) troop.num = troop.num * 6 / 10;  // somebody has attacked it already
    }
    return known->second;
  }

  // The stronghold that the members reach by themselves: the higher the legion's level, the further.
  static int reachOf(const Legions::Legion& legion) {
    constexpr int most = 7, levels = 12;
    return 1 + std::min(legion.level, levels) * most / levels;
  }

  // Another member takes the next stronghold. Returns which; 0: the members have come as far as they can by themselves,
  // and the player has to take it.
  int storm() {
    int id = trial().next;
    if (id >= reachOf(*legions_->own())) return 0;
    fall(id);
    tell(id);
    return id;
  }

  void fall(int id) {
    constexpr int worth = 10;  // points for the legion's buildings, as the stronghold's description says
    legions_->hall.build += worth * rowOf(id).num("chapter");
    trial().left[id].clear();
    trial().boxes.insert(id);
    ++trial().next;
  }

  void tell(int id) {
    world_.push(STRONGHOLDS_CHANGED, {{"rs", 0},
                                      {"curCount", today().fights},
                                      {"maxPassId", trial().next - 1},
                                      {"eventInfos", Json::array({stronghold(id)})}});
  }
  std::vector<Troop> troopsOf(int id) const {
    auto attacked = trial().left.find(id);
    return attacked != trial().left.end() ? attacked->second : monsters(rowOf(id).num("monstergroup")).troops;
  }
  static Row rowOf(int id) { return ConfigDataManager::find(ConfigData::LegionEventConfig, id); }
  static std::vector<RewardItem> rewards(int id, const char* column) {
    return fixedRewards(rowOf(id).cells<int>(column));
  }
  bool isMember() const { return legions_->isIn(); }
  int lastOpen() const { return std::min(trial().next, kChapters * kStagesOfChapter); }

  Json stronghold(int id) const {
    const auto troops = troopsOf(id);
    Army all = monsters(rowOf(id).num("monstergroup"));
    int progress = troops.empty() ? 0 : std::max(1, menIn(troops) * kFullProgress / std::max(1, menIn(all.troops)));
    int64_t force = ConfigDataManager::find(ConfigData::MonsterGroupConfig, rowOf(id).num("monstergroup")).num("force");

    Json info{{"id", id},
              {"chapter", rowOf(id).num("chapter")},
              {"curProgress", progress},
              {"force", force * progress / kFullProgress},
              {"haveBox", int(isFull(id))}};
    for (const Troop& troop : troops)
      info["monsterInfos"].push_back({{"id", troop.typeId}, {"post", troop.post}, {"num", troop.num}});
    return info;
  }

  Json summaries() const {
    Json all = Json::array();
    for (int chapter = 1; chapter <= (lastOpen() - 1) / kStagesOfChapter + 1; ++chapter) {
      int stands = 0, waiting = 0;
      for (int id = (chapter - 1) * kStagesOfChapter + 1; id <= chapter * kStagesOfChapter; ++id) {
        stands += !troopsOf(id).empty();
        waiting += isFull(id);
      }
      all.push_back({{"id", chapter},
                     {"openFlag", 1},
                     {"curCapterCount", stands},
                     {"maxCapterCount", kStagesOfChapter},
                     {"curBoxCount", waiting},
                     {"maxBoxCount", kStagesOfChapter - stands}});
    }
    return all;
  }

  // The player may have left the legion while he was watching the fight, and others may have been quicker.
  void fought(int id, const FightResult& result) {
    --today().fights;
    player_.did(Player::LEGION_TRIAL);
    if (!isMember()) return;
    if (id == trial().next) {
      if (result.won) {
        fall(id);
      } else {
        trial().left[id] = result.right;
      }
    }
    tell(id);
  }

  World& world_;
  Player& player_;
  std::shared_ptr<Legions> legions_;
  std::map<std::string, std::map<int, int>> kept_;  // boxes of other days, by legion and stronghold
};

}  // namespace

void addLegionDungeonRules(World& world, std::shared_ptr<Legions> legions) {
  auto dungeon = std::make_shared<LegionDungeon>(world, std::move(legions));
  world.on(GET_CAMPAIGN, [dungeon](const Json&) { return dungeon->state(); });
  world.on(TeamDetailProxy::CHECK_LEGION_FIGHT,
           [dungeon](const Json& request) { return Json{{"rs", dungeon->check(request["id"])}}; });
  world.on(BattleProxy::FIGHT_STRONGHOLD, [dungeon](const Json& request) { return dungeon->fight(request); });
  world.on(OPEN_BOX, [dungeon](const Json& request) { return dungeon->openBox(request["id"]); });
}
