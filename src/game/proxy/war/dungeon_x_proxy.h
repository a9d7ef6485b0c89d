// The legion's own campaign, which begins anew each day: five chapters of five strongholds, whose strength stays worn
// down from fight to fight, whoever of the legion fought there. A stronghold that has fallen leaves each member a box.
//
//   const auto& strongholds = proxy<DungeonXProxy>().getOneChapterEventsInfoByID(chapter);
#pragma once
#include <array>

#include "game/proxy/basic_proxy.h"

struct LegionDungeonInfo {
  int id = 0, openFlag = 0;                    // openFlag: 1 if the chapter is open
  int curCapterCount = 0, maxCapterCount = 5;  // strongholds that still stand, and how many there are
  int curBoxCount = 0, maxBoxCount = 0;        // boxes that the player can open, and how many strongholds have fallen
  FIELDS(id, openFlag, curCapterCount, maxCapterCount, curBoxCount, maxBoxCount)
};
struct LegionDungeonEventInfo {
  static constexpr int LOCKED = -1, FULL = 10000;  // values of curProgress
  struct Monster {
    int id = 0, post = 0, num = 0;  // id: MonsterConfig
    FIELDS(id, post, num)
  };
  int id = 0, chapter = 0;
  int curProgress = 0;  // strength left, in hundredths of a percent
  int64_t force = 0;
  int haveBox = 0;
  std::vector<Monster> monsterInfos;
  FIELDS(id, chapter, curProgress, force, haveBox, monsterInfos)
  bool isCleared() const { return curProgress == 0; }
  bool isLocked() const { return curProgress < 0; }
  bool isOpen() const { return curProgress > 0; }
};

struct LegionDungeonState {
  static constexpr int CHAPTERS = 5, STRONGHOLDS = 5;
  int curCount = 5, totalCount = 5;                      // fights left today, and those that a day allows
  std::array<LegionDungeonInfo, CHAPTERS> dungeonInfos;  // from the first chapter to the last
};

struct LegionChapterOpen {  // what DungeonXModule is opened with
  int chapter = 0;
};

namespace AppEvent {
inline constexpr Event<> PROXY_DUNGEONX_CHAPTER_UPDATE;                    // the list of chapters has changed
inline constexpr Event<> PROXY_DUNGEONX_EVENT_UPDATE;                      // their strongholds have changed
inline constexpr Event<> PROXY_DUNGEONX_TIP_UPDATE;                        // other boxes or fights are left
inline constexpr Event<LegionDungeonEventInfo> PROXY_DUNGEONX_BOX_UPDATE;  // the player has opened its box
}  // namespace AppEvent

class DungeonXProxy final : public BasicProxy {
 public:
  using Strongholds = std::array<LegionDungeonEventInfo, LegionDungeonState::STRONGHOLDS>;  // in the order of the map

  DungeonXProxy();
  void initSyncData(const Message& snapshot) override;
  void resetAttr() override;
  void resetCountSyncData() override;

  const LegionDungeonState& getAllDungeonData() const { return state_; }
  const Strongholds& getOneChapterEventsInfoByID(int chapter) const { return strongholds_[chapterIndex(chapter)]; }
  const LegionDungeonEventInfo* findStronghold(int strongholdId) const;
  int getMaxPassedID() const { return maxPassId_; }  // the furthest stronghold that has ever fallen
  int canGetAllCurBoxCount() const;                  // how many boxes wait for the player in all chapters
  bool checkRewardBoxState() const { return canGetAllCurBoxCount() != 0; }

  int getNewestChapter() const;  // the last one that is open

  // Requests.
  void askState() const { query<GET_CAMPAIGN>(); }
  bool openBox(int strongholdId);

  // What the server is asked, and what it tells by itself.
  enum Command { GET_CAMPAIGN = 270000, OPEN_BOX = 270003, STRONGHOLDS_CHANGED = 270004 };

 private:
  struct StateAnswer;
  struct FightPush;
  struct OpenBoxAnswer;
  static size_t chapterIndex(int chapter);
  void onRefused() override { askState(); }
  void reset();
  void storeChapter(const LegionDungeonInfo& info);
  void openChapter(int chapter);
  LegionDungeonEventInfo* storeStronghold(const LegionDungeonEventInfo& info);
  void openNextAfter(const LegionDungeonEventInfo& cleared);
  void onState(const StateAnswer& answer);
  void onFight(const FightPush& push);
  void onBoxOpened(const OpenBoxAnswer& answer);

  LegionDungeonState state_;
  std::array<Strongholds, LegionDungeonState::CHAPTERS> strongholds_;
  int maxPassId_ = 0;
};
