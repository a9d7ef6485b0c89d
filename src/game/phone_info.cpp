#include "game/phone_info.h"

#include "game/game_config.h"
#include "game/sdk_manager.h"
#include "platform/core/digest.h"
#include "platform/core/log.h"
#include "platform/core/phone_bridge.h"
#include "platform/core/until_restart.h"

namespace {

constexpr int kDebugChannel = 9988;
constexpr const char* kNoImei = "null";  // stands for a missing one in the login and the device's hash

UntilRestart<Value::Map> info;

Value askPhone() {
  std::string text = SDKManager::getPhoneInfo();
  Value record = text.empty() ? Value() : jsonDecode(text);
  if (!text.empty() && !record.is<Value::Map>()) logger::error("~~~~~~~PhoneInfo解析失败~~~~~~~~~~~~~~~");
  return record;
}

// The phone tells flags as true and false or as texts.
void switchOffIfFalse(bool& flag, const Value& value) {
  if (value.text() == "false") flag = false;
}

// Two kinds of released packages write no log, unless they look for their version at an address of their own.
bool isLogMuted() {
  const RunState& run = GameConfig::run();
  const bool isMuteKind = run.packageInfo == 2 || run.packageInfo == 5;
  return isMuteKind && run.phoneVersionUrl.empty();
}

void readSwitches(const Value& record) {
  RunState& run = GameConfig::run();
  auto number = [&](const char* name, int otherwise) { return record[name] ? record[name].as<int>() : otherwise; };
  run.platformChanleId = number("plat_id", -1);
  run.packageInfo = number("packageInfo", -1);
  run.localVersion = number("localVersion", 0);
  run.channelId = number("channelId", run.channelId);
  run.phoneVersionUrl = record["versionUrl"].text();

  switchOffIfFalse(run.isOpenCharge, record["isOpenCharge"]);
  switchOffIfFalse(run.isTriggerGuide, record["isTriggerGuide"]);
  switchOffIfFalse(run.isFullPackage, record["isFullPackage"]);

  if (record["autoLoginDebug"].text() != "true") return;
  run.autoLoginDebug = true;
  run.platformChanleId = kDebugChannel;
}

// The phone numbers these from 1.
std::string nameAt(int number, std::initializer_list<const char*> names, const char* otherwise) {
  return number >= 1 && number <= int(names.size()) ? names.begin()[number - 1] : otherwise;
}
std::string getNetName(int net) { return nameAt(net, {"2G", "3G", "wifi"}, "other"); }
std::string getOperators(int operators) { return nameAt(operators, {"中国移动", "中国联通", "中国电信"}, "其他"); }

// Tells devices apart in the statistics.
std::string deviceHash(const Value& record) {
  const std::string imei = record["imei"] ? record["imei"].text() : kNoImei;
  if (runsOn(Phone::IOS)) return calcMD5(imei);
  return record["mac"] ? calcMD5(record["model"].text() + record["mac"].text() + imei) : "";
}

}  // namespace

void PhoneInfo::init(int screenWidth, int screenHeight) {
  Value record = askPhone();
  readSwitches(record);
  logger::muteWhen(isLogMuted);

  *info = record.map();
  Value::Map& fields = *info;
  // `os` has the numbers that the game server and the statistics know.
  switch (PhoneBridge::current().phone()) {
    case Phone::ANDROID:
      GameConfig::run().osName = "android";
      fields["os"] = 1;
      break;
    case Phone::IOS:
      GameConfig::run().osName = "ios";
      fields["os"] = 2;
      break;
    case Phone::NONE:
      GameConfig::run().osName = "other";
      fields["os"] = 4;
  }

  fields["screen"] = fmt::format("{}x{}", screenWidth, screenHeight);
  if (record["mac"] && !record["imei"]) fields["imei"] = kNoImei;
  fields["utma"] = deviceHash(record);
}

const Value::Map& PhoneInfo::getPhoneInfo() { return *info; }

LoginDeviceData PhoneInfo::getLoginData(const std::string& account, int areId) {
  const Value record = *info;
  const Value now = askPhone();  // the push service may have come up since the start
  const RunState& run = GameConfig::run();

  auto data = record.as<LoginDeviceData>();
  data.imei = record["mac"].text() + "_" + record["imei"].text();
  data.net = getNetName(record["net"].as<int>());
  data.operators = getOperators(record["operators"].as<int>());
  if (!record["plat_id"]) data.plat_id = run.platformChanleId;

  data.game_version = run.version;
  data.pushChannelId = now["pushChannelId"].text();
  data.channal_id = now["channelId"].as<int>();
  if (std::string version = record["phoneVersion"].text(); !version.empty()) data.os_version = version;
  data.account = account;
  data.areId = areId;
  return data;
}
