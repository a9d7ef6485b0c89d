#include "game/proxy/gear/parts_proxy.h"

#include "framework/config_data_manager.h"
#include "framework/number_text.h"
#include "game/global_config.h"
#include "game/modules/gear.h"
#include "game/proxy/army/troop_power_proxy.h"
#include "game/proxy/city/building_proxy.h"
#include "game/proxy/player/red_point_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/say.h"
#include "game/text_words.h"
#include "platform/core/log.h"

namespace {

struct SparUseInfo {
  int typeId = 0, exchangeTime = 0;  // an offer, and how often it was taken today
  FIELDS(typeId, exchangeTime)
};
struct PartsSnapshot {
  std::vector<OrdnanceInfo> odInfos;
  std::vector<PieceInfo> odpInfos;
  std::vector<SparUseInfo> osuInfos;
  FIELDS(odInfos, odpInfos, osuInfos)
};
struct PieceRequest {
  int typeid_ = 0;
  FIELDS(typeid_)
};
struct PiecesRequest {
  enum Type { ONE = 1, ALL };
  int type = 0;
  std::vector<int> typeid_;
  FIELDS(type, typeid_)
};
struct PartsRequest {
  std::vector<int64_t> id;
  FIELDS(id)
};
struct StrengthenRequest {
  int64_t id = 0;
  int num = 0;
  FIELDS(id, num)
};
struct RemouldRequest {
  int64_t id = 0;
  int type = 0;
  FIELDS(id, type)
};
struct OfferRequest {
  int typeId = 0;
  FIELDS(typeId)
};

// The table's columns for each PartsBonus::Kind, in their order: what a part has at first, and what it gains each time
// that it is strengthened or remoulded.
constexpr const char* kColumns[][3] = {{"hpRateIni", "hpRateStr", "hpRateRem"},
                                       {"atkRateIni", "atkRateStr", "atkRateRem"},
                                       {"defIni", "defStr", "defRem"},
                                       {"wreckIni", "wreckStr", "wreckRem"}};

std::array<PartsBonus, 4> allBonuses(const OrdnanceInfo& part) {
  Row row = PartsProxy::getKind(part);
  std::array<PartsBonus, 4> all;
  for (size_t i = 0; i < all.size(); ++i) {
    auto [base, perStrengthen, perRemould] = kColumns[i];
    int64_t byStrengthening = int64_t(row.num(perStrengthen)) * part.strgthlv;
    int64_t byRemoulding = int64_t(row.num(perRemould)) * part.remoulv;
    all[i] = {PartsBonus::Kind(i), row.num(base) + byStrengthening + byRemoulding};
  }
  return all;
}

// Parts are sorted by this: the best come first.
auto rank(const OrdnanceInfo& part) {
  return std::tuple(-int64_t(part.quality), part.type, part.part, -int64_t(part.strength), part.id);
}

// Pieces that make no part by themselves come first, then the best, in the order of the arms and their places.
auto rank(const PieceInfo& piece) {
  Row row = ConfigDataManager::find(ConfigData::OrdnancePieceConfig, piece.typeid_);
  if (row.num("type") == PartsProxy::MATERIAL_PIECE) return std::tuple(0, 0, 0, 0, piece.typeid_);
  Row part = ConfigDataManager::find(ConfigData::OrdnanceConfig, row.num("compound"));
  return std::tuple(1, -row.num("quality"), part.num("type"), part.num("part"), piece.typeid_);
}

void warnOfTooMany(size_t count, size_t most, const char* text) {
  if (count > most) logger::error("=======军械{}的数量有问题=======:{}", text, count);
}

}  // namespace

std::string PartsBonus::name() const {
  constexpr int lifeBonus = 8211;  // 生命加成; the texts of the other kinds follow in their order
  return TextWords::get(lifeBonus + kind);
}

std::string PartsBonus::shortName() const {
  std::string name = this->name();
  std::string ending = TextWords::get(8242);  // 加成
  return name.ends_with(ending) ? name.substr(0, name.size() - ending.size()) : name;
}

