#include "game/proxy/gear/equip_proxy.h"

#include "framework/config_data_manager.h"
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
struct Raise {                   // a cell of the tables
  int attribute = 0, value = 0;  // value: 10000 is 100 %
  FIELDS(attribute, value)
};

constexpr double kFullRate = 10000;

std::string_view column(int attribute) {
  constexpr std::pair<int, std::string_view> columns[] = {
      {SoldierDefine::POWER_hitRate, "hit"},    {SoldierDefine::POWER_dodgeRate, "dodge"},
      {SoldierDefine::POWER_critRate, "crit"},  {SoldierDefine::POWER_defRate, "antiCrit"},
      {SoldierDefine::POWER_hpMaxRate, "life"}, {SoldierDefine::POWER_atkRate, "attack"}};
  auto found = std::ranges::find(columns, attribute, [](const auto& one) { return one.first; });
  return found == std::end(columns) ? "" : found->second;
}

Row soulRow(int soul) { return ConfigDataManager::find(ConfigData::GeneralsSoulConfig, soul); }

// A newer server may know pieces that raise another attribute: this client has no place to wear them.
std::vector<EquipInfo> known(std::vector<EquipInfo> infos) {
  std::erase_if(infos, [](const EquipInfo& one) {
    return one.typeid_ > 0 && one.upproperty != 0 && column(one.upproperty).empty();
  });
  return infos;
}

void addTo(EquipProxy::Bonuses& all, Row row) {
  for (const Raise& one : row.cells<Raise>("property")) all[one.attribute] += one.value / kFullRate;
}

template <class T>
std::vector<T> valuesOf(const auto& records, auto fits) {
  std::vector<T> found;
  for (const auto& [id, record] : records.all())
    if (fits(record)) found.push_back(record);
  return found;
}

}  // namespace

// What was granted is delivered apart from the answer.
template <int Command, class A, class... S>
void EquipProxy::onAnswer(void (EquipProxy::*granted)(const A&, const S&...)) {
  onMessage<Command>([this, granted](const A& answer, const S&... asked) {
    if (answer.rs != 0) {
      MsgCenter::sendNotification(AppEvent::PROXY_EQUIP_REFUSED);
    } else if (granted) {
      (this->*granted)(answer, asked...);
    }
  });
}

EquipProxy::EquipProxy() {
  onAnswer<130001>(&EquipProxy::onStrengthened);
  onAnswer<130002>();
  onAnswer<130003>();
  onAnswer<130006>();
  onAnswer<130007>(&EquipProxy::onHouseEnlarged);
  onAnswer<290001>();
  onAnswer<290003>();
  onAnswer<290004>(&EquipProxy::onSoulRaised);
  onAnswer<290005>(&EquipProxy::onSoulsReset);
}

void EquipProxy::initSyncData(const Message& snapshot) {
  forgetAll();
  auto all = fromSnapshot<EquipSnapshot>(snapshot);
  equips_.update(known(all.equipinfos));
  generals_.update(all.generalinfo);
}

void EquipProxy::resetAttr() {
  equips_.clear();
  generals_.clear();
}

void EquipProxy::updateAllEquips(const std::vector<EquipInfo>& infos) {
  equips_.update(known(infos));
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
  std::ranges::sort(home, {},
                    [](const EquipInfo& one) { return std::tuple(one.type, -one.quality, -one.level, one.id); });
  return home;
}

std::vector<EquipInfo> EquipProxy::getSoldiersByPos(int position) const {
  return valuesOf<EquipInfo>(equips_, [&](const EquipInfo& one) { return one.position == position; });
}

const EquipInfo* EquipProxy::getWorn(int position, int attribute) const {
  for (const auto& [id, one] : equips_.all())
    if (one.position == position && one.upproperty == attribute) return &one;
  return nullptr;
}

std::vector<EquipInfo> EquipProxy::getSoldierByAttr(int attribute, int position) const {
  auto found = valuesOf<EquipInfo>(
      equips_, [&](const EquipInfo& one) { return one.upproperty == attribute && one.position != position; });
  // What the first generals wear comes first, what lies in the house comes last.
  std::ranges::sort(found, {}, [](const EquipInfo& one) {
    constexpr int perQuality = 10;  // levels that are worth as much as one quality
    return std::tuple(one.position == 0 ? POSITIONS + 1 : one.position, -one.quality * perQuality - one.level, one.id);
  });
  return found;
}

std::array<int, 3> EquipProxy::getTaozhuang(int position) const {
  constexpr int kinds = 10, firstSet = 4;  // kinds 41 to 49, 51 to 59, 61 to 69
  std::array<int, 3> sets{};
  for (const EquipInfo& one : getSoldiersByPos(position)) {
    if (int set = one.typeid_ / kinds - firstSet; one.typeid_ % kinds != 0 && set >= 0 && set < int(sets.size()))
      ++sets[size_t(set)];
  }
  return sets;
}

Row EquipProxy::getLevelRow(int quality, int level) {
  return ConfigDataManager::find(ConfigData::WarriorProConfig, {{"quality", quality}, {"lv", level}});
}

double EquipProxy::getBonus(int quality, int level, int attribute) {
  std::string_view raised = column(attribute);
  return raised.empty() ? 0 : getLevelRow(quality, level).num(raised) / kFullRate;
}

