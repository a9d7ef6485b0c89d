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

namespace {

struct DungeonSnapshot {
  DungeonListInfo dungeonInfos;
  FIELDS(dungeonInfos)
};
struct BoxRequest {
  int boxNum = 0, dungeoId = 0;
  FIELDS(boxNum, dungeoId)
};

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
  resetAttr();
  setList(fromSnapshot<DungeonSnapshot>(snapshot).dungeonInfos);
}

// The list stays until the next login brings a new one.
void DungeonProxy::resetAttr() {
  details_.clear();
  timesPrices_.clear();
}

void DungeonProxy::setList(DungeonListInfo list) {
  std::ranges::sort(list.dungeoInfos, std::greater(), &DungeonChapterInfo::id);
  list_ = std::move(list);
  MsgCenter::sendNotification(AppEvent::PROXY_DUNGEON_LIST_INFO_UPDATE);
}

// ---- what is known

bool DungeonProxy::isDungeonOpen(int chapterId) const {
  return lookUp(list_.dungeoInfos, chapterId, &DungeonChapterInfo::id);
}

bool DungeonProxy::hasRankFor(Row chapter) {
  return proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_militaryRank) >= chapter.num("rankneed");
}

bool DungeonProxy::hasLevelFor(Row adventure) {
  return proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_level) >= adventure.num("level");
}

bool DungeonProxy::hasLevelForOrSay(Row adventure) {
  if (hasLevelFor(adventure)) return true;
  // 主公达到…级后开启
  GameUi::current().showSysMessage(TextWords::get(608) + std::to_string(adventure.num("level")) + TextWords::get(609));
  return false;
}

int DungeonProxy::getNewestChapter() const {
  auto mayEnter = [](const DungeonChapterInfo& chapter) {
    Row row = ConfigDataManager::find(ConfigData::ChapterConfig, chapter.id);
    return row && hasRankFor(row);  // a newer server may have more chapters than the tables
  };
  auto newest = std::ranges::find_if(list_.dungeoInfos, mayEnter);
  return newest == list_.dungeoInfos.end() ? 0 : newest->id;
}

int DungeonProxy::getDungeonOpenNum(int chapterId) const {
  const DungeonChapterInfo* chapter = lookUp(list_.dungeoInfos, chapterId, &DungeonChapterInfo::id);
  return chapter ? chapter->len : 1;
}

int DungeonProxy::getTimesById(int adventureId) const {
  Row row = ConfigDataManager::find(ConfigData::AdventureConfig, adventureId);
  if (!row || !hasLevelFor(row)) return 0;
  const DungeonExploreInfo* adventure = lookUp(list_.dungeoExplore, adventureId, &DungeonExploreInfo::id);
  return adventure ? adventure->count : 0;
}

const DungeonExploreInfo* DungeonProxy::getExploreInfoByID(int place) const {
  bool isListed = place >= 1 && place <= int(list_.dungeoExplore.size());
  return isListed ? &list_.dungeoExplore[size_t(place) - 1] : nullptr;
}

const DungeonDetailInfo* DungeonProxy::getDungeonById(int dungeonId) const { return lookUp(details_, dungeonId); }

std::optional<int> DungeonProxy::getTimesPrice(int dungeonId) const {
  const int* price = lookUp(timesPrices_, dungeonId);
  return price ? std::optional(*price) : std::nullopt;
}

DungeonTarget DungeonTarget::of(int battleType, int64_t stage) {
  const bool isChapter = battleType == BattleType::level;
  Row row = ConfigDataManager::find(isChapter ? ConfigData::EventConfig : ConfigData::AdventureEventConfig, int(stage));
  return {isChapter ? CHAPTER : ADVENTURE, row.num("chapter")};
}

int DungeonProxy::getTimes(const DungeonTarget& dungeon) const {
  if (dungeon.isChapter()) return proxy<RoleProxy>().getRoleAttrInt(PlayerPowerDefine::POWER_energy);
  const DungeonDetailInfo* detail = getDungeonById(dungeon.id);
  return detail ? detail->times : std::max(0, getTimesById(dungeon.id));
}

int DungeonProxy::getMaxTimes(const DungeonTarget& dungeon) const {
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

// The boxes are those of the dungeon that was asked about: the player may look at another one by now.
void DungeonProxy::onBoxes(const BoxAnswer& answer, int dungeonId) {
  DungeonDetailInfo* detail = lookUp(details_, dungeonId);
  if (answer.rs == 0 && detail) detail->boxes = answer.boxes;
  MsgCenter::sendNotification(AppEvent::PROXY_DUNGEON_GET_BOXREWARD, answer);
}

void DungeonProxy::onTimes(const ChallengeTimesAnswer& answer, const ChallengeTimes& asked) {
  int dungeonId = asked.dungeoId;  // a refusal doesn't name the dungeon
  timesPrices_.erase(dungeonId);
  if (answer.isGranted() && answer.type == ChallengeTimes::ASK) timesPrices_[dungeonId] = answer.money;

  DungeonDetailInfo* detail = lookUp(details_, answer.dungeoId);
  if (answer.isGranted() && answer.type == ChallengeTimes::BUY && detail) detail->times = answer.advanceTimes;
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
    if (change.type == DungeonTarget::CHAPTER && change.dungeoInfos)
      addOrReplace(list.dungeoInfos, *change.dungeoInfos, &DungeonChapterInfo::id);
    if (change.type != DungeonTarget::CHAPTER && change.dungeoExplore)
      addOrReplace(list.dungeoExplore, *change.dungeoExplore, &DungeonExploreInfo::id);
    setList(std::move(list));
  }
  proxy<RedPointProxy>().recount(RedPointType::DUNGEON);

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
    if (DungeonDetailInfo* detail = lookUp(details_, id)) {
      detail->times = times;
      MsgCenter::sendNotification(AppEvent::PROXY_DUNGEON_RESET_DATA, times);
    }
    for (DungeonExploreInfo& adventure : list_.dungeoExplore)
      if (adventure.id == id && adventure.count != DungeonExploreInfo::UNCOUNTED) adventure.count = times;
  }
  MsgCenter::sendNotification(AppEvent::PROXY_DUNGEON_LIST_INFO_UPDATE);
  proxy<RedPointProxy>().recount(RedPointType::DUNGEON);
}

// ---- requests

void DungeonProxy::onRefused() {
  for (const auto& [id, detail] : details_) askDungeon(id);
}

void DungeonProxy::askDungeon(int dungeonId) const { query<GET_DUNGEON>(IdRequest{dungeonId}); }
bool DungeonProxy::takeBox(int boxNumber, int dungeonId) {
  return requestFree<TAKE_BOX>(BoxRequest{boxNumber, dungeonId});
}

bool DungeonProxy::onExterInstanceSender(int place) {
  const DungeonExploreInfo* adventure = getExploreInfoByID(place);
  if (adventure && !hasLevelForOrSay(ConfigDataManager::find(ConfigData::AdventureConfig, adventure->id))) return false;

  DungeonTarget dungeon = adventure ? DungeonTarget{DungeonTarget::ADVENTURE, adventure->id}
                                    : DungeonTarget{DungeonTarget::CHAPTER, getNewestChapter()};
  if (dungeon.id == 0) return false;

  GameUi::current().closeModule(Modules::DungeonModule);
  GameUi::current().openAtOnce(Modules::DungeonModule, {.data = dungeon});
  return true;
}
