#include <fmt/format.h>
#include <gmock/gmock.h>

#include <filesystem>

#include "platform/core/clock.h"
#include "play/client.h"
#include "play/play.h"

namespace {

class ReconnectTest : public testing::Test {
 protected:
  ~ReconnectTest() override {
    Client::stop();
    const std::string data = std::getenv("CLIENT_DATA");
    std::filesystem::remove_all(data);
    std::filesystem::create_directories(data);  // the next test begins with it empty
  }

  // Set before the server starts, which tells the client the time.
  const struct Time {
    Time() { Clock::stepByHand(1'772'589'600); }  // 4 March 2026
  } time_;
  Play player_;
};

// While the player connects again, the new link dies, too, each time a frame later. He is offered another one each time,
// and the last one leads back into the city.
TEST_F(ReconnectTest, aNewLinkMayDieInAnyFrame) {
  std::string steps = "start\nserver drop\n";
  for (int frame = 3; frame < 15; ++frame)
    steps += fmt::format("tap UIMessageBox okBtn\nwait {}\nserver drop\n", frame * 0.025);
  steps += R"(tap UIMessageBox okBtn
wait 3
expect hidden UIMessageBox
tap MainScenePanel buildingPanel1_1
expect shown BuildingUpPanel
)";

  EXPECT_EQ(player_.runSteps(steps), "");
}

// What the player has won while the link was lost is shown at once, and the message would cover its title.
TEST_F(ReconnectTest, theMessageThatItConnectsAgainEndsWithTheLogin) {
  EXPECT_EQ(player_.runSteps(R"(account veteran
start
open DayTurntableModule
wait 1
server late 3
tap DayTurntableMainPanel oneBtn
expect sent 230022
server drop
server late 0
tap UIMessageBox okBtn
expect message 网络开始重连
expect shown UIGetProp
)"),
            "");
  EXPECT_THAT(Client::popups(), testing::Not(testing::Contains("UISysMessage")));
}

}  // namespace
