// What the phone tells of itself and of the installed package.
#pragma once
#include <optional>
#include <string>

#include "framework/value.h"

// What a login tells the server of the device.
struct LoginDeviceData {
  std::string utma;  // the device's hash
  std::string imei, screen, model, net, operators, location, package_name, package_size;
  int os = 0, plat_id = 0;
  std::string game_version, pushChannelId;
  int channal_id = 0;
  std::optional<std::string> os_version;
  std::string account;
  int areId = 0;
  FIELDS(utma, imei, screen, model, net, operators, location, package_name, package_size, os, plat_id, game_version,
         pushChannelId, channal_id, os_version, account, areId)
};

class PhoneInfo {
 public:
  // Once at the start: asks the phone, and sets what the package switches on and off in GameConfig::run(). The screen's
  // size is in pixels.
  static void init(int screenWidth, int screenHeight);
  static const Value::Map& getPhoneInfo();  // the phone's own record, with os, screen and utma added
  static LoginDeviceData getLoginData(const std::string& account, int areId);
};
