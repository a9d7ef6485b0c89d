#include "game/proxy/war/dungeon_proxy.h"

#include "framework/config_data_manager.h"
#include "framework/look_up.h"
#include "game/battle_type.h"
#include "game/game_ui.h"
#include "game/modules/war.h"
#include "game/proxy/player/red_point_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/war/limit_exp_proxy.h"
#include "game/text_words.h"
#include "game/words.h"

namespace {

struct DungeonSnapshot {
  DungeonListInfo dungeonInfos;
  FIELDS(dungeonInfos)
};
struct BoxRequest {
  int boxNum = 0, dungeoId = 0;
  FIELDS(boxNum, dungeoId)
};

template <class T>
void replace(std::vector<T>& all, const T& info) {
  if (T* same = lookUp(all, info.id, &T::id)) {
    *same = info;
  } else {
    all.push_back(info);
  }
}

}  // namespace

struct DungeonProxy::ListChange {
  int rs = 0, type = 0;
  std::optional<DungeonChapterInfo> dungeoInfos;
  std::optional<DungeonExploreInfo> dungeoExplore;
  FIELDS(rs, type, dungeoInfos, dungeoExplore)
};
struct DungeonProxy::NewDay {
  struct Times {
    int id = 0, times = 0;
    FIELDS(id, times)
  };
  int rs = 0;
  std::vector<Times> info;
  FIELDS(rs, info)
};

DungeonProxy::DungeonProxy() {
  proxy<RedPointProxy>().addCounter(RedPointType::DUNGEON, handler(this, &DungeonProxy::getTimesLeft));
  onGranted<GET_DUNGEON>(&DungeonProxy::onDetail);
  onMessage<LIST_CHANGED>(&DungeonProxy::onListChange);
  onGranted<GET_NEW_TIMES>(&DungeonProxy::onNewDay);
  onMessage<TAKE_BOX>([this](const BoxAnswer& answer, const BoxRequest& asked) { onBoxes(answer, asked.dungeoId); });
  onMessage<BUY_TIMES>(&DungeonProxy::onTimes);
  onMessage<CHAPTER_FIRST_WON>(
      [](const ResultAnswer& push) { MsgCenter::sendNotification(AppEvent::PROXY_DUNGEON_FIRST_PASS, push); });
}

void DungeonProxy::initSyncData(const Message& snapshot) {
  details_.clear();
  timesPrices_.clear();
  store(fromSnapshot<DungeonSnapshot>(snapshot).dungeonInfos);
}

// The list stays until the next login brings a new one.
void DungeonProxy::resetAttr() {
  details_.clear();
  timesPrices_.clear();
}

void DungeonProxy::store(DungeonListInfo list) {
  std::ranges::sort(list.dungeoInfos, std::greater(), &DungeonChapterInfo::id);
  list_ = std::move(list);
  MsgCenter::sendNotification(AppEvent::PROXY_DUNGEON_LIST_INFO_UPDATE);
}

// ---- what is known

bool DungeonProxy::isDungeonOpen(int chapter) const {
  return lookUp(list_.dungeoInfos, chapter, &DungeonChapterInfo::id);
}

bool DungeonProxy::hasRankFor(Row chapter) {
  return proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_militaryRank) >= chapter.num("rankneed");
}

int DungeonProxy::getNewestChapter() const {
  auto isLetIn = [](const DungeonChapterInfo& chapter) {
    Row row = ConfigDataManager::find(ConfigData::ChapterConfig, chapter.id);
    return row && hasRankFor(row);  // a newer server may have more chapters than the tables
  };
  auto newest = std::ranges::find_if(list_.dungeoInfos, isLetIn);
  return newest == list_.dungeoInfos.end() ? 0 : newest->id;
}

int DungeonProxy::getDungeonOpenNum(int chapter) const {
  const DungeonChapterInfo* found = lookUp(list_.dungeoInfos, chapter, &DungeonChapterInfo::id);
  return found ? found->len : 1;
}

int DungeonProxy::getTimesById(int adventure) const {
  Row row = ConfigDataManager::find(ConfigData::AdventureConfig, adventure);
  if (!row || proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_level) < row.num("level")) return 0;
  const DungeonExploreInfo* found = lookUp(list_.dungeoExplore, adventure, &DungeonExploreInfo::id);
  return found ? found->count : 0;
}

const DungeonExploreInfo* DungeonProxy::getExploreInfoByID(int place) const {
  bool isThere = place >= 1 && place <= int(list_.dungeoExplore.size());
  return isThere ? &list_.dungeoExplore[size_t(place) - 1] : nullptr;
}

const DungeonDetailInfo* DungeonProxy::getDungeonById(int dungeon) const { return lookUp(details_, dungeon); }

std::optional<int> DungeonProxy::getTimesPrice(int dungeon) const {
  const int* price = lookUp(timesPrices_, dungeon);
  return price ? std::optional(*price) : std::nullopt;
}

DungeonTarget DungeonTarget::of(int battleType, int64_t stage) {
  bool isChapter = battleType == BattleType::level;
  Row row = ConfigDataManager::find(isChapter ? ConfigData::EventConfig : ConfigData::AdventureEventConfig, int(stage));
  return {isChapter ? CHAPTER : ADVENTURE, row.num("chapter")};
}

int DungeonProxy::getTimes(const DungeonTarget& dungeon) const {
  if (dungeon.isChapter()) return proxy<RoleProxy>().getRoleAttrInt(PlayerPowerDefine::POWER_energy);
  const DungeonDetailInfo* detail = getDungeonById(dungeon.id);
  return detail ? detail->times : std::max(0, getTimesById(dungeon.id));
}