std::string PartsBonus::text(int64_t hundredths) const {
  return numberText(double(hundredths) / 100) + (isRate() ? "%" : "");
}

PartsProxy::PartsProxy() {
  onAnswer<COMPOUND>(8221);        // 合成成功
  onAnswer<RESOLVE_PIECES>(8222);  // 碎片分解成功
  onAnswer<EQUIP>(8223);           // 军械已装配
  onMessage<TAKE_OFF>(&PartsProxy::onUnwieldResp);
  onMessage<RESOLVE>(&PartsProxy::onResolveResp);
  onMessage<STRENGTHEN>(&PartsProxy::onStrengthenResp);
  onMessage<REMOULD>(&PartsProxy::onRemouldResp);
  onAnswer<EVOLVE>(8228);  // 进化成功
  onMessage<EXCHANGE_SPAR>(&PartsProxy::onExchangeResp);

  auto countUnworn = [this] { return int(getOrdnanceUnEquipInfos().size()); };
  proxy<RedPointProxy>().addCounter(RedPointType::ORDNANCE, handler(this, countUnworn));
}

void PartsProxy::initSyncData(const Message& snapshot) {
  forgetAll();
  auto login = fromSnapshot<PartsSnapshot>(snapshot);
  parts_.update(login.odInfos);
  pieces_.update(login.odpInfos);
  for (const SparUseInfo& use : login.osuInfos) exchanges_.set(use.typeId, use.exchangeTime);
}

void PartsProxy::resetAttr() {
  parts_.clear();
  pieces_.clear();
  exchanges_.clear();
}

void PartsProxy::resetCountSyncData() {
  exchanges_.clear();
  MsgCenter::sendNotification(AppEvent::PARTS_SPAR_CHANGE_INFO);
}

// ---- deliveries

void PartsProxy::updateOrdnanceInfos(const std::vector<OrdnanceInfo>& infos) {
  warnOfTooMany(infos.size(), GlobalConfig::partWarehouseMaxCount, "");
  parts_.update(infos);

  for (const OrdnanceInfo& info : infos) {
    if (!granted_) break;
    const int64_t partId = granted_->subject.id;
    const int newKind = granted_->subject.newKind;
    const bool hasArrived = newKind != 0 ? info.typeid_ == newKind : info.id == partId;
    if (!hasArrived) continue;

    const bool hasEvolved = newKind != 0 && partId != 0;  // a part that was made of pieces replaces none
    if (hasEvolved) MsgCenter::sendNotification(AppEvent::PARTS_EVOLVED, {partId, info.id});
    finishGranted();
  }

  onPartsChange();
}

void PartsProxy::updatePieceInfos(const std::vector<PieceInfo>& infos) {
  warnOfTooMany(infos.size(), GlobalConfig::pieceWarehouseMaxCount, "碎片");
  pieces_.update(infos);
  const bool hasArrived = granted_ && lookUp(infos, granted_->subject.pieceKind, &PieceInfo::typeid_);
  if (hasArrived) finishGranted();
  MsgCenter::sendNotification(AppEvent::PARTS_PIECE_CHANGE_INFO);
}

void PartsProxy::finishGranted() {
  say(granted_->text);
  granted_.reset();
}

void PartsProxy::onPartsChange() {
  proxy<TroopPowerProxy>().soldierMaxFightChange();
  proxy<RedPointProxy>().recount(RedPointType::ORDNANCE);
  MsgCenter::sendNotification(AppEvent::PARTS_UPDATE_INFO);
}

// ---- parts

const OrdnanceInfo* PartsProxy::getWorn(int type, int part) const {
  for (const auto& [id, owned] : parts_.all())
    if (owned.position != 0 && owned.type == type && owned.part == part) return &owned;
  return nullptr;
}

std::vector<OrdnanceInfo> PartsProxy::getOrdnanceUnEquipInfos() const {
  auto list = valuesOf(parts_.all(), [](const OrdnanceInfo& part) { return part.position == 0; });
  std::ranges::sort(list, {}, [](const OrdnanceInfo& part) { return rank(part); });
  return list;
}

