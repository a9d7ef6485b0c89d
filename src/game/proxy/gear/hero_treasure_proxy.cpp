#include "game/proxy/gear/hero_treasure_proxy.h"

#include <cmath>

#include "framework/config_data_manager.h"
#include "framework/number_text.h"
#include "game/proxy/army/army_worth.h"
#include "game/proxy/army/troop_power_proxy.h"
#include "game/say.h"

namespace {

struct TreasureSnapshot {
  std::vector<TreasureInfo> treasureInfos;
  std::vector<PieceInfo> treasurePieceInfos;
  std::vector<TreasurePostInfo> bastPostInfos;
  FIELDS(treasureInfos, treasurePieceInfos, bastPostInfos)
};
struct PutRequest {
  int64_t treasuredId = 0;
  int post = 0, postId = 0;  // the slot, and the place of the lineup
  FIELDS(treasuredId, post, postId)
};
struct PurifyRequest {
  int64_t treasuredId = 0;
  int type = 0;  // 1: for gold
  FIELDS(treasuredId, type)
};
struct RestoreRequest {
  int64_t treasuredId = 0;
  int bestId = 0;
  FIELDS(treasuredId, bestId)
};
struct ResolveRequest {
  std::vector<int64_t> treasuredId;
  FIELDS(treasuredId)
};
struct PiecesRequest {
  enum Type { ONE = 1, ALL };
  int type = 0;
  std::vector<int> typeid_;
  FIELDS(type, typeid_)
};
struct CompoundRequest {
  int typeid_ = 0;
  FIELDS(typeid_)
};

using Power = SoldierDefine;

bool isPlainNumber(int attribute) {
  return attribute == Power::POWER_hpMax || attribute == Power::POWER_atk || attribute == Power::POWER_initiative;
}

// Treasures are sorted by this: the worn ones come first, then the best.
auto rank(const TreasureInfo& treasure) {
  Row row = HeroTreasureProxy::getDataFromTreasureBaseConfig(treasure.typeid_);
  return std::tuple(treasure.postId == 0, treasure.postId, -row.num("color"), row.num("part"), -treasure.typeid_);
}

}  // namespace

HeroTreasureProxy::HeroTreasureProxy() {
  auto onGrantedSay = [](int text) { return [text] { say(text); }; };
  onGranted<PUT_ON>([](const ResultAnswer&, const PutRequest& asked) {
    say(asked.postId == 0 ? 3817 : 3818);  // 宝具已卸下 / 宝具已佩戴
    MsgCenter::sendNotification(AppEvent::PROXY_TREASURE_PUT);
  });
  onGranted<PURIFY>([](const ResultAnswer&, const PurifyRequest& asked) {
    MsgCenter::sendNotification(AppEvent::PROXY_TREASURE_PURIFY_SUCCESS, asked.treasuredId);
  });
  onGranted<RESTORE>(onGrantedSay(3819));         // 已还原为所选属性
  onGranted<RESOLVE>(onGrantedSay(3820));         // 分解成功
  onGranted<RESOLVE_PIECES>(onGrantedSay(3820));  // 分解成功
  onGranted<COMPOUND>(onGrantedSay(3821));        // 合成成功
}

void HeroTreasureProxy::initSyncData(const Message& snapshot) {
  forgetAll();
  auto login = fromSnapshot<TreasureSnapshot>(snapshot);
  treasures_.update(login.treasureInfos);
  pieces_.update(login.treasurePieceInfos);
  for (const TreasurePostInfo& post : login.bastPostInfos) posts_[post.postId] = post;
}

void HeroTreasureProxy::resetAttr() {
  treasures_.clear();
  pieces_.clear();
  posts_.clear();
}

void HeroTreasureProxy::resetCountSyncData() {
  for (auto& [position, post] : posts_)
    for (TreasurePostWish& slot : post.treasurePostWishInfo) slot.wish = 0;
  MsgCenter::sendNotification(AppEvent::PROXY_TREASURE_POSTINFOS_UPDATE);
}

// ---- what there is

std::vector<TreasureInfo> HeroTreasureProxy::getAllTreasureInfosList() const {
  auto list = valuesOf(treasures_.all());
  std::ranges::stable_sort(list, {}, rank);
  return list;
}

std::vector<TreasureInfo> HeroTreasureProxy::getTreasureInfosList(int part) const {
  auto list = getAllTreasureInfosList();
  std::erase_if(list, [&](const TreasureInfo& treasure) { return getPartByTypeid(treasure.typeid_) != part; });
  return list;
}

