#include "game/proxy/gear/equip_proxy.h"

#include "framework/config_data_manager.h"
#include "game/building_config.h"
#include "game/game_ui.h"
#include "game/proxy/army/troop_power_proxy.h"
#include "game/proxy/player/red_point_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/say.h"

namespace {

struct EquipSnapshot {
  std::vector<EquipInfo> equipinfos;
  std::vector<GeneralInfo> generalinfo;
  FIELDS(equipinfos, generalinfo)
};
struct WearRequest {
  enum Type { ONE = 1, BEST };
  int type = 0;
  int64_t id = 0;
  int position = 0, upproperty = 0;
  FIELDS(type, id, position, upproperty)
};
struct StrengthenRequest {
  int64_t id = 0;
  std::vector<int64_t> useids;
  FIELDS(id, useids)
};
struct ExchangeRequest {
  int posione = 0, positwo = 0;
  FIELDS(posione, positwo)
};
struct PlaceRequest {
  int generalId = 0, position = 0;
  FIELDS(generalId, position)
};
struct FeedRequest {
  int id = 0, useId = 0;
  FIELDS(id, useId)
};
struct SoulRequest {
  int id = 0, soulid = 0, soulnum = 0;
  FIELDS(id, soulid, soulnum)
};

constexpr double kFullRate = 10000;  // 100 %, as the tables tell rates

// The column of WarriorProConfig for an attribute; empty for one that no piece raises.
std::string_view columnOf(int attribute) {
  constexpr std::pair<int, std::string_view> columns[] = {
      {SoldierDefine::POWER_hitRate, "hit"},    {SoldierDefine::POWER_dodgeRate, "dodge"},
      {SoldierDefine::POWER_critRate, "crit"},  {SoldierDefine::POWER_defRate, "antiCrit"},
      {SoldierDefine::POWER_hpMaxRate, "life"}, {SoldierDefine::POWER_atkRate, "attack"}};
  auto found = std::ranges::find(columns, attribute, [](const auto& entry) { return entry.first; });
  return found == std::end(columns) ? "" : found->second;
}

Row soulRow(int soul) { return ConfigDataManager::find(ConfigData::GeneralsSoulConfig, soul); }

// A newer server may know pieces that raise another attribute: this client has no place to wear them.
std::vector<EquipInfo> withoutUnknown(std::vector<EquipInfo> infos) {
  std::erase_if(infos, [](const EquipInfo& equip) {
    return equip.typeid_ > 0 && equip.upproperty != 0 && columnOf(equip.upproperty).empty();
  });
  return infos;
}

void addBonuses(EquipProxy::Bonuses& sums, Row row) {
  for (const auto& [attribute, value] : row.cells<AttrCell>("property")) sums[attribute] += double(value) / kFullRate;
}

}  // namespace

// What was granted is delivered apart from the answer.
template <int Command, class A, class... Asked>
void EquipProxy::onAnswer(void (EquipProxy::*onGranted)(const A&, const Asked&...)) {
  onMessage<Command>([this, onGranted](const A& answer, const Asked&... asked) {
    if (answer.rs != 0) {
      MsgCenter::sendNotification(AppEvent::PROXY_EQUIP_REFUSED);
    } else if (onGranted) {
      (this->*onGranted)(answer, asked...);
    }
  });
}

EquipProxy::EquipProxy() {
  onAnswer<STRENGTHEN>(&EquipProxy::onStrengthened);
  onAnswer<WEAR>();
  onAnswer<TAKE_OFF>();
  onAnswer<EXCHANGE>();
  onAnswer<ENLARGE_HOUSE>(&EquipProxy::onHouseEnlarged);
  onAnswer<PLACE_GENERAL>();
  onAnswer<FEED_GENERAL>();
  onAnswer<RAISE_SOUL>(&EquipProxy::onSoulRaised);
  onAnswer<RESET_SOULS>(&EquipProxy::onSoulsReset);
}

void EquipProxy::initSyncData(const Message& snapshot) {
  forgetAll();
  auto login = fromSnapshot<EquipSnapshot>(snapshot);
  equips_.update(withoutUnknown(login.equipinfos));
  generals_.update(login.generalinfo);
}

void EquipProxy::resetAttr() {
  equips_.clear();
  generals_.clear();
}

void EquipProxy::updateAllEquips(const std::vector<EquipInfo>& infos) {
  equips_.update(withoutUnknown(infos));
  proxy<TroopPowerProxy>().soldierMaxFightChange();
  MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_All_EQUIPS);
}

void EquipProxy::updateAllGenerals(const std::vector<GeneralInfo>& infos) {
  // Only the login snapshot brings new generals; a delivery changes those whom the player has.
  for (const GeneralInfo& info : infos)
    if (getInfoById(info.generalId)) generals_.update({info});
  MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_ALL_HERO);
}

