// The stand-in server's world without a client: a test sends what a client would send, and lets time pass.
#pragma once
#include <gmock/gmock.h>

#include "game/proxy/legion/legion_proxy.h"
#include "game/receive.h"
#include "platform/core/clock.h"
#include "platform/core/fault.h"
#include "platform/core/until_restart.h"
#include "server/fight.h"
#include "server/world.h"
#include "support/models.h"

class StandInTest : public testing::Test {
 protected:
  explicit StandInTest(const std::string& account = "veteran") : world_(account) {}
  ~StandInTest() override {
    resetServices();
    EXPECT_THAT(takeFaults(), testing::IsEmpty());
  }

  // Sends the server a message and returns its answer.
  Json ask(int command, const Json& request = Json::object()) {
    World::Messages said = world_.handle(command, request);
    EXPECT_EQ(said.at(0).first, command);
    const Json answer = std::move(said.front().second);
    said.pop_front();
    note(said);
    return answer;
  }
  void passTime(int64_t seconds) {
    Clock::step(double(seconds));
    note(world_.poll());
  }
  // As with a player who is there. In a single long step the server would leave out fights that nobody can have seen.
  void passTimeInSteps(int seconds, int step = 1) {
    for (; seconds > 0; seconds -= step) passTime(step);
  }
  // After any message the server works out what follows from the last changes. This one also begins the player's day,
  // which a mere sign of life doesn't.
  void letConsequencesFollow() { ask(TaskProxy::ASK_TASKS); }

  void setAttribute(int id, int64_t value) { player_.add(id, value - player_.attr(id)); }
  void payYuan(int amount) {
    // This server takes such a gift code for a payment.
    ask(ActivityProxy::REDEEM_CODE, {{"cdkey", "pay" + std::to_string(amount)}});
  }
  // The player has watched his last fight to its end: only then its losses and gains are his.
  void endLastFight() { ask(BattleProxy::END_FIGHT, {{"id", world_.shared.of<KeptFights>().rbegin()->first}}); }
  // The cities and the resource points nearest to the player's city, each kind from the nearest on.
  Json searchAroundCity() {
    const WorldTile home = player_.home();
    return ask(ScoutProxy::SEARCH, {{"x", home.x}, {"y", home.y}})["checkInfos"];
  }
  // Returns whether he is in at once. In some legions an officer decides.
  bool applyToLegion(const Json& id) {
    constexpr int applies = 1, joined = 3;
    return ask(LegionProxy::APPLY_OR_WITHDRAW, {{"id", id}, {"type", applies}}).value("type", 0) == joined;
  }
  void joinNavy() {
    const Json found = ask(LegionProxy::SEARCH_LEGION, {{"name", navy}})["infos"];
    EXPECT_TRUE(applyToLegion(found[0]["id"]));
  }
  void foundLegion(const std::string& name) {
    const Json legion{
        {"name", name}, {"way", int(LegionProxy::Price::GOLD)}, {"joinway", int(LegionMineInfo::APPROVED)}};
    EXPECT_EQ(ask(LegionProxy::CREATE_LEGION, legion)["rs"], 0);
  }
  void leaveLegion() {
    constexpr int leaves = 3;
    EXPECT_EQ(ask(LegionProxy::CHANGE_MEMBER, {{"id", player_.info["playerId"]}, {"type", leaves}})["rs"], 0);
  }
  // A team with this many soldiers of one kind at each of its posts.
  static Json fullTeam(int soldier, int numAtEachPost) {
    Json team = Json::array();
    for (int post = 1; post <= 6; ++post) team.push_back({{"post", post}, {"typeid", soldier}, {"num", numAtEachPost}});
    return team;
  }

  static constexpr const char* navy = "江东水师";  // a great legion that takes anybody

  // Set before the world begins, which plans its events from that moment on.
  const struct Time {
    Time() { Clock::stepByHand(1'700'000'000); }
  } time_;
  World world_;
  Player& player_ = world_.player;
  std::map<int, Json> told_;  // by command: the last message of each that came without being asked for

 private:
  void note(const World::Messages& messages) {
    for (const auto& [command, message] : messages) told_[command] = message;
  }
};
