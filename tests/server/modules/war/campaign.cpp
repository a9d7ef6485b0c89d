// The campaign: its chapters open one after the other, each stage by a victory on the one before it.
#include "framework/config_data_manager.h"
#include "framework/look_up.h"
#include "game/battle_type.h"
#include "game/proxy/war/dungeon_proxy.h"
#include "game/proxy/war/limit_exp_proxy.h"
#include "game/proxy/war/team_detail_proxy.h"
#include "platform/core/chance.h"
#include "server/fight.h"
#include "server/modules/war/expedition.h"

namespace {

using enum DungeonProxy::Command;

using Power = PlayerPowerDefine;
enum { NOT_OPEN = -1, NO_ENERGY = -2, NO_GOLD = -3, NO_BOX = -4 };
enum { GOES_ON, TIRED, NO_SOLDIERS, NO_TIMES = 4 };  // whether a sweep can have another run
constexpr int kXiongnu = 1;                          // the adventure 匈奴远征, which tasks mean by WIN_EXPEDITION
constexpr int kFirstChapter = 101, kLastChapter = 105, kStagesOfEach = 12;

// By adventure: free runs that were used, and how often the player has bought further ones.
struct Today {
  std::map<int, int> used, bought;
};

class Campaign {
 public:
  explicit Campaign(World& world) : world_(world), player_(world.player), expedition_(world) {
    // Two chapters are won, and half of the third, as far as his rank has let him in. A new player has all of them
    // before him.
    if (player_.name().empty()) return;
    constexpr int won = 2 * kStagesOfEach + kStagesOfEach / 2;
    for (Row chapter : ConfigDataManager::table(ConfigData::ChapterConfig)) {
      if (!isAllowed(chapter.num("ID"))) continue;
      for (Row stage : stages(chapter.num("ID"))) {
        const int place = (chapter.num("sort") - 1) * kStagesOfEach + stage.num("sort");
        if (place <= won) setStars(stage.num("ID"), place % 5 == 0 ? 2 : 3);
      }
    }
  }
  Json times() const {
    Json answer{{"rs", 0}, {"info", Json::array()}};
    for (int adventure : adventures()) answer["info"].push_back({{"id", adventure}, {"times", timesLeft(adventure)}});
    return answer;
  }

  static bool isChapter(int dungeon) { return dungeon >= kFirstChapter; }
  static Row rowOf(int dungeon) {
    return ConfigDataManager::find(isChapter(dungeon) ? ConfigData::ChapterConfig : ConfigData::AdventureConfig,
                                   dungeon);
  }
  static std::vector<Row> stages(int dungeon) {
    return ConfigDataManager::filter(isChapter(dungeon) ? ConfigData::EventConfig : ConfigData::AdventureEventConfig,
                                     {{"chapter", dungeon}});
  }
  static Row stage(int id) {
    Row row = ConfigDataManager::find(ConfigData::EventConfig, id);
    return row ? row : ConfigDataManager::find(ConfigData::AdventureEventConfig, id);
  }

  // All stages that were won, and the next one.
  std::vector<int> open(int dungeon) const {
    std::vector<int> all;
    for (Row row : stages(dungeon)) {
      all.push_back(row.num("ID"));
      if (!stars_.contains(all.back())) break;
    }
    return all;
  }
  int starsOf(int dungeon) const {
    int sum = 0;
    for (int id : open(dungeon)) sum += lookUpOrEmpty(stars_, id);
    return sum;
  }
  std::vector<int> boxes(int dungeon) const {  // boxes that can be taken
    Row row = rowOf(dungeon);
    std::vector<int> all;
    int box = 0;
    for (const char* needed : {"starOne", "starTwo", "starThree"}) {
      ++box;
      const bool isEarned = row.num(needed) > 0 && starsOf(dungeon) >= row.num(needed);
      if (isEarned && !taken_.contains({dungeon, box})) all.push_back(box);
    }
    return all;
  }

