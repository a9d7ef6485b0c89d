// An army of a few kinds in a city whose residence is at level 20: the posts 1 to 5 are open.
#pragma once
#include "game/proxy/army/march_proxy.h"
#include "game/proxy/army/soldier_proxy.h"
#include "game/proxy/army/team_proxy.h"
#include "game/proxy/army/troop_power_proxy.h"
#include "game/proxy/city/city_test.h"
#include "game/proxy/gear/consigliere_proxy.h"
#include "game/receive.h"

class ArmyTest : public CityTest {
 protected:
  // `soldiers` are numbers of men by their kind. `more` are further fields of the login snapshot: R"("list": [])".
  // `command` is how many men the player can lead at each post.
  void logInWith(const std::map<int, int>& soldiers, const std::string& more = {}, int command = 500) {
    Json soldierList = Json::array();
    for (auto [kind, num] : soldiers) soldierList.push_back({{"typeid", kind}, {"num", num}});

    Json snapshot = Json::parse("{" + more + "}");
    snapshot["soldierList"] = soldierList;
    if (!snapshot.contains("buildingInfos"))
      snapshot["buildingInfos"] = {{{"buildingType", 1}, {"index", 1}, {"level", 20}}};
    snapshot["actorInfo"]["attrInfos"] = attributeRecords({{Power::POWER_command, command}, {Power::POWER_level, 30}});

    if (!GameConfig::run().isConnected) connect();
    receive(LOGIN_SNAPSHOT, snapshot);
  }
  // The kind and the number of the soldiers at each post that has some.
  static std::map<int, std::pair<int, int>> menByPost(const TeamSlots& slots) {
    std::map<int, std::pair<int, int>> all;
    for (const TeamSlot& slot : slots)
      if (slot.isSoldiers()) all[slot.post] = {slot.typeid_, slot.num};
    return all;
  }

  SoldierProxy& soldiers_ = proxy<SoldierProxy>();
  TroopPowerProxy& power_ = proxy<TroopPowerProxy>();
  TeamProxy& teams_ = proxy<TeamProxy>();
  MarchProxy& marches_ = proxy<MarchProxy>();

  // For `more`: 诸葛亮, with whom each post takes 40 more men.
  static constexpr std::string_view adviser = R"("adviserinfos": [{"id": "7", "typeId": 517}])";
  static constexpr Id adviserId{7};
};
