#include "game/given_name.h"

#include <gtest/gtest.h>

#include "framework/config_data_manager.h"

namespace {

TEST(GivenName, isReadAsItWasTypedOrRefused) {
  std::string banned;
  for (Row row : ConfigDataManager::table(ConfigData::FilterwordConfig)) banned = row.cells<std::string>("words")[0];
  const struct {
    std::string name;
    NameFault fault;
  } cases[] = {{"关羽", NameFault::NONE},       {"K8侠", NameFault::NONE},
               {"大**侠", NameFault::NONE},  // as older clients have named him
               {"刘玄德公威", NameFault::NONE}, {"BigMa", NameFault::NONE},
               {"大_侠", NameFault::SIGN},      {"K&B", NameFault::SIGN},
               {"关 羽", NameFault::SIGN},      {"关羽 ", NameFault::SIGN},
               {"　　", NameFault::SIGN},       {"关\n羽", NameFault::SIGN},
               {"关羽\xe5", NameFault::SIGN},   {"关\u200b羽", NameFault::SIGN},  // look like another player
               {"关\ufa1e", NameFault::SIGN},   {"Kаte", NameFault::SIGN},
               {"Ｋ8侠", NameFault::SIGN},      {"曹操:各位", NameFault::SIGN},  // seem to quote him
               {"曹操：请", NameFault::SIGN},   {"", NameFault::LENGTH},
               {"刘", NameFault::LENGTH},       {"刘玄德公威武", NameFault::LENGTH},
               {banned, NameFault::BANNED},     {"系统公告", NameFault::BANNED},
               {"客服001", NameFault::BANNED},  {"官-方", NameFault::BANNED},
               {"管.理.员", NameFault::BANNED}, {"g.M", NameFault::BANNED}};
  for (const auto& [name, fault] : cases) EXPECT_EQ(faultOf(name), fault) << name;
}

// From this table come the names that the die offers, and those of the stand-in server's people.
TEST(GivenName, theGamesOwnNamesMayBeGiven) {
  auto names = [](std::string_view list) {
    return ConfigDataManager::filter(ConfigData::NameLibrary, {{"list", list}});
  };
  for (std::string sex : {"man", "woman"}) {
    for (Row family : names(sex + "Surname")) {
      for (Row own : names(sex + "Name")) {
        std::string name = std::string(family.text("name")) + std::string(own.text("name"));
        EXPECT_EQ(faultOf(name), NameFault::NONE) << name;
      }
    }
  }
}

}  // namespace
