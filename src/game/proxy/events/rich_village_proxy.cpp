#include "game/proxy/events/rich_village_proxy.h"

#include "game/rich_village.h"

namespace {

struct Manors {
  std::vector<RichPowerVillageInfo> richManorInfos;
  FIELDS(richManorInfos)
};
struct ExchangeRequest {
  int activityId = 0, id = 0;
  FIELDS(activityId, id)
};
struct ManorAnswer {
  int rs = 0;
  RichPowerVillageInfo info;
  FIELDS(rs, info)
};

}  // namespace

RichManorProxy::RichManorProxy()
    : ActivityRecords(ActivityDefine::LIMIT_RICH_POWERFUL_VILLAGE_ID, &Manors::richManorInfos) {
  auto store = [this](const ManorAnswer& answer) {
    if (answer.rs == 0) {
      updateRecord(answer.info);
    } else {
      notifyScreens();
    }
  };
  onMessage<ROLL>(store);
  onMessage<TAKE_PRIZE>([store](const ManorAnswer& answer) {
    store(answer);
    if (answer.rs == 0) MsgCenter::sendNotification(AppEvent::PROXY_RICH_POWERFUL_COMFIRM_RESP);
  });
  onMessage<EXCHANGE>(store);
}

RewardItem RichManorProxy::priceAfter(int throws, int activityId) const {
  Row price = RichManor::getRichManorPriceInfo(getRules(activityId).num("priceID"), throws);
  return firstOf(price.cells<RewardItem>("itemCost"));
}

RewardItem RichManorProxy::getPriceOfFirstThrow(int activityId) const { return priceAfter(0, activityId); }

RewardItem RichManorProxy::getPriceOfNextThrow(int activityId) const {
  const RichPowerVillageInfo& turn = recordOf(activityId);
  if (!turn.isThrown()) return getPriceOfFirstThrow(activityId);
  const int thrownAgain = getRules(activityId).num("changeLimit") - turn.changeTimes;
  return priceAfter(1 + thrownAgain, activityId);
}

RewardItem RichManorProxy::getPrize(int activityId, int sixes) const {
  Row prize = RichManor::getRichManorRewardInfo(getRules(activityId).num("rewardGroup"), sixes);
  return firstOf(prize.cells<RewardItem>("reward"));
}

int RichManorProxy::getExchanged(int activityId, int exchange) const {
  const auto* made = lookUp(recordOf(activityId).itemInfo, exchange, &RichPowerVillageInfo::Exchange::id);
  return made ? made->times : 0;
}

bool RichManorProxy::roll(int activityId) { return request<ROLL>(WhichActivity{activityId}); }
bool RichManorProxy::take(int activityId) { return request<TAKE_PRIZE>(WhichActivity{activityId}); }

bool RichManorProxy::exchange(int activityId, int exchange) {
  return request<EXCHANGE>(ExchangeRequest{activityId, exchange});
}
