// The client's configuration.
//
//   GameConfig::build()   what a deployment sets: addresses, ids, keys. Read once from settings.txt
//   GameConfig::run()     the state of this run: the server's clock, the link, the account, the role
//   GameConfig::...       constants of the game
#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "framework/id.h"
#include "platform/core/fields.h"

// A text that must not be shown or logged; the log can't format it.
class Secret {
 public:
  Secret() = default;
  explicit Secret(std::string text) : text_(std::move(text)) {}
  const std::string& reveal() const { return text_; }

 private:
  std::string text_;
};

struct BuildSettings {
  // Services.
  std::string server_list_url, version_url, pre_version_url, admincenter_api_url;
  std::string cdn_host;        // has the patch packages
  std::string web_help_url;    // has the help pages
  std::string payCallbackURL;  // is told of payments
  std::string statistics_url;
  std::string myAppId;  // names the app's page in the store

  int gameId = 0;
  int mainVersion = 0;
  int maxRecorderTime = 0;  // seconds of speech

  // For the signature of a gate login; the server must use the same salt and seed.
  Secret accountSalt;
  uint32_t accountSeed = 0;
  Secret statisticsKey;

  // The app at its publisher.
  std::string sdkAppId, sdkMerchantId, sdkGameId, sdkGameName;
  Secret sdkAppKey, sdkMd5Key;

  // The swipes on the login screen that turn the test switch.
  std::string switchSequence;

  FIELDS(server_list_url, version_url, pre_version_url, admincenter_api_url, cdn_host, web_help_url, payCallbackURL,
         statistics_url, myAppId, gameId, mainVersion, maxRecorderTime, accountSalt, accountSeed, statisticsKey,
         sdkAppId, sdkMerchantId, sdkGameId, sdkGameName, sdkAppKey, sdkMd5Key, switchSequence)
};

// Times are Unix seconds.
struct RunState {
  double serverTime = 0;  // the client's copy of the server's clock
  int64_t startGameTime = 0, showLoginViewTime = 0, registerOverTime = 0;
  std::optional<int64_t> enterBackgroundTime;  // none while the client is in the foreground

  // The link.
  int64_t lastHeartbeatTime = 0;
  int curSendNetNum = 0;  // messages that were sent in this run
  // Requests of this run that weren't sent because an earlier one had no answer yet.
  int requestsHeldBack = 0;
  bool isConnected = false;
  bool isInGateQueue = false, isServerFull = false;

  // The login.
  bool isInitRoleInfo = false;  // the login snapshot has come
  bool isNewPlayer = false, isRelogin = false;
  bool isOtherLogin = false;                 // the account was logged in elsewhere
  std::optional<bool> isOpenRealNameVerify;  // none until the server has told
  std::string userId, accountName;           // accountName: userId_platformChanleId
  // The account with which the player has logged in at the publisher during play. The next login takes it.
  std::string sceneAccountName;

  // The chosen server.
  int serverId = 0;
  std::string serverName, server, port;
  bool isPre = false;  // it is a preview server
  // 1 or 3: the server list shows test servers of this kind, too. The login screen's test switch sets it.
  int isTest = 0;

  // The role. RoleProxy has the rest.
  Id actorid;
  int64_t roleCreateTime = 0;

  // Versions. "3.15" is main version 3 with sub-version 15.
  std::string version;        // the one that the server wants
  std::string clientVersion;  // the installed one, patches included
  int localVersion = 0;       // the installed package's sub-version without patches

  // What the phone reports of itself and of the installed package.
  // The kind of package. 2, 4 and 5 are released ones: they show no frame rate, and 2 and 5 write no log either.
  int packageInfo = -1;
  int platformChanleId = -1, channelId = 0;
  int chargePlatId = 87;  // one of ChargePlatform
  std::string osName, phoneVersionUrl;
  bool isOpenCharge = true;
  bool isTriggerGuide = true;   // if not, only guides up to 101 run, and so none of today's
  bool isFullPackage = true;    // no module has to be downloaded first
  bool autoLoginDebug = false;  // the player logs in without the publisher's kit
  bool is_request = true;       // the client reports how a new player registers
};

class GameConfig {
 public:
  static const BuildSettings& build();
  static RunState& run();

  // Lines of `name = value`; # begins a comment. A fault names the line, never the value.
  static BuildSettings parse(std::string_view text, std::string_view fileName);

  static constexpr int frameRate = 40;
  // Battle effects count their time in frames of this length, in seconds.
  static constexpr double frequency = 1.0 / 30;
  static constexpr int chargeTypeNormal = 0;  // the player pays for gold, not for a card or gift pack
  static constexpr int heroMaxNum = 100;      // heroes that the hall holds, beside those in the lineup

  // Keys of stored settings.
  static constexpr std::string_view PAYTWOCONFIRM = "PayTwoConfirm", RESOURCELOSTCONFIRM = "ResourceLostConfirm",
                                    LORDCITYSPEND = "LordCitySpend", FIGHTRESTILE = "FightResTile",
                                    isAutoBattle = "isAutoBattle";
};
