#include "game/proxy/gear/consigliere_proxy.h"

#include <cmath>

#include "framework/config_data_manager.h"
#include "game/modules/gear.h"
#include "game/proxy/army/army_worth.h"
#include "game/proxy/army/troop_power_proxy.h"
#include "game/proxy/city/building_proxy.h"
#include "game/proxy/events/activity_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/say.h"
#include "game/winnings.h"
#include "platform/core/whole.h"

namespace {

struct AdviserSnapshot {
  std::vector<AdviserInfo> adviserinfos;
  std::vector<RecruitCostInfo> costInfos;
  FIELDS(adviserinfos, costInfos)
};
struct AdviserList {
  int rs = 0;
  std::vector<AdviserInfo> adviserinfos;
  FIELDS(rs, adviserinfos)
};
struct PriceList {
  int rs = 0;
  std::vector<RecruitCostInfo> costInfos;
  FIELDS(rs, costInfos)
};
struct AdvanceRequest {
  std::vector<Id> ids;
  int quilty = 0;
  FIELDS(ids, quilty)
};
struct QualityRequest {
  int quilty = 0;
  FIELDS(quilty)
};
struct AdviserRequest {
  Id id;
  FIELDS(id)
};
struct ResolveRequest {
  std::vector<int> star;  // qualities
  FIELDS(star)
};
struct RecruitRequest {
  Recruit type{};
  int num = 0;
  FIELDS(type, num)
};
struct AppointRequest {
  Id id;
  int pos = 0;
  FIELDS(id, pos)
};
struct RelieveRequest {
  int pos = 0;
  FIELDS(pos)
};

constexpr int kRecruitsAtOnce = 5;
struct Payment {
  Recruit kind;
  int resource, discount;  // discount: the effect of activities that lowers the price
};
constexpr Payment kPayments[] = {{Recruit::GOLD, PlayerPowerDefine::POWER_gold, 514},
                                 {Recruit::SILVER, PlayerPowerDefine::POWER_tael, 515}};

int qualityOf(const AdviserInfo& adviser) { return ConsigliereProxy::getDataById(adviser.typeId).num("quality"); }

}  // namespace

ConsigliereProxy::ConsigliereProxy() {
  // The server sends the whole list. So the event that follows names all advisers as new.
  onGranted<ADVISERS_CHANGED>([this](const AdviserList& answer) {
    advisers_.clear();
    onNewInfoResp(answer.adviserinfos);
  });

  onMessage<PRICES_CHANGED>([this](const PriceList& answer) {
    if (answer.rs == 0) setCosts(answer.costInfos);
    MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_BUY_VIEW);
  });
  onMessage<RECRUIT>([this](const RecruitAnswer& answer) {
    if (answer.rs == 0) {
      setCosts(answer.costInfos);
      ++recruited_;
    }
    showWinnings(AppEvent::PROXY_CONSIGRECRUIT, answer, advisersWon(answer.getids));
  });

  onMessage<ADVANCE>(
      [](const AdvanceAnswer& answer) { showWinnings(AppEvent::PROXY_ADVANCED, answer, advisersWon({answer.newid})); });
  passAnswerOn<STAR_UP>(AppEvent::PROXY_UPGRADE);
  onMessage<RESOLVE>([](const ResolveAnswer& answer, const std::vector<int>& qualities) {
    MsgCenter::sendNotification(AppEvent::PROXY_RESOLVE, ResolveAnswer{answer.rs, qualities});
  });
  onMessage<ADVANCE_ALL>(
      [](const OneKeyAnswer& answer) { showWinnings(AppEvent::PROXY_ONEKEY, answer, advisersWon(answer.newids)); });

  passAnswerOn<APPOINT>(AppEvent::PROXY_CONSIGRE_FOREIGN);
  passAnswerOn<RELIEVE>(AppEvent::PROXY_CONSIGRE_FOREIGN_RELIEV);
}

