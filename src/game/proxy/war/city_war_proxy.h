// The towns of the world map, over which legions declare war: the one that the player looks at, his own ones, their trade
// and their honours.
#pragma once
#include "framework/look_up.h"
#include "framework/table.h"
#include "game/proxy/basic_proxy.h"
#include "game/proxy/world/world_proxy.h"

struct TownInfo {
  enum Status { OPEN = 1, AT_WAR, IN_BATTLE, RESTS, PROTECTED };  // 0: not open yet
  int townId = 0, townStatus = 0, x = 0, y = 0;                   // of TownWarConfig
  std::string legionName;                                         // that holds it
  FIELDS(townId, townStatus, x, y, legionName)
};
struct TownLegion {
  std::string legionName;
  FIELDS(legionName)
};
struct TownTeamInfo {  // the army that the player's side has there
  int type = 0;        // 1 attacks, 2 defends
  int64_t totalCapacity = 0;
  int totalTeamNum = 0, selfTeamNum = 0;
  FIELDS(type, totalCapacity, totalTeamNum, selfTeamNum)
};
struct TownState {  // all that is told of one town
  TownInfo townInfo;
  int nextStateTime = 0, marchTime = 0;  // seconds
  std::vector<TownLegion> townLegionList;
  std::vector<int> buffIdList;       // of TownWarBuffConfig
  int deBuffId = 0;                  // of TownWarDebuffConfig
  std::vector<int> fightBuffIdList;  // of TownWarFightBuffConfig
  TownTeamInfo teamInfo;
  int64_t minAttackCapacity = 0, minWarOnCapacity = 0;  // fighting power needed to attack, to declare war
  FIELDS(townInfo, nextStateTime, marchTime, townLegionList, buffIdList, deBuffId, fightBuffIdList, teamInfo,
         minAttackCapacity, minWarOnCapacity)
};

struct TownFightTeam {
  std::string playerName, legionName;
  int percent = 0;  // of its men who still stand
  int64_t teamId = 0;
  FIELDS(playerName, legionName, percent, teamId)
};
struct TownFightInfo {
  TownFightTeam attackTeam, defendTeam;
  int wins = 0, battleId = 0;  // wins 1: the attacker has won
  FIELDS(attackTeam, defendTeam, wins, battleId)
};
struct TownIdleTeam {
  int sort = 0;
  std::string playerName, legionName;
  int64_t capacity = 0;
  FIELDS(sort, playerName, legionName, capacity)
};
struct TownBattleReport {
  int townId = 0, x = 0, y = 0;
  int64_t endTime = 0;
  int result = 0;  // 1: the attackers have won
  std::string winLegionName;
  int attackTeamNum = 0, attackTotalNum = 0, defendTeamNum = 0, defendTotalNum = 0;  // teams that fought, of how many
  int defendIsMonster = 0;                                                           // 1: the town's own troops
  std::vector<TownFightInfo> townFightInfoList;  // the newest first, also in the next two lists
  std::vector<TownFightTeam> attackTeamList, defendTeamList;
  std::vector<TownIdleTeam> attackIdleTeamList, defendIdleTeamList;
  FIELDS(townId, x, y, endTime, result, winLegionName, attackTeamNum, attackTotalNum, defendTeamNum, defendTotalNum,
         defendIsMonster, townFightInfoList, attackTeamList, defendTeamList, attackIdleTeamList, defendIdleTeamList)
};

struct TownKingInfo {
  std::string name;
  int headIcon = 0;
  Id playerId;
  FIELDS(name, headIcon, playerId)
};
struct TownRankInfo {
  int rank = 0;
  std::string legionName;
  TownKingInfo townKingInfo;
  std::vector<TownKingInfo> viceKingInfoList;
  int totalArea = 0;  // of the land that the legion holds
  FIELDS(rank, legionName, townKingInfo, viceKingInfoList, totalArea)
};
struct TownTimes {
  int remainTimes = 0, maxTimes = 0;  // of declarations of war
  FIELDS(remainTimes, maxTimes)
};
struct TownTrades {
  int curTownTradeNum = 0, maxTownTradeNum = 0;  // trades made and allowed
  FIELDS(curTownTradeNum, maxTownTradeNum)
};
struct TownTradeOpen {  // for TownTradeModule
  int townId = 0;
};
enum class TownSide { NONE, OWN, ENEMY };