  Json detail(int dungeon) const {
    if (!isChapter(dungeon) && !ConfigDataManager::find(ConfigData::AdventureConfig, dungeon))
      return {{"rs", NOT_OPEN}};

    Json answer{{"rs", 0},
                {"dungeoId", dungeon},
                {"star", starsOf(dungeon)},
                {"totalStar", 3 * kStagesOfEach},
                {"boxes", boxes(dungeon)}};

    if (!isChapter(dungeon)) {
      answer["times"] = timesLeft(dungeon);
      answer["timesTotal"] = mostTimes(dungeon);
    }
    for (int id : open(dungeon)) answer["eventInfo"].push_back({{"id", id}, {"star", lookUpOrEmpty(stars_, id)}});
    return answer;
  }
  Json summary(int dungeon) const {
    Json info{{"id", dungeon},
              {"star", starsOf(dungeon)},
              {"totalStar", 3 * kStagesOfEach},
              {"haveBox", boxes(dungeon).empty() ? 0 : 1}};
    if (isChapter(dungeon)) {
      info["len"] = open(dungeon).size();
    } else {
      info["count"] = timesLeft(dungeon);
      info["totalCount"] = mostTimes(dungeon);
    }
    return info;
  }
  bool isOpen(int dungeon) const { return !isChapter(dungeon) || dungeon == kFirstChapter || isWon(dungeon - 1); }
  // A chapter asks for a rank, an adventure for a level.
  bool isAllowed(int dungeon) const {
    return isChapter(dungeon) ? player_.attr(Power::POWER_militaryRank) >= rowOf(dungeon).num("rankneed")
                              : player_.attr(Power::POWER_level) >= rowOf(dungeon).num("level");
  }
  bool isWon(int dungeon) const {
    return std::ranges::all_of(stages(dungeon), [this](Row stage) { return stars_.contains(stage.num("ID")); });
  }
  Json list() const {
    Json all{{"dungeoInfos", Json::array()}, {"dungeoExplore", Json::array()}};
    for (int chapter = kFirstChapter; chapter <= kLastChapter && isOpen(chapter); ++chapter)
      all["dungeoInfos"].push_back(summary(chapter));
    for (int adventure : adventures()) all["dungeoExplore"].push_back(summary(adventure));
    return all;
  }

  int check(int id) const {
    Row row = stage(id);
    int dungeon = row.num("chapter");
    if (!isOpen(dungeon) || !isAllowed(dungeon)) return NOT_OPEN;
    if (isExpedition(row)) return expedition_.check(id);

    auto stages = open(dungeon);
    if (std::ranges::find(stages, id) == stages.end()) return NOT_OPEN;
    const int64_t runsLeft = isChapter(dungeon) ? player_.attr(Power::POWER_energy) : timesLeft(dungeon);
    return runsLeft > 0 ? 0 : NO_ENERGY;
  }

  Json fight(const Json& request) {
    constexpr int refused = -1;
    int id = request["id"];
    if (check(id) != 0) return {{"rc", refused}};
    if (isExpedition(stage(id))) return expedition_.fight(request);
    return showFight(world_, orderAt(stage(id), request), request,
                     [this, id](const FightResult& result) { onFought(stage(id), result); });
  }

  Json takeBox(int dungeon, int box) {
    auto all = boxes(dungeon);
    if (std::ranges::find(all, box) == all.end()) return {{"rs", NO_BOX}};
    Row row = rowOf(dungeon);
    player_.add(fixedRewards(row.cells<int>("rewardId" + std::to_string(box))));
    taken_.insert({dungeon, box});
    tell(dungeon);
    return {{"rs", 0}, {"boxes", boxes(dungeon)}};
  }

