// What works for the player for a time: boosts of items and honours, the city's protection and its looks.
#pragma once
#include "framework/table.h"
#include "game/player_power_define.h"
#include "game/proxy/basic_proxy.h"

// There is one buff for each kind and attribute: a new one replaces the old one, wherever they come from.
struct BuffSlot {
  int type = 0, powerId = 0;
  auto operator<=>(const BuffSlot&) const = default;
};

struct ItemBuffInfo {
  static constexpr int YIELD = 3, ITEM = 4, APPEARANCE = 18;  // type; ITEM: protection
  static constexpr int HONOUR = 1;  // buffType: comes from no item, but from held cities, the court, or lords' skills

  int itemId = 0;  // of an honour: its row in BuffShowConfig
  int type = 0;
  int powerId = 0;     // the attribute that it changes
  int remainTime = 0;  // seconds, when the server told it
  int buffType = 0;
  int time = 0;  // seconds of the whole
  int layer = 0;
  int value = 0;
  FIELDS(itemId, type, powerId, remainTime, buffType, time, layer, value)

  BuffSlot slot() const { return {type, powerId}; }
  Row honour() const;  // of BuffShowConfig; none for what items do
};

namespace AppEvent {
inline constexpr Event<> ITEM_BUFF_UPDATE;
inline constexpr Event<> BUFF_SHOW_UPDATE;  // the buffs are to be drawn anew
}  // namespace AppEvent

class ItemBuffProxy final : public BasicProxy {
 public:
  static constexpr BuffSlot protection{ItemBuffInfo::ITEM, PlayerPowerDefine::POWER_notFightState};

  ItemBuffProxy();
  void initSyncData(const Message& snapshot) override;
  void resetAttr() override;

  const std::map<BuffSlot, ItemBuffInfo>& getItemBuffInfos() const { return buffs_; }
  int getBuffRemainTime(BuffSlot slot) const;  // seconds; 0 when there is none

  // Nobody may attack the city: for an item's time, or as long as the player is new and has attacked nobody himself.
  bool isProtected() const { return isHaveProtectBuff() || isHaveNewRoleBuff(); }
  bool isHaveProtectBuff() const { return getBuffRemainTime(protection) > 0; }
  bool isHaveNewRoleBuff() const;
  int getNewRoleRemainTime() const;  // seconds
  static int getNewRoleTime();       // of the whole

  bool isHaveCitySkillBuff() const;  // a lord's skill holds the player: he can't attack

  void removeAllCityBuff();  // those of lords' skills, which may end before their time

 private:
  struct Push;
  struct End;
  struct Ended;
  int64_t newRoleTimeLeft() const;
  void set(const ItemBuffInfo& info);
  void remove(BuffSlot slot);
  template <class F>
  void removeIf(F&& isGone);
  void onPush(const Push& push);
  void confirmEnds(const std::vector<End>& ended);
  void onEnded(const Ended& answer, const End& asked);

  std::map<BuffSlot, ItemBuffInfo> buffs_;
};
