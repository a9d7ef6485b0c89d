#include "game/proxy/events/red_packet_proxy.h"

#include <climits>

#include "game/proxy/events/red_bag_proxy.h"

namespace {

struct Lists {
  std::vector<RedPacketCoins> redBagInfo;
  FIELDS(redBagInfo)
};
struct Coins {
  int rs = 0;
  RedPacketCoins redBagInfo;
  FIELDS(rs, redBagInfo)
};
struct Grabbed {
  int rs = 0;
  int64_t bagid = 0;  // the activity's id
  int64_t getMoney = 0;
  FIELDS(rs, bagid, getMoney)
};

}  // namespace

RedPacketProxy::RedPacketProxy() : ActivityRecords(ActivityDefine::LIMIT_ACTION_GIFTGOLD_ID, &Lists::redBagInfo) {
  onGranted<COINS_CHANGED>([this](const Coins& push) { updateRecord(push.redBagInfo); });
  onGranted<BUY>([this](const ResultAnswer&, int activityId) {
    Row offer = getRules(activityId);
    const int64_t mostCoins = int64_t(offer.num("price")) * offer.num("discount") / 100;
    addCoins(activityId, -mostCoins);
  });
  // The answer to RedBagProxy::grabServersPacket.
  onGranted<RedBagProxy::GRAB_SERVERS_PACKET>([this](const Grabbed& answer) {
    if (answer.getMoney > 0) addCoins(int(answer.bagid), answer.getMoney);
  });
}

void RedPacketProxy::addCoins(int activityId, int64_t coins) {
  RedPacketCoins& record = editRecord(activityId);
  record.num = int(std::clamp<int64_t>(record.num + coins, 0, INT_MAX));
  notifyScreens();
}

// Coins pay at most `discount` percent of the price, the rest is gold.
int64_t RedPacketProxy::goldFor(int activityId) const {
  Row offer = getRules(activityId);
  int64_t price = offer.num("price");
  int64_t leastPercent = 100 - offer.num("discount");
  int64_t leastGold = (price * leastPercent + 50) / 100;  // rounded
  return std::max(leastGold, price - recordOf(activityId).num);
}