const OrdnanceInfo* PartsProxy::getRecommendedParts(int type, int part) const {
  const OrdnanceInfo* best = nullptr;
  for (const auto& [id, owned] : parts_.all()) {
    if (owned.position != 0 || owned.type != type || owned.part != part) continue;
    if (!best || rank(owned) < rank(*best)) best = &owned;
  }
  return best;
}

Row PartsProxy::getKind(const OrdnanceInfo& part) {
  return ConfigDataManager::find(ConfigData::OrdnanceConfig, part.typeid_);
}

std::vector<PartsBonus> PartsProxy::getBonuses(const OrdnanceInfo& part) {
  std::vector<PartsBonus> bonuses;
  std::ranges::copy_if(allBonuses(part), std::back_inserter(bonuses),
                       [](const PartsBonus& bonus) { return bonus.amount > 0; });
  return bonuses;
}

bool PartsProxy::canEvolve(const OrdnanceInfo& part) {
  return getKind(part).num("isadvance") == 1 && part.remoulv >= EVOLVING_REMOULD && part.quality == EVOLVING_QUALITY;
}

std::array<PartsBonus, 4> PartsProxy::getSums(int type) const {
  std::array<PartsBonus, 4> sums = allBonuses({});  // 0 of each kind
  for (const auto& [id, part] : parts_.all()) {
    if (part.position == 0 || part.type != type) continue;
    auto bonuses = allBonuses(part);
    for (size_t i = 0; i < sums.size(); ++i) sums[i].amount += bonuses[i].amount;
  }
  return sums;
}

int64_t PartsProxy::getStrength(int type) const {
  int64_t sum = 0;
  for (const auto& [id, part] : parts_.all())
    if (part.position != 0 && part.type == type) sum += part.strength;
  return sum;
}

std::map<int, double> PartsProxy::getSoldierTypePowerMap(int type) const {
  auto sums = getSums(type);
  return {{SoldierDefine::POWER_hpMaxRate, double(sums[PartsBonus::LIFE].amount)},
          {SoldierDefine::POWER_atkRate, double(sums[PartsBonus::ATTACK].amount)},
          {SoldierDefine::POWER_defend, double(sums[PartsBonus::PROTECTION].amount)},
          {SoldierDefine::POWER_wreck, double(sums[PartsBonus::PUNCTURE].amount)}};
}

// ---- places

std::vector<Row> PartsProxy::getSoldierBaseInfo() {
  auto pages = ConfigDataManager::filter(ConfigData::OrdnancePageConfig, {});
  std::ranges::sort(pages, {}, [](const Row& row) { return row.num("page"); });
  return pages;
}

int PartsProxy::getOpenLevel(int part) {
  return ConfigDataManager::find(ConfigData::OrdnancePartConfig, {{"part", part}}).num("openlv");
}

bool PartsProxy::isOpen(int part) {
  return getOpenLevel(part) <= proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_level);
}

bool PartsProxy::isFillable(int type, int part) const {
  return isOpen(part) && getRecommendedParts(type, part) && !getWorn(type, part);
}

bool PartsProxy::checkPartsBuildTip() const {
  if (!proxy<BuildingProxy>().getBuildOpenByModuleName(Modules::PartsModule)) return false;
  return std::ranges::any_of(parts_.all(), [this](const auto& entry) {
    const OrdnanceInfo& part = entry.second;
    return part.position == 0 && isFillable(part.type, part.part);
  });
}

std::vector<PieceInfo> PartsProxy::getPieceInfos() const {
  std::vector<PieceInfo> list;
  for (auto [typeId, num] : pieces_.all()) list.push_back({typeId, num});
  std::ranges::sort(list, {}, [](const PieceInfo& piece) { return rank(piece); });
  return list;
}

// ---- requests and their answers

bool PartsProxy::pieceCompoundReq(int typeId) {
  int newKind = ConfigDataManager::find(ConfigData::OrdnancePieceConfig, typeId).num("compound");
  return requestWithContext<COMPOUND>(Subject{.newKind = newKind}, PieceRequest{typeId});
}