template <int Command, class A>
void ConsigliereProxy::passAnswerOn(const Event<A>& event) {
  onMessage<Command>([event](const A& answer) { MsgCenter::sendNotification(event, answer); });
}

void ConsigliereProxy::initSyncData(const Message& snapshot) {
  forgetAll();
  auto login = fromSnapshot<AdviserSnapshot>(snapshot);
  advisers_.update(login.adviserinfos);
  resetCountSyncData();
  setCosts(login.costInfos);
}

void ConsigliereProxy::resetAttr() {
  advisers_.clear();
  costs_.clear();
}

// Prices that the server doesn't name stay as they are.
void ConsigliereProxy::setCosts(const std::vector<RecruitCostInfo>& costs) {
  std::copy_n(costs.begin(), std::min(costs.size(), costs_.size()), costs_.begin());
}

// The first recruits of a day cost what the table says.
void ConsigliereProxy::resetCountSyncData() {
  costs_.clear();
  for (const Payment& payment : kPayments) {
    RecruitCostInfo& cost = costs_.emplace_back();
    for (int time = 1; time <= kRecruitsAtOnce; ++time) {
      Row row = ConfigDataManager::find(ConfigData::CounsellorPriceConfig,
                                        {{"timemax", time}, {"pricetype", payment.resource}});
      if (time == 1) cost.onceprice = row.num("price");
      cost.fiveprice += row.num("price");
    }
  }
  MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_BUY_VIEW);
}

void ConsigliereProxy::onNewInfoResp(const std::vector<AdviserInfo>& infos) {
  auto isNew = [this](const AdviserInfo& adviser) { return adviser.typeId > 0 && !getInfoById(adviser.id); };
  std::vector<AdviserInfo> newAdvisers;
  std::ranges::copy_if(infos, std::back_inserter(newAdvisers), isNew);

  advisers_.update(infos);
  proxy<TroopPowerProxy>().soldierMaxFightChange();
  MsgCenter::sendNotification(AppEvent::PROXY_GET_CONINFO, newAdvisers);
}

// ---- who there is

const AdviserInfo* ConsigliereProxy::getInfoByTypeId(int typeId) const {
  for (const auto& [id, adviser] : getAdvisers())
    if (adviser.typeId == typeId) return &adviser;
  return nullptr;
}

const AdviserInfo* ConsigliereProxy::getPosInfoByPos(int post) const {
  for (const auto& [id, adviser] : getAdvisers())
    if (adviser.pos == post) return &adviser;
  return nullptr;
}

bool ConsigliereProxy::isFreeAdviser(Id id) const {
  const AdviserInfo* adviser = getInfoById(id);
  return adviser && adviser->pos == 0;
}

std::vector<AdviserInfo> ConsigliereProxy::selectSorted(const std::function<bool(const AdviserInfo&)>& fits) const {
  constexpr int afterAllPosts = 1000;
  std::vector<std::pair<std::pair<int, int>, const AdviserInfo*>> ranked;  // by post, then by kind
  for (const auto& [id, adviser] : getAdvisers()) {
    if (!fits(adviser)) continue;
    const int post = adviser.pos == 0 ? afterAllPosts : adviser.pos;
    ranked.push_back({{post, getDataById(adviser.typeId).num("sort")}, &adviser});
  }
  std::ranges::stable_sort(ranked, {}, [](const auto& entry) { return entry.first; });

  std::vector<AdviserInfo> all;
  all.reserve(ranked.size());
  for (const auto& [rank, adviser] : ranked) all.push_back(*adviser);
  return all;
}

std::vector<AdviserInfo> ConsigliereProxy::getAllInfo() const {
  return selectSorted([](const AdviserInfo&) { return true; });
}

std::vector<AdviserInfo> ConsigliereProxy::getFreeInfos() const {
  return selectSorted([](const AdviserInfo& adviser) { return adviser.pos == 0; });
}

