// The expedition: an adventure of its own, a ladder of stages that is climbed fight by fight. The stages won before can
// be swept through, which takes its time.
//
//   const LimitExpInfo* state = proxy<LimitExpProxy>().getExinfos();  // null: askState(), PROXY_LIMIT_INFO_UPDATE
#pragma once
#include "game/game_power_config.h"
#include "game/proxy/basic_proxy.h"

struct LimitExpInfo {
  struct Rank {
    int index = 0;  // the place in the ranking
    std::string name;
    int64_t fight = 0;  // fighting power
    int grade = 0;      // the best stage that the player has reached
    FIELDS(index, name, fight, grade)
  };
  struct Pass {  // a victory that can be seen again
    std::string name;
    int lv = 0;  // the winner's level; 0: nobody has won yet
    std::string time;
    int battleId = 0;
    FIELDS(name, lv, time, battleId)
  };
  int rs = 0;
  int id = 0, maxId = 0;              // AdventureEventConfig: the stage to be fought now, and the best one reached
  int ismop = 0, moptime = 0;         // whether a sweep runs, and its seconds left
  int fightCount = 0, backCount = 0;  // fights and returns to the start that are left
  int atEnd = 0;                      // 1: the last stage is won, so nothing is left to sweep
  Rank myIndexInfo;
  std::vector<Rank> allIndexInfo;
  Pass firstPass;
  std::vector<Pass> nearPass;  // the latest victories
  FIELDS(rs, id, maxId, ismop, moptime, fightCount, backCount, atEnd, myIndexInfo, allIndexInfo, firstPass, nearPass)
  bool isSweeping() const { return ismop == 1; }
};

namespace AppEvent {
inline constexpr Event<> PROXY_LIMIT_INFO_UPDATE;
inline constexpr Event<std::vector<RewardItem>> PROXY_LIMIT_SWEEP_REWARDS;
}  // namespace AppEvent

class LimitExpProxy final : public BasicProxy {
 public:
  static constexpr int ADVENTURE = 4;         // the expedition's row of AdventureConfig
  static constexpr int SECONDS_A_STAGE = 30;  // how long a sweep takes for each stage

  LimitExpProxy();
  void initSyncData(const Message& snapshot) override;
  void resetAttr() override;
  void resetCountSyncData() override;

  static bool isOpen();  // whether the player has the level for it

  const LimitExpInfo* getExinfos() const { return info_ ? &*info_ : nullptr; }
  int64_t getMopRemainTime() const { return getRemainTime(sweepKey); }
  // The number of the stage that the player or his sweep has come to. 1 until the server has sent the state.
  int getStage() const;

  // Requests. The state follows by itself.
  void askState() const { query<GET_STATE>(); }
  // Such requests go one at a time: false while an earlier one has no answer.
  bool goBack(int stage) { return request<GO_BACK>(IdRequest{stage}); }  // from that stage to the first one
  bool startSweep() { return request<START_SWEEP>(); }
  bool stopSweep() { return request<STOP_SWEEP>(); }

  // What the server is asked.
  enum Command {
    GET_STATE = 60100,
    GO_BACK = 60101,
    START_SWEEP = 60102,
    STOP_SWEEP = 60103,
    GET_SWEEP_TIME = 60105,
  };

 private:
  static constexpr const char* sweepKey = "key_limit_exp";  // the countdown to the end of the sweep

  struct SweepAnswer;
  struct SweepTime;
  void onRefused() override { askState(); }
  void updateSweep(int64_t secondsLeft);
  void askSweepTime() { send<GET_SWEEP_TIME>(); }
  void onInfo(const LimitExpInfo& info);
  void onWentBack(const ResultAnswer& answer);
  void askStateIfGranted(const ResultAnswer& answer);
  void onSweepStopped(const SweepAnswer& answer);
  void onSweepTime(const SweepTime& answer);

  std::optional<LimitExpInfo> info_;
  bool isSweepRunning_ = false;  // until the player has been told that the sweep is over
};
