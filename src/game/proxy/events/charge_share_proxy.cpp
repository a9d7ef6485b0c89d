#include "game/proxy/events/charge_share_proxy.h"

#include "framework/look_up.h"
#include "game/net_channel.h"
#include "game/proxy/events/limited_activity_proxy.h"
#include "game/proxy/legion/legion_proxy.h"
#include "game/proxy/player/red_point_proxy.h"
#include "game/say.h"
#include "game/words.h"

namespace {

struct Packages {
  int rs = 0;
  std::vector<LegionShareInfo> legionShareInfo;
  FIELDS(rs, legionShareInfo)
};
struct Taken {
  int result = 0;
  FIELDS(result)
};

const LimitActivityInfo* activity() {
  return proxy<LimitedActivityProxy>().getLimitActivityDataByUitype(ActivityDefine::LIMIT_ACTION_LEGIONSHARE_ID);
}

}  // namespace

LegionShareProxy::LegionShareProxy() {
  MsgCenter::addEventListener(AppEvent::PROXY_UPDATE_LIMIT, handler(this, &LegionShareProxy::reloadPackages));
  // The packages are for members: who leaves the legion loses them.
  for (const Event<>* change : {&AppEvent::PROXY_LEGION_JOIN_INFO, &AppEvent::PROXY_LEGION_EXIT_INFO})
    MsgCenter::addEventListener(*change, handler(this, &LegionShareProxy::reloadPackages));

  onGranted<GET_PACKAGES>([this](const Packages& answer) {
    forgetPackages();
    packages_ = answer.legionShareInfo;
    for (LegionShareInfo& package : *packages_) {
      ++lastPos_;
      package.pos = lastPos_;
      pushRemainTime(keyOf(package.pos), std::max(1, package.timeLeft),
                     handler(this, &LegionShareProxy::onPackageEnded, package.pos));
    }
    notifyScreens();
  });

  onMessage<TAKE_PACKAGE>([this](const Taken& answer, int pos) {
    if (answer.result != 0) {  // without an `rs` the refusal was not shown yet
      NetChannel::errorCodeHandler(TAKE_PACKAGE, answer.result);
      return query<GET_PACKAGES>();
    }
    say(Words::received);
    const bool wasListed = removePackage(pos);
    if (!wasListed) query<GET_PACKAGES>();  // a new list, with other positions, came before the answer
    notifyScreens();
  });
}

void LegionShareProxy::resetAttr() { packages_.reset(); }

void LegionShareProxy::forgetPackages() {
  if (!packages_) return;
  for (const LegionShareInfo& package : *packages_) removeRemainTime(keyOf(package.pos));
  packages_.reset();
}

void LegionShareProxy::reloadPackages() {
  if (activity()) return query<GET_PACKAGES>();
  forgetPackages();
  notifyScreens();
}

bool LegionShareProxy::removePackage(int pos) {
  removeRemainTime(keyOf(pos));
  if (!packages_) return false;
  const auto removed = std::erase_if(*packages_, [pos](const LegionShareInfo& package) { return package.pos == pos; });
  return removed > 0;
}

// With the last package gone the activity may be over for the player.
void LegionShareProxy::onPackageEnded(int pos) {
  removePackage(pos);
  notifyScreens();
  if (count() == 0 && activity()) proxy<LimitedActivityProxy>().checkEnd({activity()->activityId});
}

void LegionShareProxy::notifyScreens() const {
  if (activity()) proxy<RedPointProxy>().setRedPoint(activity()->activityId, count());
  MsgCenter::sendNotification(AppEvent::PROXY_PKG_INFO);
}

bool LegionShareProxy::take(int pos) {
  if (!packages_) return false;
  const LegionShareInfo* package = lookUp(*packages_, pos, &LegionShareInfo::pos);
  return package && requestFreeWithContext<TAKE_PACKAGE>(pos, IdRequest{package->id});
}
