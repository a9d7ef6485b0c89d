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

int placeOnMap(int stronghold) {  // from 1 on; 0 for one that doesn't exist
  return ConfigDataManager::find(ConfigData::LegionEventConfig, stronghold).num("sort");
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
struct DungeonXProxy::BoxOpened {
  int rs = 0, id = 0;
  FIELDS(rs, id)
};

DungeonXProxy::DungeonXProxy() {
  reset();
  onGranted<GET_CAMPAIGN>(&DungeonXProxy::onState);
  onGranted<OPEN_BOX>(&DungeonXProxy::onBox);
  onGranted<STRONGHOLDS_CHANGED>(&DungeonXProxy::onFight);
  MsgCenter::addEventListener(AppEvent::PROXY_LEGION_MAINSCENE_BUILDING_UPDATE, handler(this, [this] {
                                if (!proxy<RoleProxy>().hasLegion()) reset();
                              }));
}

// Until the server has answered, only the first stronghold is open.
void DungeonXProxy::reset() {
  state_ = {};
  for (int chapter = 1; chapter <= kChapters; ++chapter) {
    state_.dungeonInfos[place(chapter)] = {.id = chapter, .curCapterCount = kStrongholds};
    for (int i = 0; i < kStrongholds; ++i) {
      LegionDungeonEventInfo info;
      info.id = (chapter - 1) * kStrongholds + i + 1;
      info.chapter = chapter;
      info.curProgress = LegionDungeonEventInfo::LOCKED;
      strongholds_[place(chapter)][size_t(i)] = info;
    }
  }
  open(1);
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

size_t DungeonXProxy::place(int chapter) { return size_t(std::clamp(chapter, 1, kChapters) - 1); }

int DungeonXProxy::getNewestChapter() const {
  auto locked = std::ranges::find(state_.dungeonInfos, 0, &LegionDungeonInfo::openFlag);
  return int(locked - state_.dungeonInfos.begin());
}

int DungeonXProxy::canGetAllCurBoxCount() const {
  int sum = 0;
  for (const LegionDungeonInfo& chapter : state_.dungeonInfos) sum += std::clamp(chapter.curBoxCount, 0, kStrongholds);
  return sum;
}

// The server tells only of chapters that are open.
void DungeonXProxy::storeChapter(const LegionDungeonInfo& info) {
  LegionDungeonInfo& chapter = state_.dungeonInfos[place(info.id)];
  chapter = info;
  chapter.openFlag = 1;
}

void DungeonXProxy::open(int chapter) {
  state_.dungeonInfos[place(chapter)].openFlag = 1;
  LegionDungeonEventInfo& first = strongholds_[place(chapter)].front();
  if (first.isLocked()) first.curProgress = LegionDungeonEventInfo::FULL;
}

LegionDungeonEventInfo* DungeonXProxy::store(const LegionDungeonEventInfo& info) {
  int at = placeOnMap(info.id);
  if (!isChapter(info.chapter) || at < 1 || at > kStrongholds) return nullptr;
  LegionDungeonEventInfo& stronghold = strongholds_[place(info.chapter)][size_t(at - 1)];
  stronghold = info;
  return &stronghold;
}

void DungeonXProxy::onState(const StateAnswer& answer) {
  for (const LegionDungeonInfo& info : answer.dungeonInfos) {
    if (!isChapter(info.id)) continue;
    storeChapter(info);
    if (info.curCapterCount == 0 && info.id < kChapters) open(info.id + 1);
  }
  for (const LegionDungeonEventInfo& info : answer.eventInfos) store(info);
  state_.curCount = answer.curCount;
  maxPassId_ = std::max(0, answer.maxPassId);

  MsgCenter::sendNotification(AppEvent::PROXY_DUNGEONX_CHAPTER_UPDATE);
  MsgCenter::sendNotification(AppEvent::PROXY_DUNGEONX_EVENT_UPDATE);
  MsgCenter::sendNotification(AppEvent::PROXY_DUNGEONX_TIP_UPDATE);
}

void DungeonXProxy::openAfter(const LegionDungeonEventInfo& cleared) {
  int at = placeOnMap(cleared.id);
  if (at == kStrongholds) {
    if (cleared.chapter < kChapters) open(cleared.chapter + 1);
    return;
  }
  LegionDungeonEventInfo& next = strongholds_[place(cleared.chapter)][size_t(at)];
  if (next.isLocked()) next.curProgress = LegionDungeonEventInfo::FULL;
}

void DungeonXProxy::onFight(const FightPush& push) {
  state_.curCount = push.curCount;
  maxPassId_ = std::max(maxPassId_, push.maxPassId.value_or(0));

  bool hasFallen = false;
  for (const LegionDungeonEventInfo& info : push.eventInfos) {
    const LegionDungeonEventInfo* known = find(info.id);
    const bool hadFallen = known && known->isCleared();  // a mate took it while the player fought there
    const LegionDungeonEventInfo* stored = store(info);
    if (!stored || !stored->isCleared() || hadFallen) continue;

    hasFallen = true;
    if (stored->id >= maxPassId_) openAfter(*stored);  // before the furthest one, the server tells what is open
    LegionDungeonInfo& chapter = state_.dungeonInfos[place(stored->chapter)];
    chapter.curCapterCount = std::max(0, chapter.curCapterCount - 1);
    chapter.curBoxCount += stored->haveBox == 1;
    ++chapter.maxBoxCount;
  }

  if (!push.eventInfos.empty()) {
    MsgCenter::sendNotification(AppEvent::PROXY_DUNGEONX_CHAPTER_UPDATE);
    MsgCenter::sendNotification(AppEvent::PROXY_DUNGEONX_EVENT_UPDATE);
  }
  MsgCenter::sendNotification(AppEvent::PROXY_DUNGEONX_TIP_UPDATE);
  if (hasFallen) MsgCenter::sendNotification(AppEvent::PROXY_LEGION_MATE_GAVE);  // it adds to the legion's buildings
}

bool DungeonXProxy::openBox(int stronghold) { return requestFree<OPEN_BOX>(IdRequest{stronghold}); }

const LegionDungeonEventInfo* DungeonXProxy::find(int stronghold) const {
  for (const Strongholds& chapter : strongholds_) {
    for (const LegionDungeonEventInfo& info : chapter)
      if (info.id == stronghold) return &info;
  }
  return nullptr;
}

// The player may look at another chapter by now.
void DungeonXProxy::onBox(const BoxOpened& answer) {
  const LegionDungeonEventInfo* known = find(answer.id);
  if (!known) return;

  LegionDungeonEventInfo opened = *known;
  opened.haveBox = 0;
  store(opened);
  int& boxes = state_.dungeonInfos[place(opened.chapter)].curBoxCount;
  boxes = std::max(0, boxes - 1);

  say(3702);  // 宝箱已开启
  MsgCenter::sendNotification(AppEvent::PROXY_DUNGEONX_BOX_UPDATE, opened);
  MsgCenter::sendNotification(AppEvent::PROXY_DUNGEONX_CHAPTER_UPDATE);
  MsgCenter::sendNotification(AppEvent::PROXY_DUNGEONX_TIP_UPDATE);
}
