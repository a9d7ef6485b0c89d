// The campaign: its chapters and the adventures beside it as the server lists them, and the details that screens have
// asked for.
//
//   auto map = proxy<DungeonProxy>().getDungeonById(101);         // none yet: askDungeon(101), PROXY_DUNGEON_GET_INFOS
#pragma once
#include <memory>

#include "game/proxy/basic_proxy.h"

struct DungeonChapterInfo {
  int id = 0, len = 0;  // len: how many of its stages are open
  int star = 0, totalStar = 0, haveBox = 0;
  FIELDS(id, len, star, totalStar, haveBox)
};
struct DungeonExploreInfo {
  static constexpr int UNCOUNTED = -1;  // the `count` of the expedition, whose fights LimitExpInfo counts
  int id = 0;
  int count = 0, totalCount = 0;  // fights left today, and those that a day allows
  int star = 0, totalStar = 0, haveBox = 0;
  FIELDS(id, count, totalCount, star, totalStar, haveBox)
};
struct DungeonListInfo {
  std::vector<DungeonChapterInfo> dungeoInfos;    // the newest first
  std::vector<DungeonExploreInfo> dungeoExplore;  // adventure n stands at place n, counted from 1
  FIELDS(dungeoInfos, dungeoExplore)
};

struct DungeonDetailInfo {
  static constexpr int STARS = 3;  // the most that a stage can have
  struct Stage {
    int id = 0, star = 0;
    FIELDS(id, star)
  };
  int rs = 0, dungeoId = 0;
  std::vector<Stage> eventInfo;  // the open stages
  int star = 0, totalStar = 0;
  int times = 0, timesTotal = 0;  // fights left today, and those that a day allows
  std::vector<int> boxes;         // the numbers of the boxes that can be taken
  FIELDS(rs, dungeoId, eventInfo, star, totalStar, times, timesTotal, boxes)
};

struct BoxAnswer {
  int rs = 0;
  std::vector<int> boxes;
  FIELDS(rs, boxes)
};
struct ChallengeTimes {                   // a request for more challenges in a dungeon
  static constexpr int ASK = 1, BUY = 2;  // ASK: only the price is wanted
  int type = 0, dungeoId = 0;
  FIELDS(type, dungeoId)
};
struct ChallengeTimesAnswer {
  int rs = 0, type = 0, dungeoId = 0;
  int money = 0;         // after ASK: the price
  int advanceTimes = 0;  // after BUY: the challenges that are left now
  FIELDS(rs, type, dungeoId, money, advanceTimes)
  bool isGranted() const { return rs == 0 || rs == 2; }  // 2: granted, and more may be bought
};

struct DungeonTarget {  // a dungeon, for which DungeonModule is opened
  static constexpr int CHAPTER = 1, ADVENTURE = 2;
  int type = 0, id = 0;
  static DungeonTarget of(int battleType, int64_t stage);  // the dungeon that a stage belongs to
  bool isChapter() const { return type == CHAPTER; }
  bool operator==(const DungeonTarget&) const = default;
};

namespace AppEvent {
inline constexpr Event<> PROXY_DUNGEON_LIST_INFO_UPDATE;
inline constexpr Event<DungeonDetailInfo> PROXY_DUNGEON_GET_INFOS;
// A new day has begun. The event brings the fights left in one dungeon but not its id, so listeners ask the proxy.
inline constexpr Event<int> PROXY_DUNGEON_RESET_DATA;
inline constexpr Event<BoxAnswer> PROXY_DUNGEON_GET_BOXREWARD;
inline constexpr Event<ChallengeTimesAnswer> PROXY_DUNGEON_BUY_TIMES;
inline constexpr Event<ResultAnswer> PROXY_DUNGEON_FIRST_PASS;  // with `rs` 0 a chapter is won for the first time
}  // namespace AppEvent

class DungeonProxy final : public BasicProxy {
 public:
  static constexpr int FIRST_CHAPTER = 101;  // the guide leads a new player through it

  DungeonProxy();
  void initSyncData(const Message& snapshot) override;
  void resetAttr() override;
  void resetCountSyncData() override;

  const DungeonListInfo& getDungeonListInfo() const { return list_; }
  bool isDungeonOpen(int chapterId) const;
  static bool hasRankFor(Row chapter);  // whether the player has the military rank that the chapter asks for
  static bool hasLevelFor(Row adventure);
  static bool hasLevelForOrSay(Row adventure);
  int getNewestChapter() const;  // the id of the newest one that the player is let into; 0 when there is none
  // How many of the chapter's stages are open. The first one counts as open even if the chapter isn't.
  int getDungeonOpenNum(int chapterId) const;
  // How many fights are left today in an adventure; 0 for a player below its level.
  int getTimesById(int adventureId) const;
  int getTimesLeft() const;  // the same for all adventures together, without the expedition
  // The adventure at that place of the list, from 1 on, which is the same number as its id. Null when there is none.
  const DungeonExploreInfo* getExploreInfoByID(int place) const;

  const DungeonDetailInfo* getDungeonById(int dungeonId) const;  // null until askDungeon() is answered

  // How often the player can still fight there, and how often at most. A chapter's fights cost energy, so for a chapter
  // it is the energy that he has, and that there is room for.
  int getTimes(const DungeonTarget& dungeon) const;
  int getMaxTimes(const DungeonTarget& dungeon) const;
  static int getSubBattleType(const DungeonTarget& dungeon);  // for FightRequest: 1 in the elite adventure, or else 0

  // Opens the campaign from elsewhere: on the adventure of that place, or with place 0 on the newest chapter that lets
  // the player in. False when he isn't let in there yet, which he is told.
  bool onExterInstanceSender(int place);

  // Requests.
  void askDungeon(int dungeonId) const;
  bool takeBox(int boxNumber, int dungeonId);
  bool buyTimes(int dungeonId) { return request<BUY_TIMES>(ChallengeTimes{ChallengeTimes::BUY, dungeonId}); }
  bool askTimesPrice(int dungeonId) { return request<BUY_TIMES>(ChallengeTimes{ChallengeTimes::ASK, dungeonId}); }
  // What more challenges cost; none until the server has named the price.
  std::optional<int> getTimesPrice(int dungeonId) const;

  // What the server is asked, and what it tells by itself.
  enum Command {
    GET_DUNGEON = 60001,
    TAKE_BOX = 60003,
    BUY_TIMES = 60004,
    LIST_CHANGED = 60006,
    CHAPTER_FIRST_WON = 60104,
    GET_NEW_TIMES = 60106
  };

 private:
  struct ListChange;
  struct NewDay;
  void setList(DungeonListInfo list);
  void onDetail(const DungeonDetailInfo& info);
  void onTimes(const ChallengeTimesAnswer& answer, const ChallengeTimes& asked);
  void onBoxes(const BoxAnswer& answer, int dungeonId);
  void onListChange(const ListChange& change);
  void onNewDay(const NewDay& day);
  void onRefused() override;

  DungeonListInfo list_;
  std::map<int, DungeonDetailInfo> details_;
  // What more challenges cost in each dungeon. A purchase makes the next one dearer, a new day makes it cheap again.
  std::map<int, int> timesPrices_;
};
