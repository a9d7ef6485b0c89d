#include "game/proxy/start/timer_mirror.h"

#include "game/local_server.h"
#include "game/proxy/city/city_test.h"
#include "game/receive.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

constexpr BuildingPos kLumberCamp{4, 18};  // is being upgraded

// Notes what it is told, answers nothing and lets everything through.
struct Notebook final : LocalServer {
  Notebook() { setCurrent(this); }
  ~Notebook() override { setCurrent(nullptr); }

  void launch(const Message&, const Message& timers) override {
    launchedWith.push_back(timers.as<TimeList>());
    heard.clear();
  }
  void onSendNetMsg(const NetMessage& request) override { asked.push_back(request.cmdId); }
  std::vector<NetMessage> onRespNetMsg(const NetMessage& message) override {
    heard.push_back(message.cmdId);
    return {message};
  }
  void onTrigger30000() override { ++steps; }

  std::vector<TimeList> launchedWith;
  std::vector<int> asked, heard;  // the commands of the client, and those of the game server
  int steps = 0;                  // how often a timer has run down
};

class TimerMirrorTest : public CityTest {
 protected:
  static constexpr int UPGRADE = TimerDefine::BUILDING_LEVEL_UP, ORDER = TimerDefine::BUILD_CREATE;

  Notebook local_;
  TimerMirror& timers_ = proxy<TimerMirror>();
};

TEST_F(TimerMirrorTest, theLocalServerIsLaunchedWithTheTimersOfEachLogin) {
  logIn();
  ASSERT_EQ(local_.launchedWith.size(), 1u);
  EXPECT_EQ(local_.launchedWith[0].timeInfos.size(), 4u) << "an upgrade, a science, soldiers and others that wait";
  EXPECT_THAT(local_.asked, IsEmpty()) << "before, it knew nothing to answer by";

  local_.heard.clear();
  NetChannel::send<BuildingProxy::ASK_FOR_RESOURCES>();
  passTime(0.2);
  EXPECT_THAT(local_.asked, ElementsAre(BuildingProxy::ASK_FOR_RESOURCES));
  EXPECT_THAT(local_.heard, ElementsAre(BuildingProxy::ASK_FOR_RESOURCES));

  server_.drop();
  passTime(0.2);
  NetChannel::send<BuildingProxy::ASK_FOR_RESOURCES>();
  EXPECT_EQ(local_.asked.size(), 1u) << "this request is lost with the link";

  ui_->boxes.clear();
  connect();
  server_.push(NetChannel::TIMERS, "{}");
  passTime(0.2);
  NetChannel::send<BuildingProxy::ASK_FOR_RESOURCES>();
  EXPECT_EQ(local_.asked.size(), 1u) << "the snapshot has yet to come";
  logIn();
  EXPECT_EQ(local_.launchedWith.size(), 2u);
}

TEST_F(TimerMirrorTest, asksForAStepWheneverATimerRunsDown) {
  logIn();
  constexpr int barracks = 2;  // their place in the city
  EXPECT_EQ(timers_.getRemainTime(UPGRADE, kLumberCamp.buildingType, kLumberCamp.index), 240);
  EXPECT_EQ(timers_.getRemainTime(ORDER, barracks, 1), 150);
  EXPECT_EQ(timers_.getRemainTime(ORDER, barracks, 2), 0) << "this order waits";

  receive(NetChannel::TIMERS, R"({"fromClient": true, "timeInfos": [
      {"bigtype": 1, "smalltype": 4, "othertype": 18, "remainTime": 20},
      {"bigtype": 2, "smalltype": 2, "othertype": 1, "remainTime": 9}]})");
  passTime(10);
  EXPECT_EQ(local_.steps, 1);
  passTime(11);
  EXPECT_EQ(local_.steps, 2) << "the second timer runs down, though nothing has come of the first step";
  passTime(5);
  EXPECT_EQ(local_.steps, 2);
}

TEST_F(TimerMirrorTest, aListEndsOnlyTheTimersOfItsSource) {
  logIn();
  EventCounter autoBuildTold(AppEvent::TIME_AUTO_UPGRATE);
  constexpr int other = 7, ignored = 8;  // kinds of timers that have nothing to do with buildings
  const struct {
    const char* list;
    bool keepsUpgrade, keepsOther;
    int steps;
  } cases[] = {{R"({"fromClient": true})", false, true, 0},
               {R"({"fromSysServer": true})", true, false, 0},
               {R"({"fromSysServer": true, "isAutoLeveling": true})", false, false, 0},
               {R"({"fromAllServer": true})", false, false, 1}};
  for (const auto& [list, keepsUpgrade, keepsOther, steps] : cases) {
    receive(NetChannel::TIMERS, R"({"timeInfos": [
        {"bigtype": 1, "smalltype": 6, "othertype": 2, "remainTime": 90}, {"bigtype": 7, "remainTime": 90},
        {"bigtype": 8, "remainTime": 90, "isReset": 1}, {"bigtype": 3, "remainTime": 5}]})");
    local_.steps = 0;

    receive(NetChannel::TIMERS, list);
    EXPECT_EQ(timers_.getRemainTime(UPGRADE, 6, 2) > 0, keepsUpgrade) << list;
    EXPECT_EQ(timers_.getRemainTime(other, 0, 0) > 0, keepsOther) << list;
    EXPECT_EQ(timers_.getRemainTime(ignored, 0, 0), 0);
    EXPECT_EQ(local_.steps, steps) << list;
  }
  EXPECT_EQ(autoBuildTold.times, 4);
}

TEST_F(TimerMirrorTest, keepsNothingWithoutALocalServer) {
  LocalServer::setCurrent(nullptr);
  logIn();
  EXPECT_EQ(timers_.getRemainTime(UPGRADE, kLumberCamp.buildingType, kLumberCamp.index), 0);
}

}  // namespace