// ---- equipment

std::vector<EquipInfo> EquipProxy::getEquipAllHome() const {
  auto home = getSoldiersByPos(HOUSE);
  std::ranges::sort(
      home, {}, [](const EquipInfo& equip) { return std::tuple(equip.type, -equip.quality, -equip.level, equip.id); });
  return home;
}

std::vector<EquipInfo> EquipProxy::getSoldiersByPos(int position) const {
  return valuesOf(equips_.all(), [&](const EquipInfo& equip) { return equip.position == position; });
}

const EquipInfo* EquipProxy::getWorn(int position, int attribute) const {
  for (const auto& [id, equip] : equips_.all())
    if (equip.position == position && equip.upproperty == attribute) return &equip;
  return nullptr;
}

std::vector<EquipInfo> EquipProxy::getSoldierByAttr(int attribute, int position) const {
  auto found = valuesOf(equips_.all(), [&](const EquipInfo& equip) {
    return equip.upproperty == attribute && equip.position != position;
  });
  // What the first generals wear comes first, what lies in the house comes last.
  std::ranges::sort(found, {}, [](const EquipInfo& equip) {
    constexpr int levelsPerQuality = 10;  // this many levels are worth as much as one quality
    const int post = equip.position == HOUSE ? POSITIONS + 1 : equip.position;
    const int worth = equip.quality * levelsPerQuality + equip.level;
    return std::tuple(post, -worth, equip.id);
  });
  return found;
}

std::array<int, 3> EquipProxy::getTaozhuang(int position) const {
  // The pieces of the three sets are the kinds 41 to 49, 51 to 59 and 61 to 69.
  constexpr int kindsPerSet = 10, firstSet = 4;
  std::array<int, 3> numOfSets{};
  for (const EquipInfo& equip : getSoldiersByPos(position)) {
    const int set = equip.typeid_ / kindsPerSet - firstSet;
    const bool isOfSet = set >= 0 && set < int(numOfSets.size()) && equip.typeid_ % kindsPerSet != 0;
    if (isOfSet) ++numOfSets[size_t(set)];
  }
  return numOfSets;
}

Row EquipProxy::getLevelRow(int quality, int level) {
  return ConfigDataManager::find(ConfigData::WarriorProConfig, {{"quality", quality}, {"lv", level}});
}

double EquipProxy::getBonus(int quality, int level, int attribute) {
  std::string_view column = columnOf(attribute);
  return column.empty() ? 0 : getLevelRow(quality, level).num(column) / kFullRate;
}

int EquipProxy::getEatenExp(const EquipInfo& equip) {
  const bool isToWear = equip.type == 1;  // and no voucher
  if (isToWear) return getLevelRow(equip.quality, equip.level).num("exp");
  return ConfigDataManager::find(ConfigData::WarriorsConfig, equip.typeid_).num("eatedExp");
}

// ---- generals

const GeneralInfo* EquipProxy::getGeneralinfoByPos(int position) const {
  for (const auto& [id, general] : generals_.all())
    if (general.position == position) return &general;
  return nullptr;
}

std::vector<GeneralInfo> EquipProxy::getGeneralInfoByStoreHouse() const {
  auto idle = valuesOf(generals_.all(), [](const GeneralInfo& general) { return general.position == 0; });
  std::ranges::sort(idle, std::greater(),
                    [](const GeneralInfo& general) { return std::pair(general.generalLevel, general.generalId); });
  return idle;
}

EquipProxy::Bonuses EquipProxy::onGetSixAttrByPos(int position) const {
  return sumOf(getSoldiersByPos(position), getGeneralinfoByPos(position));
}

EquipProxy::Bonuses EquipProxy::sumOf(const std::vector<EquipInfo>& worn, const GeneralInfo* general) {
  Bonuses all;
  for (int attribute : ATTRIBUTES) {
    const EquipInfo* piece = lookUp(worn, attribute, &EquipInfo::upproperty);
    all[attribute] = piece ? getBonus(*piece) : 0;
  }

  auto isWorn = [&](int kind) { return std::ranges::find(worn, kind, &EquipInfo::typeid_) != worn.end(); };
  for (Row suit : ConfigDataManager::table(ConfigData::SuitsConfig)) {
    if (std::ranges::all_of(suit.cells<int>("partneed"), isWorn)) {
      addBonuses(all, suit);
      break;  // a general has room for one whole set
    }
  }

  if (!general) return all;
  for (const auto& [attribute, bonus] : getSoulBonuses(*general)) all[attribute] += bonus;
  addBonuses(all, ConfigDataManager::find(ConfigData::GeneralsConfig, general->generalId));
  return all;
}

