// What the members of the player's legion give it and get from it: hall, sciences, shop, welfare and spoils.
#include "framework/config_data_manager.h"
#include "game/proxy/legion/legion_donation_proxy.h"
#include "game/proxy/legion/legion_proxy.h"
#include "game/proxy/legion/legion_shop_proxy.h"
#include "game/proxy/legion/legion_task_proxy.h"
#include "game/proxy/legion/legion_welfare_proxy.h"
#include "server/bonuses.h"
#include "server/modules/legion/legions.h"

namespace {

using enum LegionDonationProxy::Command;
using enum LegionWelfareProxy::Command;

using Power = PlayerPowerDefine;
constexpr int kSalary = LegionShopProxy::salaryAttribute;
enum Refusal { SHORT = -2, NO_MORE = -3, NOT_ALLOWED = -4, TOO_LOW = -5, TAKEN = -6 };
enum Whom { HALL, SCIENCE };  // donations are given to

// What the player has given to the legion and got from it today.
struct Today {
  std::map<int, int> given[2];  // donations of each kind, by Whom
  std::map<int, int> bought;    // goods
  bool hasWelfare = false;
};

// curCount is the number that the next donation of the kind will have.
Json counts(const std::map<int, int>& given) {
  Json list = Json::array();
  for (int kind : LegionDonationProxy::kinds)
    list.push_back({{"resType", kind}, {"curCount", 1 + lookUpOrEmpty(given, kind)}});
  return list;
}

class Hall {
 public:
  explicit Hall(std::shared_ptr<Legions> legions) : legions_(*legions), kept_(std::move(legions)) {}

  Json hall(int rs = 0) const {
    const auto& own = *legions_.own();
    return {{"rs", rs},
            {"armyInfo",
             {{"armyName", own.name},
              {"armyLv", own.level},
              {"oomph", legions_.activityLevel()},
              {"allBuild", legions_.hall.build},
              {"buildNeed", needOfHall()}}},
            {"resInfo", counts(today().given[HALL])}};
  }

  Json raiseHall() { return hall(legions_.isOfficer() && growHall() ? 0 : NOT_ALLOWED); }
  Json giveToHall(int kind) {
    Row given = give(HALL, kind);
    if (!given) return {{"rs", SHORT}};
    legions_.hall.build += given.num("score");
    countDonation(Player::DONATE);
    return hall();
  }

  Json science(int rs = 0) const {
    Json techs = Json::array();
    for (const auto& [id, tech] : legions_.hall.techs)
      techs.push_back({{"subTechId", id}, {"subTechLv", tech.first}, {"subTechExp", tech.second}});
    return {{"rs", rs},
            {"techInfo",
             {{"techLv", legions_.hall.science},
              {"allBuild", legions_.hall.build},
              {"buildNeed", needOf(legions_.hall.science)},
              {"myContribute", player().attr(Power::POWER_contribute)},
              {"subTech", techs}}},
            {"resInfo", counts(today().given[SCIENCE])}};
  }

  Json raiseScience() { return science(legions_.isOfficer() && grow(legions_.hall.science) ? 0 : NOT_ALLOWED); }
  Json giveToScience(int id, int kind) {
    Row row = ConfigDataManager::find(ConfigData::LegionScienceConfig, id);
    if (!canStudy(row)) return {{"rs", TOO_LOW}};

    // In an active legion, each member's first donation of the day to a science is worth several.
    bool isFirst = std::ranges::all_of(today().given[SCIENCE], [](const auto& given) { return given.second == 0; });
    Row given = give(SCIENCE, kind);
    if (!given) return {{"rs", SHORT}};

    int times = ConfigDataManager::find(ConfigData::LegionActiveConfig, {{"level", legions_.activityLevel()}})
                    .num("scoretimes");
    study(id, isFirst ? given.num("LegSciexp") * times / 100 : given.num("LegSciexp"));
    countDonation(Player::DONATE_TO_SCIENCE);

    Json answer = science();
    answer["techId"] = id;
    return answer;
  }

