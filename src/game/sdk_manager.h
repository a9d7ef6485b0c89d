// The publisher's account and payment kit, and the rest of the phone's own side. Without a phone each request does
// nothing.
#pragma once
#include <cstdint>
#include <string>

class SDKManager {
 public:
  // Proves to the gate that the login comes from this client.
  static uint32_t getAccountSign(const std::string& account, int serverId);
  static void sendExtendDataRoleLevelUp(int64_t userMoney);
  static void gameLogout();
  static void exitApp();
  static void showWebHtmlView(const std::string& page);  // within the client
};
