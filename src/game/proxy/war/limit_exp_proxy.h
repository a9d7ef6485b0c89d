// The expedition: an adventure of its own, a ladder of stages that is climbed fight by fight. The stages won before can
// be swept through, which takes its time.
//
//   if (const LimitExpInfo* state = proxy<LimitExpProxy>().getExinfos()) ...   // none yet: ask(), PROXY_LIMIT_INFO_UPDATE
#pragma once
#include "game/game_power_config.h"
#include "game/proxy/basic_proxy.h"

struct LimitExpInfo {
  struct Rank {
    int index = 0;  // the place
    std::string name;
    int64_t fight = 0;
    int grade = 0;  // the best stage
    FIELDS(index, name, fight, grade)
  };
  struct Pass {  // a victory that can be seen again; level 0: there was none
    std::string name;
    int lv = 0;
    std::string time;
    int battleId = 0;
    FIELDS(name, lv, time, battleId)
  };
  int rs = 0;
  int id = 0, maxId = 0;              // AdventureEventConfig: the stage to be fought now, the best one reached
  int ismop = 0, moptime = 0;         // whether a sweep runs, and its seconds left
  int fightCount = 0, backCount = 0;  // fights and returns to the start that are left
  int atEnd = 0;                      // the last stage is won: nothing is left to sweep
  Rank myIndexInfo;
  std::vector<Rank> allIndexInfo;
  Pass firstPass;
  std::vector<Pass> nearPass;  // the latest
  FIELDS(rs, id, maxId, ismop, moptime, fightCount, backCount, atEnd, myIndexInfo, allIndexInfo, firstPass, nearPass)
  bool isSweeping() const { return ismop == 1; }
};

namespace AppEvent {
inline constexpr Event<> PROXY_LIMIT_INFO_UPDATE;
inline constexpr Event<std::vector<RewardItem>> PROXY_LIMIT_SWEEP_REWARDS;
}  // namespace AppEvent

class LimitExpProxy final : public BasicProxy {
 public:
  static constexpr int ADVENTURE = 4;         // its row of AdventureConfig
  static constexpr int SECONDS_A_STAGE = 30;  // of a sweep

  LimitExpProxy();
  void initSyncData(const Message& snapshot) override;
  void resetAttr() override;
  void resetCountSyncData() override;

  static bool isOpen();  // for the player's level

  const LimitExpInfo* getExinfos() const { return info_ ? &*info_ : nullptr; }
  int64_t getMopRemainTime() const { return getRemainTime("key_limit_exp"); }
  int getStage() const;  // its number now, while a sweep runs, too; 1 when nothing is known

  // Requests. The state follows by itself.
  void ask() const { look<60100>(); }
  // Such requests go one at a time: false while an earlier one has no answer.
  bool goBack(int stage) { return BasicProxy::ask<60101>(WhichOne{stage}); }  // from there to the start
  bool startSweep() { return BasicProxy::ask<60102>(); }
  bool stopSweep() { return BasicProxy::ask<60103>(); }

 private:
  struct SweepAnswer;
  struct SweepTime;
  void onRefused() override { ask(); }
  void setSweep(int64_t seconds);
  void askForEnd() { send<60105>(); }
  void onInfo(const LimitExpInfo& info);
  void onBack(const ResultAnswer& answer);
  void onChanged(const ResultAnswer& answer);
  void onStopped(const SweepAnswer& answer);
  void onSweepTime(const SweepTime& answer);

  std::optional<LimitExpInfo> info_;
  bool sweeps_ = false;  // until the player has been told that the sweep is over
};