  // Another member gives to the buildings and to a science. A leader who isn't the player raises what that pays for: the
  // hall when the others have come up to it.
  void receiveDonation() {
    constexpr int gift = 3;
    LegionCamp::Hall& hall = legions_.hall;
    hall.build += gift;

    Row next;
    for (Row row : ConfigDataManager::table(ConfigData::LegionScienceConfig))
      if (canStudy(row) && (!next || hall.techs[row.num("ID")] < hall.techs[next.num("ID")])) next = row;
    if (next) study(next.num("ID"), gift);

    if (legions_.job() == Legions::LEADER) return;
    auto raiseNext = [&] {
      for (int* level : {&hall.science, &hall.welfare})
        if (*level < legions_.own()->level) return grow(*level);
      return growHall();
    };
    bool hasGrown = true;
    while (hasGrown) hasGrown = raiseNext();
  }

  // Large gifts are told to everybody.
  Json praise(const Json& request) {
    constexpr int toHall = 1;
    int64_t gold = request["gold"];
    int64_t resources = request["res"];
    std::string what = gold > 0 ? std::to_string(gold) + "元宝" : "";
    if (resources > 0) what += (gold > 0 ? "和" : "") + std::to_string(resources) + "资源";
    const char* whom = request["panel"] == toHall ? "向同盟大厅捐献了" : "向同盟科技捐献了";
    legions_.reportWords(player().name() + whom + what + "，盟友齐声称谢");
    return {{"rs", 0}};
  }

  Json shop(int rs = 0) const {
    Json goods = Json::array();
    for (Row row : ConfigDataManager::table(ConfigData::LegionFixShopConfig)) {
      int id = row.num("ID");
      if (row.num("legionlv") <= legions_.own()->level)
        goods.push_back({{"canGetId", id}, {"num", today().bought[id]}});
    }
    return {{"rs", rs},
            {"legionlv", legions_.own()->level},
            {"type", 0},
            {"canGet", goods},
            {"myContribute", player().attr(Power::POWER_contribute)},
            {"mySalary", player().attr(kSalary)}};
  }

  Json buy(int id) {
    Row row = ConfigDataManager::find(ConfigData::LegionFixShopConfig, id);
    if (!row || row.num("legionlv") > legions_.own()->level) return shop(TOO_LOW);
    if (today().bought[id] >= row.num("exchangemax")) return shop(NO_MORE);

    int currency = row.num("consumeType") == LegionShopProxy::SALARY ? kSalary : int(Power::POWER_contribute);
    if (!player().pay({{GamePowerConfig::Resource, currency, row.num("contributeneed")}})) return shop(SHORT);

    ++today().bought[id];
    player().add({{row.num("type"), row.num("typeID"), row.num("num")}});
    player().did(Player::LEGION_SHOP);
    return shop();
  }

  Json panelInfo() const {
    const auto& hall = legions_.hall;
    const auto& taken = legions_.today().taken;
    const auto& missions = legions_.allToday().missions;
    return {{"welfarelv", hall.welfare},      {"buildNeed", needOf(hall.welfare)},
            {"allBuild", hall.build},         {"myContribute", player().attr(Power::POWER_contribute)},
            {"canGetId", tier().num("ID")},   {"activityLv", legions_.activityLevel()},
            {"activityValue", hall.activity}, {"cangettael", hall.waiting[0]},
            {"cangetiron", hall.waiting[1]},  {"cangetstone", hall.waiting[2]},
            {"cangetwood", hall.waiting[3]},  {"cangetfood", hall.waiting[4]},
            {"hasgettael", taken[0]},         {"hasgetiron", taken[1]},
            {"hasgetstone", taken[2]},        {"hasgetwood", taken[3]},
            {"hasgetfood", taken[4]},         {"type1", missions[0]},
            {"type2", missions[1]},           {"type3", missions[2]},
            {"type4", missions[3]},           {"type5", missions[4]}};
  }

