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
  // Kinds, for `type`. APPEARANCE gives the city another look.
  static constexpr int YIELD = 3, PROTECTION = 4, APPEARANCE = 18;
  // For `buffType`: the buff comes from held cities, the court or lords' skills. All others come from items.
  static constexpr int HONOUR = 1;

  int itemId = 0;  // the item, or the row in BuffShowConfig if it is an honour
  int type = 0;
  int powerId = 0;     // the attribute that the buff changes
  int remainTime = 0;  // the seconds that were left when the server told it
  int buffType = 0;
  int time = 0;  // the seconds that it lasts in all
  int layer = 0;
  int value = 0;
  FIELDS(itemId, type, powerId, remainTime, buffType, time, layer, value)

  BuffSlot slot() const { return {type, powerId}; }
  Row honour() const;  // its row in BuffShowConfig; none if it comes from an item
};

namespace AppEvent {
inline constexpr Event<> ITEM_BUFF_UPDATE;
inline constexpr Event<> BUFF_SHOW_UPDATE;  // the honours have changed: screens draw the buffs anew
}  // namespace AppEvent

class ItemBuffProxy final : public BasicProxy {
 public:
  static constexpr BuffSlot protection{ItemBuffInfo::PROTECTION, PlayerPowerDefine::POWER_notFightState};

  ItemBuffProxy();
  void initSyncData(const Message& snapshot) override;
  void resetAttr() override;

  const std::map<BuffSlot, ItemBuffInfo>& getItemBuffInfos() const { return buffs_; }
  int getBuffRemainTime(BuffSlot slot) const;  // seconds; 0 when there is none

  // Nobody may attack the city: for an item's time, or as long as the player is new and has attacked nobody himself.
  bool isProtected() const { return isHaveProtectBuff() || isHaveNewRoleBuff(); }
  bool isHaveProtectBuff() const { return getBuffRemainTime(protection) > 0; }
  bool isHaveNewRoleBuff() const;
  int getNewRoleRemainTime() const;  // seconds; 0 if the player isn't protected as a new one
  static int getNewRoleTime();       // the seconds for which a new player is protected at most

  // Whether a lord has used a skill on the player, who can't attack then.
  bool isHaveCitySkillBuff() const;
  void removeAllCityBuff();  // ends the effects of such skills at once

  // What the server is asked, and what it tells by itself.
  enum Command { HONOUR_BUFFS_CHANGED = 20801, ASK_WHETHER_ENDED = 90002, BUFFS_CHANGED = 90003 };

 private:
  struct Push;
  struct EndCheck;
  struct EndAnswer;
  int64_t newRoleTimeLeft() const;
  void set(const ItemBuffInfo& info);
  void remove(BuffSlot slot);
  template <class F>
  void removeIf(F&& isGone);
  void onPush(const Push& push);
  void confirmEnds(const std::vector<EndCheck>& ended);
  void onEndAnswer(const EndAnswer& answer, const EndCheck& asked);

  std::map<BuffSlot, ItemBuffInfo> buffs_;
};
