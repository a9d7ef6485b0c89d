#include "game/sdk_manager.h"

#include <fmt/format.h>

#include <algorithm>

#include "framework/value.h"
#include "game/answering.h"
#include "game/charge_goods.h"
#include "game/game_config.h"
#include "game/game_ui.h"
#include "game/proxy/player/role_proxy.h"
#include "platform/core/clock.h"
#include "platform/core/digest.h"
#include "platform/core/log.h"
#include "platform/core/phone_bridge.h"
#include "platform/core/until_restart.h"

namespace {

UntilRestart<std::optional<bool>> multipleTouch;

// A payment that the phone is asked for, with Clock::seconds() and Clock::secondsAway() at that time.
struct Payment {
  int amount = 0, chargeType = 0;
  double time = 0;
  double awaySoFar = Clock::secondsAway();
};
UntilRestart<std::optional<Payment>> lastPayment;

const RoleProxy& role() { return proxy<RoleProxy>(); }
std::string textOf(int attribute) { return std::to_string(role().getRoleAttrInt(attribute)); }

std::optional<bool> call(const char* method, const PhoneBridge::Argument& argument = {}) {
  auto answer = PhoneBridge::current().call(method, argument);
  if (!answer && runsOn(Phone::ANDROID)) logger::error("手机接口调用失败：{}", method);
  return answer;
}

std::optional<std::string> ask(const char* method, const PhoneBridge::Argument& argument = {}) {
  auto answer = PhoneBridge::current().ask(method, argument);
  if (!answer && runsOn(Phone::ANDROID)) logger::error("手机接口调用失败：{}", method);
  return answer;
}

std::optional<bool> callAndroid(const char* method, const PhoneBridge::Argument& argument = {}) {
  return runsOn(Phone::ANDROID) ? call(method, argument) : std::nullopt;
}

void callIos(const char* method, const Value::Map& record) {
  if (runsOn(Phone::IOS)) call(method, jsonEncode(record));
}

// The publisher's kit is left alone while a developer plays without it.
void callKit(const char* method, const PhoneBridge::Argument& argument = {}) {
  if (!GameConfig::run().autoLoginDebug) call(method, argument);
}

// ".", "-", letters and digits stay, a space is "+".
std::string urlEncode(std::string_view text) {
  std::string encoded;
  for (char c : text) {
    bool isPlain = (c >= '0' && c <= '9') || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '.' || c == '-';
    if (isPlain) {
      encoded += c;
    } else {
      encoded += c == ' ' ? "+" : fmt::format("%{:02X}", uint8_t(c));
    }
  }
  return encoded;
}

std::string roleData(int64_t userMoney) {
  const RunState& run = GameConfig::run();
  return jsonEncode(Value::Map{{"roleId", run.actorid.text()},
                               {"roleName", role().getRoleName()},
                               {"roleLevel", textOf(PlayerPowerDefine::POWER_level)},
                               {"serverId", run.serverId},
                               {"serverName", run.serverName},
                               {"vipLevel", textOf(PlayerPowerDefine::POWER_vipLevel)},
                               {"userMoney", std::to_string(userMoney)},
                               {"serverTime", std::ceil(run.serverTime)},
                               {"roleCreateTime", run.roleCreateTime}});
}

Value::Map iosOrder(int amount, int chargeType) {
  const RunState& run = GameConfig::run();
  Value::Map order{{"roleId", run.actorid.text()},
                   {"serverId", run.serverId},
                   {"serverName", run.serverName},
                   {"orderTitle", ChargeGoods::getChargeProductName(amount, chargeType)},
                   {"notifyURL", GameConfig::build().payCallbackURL},
                   {"userInfo", std::to_string(chargeType)},
                   {"amount", amount},
                   {"productId", ChargeGoods::getChargeProductId(amount, chargeType, ChargePlatform::IOS)}};

  if (std::string all = ChargeGoods::getChargeProductGroup(ChargePlatform::IOS); !all.empty())
    order["identifiers"] = all;
  return order;
}

Value::Map androidOrder(int amount, int chargeType) {
  constexpr int channelsWithoutProducts[] = {127, 32};
  const RunState& run = GameConfig::run();
  int channel = run.platformChanleId;

  std::string product;
  if (std::ranges::find(channelsWithoutProducts, channel) == std::end(channelsWithoutProducts))
    product = ChargeGoods::getChargeProductId(amount, chargeType, channel);

  constexpr int fenPerYuan = 100, noProduct = 1;
  return {{"amount", amount * fenPerYuan},
          {"serverId", run.serverId},
          {"roleId", run.actorid.text()},
          {"roleName", role().getRoleName()},
          {"rate", ChargeGoods::goldPerYuan},
          {"productName", ChargeGoods::getChargeProductName(amount, chargeType, channel)},
          {"serverName", run.serverName},
          {"callBackInfo", std::to_string(chargeType)},
          {"productId", product.empty() ? Value(noProduct) : Value(product)},
          {"callbackURL", GameConfig::build().payCallbackURL},
          {"lastMoney", "0"},
          {"roleLevel", textOf(PlayerPowerDefine::POWER_level)},
          {"sociaty", "null"},
          {"vipLevel", textOf(PlayerPowerDefine::POWER_vipLevel)}};
}

}  // namespace

