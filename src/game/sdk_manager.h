// What the client asks of the publisher's account and payment kit and of the phone. A desktop has neither: there a
// payment only shows the gift code that stands for it, and all other requests do nothing. While
// GameConfig::run().autoLoginDebug is set, the kit is left alone.
#pragma once
#include <cstdint>
#include <string>
#include <vector>

class SDKManager {
 public:
  // The publisher's kit.
  static void initSDKInfo();  // tells it who the app is, once at the start
  static bool isInitSDKFinish();
  static void showLoginView();
  static void showReLogionView();           // lets the player change the account
  static bool isReLoginView();              // the kit wants a new login
  static void canShowFloatIcon(bool show);  // shows or hides the kit's floating button
  static void sdkLogOut();                  // iPhone: the kit logs out, then tells the client
  static void gameLogout();                 // Android: the app logs out and starts the client again

  // Opens the phone's payment page. `amount` is in yuan, `chargeType` as in ChargeGoods.
  static void charge(int amount, int chargeType = 0);
  // Whether that page was opened in this run. The player may have cancelled the payment.
  static bool hasCharged();

  // Tells the kit what it wants to know of the role. `userMoney` is its gold.
  static void initSDKExtendData(int64_t userMoney);  // when the role enters the game
  static void sendExtendDataRoleCreate(int64_t userMoney);
  static void sendExtendDataRoleLevelUp(int64_t userMoney);

  // Web pages. An address without a host is a help page. Buttons that only lead to a page are hidden where none can be
  // shown.
  static bool hasWebPages();
  static void showWebHtmlView(const std::string& url);
  static void openURL(const std::string& url);  // in the phone's browser
  static void openGMCenter();                   // customer service
  static void openAppStore(const std::string& url);

  // Speech: the recorded text or sound comes as a phone event.
  static bool canRecord();
  static void setMaxRecorderTime(int seconds);
  static void showASRDigitalDialog();    // begins a recording
  static void hideASRDigitalDialog();    // ends the recording
  static void cancelASRDigitalDialog();  // drops the recording

  // Pictures of players; see CustomHeadManager.
  static bool hasPictures();
  static void showSelectPicUpload(const std::string& json);
  static void downloadHeadPic(const std::string& fileName);

  // The phone.
  static std::string getPhoneInfo();  // JSON; empty without a phone
  // The folder that an Android's owner has made for the client's files. Empty if there is none.
  static std::string getSDPath();
  static std::string filterEmoji(const std::string& text);
  static void setPushTags(const std::vector<std::string>& tags);
  static void setAnimationInterval(int fps);
  static void setMultipleTouchEnabled(bool on);
  static void loadGameComplete();  // the client shows a screen, so the phone's start picture can go
  static void exitApp();
  static void reportException(const std::string& what);  // to its crash reporter, with the player's account

  // Proves to the gate that the login comes from this client.
  static uint32_t getAccountSign(const std::string& account, int serverId);
};