namespace AppEvent {
inline constexpr Event<> PROXY_WARCITY_UPDATE;  // the town looked at
inline constexpr Event<WorldTile> PROXY_WARCITY_BATTLE_REPORT;
inline constexpr Event<> PROXY_WARCITY_TOWN_RANK;
inline constexpr Event<> PROXY_WARCITY_TOWN_MINE;      // the player's own towns
inline constexpr Event<int> PROXY_WARCITY_TOWN_TRADE;  // the id of the town whose offers have come
inline constexpr Event<> PROXY_WARCITY_TOWN_TRADE_END;
inline constexpr Event<> PROXY_WARCITY_RED_POINT;  // getMyTownRedPoint has changed
inline constexpr Event<> PROXY_WARCITY_MINI_FLAG;  // whose each town is, for the small map's flags
}  // namespace AppEvent

class CityWarProxy final : public BasicProxy {
 public:
  CityWarProxy();
  void initSyncData(const Message& snapshot) override;
  void resetAttr() override;
  void resetCountSyncData() override;

  // The town that the player looks at is kept up to date until he looks away.
  void watchTown(WorldTile tile);
  void leaveTown();
  const std::optional<TownState>& getTown() const { return town_; }
  int64_t getNextStateTime() const { return getRemainTime(watchKey); }
  bool declareWar();  // on that town

  void askBattleReport(int townId) const;
  const TownBattleReport* getBattleReportInfo(WorldTile tile) const;
  void askRanks() const { look<470005>(); }
  const std::vector<TownRankInfo>& getTownRankInfoList() const { return ranks_; }
  void askOwnTowns() const;  // and how often war can still be declared today; nothing for a player without a legion
  const std::vector<TownInfo>& getTownInfoList() const { return own_; }
  const TownTimes& getWarOnTimes() const { return times_; }
  int getMyTownRedPoint() const { return redPoint_; }  // wars that the player's legion is in

  void askTrade(int townId);
  bool trade(int townId, int offer);                             // counted from 1
  const std::vector<int>& getExchangeRatios(int townId) const {  // by offer: what he gets for 100 pieces
    return lookUpOrEmpty(exchangeRatios_, townId);
  }
  const TownTrades& getTrades(int townId) const { return lookUpOrEmpty(trades_, townId); }
  static constexpr int tradeToken = 4402;  // an item; each trade takes one
  static int64_t getTradeNum();            // tokens that the player has

  void askTownStates() const { look<470201>(); }
  TownSide getTownSide(int townId) const { return lookUpOrEmpty(sides_, townId); }

  static Row getConfigByTile(WorldTile tile);  // of TownWarConfig

 private:
  static constexpr const char* watchKey = "cityWarProxy";
  struct Declared;
  void onDeclared(const Declared& answer);
  void setTown(const TownState& town);
  void startCountdown();
  void refresh();
  void askTown();
  void onRefused() override {
    askTown();
    askTrades();
  }
  void askTrades();
  void follow();
  std::optional<WorldTileInfo::Town> townOnMap() const;

  std::optional<WorldTile> watched_;
  std::optional<TownState> town_;
  std::optional<WorldTileInfo::Town> townOnMap_;  // as the map told of it last, to see what changes
  std::map<WorldTile, TownBattleReport> reports_;
  std::vector<TownRankInfo> ranks_;
  std::vector<TownInfo> own_;
  TownTimes times_;
  std::map<int, std::vector<int>> exchangeRatios_;
  std::map<int, TownTrades> trades_;
  std::map<int, TownSide> sides_;
  int redPoint_ = 0;
};
