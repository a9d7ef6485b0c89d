// Events for the statistics services: MRTLog for the publisher's, signed, GuideLog for the game's own.
#pragma once
#include <string>

#include "framework/id.h"
#include "framework/value.h"

class LogUtils {
 public:
  // Reports are switched off: the records are made, but none leaves the client.
  static void send(const std::string& /*category*/, const std::string& /*action*/, const Value::Map& /*record*/) {}
};

struct LoggedRole {
  Id actorid;
  std::string name;
  int stars = 0;  // the role's level
  int viplevel = 0, summonLevel = 0;
  int64_t diamond = 0, money = 0;  // gold and coins
};

class MRTLog {
 public:
  static void logActiveLog();  // the client starts for the first time
  static void accountLoginLog();

  // The way of a new player into the game; silent for an account that has been reported.
  static void selectServerLog() { registerLog("select_server"); }
  static void enterUserInterfaceLogingLog() { registerLog("enter_user_interface_loading"); }
  static void enterUserInterface() { registerLog("enter_user_interface"); }
  static void finishCreate() { registerLog("finish_create"); }
  static void intoGameLoading() { registerLog("into_game_loading"); }
  static void intoGame() { registerLog("into_game"); }

  static void addRoleLog(const LoggedRole& role);  // also makes the new role that of this run
  static void roleLoginLog(const LoggedRole& role) { roleLog("login", role); }
  static void roleUpdateLog(const LoggedRole& role) { roleLog("update", role); }
  static void roleLevelUpdateLog(const LoggedRole& role);
  // Nothing reports these yet; getOrLose and optType are the service's own numbers.
  static void logUserCoinLog(int getOrLose, int optType, int64_t value, int64_t remain, const LoggedRole& role);
  static void logUserGoldLog(int getOrLose, int optType, int64_t value, int64_t remain, const LoggedRole& role);

  // Completes a record and signs it. The service's signature covers the fields that the first record of a kind had, in
  // the order of their names; those that only later records have are left out.
  static Value::Map packLogData(const std::string& category, const std::string& action, Value::Map record);

 private:
  static void registerLog(const char* action);
  static void roleLog(const char* action, const LoggedRole& role);
};

// Nothing reports the guide yet. The first two tell of a step alone, the others also of its guide.
class GuideLog {
 public:
  static void onBegin(int step) { log("statis_guide", {{"step", step}}); }
  static void onSkip(int step) { log("statis_guide_skip", {{"step", step}}); }
  static void onBeginGuide(int guideId) { logGuide(guideId, 0, BEGUN); }
  static void onGuideing(int guideId, int step = 0) { logGuide(guideId, step, UNDER_WAY); }
  static void onCompleteGuide(int guideId, int step = 0) { logGuide(guideId, step, step == 0 ? DONE : STEP_DONE); }

 private:
  enum State { BEGUN = 1, DONE, STEP_DONE, UNDER_WAY };
  static void logGuide(int guideId, int step, State state) {
    log("statis_guide_log", {{"guideId", guideId}, {"step", step}, {"state", int(state)}});
  }
  static void log(const char* action, Value::Map record);
};
