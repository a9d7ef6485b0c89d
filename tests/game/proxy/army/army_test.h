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
  // `more` goes into the login snapshot as it is: R"("list": [])".
  void start(const std::map<int, int>& men, const std::string& more = {}, int command = 500) {
    Json held = Json::array();
    for (auto [kind, num] : men) held.push_back({{"typeid", kind}, {"num", num}});
    Json login = Json::parse("{" + more + "}");
    login["soldierList"] = held;
    if (!login.contains("buildingInfos")) login["buildingInfos"] = {{{"buildingType", 1}, {"index", 1}, {"level", 20}}};
    login["actorInfo"]["attrInfos"] = {{{"typeid", Power::POWER_command}, {"value", command}},
                                       {{"typeid", Power::POWER_level}, {"value", 30}}};
    if (!GameConfig::run().isConnected) connect();
    receive(20000, login.dump());
  }
  static std::map<int, std::pair<int, int>> men(const TeamSlots& slots) {  // kind and number of men by post
    std::map<int, std::pair<int, int>> all;
    for (const TeamSlot& slot : slots)
      if (slot.isSoldiers()) all[slot.post] = {slot.typeid_, slot.num};
    return all;
  }

  SoldierProxy& soldiers_ = proxy<SoldierProxy>();
  TroopPowerProxy& power_ = proxy<TroopPowerProxy>();
  TeamProxy& teams_ = proxy<TeamProxy>();
  MarchProxy& marches_ = proxy<MarchProxy>();
  // 诸葛亮: 40 more men at each post.
  static constexpr std::string_view adviser = R"("adviserinfos": [{"id": "7", "typeId": 517}])";
  static constexpr Id adviserId{7};
};