  // What the next runs of an adventure cost, or the next energy for a chapter.
  Json priceOfTimes(int dungeon) const {
    const int bought = today().bought[dungeon];
    Row row = ConfigDataManager::find(ConfigData::AdventureConfig, dungeon);
    const int price = row ? row.num("buyUsed") + row.num("buyAdd") * bought : 10 + 10 * bought;
    return {{"rs", 0}, {"type", int(ChallengeTimes::ASK)}, {"dungeoId", dungeon}, {"money", price}};
  }
  Json buyTimes(int dungeon) {
    constexpr int energy = 5;
    Json answer = priceOfTimes(dungeon);
    answer["type"] = int(ChallengeTimes::BUY);
    if (!player_.payGold(answer["money"].get<int>())) return {{"rs", NO_GOLD}};

    ++today().bought[dungeon];
    if (isChapter(dungeon)) {
      player_.add(Power::POWER_energy, energy);
    } else {
      paidRuns_[dungeon] += ConfigDataManager::find(ConfigData::AdventureConfig, dungeon).num("buyTimes");
    }

    answer["advanceTimes"] = isChapter(dungeon) ? player_.attr(Power::POWER_energy) : timesLeft(dungeon);
    tell(dungeon);
    return answer;
  }

  // A sweep: one run of a stage without anybody looking.
  Json sweep(const Json& request) {
    int id = request["id"];
    Row row = stage(id);
    if (int rs = check(id)) return {{"rs", rs}};

    const FightOrder order = orderAt(row, request);
    FightResult result = ::fight(order);
    countKills(world_, result);
    player_.won(result.gains);

    Json answer{{"rs", 0}, {"rewards", result.gains}};
    for (const SoldierLoss& loss : result.lost)
      answer["costInfos"].push_back({{"typeid", loss.typeId}, {"num", loss.num}});
    player_.lose(result.lost);
    for (const Troop& t : order.left.troops) {
      answer["soldierInfo"].push_back(
          {{"typeid", t.typeId}, {"num", player_.held(GamePowerConfig::Soldier, t.typeId)}});
    }

    onFought(row, result);
    int next = GOES_ON;
    if (check(id) != 0) next = isChapter(row.num("chapter")) ? TIRED : NO_TIMES;
    answer["continue"] = result.won ? next : NO_SOLDIERS;
    return answer;
  }

 private:
  // Watched or swept, a stage is the same fight, and costs as many soldiers.
  FightOrder orderAt(Row stage, const Json& request) const {
    const int dungeon = stage.num("chapter");
    const DungeonTarget place{isChapter(dungeon) ? DungeonTarget::CHAPTER : DungeonTarget::ADVENTURE, dungeon};
    return {.type = place.isChapter() ? BattleType::level : BattleType::explore,
            .subtype = DungeonProxy::getSubBattleType(place),
            .left = playersArmy(world_, request["infos"], stage.num("heroBattle") != 0 ? Heroes::LEAD : Heroes::STAY),
            .right = monsters(stage.num("monstergroup")),
            .rewards = rewards(stage)};
  }

  Today& today() const { return player_.today.of<Today>(); }
  static std::vector<int> adventures() {
    std::vector<int> all;
    for (Row row : ConfigDataManager::table(ConfigData::AdventureConfig)) all.push_back(row.num("ID"));
    return all;
  }
  int freeLeft(int adventure) const { return mostTimes(adventure) - today().used[adventure]; }
  int timesLeft(int adventure) const { return freeLeft(adventure) + lookUpOrEmpty(paidRuns_, adventure); }
  static bool isExpedition(Row stage) { return stage.num("chapter") == LimitExpProxy::ADVENTURE; }
  static int mostTimes(int adventure) {
    return ConfigDataManager::find(ConfigData::AdventureConfig, adventure).num("time");
  }
  std::vector<RewardItem> rewards(Row row) const {
    std::vector<RewardItem> all = {{GamePowerConfig::Resource, Power::POWER_exp, row.num("exp")}};
    bool isInChapter = isChapter(row.num("chapter"));
    const bool isFirst = !stars_.contains(row.num("ID"));
    if (isFirst) {
      append(all, fixedRewards(row.cells<int>(isInChapter ? "firstfixdrop" : "fixdrop")));
      if (isInChapter && row.has("firstDropID")) all.push_back(row.cell<RewardItem>("firstDropID"));
    }

    // The first thing that a stage shows comes each time. Its special one (regularDropID) comes now and then: more often
    // in adventures, which have few runs a day, and there for sure with the first victory.
    const auto& drops = row.cells<RewardItem>("rewardshow");
    if (!drops.empty()) all.push_back(drops[0]);
    constexpr float seldom = 0.2f, often = 0.5f;
    if (row.has("regularDropID") && row.cell<RewardItem>("regularDropID") != all.back() &&
        ((isFirst && !isInChapter) || Chance::happens(isInChapter ? seldom : often)))
      all.push_back(row.cell<RewardItem>("regularDropID"));
    return summedUp(all);
  }

