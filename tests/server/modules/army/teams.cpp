// The wounded, and the teams that are remembered for the player.
#include "server/modules/army/teams.h"

#include "framework/config_data_manager.h"
#include "game/proxy/army/soldier_proxy.h"
#include "server/world.h"

namespace {

using Power = PlayerPowerDefine;

using enum TeamProxy::Command;

constexpr PlayerPart KEPT_TEAMS{"info"}, PRESETS{"teamInfo"};

// The wounded. The player pays the price that the client was told last, so it is told of every change.
class Hospital {
 public:
  explicit Hospital(World& world) : world_(world), player_(world.player), told_(wounded()) {}

  const Json& list() {
    told_ = wounded();
    return told_;
  }
  void tellChanges() {
    const Json before = std::exchange(told_, wounded());
    if (told_ != before) world_.pushState(SoldierProxy::WOUNDED_CHANGED, {{"rs", 0}, {"soldiers", told_}});
  }

  // A kind of soldiers, or all of them if `typeId` is 0. Returns 0 or a refusal.
  int heal(int typeId, bool forGold) {
    constexpr int nobody = -1, noGold = -2, noSilver = -3;

    RewardItem price{GamePowerConfig::Resource, forGold ? Power::POWER_gold : Power::POWER_tael, 0};
    std::vector<RewardItem> healed;
    for (const Json& kind : told_) {
      if (typeId != 0 && typeId != kind["typeid"]) continue;
      healed.push_back({GamePowerConfig::Soldier, kind["typeid"], kind["num"]});
      price.num += kind[forGold ? "repairMoney" : "repairCrys"].get<int64_t>();
    }

    if (healed.empty()) return nobody;
    if (!player_.pay({price})) return forGold ? noGold : noSilver;

    for (const RewardItem& kind : healed) {
      player_.book({kind});
      player_.wounded.erase(kind.typeid_);
    }
    return 0;
  }

 private:
  // Healing a kind costs no more silver than the city makes in an hour, or nobody could heal a lost battle's elite.
  Json wounded() const {
    constexpr int64_t least = 20'000;
    const int64_t most = std::max(least, player_.attr(Power::POWER_tael_Yield));
    Json all = Json::array();
    for (auto [typeId, num] : player_.wounded) {
      if (num <= 0) continue;
      Row kind = ConfigDataManager::find(ConfigData::ArmKindsConfig, typeId);

      int64_t silver = int64_t(kind.num("repairCrys")) * num;
      int64_t gold = int64_t(kind.num("repairMoney")) * num;
      if (silver > most) {
        gold = std::max<int64_t>(1, gold * most / silver);
        silver = most;
      }
      all.push_back({{"typeid", typeId}, {"num", num}, {"repairMoney", gold}, {"repairCrys", silver}});
    }
    return all;
  }

  World& world_;
  Player& player_;
  Json told_;
};

// Puts a record into a list of the snapshot that has only one record of each `type`.
void store(Json& list, const Json& record) {
  if (Json* old = list.lookUp("type", record["type"])) {
    *old = record;
  } else {
    list.push_back(record);
  }
}

}  // namespace

void keepTeam(Player& player, SavedTeam type, const Json& slots) {
  store(player.part(KEPT_TEAMS), {{"type", int(type)}, {"members", slots}});
}

Json keptTeam(Player& player, SavedTeam type) {
  const Json* team = player.part(KEPT_TEAMS).lookUp("type", type);
  return team ? team->at("members") : Json::array();
}

void addTeamRules(World& world) {
  Player& player = world.player;
  auto hospital = std::make_shared<Hospital>(world);
  world.atLogin["soldiers"] = [hospital] { return hospital->list(); };
  world.afterEach.push_back([hospital] { hospital->tellChanges(); });
  world.on(SoldierProxy::HEAL, [hospital](const Json& request) {
    int rs = hospital->heal(request["typeid"], request["type"] == SoldierProxy::HealFor::GOLD);
    return Json{{"rs", rs}, {"soldiers", hospital->list()}};
  });

  world.on(SAVE_TEAM, [&player](const Json& request) {
    store(player.part(KEPT_TEAMS), request["info"]);
    return Json{{"rs", 0}, {"info", Json::array({request["info"]})}};
  });
  world.on(SAVE_PRESET, [&player](const Json& request) {
    store(player.part(PRESETS), request["info"]);
    return Json{{"rs", 0}, {"info", request["info"]}};
  });
  world.on(RENAME_PRESET, [&player](const Json& request) {
    if (Json* preset = player.part(PRESETS).lookUp("type", request["type"])) (*preset)["name"] = request["name"];
    return Json{{"rs", 0}};
  });
}
