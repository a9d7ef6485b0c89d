// The ordnance forging, a limited activity: free forgings, those for gold, and the points that they bring.
#pragma once
#include "game/proxy/events/activity_proxy.h"

struct ForgedItem {
  int power = 0, typeId = 0, num = 0;
  int integral = 0;  // points that it brought
  FIELDS(power, typeId, num, integral)
};
struct Forged {
  int rs = 0, type = 0;
  std::vector<ForgedItem> ordnanceInfo;
  int jifen = 0;  // all points of the player
  FIELDS(rs, type, ordnanceInfo, jifen)
};

namespace AppEvent {
inline constexpr ProxyEvent<Forged> PROXY_ACTIVITY_PARTSGOD_GETREWARD{"proxy_activity_partsgod_getreward"};
inline constexpr ProxyEvent<> PROXY_ACTIVITY_PARTSGOD_SETFREE{"proxy_activity_partsgod_setfree"};  // new day or link
}  // namespace AppEvent

class ForgingProxy final : public BasicProxy {
 public:
  enum Type { FREE = 0, ONE = 1, TEN = 10 };

  ForgingProxy();
  void afterInitSyncData(const Message&) override;
  void resetCountSyncData() override;
  void resetAttr() override;

  int getPartsGodFreeTime(int activityId) const;          // free forgings left
  std::optional<int64_t> getScore(int activityId) const;  // none before the first forging
  bool forge(int activityId, Type type);                  // false while another one has no answer

 private:
  void showFree();

  std::map<int, int> used_;  // free forgings today, by activity
  std::map<int, int64_t> scores_;
};