  int dailyState() const { return today().hasWelfare ? 1 : 0; }  // as iscangetWelf: 0 means that he can get it
  Json welfare() const {
    Json ranks = Json::array();
    std::vector<const Json*> order;
    legions_.updateMembers();
    for (const Json& member : legions_.members) order.push_back(&member);
    auto activityOf = [this](const Json* member) { return legions_.thisWeek().active[member->at("id")]; };
    std::ranges::stable_sort(order, std::greater(), activityOf);

    for (const Json* member : order) {
      ranks.push_back({{"activityrank", ranks.size() + 1},
                       {"name", member->at("name")},
                       {"job", member->at("job")},
                       {"activityvalue", activityOf(member)}});
    }
    return {{"rs", 0}, {"panelInfo", panelInfo()}, {"iscangetWelf", dailyState()}, {"menberInfo", ranks}};
  }

  Json changeWelfare(int type) {
    constexpr int raises = 2;
    int rs = 0;
    if (type == raises) {
      if (!legions_.isOfficer() || !grow(legions_.hall.welfare)) rs = NOT_ALLOWED;
    } else if (today().hasWelfare) {
      rs = TAKEN;
    } else if (player().attr(Power::POWER_contribute) < tier().num("contrineed")) {
      rs = SHORT;
    } else {
      today().hasWelfare = true;
      player().add(fixedRewards(tier().cells<int>("reward")));
    }
    return {{"rs", rs}, {"type", type}, {"panelInfo", panelInfo()}, {"iscangetWelf", dailyState()}};
  }

  // A part of what the player brings home goes to the legion's welfare: the more active the legion is, the more.
  void takeShare() {
    constexpr int eachLevel = 3;  // percent
    for (size_t i = 0; i < std::size(kinds); ++i) {
      int64_t all = player().deeds[{Player::HAUL, kinds[i]}];
      int64_t more = all - std::exchange(shared_[i], all);
      if (legions_.isIn()) legions_.hall.waiting[i] += more * eachLevel * legions_.activityLevel() / 100;
    }
  }

  std::vector<RewardItem> takeWaiting() {
    std::vector<RewardItem> all;
    for (size_t i = 0; i < std::size(kinds); ++i) {
      const int64_t amount = std::exchange(legions_.hall.waiting[i], 0);
      if (amount <= 0) continue;
      all.push_back({GamePowerConfig::Resource, kinds[i], amount});
      legions_.today().taken[i] += amount;
    }
    return all;
  }

  Json takeResources() {
    player().add(takeWaiting());
    return {{"rs", 0}};
  }

  // All spoils, for the player whose legion is dissolved: nobody is left to share them out.
  std::vector<RewardItem> takeSpoils() {
    std::vector<RewardItem> all;
    for (const auto& [item, num] : std::exchange(legions_.hall.spoils, {}))
      if (num > 0) all.push_back({GamePowerConfig::Item, item, num});
    return all;
  }
  Json spoils() const {
    Json list = Json::array();
    for (const auto& [item, number] : legions_.hall.spoils)
      list.push_back({{"type", item}, {"power", GamePowerConfig::Item}, {"number", number}});
    return {{"rs", 0}, {"list", list}, {"memberInfos", legions_.membersNow()}};
  }

  Json allot(const Json& request) {
    int item = request["walfareInfo"]["type"];
    int each = request["walfareInfo"]["number"];
    const Json& whom = request["playerList"];
    auto stock = std::ranges::find(legions_.hall.spoils, item, &std::pair<int, int>::first);
    if (!legions_.isOfficer()) return {{"rs", NOT_ALLOWED}};
    if (stock == legions_.hall.spoils.end() || each < 1 || int64_t(whom.size()) * each > stock->second)
      return {{"rs", SHORT}};

    Row row = ConfigDataManager::find(ConfigData::ItemConfig, item);
    for (const Json& id : whom) {
      if (Json* member = legions_.member(id)) {
        (*member)["welfareTimes"] = member->at("welfareTimes").get<int>() + each;
        stock->second -= each;
        if (id == legions_.playerId()) player().add({GamePowerConfig::Item, item, each});
        legions_.reportDeed(LegionNewsInfo::ALLOTTED,
                            {{"info1", {{"name", member->at("name")}}},
                             {"info2", {{"name", player().name()}}},
                             {"itemNameAndNum", std::string(row.text("name")) + "*" + std::to_string(each)}});
      }
    }
    return {{"rs", 0}, {"type", item}, {"num", stock->second}};
  }

