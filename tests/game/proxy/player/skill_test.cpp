#include "game/proxy/player/skill_proxy.h"

#include "game/proxy/city/city_test.h"
#include "game/receive.h"

namespace {

using enum SkillProxy::Command;

class SkillTest : public CityTest {
 protected:
  SkillProxy& skills_ = proxy<SkillProxy>();
};

TEST_F(SkillTest, screensHintWhenASkillCanBeRaised) {
  const struct {
    int playerLevel, books, lowestSkill, highestSkill;
    bool isHinted;
  } cases[] = {
      {5, 99, 1, 1, false},   {20, 5, 3, 7, true},     {20, 3, 3, 7, false},    {7, 50, 7, 7, false},
      {40, 11, 10, 30, true}, {40, 10, 10, 30, false}, {40, 11, 12, 30, false},
  };
  for (const auto& [playerLevel, books, lowest, highest, isHinted] : cases) {
    receive(LOGIN_SNAPSHOT,
            Json{{"actorInfo", {{"attrInfos", attributeRecords({{Power::POWER_level, playerLevel}})}}},
                 {"itemList", {{{"typeid", SkillProxy::BOOK}, {"num", books}}}},
                 {"skillInfos", {{{"skillId", 1}, {"level", highest}}, {{"skillId", 2}, {"level", lowest}}}}});
    EXPECT_EQ(skills_.isEffectTip(), isHinted) << playerLevel << ' ' << books << ' ' << lowest << ' ' << highest;
  }
}

TEST_F(SkillTest, everyLevelThatIsGrantedIsKept) {
  using testing::ElementsAre, std::pair;
  receive(LOGIN_SNAPSHOT, R"({"skillInfos": [{"skillId": 1, "level": 3}, {"skillId": 4, "level": 4}]})");

  receive(RAISE_SKILL, R"({"rs": -1, "skillInfo": {"skillId": 1, "level": 9}})");
  EXPECT_EQ(skills_.getLevel(1), 3);

  receive(RAISE_SKILL, R"({"rs": 0, "skillInfo": {"skillId": 4, "level": 5}})");
  receive(RAISE_SKILL, R"({"rs": 0, "skillInfo": {"skillId": 2, "level": 1}})");
  receive(RESET_SKILLS, R"({"rs": 0})");  // an answer without skills changes none
  EXPECT_THAT(skills_.getSkillListData(), ElementsAre(pair(1, 3), pair(2, 1), pair(4, 5)));
}

}  // namespace
