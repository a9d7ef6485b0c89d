// The campaign: its chapters and the adventures beside it as the server lists them, and the details that screens have
// asked for.
//
//   auto map = proxy<DungeonProxy>().getDungeonById(101);         // none yet: askDungeon(101), PROXY_DUNGEON_GET_INFOS
#pragma once
#include <memory>

#include "game/proxy/basic_proxy.h"

struct DungeonChapterInfo {
  int id = 0, len = 0;  // len: its open stages
  int star = 0, totalStar = 0, haveBox = 0;
  FIELDS(id, len, star, totalStar, haveBox)
};
struct DungeonExploreInfo {
  static constexpr int UNCOUNTED = -1;                                          // the expedition: see LimitExpInfo
  int id = 0, count = 0, totalCount = 0, star = 0, totalStar = 0, haveBox = 0;  // count: times left today
  FIELDS(id, count, totalCount, star, totalStar, haveBox)
};
struct DungeonListInfo {
  std::vector<DungeonChapterInfo> dungeoInfos;    // the newest first
  std::vector<DungeonExploreInfo> dungeoExplore;  // adventure n on place n
  FIELDS(dungeoInfos, dungeoExplore)
};

struct DungeonDetailInfo {
  static constexpr int STARS = 3;  // the most that a stage can have
  struct Stage {
    int id = 0, star = 0;
    FIELDS(id, star)
  };
  int rs = 0, dungeoId = 0;
  std::vector<Stage> eventInfo;  // the open ones
  int star = 0, totalStar = 0;
  int times = 0, timesTotal = 0;  // fights left today, of how many
  std::vector<int> boxes;         // that can be taken
  FIELDS(rs, dungeoId, eventInfo, star, totalStar, times, timesTotal, boxes)
};

struct BoxAnswer {
  int rs = 0;
  std::vector<int> boxes;
  FIELDS(rs, boxes)
};
struct ChallengeTimes {                   // a request for more challenges in a dungeon
  static constexpr int ASK = 1, BUY = 2;  // ASK only wants to know the price
  int type = 0, dungeoId = 0;
  FIELDS(type, dungeoId)
};
struct ChallengeTimesAnswer {
  int rs = 0, type = 0, dungeoId = 0, money = 0, advanceTimes = 0;  // the price, or the times after buying
  FIELDS(rs, type, dungeoId, money, advanceTimes)
  bool isGranted() const { return rs == 0 || rs == 2; }  // 2: and more may be bought
};

struct DungeonTarget {  // what DungeonModule is opened for
  static constexpr int CHAPTER = 1, ADVENTURE = 2;
  int type = 0, id = 0;
  static DungeonTarget of(int battleType, int64_t stage);  // where a fight for that stage takes place
  bool isChapter() const { return type == CHAPTER; }
  bool operator==(const DungeonTarget&) const = default;
};

namespace AppEvent {
inline constexpr Event<> PROXY_DUNGEON_LIST_INFO_UPDATE;
inline constexpr Event<DungeonDetailInfo> PROXY_DUNGEON_GET_INFOS;
// A new day has begun: the fights left in one dungeon. The event doesn't say in which, so listeners ask the proxy.
inline constexpr Event<int> PROXY_DUNGEON_RESET_DATA;
inline constexpr Event<BoxAnswer> PROXY_DUNGEON_GET_BOXREWARD;
inline constexpr Event<ChallengeTimesAnswer> PROXY_DUNGEON_BUY_TIMES;
inline constexpr Event<ResultAnswer> PROXY_DUNGEON_FIRST_PASS;  // rs 0: a chapter is won for the first time
}  // namespace AppEvent

class DungeonProxy final : public BasicProxy {
 public:
  DungeonProxy();
  void initSyncData(const Message& snapshot) override;
  void resetAttr() override;
  void resetCountSyncData() override;

  const DungeonListInfo& getDungeonListInfo() const { return list_; }
  bool isDungeonOpen(int chapter) const;
  static bool hasRankFor(Row chapter);       // a chapter asks for a military rank, too
  int getNewestChapter() const;              // of those that the player is let into; 0 when there is none
  int getDungeonOpenNum(int chapter) const;  // of its stages; the first counts as open even if the chapter isn't
  int getTimesById(int adventure) const;     // left today; 0 below its level
  int getTimesLeft() const;                  // of all adventures that are counted
  // By its place in the list, from 1 on, which is the same number as its id. Null when there is none.
  const DungeonExploreInfo* getExploreInfoByID(int place) const;

  const DungeonDetailInfo* getDungeonById(int dungeon) const;  // null until it was asked for

  int getTimes(const DungeonTarget& dungeon) const;           // left to fight there: for a chapter the energy
  int getMostTimes(const DungeonTarget& dungeon) const;       // of a day, or the energy that there is room for
  static int getSubBattleType(const DungeonTarget& dungeon);  // of fights there: 1 in the elite adventure

  // Opens the campaign from elsewhere: on the adventure of that place, or with place 0 on the newest chapter that lets
  // the player in. False when he isn't let in there yet, which he is told.
  bool onExterInstanceSender(int place);

  // Requests.
  void askDungeon(int dungeon) const;
  bool takeBox(int box, int dungeon);
  bool buyTimes(int dungeon) { return ask<60004>(ChallengeTimes{ChallengeTimes::BUY, dungeon}); }
  bool askTimesPrice(int dungeon) { return ask<60004>(ChallengeTimes{ChallengeTimes::ASK, dungeon}); }
  std::optional<int> getTimesPrice(int dungeon) const;  // of more challenges; none until the server has named it

 private:
  struct ListChange;
  struct NewDay;
  void store(DungeonListInfo list);
  void onDetail(const DungeonDetailInfo& info);
  void onTimes(const ChallengeTimesAnswer& answer, const ChallengeTimes& asked);
  void onBoxes(const BoxAnswer& answer, int dungeon);
  void onListChange(const ListChange& change);
  void onNewDay(const NewDay& day);
  void onRefused() override;

  DungeonListInfo list_;
  std::map<int, DungeonDetailInfo> details_;
  std::map<int, int> timesPrices_;  // each purchase makes the next one dearer, a new day makes it cheap again
};
