#include "game/proxy/legion/legion_welfare_proxy.h"

#include <numeric>

#include "framework/config_data_manager.h"
#include "framework/look_up.h"
#include "game/proxy/legion/legion_proxy.h"
#include "game/proxy/war/dungeon_x_proxy.h"
#include "game/say.h"
#include "game/words.h"

namespace {

enum Action { RAISE = 2, TAKE };
struct ActionRequest {
  int type = 0, canGetId = 0;
  FIELDS(type, canGetId)
};
struct AllotRequest {
  std::vector<Id> playerList = {};
  WelfareItemInfo walfareInfo = {};
  FIELDS(playerList, walfareInfo)
};
struct Welfare {
  int rs = 0;
  std::optional<WelfarePanelInfo> panelInfo;
  std::optional<int> iscangetWelf;
  std::vector<MemberActivityInfo> menberInfo;
  FIELDS(rs, panelInfo, iscangetWelf, menberInfo)
};
struct Taken {
  int rs = 0, type = 0;
  std::optional<WelfarePanelInfo> panelInfo;
  std::optional<int> iscangetWelf;
  FIELDS(rs, type, panelInfo, iscangetWelf)
};
struct Spoils {
  int rs = 0;
  std::vector<WelfareItemInfo> list;
  std::vector<LegionMemberInfo> memberInfos;
  FIELDS(rs, list, memberInfos)
};
struct Left {
  int rs = 0, type = 0, num = 0;
  FIELDS(rs, type, num)
};

}  // namespace

struct LegionWelfareProxy::Answer {
  int rs = 0;
  std::optional<WelfarePanelInfo> panelInfo;
  std::optional<int> iscangetWelf;
  FIELDS(rs, panelInfo, iscangetWelf)
};

LegionWelfareProxy::LegionWelfareProxy() {
  MsgCenter::addEventListener(AppEvent::PROXY_LEGION_EXIT_INFO, handler(this, &LegionWelfareProxy::forget));

  onGranted<GET_WELFARE>([this](const Welfare& answer) {
    members_ = answer.menberInfo;
    std::ranges::stable_sort(*members_, {}, &MemberActivityInfo::activityrank);
    onWelfare({.panelInfo = answer.panelInfo, .iscangetWelf = answer.iscangetWelf});
  });
  onGranted<GET_HUB>(&LegionWelfareProxy::onWelfare);  // the legion's main page tells it, too
  onGranted<RAISE_OR_TAKE>([this](const Taken& answer) {
    say(answer.type == RAISE ? 3413 : 3414);  // 福利院等级提升 / 领取成功
    onWelfare({.panelInfo = answer.panelInfo, .iscangetWelf = answer.iscangetWelf});
  });
  onGranted<TAKE_RESOURCES>([this] { onResources(); });

  onGranted<GET_SPOILS>([this](const Spoils& answer) {
    spoils_ = answer.list;
    proxy<LegionProxy>().updateMembers(answer.memberInfos);
    MsgCenter::sendNotification(AppEvent::PROXY_LEGION_ALLOT_UPDATE);
  });
  // How many of these spoils each member has now comes with the next list.
  onGranted<ALLOT_SPOILS>([this](const Left& answer, const std::vector<Id>& members) {
    say(3033);  // 战利品已送达
    WelfareItemInfo* item = spoils_ ? lookUp(*spoils_, answer.type, &WelfareItemInfo::type) : nullptr;
    if (item) item->number = answer.num;

    MsgCenter::sendNotification(AppEvent::PROXY_LEGION_ALLOTTED, AppEvent::Allotted{answer.type, members});
    MsgCenter::sendNotification(AppEvent::PROXY_LEGION_ALLOT_UPDATE);
    askSpoils();
  });
}