std::vector<AdviserInfo> ConsigliereProxy::getForeignSelectList() const {
  return selectSorted([](const AdviserInfo& adviser) { return adviser.pos == 0 && qualityOf(adviser) <= BEST_MERGED; });
}

std::vector<AdviserInfo> ConsigliereProxy::getFreeInfosOfQuality(int quality) const {
  auto all =
      selectSorted([=](const AdviserInfo& adviser) { return adviser.pos == 0 && qualityOf(adviser) == quality; });
  std::ranges::reverse(all);
  std::ranges::stable_sort(all, {}, &AdviserInfo::lv);
  return all;
}

// ---- tables

Row ConsigliereProxy::getDataById(int typeId) { return ConfigDataManager::find(ConfigData::CounsellorConfig, typeId); }

Row ConsigliereProxy::getLvData(int typeId, int lv) {
  if (lv <= 0) return getDataById(typeId);
  return ConfigDataManager::find(ConfigData::CounsellorLvupConfig, {{"CounsellorID", typeId}, {"lv", lv}});
}

Row ConsigliereProxy::getLvDataOrBase(int typeId, int lv) {
  Row row = getLvData(typeId, lv);
  return row ? row : getDataById(typeId);
}

std::vector<Row> ConsigliereProxy::getAllSortConsig() {
  auto all = ConfigDataManager::filter(ConfigData::CounsellorConfig, {});
  std::ranges::stable_sort(all, {}, [](const Row& kind) { return kind.num("sort"); });
  return all;
}

std::string ConsigliereProxy::getForeignAddVul(int typeId, int post) {
  constexpr int dailyGold = 1;  // its effect is an amount; all others are percentages
  Row kind = getDataById(typeId);
  const int quality = std::max(kind.num("quality"), 1);  // a kind that the tables don't know yet counts as the lowest

  int value = 0;
  Row interiorPost = ConfigDataManager::find(ConfigData::InteriorConfig, post);
  for (const auto& [adviserQuality, effect] : interiorPost.cells<AttrCell>("effectshow"))
    if (adviserQuality == quality) value = int(effect);
  const auto& talent = kind.cells<int>("addShow");  // a post, and what he adds to its effect
  if (talent.size() == 2 && talent[0] == post) value += talent[1];

  return "+" + std::to_string(value) + (post == dailyGold ? "" : "%");
}

// ---- recruiting

RecruitPrice ConsigliereProxy::getPrice(Recruit kind, int num) const {
  size_t index = size_t(kind) - 1;
  if (index >= std::size(kPayments) || index >= costs_.size()) return {};

  constexpr int64_t fullPercent = 100;
  int64_t full = num == 1 ? costs_[index].onceprice : costs_[index].fiveprice;
  int64_t percent = proxy<ActivityProxy>().getEffectValue(kPayments[index].discount).value_or(fullPercent);
  int64_t charged = (full * percent + fullPercent - 1) / fullPercent;  // rounded up
  return {full, charged};
}

int ConsigliereProxy::getFreeRecruits() const {
  auto isOneFree = [this](const Payment& payment) { return getPrice(payment.kind, 1).isFree(); };
  return int(std::ranges::count_if(kPayments, isOneFree));
}

bool ConsigliereProxy::getFreeState() const {
  auto isFree = [](const RecruitCostInfo& cost) { return cost.onceprice == 0 || cost.fiveprice == 0; };
  return std::ranges::any_of(costs_, isFree) &&
         proxy<BuildingProxy>().getBuildOpenByModuleName(Modules::ConsigliereModule);
}

// ---- requests

bool ConsigliereProxy::recruit(Recruit kind, int num) { return request<RECRUIT>(RecruitRequest{kind, num}); }

bool ConsigliereProxy::advance(const std::vector<Id>& ids, int quality) {
  return request<ADVANCE>(AdvanceRequest{ids, quality});
}

