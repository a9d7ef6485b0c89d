#include "game/proxy/heroes/hero_proxy.h"

#include <fmt/ranges.h>

#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "framework/look_up.h"
#include "framework/string_utils.h"
#include "game/effect_queue_manager.h"
#include "game/game_ui.h"
#include "game/local_db_manager.h"
#include "game/modules/heroes.h"
#include "game/proxy/army/troop_power_proxy.h"
#include "game/proxy/city/building_proxy.h"
#include "game/proxy/player/red_point_proxy.h"
#include "game/proxy/trade/item_prices.h"
#include "game/say.h"
#include "game/text_words.h"
#include "game/words.h"

namespace {

constexpr std::string_view kNewcomersKey = "newHeroes";

struct HeroSnapshot {
  std::vector<HeroInfo> heroInfo;
  std::vector<PieceInfo> heroPieceInfos;
  std::vector<FormationInfo> formationInfo;
  FIELDS(heroInfo, heroPieceInfos, formationInfo)
};
struct TrainRequest {
  enum Type { LEVEL = 1, STAR };
  int64_t heroId = 0;
  int upType = 0;
  std::vector<HeroUse> useInfo = {};
  std::optional<int> useSuper = {};
  FIELDS(heroId, upType, useInfo, useSuper)
};
struct FormationRequest {
  int formationId = 0;
  FIELDS(formationId)
};
struct StrategicsRequest {
  int64_t heroId = 0;
  int strategicsId = 0;
  FIELDS(heroId, strategicsId)
};
struct MoveRequest {
  std::vector<HeroPlace> heroPositionInfo;
  FIELDS(heroPositionInfo)
};
struct AdvanceRequest {
  enum Type { REPEATED, ONCE };
  int postId = 0, treasurePostId = 0, typeId = 0;
  FIELDS(postId, treasurePostId, typeId)
};
struct PieceRequest {
  int typeId = 0;
  FIELDS(typeId)
};

}  // namespace

HeroProxy::HeroProxy() {
  onGranted<PLACE_HERO>(&HeroProxy::onPositionResp);
  onMessage<TRAIN_HERO>(&HeroProxy::onTrainResp);
  onGranted<RAISE_FORMATION>(&HeroProxy::onFormationResp);
  onGranted<RAISE_STRATEGICS>([] { say(290059); });  // 兵法升级成功
  onMessage<FORMATIONS_CHANGED>(&HeroProxy::onFormationsPush);
  onMessage<MOVE_HEROES>([](const ResultAnswer& answer) {
    if (answer.rs == 0) say(290060);  // 武将位置已调整
    MsgCenter::sendNotification(AppEvent::PROXY_HERO_POS_CHANGE, answer.rs);
  });
  onGranted<ADVANCE_TREASURE>([](const TreasureAdvance& answer) {
    MsgCenter::sendNotification(AppEvent::PROXY_TREASURE_ADVANCE_SUCCESS, answer.time);
  });
  onMessage<RESOLVE_HERO>(&HeroProxy::onResolveResp);
  onGranted<PREVIEW_RESOLVE>(&HeroProxy::onPreviewResp);
  onMessage<SELL_EXP_CARD>([this](const ResultAnswer& answer, const HeroUse& card) {
    if (answer.rs != 0) takeBack(card);
  });

  auto countPlaceable = [this] {
    int64_t outsideLineup = 0;
    for (const HeroInfo& hero : getUnAddHero()) outsideLineup += hero.num;
    return std::min(asCount(outsideLineup), getCanAddCount());
  };
  proxy<RedPointProxy>().addCounter(RedPointType::HERO, handler(this, countPlaceable));
  MsgCenter::addEventListener(AppEvent::BUILDING_LEVEL_UP, handler(this, &HeroProxy::updateRedPoint));  // opens places
}

void HeroProxy::initSyncData(const Message& snapshot) {
  auto login = fromSnapshot<HeroSnapshot>(snapshot);

  newcomers_.clear();
  const std::string stored = LocalDBManager::getValueForKey(kNewcomersKey).value_or("");
  for (const std::string& heroDbId : StringUtils::splitString(stored, " "))
    newcomers_.push_back(std::atoll(heroDbId.c_str()));
  if (areHeroesKnown_) noteNewcomers(login.heroInfo);  // the delivery of some may have been lost with the link

  forgetAll();
  areHeroesKnown_ = true;
  heroes_.update(login.heroInfo);
  pieces_.update(login.heroPieceInfos);
  for (const FormationInfo& formation : login.formationInfo) formations_[formation.formationId] = formation.formationLv;
}

