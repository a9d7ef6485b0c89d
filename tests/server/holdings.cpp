#include "server/holdings.h"

#include <algorithm>

#include "framework/config_data_manager.h"
#include "framework/look_up.h"
#include "game/proxy/heroes/hero_proxy.h"

namespace {

using Kind = GamePowerConfig;

struct CountKind {
  int kind;
  const char* list;  // the field of the login's snapshot, and that of a delivery
};
constexpr CountKind kCountKinds[] = {{Kind::Item, "itemList"},
                                     {Kind::Soldier, "soldierList"},
                                     {Kind::OrdnanceFragment, "odpInfos"},
                                     {Kind::HeroTreasureFragment, "treasurePieceInfos"},
                                     {Kind::HeroFragment, "heroPieceInfos"}};

struct RecordKind {
  int kind;
  const char* atLogin;    // the field of the login's snapshot
  const char* delivered;  // the field of a delivery
  // Fields of the record. Nobody wears or employs a thing whose position is 0.
  const char* id;
  const char* type;
  const char* position;
  int gone;  // the type that tells the client to forget a record
};
constexpr RecordKind kRecordKinds[] = {
    {Kind::Hero, "heroInfo", "heros", "heroDbId", "heroId", "heroPosition", 0},
    {Kind::HeroTreasure, "treasureInfos", "treasureInfos", "id", "typeid", "postId", -1},
    {Kind::Counsellor, "adviserinfos", "adviserInfos", "id", "typeId", "pos", 0},
    {Kind::General, "equipinfos", "equipinfos", "id", "typeid", "position", 0},
    {Kind::Ordnance, "odInfos", "odInfos", "id", "typeid", "position", 0},
    {Holdings::Generals, "generalinfo", "generals", "generalId", "generalId", "position", 0},
    {Holdings::TreasurePosts, "bastPostInfos", "postInfos", "postId", "postId", "postId", 0}};

const RecordKind* recordKind(int kind) {
  auto found = std::ranges::find(kRecordKinds, kind, &RecordKind::kind);
  return found == std::end(kRecordKinds) ? nullptr : found;
}

// A new thing as its table describes it.
Json newRecord(const RecordKind& kind, int typeId) {
  Json record{{kind.type, typeId}, {kind.position, 0}};
  if (kind.kind == Kind::Hero) {
    record.update({{"heroLv", 1}, {"heroExp", 0}, {"heroStar", 0}, {"num", 1}});
  } else if (kind.kind == Kind::Counsellor) {
    record["lv"] = 0;
  } else if (kind.kind == Kind::General) {
    Row row = ConfigDataManager::find(ConfigData::WarriorsConfig, typeId);
    record.update({{"type", row.num("type", 0)},
                   {"quality", row.num("quality", 1)},
                   {"upproperty", row.num("upproperty", 0)},
                   {"level", 1},
                   {"exp", 0}});
  } else if (kind.kind == Kind::Ordnance) {
    Row row = ConfigDataManager::find(ConfigData::OrdnanceConfig, typeId);
    for (const char* field : {"type", "part", "quality"}) record[field] = row.num(field, 1);
    record.update({{"strgthlv", 0}, {"remoulv", 0}});
  }
  return record;
}

// Experience cards of one kind lie in one stack.
bool isStacked(const RecordKind& kind, int typeId) {
  return kind.kind == Kind::Hero &&
         ConfigDataManager::find(ConfigData::HeroConfig, typeId).num("type") == HeroProxy::EXP_CARD;
}

}  // namespace

Json::Json(const RewardItem& reward)
    : Json({{"power", reward.power}, {"typeid", reward.typeid_}, {"num", reward.num}}) {}

Holdings::Holdings(const Json& snapshot) {
  for (const CountKind& kind : kCountKinds) {
    for (const Json& entry : snapshot.value(kind.list, Json::array()))
      counts_[kind.kind].held[entry["typeid"]] = entry["num"];
  }
  for (const RecordKind& kind : kRecordKinds)
    for (const Json& record : snapshot.value(kind.atLogin, Json::array())) addRecord(kind.kind, record);
  takeChanges();
}

