// The towns of the world map, over which legions declare war: the one that the player looks at, his own ones, their trade
// and their honours.
#pragma once
#include "framework/look_up.h"
#include "framework/table.h"
#include "game/proxy/basic_proxy.h"
#include "game/proxy/world/world_proxy.h"

struct TownInfo {
  enum Status { OPEN = 1, AT_WAR, IN_BATTLE, RESTS, PROTECTED };  // 0: the town isn't open yet
  int townId = 0, townStatus = 0, x = 0, y = 0;                   // townId: TownWarConfig
  std::string legionName;                                         // the legion that holds the town
  FIELDS(townId, townStatus, x, y, legionName)
  WorldTile place() const { return {x, y}; }
};
struct TownLegion {
  std::string legionName;
  FIELDS(legionName)
};
struct TownTeamInfo {  // the army that the player's side has at the town
  int type = 0;        // 1: it attacks; 2: it defends
  int64_t totalCapacity = 0;
  int totalTeamNum = 0, selfTeamNum = 0;
  FIELDS(type, totalCapacity, totalTeamNum, selfTeamNum)
};
struct TownState {  // all that the server sends about one town
  TownInfo townInfo;
  int nextStateTime = 0, marchTime = 0;  // seconds until its next status, and those that a march there takes
  std::vector<TownLegion> townLegionList;
  std::vector<int> buffIdList;       // TownWarBuffConfig
  int deBuffId = 0;                  // TownWarDebuffConfig
  std::vector<int> fightBuffIdList;  // TownWarFightBuffConfig
  TownTeamInfo teamInfo;
  int64_t minAttackCapacity = 0, minWarOnCapacity = 0;  // fighting power needed to attack, and to declare war
  FIELDS(townInfo, nextStateTime, marchTime, townLegionList, buffIdList, deBuffId, fightBuffIdList, teamInfo,
         minAttackCapacity, minWarOnCapacity)
};

struct TownFightTeam {
  std::string playerName, legionName;
  int percent = 0;  // how many of its men still stand
  int64_t teamId = 0;
  FIELDS(playerName, legionName, percent, teamId)
};
struct TownFightInfo {
  TownFightTeam attackTeam, defendTeam;
  int wins = 0, battleId = 0;  // wins: 1 if the attacker has won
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
  int attackTeamNum = 0, attackTotalNum = 0;  // how many teams of the attackers fought, and how many they had
  int defendTeamNum = 0, defendTotalNum = 0;  // the same of the defenders
  int defendIsMonster = 0;                    // 1: the town's own troops defended it
  // The newest stand first in these three lists.
  std::vector<TownFightInfo> townFightInfoList;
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
  int totalArea = 0;  // how much land the legion holds
  FIELDS(rank, legionName, townKingInfo, viceKingInfoList, totalArea)
};
struct TownTimes {
  int remainTimes = 0, maxTimes = 0;  // how many wars can still be declared today, and how many a day allows
  FIELDS(remainTimes, maxTimes)
};
struct TownTrades {
  int curTownTradeNum = 0, maxTownTradeNum = 0;  // trades made today, and those that a day allows
  FIELDS(curTownTradeNum, maxTownTradeNum)
};
struct TownTradeOpen {  // what TownTradeModule is opened with
  int townId = 0;
};
enum class TownSide { NONE, OWN, ENEMY };

namespace AppEvent {
inline constexpr Event<> PROXY_WARCITY_UPDATE;  // the town that the player looks at has changed
inline constexpr Event<WorldTile> PROXY_WARCITY_BATTLE_REPORT;
inline constexpr Event<> PROXY_WARCITY_TOWN_RANK;
inline constexpr Event<> PROXY_WARCITY_TOWN_MINE;      // the player's own towns
inline constexpr Event<int> PROXY_WARCITY_TOWN_TRADE;  // the id of the town whose offers have come
inline constexpr Event<> PROXY_WARCITY_TOWN_TRADE_END;
inline constexpr Event<> PROXY_WARCITY_RED_POINT;  // getMyTownRedPoint has changed
inline constexpr Event<> PROXY_WARCITY_MINI_FLAG;  // getTownSide has changed, which the small map's flags show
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
  int64_t getNextStateTime() const { return getRemainTime(nextStateKey); }
  bool declareWar();  // on the town that the player looks at

  void askBattleReport(int townId) const;
  const TownBattleReport* getBattleReportInfo(WorldTile tile) const;
  void askRanks() const { query<GET_RANKS>(); }
  const std::vector<TownRankInfo>& getTownRankInfoList() const { return ranks_; }
  // Asks for the player's own towns and for the wars that he can still declare today. Does nothing without a legion.
  void askOwnTowns() const;
  const std::vector<TownInfo>& getTownInfoList() const { return ownTowns_; }
  const TownTimes& getWarOnTimes() const { return warTimes_; }
  int getMyTownRedPoint() const { return warCount_; }  // how many wars the player's legion is in

  void askTradeOffers(int townId);
  bool trade(int townId, int offer);  // offers are counted from 1
  // For each offer what the player gets for 100 pieces.
  const std::vector<int>& getExchangeRatios(int townId) const { return lookUpOrEmpty(exchangeRatios_, townId); }
  const TownTrades& getTrades(int townId) const { return lookUpOrEmpty(trades_, townId); }
  static constexpr int tradeToken = 4402;  // the item of which each trade takes one
  static int64_t getTradeNum();            // how many of these tokens the player has

  void askTownStates() const { query<GET_TOWN_SIDES>(); }
  TownSide getTownSide(int townId) const { return lookUpOrEmpty(sides_, townId); }

  static Row getConfigByTile(WorldTile tile);  // the town's row of TownWarConfig
  // How long it takes until a town's next status, in words. Empty for 0.
  static std::string countdownText(int64_t seconds);

  // What the server is asked, and what it tells by itself.
  enum Command {
    GET_TOWN = 470000,
    GET_BATTLE_REPORT = 470002,
    GET_RANKS = 470005,
    GET_OWN_TOWNS = 470006,
    GET_TRADE_OFFERS = 470007,
    TRADE = 470009,
    DECLARE_WAR = 470100,
    WAR_COUNT_CHANGED = 470200,
    GET_TOWN_SIDES = 470201
  };

 private:
  static constexpr const char* nextStateKey = "cityWarProxy";  // the countdown to the watched town's next status
  struct DeclareWarAnswer;
  void onWarDeclared(const DeclareWarAnswer& answer);
  void setTown(const TownState& town);
  void startStateCountdown();
  void askTown();
  void onRefused() override {
    askTown();
    refreshShownTrades();
  }
  void refreshShownTrades();
  void askTownIfChanged();
  std::optional<WorldTileInfo::Town> findTownOnMap() const;

  std::optional<WorldTile> watchedTile_;
  std::optional<TownState> town_;
  std::optional<WorldTileInfo::Town> townOnMap_;  // the watched town as the map showed it last, to notice changes
  std::map<WorldTile, TownBattleReport> reports_;
  std::vector<TownRankInfo> ranks_;
  std::vector<TownInfo> ownTowns_;
  TownTimes warTimes_;
  std::map<int, std::vector<int>> exchangeRatios_;
  std::map<int, TownTrades> trades_;
  std::map<int, TownSide> sides_;
  int warCount_ = 0;  // how many wars the player's legion is in
};
