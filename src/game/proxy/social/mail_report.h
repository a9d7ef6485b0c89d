// A letter in full, and the sections of a battle report.
#pragma once
#include "framework/id.h"
#include "game/game_power_config.h"
#include "game/proxy/war/city_war_proxy.h"
#include "game/proxy/war/report_army.h"

struct ReportSide {
  std::string ftTeam = {};  // the name of its legion
  int64_t teamCapacity = 0;
  std::vector<ReportPost> lostInfo = {};
  ReportAdviser fightSr = {};
  std::optional<ReportWarBook> warBookFight = {};
  FIELDS(ftTeam, teamCapacity, lostInfo, fightSr, warBookFight)
};
struct ReportTeams {
  int firstHand = 0;  // who struck first; 0: the attacker
  ReportSide attackItem = {}, defentItem = {};
  FIELDS(firstHand, attackItem, defentItem)
};

struct ReportHead {
  static constexpr int WON = 0, NO_FIGHT = 3;  // for `result`, as the player's side sees it
  std::string aim = {};                        // the other player's name
  std::string name = {};                       // the place's name; that of a city is its lord's
  int level = 0;                               // the other player's level
  int posX = 0, posY = 0;                      // the place's tile; below 0: not known
  int result = 0;
  int64_t time = 0;
  std::string legionName = {};
  std::string posSoldier = {};  // the troops at the place, in words
  int honner = 0;               // honour that the player has won; below 0: lost
  FIELDS(aim, name, level, posX, posY, result, time, legionName, posSoldier, honner)
};

struct ReportCities {
  static constexpr int firstCity = 50;  // icons below this number show resource points
  int attackIcon = 0, defentIcon = 0;
  // Prosperity. Curr: before the fight; Add: how much the fight has changed it; Total: the most that the city can have.
  std::optional<int> attackCurrBoom = {}, defentCurrBoom = {};
  int attackAddBoom = 0, attackTotalBoom = 0, defentAddBoom = 0, defentTotalBoom = 0;
  int defenPox = 0, defenPoy = 0;       // the defender's tile
  std::string myName = {}, oName = {};  // the player's name, and the other side's
  FIELDS(attackIcon, defentIcon, attackCurrBoom, defentCurrBoom, attackAddBoom, attackTotalBoom, defentAddBoom,
         defentTotalBoom, defenPox, defenPoy, myName, oName)
};

struct ReportResources {
  // What spies saw in a city or at a resource point, or what a fight has brought.
  enum Type { CITY, POINT, FIGHT };
  struct Counts {
    std::vector<int64_t> posCount = {};  // silver, iron, wood, stone, food
    FIELDS(posCount)
  };
  int type = FIGHT;
  Counts info = {};
  int64_t get = 0;                   // what was gathered so far
  int64_t speed = 0;                 // what the player would gather in an hour; 0: not known
  int resourceId = 0, cityIcon = 0;  // the place's row in ResourcePointConfig, and its icon
  FIELDS(type, info, get, speed, resourceId, cityIcon)
};

struct SpiedTroops {
  struct Slot {
    int post = 0, typeid_ = 0, num = 0, heroTypeId = 0, lv = 0;  // post: as in a TeamSlot
    FIELDS(post, typeid_, num, heroTypeId, lv)
  };
  int64_t teamCapacity = 0;
  std::vector<Slot> info = {};
  FIELDS(teamCapacity, info)
};

struct MailReportInfos {
  enum Kind { ATTACK = 1, DEFENCE, SPY };
  enum Target { PLAYER, POINT, REBELS, TOWN };  // POINT: a resource point without anybody's troops
  int mailType = 0;                             // a Kind
  int isPerson = 0;                             // a Target, in spite of its name
  int haveBattle = 0;                           // 0: there is nothing to replay
  int battleId = 0;
  int loyaltyCount = 0;  // the riches of a resource point
  int rebelArmyIcon = 0;
  std::vector<RewardItem> reward = {};
  ReportHead InfoPanel = {};
  std::optional<ReportCities> cityPanel = {};
  std::optional<ReportTeams> lostSerPanel = {};
  std::optional<ReportResources> resourcePanel = {};
  std::optional<SpiedTroops> watchSerPanel = {};
  std::optional<TownBattleReport> townBattleReport = {};
  FIELDS(mailType, isPerson, haveBattle, battleId, loyaltyCount, rebelArmyIcon, reward, InfoPanel, cityPanel,
         lostSerPanel, resourcePanel, watchSerPanel, townBattleReport)

  // Whether the report is about a resource point that a player's troops hold.
  bool isOfPlayersPoint() const {
    if (isPerson != PLAYER || !resourcePanel) return false;
    int icon = resourcePanel->cityIcon;
    return resourcePanel->resourceId != 0 || (icon > 0 && icon < ReportCities::firstCity);
  }
};

struct MailDetailInfo {
  static constexpr int BY_PLAYER = 1;  // for `senderType`: a player has written it, not the system
  Id id = {};
  int type = 0;  // MailShortInfo::Type
  std::string name = {}, title = {}, context = {};
  int64_t createTime = 0;
  int senderType = 0;
  Id playerId = {}, friendId = {};
  std::vector<RewardItem> reward = {};
  std::optional<int> extracted = {};  // MailShortInfo::Extracted
  std::optional<MailReportInfos> infos = {};
  FIELDS(id, type, name, title, context, createTime, senderType, playerId, friendId, reward, extracted, infos)

  // The other player; zero if the mail names none. If it fills both ids, senderType tells which one is his.
  Id partner() const {
    Id first = senderType == BY_PLAYER ? friendId : playerId;
    Id second = senderType == BY_PLAYER ? playerId : friendId;
    return first.isZero() ? second : first;
  }
};
