#include "game/proxy/war/battle_proxy.h"

#include "framework/config_data_manager.h"
#include "framework/timer_manager.h"
#include "game/answering.h"
#include "game/battle_type.h"
#include "game/game_config.h"
#include "game/game_ui.h"
#include "game/local_db_manager.h"
#include "game/modules/war.h"
#include "game/proxy/legion/legion_donation_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/war/dungeon_proxy.h"
#include "game/winnings.h"

namespace {

struct StoredBattle {
  int battleId = 0;
  FIELDS(battleId)
};
struct LegionFightRequest {
  int64_t id = 0;
  std::vector<TeamSlot> infos;
  int saveTraffic = 0;
  FIELDS(id, infos, saveTraffic)
};

std::string autoBattleKey(int type, int adventureType) {
  std::string key = std::string(GameConfig::isAutoBattle) + std::to_string(type);
  return type == BattleType::explore ? key + std::to_string(adventureType) : key;
}

std::string autoBattleKeyAgainst(int type, int64_t enemy) {
  int adventureId = type == BattleType::explore ? DungeonTarget::of(type, enemy).id : 0;
  return autoBattleKey(type, ConfigDataManager::find(ConfigData::AdventureConfig, adventureId).num("type"));
}

}  // namespace

BattleProxy::BattleProxy() {
  onMessage<FIGHT>(&BattleProxy::onReport);
  // The server reports these fights like one that was asked for by FIGHT. Other proxies say the same of their attacks.
  hearAsAnswer({GET_STORED_FIGHT, FIGHT_STRONGHOLD}, FIGHT);
  onMessage<END_FIGHT>(
      [](const BattleEndAnswer& answer) { MsgCenter::sendNotification(AppEvent::PROXY_BATTLE_END, answer); });
}

void BattleProxy::beforeInitSyncData() {
  auto switchOff = [](const std::string& key) {
    if (LocalDBManager::getValueForKey(key) == "yes") LocalDBManager::setValueForKey(key, "no");
  };
  for (Row kind : ConfigDataManager::table(ConfigData::FightControlConfig))
    switchOff(autoBattleKey(kind.num("fighttype"), 0));
  for (Row adventure : ConfigDataManager::table(ConfigData::AdventureConfig))
    switchOff(autoBattleKey(BattleType::explore, adventure.num("type")));
  if (!GameUi::current().isModuleShow(Modules::BattleModule)) lastShown_.reset();
}

void BattleProxy::resetAttr() {
  lastShown_.reset();
  waiting_.clear();
  awaitedStored_.clear();
  bossAttacked_ = false;
  accelerates_ = true;
}

bool BattleProxy::isAutoBattle(int type, int64_t enemy) {
  return LocalDBManager::getValueForKey(autoBattleKeyAgainst(type, enemy)) == "yes";
}

void BattleProxy::setAutoBattle(int type, int64_t enemy, bool on) {
  LocalDBManager::setValueForKey(autoBattleKeyAgainst(type, enemy), on ? "yes" : "no");
}

void BattleProxy::startBattleReq(FightRequest request) {
  request.saveTraffic = isAutoBattle(request.type, request.id);
  if (request.type == BattleType::legion)
    return requestInParallel<FIGHT_STRONGHOLD>(LegionFightRequest{request.id, request.infos, request.saveTraffic});
  if (request.type == BattleType::arena) request.infos.clear();  // the server has that team already
  requestInParallel<FIGHT>(request);
}

void BattleProxy::onReport(const BattleReport& report) {
  if (report.rc < 0) return MsgCenter::sendNotification(AppEvent::PROXY_BATTLE_REFUSED);
  const bool isStored = awaitedStored_.erase(report.battle.id) > 0;
  if (isStored && GameUi::current().hasPlayerMovedOn()) return;  // the server keeps it for later

  auto sharedReport = std::make_shared<const BattleReport>(report);
  if (bossAttacked_ && report.battle.type == BattleType::world_boss) {
    bossBattle_ = {sharedReport, Cause::now()};
  } else {
    showOrQueue(sharedReport);
  }

  if (report.type == BattleType::legion && proxy<RoleProxy>().hasLegion())
    proxy<LegionDonationProxy>().askHall();  // a stronghold that falls adds to the legion's hall
}

// Losers win something only in the arena, in the legion's campaign and against the world boss.
std::vector<RewardItem> BattleProxy::getWinnings(const BattleReport& report) {
  int type = report.battle.type;
  bool isRewarded = report.rc == BattleReport::LEFT_WON || type == BattleType::legion || type == BattleType::arena ||
                    type == BattleType::world_boss;
  return report.hasResult() && isRewarded ? report.battle.reward.rewardInfo : std::vector<RewardItem>();
}

// Ends a fight that isn't shown, as the player has gone to another screen. He gets its winnings all the same.
void BattleProxy::finishUnseen(const BattleReport& report) {
  showWinningsAnywhere(getWinnings(report));
  MsgCenter::sendNotification(AppEvent::PROXY_BATTLE_REFUSED);
  onBattleClosed(report);
}

void BattleProxy::showOrQueue(const std::shared_ptr<const BattleReport>& report) {
  if (GameUi::current().hasPlayerChangedScreen()) return finishUnseen(*report);
  if (GameUi::current().isModuleShow(Modules::BattleModule)) return waiting_.push_back(report);

  lastShown_ = report;
  // The player waits for it, whatever he has tapped meanwhile.
  showAnyway([&] { GameUi::current().openModule(Modules::BattleModule, {report}); });
}

void BattleProxy::showNextWaiting() {
  if (waiting_.empty()) return;
  auto nextReport = waiting_.front();
  waiting_.pop_front();
  showOrQueue(nextReport);
}

void BattleProxy::getWorldBossBattle() {
  bossAttacked_ = false;
  const std::optional<BossBattle> battle = std::exchange(bossBattle_, {});
  if (!battle) return;
  ScopedCause attack(battle->cause);
  showOrQueue(battle->report);
}

void BattleProxy::onBattleClosed(const BattleReport& shown) {
  if (shown.hasResult()) send<END_FIGHT>(IdRequest{shown.battle.id});
  if (!waiting_.empty()) TimerManager::addOnce(0, handler(this, &BattleProxy::showNextWaiting));
}

void BattleProxy::replay(int64_t battleId) {
  if (!lastShown_ || lastShown_->battle.id != battleId) return;
  waiting_.push_front(lastShown_);
  GameUi::current().closeModule(Modules::BattleModule);
}

void BattleProxy::awaitStored(int battleId) { awaitedStored_.insert(battleId); }

void BattleProxy::watchStored(int battleId) {
  awaitStored(battleId);
  query<GET_STORED_FIGHT>(StoredBattle{battleId});
}

const std::array<std::string_view, 5>& BattleProxy::getFirstAtkArr() {
  static constexpr std::array<std::string_view, 5> all = {"前排先手", "后排先手", "上列先手", "中列先手", "下列先手"};
  return all;
}
