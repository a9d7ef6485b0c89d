#include "game/proxy/war/city_war_proxy.h"

#include "framework/config_data_manager.h"
#include "framework/time_utils.h"
#include "game/game_ui.h"
#include "game/modules/war.h"
#include "game/proxy/player/role_proxy.h"
#include "game/say.h"
#include "game/text_words.h"

struct CityWarProxy::DeclareWarAnswer {
  int rs = 0, townId = 0, townStatus = 0, nextStateTime = 0;
  std::vector<TownLegion> townLegionList;
  TownTeamInfo teamInfo;
  FIELDS(rs, townId, townStatus, nextStateTime, townLegionList, teamInfo)
};

namespace {

struct WhichTown {
  int townId = 0;
  FIELDS(townId)
};
struct WhichOffer {
  int townId = 0, exchangeId = 0;
  FIELDS(townId, exchangeId)
};
struct RanksAnswer {
  int rs = 0;
  std::vector<TownRankInfo> townRankInfoList;
  FIELDS(rs, townRankInfoList)
};
struct OwnTownsAnswer : TownTimes {
  int rs = 0;
  std::vector<TownInfo> townInfoList;
  FIELDS(rs, townInfoList, remainTimes, maxTimes)
};
struct TradeOffersAnswer : TownTrades {
  struct Offer {
    int exchangeRatio = 0;
    FIELDS(exchangeRatio)
  };
  int rs = 0;
  std::vector<Offer> exchangeInfoList;
  FIELDS(rs, exchangeInfoList, curTownTradeNum, maxTownTradeNum)
};
struct TradeAnswer : TownTrades {
  int rs = 0;
  FIELDS(rs, curTownTradeNum, maxTownTradeNum)
};
struct RedPointPush {
  int num = 0;
  FIELDS(num)
};
struct StatesAnswer {
  struct State {
    int typeId = 0;
    TownSide state{};
    FIELDS(typeId, state)
  };
  std::vector<State> townStateInfoList;
  FIELDS(townStateInfoList)
};

struct TownAnswer : TownState {
  int rs = 0;
  FIELDS(rs, townInfo, nextStateTime, marchTime, townLegionList, buffIdList, deBuffId, fightBuffIdList, teamInfo,
         minAttackCapacity, minWarOnCapacity)
};
struct ReportAnswer : TownBattleReport {
  int rs = 0;
  FIELDS(rs, townId, x, y, endTime, result, winLegionName, attackTeamNum, attackTotalNum, defendTeamNum, defendTotalNum,
         defendIsMonster, townFightInfoList, attackTeamList, defendTeamList, attackIdleTeamList, defendIdleTeamList)
};

}  // namespace

CityWarProxy::CityWarProxy() {
  onMessage<GET_TOWN>([this](const TownAnswer& answer) {
    if (answer.rs == 0) {
      setTown(answer);
    } else {
      leaveTown();
    }
  });
  onGranted<DECLARE_WAR>(&CityWarProxy::onWarDeclared);

  onGranted<GET_BATTLE_REPORT>([this](const ReportAnswer& answer) {
    TownBattleReport& report = reports_[{answer.x, answer.y}];
    report = answer;
    std::ranges::reverse(report.townFightInfoList);
    std::ranges::reverse(report.attackTeamList);
    std::ranges::reverse(report.defendTeamList);
    MsgCenter::sendNotification(AppEvent::PROXY_WARCITY_BATTLE_REPORT, {report.x, report.y});
  });
  onGranted<GET_RANKS>([this](const RanksAnswer& answer) {
    ranks_ = answer.townRankInfoList;
    MsgCenter::sendNotification(AppEvent::PROXY_WARCITY_TOWN_RANK);
  });
  onGranted<GET_OWN_TOWNS>([this](const OwnTownsAnswer& answer) {
    ownTowns_ = answer.townInfoList;
    warTimes_ = answer;
    MsgCenter::sendNotification(AppEvent::PROXY_WARCITY_TOWN_MINE);
  });

  onGranted<GET_TRADE_OFFERS>([this](const TradeOffersAnswer& answer, const WhichTown& town) {
    std::vector<int>& ratios = exchangeRatios_[town.townId];
    ratios.clear();
    for (const auto& offer : answer.exchangeInfoList) ratios.push_back(offer.exchangeRatio);
    trades_[town.townId] = answer;
    MsgCenter::sendNotification(AppEvent::PROXY_WARCITY_TOWN_TRADE, town.townId);
  });
  onGranted<TRADE>([this](const TradeAnswer& answer, const WhichOffer& offer) {
    trades_[offer.townId] = answer;
    MsgCenter::sendNotification(AppEvent::PROXY_WARCITY_TOWN_TRADE_END);
  });

  onMessage<WAR_COUNT_CHANGED>([this](const RedPointPush& push) {
    warCount_ = push.num;
    MsgCenter::sendNotification(AppEvent::PROXY_WARCITY_RED_POINT);
  });
  onMessage<GET_TOWN_SIDES>([this](const StatesAnswer& answer) {
    sides_.clear();
    for (const auto& town : answer.townStateInfoList) sides_[town.typeId] = town.state;
    MsgCenter::sendNotification(AppEvent::PROXY_WARCITY_MINI_FLAG);
  });

  MsgCenter::addEventListener(AppEvent::PROXY_WORLD_TILES, handler(this, &CityWarProxy::askTownIfChanged));
  // After a move of the player's city the march takes another time.
  MsgCenter::addEventListener(AppEvent::PROXY_BUILDING_MOVE, handler(this, &CityWarProxy::askTown));
}

