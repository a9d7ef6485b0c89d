#include "game/reward_manager.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "framework/config_data_manager.h"
#include "game/building_config.h"
#include "game/player_power_define.h"
#include "platform/core/until_restart.h"
#include "receive.h"

namespace {

using testing::ElementsAre;

TEST(RewardManager, showsEachKindInItsWay) {
  const struct {
    int power, id;
    const char *name, *url;
    int color;
  } cases[] = {
      {GamePowerConfig::Item, 4013, "统率令", "images/itemIcon/4013.png", 3},
      {GamePowerConfig::Item, 2054, "赵云宝箱", "images/itemIcon/2053.png", 1},
      {GamePowerConfig::Item, 5, "5", "images/itemIcon/101.png", 1},  // not in the table
      {GamePowerConfig::Resource, 206, "元宝", "images/resourceIcon/206.png", 5},
      {GamePowerConfig::Soldier, 404, "劲弩兵", "images/barrack2Icon/404.png", 5},
      {GamePowerConfig::SoldierBarrack, 404, "劲弩兵", "images/barrackIcon/404.png", 5},
      {GamePowerConfig::Building, 9, "", "images/building2Icon/9.png", 1},
  };
  for (const auto& c : cases) {
    KindIconInfo info = RewardManager::getConfigByPowerAndID(c.power, c.id);
    EXPECT_EQ(info.name, c.name);
    EXPECT_EQ(info.url, c.url);
    EXPECT_EQ(info.color, c.color) << c.name;
  }
}

TEST(RewardManager, groupsKeepTheirOrderAndRepeat) {
  EXPECT_THAT(RewardManager::rewardGroupToArray({115, 7, 101, 115}),
              ElementsAre(RewardItem{407, 206, 68}, RewardItem{401, 4045, 2}, RewardItem{407, 206, 5},
                          RewardItem{407, 206, 68}, RewardItem{401, 4045, 2}));
  EXPECT_EQ(RewardManager::getRewardConfigById(115)->shown.name, "元宝");
  EXPECT_FALSE(RewardManager::getRewardConfigById(7));
}

TEST(RewardManager, whatCanBeChosenExists) {
  for (Row row : ConfigDataManager::table(ConfigData::ChoiceContentConfig)) {
    RewardItem choice = RewardManager::contentOf(row);
    EXPECT_TRUE(RewardManager::getConfigByPowerAndID(choice.power, choice.typeid_).row) << row.num("ID");
    EXPECT_GT(choice.num, 0) << row.num("ID");
  }
}

TEST(RewardManager, choicesWaitForTheRole) {
  auto group = [](int vipLevel) {
    receive(LOGIN_SNAPSHOT,
            R"({"actorInfo": {"attrInfos": [{"typeid": 114, "value": )" + std::to_string(vipLevel) + "}]}}");
    return RewardManager::getAddedRewardById(1);
  };
  GameProxys::create();
  ChoiceRewardGroup open = group(3);
  ChoiceRewardGroup locked = group(2);
  EXPECT_EQ(open.choicenum, 1);
  EXPECT_TRUE(open.cannotGets.empty());
  EXPECT_EQ(open.canGets.size(), locked.canGets.size() + locked.cannotGets.size());
  ASSERT_FALSE(locked.cannotGets.empty());
  EXPECT_EQ(locked.cannotGets[0].Power_value, PlayerPowerDefine::POWER_vipLevel);
  EXPECT_EQ(locked.cannotGets[0].needLv, 3);
  EXPECT_TRUE(RewardManager::getAddedRewardById(99).canGets.empty());
  resetServices();
}

}  // namespace
