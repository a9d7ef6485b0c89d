#include "game/statistics_log.h"

#include "game/game_config.h"
#include "game/local_db_manager.h"
#include "game/phone_info.h"
#include "game/sdk_manager.h"
#include "platform/core/chance.h"
#include "platform/core/clock.h"
#include "platform/core/digest.h"
#include "platform/core/until_restart.h"

namespace {

UntilRestart<std::map<std::string, std::vector<std::string>>> signedFields;  // by kind of record

void send(const std::string& category, const std::string& action, const Value::Map& fields) {
  Value::Map record = PhoneInfo::getPhoneInfo();
  record.try_emplace("plat_id", -1);
  for (auto& [name, value] : fields) record[name] = value;
  LogUtils::send(category, action, MRTLog::packLogData(category, action, std::move(record)));
}

int64_t startupTimes() { return GameConfig::run().showLoginViewTime - GameConfig::run().startGameTime; }

void logUse(const char* action, const std::string& currency, int getOrLose, int optType, int64_t value, int64_t remain,
            const LoggedRole& role) {
  send("make_log", action,
       {{"role_id", role.actorid.text()},
        {"role_name", role.name},
        {"op_type", getOrLose},
        {"type", optType},
        {currency, value},
        {"remain_" + currency, remain}});
}

}  // namespace

Value::Map MRTLog::packLogData(const std::string& category, const std::string& action, Value::Map record) {
  const RunState& run = GameConfig::run();
  int number = Chance::pick(100'000, 999'999);
  record["server_id"] = run.serverId;
  record["user_name"] = record["plat_id"].text() + "_" + run.userId;
  record["token_time"] = calcMD5(fmt::format("{}{}{}", record["utma"].text(), Clock::now(), number));

  std::vector<std::string>& fields = (*signedFields)[category + "-" + action];
  if (fields.empty())
    for (auto& [name, value] : record) fields.push_back(name);
  std::string text;
  for (const std::string& name : fields)
    if (auto field = record.find(name); field != record.end()) text += field->second.text();
  record["sign"] = calcMD5(text + GameConfig::build().statisticsKey.reveal());
  return record;
}

void MRTLog::logActiveLog() { send("make_log", "log_active", {}); }

void MRTLog::accountLoginLog() {
  RunState& run = GameConfig::run();
  // An account that was reported before doesn't register again.
  if (LocalDBManager::getValueForKey(run.accountName + "is_request", LocalDBManager::GLOBAL)) run.is_request = false;
  send("user", "login", {{"startup_times", startupTimes()}});
}

void MRTLog::registerLog(const char* action) {
  const RunState& run = GameConfig::run();
  if (!run.is_request) return;
  send("register_statis", action,
       {{"startup_times", startupTimes()}, {"fill_register_msg_times", run.registerOverTime - run.showLoginViewTime}});
}

void MRTLog::addRoleLog(const LoggedRole& role) {
  GameConfig::run().actorid = role.actorid;
  SDKManager::sendExtendDataRoleCreate(role.diamond);
  send("role", "add", {{"role_id", role.actorid.text()}, {"role_name", role.name}});
}

void MRTLog::roleLog(const char* action, const LoggedRole& role) {
  send("role", action,
       {{"role_id", role.actorid.text()},
        {"role_name", role.name},
        {"role_level", role.stars},
        {"vip_level", role.viplevel},
        {"gold", role.diamond},
        {"coin", role.money}});
}

void MRTLog::roleLevelUpdateLog(const LoggedRole& role) {
  send("role", "level", {{"role_id", role.actorid.text()}, {"role_level", role.stars}});
}

void MRTLog::logUserCoinLog(int getOrLose, int optType, int64_t value, int64_t remain, const LoggedRole& role) {
  logUse("log_user_coin", "coin", getOrLose, optType, value, remain, role);
}

void MRTLog::logUserGoldLog(int getOrLose, int optType, int64_t value, int64_t remain, const LoggedRole& role) {
  logUse("log_user_gold", "gold", getOrLose, optType, value, remain, role);
}

void GuideLog::log(const char* action, Value::Map record) {
  record["serId"] = GameConfig::run().serverId;
  record["roleId"] = GameConfig::run().actorid.text();
  LogUtils::send("", action, record);
}