void LegionWelfareProxy::initSyncData(const Message& snapshot) {
  struct Daily {
    int isCanGetWelfInfo = 0;
    FIELDS(isCanGetWelfInfo)
  };
  struct Slice {
    std::optional<Daily> isCanGetWelf;
    std::optional<WelfarePanelInfo> panelInfo;
    FIELDS(isCanGetWelf, panelInfo)
  };
  auto slice = fromSnapshot<Slice>(snapshot);
  dailyState_.reset();
  if (slice.isCanGetWelf) dailyState_ = slice.isCanGetWelf->isCanGetWelfInfo;
  panel_ = proxy<RoleProxy>().hasLegion() ? slice.panelInfo : std::nullopt;
}

void LegionWelfareProxy::resetAttr() { forget(); }

void LegionWelfareProxy::forget() {
  panel_.reset();
  dailyState_.reset();
  members_.reset();
  spoils_.reset();
  MsgCenter::sendNotification(AppEvent::PROXY_LEGION_UPDATE_WELFARE_TIP);
}

void LegionWelfareProxy::resetCountSyncData() {
  if (!proxy<RoleProxy>().hasLegion()) return;
  askWelfare();
  proxy<LegionProxy>().askMineInfo();  // members who came yesterday may have their share of the spoils now
}

void LegionWelfareProxy::onWelfare(const Answer& answer) {
  if (!proxy<RoleProxy>().hasLegion()) return;
  if (answer.panelInfo) {
    panel_ = answer.panelInfo;
    proxy<RoleProxy>().setRoleAttrValue(PlayerPowerDefine::POWER_contribute, panel_->myContribute);
  }
  if (answer.panelInfo || answer.iscangetWelf) dailyState_ = answer.iscangetWelf.value_or(0);  // 0 may be left out
  MsgCenter::sendNotification(AppEvent::PROXY_LEGION_UPDATE_WELFARE_TIP);
}

void LegionWelfareProxy::onResources() {
  say(Words::received);
  if (!panel_) return;
  panel_->hasgettael += std::exchange(panel_->cangettael, 0);
  panel_->hasgetiron += std::exchange(panel_->cangetiron, 0);
  panel_->hasgetstone += std::exchange(panel_->cangetstone, 0);
  panel_->hasgetwood += std::exchange(panel_->cangetwood, 0);
  panel_->hasgetfood += std::exchange(panel_->cangetfood, 0);
  MsgCenter::sendNotification(AppEvent::PROXY_LEGION_UPDATE_WELFARE_TIP);
}

bool LegionWelfareProxy::canGetDailyReward() const {
  int need = panel_ ? ConfigDataManager::find(ConfigData::WelfareRewardConfig, panel_->canGetId).num("contrineed") : 0;
  return isDailyRewardLeft() && LegionProxy::getMineContribute() >= need;
}

int64_t LegionWelfareProxy::canGetResourceNum() const {
  auto waiting = panel_.value_or(WelfarePanelInfo()).waiting();
  return std::accumulate(waiting.begin(), waiting.end(), int64_t{0});
}

bool LegionWelfareProxy::checkLegionBuildTip() const {
  return proxy<RoleProxy>().hasLegion() && dailyState_ &&
         (getWaiting() > 0 || proxy<DungeonXProxy>().checkRewardBoxState());
}

bool LegionWelfareProxy::raise() { return request<RAISE_OR_TAKE>(ActionRequest{RAISE}); }
bool LegionWelfareProxy::takeDaily() {
  return panel_ && requestFree<RAISE_OR_TAKE>(ActionRequest{TAKE, panel_->canGetId});
}

int LegionWelfareProxy::getLimitTimes() const {
  return panel_ ? ConfigDataManager::find(ConfigData::WelfareLvConfig, panel_->welfarelv).num("limitTimes") : 0;
}

bool LegionWelfareProxy::allot(const WelfareItemInfo& each, const std::vector<Id>& members) {
  return requestWithContext<ALLOT_SPOILS>(members, AllotRequest{members, each});
}
