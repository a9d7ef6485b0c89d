#include "game/proxy/player/skill_proxy.h"

#include "game/proxy/city/city_test.h"
#include "game/receive.h"

namespace {

class SkillTest : public CityTest {
 protected:
  SkillProxy& skills_ = proxy<SkillProxy>();
};

TEST_F(SkillTest, hintsWhenOneCanBeRaised) {
  const struct {
    int level, books, low, high;
    bool hint;
  } cases[] = {
      {5, 99, 1, 1, false},   {20, 5, 3, 7, true},     {20, 3, 3, 7, false},    {7, 50, 7, 7, false},
      {40, 11, 10, 30, true}, {40, 10, 10, 30, false}, {40, 11, 12, 30, false},
  };
  for (const auto& c : cases) {
    receive(LOGIN_SNAPSHOT,
            Json{{"actorInfo", {{"attrInfos", {{{"typeid", Power::POWER_level}, {"value", c.level}}}}}},
                 {"itemList", {{{"typeid", SkillProxy::BOOK}, {"num", c.books}}}},
                 {"skillInfos", {{{"skillId", 1}, {"level", c.high}}, {{"skillId", 2}, {"level", c.low}}}}}
                .dump());
    EXPECT_EQ(skills_.isEffectTip(), c.hint) << c.level << ' ' << c.books << ' ' << c.low << ' ' << c.high;
  }
}

TEST_F(SkillTest, keepsEveryLevelThatIsGranted) {
  using testing::ElementsAre, std::pair;
  receive(LOGIN_SNAPSHOT, R"({"skillInfos": [{"skillId": 1, "level": 3}, {"skillId": 4, "level": 4}]})");
  receive(120001, R"({"rs": -1, "skillInfo": {"skillId": 1, "level": 9}})");
  EXPECT_EQ(skills_.getLevel(1), 3);
  receive(120001, R"({"rs": 0, "skillInfo": {"skillId": 4, "level": 5}})");
  receive(120001, R"({"rs": 0, "skillInfo": {"skillId": 2, "level": 1}})");  // the first level of it
  receive(120002, R"({"rs": 0})");                                           // nothing said
  EXPECT_THAT(skills_.getSkillListData(), ElementsAre(pair(1, 3), pair(2, 1), pair(4, 5)));
}

}  // namespace