 private:
  static constexpr int kinds[] = {Power::POWER_tael, Power::POWER_iron, Power::POWER_stones, Power::POWER_wood,
                                  Power::POWER_food};
  Player& player() const { return legions_.player; }
  Today& today() const { return player().today.of<Today>(); }
  int needOfHall() const {
    return ConfigDataManager::find(ConfigData::LegionConfig, legions_.own()->level).num("reqScore");
  }
  static int needOf(int level) {
    return ConfigDataManager::find(ConfigData::LegionScienceLvConfig, level).num("reqScore");
  }
  // Pays for raising a building, with points of all members. False: there aren't enough, or it is at its top.
  bool payPoints(int need) {
    if (need <= 0 || legions_.hall.build < need) return false;
    legions_.hall.build -= need;
    return true;
  }
  bool growHall() {
    if (!payPoints(needOfHall())) return false;
    player().info["legionLevel"] = ++legions_.own()->level;
    player().add(Power::POWER_legionLevel, 1);
    return true;
  }
  bool grow(int& level) {
    if (!payPoints(needOf(level))) return false;
    ++level;
    return true;
  }
  bool canStudy(const Row& science) {
    return science && science.num("seciencelv") <= legions_.hall.science &&
           legions_.hall.techs[science.num("ID")].first < legions_.hall.science;
  }

  void study(int id, int64_t more) {
    auto& [level, exp] = legions_.hall.techs[id];
    exp += more;
    while (level < legions_.hall.science) {
      const int need = LegionDonationProxy::expOf(id, level);
      if (need <= 0 || exp < need) return;
      exp -= need;
      ++level;
    }
  }

  // Counts it at once, while the request is answered: the answer tells the legion's new activity, and a salary that the
  // player earns by it flies into his bag.
  void countDonation(Player::Deed deed) {
    player().did(deed);
    legions_.count();
  }

  Row give(Whom to, int kind) {
    bool isGold = kind == Donation::GOLD;
    int number = today().given[to][kind] + 1;
    Row row = isGold ? ConfigDataManager::find(ConfigData::GoldContibuteConfig, {{"num", number}})
                     : ConfigDataManager::find(ConfigData::ResContributeConfig, {{"restype", kind}, {"num", number}});
    if (!row) return {};

    const int attribute = isGold ? int(Power::POWER_gold) : kind;
    if (!player().pay({{GamePowerConfig::Resource, attribute, row.num(isGold ? "goldneed" : "reqneed")}})) return {};

    today().given[to][kind] = number;
    player().add(Power::POWER_contribute, row.num("contribute"));
    legions_.countGift(legions_.playerId(), row.num("contribute"));
    return row;
  }

  Row tier() const {
    for (Row row : ConfigDataManager::table(ConfigData::WelfareRewardConfig)) {
      if (row.num("welfarelvmin") <= legions_.hall.welfare && legions_.hall.welfare <= row.num("welfarelvmax"))
        return row;
    }
    return {};
  }

