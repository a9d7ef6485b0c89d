#include "game/proxy/legion/legion_help_proxy.h"

#include "framework/config_data_manager.h"
#include "framework/look_up.h"
#include "framework/timer_manager.h"
#include "game/proxy/legion/legion_proxy.h"
#include "game/say.h"
#include "platform/core/clock.h"

namespace {

struct HelpRequest {
  std::vector<Id> ids = {};
  FIELDS(ids)
};
struct HelpList {
  std::vector<LegionHelpInfo> infos = {};
  FIELDS(infos)
};

}  // namespace

bool LegionHelpInfo::isOwn() const { return playerId == proxy<RoleProxy>().getPlayerId(); }

struct LegionHelpProxy::SentHelp {
  Scope scope = Scope::ONE;
  std::vector<Id> calls = {};
};

LegionHelpProxy::LegionHelpProxy() {
  struct Answer {
    int rs = 0;
    std::vector<LegionHelpInfo> infos;
    FIELDS(rs, infos)
  };
  MsgCenter::addEventListener(AppEvent::PROXY_LEGION_EXIT_INFO, handler(this, &LegionHelpProxy::onLegionLeft));
  MsgCenter::addEventListener(AppEvent::PROXY_LEGION_JOIN_INFO, handler(this, &LegionHelpProxy::askCalls));

  onGranted<GET_CALLS>([this](const Answer& answer) {
    calls_.emplace();
    storeCalls(answer.infos);
  });
  onMessage<HELP>([this](const ResultAnswer& answer, const SentHelp& sent) {
    if (answer.rs == 0) return say(sent.scope == Scope::ALL ? 8407 : 8408);  // 已帮助所有盟友 / 已帮助盟友

    for (Id call : sent.calls) helped_.erase(call);
    askCalls();
  });
  onMessage<CALLS_CHANGED>([this](const HelpList& push) {
    if (!calls_) return;  // the whole list is still on its way
    for (const LegionHelpInfo& info : push.infos) announceFirstHelper(info);
    storeCalls(push.infos);
  });
}

void LegionHelpProxy::initSyncData(const Message& snapshot) {
  struct HelpSnapshot {
    std::vector<BuildingPos> helpInfos;
    std::vector<LegionHelpInfo> allhelpinfos;
    FIELDS(helpInfos, allhelpinfos)
  };

  auto login = fromSnapshot<HelpSnapshot>(snapshot);
  askedBuildings_ = {login.helpInfos.begin(), login.helpInfos.end()};

  calls_.reset();
  helped_.clear();
  if (!proxy<RoleProxy>().hasLegion()) return;
  calls_.emplace();
  storeCalls(login.allhelpinfos);
}

void LegionHelpProxy::resetAttr() {
  askedBuildings_.clear();
  calls_.reset();
  helped_.clear();
}

void LegionHelpProxy::onLegionLeft() {
  resetAttr();
  MsgCenter::sendNotification(AppEvent::PROXY_LEGION_HELP_POINT_UPDATE);
}

void LegionHelpProxy::storeCalls(const std::vector<LegionHelpInfo>& infos) {
  for (LegionHelpInfo info : infos) {
    info.end = Clock::seconds() + double(info.time);
    addOrReplace(*calls_, info, &LegionHelpInfo::id);
  }
  removeEndedCalls();
}

// A call ends with the upgrade that it is for. The server sends nothing then, so the client removes such calls itself.
void LegionHelpProxy::removeEndedCalls() {
  if (!calls_) return;
  std::erase_if(*calls_, [](const LegionHelpInfo& call) { return call.end <= Clock::seconds(); });
  if (!calls_->empty()) {
    double nextEnd = std::ranges::min(*calls_, {}, &LegionHelpInfo::end).end;
    double secondsLeft = nextEnd - Clock::seconds();
    TimerManager::addOnce(secondsLeft * 1000, handler(this, &LegionHelpProxy::removeEndedCalls));
  }
  MsgCenter::sendNotification(AppEvent::PROXY_LEGION_HELP_POINT_UPDATE);
}

// Tells the player who has helped him first. Messages about all others would run across whatever he does.
void LegionHelpProxy::announceFirstHelper(const LegionHelpInfo& call) const {
  if (!call.isOwn() || call.helpnum <= 0 || call.helpname.empty()) return;
  const LegionHelpInfo* known = lookUp(*calls_, call.id, &LegionHelpInfo::id);
  if (known && known->helpnum > 0) return;
  const bool hasName = bool(BuildingConfig::level(call.buildtype, 1));
  if (hasName) say(8409, call.helpname, BuildingConfig::name(call.buildtype));  // {}帮您加快了{}的建造
}

std::optional<std::vector<LegionHelpInfo>> LegionHelpProxy::getCalls() const {
  if (!calls_) return {};
  std::vector<LegionHelpInfo> openCalls;
  std::ranges::copy_if(*calls_, std::back_inserter(openCalls), [this](const LegionHelpInfo& call) {
    return call.end > Clock::seconds() && call.helpnum < getMaxHelp() && !helped_.contains(call.id);
  });
  std::ranges::stable_sort(openCalls, std::greater(), &LegionHelpInfo::buildtype);
  std::ranges::stable_partition(openCalls, &LegionHelpInfo::isOwn);
  return openCalls;
}

std::vector<Id> LegionHelpProxy::getOthers() const {
  std::vector<Id> others;
  for (const LegionHelpInfo& call : getCalls().value_or(std::vector<LegionHelpInfo>()))
    if (!call.isOwn()) others.push_back(call.id);
  return others;
}

int LegionHelpProxy::isCanHelp() const { return int(getOthers().size()); }

int LegionHelpProxy::getMaxHelp() {
  return ConfigDataManager::find(ConfigData::LegionConfig, proxy<RoleProxy>().getLegionLevel()).num("helpNum");
}

bool LegionHelpProxy::help(Id call) { return helpWithCalls(Scope::ONE, {call}); }

bool LegionHelpProxy::helpOthersBuildings() {
  std::vector<Id> others = getOthers();
  if (others.empty()) return false;
  helpWithCalls(Scope::ALL, others);
  return true;
}

bool LegionHelpProxy::helpWithCalls(Scope scope, const std::vector<Id>& calls) {
  if (!requestFreeWithContext<HELP>(SentHelp{scope, calls}, HelpRequest{calls})) return false;
  helped_.insert(calls.begin(), calls.end());
  MsgCenter::sendNotification(AppEvent::PROXY_LEGION_HELP_POINT_UPDATE);
  return true;
}