// ---- the publisher's kit

void SDKManager::initSDKInfo() {
  const BuildSettings& build = GameConfig::build();
  if (GameConfig::run().autoLoginDebug) return;
  callIos("initSDKInfo", {{"appid", build.sdkAppId},
                          {"appKey", build.sdkAppKey.reveal()},
                          {"merchantId", build.sdkMerchantId},
                          {"md5Key", build.sdkMd5Key.reveal()},
                          {"gameIdForMi", build.sdkGameId},
                          {"gameNameForMi", build.sdkGameName}});
}

bool SDKManager::isInitSDKFinish() { return !runsOn(Phone::ANDROID) || call("isInitSDKFinish").value_or(false); }
void SDKManager::showLoginView() { callKit("showLoginView"); }
void SDKManager::showReLogionView() { callKit(runsOn(Phone::IOS) ? "showLoginView" : "showReLogionView"); }
bool SDKManager::isReLoginView() { return callAndroid("isReLoginView").value_or(false); }

void SDKManager::canShowFloatIcon(bool show) {
  callIos("canShowFloatIcon", {{"flag", show ? "true" : "false"}, {"float", "2"}});  // `float` is always 2
}

void SDKManager::sdkLogOut() { callKit("sdkLogOut"); }
void SDKManager::gameLogout() { callAndroid("gameLogout"); }

// The stand-in server takes the gift code for the payment.
static void tellGiftCode(int amount, int chargeType) {
  logger::error("充值数据：amount:{}, chargeType:{}", amount, chargeType);
  std::string code = fmt::format("pay{}", amount);
  if (chargeType != GameConfig::chargeTypeNormal) code += fmt::format(":{}", chargeType);
  GameUi::current().showSysMessage(fmt::format("电脑上不能付款，请在兑换礼包中输入 {}", code));
}

// Whether the player has tapped again while the phone's payment page came up: he mustn't pay twice. What counts is when
// he tapped, since the server may have taken its time to allow the purchase.
static bool isPaidAlready(const Payment& now) {
  constexpr double comingUp = 2, longestStall = 5;  // s
  const auto& last = *lastPayment;
  if (!last || last->amount != now.amount || last->chargeType != now.chargeType) return false;

  // The client may stall while the page comes up, and hears only then what the player has tapped meanwhile. If it was
  // away for longer, he has seen the page, and may want to pay after all.
  const double stalled = std::min(now.awaySoFar - last->awaySoFar, longestStall);
  const double tapped = Answering::lastAsked().value_or(now.time);
  return tapped < last->time + comingUp + stalled;
}

void SDKManager::charge(int amount, int chargeType) {
  RunState& run = GameConfig::run();
  if (run.autoLoginDebug) return;
  if (!run.isOpenCharge) return GameUi::current().showSysMessage("充值功能暂未开启，敬请期待!");
  if (!runsOnPhone()) return tellGiftCode(amount, chargeType);

  const Payment now{amount, chargeType, Clock::seconds()};
  if (isPaidAlready(now)) return;
  *lastPayment = now;

  bool isIphone = runsOn(Phone::IOS);
  run.chargePlatId = isIphone ? ChargePlatform::IOS : ChargePlatform::ANDROID;
  call("showChargeView", jsonEncode(isIphone ? iosOrder(amount, chargeType) : androidOrder(amount, chargeType)));
}

bool SDKManager::hasCharged() { return lastPayment->has_value(); }

void SDKManager::initSDKExtendData(int64_t userMoney) {
  const RunState& run = GameConfig::run();
  if (!role().getRoleName().empty() && run.roleCreateTime != 0) callKit("initSDKExtendData", roleData(userMoney));
}

void SDKManager::sendExtendDataRoleCreate(int64_t userMoney) {
  callKit(runsOn(Phone::IOS) ? "sendExtendDataRoleCreate" : "sendSDKExtendDataRoleCreate", roleData(userMoney));
}