void HeroProxy::resetAttr() {
  areHeroesKnown_ = false;
  heroes_.clear();
  pieces_.clear();
  formations_.clear();
}

// ---- who has joined

bool HeroProxy::noteNewcomers(const std::vector<HeroInfo>& delivered) {
  const size_t numBefore = newcomers_.size();
  for (const HeroInfo& hero : delivered)
    if (hero.heroId > 0 && !getInfoById(hero.heroDbId) && !isExpCar(hero)) newcomers_.push_back(hero.heroDbId);
  if (newcomers_.size() == numBefore) return false;
  storeNewcomers();
  return true;
}

void HeroProxy::noteMissed(int heroId) {
  int64_t newest = 0;
  for (const auto& [heroDbId, hero] : heroes_.all())
    if (hero.heroId == heroId) newest = heroDbId;
  if (std::ranges::find(newcomers_, newest) != newcomers_.end()) return;
  newcomers_.push_back(newest);
  storeNewcomers();
}

void HeroProxy::storeNewcomers() const {
  LocalDBManager::setValueForKey(kNewcomersKey, fmt::format("{}", fmt::join(newcomers_, " ")));
}

void HeroProxy::showNewcomers() {
  if (newcomers_.empty()) return;
  auto show = [this](const EffectTurn& turn) {
    if (getNewcomer()) GameUi::current().openModule(Modules::HeroGetModule, {turn});
  };
  constexpr bool replacesWaiting = true;
  EffectQueueManager::addEffect(EffectQueueType::GET_HERO, handler(this, show), replacesWaiting);
}

const HeroInfo* HeroProxy::getNewcomer() const {
  for (int64_t heroDbId : newcomers_)
    if (const HeroInfo* hero = getInfoById(heroDbId)) return hero;
  return nullptr;
}

// The request to resolve him goes beside others, so that the player needn't wait for its answer. A hero who was trained
// or placed on another device, before the player has confirmed him on this one, stays.
void HeroProxy::confirm(int64_t heroDbId) {
  std::erase_if(newcomers_, [&](int64_t newcomer) { return newcomer == heroDbId || !getInfoById(newcomer); });
  storeNewcomers();
  const HeroInfo* hero = getInfoById(heroDbId);
  const bool isAsHeJoined = hero && hero->heroLv <= 1 && hero->heroExp == 0 && hero->heroPosition == 0;
  if (!isAsHeJoined || !isCanWorkOut(*hero)) return;

  givenAway_[heroDbId] = hero->num;
  requestInParallelWithContext<RESOLVE_HERO>(HeroUse{heroDbId, hero->num}, IdRequest{heroDbId});
}

// ---- the player's heroes

const HeroInfo* HeroProxy::getHeroInfoWithPos(int position) const {
  for (const auto& [id, hero] : heroes_.all())
    if (hero.heroPosition == position) return &hero;
  return nullptr;
}

std::vector<HeroInfo> HeroProxy::getHeroByType(Type type) const {
  auto isOfType = [type](const HeroInfo& hero) { return getHeroConfigInfo(hero.heroId).num("type") == type; };
  return valuesOf(heroes_.all(), isOfType);
}

std::vector<HeroInfo> HeroProxy::getUnAddHero() const {
  std::vector<HeroInfo> heroes = getHeroByType(HERO);
  std::erase_if(heroes, [](const HeroInfo& hero) { return hero.heroPosition != 0; });
  return heroes;
}

int HeroProxy::getAllHeroNum() const {
  return int(std::ranges::count_if(heroes_.all(), [](const auto& entry) { return entry.second.heroPosition == 0; }));
}

int HeroProxy::getHeroNumById(int heroId) const {
  int64_t num = 0;
  for (const auto& [id, hero] : heroes_.all()) num += hero.heroId == heroId ? hero.num : 0;
  return asCount(num);
}

int HeroProxy::getHeroNumByType(int heroId, int star, int64_t exceptDbId) const {
  return int(std::ranges::count_if(heroes_.all(), [&](const auto& entry) {
    const HeroInfo& hero = entry.second;
    return hero.heroId == heroId && hero.heroStar == star && hero.heroDbId != exceptDbId;
  }));
}