EquipProxy::Bonuses EquipProxy::getBonusOfGeneral(int generalId) const {
  const GeneralInfo* owned = getInfoById(generalId);
  Bonuses all = owned ? getSoulBonuses(*owned) : Bonuses{};
  addBonuses(all, ConfigDataManager::find(ConfigData::GeneralsConfig, generalId));
  return all;
}

EquipProxy::Bonuses EquipProxy::getSoulBonuses(const GeneralInfo& general) {
  Bonuses bonuses;
  double potential = ConfigDataManager::find(ConfigData::GeneralsConfig, general.generalId).num("potential");
  for (const GeneralSoul& soul : general.generalSoul)
    if (Row row = soulRow(soul.id)) bonuses[row.num("propertype")] += potential * soul.generallevel / kFullRate;
  return bonuses;
}

int EquipProxy::getPointsLeft(const GeneralInfo& general) {
  const int lastStep = general.generalLevel - 1;  // the row of a step has the sum of points up to that step
  int64_t points = ConfigDataManager::find(ConfigData::GeneralsExpConfig, lastStep).num("potentialpoint");
  for (const GeneralSoul& soul : general.generalSoul) points -= soul.num;
  return asCount(points);
}

int EquipProxy::getOpenLevel(int position) {
  return ConfigDataManager::find(ConfigData::TroopsStartConfig, position).num("captainLv");
}

bool EquipProxy::isOpen(int position) {
  return proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_level) >= getOpenLevel(position);
}

// ---- requests and their answers

bool EquipProxy::wear(const EquipInfo& equip, int position) {
  return request<WEAR>(WearRequest{WearRequest::ONE, equip.id, position, equip.upproperty});
}

bool EquipProxy::wearBest(int position) { return request<WEAR>(WearRequest{WearRequest::BEST, 0, position, 0}); }
bool EquipProxy::takeOff(int64_t id) { return request<TAKE_OFF>(IdRequest{id}); }

bool EquipProxy::strengthen(int64_t id, const std::vector<int64_t>& useids) {
  return requestWithContext<STRENGTHEN>(id, StrengthenRequest{id, useids});
}

bool EquipProxy::exchange(int position, int other) { return request<EXCHANGE>(ExchangeRequest{position, other}); }
bool EquipProxy::enlargeHouse() { return request<ENLARGE_HOUSE>(); }

bool EquipProxy::placeGeneral(int generalId, int position) {
  return request<PLACE_GENERAL>(PlaceRequest{generalId, position});
}

bool EquipProxy::feedGeneral(int generalId, int item) { return request<FEED_GENERAL>(FeedRequest{generalId, item}); }

bool EquipProxy::raiseSoul(int generalId, int soulId) {
  const GeneralInfo* general = getInfoById(generalId);
  if (!general) return false;
  const GeneralSoul* soul = lookUp(general->generalSoul, soulId, &GeneralSoul::id);  // null: it hasn't risen yet
  const int levelBefore = soul ? soul->generallevel : 0;
  return requestWithContext<RAISE_SOUL>(SoulToRaise{generalId, soulId, levelBefore},
                                        SoulRequest{generalId, soulId, soulRow(soulId).num("pointneed")});
}

bool EquipProxy::resetSouls(int generalId) { return requestWithContext<RESET_SOULS>(generalId, IdRequest{generalId}); }

void EquipProxy::onStrengthened(const ResultAnswer&, const int64_t& id) {
  say(754);  // 装备强化成功
  MsgCenter::sendNotification(AppEvent::PROXY_EQUIP_STRENGTHENED, id);
}

void EquipProxy::onHouseEnlarged(const HouseAnswer& answer) {
  MsgCenter::sendNotification(AppEvent::PROXY_EQUIP_HOUSE, answer.count);
}

// The general may have been delivered before this answer, with his soul risen already: it mustn't rise twice.
void EquipProxy::onSoulRaised(const SoulAnswer& answer, const SoulToRaise& raised) {
  if (const GeneralInfo* owned = getInfoById(raised.generalId)) {
    GeneralInfo general = *owned;
    general.potential = answer.num;
    for (GeneralSoul& soul : general.generalSoul) {
      if (soul.id == raised.soulId && soul.generallevel == raised.levelBefore) {
        ++soul.generallevel;
        soul.num += soulRow(soul.id).num("pointneed");
      }
    }
    generals_.update({general});
  }
  MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_IMG_VIEW, raised.soulId);
}

void EquipProxy::onSoulsReset(const ResultAnswer&, const int& generalId) {
  GameUi::current().showSysMessage("重置成功");
  if (const GeneralInfo* owned = getInfoById(generalId)) {
    GeneralInfo general = *owned;
    general.potential = ConfigDataManager::find(ConfigData::GeneralsConfig, general.generalId).num("potential");
    for (GeneralSoul& soul : general.generalSoul) soul = {soul.id};
    generals_.update({general});
  }
  MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_EQUIP_VIEW);
}