  Legions& legions_;
  std::shared_ptr<Legions> kept_;          // keeps legions_ alive
  int64_t shared_[std::size(kinds)] = {};  // what the player had brought home when the legion last got its part
};

// What the legion's sciences raise, by their number in LegionScienceConfig.
constexpr Gain kGains[] = {{1, Power::POWER_atkRate, 100},          {2, Power::POWER_hpMaxRate, 100},
                           {3, Power::POWER_loadRate, 200},         {4, Power::NOR_POWER_taelyield, 2},
                           {5, Power::NOR_POWER_ironyield, 2},      {6, Power::NOR_POWER_stonesyield, 2},
                           {7, Power::NOR_POWER_woodyield, 2},      {8, Power::NOR_POWER_foodyield, 2},
                           {9, Power::POWER_hitRate, 100},          {10, Power::POWER_dodgeRate, 100},
                           {11, Power::POWER_critRate, 100},        {12, Power::POWER_defRate, 100},
                           {13, Power::NOR_POWER_speedRate, 100},   {14, UntoldPower::GATHERING, 2},
                           {15, Power::NOR_POWER_buildspeedrate, 1}};

}  // namespace

void addHallRules(World& world, std::shared_ptr<Legions> legions) {
  world.player.sources.push_back([legions](Player::Bonuses& sum) {
    if (!legions->isIn()) return;
    for (const auto& [science, state] : legions->hall.techs) addLevels(sum, kGains, science, state.first);
  });

  constexpr int raises = 1, buys = 1;  // values of the field `opt`
  auto hall = std::make_shared<Hall>(legions);

  // The hall keeps `legions` alive, and the rules below keep the hall. If `legions` kept it, too, neither would ever be
  // freed.
  legions->donate = [hall = hall.get()] { hall->receiveDonation(); };
  legions->mailedWhenDissolved.push_back([hall = hall.get()] { return hall->takeWaiting(); });
  legions->mailedWhenDissolved.push_back([hall = hall.get()] { return hall->takeSpoils(); });
  world.afterEach.push_back([hall] { hall->takeShare(); });

  legions->on(GET_OR_RAISE_HALL,
              [hall](const Json& request) { return request["opt"] == raises ? hall->raiseHall() : hall->hall(); });
  legions->on(DONATE_TO_HALL, [hall](const Json& request) { return hall->giveToHall(request["power"]); });
  legions->on(GET_OR_RAISE_SCIENCE, [hall](const Json& request) {
    return request["opt"] == raises ? hall->raiseScience() : hall->science();
  });
  legions->on(DONATE_TO_SCIENCE,
              [hall](const Json& request) { return hall->giveToScience(request["techId"], request["power"]); });
  legions->on(ANNOUNCE_GIFTS, [hall](const Json& request) { return hall->praise(request); });

  legions->on(LegionShopProxy::GET_SHOP_OR_EXCHANGE,
              [hall](const Json& request) { return request["opt"] == buys ? hall->buy(request["id"]) : hall->shop(); });

  legions->on(GET_WELFARE, [hall](const Json&) { return hall->welfare(); });
  legions->on(RAISE_OR_TAKE, [hall](const Json& request) { return hall->changeWelfare(request["type"]); });
  legions->on(TAKE_RESOURCES, [hall](const Json&) { return hall->takeResources(); });
  legions->on(GET_SPOILS, [hall](const Json&) { return hall->spoils(); });
  legions->on(ALLOT_SPOILS, [hall](const Json& request) { return hall->allot(request); });

  legions->on(LegionProxy::GET_HUB, [hall, legions](const Json&) {
    Json members = legions->membersNow();
    return Json{{"rs", 0},
                {"mineInfo", legions->mineInfo()},
                {"memberInfos", members},
                {"shortInfos", legions->shortInfos()},
                {"panelInfo", hall->panelInfo()},
                {"iscangetWelf", hall->dailyState()},
                {"armyInfo", hall->hall()["armyInfo"]}};
  });
  world.atLogin["isCanGetWelf"] = [hall, legions] {
    return legions->isIn() ? Json{{"isCanGetWelfInfo", hall->dailyState()}} : Json();
  };
  world.atLogin["panelInfo"] = [hall, legions] { return legions->isIn() ? hall->panelInfo() : Json(); };
}
