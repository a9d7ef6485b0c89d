// The bandit camps on the world map. Each player has others, and sees only his. One that was attacked rests for a
// while; when all are beaten they are gone until the server sends new ones.
#pragma once
#include "game/proxy/army/team_slot.h"
#include "game/proxy/basic_proxy.h"
#include "game/world_tile.h"

struct BanditDungeonInfo {
  int id = 0, x = 0, y = 0;
  int eventId = 0;         // the row of PanditMonsterConfig; 0: nothing is seen of the camp
  int remainRestTime = 0;  // seconds; below 0: the time that was sent before still holds
  bool operator==(const BanditDungeonInfo&) const = default;
  FIELDS(id, x, y, eventId, remainRestTime)
};

namespace AppEvent {
inline constexpr Event<> PROXY_BANDIT_DUNGEON_UPDATE;
inline constexpr Event<int> PROXY_BANDIT_DUNGEON_BATTLE;  // the id of the camp that was attacked
}  // namespace AppEvent

class BanditDungeonProxy final : public BasicProxy {
 public:
  BanditDungeonProxy();
  void initSyncData(const Message& snapshot) override;
  void resetAttr() override;
  void update() override;

  const BanditDungeonInfo* getBanditDungeon(int x, int y) const;  // null if no camp is seen there
  const std::map<WorldTile, BanditDungeonInfo>& getAllBandData() const { return dungeons_; }
  int64_t getRemainRestTime(int id) const { return getRemainTime(restKey(id)); }
  // A camp that can be fought now, to which the guide leads: if possible one of this level or above.
  std::optional<WorldTile> getOneBanditPosition(int level = 0) const;
  bool isAnyThere() const;  // whether any camp is seen, even if it rests

  bool attack(int id, const std::vector<TeamSlot>& team, bool skipsReplay);

  // What the server is asked, and what it tells by itself. A camp is asked for when its rest should be over.
  enum Command { GET_CAMP = 340000, ATTACK = 340001, CAMPS_CHANGED = 340002 };

 private:
  struct CampAnswer;
  struct FightAnswer;
  static std::string restKey(int id) { return "banditRest" + std::to_string(id); }
  void storeCamp(const BanditDungeonInfo& info);
  void startRest(int id, int seconds);
  void askCamps(const std::vector<int>& ids);
  void onRefused() override;
  void onCampAnswer(const CampAnswer& answer, const IdRequest& asked);
  void onFight(const FightAnswer& answer);

  std::map<WorldTile, BanditDungeonInfo> dungeons_;
  bool hasVictoryToShow_ = false;  // all camps are beaten, and the player wasn't told yet
  int quietSeconds_ = 0;           // how long no battle has been shown
};