// The server takes all that it knows, so perhaps also a new adviser whose quality and worth these tables don't tell.
bool ConsigliereProxy::areAllKnownOrSay() const {
  constexpr int unknown = 0;  // quality
  const bool areKnown = getFreeInfosOfQuality(unknown).empty();
  if (!areKnown) say(270108);  // 有新军师加入，请重启游戏更新后再试
  return areKnown;
}

bool ConsigliereProxy::advanceAll(int quality) {
  return areAllKnownOrSay() && request<ADVANCE_ALL>(QualityRequest{quality});
}

bool ConsigliereProxy::starUp(Id id) { return request<STAR_UP>(AdviserRequest{id}); }

bool ConsigliereProxy::resolve(Id id) {
  const std::vector<int> noQualities;
  return requestWithContext<RESOLVE>(noQualities, AdviserRequest{id});
}

bool ConsigliereProxy::resolveAll(const std::vector<int>& qualities) {
  return areAllKnownOrSay() && requestWithContext<RESOLVE>(qualities, ResolveRequest{qualities});
}

bool ConsigliereProxy::appoint(Id id, int post) { return request<APPOINT>(AppointRequest{id, post}); }
bool ConsigliereProxy::relieve(int post) { return request<RELIEVE>(RelieveRequest{post}); }

// ---- what they are worth to a team

int ConsigliereProxy::getAdviserCommand(Id id) const {
  const AdviserInfo* adviser = getInfoById(id);
  return adviser ? getAdviserCommand(adviser->typeId, adviser->lv) : 0;
}

int ConsigliereProxy::getMarchTime(int seconds, int typeId, int lv) {
  constexpr double fullRate = 10000;  // 100 %, as the tables tell rates
  int speedRate = 0;
  for (int skill : getLvDataOrBase(typeId, lv).cells<int>("skillID")) {
    const auto& effect = ConfigDataManager::find(ConfigData::CounsellorSkillConfig, skill).cells<int>("effect");
    if (effect.size() == 2 && effect[0] == SoldierDefine::POWER_speedRate) speedRate += effect[1];
  }
  const double speed = std::max(0.01, 1 + speedRate / fullRate);
  return toWhole(std::ceil(seconds / speed));
}

int ConsigliereProxy::getMarchTime(int seconds, Id id) const {
  const AdviserInfo* adviser = getInfoById(id);
  return adviser ? getMarchTime(seconds, adviser->typeId, adviser->lv) : seconds;
}

int ConsigliereProxy::getMaxCommandAdvicer() const {
  int highest = 0;
  for (const auto& [id, adviser] : getAdvisers())
    highest = std::max(highest, getAdviserCommand(adviser.typeId, adviser.lv));
  return highest;
}

int ConsigliereProxy::getAdviserFirstnum(Id id) const {
  const AdviserInfo* adviser = getInfoById(id);
  return adviser ? getLvDataOrBase(adviser->typeId, adviser->lv).num("firstnum") : 0;
}

Id ConsigliereProxy::getMaxConsu() const {
  constexpr int levelNeeded = 24;  // below it the game fills teams without an adviser
  if (proxy<RoleProxy>().getRoleAttrInt(PlayerPowerDefine::POWER_level) < levelNeeded) return {};

  Id best;
  int highestRank = 0;
  for (const auto& [id, adviser] : getAdvisers()) {
    int rank = adviser.pos == 0 ? getLvDataOrBase(adviser.typeId, adviser.lv).num("fightrank") : 0;
    if (rank > highestRank) {
      best = id;
      highestRank = rank;
    }
  }
  return best;
}

double ConsigliereProxy::getAdviserFight(Id id) const {
  const AdviserInfo* adviser = getInfoById(id);
  if (!adviser) return 0;
  return ArmyWorth::adviserFightPerMan(adviser->typeId, adviser->lv) * proxy<TroopPowerProxy>().getPostCap(id);
}
