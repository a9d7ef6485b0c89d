#include <fmt/format.h>
#include <gtest/gtest.h>

#include <filesystem>

#include "platform/core/clock.h"
#include "play/client.h"
#include "play/play.h"

namespace {

// While the player connects again, the new link dies, too, each time a frame later. He is offered another one each time,
// and the last one leads back into the city.
TEST(ReconnectTest, aNewLinkMayDieInAnyFrame) {
  std::string steps = "start\nserver drop\n";
  for (int frame = 3; frame < 15; ++frame)
    steps += fmt::format("tap UIMessageBox okBtn\nwait {}\nserver drop\n", frame * 0.025);
  steps += R"(tap UIMessageBox okBtn
wait 3
expect hidden UIMessageBox
tap MainScenePanel buildingPanel1_1
expect shown BuildingUpPanel
)";

  Clock::stepByHand(1'772'589'600);  // 4 March 2026
  EXPECT_EQ(Play().runSteps(steps), "");
  Client::stop();

  const std::string data = std::getenv("CLIENT_DATA");
  std::filesystem::remove_all(data);
  std::filesystem::create_directories(data);  // the next test begins with it empty
}

}  // namespace
