#include "game/proxy/events/collect_bless_proxy.h"

#include <climits>

#include "framework/config_data_manager.h"
#include "game/proxy/player/item_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/say.h"

namespace {

struct BlessRequest {
  int activityId = 0, blessId = 0;
  FIELDS(activityId, blessId)
};

}  // namespace

BlessProxy::BlessProxy() : ActivityRecords(ActivityDefine::LIMIT_COLLECTBLESS_ID) {
  onGranted<COLLECT>([] { say(230456); });  // 集福成功
  MsgCenter::addEventListener(AppEvent::PROXY_ITEMINFO_UPDATE, handler(this, [this] { notifyScreens(); }));
}

// How many blessings can be collected in all: what one of them takes is gone for the next.
int BlessProxy::getCollectBlessFullNumber() {
  std::map<std::pair<int, int>, int64_t> used;
  int64_t sum = 0;
  for (Row blessing : ConfigDataManager::table(ConfigData::CollectBlessConfig)) {
    const auto& parts = blessing.cells<RewardItem>("collectID");
    int64_t times = parts.empty() ? 0 : INT_MAX;
    for (const RewardItem& part : parts) {
      const int64_t left = proxy<RoleProxy>().getRolePowerValue(part) - used[{part.power, part.typeid_}];
      times = std::min(times, left / std::max<int64_t>(1, part.num));
    }
    for (const RewardItem& part : parts) used[{part.power, part.typeid_}] += times * part.num;
    sum += times;
  }
  return asCount(sum);
}

bool BlessProxy::collect(int activityId, int blessing) { return request<COLLECT>(BlessRequest{activityId, blessing}); }
