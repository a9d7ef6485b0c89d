// The client's link against the stand-in server, in one process and one thread, with time stepped by hand.
#pragma once
#include <gmock/gmock.h>

#include "game/game_config.h"
#include "game/net_channel.h"
#include "game/proxy/basic_proxy.h"
#include "game/proxy/game_proxys.h"
#include "game/receive.h"
#include "game/recording_ui.h"
#include "platform/core/cause.h"
#include "platform/core/clock.h"
#include "platform/core/fault.h"
#include "platform/core/scheduler.h"
#include "platform/core/until_restart.h"
#include "server/stand_in_server.h"

class LinkTest : public testing::Test, public Owner {
 protected:
  explicit LinkTest(bool withModels = true) {
    if (withModels) GameProxys::create();
    RunState& run = GameConfig::run();
    run.server = "127.0.0.1";
    run.port = std::to_string(server_.port());
    run.accountName = "7_1";
    run.serverId = 3;
  }
  ~LinkTest() override {
    ui_.reset();
    resetServices();
    EXPECT_THAT(takeFaults(), testing::IsEmpty());
  }

  // Lets the client, the server and the link between them live on for this long.
  void passTime(double seconds) {
    const ScopedCause itIsTime({});
    const double frame = seconds > 600 ? 0.2 : 0.02;  // hours pass in longer steps
    const double end = Clock::seconds() + seconds - 1e-6;

    while (Clock::seconds() < end) {
      Clock::step(frame);
      server_.poll();
      Scheduler::callDue(frame);

      const auto second = int64_t(Clock::seconds());
      if (second != lastSecond_) GameProxys::update();
      lastSecond_ = second;
    }
  }

  void connect() {
    NetChannel::lanuch();
    passTime(0.2);
    ASSERT_TRUE(GameConfig::run().isConnected);
  }

  // The commands that the client has sent since the last call.
  std::vector<int> takeSentCommands() {
    std::vector<int> commands;
    for (const std::string& line : server_.sent()) commands.push_back(std::stoi(line));
    server_.forgetSent();
    return commands;
  }

  // Set before the server starts, whose city lives on from that moment.
  const struct Time {
    Time() { Clock::stepByHand(1'700'000'000); }
  } time_;
  const CausedByPlayer cause_;  // what the test does counts as the player's doing, what comes with time as nobody's
  StandInServer server_;
  std::unique_ptr<RecordingUi> ui_ = std::make_unique<RecordingUi>();

 private:
  int64_t lastSecond_ = 0;
};