std::vector<TreasureInfo> HeroTreasureProxy::getUnEquipInfosList() const {
  auto list = getAllTreasureInfosList();
  std::erase_if(list, [](const TreasureInfo& treasure) { return treasure.postId != 0; });
  return list;
}

bool HeroTreasureProxy::isCanPutOn(int part) const {
  return std::ranges::any_of(treasures_.all(), [&](const auto& entry) {
    const TreasureInfo& treasure = entry.second;
    return treasure.postId == 0 && getPartByTypeid(treasure.typeid_) == part;
  });
}

const TreasureInfo* HeroTreasureProxy::getWornTreasure(int position, int part) const {
  for (const auto& [id, treasure] : treasures_.all())
    if (treasure.postId == position && getPartByTypeid(treasure.typeid_) == part) return &treasure;
  return nullptr;
}

std::vector<PieceInfo> HeroTreasureProxy::getAllTreasurePieceInfosList() const {
  std::vector<PieceInfo> list;
  for (auto [typeId, num] : pieces_.all()) list.push_back({typeId, num});
  return list;
}

HeroTreasureProxy::Slot HeroTreasureProxy::getSlot(int position, int part) const {
  Slot slot;
  const auto& post = lookUpOrEmpty(posts_, position);
  for (const TreasurePostLevel& info : post.treasurePostLevelInfo)
    if (info.postId == part) slot.level = info.level;
  for (const TreasurePostWish& info : post.treasurePostWishInfo)
    if (info.postId == part) slot.wish = info.wish;
  return slot;
}

Row HeroTreasureProxy::getDataFromTreasureBaseConfig(int typeId) {
  return ConfigDataManager::find(ConfigData::TreasureBaseConfig, typeId);
}

Row HeroTreasureProxy::getDataFromTreasurePieceConfig(int typeId) {
  return ConfigDataManager::find(ConfigData::TreasurePieceConfig, typeId);
}

// ---- what it gives

std::vector<AttrCell> HeroTreasureProxy::getBasalAttInfo(const TreasureInfo& treasure) const {
  Row row = getDataFromTreasureBaseConfig(treasure.typeid_);
  auto properties = row.cells<AttrCell>("property");
  if (treasure.postId == 0) return properties;

  const auto& perLevel = row.cells<AttrCell>("rate");
  int level = getSlot(treasure.postId, row.num("part")).level;
  for (size_t i = 0; i < std::min(properties.size(), perLevel.size()); ++i)
    properties[i].value += perLevel[i].value * level;
  return properties;
}

AttrCell HeroTreasureProxy::getHighAttInfoByBaseInfo(const TreasureAttribute& attribute) {
  Row row = ConfigDataManager::find(ConfigData::TreasureEnchantConfig, attribute.typeid_);
  const auto& perLevel = row.cells<int>("propertyrate");  // the attribute, and by how much each level raises it
  return perLevel.size() < 2 ? AttrCell{} : AttrCell{perLevel[0], int64_t(perLevel[1]) * attribute.level};
}

std::string HeroTreasureProxy::handleBasalAttNum(const AttrCell& property, int percent) {
  auto [attribute, value] = property;
  if (isPlainNumber(attribute)) return numberText(double(value) * percent * 0.01);
  const double wholePercents = std::floor(double(value) / 100);
  return numberText(wholePercents * percent * 0.01) + "%";
}

int HeroTreasureProxy::getBasalAttIcon(int attribute) {
  static const std::map<int, int> icons{
      {Power::POWER_hpMax, 6},       {Power::POWER_atk, 5},       {Power::POWER_hitRate, 8},
      {Power::POWER_dodgeRate, 9},   {Power::POWER_critRate, 10}, {Power::POWER_defRate, 11},
      {Power::POWER_initiative, 14}, {Power::POWER_hpMaxRate, 6}, {Power::POWER_atkRate, 5},
      {Power::POWER_critdam, 10},    {Power::POWER_tenacity, 11},
  };
  const int* icon = lookUp(icons, attribute);
  return icon ? *icon : 1;
}

// ---- what improves it

Row HeroTreasureProxy::getSlotRow(int part, int level) {
  return ConfigDataManager::find(ConfigData::TreasureClassConfig, {{"treasurePart", part}, {"rank", level}});
}

int HeroTreasureProxy::getSlotBonus(const TreasureInfo& treasure) const {
  int part = getPartByTypeid(treasure.typeid_);
  return getSlotRow(part, getSlot(treasure.postId, part).level).num("lvrate");
}

