#include "game/given_name.h"

#include <gtest/gtest.h>

#include "framework/config_data_manager.h"

namespace {

TEST(GivenName, isReadAsItWasTypedOrRefused) {
  std::string bannedWord;  // the last one of the table
  for (Row row : ConfigDataManager::table(ConfigData::FilterwordConfig))
    bannedWord = row.cells<std::string>("words")[0];
  const std::pair<NameFault, std::vector<std::string>> faultsAndNames[] = {
      {NameFault::NONE, {"关羽", "K8侠", "刘玄德公威", "BigMa"}},
      {NameFault::NONE, {"大**侠"}},  // a name that an older client has cleaned
      {NameFault::SIGN, {"大_侠", "K&B", "关 羽", "关羽 ", "　　", "关\n羽", "关羽\xe5"}},
      {NameFault::SIGN, {"关\u200b羽", "关\ufa1e", "Kаte", "Ｋ8侠"}},  // look like another player's name
      {NameFault::SIGN, {"曹操:各位", "曹操：请"}},                    // seem to quote another player
      {NameFault::LENGTH, {"", "刘", "刘玄德公威武"}},
      {NameFault::BANNED, {bannedWord, "系统公告", "客服001", "官-方", "管.理.员", "g.M"}},
  };
  for (const auto& [fault, names] : faultsAndNames)
    for (const std::string& name : names) EXPECT_EQ(faultOf(name), fault) << name;
}

// The client offers these names to new players, and the stand-in server's people have them.
TEST(GivenName, theGamesOwnNamesMayBeGiven) {
  auto namesIn = [](std::string_view list) {
    return ConfigDataManager::filter(ConfigData::NameLibrary, {{"list", list}});
  };
  for (std::string sex : {"man", "woman"}) {
    for (Row family : namesIn(sex + "Surname")) {
      for (Row own : namesIn(sex + "Name")) {
        const std::string name = std::string(family.text("name")) + std::string(own.text("name"));
        EXPECT_EQ(faultOf(name), NameFault::NONE) << name;
      }
    }
  }
}

}  // namespace
