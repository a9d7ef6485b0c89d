// The legion's own campaign, which begins anew each day: five chapters of five strongholds, whose strength stays worn
// down from fight to fight, whoever of the legion fought there. A stronghold that has fallen leaves each member a box.
//
//   const auto& strongholds = proxy<DungeonXProxy>().getOneChapterEventsInfoByID(chapter);
#pragma once
#include <array>

#include "game/proxy/basic_proxy.h"

struct LegionDungeonInfo {
  int id = 0, openFlag = 0;
  int curCapterCount = 0, maxCapterCount = 5;  // strongholds that still stand, of how many
  int curBoxCount = 0, maxBoxCount = 0;        // boxes to be opened, of one for each stronghold that fell
  FIELDS(id, openFlag, curCapterCount, maxCapterCount, curBoxCount, maxBoxCount)
};
struct LegionDungeonEventInfo {
  static constexpr int LOCKED = -1, FULL = 10000;
  struct Monster {
    int id = 0, post = 0, num = 0;  // of MonsterConfig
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
  int curCount = 5, totalCount = 5;                      // fights left today, of how many
  std::array<LegionDungeonInfo, CHAPTERS> dungeonInfos;  // in their order
};

struct LegionChapterOpen {  // for DungeonXModule
  int chapter = 0;
};

namespace AppEvent {
inline constexpr Event<> PROXY_DUNGEONX_CHAPTER_UPDATE;                    // the list of chapters
inline constexpr Event<> PROXY_DUNGEONX_EVENT_UPDATE;                      // their strongholds
inline constexpr Event<> PROXY_DUNGEONX_TIP_UPDATE;                        // boxes or fights left
inline constexpr Event<LegionDungeonEventInfo> PROXY_DUNGEONX_BOX_UPDATE;  // the stronghold whose box was opened
}  // namespace AppEvent

class DungeonXProxy final : public BasicProxy {
 public:
  using Strongholds = std::array<LegionDungeonEventInfo, LegionDungeonState::STRONGHOLDS>;  // in the order of the map

  DungeonXProxy();
  void initSyncData(const Message& snapshot) override;
  void resetAttr() override;
  void resetCountSyncData() override;

  const LegionDungeonState& getAllDungeonData() const { return state_; }
  const Strongholds& getOneChapterEventsInfoByID(int chapter) const { return strongholds_[place(chapter)]; }
  const LegionDungeonEventInfo* find(int stronghold) const;
  int getMaxPassedID() const { return maxPassId_; }  // the furthest stronghold that has ever fallen
  int canGetAllCurBoxCount() const;                  // boxes that wait for the player, in all chapters
  bool checkRewardBoxState() const { return canGetAllCurBoxCount() != 0; }

  int getNewestChapter() const;  // of the open ones

  // Requests.
  void askState() const { look<270000>(); }
  bool openBox(int stronghold);

 private:
  struct StateAnswer;
  struct FightPush;
  struct BoxOpened;
  static size_t place(int chapter);
  void onRefused() override { askState(); }
  void reset();
  void storeChapter(const LegionDungeonInfo& info);
  void open(int chapter);
  LegionDungeonEventInfo* store(const LegionDungeonEventInfo& info);
  void openAfter(const LegionDungeonEventInfo& cleared);
  void onState(const StateAnswer& answer);
  void onFight(const FightPush& push);
  void onBox(const BoxOpened& answer);

  LegionDungeonState state_;
  std::array<Strongholds, LegionDungeonState::CHAPTERS> strongholds_;
  int maxPassId_ = 0;
};
