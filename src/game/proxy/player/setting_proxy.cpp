#include "game/proxy/player/setting_proxy.h"

#include "game/audio_manager.h"
#include "game/game_config.h"
#include "game/local_db_manager.h"
#include "game/say.h"

namespace {

struct Reminders {
  std::vector<int> remainlist;
  FIELDS(remainlist)
};
struct Owned {
  std::vector<int> headHas, pendantHas;
  FIELDS(headHas, pendantHas)
};
struct Heads {
  int rs = 0;
  std::vector<int> headHas;
  FIELDS(rs, headHas)
};
struct Pendants {
  int rs = 0;
  std::vector<int> pendantHas;
  FIELDS(rs, pendantHas)
};

// The server only hears that this switch was turned, not whether it is on.
void tellServerOfSwitch(bool) {
  constexpr int attackWhileProtected = 1;
  NetChannel::send<SettingProxy::TURN_REMINDERS>(Reminders{{attackWhileProtected}});
}

void applyNothing(bool) {}  // for settings that are read where they matter

constexpr SettingConf kSettings[] = {{"BackGroundMusic", 1412, &AudioManager::musicEnable},   // 背景音乐
                                     {"keySoundEffect", 1413, &AudioManager::effectEnable},   // 音效
                                     {GameConfig::PAYTWOCONFIRM, 1415, &applyNothing},        // 花费元宝前确认
                                     {GameConfig::RESOURCELOSTCONFIRM, 1437, &applyNothing},  // 攻打资源点守军前确认
                                     {GameConfig::LORDCITYSPEND, 1438, &applyNothing},        // 结束郡城休整前确认
                                     {GameConfig::FIGHTRESTILE, 1442, &tellServerOfSwitch}};  // 受保护时攻打提示

}  // namespace

SettingProxy::SettingProxy() {
  onGranted<HEADS_CHANGED>([this](const Heads& push) {
    heads_ = push.headHas;
    say(1435);  // 您获得了新的头像
  });
  onGranted<PENDANTS_CHANGED>([this](const Pendants& push) {
    pendants_ = push.pendantHas;
    say(1436);  // 您获得了新的挂饰
  });
}

void SettingProxy::initSyncData(const Message& snapshot) {
  Owned owned = fromSnapshot<Owned>(snapshot);
  heads_ = std::move(owned.headHas);
  pendants_ = std::move(owned.pendantHas);
}

std::span<const SettingConf> SettingProxy::getSettingData() { return kSettings; }

bool SettingProxy::getLocalStatusByKey(std::string_view key) {
  return LocalDBManager::getValueForKey(key, LocalDBManager::GLOBAL) != "0";
}

void SettingProxy::setLocalStatus(std::string_view key, bool isOn) {
  LocalDBManager::setValueForKey(key, int(isOn), LocalDBManager::GLOBAL);
}

void SettingProxy::onSwitchSetting(const SettingConf& setting) {
  bool isOn = !getLocalStatusByKey(setting.key);
  setLocalStatus(setting.key, isOn);
  setting.apply(isOn);
}
