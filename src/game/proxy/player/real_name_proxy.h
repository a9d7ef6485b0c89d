// Players have to register under their real names where the server asks for it. One who has not, or who is a minor,
// earns less the longer he plays on a day.
#pragma once
#include "game/proxy/basic_proxy.h"

struct RealNameInfo {
  enum { NOT_ASKED_FOR, NOT_REGISTERED, MINOR, ADULT };
  int state = NOT_ASKED_FOR;
  int isPunish = 0;    // 1: the player earns less, and his recharges are limited
  int onlineTime = 0;  // the seconds that he has played today
  int recharge = 0;    // the yuan that he has paid today
  int debuff = 0;      // percent of income lost when the server told this
  std::string name, idNum;
  FIELDS(state, isPunish, onlineTime, recharge, debuff, name, idNum)
};

namespace AppEvent {
inline constexpr Event<> PROXY_REALNAME_UPDATE;
inline constexpr Event<> PROXY_REALNAME_REGISTERED;  // the server has accepted registerName
}  // namespace AppEvent

class RealNameProxy final : public BasicProxy {
 public:
  RealNameProxy();
  void initSyncData(const Message& snapshot) override;
  void resetAttr() override;
  void resetCountSyncData() override;

  bool registerName(const std::string& name, const std::string& idNum);
  void askForState() const;

  const std::optional<RealNameInfo>& getRealNameInfo() const { return info_; }  // none until the server has told it
  int getMaxDailyCharge() const;                                                // the yuan that a minor may pay a day
  bool getIsPunish() const { return info_ && info_->isPunish == 1; }
  bool isShowDebuff() const;
  double getDebuff() const;  // the part of his income that the player loses by now

  enum Command { REGISTER_NAME = 460000, ASK_STATE = 460001 };

 private:
  void setInfo(const RealNameInfo& info);
  std::optional<RealNameInfo> info_;
  int64_t receivedAt_ = 0;  // when `info_` came: its onlineTime has grown since then
};
