#include "game/proxy/start/timer_mirror.h"

#include "game/local_server.h"
#include "game/proxy/city/city_test.h"
#include "game/receive.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Notes what it is told, answers nothing and lets everything through.
struct Notebook final : LocalServer {
  Notebook() { setCurrent(this); }
  ~Notebook() override { setCurrent(nullptr); }
  void launch(const Message&, const Message& timers) override {
    launched.push_back(timers.as<TimeList>());
    heard.clear();
  }
  void onSendNetMsg(const NetMessage& request) override { asked.push_back(request.cmdId); }
  std::vector<NetMessage> onRespNetMsg(const NetMessage& message) override {
    heard.push_back(message.cmdId);
    return {message};
  }
  void onTrigger30000() override { ++steps; }
  std::vector<TimeList> launched;
  std::vector<int> asked, heard;
  int steps = 0;
};

class TimerMirrorTest : public CityTest {
 protected:
  Notebook local_;
  TimerMirror& timers_ = proxy<TimerMirror>();
  static constexpr int UPGRADE = TimerDefine::BUILDING_LEVEL_UP, ORDER = TimerDefine::BUILD_CREATE;
};

TEST_F(TimerMirrorTest, launchesWithTheTimersOfEachLogin) {
  logIn();
  ASSERT_EQ(local_.launched.size(), 1u);
  EXPECT_EQ(local_.launched[0].timeInfos.size(), 4u);  // an upgrade, a science, soldiers and others that wait
  EXPECT_THAT(local_.asked, IsEmpty());                // the local server knew nothing to answer by
  local_.heard.clear();
  NetChannel::send<280015>();
  passTime(0.2);
  EXPECT_THAT(local_.asked, ElementsAre(280015));
  EXPECT_THAT(local_.heard, ElementsAre(280015));

  server_.drop();
  passTime(0.2);
  NetChannel::send<280015>();  // this request is lost with the link
  EXPECT_EQ(local_.asked.size(), 1u);
  ui_->boxes.clear();
  connect();
  server_.push(30000, "{}");  // the snapshot has yet to come
  passTime(0.2);
  NetChannel::send<280015>();
  EXPECT_EQ(local_.asked.size(), 1u);
  logIn();
  EXPECT_EQ(local_.launched.size(), 2u);
}

TEST_F(TimerMirrorTest, asksForAStepWheneverATimerRunsDown) {
  logIn();
  EXPECT_EQ(timers_.getRemainTime(UPGRADE, 4, 18), 240);
  EXPECT_EQ(timers_.getRemainTime(ORDER, 2, 1), 150);
  EXPECT_EQ(timers_.getRemainTime(ORDER, 2, 2), 0);  // this order waits
  receive(30000,
          R"({"fromClient": true, "timeInfos": [{"bigtype": 1, "smalltype": 4, "othertype": 18, "remainTime": 20},
                                                      {"bigtype": 2, "smalltype": 2, "othertype": 1, "remainTime": 9}]})");
  passTime(10);
  EXPECT_EQ(local_.steps, 1);
  passTime(11);  // automatic building runs on, though nothing has come of the first step
  EXPECT_EQ(local_.steps, 2);
  passTime(5);
  EXPECT_EQ(local_.steps, 2);
}

TEST_F(TimerMirrorTest, dropsOnlyWhatAListCouldTell) {
  logIn();
  EventCounter runs(AppEvent::TIME_AUTO_UPGRATE);
  struct Case {
    const char* list;
    bool keepsUpgrade, keepsOther;
    int steps;
  };
  for (const Case& one :
       {Case{R"({"fromClient": true})", false, true, 0}, Case{R"({"fromSysServer": true})", true, false, 0},
        Case{R"({"fromSysServer": true, "isAutoLeveling": true})", false, false, 0},
        Case{R"({"fromAllServer": true})", false, false, 1}}) {
    receive(30000, R"({"timeInfos": [{"bigtype": 1, "smalltype": 6, "othertype": 2, "remainTime": 90},
        {"bigtype": 7, "remainTime": 90}, {"bigtype": 8, "remainTime": 90, "isReset": 1}, {"bigtype": 3, "remainTime": 5}]})");
    local_.steps = 0;
    receive(30000, one.list);
    EXPECT_EQ(timers_.getRemainTime(UPGRADE, 6, 2) > 0, one.keepsUpgrade) << one.list;
    EXPECT_EQ(timers_.getRemainTime(7, 0, 0) > 0, one.keepsOther) << one.list;
    EXPECT_EQ(timers_.getRemainTime(8, 0, 0), 0);
    EXPECT_EQ(local_.steps, one.steps) << one.list;
  }
  EXPECT_EQ(runs.times, 4);
}

TEST_F(TimerMirrorTest, keepsNothingWithoutALocalServer) {
  LocalServer::setCurrent(nullptr);
  logIn();
  EXPECT_EQ(timers_.getRemainTime(UPGRADE, 4, 18), 0);
}

}  // namespace