// After a login the server sends the number of wars only if there are any.
void CityWarProxy::initSyncData(const Message&) { warCount_ = 0; }

void CityWarProxy::resetAttr() {
  watchedTile_.reset();
  town_.reset();
  reports_.clear();
  ranks_.clear();
  ownTowns_.clear();
  warTimes_ = {};
  exchangeRatios_.clear();
  trades_.clear();
  sides_.clear();
  warCount_ = 0;
}

// Each day the player can declare new wars and trade again, so what he has looked at is asked for anew.
void CityWarProxy::resetCountSyncData() {
  if (warTimes_.maxTimes > 0) askOwnTowns();  // 0: the player hasn't looked at them yet
  refreshShownTrades();
}

void CityWarProxy::refreshShownTrades() {
  if (!GameUi::current().isModuleShow(Modules::TownTradeModule)) return;
  for (const auto& [townId, trades] : trades_) askTradeOffers(townId);
}

void CityWarProxy::watchTown(WorldTile tile) {
  watchedTile_ = tile;
  townOnMap_ = findTownOnMap();
  askTown();
}

void CityWarProxy::leaveTown() {
  watchedTile_.reset();
  removeRemainTime(nextStateKey);
}

void CityWarProxy::askTown() {
  if (watchedTile_) query<GET_TOWN>(*watchedTile_);
}

// The server sends by itself only what the map shows of a town. When that changes, the rest is asked for.
void CityWarProxy::askTownIfChanged() {
  if (!watchedTile_) return;
  const std::optional<WorldTileInfo::Town> before = townOnMap_;
  townOnMap_ = findTownOnMap();
  if (townOnMap_ != before) askTown();
}

std::optional<WorldTileInfo::Town> CityWarProxy::findTownOnMap() const {
  auto town = proxy<WorldProxy>().tile(*watchedTile_).townInfo;
  if (town) town->nextStateTime = 0;  // the countdown alone is no change
  return town;
}

void CityWarProxy::setTown(const TownState& town) {
  if (watchedTile_ != town.townInfo.place()) return;  // the player looks elsewhere by now
  town_ = town;
  startStateCountdown();
  MsgCenter::sendNotification(AppEvent::PROXY_WARCITY_UPDATE);
}

void CityWarProxy::startStateCountdown() {
  askWhenOver(nextStateKey, town_->nextStateTime, handler(this, &CityWarProxy::askTown));
}

bool CityWarProxy::declareWar() { return town_ && request<DECLARE_WAR>(WhichTown{town_->townInfo.townId}); }

void CityWarProxy::onWarDeclared(const DeclareWarAnswer& answer) {
  say(471028);  // 宣战成功
  if (!town_ || town_->townInfo.townId != answer.townId) return;

  town_->townInfo.townStatus = answer.townStatus;
  town_->nextStateTime = answer.nextStateTime;
  town_->townLegionList = answer.townLegionList;
  town_->teamInfo = answer.teamInfo;
  proxy<WorldProxy>().requestTiles(town_->townInfo.place());

  if (!watchedTile_) return;  // the player no longer looks at the town
  startStateCountdown();
  MsgCenter::sendNotification(AppEvent::PROXY_WARCITY_UPDATE);
}

void CityWarProxy::askBattleReport(int townId) const { query<GET_BATTLE_REPORT>(WhichTown{townId}); }

void CityWarProxy::askOwnTowns() const {
  if (proxy<RoleProxy>().hasLegion()) query<GET_OWN_TOWNS>();
}

const TownBattleReport* CityWarProxy::getBattleReportInfo(WorldTile tile) const { return lookUp(reports_, tile); }
void CityWarProxy::askTradeOffers(int townId) { query<GET_TRADE_OFFERS>(WhichTown{townId}); }
bool CityWarProxy::trade(int townId, int offer) { return request<TRADE>(WhichOffer{townId, offer}); }
int64_t CityWarProxy::getTradeNum() { return proxy<RoleProxy>().getRolePowerValue(GamePowerConfig::Item, tradeToken); }

Row CityWarProxy::getConfigByTile(WorldTile tile) {
  return ConfigDataManager::find(ConfigData::TownWarConfig, {{"dataX", tile.x}, {"dataY", tile.y}});
}

std::string CityWarProxy::countdownText(int64_t seconds) {
  constexpr int64_t longestCountdown = 612000;                 // s, a little more than a week
  if (seconds > longestCountdown) return TextWords::get(284);  // 即将开放
  return seconds > 0 ? TimeUtils::getStandardFormatTimeString6(seconds, TimeUtils::SHORT) : "";
}
