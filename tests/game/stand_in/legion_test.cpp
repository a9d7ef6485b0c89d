// What the members of the player's legion do for him on the stand-in server.
#include <gmock/gmock.h>

#include "platform/core/clock.h"
#include "platform/core/per_run.h"
#include "server/world.h"

namespace {

class FellowsTest : public testing::Test {
 protected:
  FellowsTest() { Clock::stepByHand(1'700'000'000); }
  ~FellowsTest() override { endRun(); }
};

// However the upgrade before it ended.
TEST_F(FellowsTest, canBeAskedForHelpWithEachUpgrade) {
  World world("veteran");
  auto ask = [&world](int command, const Json& request) -> Json {
    return world.handle(command, request).front().second;
  };
  const Json place{{"buildingType", 6}, {"index", 7}};
  Json sooner = place;
  sooner["useType"] = 1;
  for (int end : {280004, 280003, 280004}) {
    Json begun = ask(280001, {{"type", 2}, {"buildingShortInfos", {place}}});
    ASSERT_EQ(begun["buildingShortInfos"][0]["rs"], 0);
    EXPECT_EQ(ask(280017, place)["rs"], 0);
    EXPECT_LT(ask(280017, place)["rs"], 0);
    EXPECT_EQ(ask(20000, Json::object())["helpInfos"], Json::array({place}));
    ASSERT_EQ(ask(end, sooner)["rs"], 0);
    EXPECT_TRUE(ask(20000, Json::object())["helpInfos"].empty());
  }
}

}  // namespace