void Holdings::writeTo(Json& snapshot) const {
  for (const CountKind& kind : kCountKinds) {
    Json& list = snapshot[kind.list] = Json::array();
    for (const auto& [typeId, num] : lookUpOrEmpty(counts_, kind.kind).held)
      if (num > 0) list.push_back({{"typeid", typeId}, {"num", num}});
  }

  for (const RecordKind& kind : kRecordKinds) {
    Json& list = snapshot[kind.atLogin] = Json::array();
    for (const auto& [id, record] : all(kind.kind)) list.push_back(record);
  }
}

int64_t Holdings::count(int kind, int typeId) const {
  if (const RecordKind* records = recordKind(kind)) {
    int64_t sum = 0;
    for (const auto& [id, record] : all(kind)) sum += record[records->type] == typeId ? record.value("num", 1) : 0;
    return sum;
  }
  return lookUpOrEmpty(lookUpOrEmpty(counts_, kind).held, typeId);
}

void Holdings::add(const RewardItem& reward) {
  const int typeId = reward.typeid_;
  const RecordKind* kind = recordKind(reward.power);
  if (!kind) {
    Counts& counts = counts_[reward.power];
    int64_t& num = counts.held[typeId];
    num = std::max<int64_t>(0, num + reward.num);
    counts.changed.insert(typeId);
    return;
  }

  auto findFree = [&] {  // the id of one that nobody wears; 0: there is none
    for (const auto& [id, record] : all(kind->kind))
      if (record[kind->type] == typeId && record.value(kind->position, 0) == 0) return id;
    return int64_t{0};
  };

  if (!isStacked(*kind, typeId)) {
    for (int64_t i = 0; i < reward.num; ++i) addRecord(kind->kind, newRecord(*kind, typeId));
    for (int64_t i = 0; i < -reward.num; ++i) remove(kind->kind, findFree());
    return;
  }

  const int64_t stack = findFree();
  const int64_t before = stack == 0 ? 0 : all(kind->kind).at(stack).value("num", int64_t(1));
  const int64_t num = before + reward.num;
  if (num <= 0) {
    remove(kind->kind, stack);
  } else if (stack == 0) {
    addRecord(kind->kind, newRecord(*kind, typeId))["num"] = num;
  } else if (num != before) {
    (*change(kind->kind, stack))["num"] = num;
  }
}

const std::map<int64_t, Json>& Holdings::all(int kind) const { return lookUpOrEmpty(records_, kind).held; }

Json* Holdings::change(int kind, int64_t id) {
  Records& records = records_[kind];
  Json* record = lookUp(records.held, id);
  if (record) records.changed.insert(id);
  return record;
}

Json& Holdings::addRecord(int kind, Json record) {
  const char* idField = recordKind(kind)->id;
  int64_t id = record.contains(idField) ? number(record[idField]) : ++lastId_;
  lastId_ = std::max(lastId_, id);
  record[idField] = id;
  records_[kind].changed.insert(id);
  return records_[kind].held[id] = std::move(record);
}

void Holdings::remove(int kind, int64_t id) {
  const bool wasHeld = records_[kind].held.erase(id) > 0;
  if (wasHeld) records_[kind].changed.insert(id);
}

Json Holdings::takeChanges() {
  Json lists = Json::object();
  for (const CountKind& kind : kCountKinds) {
    for (int typeId : std::exchange(counts_[kind.kind].changed, {}))
      lists[kind.list].push_back({{"typeid", typeId}, {"num", counts_[kind.kind].held[typeId]}});
  }

  for (const RecordKind& kind : kRecordKinds) {
    for (int64_t id : std::exchange(records_[kind.kind].changed, {})) {
      const Json* record = lookUp(all(kind.kind), id);
      lists[kind.delivered].push_back(record ? *record : Json{{kind.id, id}, {kind.type, kind.gone}});
    }
  }
  return lists;
}