const HeroInfo* HeroProxy::getHeroDataWithTypeId(int heroId) const {
  const HeroInfo* best = nullptr;
  for (const auto& [id, hero] : heroes_.all())
    if (hero.heroId == heroId && (!best || hero.heroStar > best->heroStar)) best = &hero;
  return best;
}

bool HeroProxy::isCanWorkOut(const HeroInfo& hero) const {
  if (isExpCar(hero) || givenAway_.contains(hero.heroDbId)) return false;
  const auto numOfHisKind = std::ranges::count_if(heroes_.all(), [&](const auto& entry) {
    return entry.second.heroId == hero.heroId && !givenAway_.contains(entry.first);
  });
  return numOfHisKind >= 2;  // with himself
}

int HeroProxy::getFreeNum(const HeroInfo& hero) const {
  const int* given = lookUp(givenAway_, hero.heroDbId);
  return given ? std::max(hero.num - *given, 0) : hero.num;
}

bool HeroProxy::isExpCar(const HeroInfo& hero) { return getHeroConfigInfo(hero.heroId).num("type") == EXP_CARD; }
Row HeroProxy::getHeroConfigInfo(int heroId) { return ConfigDataManager::find(ConfigData::HeroConfig, heroId); }

bool HeroProxy::isHero(const RewardItem& won) {
  return won.power == GamePowerConfig::Hero && !isExpCar({.heroId = won.typeid_});
}

Row HeroProxy::getStarConfig(const HeroInfo& hero, int star) {
  return ConfigDataManager::find(ConfigData::HeroStarConfig, {{"heroID", hero.heroId}, {"star", star}});
}

HeroProxy::HeroName HeroProxy::getHeroName(int heroId) {
  if (heroId <= 0) return {TextWords::get(Words::noHeroes), ColorUtils::wordWhiteColor};
  Row hero = getHeroConfigInfo(heroId);
  std::string name = hero ? std::string(hero.text("name")) : std::to_string(heroId);
  return {name, ColorUtils::getColorByQuality(hero.num("color"))};
}

HeroProxy::HeroName HeroProxy::getHeroNameByPos(int position) const {
  const HeroInfo* hero = getHeroInfoWithPos(position);
  return getHeroName(hero ? hero->heroId : 0);
}

std::array<bool, HeroProxy::ITEM_COUNT> HeroProxy::getUnlockPos() const {
  std::array<bool, ITEM_COUNT> open{};
  for (int i = 0; i < ITEM_COUNT; ++i) open[size_t(i)] = proxy<TroopPowerProxy>().isTroopsOpen(i + 1).isOpen;
  return open;
}

int HeroProxy::getCanAddCount() const {
  auto isEmpty = [this](int position) { return !getHeroInfoWithPos(position); };
  return int(std::ranges::count_if(proxy<TroopPowerProxy>().getTroopsOpenPosList(), isEmpty));
}

int HeroProxy::getFormationById(int formationId) const { return lookUpOrEmpty(formations_, formationId); }

bool HeroProxy::isCanStarUp(const HeroInfo& hero) const {
  Row next = getStarConfig(hero, hero.heroStar + 1);
  if (!next || hero.heroLv < next.num("lvneed")) return false;
  return ItemPrices::canPay(next.cells<RewardItem>("itemneed"));
}

int HeroProxy::getExpCardNum() const {
  int64_t num = 0;
  for (const HeroInfo& card : getHeroByType(EXP_CARD)) num += card.num;
  return asCount(num);
}

// ---- requests and their answers

template <int Command, class T>
bool HeroProxy::giveAway(const HeroUse& given, const T& body) {
  if (!requestWithContext<Command>(given, body)) return false;
  givenAway_[given.heroId] += given.num;
  return true;
}

void HeroProxy::takeBack(const HeroUse& refused) {
  int& given = givenAway_[refused.heroId];
  given -= refused.num;
  if (given <= 0) givenAway_.erase(refused.heroId);
}

bool HeroProxy::setHeroPosition(const HeroPlace& place) { return request<PLACE_HERO>(place); }

void HeroProxy::onPositionResp(const ResultAnswer&, const HeroPlace& place) {
  say(place.position == 0 ? 290056 : 290057);  // 武将已下阵 / 武将已上阵
  MsgCenter::sendNotification(AppEvent::PROXY_HEROSZ_UPDATE_VIEW);
}

bool HeroProxy::moveHeroes(const std::vector<HeroPlace>& places) { return request<MOVE_HEROES>(MoveRequest{places}); }

