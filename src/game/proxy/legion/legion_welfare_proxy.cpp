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
struct WelfareAnswer {
  int rs = 0;
  std::optional<WelfarePanelInfo> panelInfo;
  std::optional<int> iscangetWelf;
  std::vector<MemberActivityInfo> menberInfo;
  FIELDS(rs, panelInfo, iscangetWelf, menberInfo)
};
struct ActionAnswer {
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
struct AllotAnswer {
  int rs = 0, type = 0, num = 0;
  FIELDS(rs, type, num)
};

}  // namespace

struct LegionWelfareProxy::WelfareChange {
  int rs = 0;
  std::optional<WelfarePanelInfo> panelInfo;
  std::optional<int> iscangetWelf;
  FIELDS(rs, panelInfo, iscangetWelf)
};

LegionWelfareProxy::LegionWelfareProxy() {
  MsgCenter::addEventListener(AppEvent::PROXY_LEGION_EXIT_INFO, handler(this, &LegionWelfareProxy::resetAttr));

  onGranted<GET_WELFARE>([this](const WelfareAnswer& answer) {
    activities_ = answer.menberInfo;
    std::ranges::stable_sort(*activities_, {}, &MemberActivityInfo::activityrank);
    onWelfare({.panelInfo = answer.panelInfo, .iscangetWelf = answer.iscangetWelf});
  });
  // The answer for the legion's main page brings the welfare, too.
  onGranted<LegionProxy::GET_HUB>(&LegionWelfareProxy::onWelfare);
  onGranted<RAISE_OR_TAKE>([this](const ActionAnswer& answer) {
    say(answer.type == RAISE ? 3413 : 3414);  // 福利院等级提升 / 领取成功
    onWelfare({.panelInfo = answer.panelInfo, .iscangetWelf = answer.iscangetWelf});
  });
  onGranted<TAKE_RESOURCES>([this] { onResourcesTaken(); });

  onGranted<GET_SPOILS>([this](const Spoils& answer) {
    spoils_ = answer.list;
    proxy<LegionProxy>().updateMembers(answer.memberInfos);
    MsgCenter::sendNotification(AppEvent::PROXY_LEGION_ALLOT_UPDATE);
  });
  // The next list says how many of these spoils each member has now.
  onGranted<ALLOT_SPOILS>([this](const AllotAnswer& answer, const std::vector<Id>& members) {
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
  struct WelfareSnapshot {
    std::optional<Daily> isCanGetWelf;
    std::optional<WelfarePanelInfo> panelInfo;
    FIELDS(isCanGetWelf, panelInfo)
  };
  auto login = fromSnapshot<WelfareSnapshot>(snapshot);
  dailyState_.reset();
  if (login.isCanGetWelf) dailyState_ = login.isCanGetWelf->isCanGetWelfInfo;
  panel_ = proxy<RoleProxy>().hasLegion() ? login.panelInfo : std::nullopt;
}

void LegionWelfareProxy::resetAttr() {
  panel_.reset();
  dailyState_.reset();
  activities_.reset();
  spoils_.reset();
  MsgCenter::sendNotification(AppEvent::PROXY_LEGION_UPDATE_WELFARE_TIP);
}

void LegionWelfareProxy::resetCountSyncData() {
  if (!proxy<RoleProxy>().hasLegion()) return;
  askWelfare();
  proxy<LegionProxy>().askMineInfo();  // members who came yesterday may have their share of the spoils now
}

void LegionWelfareProxy::onWelfare(const WelfareChange& answer) {
  if (!proxy<RoleProxy>().hasLegion()) return;
  if (answer.panelInfo) {
    panel_ = answer.panelInfo;
    proxy<RoleProxy>().setRoleAttrValue(PlayerPowerDefine::POWER_contribute, panel_->myContribute);
  }
  if (answer.panelInfo || answer.iscangetWelf) dailyState_ = answer.iscangetWelf.value_or(0);  // 0 may be left out
  MsgCenter::sendNotification(AppEvent::PROXY_LEGION_UPDATE_WELFARE_TIP);
}

void LegionWelfareProxy::onResourcesTaken() {
  say(Words::received);
  if (!panel_) return;
  auto take = [](int64_t& waiting, int64_t& taken) {
    taken += waiting;
    waiting = 0;
  };
  take(panel_->cangettael, panel_->hasgettael);
  take(panel_->cangetiron, panel_->hasgetiron);
  take(panel_->cangetstone, panel_->hasgetstone);
  take(panel_->cangetwood, panel_->hasgetwood);
  take(panel_->cangetfood, panel_->hasgetfood);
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
         (countGifts() > 0 || proxy<DungeonXProxy>().checkRewardBoxState());
}

bool LegionWelfareProxy::raise() { return request<RAISE_OR_TAKE>(ActionRequest{RAISE}); }
bool LegionWelfareProxy::takeDaily() {
  return panel_ && requestFree<RAISE_OR_TAKE>(ActionRequest{TAKE, panel_->canGetId});
}

int LegionWelfareProxy::getLimitTimes() const {
  return panel_ ? ConfigDataManager::find(ConfigData::WelfareLvConfig, panel_->welfarelv).num("limitTimes") : 0;
}

bool LegionWelfareProxy::allot(const WelfareItemInfo& spoils, const std::vector<Id>& members) {
  return requestWithContext<ALLOT_SPOILS>(members, AllotRequest{members, spoils});
}
