// Fights: asks for them, and shows those that the server reports, one after the other.
//
//   proxy<BattleProxy>().startBattleReq({.type = BattleType::level, .id = 1111, .infos = team});
#pragma once
#include <array>
#include <deque>
#include <memory>
#include <set>

#include "game/proxy/army/team_slot.h"
#include "game/proxy/basic_proxy.h"
#include "game/proxy/war/battle_report.h"

struct FightRequest {
  struct Extra {
    int subtype = 0;  // of the kind of fight, as in FightControlConfig
    FIELDS(subtype)
  };
  int type = 0;                      // BattleType
  int64_t id = 0;                    // the enemy's: for example a stage or an event
  std::vector<TeamSlot> infos = {};  // the player's team
  int saveTraffic = 0;               // 1: the player skips such fights; set by startBattleReq()
  std::optional<Extra> extra = {};
  FIELDS(type, id, infos, saveTraffic, extra)
};

struct BattleOpen {  // what the battle screen is opened with
  std::shared_ptr<const BattleReport> battleData;
};

struct BattleEndAnswer {
  int rs = 0;
  int64_t id = 0;
  FIELDS(rs, id)
};

namespace AppEvent {
inline constexpr Event<BattleEndAnswer> PROXY_BATTLE_END;  // the server knows that the player has seen the fight
inline constexpr Event<> PROXY_BATTLE_REFUSED;             // the fight that was asked for will not be shown
}  // namespace AppEvent

class BattleProxy final : public BasicProxy {
 public:
  BattleProxy();
  void beforeInitSyncData() override;
  void resetAttr() override;

  void startBattleReq(FightRequest request);

  // An attack on the world boss is first seen on the boss's screen: the fight waits until this screen calls
  // getWorldBossBattle(), which shows it.
  void startWorldBossAttack() { bossAttacked_ = true; }
  void getWorldBossBattle();
  // Whether the player has yet to see a fight.
  bool hasBattleToShow() const { return bossBattle_ || !waiting_.empty(); }

  // Called by the battle screen: the report that it showed can be shown again, and the next one may follow.
  void onBattleClosed(const BattleReport& shown);
  void replay(int64_t battleId);  // shows the battle on the screen once more
  // Shows a battle that the server keeps, by the id that reports name.
  void watchStored(int battleId);
  // To be called by a model that itself asks the server for a stored battle. If the player has tapped something else by
  // the time that the battle comes, it isn't shown.
  void awaitStored(int battleId);

  // The report that is or was shown last; null after a login.
  const std::shared_ptr<const BattleReport>& getCurBattle() const { return lastShown_; }

  // Whether battles run faster.
  bool isAaccelerate() const { return accelerates_; }
  void setAaccelerate(bool on) { accelerates_ = on; }

  // Whether the player skips the fights of a type (BattleType), until the next login. He chooses it for each adventure
  // by itself: `enemy` is one of the adventure's stages.
  static bool isAutoBattle(int type, int64_t enemy);
  static void setAutoBattle(int type, int64_t enemy, bool on);

  static std::vector<RewardItem> getWinnings(const BattleReport& report);  // what the player has won in the fight

  // The orders in which an army can strike, in words. Talents and war books number them from 1 on.
  static const std::array<std::string_view, 5>& getFirstAtkArr();

  // What the server is asked. With FIGHT it also reports fights that other requests have led to.
  enum Command { FIGHT = 50000, END_FIGHT = 50001, GET_STORED_FIGHT = 160005, FIGHT_STRONGHOLD = 270002 };

 private:
  // Called when the link is lost. The next login tells what the player has won in the fight with the world boss.
  void forgetRequests() override { bossBattle_.reset(); }
  void onReport(const BattleReport& report);
  void showOrQueue(const std::shared_ptr<const BattleReport>& report);
  void finishUnseen(const BattleReport& report);
  void showNextWaiting();

  struct BossBattle {
    std::shared_ptr<const BattleReport> report;
    Cause cause;  // why the report came: it tells whether the player has gone to another screen since his attack
  };
  std::shared_ptr<const BattleReport> lastShown_;
  std::optional<BossBattle> bossBattle_;  // the fight with the world boss, until the boss's screen asks for it
  // Fights that have come while the battle screen showed another one.
  std::deque<std::shared_ptr<const BattleReport>> waiting_;
  std::set<int64_t> awaitedStored_;  // ids of battles that the server keeps, whose reports are on their way
  bool bossAttacked_ = false, accelerates_ = true;
};
