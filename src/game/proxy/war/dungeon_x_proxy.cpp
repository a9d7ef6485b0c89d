#include "game/proxy/war/dungeon_x_proxy.h"

#include "framework/config_data_manager.h"
#include "game/proxy/legion/legion_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/say.h"

namespace {

constexpr int kChapters = LegionDungeonState::CHAPTERS, kStrongholds = LegionDungeonState::STRONGHOLDS;

struct LegionDungeonSnapshot {
  std::vector<LegionDungeonInfo> legionDungeonInfos;
  std::optional<int> legDunCurCount;
  FIELDS(legionDungeonInfos, legDunCurCount)
};

int placeOnMap(int strongholdId) {  // from 1 on; 0 for one that doesn't exist
  return ConfigDataManager::find(ConfigData::LegionEventConfig, strongholdId).num("sort");
}

bool isChapter(int id) { return id >= 1 && id <= kChapters; }

}  // namespace

struct DungeonXProxy::StateAnswer {
  int rs = 0;
  std::vector<LegionDungeonInfo> dungeonInfos;
  std::vector<LegionDungeonEventInfo> eventInfos;
  int curCount = 0, maxPassId = 0;
  FIELDS(rs, dungeonInfos, eventInfos, curCount, maxPassId)
};
struct DungeonXProxy::FightPush {
  int rs = 0, curCount = 0;
  std::optional<int> maxPassId;
  std::vector<LegionDungeonEventInfo> eventInfos;
  FIELDS(rs, curCount, maxPassId, eventInfos)
};
struct DungeonXProxy::OpenBoxAnswer {
  int rs = 0, id = 0;
  FIELDS(rs, id)
};

DungeonXProxy::DungeonXProxy() {
  reset();
  onGranted<GET_CAMPAIGN>(&DungeonXProxy::onState);
  onGranted<OPEN_BOX>(&DungeonXProxy::onBoxOpened);
  onGranted<STRONGHOLDS_CHANGED>(&DungeonXProxy::onFight);
  MsgCenter::addEventListener(AppEvent::PROXY_LEGION_MAINSCENE_BUILDING_UPDATE, handler(this, [this] {
                                if (!proxy<RoleProxy>().hasLegion()) reset();
                              }));
}

// Until the server has answered, only the first stronghold is open.
void DungeonXProxy::reset() {
  state_ = {};
  for (int chapter = 1; chapter <= kChapters; ++chapter) {
    state_.dungeonInfos[chapterIndex(chapter)] = {.id = chapter, .curCapterCount = kStrongholds};
    for (int i = 0; i < kStrongholds; ++i) {
      LegionDungeonEventInfo info;
      info.id = (chapter - 1) * kStrongholds + i + 1;  // counted from 1 on through all chapters
      info.chapter = chapter;
      info.curProgress = LegionDungeonEventInfo::LOCKED;
      strongholds_[chapterIndex(chapter)][size_t(i)] = info;
    }
  }
  openChapter(1);
  maxPassId_ = 0;
}

void DungeonXProxy::resetAttr() { reset(); }

void DungeonXProxy::resetCountSyncData() {
  reset();
  if (proxy<RoleProxy>().hasLegion()) askState();  // the campaign may be on show
}

void DungeonXProxy::initSyncData(const Message& snapshot) {
  reset();  // the campaign may have begun anew since the last login
  auto login = fromSnapshot<LegionDungeonSnapshot>(snapshot);
  for (const LegionDungeonInfo& info : login.legionDungeonInfos)
    if (isChapter(info.id)) storeChapter(info);
  if (login.legDunCurCount) state_.curCount = *login.legDunCurCount;
}

size_t DungeonXProxy::chapterIndex(int chapter) { return size_t(std::clamp(chapter, 1, kChapters) - 1); }

int DungeonXProxy::getNewestChapter() const {
  auto locked = std::ranges::find(state_.dungeonInfos, 0, &LegionDungeonInfo::openFlag);
  return int(locked - state_.dungeonInfos.begin());
}

int DungeonXProxy::canGetAllCurBoxCount() const {
  int sum = 0;
  for (const LegionDungeonInfo& chapter : state_.dungeonInfos) sum += std::clamp(chapter.curBoxCount, 0, kStrongholds);
  return sum;
}

// The server lists only open chapters.
void DungeonXProxy::storeChapter(const LegionDungeonInfo& info) {
  LegionDungeonInfo& chapter = state_.dungeonInfos[chapterIndex(info.id)];
  chapter = info;
  chapter.openFlag = 1;
}

void DungeonXProxy::openChapter(int chapter) {
  state_.dungeonInfos[chapterIndex(chapter)].openFlag = 1;
  LegionDungeonEventInfo& first = strongholds_[chapterIndex(chapter)].front();
  if (first.isLocked()) first.curProgress = LegionDungeonEventInfo::FULL;
}

