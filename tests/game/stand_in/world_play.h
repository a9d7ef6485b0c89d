// The stand-in server's world without a client: a test says what one would say, and lets time pass.
#pragma once
#include <gmock/gmock.h>

#include "platform/core/clock.h"
#include "platform/core/until_restart.h"
#include "server/world.h"

class WorldPlay : public testing::Test {
 protected:
  explicit WorldPlay(const std::string& account = "veteran") : world_(account) {}
  ~WorldPlay() override { resetServices(); }

  Json ask(int command, const Json& request = Json::object()) { return world_.handle(command, request).front().second; }
  void pass(int64_t seconds) {
    Clock::step(double(seconds));
    world_.poll();
  }
  static Json sixOf(int soldier, int num) {
    Json team = Json::array();
    for (int post = 1; post <= 6; ++post) team.push_back({{"post", post}, {"typeid", soldier}, {"num", num}});
    return team;
  }

  const struct Time {
    Time() { Clock::stepByHand(1'700'000'000); }
  } time_;
  World world_;
  Player& player_ = world_.player;
};
