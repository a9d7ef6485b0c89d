#include "game/proxy/events/vip_box_proxy.h"

#include <fmt/format.h>

#include "framework/config_data_manager.h"
#include "game/proxy/player/vip_proxy.h"
#include "game/proxy/trade/goods_bought.h"

namespace {

struct Lists {
  std::vector<VipBoxTimesInfo> vipBoxTimesInfo;
  FIELDS(vipBoxTimesInfo)
};
struct Request {
  int activityId = 0, type = 0, num = 0;
  FIELDS(activityId, type, num)
};
struct Bought {
  int rs = 0;
  VipBoxTimesInfo vipBoxInfo;
  FIELDS(rs, vipBoxInfo)
};

}  // namespace

VIPBoxProxy::VIPBoxProxy() : ActivityRecords(ActivityDefine::LIMIT_ACTION_VIPBOX_ID) {
  onMessage<LimitedActivities::BEGUN>([this](const Lists& begun) {
    storeTimes(begun.vipBoxTimesInfo);
    notifyScreens();
  });
  onGranted<BUY_BOXES>([this](const Bought& answer) {
    storeTimes({answer.vipBoxInfo});
    notifyScreens();
    MsgCenter::sendNotification(AppEvent::PROXY_GOODS_BOUGHT);
  });
}

void VIPBoxProxy::initSyncData(const Message& snapshot) {
  ActivityRecords::initSyncData(snapshot);
  storeTimes(fromSnapshot<Lists>(snapshot).vipBoxTimesInfo);
}

void VIPBoxProxy::storeTimes(const std::vector<VipBoxTimesInfo>& infos) {
  for (const VipBoxTimesInfo& info : infos) editRecord(info.activityId).bought[info.boxType] = info.boxTimes;
}

void VIPBoxProxy::onNewDay(VipBoxRecord& record) const {
  for (auto& [type, times] : record.bought) times = 0;
}

Row VIPBoxProxy::boxOf(int activityId, int type) {
  const LimitActivityInfo* activity = proxy<LimitedActivityProxy>().getLimitActivityInfoById(activityId);
  if (!activity) return {};
  return ConfigDataManager::find(ConfigData::VipBoxConfig, {{"effectgroup", activity->effectId}, {"type", type}});
}

int VIPBoxProxy::getTimes(int activityId, int type) const {
  const int* boughtToday = lookUp(recordOf(activityId).bought, type);
  if (!boughtToday || !proxy<LimitedActivityProxy>().isLimitActivityOpen(activityId)) return 0;

  Row limits = ConfigDataManager::find(ConfigData::VipBoxLimitConfig, {{"type", type}});
  int limit = 0;  // the one for the player's level, or for the highest that the table has
  for (int level = 0; level <= proxy<VipProxy>().getVipLevel(); ++level) {
    const std::string column = fmt::format("vip{}times", level);
    if (!limits.has(column)) break;
    limit = limits.num(column);
  }
  return std::max(0, limit - *boughtToday);
}

bool VIPBoxProxy::buy(int activityId, int type, int num) { return request<BUY_BOXES>(Request{activityId, type, num}); }
