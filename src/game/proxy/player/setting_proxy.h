// The player's settings, which stay on the device for all his roles, and the faces and pendants that he may choose from.
//
//   if (SettingProxy::getLocalStatusByKey(GameConfig::PAYTWOCONFIRM)) ...
#pragma once
#include <span>

#include "game/proxy/basic_proxy.h"

// A switch. Its key is the one of the stored value: "0" is off.
struct SettingConf {
  std::string_view key;
  int name;  // the number of its text
  void (*apply)(bool isOn);
  bool operator==(const SettingConf&) const = default;
};

class SettingProxy final : public BasicProxy {
 public:
  SettingProxy();
  void initSyncData(const Message& snapshot) override;

  static std::span<const SettingConf> getSettingData();  // in the order of the screen
  static bool getLocalStatusByKey(std::string_view key);
  static void setLocalStatus(std::string_view key, bool isOn);
  static void onSwitchSetting(const SettingConf& setting);  // turns it on or off, and calls its `apply`

  bool isHasHead(int id) const { return std::ranges::find(heads_, id) != heads_.end(); }
  bool isHasPendant(int id) const { return std::ranges::find(pendants_, id) != pendants_.end(); }

  // What the server is asked, and what it tells by itself.
  enum Command { TURN_REMINDERS = 20300, HEADS_CHANGED = 20803, PENDANTS_CHANGED = 20804 };

 private:
  std::vector<int> heads_, pendants_;
};