  void setStars(int stage, int stars) {
    stars_[stage] = stars;
    player_.deeds[{Player::STAGE, stage}] = stars;
  }
  void onFought(Row row, const FightResult& result) {
    int dungeon = row.num("chapter");
    int id = row.num("ID");

    if (isChapter(dungeon)) {
      player_.add(Power::POWER_energy, -1);
    } else if (freeLeft(dungeon) > 0) {
      ++today().used[dungeon];
    } else {
      --paidRuns_[dungeon];
    }

    bool isFirst = result.won && !stars_.contains(id);
    bool wasOpen = isOpen(dungeon + 1);
    if (result.won) setStars(id, std::max(stars_[id], result.stars));
    if (result.won && isChapter(dungeon)) player_.did(Player::WIN_STAGE);
    if (result.won && dungeon == kXiongnu) player_.did(Player::WIN_EXPEDITION);

    tell(dungeon);
    if (isChapter(dungeon) && dungeon < kLastChapter && !wasOpen && isOpen(dungeon + 1)) tell(dungeon + 1);
    const bool isLast = row.num("sort") == kStagesOfEach;
    if (isFirst && isChapter(dungeon) && dungeon < kLastChapter && isLast) world_.push(CHAPTER_FIRST_WON, {{"rs", 0}});
  }
  void tell(int dungeon) {
    world_.push(LIST_CHANGED, {{"rs", 0},
                               {"type", isChapter(dungeon) ? DungeonTarget::CHAPTER : DungeonTarget::ADVENTURE},
                               {isChapter(dungeon) ? "dungeoInfos" : "dungeoExplore", summary(dungeon)}});
    world_.push(GET_DUNGEON, detail(dungeon));
  }

  World& world_;
  Player& player_;
  Expedition expedition_;
  std::map<int, int> stars_;             // stars by stage
  std::map<int, int> paidRuns_;          // by adventure: those that he has not used yet
  std::set<std::pair<int, int>> taken_;  // boxes: the dungeon, and which of its boxes
};

}  // namespace

void addCampaignRules(World& world) {
  auto campaign = std::make_shared<Campaign>(world);
  for (int type : {BattleType::level, BattleType::explore})
    world.shared.of<FightRules>()[type] = [campaign](const Json& request) { return campaign->fight(request); };

  world.on(GET_DUNGEON, [campaign](const Json& request) { return campaign->detail(request["id"]); });
  world.on(TeamDetailProxy::CHECK_FIGHT,
           [campaign](const Json& request) { return Json{{"rs", campaign->check(request["evendId"])}}; });
  world.on(TAKE_BOX,
           [campaign](const Json& request) { return campaign->takeBox(request["dungeoId"], request["boxNum"]); });
  world.on(BUY_TIMES, [campaign](const Json& request) {
    const bool isBuying = request["type"] == ChallengeTimes::BUY;
    return isBuying ? campaign->buyTimes(request["dungeoId"]) : campaign->priceOfTimes(request["dungeoId"]);
  });
  world.on(TeamDetailProxy::SWEEP, [campaign](const Json& request) { return campaign->sweep(request); });
  world.on(GET_NEW_TIMES, [campaign](const Json&) { return campaign->times(); });
  world.atLogin["dungeonInfos"] = [campaign] { return campaign->list(); };
}