int DungeonProxy::getMostTimes(const DungeonTarget& dungeon) const {
  if (dungeon.isChapter()) return RoleProxy::energyMax;
  const DungeonDetailInfo* detail = getDungeonById(dungeon.id);
  const DungeonExploreInfo* listed = lookUp(list_.dungeoExplore, dungeon.id, &DungeonExploreInfo::id);
  if (detail) return detail->timesTotal;
  return listed ? listed->totalCount : 0;
}

int DungeonProxy::getSubBattleType(const DungeonTarget& dungeon) {
  constexpr int elite = 3;  // `type` of AdventureConfig
  return !dungeon.isChapter() && ConfigDataManager::find(ConfigData::AdventureConfig, dungeon.id).num("type") == elite;
}

// ---- what the server says

void DungeonProxy::onDetail(const DungeonDetailInfo& info) {
  DungeonDetailInfo& detail = details_[info.dungeoId];
  detail = info;
  for (auto& stage : detail.eventInfo) stage.star = std::clamp(stage.star, 0, DungeonDetailInfo::STARS);
  MsgCenter::sendNotification(AppEvent::PROXY_DUNGEON_GET_INFOS, detail);
}

// The player may look at another dungeon by now.
void DungeonProxy::onBoxes(const BoxAnswer& answer, int dungeon) {
  DungeonDetailInfo* known = lookUp(details_, dungeon);
  if (answer.rs == 0 && known) known->boxes = answer.boxes;
  MsgCenter::sendNotification(AppEvent::PROXY_DUNGEON_GET_BOXREWARD, answer);
}

void DungeonProxy::onTimes(const ChallengeTimesAnswer& answer, const ChallengeTimes& asked) {
  int dungeon = asked.dungeoId;  // a refusal doesn't repeat it
  timesPrices_.erase(dungeon);
  if (answer.isGranted() && answer.type == ChallengeTimes::ASK) timesPrices_[dungeon] = answer.money;

  DungeonDetailInfo* known = lookUp(details_, answer.dungeoId);
  if (answer.isGranted() && answer.type == ChallengeTimes::BUY && known) known->times = answer.advanceTimes;
  MsgCenter::sendNotification(AppEvent::PROXY_DUNGEON_BUY_TIMES, answer);
}

int DungeonProxy::getTimesLeft() const {
  int64_t sum = 0;
  for (const DungeonExploreInfo& adventure : list_.dungeoExplore)
    if (adventure.id != LimitExpProxy::ADVENTURE) sum += std::max(0, getTimesById(adventure.id));
  return asCount(sum);
}

void DungeonProxy::onListChange(const ListChange& change) {
  if (change.rs == 0) {
    DungeonListInfo list = list_;
    if (change.type == DungeonTarget::CHAPTER && change.dungeoInfos) replace(list.dungeoInfos, *change.dungeoInfos);
    if (change.type != DungeonTarget::CHAPTER && change.dungeoExplore)
      replace(list.dungeoExplore, *change.dungeoExplore);
    store(std::move(list));
  }
  proxy<RedPointProxy>().check(RedPointType::DUNGEON);

  // An adventure whose details are known takes over the new numbers, whatever `rs` says.
  if (!change.dungeoExplore) return;
  const DungeonExploreInfo& adventure = *change.dungeoExplore;
  DungeonDetailInfo* detail = lookUp(details_, adventure.id);
  if (!detail) return;

  detail->times = adventure.count;
  detail->timesTotal = adventure.totalCount;
  detail->star = adventure.star;
  detail->totalStar = adventure.totalStar;
  MsgCenter::sendNotification(AppEvent::PROXY_DUNGEON_GET_INFOS, *detail);
}

void DungeonProxy::resetCountSyncData() {
  timesPrices_.clear();
  send<GET_NEW_TIMES>();
}

void DungeonProxy::onNewDay(const NewDay& day) {
  for (const auto& [id, times] : day.info) {
    if (DungeonDetailInfo* known = lookUp(details_, id)) {
      known->times = times;
      MsgCenter::sendNotification(AppEvent::PROXY_DUNGEON_RESET_DATA, times);
    }
    for (DungeonExploreInfo& adventure : list_.dungeoExplore)
      if (adventure.id == id && adventure.count != DungeonExploreInfo::UNCOUNTED) adventure.count = times;
  }
  MsgCenter::sendNotification(AppEvent::PROXY_DUNGEON_LIST_INFO_UPDATE);
  proxy<RedPointProxy>().check(RedPointType::DUNGEON);
}

// ---- requests

void DungeonProxy::onRefused() {
  for (const auto& [id, known] : details_) askDungeon(id);
}

void DungeonProxy::askDungeon(int dungeon) const { query<GET_DUNGEON>(IdRequest{dungeon}); }
bool DungeonProxy::takeBox(int box, int dungeon) { return requestFree<TAKE_BOX>(BoxRequest{box, dungeon}); }

bool DungeonProxy::onExterInstanceSender(int place) {
  const DungeonExploreInfo* adventure = getExploreInfoByID(place);
  int level = adventure ? ConfigDataManager::find(ConfigData::AdventureConfig, adventure->id).num("level") : 0;
  if (proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_level) < level) {
    GameUi::current().showSysMessage(TextWords::get(Words::lordAt) + std::to_string(level) +
                                     TextWords::get(Words::levelOpens));
    return false;
  }

  DungeonTarget dungeon = adventure ? DungeonTarget{DungeonTarget::ADVENTURE, adventure->id}
                                    : DungeonTarget{DungeonTarget::CHAPTER, getNewestChapter()};
  if (dungeon.id == 0) return false;

  GameUi::current().closeModule(Modules::DungeonModule);
  GameUi::current().openAtOnce(Modules::DungeonModule, {.data = dungeon});
  return true;
}