LegionDungeonEventInfo* DungeonXProxy::storeStronghold(const LegionDungeonEventInfo& info) {
  int position = placeOnMap(info.id);
  if (!isChapter(info.chapter) || position < 1 || position > kStrongholds) return nullptr;
  LegionDungeonEventInfo& stronghold = strongholds_[chapterIndex(info.chapter)][size_t(position - 1)];
  stronghold = info;
  return &stronghold;
}

void DungeonXProxy::onState(const StateAnswer& answer) {
  for (const LegionDungeonInfo& info : answer.dungeonInfos) {
    if (!isChapter(info.id)) continue;
    storeChapter(info);
    if (info.curCapterCount == 0 && info.id < kChapters) openChapter(info.id + 1);
  }
  for (const LegionDungeonEventInfo& info : answer.eventInfos) storeStronghold(info);
  state_.curCount = answer.curCount;
  maxPassId_ = std::max(0, answer.maxPassId);

  MsgCenter::sendNotification(AppEvent::PROXY_DUNGEONX_CHAPTER_UPDATE);
  MsgCenter::sendNotification(AppEvent::PROXY_DUNGEONX_EVENT_UPDATE);
  MsgCenter::sendNotification(AppEvent::PROXY_DUNGEONX_TIP_UPDATE);
}

void DungeonXProxy::openNextAfter(const LegionDungeonEventInfo& cleared) {
  int position = placeOnMap(cleared.id);
  if (position == kStrongholds) {
    if (cleared.chapter < kChapters) openChapter(cleared.chapter + 1);
    return;
  }
  // Positions count from 1, so this is the index of the next stronghold.
  LegionDungeonEventInfo& next = strongholds_[chapterIndex(cleared.chapter)][size_t(position)];
  if (next.isLocked()) next.curProgress = LegionDungeonEventInfo::FULL;
}

void DungeonXProxy::onFight(const FightPush& push) {
  state_.curCount = push.curCount;
  maxPassId_ = std::max(maxPassId_, push.maxPassId.value_or(0));

  bool isAnyCleared = false;
  for (const LegionDungeonEventInfo& info : push.eventInfos) {
    const LegionDungeonEventInfo* known = findStronghold(info.id);
    const bool wasCleared = known && known->isCleared();  // another member took it while the player fought there
    const LegionDungeonEventInfo* stored = storeStronghold(info);
    if (!stored || !stored->isCleared() || wasCleared) continue;

    isAnyCleared = true;
    if (stored->id >= maxPassId_) openNextAfter(*stored);  // before maxPassId_ the server says what is open
    LegionDungeonInfo& chapter = state_.dungeonInfos[chapterIndex(stored->chapter)];
    chapter.curCapterCount = std::max(0, chapter.curCapterCount - 1);
    if (stored->haveBox == 1) ++chapter.curBoxCount;
    ++chapter.maxBoxCount;
  }

  if (!push.eventInfos.empty()) {
    MsgCenter::sendNotification(AppEvent::PROXY_DUNGEONX_CHAPTER_UPDATE);
    MsgCenter::sendNotification(AppEvent::PROXY_DUNGEONX_EVENT_UPDATE);
  }
  MsgCenter::sendNotification(AppEvent::PROXY_DUNGEONX_TIP_UPDATE);
  // A cleared stronghold adds to the legion's buildings, as a donation does.
  if (isAnyCleared) MsgCenter::sendNotification(AppEvent::PROXY_LEGION_MATE_GAVE);
}

bool DungeonXProxy::openBox(int strongholdId) { return requestFree<OPEN_BOX>(IdRequest{strongholdId}); }

const LegionDungeonEventInfo* DungeonXProxy::findStronghold(int strongholdId) const {
  for (const Strongholds& chapter : strongholds_) {
    for (const LegionDungeonEventInfo& info : chapter)
      if (info.id == strongholdId) return &info;
  }
  return nullptr;
}

// The box's chapter comes from its stronghold: the player may look at another chapter by now.
void DungeonXProxy::onBoxOpened(const OpenBoxAnswer& answer) {
  const LegionDungeonEventInfo* known = findStronghold(answer.id);
  if (!known) return;

  LegionDungeonEventInfo opened = *known;
  opened.haveBox = 0;
  storeStronghold(opened);
  int& boxes = state_.dungeonInfos[chapterIndex(opened.chapter)].curBoxCount;
  boxes = std::max(0, boxes - 1);

  say(3702);  // 宝箱已开启
  MsgCenter::sendNotification(AppEvent::PROXY_DUNGEONX_BOX_UPDATE, opened);
  MsgCenter::sendNotification(AppEvent::PROXY_DUNGEONX_CHAPTER_UPDATE);
  MsgCenter::sendNotification(AppEvent::PROXY_DUNGEONX_TIP_UPDATE);
}