bool PartsProxy::pieceResolveReq(const std::vector<int>& typeIds, bool isBatch) {
  const int type = isBatch ? PiecesRequest::ALL : PiecesRequest::ONE;
  return !typeIds.empty() &&
         requestWithContext<RESOLVE_PIECES>(Subject{.pieceKind = typeIds[0]}, PiecesRequest{type, typeIds});
}

bool PartsProxy::ordnanceEquipedReq(int64_t id) { return requestWithContext<EQUIP>(Subject{id}, IdRequest{id}); }
bool PartsProxy::ordnanceUnwieldReq(int64_t id) { return requestWithContext<TAKE_OFF>(Subject{id}, IdRequest{id}); }

bool PartsProxy::ordnanceResolveReq(const std::vector<int64_t>& ids) {
  return !ids.empty() && requestWithContext<RESOLVE>(Subject{ids[0]}, PartsRequest{ids});
}

bool PartsProxy::ordnanceStrengthenReq(int64_t id, int stones) {
  return requestWithContext<STRENGTHEN>(Subject{.id = id, .stones = stones}, StrengthenRequest{id, stones});
}

bool PartsProxy::ordnanceRemouldReq(int64_t id, bool isAdvanced) {
  return requestWithContext<REMOULD>(Subject{id}, RemouldRequest{id, isAdvanced});
}

bool PartsProxy::ordnanceEvolveReq(int64_t id) {
  const OrdnanceInfo* part = getInfoById(id);
  return part && requestWithContext<EVOLVE>(Subject{id, getKind(*part).num("advancetarget")}, IdRequest{id});
}

bool PartsProxy::sparExchangeReq(int offer) { return request<EXCHANGE_SPAR>(OfferRequest{offer}); }

void PartsProxy::awaitDelivery(bool isGranted, const Subject& about, int text) {
  if (!isGranted) return MsgCenter::sendNotification(AppEvent::PARTS_REFUSED);
  granted_ = GrantedRequest{about, text};
}

template <int Command>
void PartsProxy::onAnswer(int text) {
  onMessage<Command>(
      [this, text](const ResultAnswer& answer, const Subject& about) { awaitDelivery(answer.rs == 0, about, text); });
}

void PartsProxy::onResolveResp(const ResultAnswer& answer, const Subject& about) {
  constexpr int someResolved = -1;
  const bool isGranted = answer.rs == 0 || answer.rs == someResolved;
  awaitDelivery(isGranted, about, 8225);  // 军械分解成功
}

void PartsProxy::onStrengthenResp(const ResultAnswer& answer, const Subject& about) {
  awaitDelivery(answer.rs == 0, about, 8226);  // 强化成功
  MsgCenter::sendNotification(AppEvent::PROXY_PARTS_STRENG, PartsTried{about.id, answer.rs, about.stones});
}

void PartsProxy::onRemouldResp(const ResultAnswer& answer, const Subject& about) {
  awaitDelivery(answer.rs == 0, about, 8227);  // 改造成功
  if (answer.rs == 0) MsgCenter::sendNotification(AppEvent::PROXY_PARTS_CHANGE, about.id);
}

void PartsProxy::onUnwieldResp(const ResultAnswer& answer, const Subject& about) {
  if (answer.rs != 0) return MsgCenter::sendNotification(AppEvent::PARTS_REFUSED);
  const OrdnanceInfo* part = getInfoById(about.id);
  if (!part) return;

  OrdnanceInfo takenOff = *part;
  takenOff.position = 0;
  parts_.update({takenOff});
  say(8224);  // 军械已卸下
  onPartsChange();
}

void PartsProxy::onExchangeResp(const SparAnswer& answer) {
  if (answer.rs != 0) return MsgCenter::sendNotification(AppEvent::PARTS_REFUSED);
  int64_t times = int64_t(exchanges_.numOf(answer.typeId)) + 1;
  exchanges_.set(answer.typeId, asCount(times));
  MsgCenter::sendNotification(AppEvent::PARTS_SPAR_CHANGE_INFO);
}