bool HeroProxy::feedHero(int64_t heroDbId, const HeroUse& food) {
  return giveAway<TRAIN_HERO>(food, TrainRequest{heroDbId, TrainRequest::LEVEL, {food}});
}

bool HeroProxy::starUp(int64_t heroDbId, bool useSuper) {
  return requestWithContext<TRAIN_HERO>(HeroUse{}, TrainRequest{heroDbId, TrainRequest::STAR, {}, int(useSuper)});
}

void HeroProxy::onTrainResp(const ResultAnswer& answer, const HeroUse& food) {
  if (answer.rs == 0) return GameUi::current().showSysMessage("操作成功！");
  takeBack(food);
  MsgCenter::sendNotification(AppEvent::PROXY_HERO_LVUPDATE);
}

bool HeroProxy::raiseFormation(int formationId) { return request<RAISE_FORMATION>(FormationRequest{formationId}); }

void HeroProxy::onFormationResp(const FormationAnswer& answer) {
  say(290058);  // 阵法升级成功
  if (int* level = lookUp(formations_, answer.Id)) ++*level;
  proxy<TroopPowerProxy>().soldierMaxFightChange();
  MsgCenter::sendNotification(AppEvent::PROXY_HEROZF_UPDATE_VIEW);
}

void HeroProxy::onFormationsPush(const Formations& push) {
  for (const FormationInfo& formation : push.formationInfo) formations_[formation.formationId] = formation.formationLv;
  proxy<TroopPowerProxy>().soldierMaxFightChange();
  MsgCenter::sendNotification(AppEvent::PROXY_HEROZF_UPDATE_VIEW);
}

bool HeroProxy::raiseStrategics(int64_t heroDbId, int strategicsId) {
  return request<RAISE_STRATEGICS>(StrategicsRequest{heroDbId, strategicsId});
}

bool HeroProxy::advanceTreasure(int position, int slot, bool isRepeated) {
  const int type = isRepeated ? AdvanceRequest::REPEATED : AdvanceRequest::ONCE;
  return request<ADVANCE_TREASURE>(AdvanceRequest{position, slot, type});
}

void HeroProxy::tellPokedexVisit() const { query<TELL_POKEDEX_VISIT>(); }
bool HeroProxy::compoundHero(int pieceId) { return request<COMPOUND_HERO>(PieceRequest{pieceId}); }

bool HeroProxy::sellExpCard(int64_t heroDbId) {
  return getInfoById(heroDbId) && giveAway<SELL_EXP_CARD>(HeroUse{heroDbId, 1}, IdRequest{heroDbId});
}

bool HeroProxy::resolveHero(int64_t heroDbId) {
  return !givenAway_.contains(heroDbId) && giveAway<RESOLVE_HERO>(HeroUse{heroDbId, 1}, IdRequest{heroDbId});
}

void HeroProxy::onResolveResp(const ResultAnswer& answer, const HeroUse& resolved) {
  if (answer.rs != 0) return takeBack(resolved);
  say(290026);  // 武将已离去，留下了物品
  MsgCenter::sendNotification(AppEvent::PROXY_HERO_POS_RESOLVE, resolved.heroId);
}

void HeroProxy::previewResolve(int64_t heroDbId) { query<PREVIEW_RESOLVE>(IdRequest{heroDbId}); }

void HeroProxy::onPreviewResp(const PreviewAnswer& answer, const IdRequest& asked) {
  MsgCenter::sendNotification(AppEvent::PROXY_HERO_SHOW_RESOLVE, HeroResolvePreview{asked.id, answer.cr});
}

void HeroProxy::updateRedPoint() const { proxy<RedPointProxy>().recount(RedPointType::HERO); }

// ---- deliveries

void HeroProxy::updateHeroInfo(const std::vector<HeroInfo>& infos) {
  const bool hasNewcomers = noteNewcomers(infos);
  if (hasNewcomers) showNewcomers();  // they appear a moment later, when heroes_ has them
  heroes_.update(infos);
  for (const HeroInfo& info : infos) givenAway_.erase(info.heroDbId);
  proxy<TroopPowerProxy>().soldierMaxFightChange();
  MsgCenter::sendNotification(AppEvent::PROXY_HERO_UPDATE_INFO);
  updateRedPoint();
}

void HeroProxy::updateHeroPieceInfos(const std::vector<PieceInfo>& infos) {
  pieces_.update(infos);
  MsgCenter::sendNotification(AppEvent::PROXY_HEROPIECE_UPDATE_INFO);
}