std::vector<TreasureChoice> HeroTreasureProxy::packBestInfos(const TreasureInfo& treasure) {
  constexpr int sumOfLevels = 4 * TOP_LEVEL;  // a kept result has one attribute four times, each at its top
  std::vector<TreasureChoice> choices;
  for (auto [kind, number] : treasure.bestInfos) {
    AttrCell property = getHighAttInfoByBaseInfo({kind, sumOfLevels});
    Row enchantment = ConfigDataManager::find(ConfigData::TreasureEnchantConfig, kind);
    Row attribute = ConfigDataManager::find(ConfigData::ResourceConfig, property.id);
    choices.push_back({.typeid_ = kind,
                       .number = number,
                       .name = std::string(enchantment.text("name")),
                       .propertyName = std::string(attribute.text("name")),
                       .property = handleBasalAttNum(property)});
  }
  std::ranges::stable_sort(choices, std::ranges::greater(), &TreasureChoice::number);
  return choices;
}

RewardItem HeroTreasureProxy::getMaterialPrice(const TreasureInfo& treasure) {
  int highest = 0;
  for (const TreasureAttribute& attribute : treasure.baseInfo) highest = std::max(highest, attribute.level);
  Row next = ConfigDataManager::find(ConfigData::TreasureSophisticationConfig, std::min(highest + 1, TOP_LEVEL));
  return firstOf(next.cells<RewardItem>("freePrice"));
}

int HeroTreasureProxy::getGoldPrice() {
  return ConfigDataManager::find(ConfigData::TreasureSophisticationConfig, 1).num("payprice");
}

// ---- what a place of the lineup has of its treasures

std::map<int, int64_t> HeroTreasureProxy::getOnePostAddTreasureAttTable(int position) const {
  std::map<int, int64_t> sums;
  for (int part = 0; part < PARTS; ++part) {
    const TreasureInfo* worn = getWornTreasure(position, part);
    if (!worn) continue;
    for (auto [attribute, value] : getBasalAttInfo(*worn)) sums[attribute] += value;
    for (const TreasureAttribute& purified : worn->baseInfo) {
      auto [attribute, value] = getHighAttInfoByBaseInfo(purified);
      sums[attribute] += value;
    }
  }
  return sums;
}

double HeroTreasureProxy::getPosTreasureFight(int position, Id adviser) const {
  const double fightPerMan = ArmyWorth::treasureFightPerMan(getOnePostAddTreasureAttTable(position));
  return fightPerMan * proxy<TroopPowerProxy>().getPostCap(adviser);
}

int HeroTreasureProxy::getPosTreasureFirstNum(int position) const {
  return int(getOnePostAddTreasureAttTable(position)[Power::POWER_initiative]);
}

// ---- requests and deliveries

bool HeroTreasureProxy::putOn(int64_t id, int position) {
  const TreasureInfo* treasure = getTreasureInfoByDbId(id);
  return treasure && request<PUT_ON>(PutRequest{id, getPartByTypeid(treasure->typeid_), position});
}

bool HeroTreasureProxy::purify(int64_t id, bool forGold) { return request<PURIFY>(PurifyRequest{id, forGold}); }
bool HeroTreasureProxy::restore(int64_t id, int number) { return request<RESTORE>(RestoreRequest{id, number}); }

bool HeroTreasureProxy::resolve(const std::vector<int64_t>& ids) {
  return !ids.empty() && request<RESOLVE>(ResolveRequest{ids});
}

bool HeroTreasureProxy::resolvePieces(const std::vector<int>& typeIds, bool isBatch) {
  const int type = isBatch ? PiecesRequest::ALL : PiecesRequest::ONE;
  return !typeIds.empty() && request<RESOLVE_PIECES>(PiecesRequest{type, typeIds});
}

bool HeroTreasureProxy::compound(int pieceTypeId) { return request<COMPOUND>(CompoundRequest{pieceTypeId}); }

void HeroTreasureProxy::updatePostInfos(const std::vector<TreasurePostInfo>& infos) {
  for (const TreasurePostInfo& post : infos) posts_[post.postId] = post;
  proxy<TroopPowerProxy>().soldierMaxFightChange();
  MsgCenter::sendNotification(AppEvent::PROXY_TREASURE_POSTINFOS_UPDATE);
}

void HeroTreasureProxy::updateTreasureInfo(const std::vector<TreasureInfo>& infos) {
  treasures_.update(infos);
  proxy<TroopPowerProxy>().soldierMaxFightChange();
  MsgCenter::sendNotification(AppEvent::PROXY_TREASURE_UPDATE_INFO);
}

void HeroTreasureProxy::updateTreasurePieceInfo(const std::vector<PieceInfo>& infos) {
  pieces_.update(infos);
  MsgCenter::sendNotification(AppEvent::PROXY_TREASURE_PIECE_UPDATE_INFO);
}