void SDKManager::sendExtendDataRoleLevelUp(int64_t userMoney) {
  callKit(runsOn(Phone::IOS) ? "sendExtendDataRoleLevelUp" : "sendSDKExtendDataRoleLevelUp", roleData(userMoney));
}

// ---- web pages

bool SDKManager::hasWebPages() { return runsOnPhone(); }

void SDKManager::showWebHtmlView(const std::string& url) {
  bool hasHost = url.find("://") != url.npos;
  std::string whole = hasHost ? url : GameConfig::build().web_help_url + url;
  callAndroid("showWebHtmlView", whole);
  callIos("showWebHtmlView", {{"url", whole}, {"isLocal", whole.find("://") == whole.npos ? "true" : "false"}});
}

void SDKManager::openURL(const std::string& url) { callAndroid("openURL", url); }
void SDKManager::openAppStore(const std::string& url) { callIos("openAppStore", {{"url", url}}); }

void SDKManager::openGMCenter() {
  const RunState& run = GameConfig::run();
  const BuildSettings& build = GameConfig::build();
  std::string channel = runsOn(Phone::IOS) ? "0" : std::to_string(run.platformChanleId);

  constexpr auto query =
      "?source=1&role_name={}&server_name={}&level={}&vip_lv={}&server_id={}&role_id={}&from_id={}"
      "&service=Contact.GetContact";
  std::string url = build.admincenter_api_url +
                    fmt::format(query, urlEncode(role().getRoleName()), urlEncode(run.serverName),
                                textOf(PlayerPowerDefine::POWER_level), textOf(PlayerPowerDefine::POWER_vipLevel),
                                run.serverId, urlEncode(run.actorid.text()), urlEncode(channel));

  // The first packages for Android can't show a page themselves.
  bool hasWebView = !runsOn(Phone::ANDROID) || build.mainVersion >= 11 || run.localVersion >= 20;
  if (hasWebView) {
    showWebHtmlView(url);
  } else {
    openURL(url);
  }
}

// ---- speech, pictures, the phone

bool SDKManager::canRecord() { return runsOn(Phone::ANDROID); }
void SDKManager::setMaxRecorderTime(int seconds) { callAndroid("setMaxRecorderTime", seconds); }
void SDKManager::showASRDigitalDialog() { callAndroid("showBaiduASRDigitalDialog"); }
void SDKManager::hideASRDigitalDialog() { callAndroid("hideBaiduASRDigitalDialog"); }
void SDKManager::cancelASRDigitalDialog() { callAndroid("cancelBaiduASRDigitalDialog"); }

bool SDKManager::hasPictures() { return runsOn(Phone::ANDROID); }
void SDKManager::showSelectPicUpload(const std::string& json) { callAndroid("showSelectPicUpload", json); }
void SDKManager::downloadHeadPic(const std::string& fileName) { callAndroid("downloadHeadPic", fileName); }

std::string SDKManager::getPhoneInfo() { return ask("getPhoneInfo").value_or(""); }

std::string SDKManager::getSDPath() {
  if (!runsOn(Phone::ANDROID)) return {};
  auto storage = ask("getSDPath");
  std::string folder = storage.value_or("") + "/bwqGame/";
  return storage && call("isFolderExists", folder).value_or(false) ? folder : "";
}

std::string SDKManager::filterEmoji(const std::string& text) {
  return runsOn(Phone::ANDROID) ? ask("filterEmoji", text).value_or(text) : text;
}

void SDKManager::setPushTags(const std::vector<std::string>& tags) {
  std::string json = jsonEncode(Value::List(tags.begin(), tags.end()));
  callAndroid("setPushTags", json);
  callIos("setPushTags", {{"tagsJson", json}});
}

void SDKManager::setAnimationInterval(int fps) { callAndroid("setAnimationInterval", fps); }

void SDKManager::setMultipleTouchEnabled(bool on) {
  if (on == *multipleTouch) return;
  *multipleTouch = on;
  callAndroid("setMultipleTouchEnabled", on);
}

void SDKManager::loadGameComplete() { callAndroid("loadGameComplete"); }
void SDKManager::exitApp() { call("exitApp"); }

void SDKManager::reportException(const std::string& what) {
  const std::string& account = GameConfig::run().accountName;
  callAndroid("setUserInfo", account);
  callAndroid("reportException", what);
  callIos("reportException", {{"userInfo", account}, {"message", what}});
}

uint32_t SDKManager::getAccountSign(const std::string& account, int serverId) {
  const BuildSettings& build = GameConfig::build();
  return calcXXHash(fmt::format("{}_{}_{}", account, serverId, build.accountSalt.reveal()), build.accountSeed);
}
