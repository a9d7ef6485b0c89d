#include "game/reward_manager.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "framework/config_data_manager.h"
#include "game/player_power_define.h"
#include "game/receive.h"
#include "platform/core/until_restart.h"

namespace {

using testing::ElementsAre;
using Kind = GamePowerConfig;

TEST(RewardManager, showsEachKindInItsWay) {
  const struct {
    int kind, id;
    const char *name, *picture;
    int quality;
  } cases[] = {
      {Kind::Item, 4013, "统率令", "images/itemIcon/4013.png", 3},
      {Kind::Item, 2054, "赵云宝箱", "images/itemIcon/2053.png", 1},
      {Kind::Item, 5, "5", "images/itemIcon/101.png", 1},  // not in the table
      {Kind::Resource, 206, "元宝", "images/resourceIcon/206.png", 5},
      {Kind::Soldier, 404, "劲弩兵", "images/barrack2Icon/404.png", 5},
      {Kind::SoldierBarrack, 404, "劲弩兵", "images/barrackIcon/404.png", 5},
      {Kind::Building, 9, "", "images/building2Icon/9.png", 1},
  };
  for (const auto& [kind, id, name, picture, quality] : cases) {
    const KindIconInfo info = RewardManager::getConfigByPowerAndID(kind, id);
    EXPECT_EQ(info.name, name);
    EXPECT_EQ(info.url, picture);
    EXPECT_EQ(info.color, quality) << name;
  }
}

TEST(RewardManager, groupsKeepTheirOrderAndRepeat) {
  constexpr int goldAndItems = 115, someGold = 101, noRow = 7;  // of FixRewardConfig
  auto gold = [](int num) { return RewardItem{Kind::Resource, PlayerPowerDefine::POWER_gold, num}; };
  constexpr RewardItem items{Kind::Item, 4045, 2};

  EXPECT_THAT(RewardManager::rewardGroupToArray({goldAndItems, noRow, someGold, goldAndItems}),
              ElementsAre(gold(68), items, gold(5), gold(68), items));
  EXPECT_EQ(RewardManager::getRewardConfigById(goldAndItems)->shown.name, "元宝");
  EXPECT_FALSE(RewardManager::getRewardConfigById(noRow));
}

TEST(RewardManager, whatCanBeChosenExists) {
  for (Row row : ConfigDataManager::table(ConfigData::ChoiceContentConfig)) {
    const RewardItem choice = RewardManager::contentOf(row);
    EXPECT_TRUE(RewardManager::getConfigByPowerAndID(choice.power, choice.typeid_).row) << row.num("ID");
    EXPECT_GT(choice.num, 0) << row.num("ID");
  }
}

TEST(RewardManager, someChoicesNeedAHigherVipLevel) {
  constexpr int forVips = 1, noRow = 99;  // of ChoiceRewardConfig
  auto choicesAtVipLevel = [](int vipLevel) {
    receive(LOGIN_SNAPSHOT,
            R"({"actorInfo": {"attrInfos": [{"typeid": 114, "value": )" + std::to_string(vipLevel) + "}]}}");
    return RewardManager::getAddedRewardById(forVips);
  };
  GameProxys::create();

  const ChoiceRewardGroup all = choicesAtVipLevel(3);
  EXPECT_EQ(all.choicenum, 1);
  EXPECT_TRUE(all.cannotGets.empty());

  const ChoiceRewardGroup some = choicesAtVipLevel(2);
  EXPECT_EQ(all.canGets.size(), some.canGets.size() + some.cannotGets.size());
  ASSERT_FALSE(some.cannotGets.empty());
  EXPECT_EQ(some.cannotGets[0].Power_value, PlayerPowerDefine::POWER_vipLevel);
  EXPECT_EQ(some.cannotGets[0].needLv, 3);

  EXPECT_TRUE(RewardManager::getAddedRewardById(noRow).canGets.empty());
  resetServices();
}

}  // namespace