int EquipProxy::getEatenExp(const EquipInfo& equip) {
  return equip.type == 1 ? getLevelRow(equip.quality, equip.level).num("exp")
                         : ConfigDataManager::find(ConfigData::WarriorsConfig, equip.typeid_).num("eatedExp");
}

// ---- generals

const GeneralInfo* EquipProxy::getGeneralinfoByPos(int position) const {
  for (const auto& [id, general] : generals_.all())
    if (general.position == position) return &general;
  return nullptr;
}

std::vector<GeneralInfo> EquipProxy::getGeneralInfoByStoreHouse() const {
  auto idle = valuesOf<GeneralInfo>(generals_, [](const GeneralInfo& one) { return one.position == 0; });
  std::ranges::sort(idle, std::greater(),
                    [](const GeneralInfo& one) { return std::pair(one.generalLevel, one.generalId); });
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
      addTo(all, suit);
      break;  // a general has room for one whole set
    }
  }
  if (!general) return all;
  for (const auto& [attribute, bonus] : getPlus(*general)) all[attribute] += bonus;
  addTo(all, ConfigDataManager::find(ConfigData::GeneralsConfig, general->generalId));
  return all;
}

EquipProxy::Bonuses EquipProxy::getBonusOfGeneral(int generalId) const {
  const GeneralInfo* owned = getInfoById(generalId);
  Bonuses all = owned ? getPlus(*owned) : Bonuses{};
  addTo(all, ConfigDataManager::find(ConfigData::GeneralsConfig, generalId));
  return all;
}

EquipProxy::Bonuses EquipProxy::getPlus(const GeneralInfo& general) {
  Bonuses plus;
  double potential = ConfigDataManager::find(ConfigData::GeneralsConfig, general.generalId).num("potential");
  for (const GeneralSoul& soul : general.generalSoul)
    if (Row row = soulRow(soul.id)) plus[row.num("propertype")] += potential * soul.generallevel / kFullRate;
  return plus;
}

int EquipProxy::getPointsLeft(const GeneralInfo& general) {
  const int lastStep = general.generalLevel - 1;  // its row has the points of all steps up to it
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
  return ask<130002>(WearRequest{WearRequest::ONE, equip.id, position, equip.upproperty});
}

bool EquipProxy::wearBest(int position) { return ask<130002>(WearRequest{WearRequest::BEST, 0, position, 0}); }
bool EquipProxy::takeOff(int64_t id) { return ask<130003>(WhichOne{id}); }

bool EquipProxy::strengthen(int64_t id, const std::vector<int64_t>& useids) {
  return askAbout<130001>(id, StrengthenRequest{id, useids});
}

bool EquipProxy::exchange(int position, int other) { return ask<130006>(ExchangeRequest{position, other}); }
bool EquipProxy::enlargeHouse() { return ask<130007>(); }
bool EquipProxy::placeGeneral(int generalId, int position) { return ask<290001>(PlaceRequest{generalId, position}); }
bool EquipProxy::feedGeneral(int generalId, int item) { return ask<290003>(FeedRequest{generalId, item}); }

bool EquipProxy::raiseSoul(int generalId, int soul) {
  const GeneralInfo* general = getInfoById(generalId);
  if (!general) return false;
  const GeneralSoul* entry = lookUp(general->generalSoul, soul, &GeneralSoul::id);
  return askAbout<290004>(Soul{generalId, soul, entry ? entry->generallevel : 0},
                          SoulRequest{generalId, soul, soulRow(soul).num("pointneed")});
}

bool EquipProxy::resetSouls(int generalId) { return askAbout<290005>(generalId, WhichOne{generalId}); }

void EquipProxy::onStrengthened(const ResultAnswer&, const int64_t& id) {
  say(754);  // 装备强化成功
  MsgCenter::sendNotification(AppEvent::PROXY_EQUIP_STRENGTHENED, id);
}

void EquipProxy::onHouseEnlarged(const HouseAnswer& answer) {
  MsgCenter::sendNotification(AppEvent::PROXY_EQUIP_HOUSE, answer.count);
}

// The general may have been delivered before this answer, with his soul risen already: it mustn't rise twice.
void EquipProxy::onSoulRaised(const SoulAnswer& answer, const Soul& raised) {
  if (const GeneralInfo* held = getInfoById(raised.general)) {
    GeneralInfo general = *held;
    general.potential = answer.num;
    for (GeneralSoul& soul : general.generalSoul) {
      if (soul.id == raised.soul && soul.generallevel == raised.level) {
        ++soul.generallevel;
        soul.num += soulRow(soul.id).num("pointneed");
      }
    }
    generals_.update({general});
  }
  MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_IMG_VIEW, raised.soul);
}

void EquipProxy::onSoulsReset(const ResultAnswer&, const int& generalId) {
  GameUi::current().showSysMessage("重置成功");
  if (const GeneralInfo* held = getInfoById(generalId)) {
    GeneralInfo general = *held;
    general.potential = ConfigDataManager::find(ConfigData::GeneralsConfig, general.generalId).num("potential");
    for (GeneralSoul& soul : general.generalSoul) soul = {soul.id};
    generals_.update({general});
  }
  MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_EQUIP_VIEW);
}
