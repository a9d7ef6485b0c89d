// The step between the sortie panel and the fight: the server has to approve it first. Also the runs of a sweep.
#pragma once
#include "game/proxy/army/soldier_proxy.h"
#include "game/proxy/war/battle_proxy.h"

// The screen that the sortie was opened from. Only isOpen has to be set.
struct SortieHost {
  Handler<bool()> isOpen;
  // Set by a screen that first shows an attack of its own. It gets the function that begins the fight, and calls it
  // when the attack was shown.
  Handler<void(const Handler<void()>&)> onFightCallback = {};
  Handler<void()> onCloseCallback = {};  // closes the sortie
};

struct SweepResult {
  int rs = 0;
  std::vector<SoldierInfo> soldierInfo;  // how many soldiers the player has now
  int continue_ = 0;                     // whether another run may follow
  std::vector<RewardItem> rewards;
  int64_t costTael = 0;                // silver that the run has cost
  std::vector<SoldierInfo> costInfos;  // soldiers that were lost
  FIELDS(rs, soldierInfo, continue_, rewards, costTael, costInfos)
};

struct SweepRun {
  bool isEarlier = false;  // the run belongs to a sweep before the one that was begun last
  SweepResult result;
};

namespace AppEvent {
inline constexpr Event<int> PROXY_TILI_UPDATE;  // after a run: the energy or the fights that are left
inline constexpr Event<SweepRun> PROXY_SWEPT;   // a run has ended, or was refused
}  // namespace AppEvent

class TeamDetailProxy final : public BasicProxy {
 public:
  TeamDetailProxy();

  // Asks for the fight. When it is approved and its screen is still there, it begins, and the sortie closes.
  void askToFight(const FightRequest& fight, const SortieHost& host);
  void giveUpFight() { host_ = {}; }  // an approval that is still on its way then starts nothing

  void beginSweep() { ++sweepNumber_; }
  bool sweepOnce(const FightRequest& run);  // asks for a run; false while a fight or another run waits for its answer

  // What the server is asked.
  enum Command { CHECK_FIGHT = 60002, SWEEP = 60005, CHECK_LEGION_FIGHT = 270001 };

 private:
  void onRefused() override;
  void onFightChecked(const ResultAnswer& answer);
  void startFight() const { proxy<BattleProxy>().startBattleReq(askedFight_); }
  struct SentRun;
  void onSwept(const SweepResult& result, const SentRun& run);

  FightRequest askedFight_;  // the fight that was asked for last
  SortieHost host_;
  int sweepNumber_ = 0;  // counts the sweeps, to tell which one a run belongs to
};
