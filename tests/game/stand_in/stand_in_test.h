// The stand-in server's world without a client: a test sends what a client would send, and lets time pass.
#pragma once
#include <gmock/gmock.h>

#include "game/receive.h"
#include "platform/core/clock.h"
#include "platform/core/until_restart.h"
#include "server/world.h"

class StandInTest : public testing::Test {
 protected:
  explicit StandInTest(const std::string& account = "veteran") : world_(account) {}
  ~StandInTest() override { resetServices(); }

  // Sends the server a message and returns its answer.
  Json ask(int command, const Json& request = Json::object()) { return world_.handle(command, request).front().second; }
  void passTime(int64_t seconds) {
    Clock::step(double(seconds));
    world_.poll();
  }
  // A team with this many soldiers of one kind at each of its posts.
  static Json fullTeam(int soldier, int numAtEachPost) {
    Json team = Json::array();
    for (int post = 1; post <= 6; ++post) team.push_back({{"post", post}, {"typeid", soldier}, {"num", numAtEachPost}});
    return team;
  }

  // Set before the world begins, which plans its events from that moment on.
  const struct Time {
    Time() { Clock::stepByHand(1'700'000'000); }
  } time_;
  World world_;
  Player& player_ = world_.player;
};
