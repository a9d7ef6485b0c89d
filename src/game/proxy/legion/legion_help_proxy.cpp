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

struct LegionHelpProxy::Given {
  Who who = Who::ONE;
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
    store(answer.infos);
  });
  onMessage<HELP>([this](const ResultAnswer& answer, const Given& given) {
    if (answer.rs == 0) return say(given.who == Who::ALL ? 8407 : 8408);  // 已帮助所有盟友 / 已帮助盟友

    for (Id call : given.calls) helped_.erase(call);
    askCalls();
  });
  onMessage<CALLS_CHANGED>([this](const HelpList& push) {
    if (!calls_) return;  // the whole list is still on its way
    for (const LegionHelpInfo& info : push.infos) thank(info);
    store(push.infos);
  });
}

void LegionHelpProxy::initSyncData(const Message& snapshot) {
  struct Own {
    int index = 0, buildingType = 0;
    FIELDS(index, buildingType)
  };
  struct Slice {
    std::vector<Own> helpInfos;
    std::vector<LegionHelpInfo> allhelpinfos;
    FIELDS(helpInfos, allhelpinfos)
  };

  auto slice = fromSnapshot<Slice>(snapshot);
  asked_.clear();
  for (const Own& own : slice.helpInfos) addHelpInfos(own.index, own.buildingType);

  calls_.reset();
  helped_.clear();
  if (!proxy<RoleProxy>().hasLegion()) return;
  calls_.emplace();
  store(slice.allhelpinfos);
}

void LegionHelpProxy::resetAttr() {
  asked_.clear();
  calls_.reset();
  helped_.clear();
}

void LegionHelpProxy::onLegionLeft() {
  resetAttr();
  MsgCenter::sendNotification(AppEvent::PROXY_LEGION_HELP_POINT_UPDATE);
}

void LegionHelpProxy::store(const std::vector<LegionHelpInfo>& infos) {
  for (LegionHelpInfo info : infos) {
    info.end = Clock::seconds() + double(info.time);
    LegionHelpInfo* known = lookUp(*calls_, info.id, &LegionHelpInfo::id);
    if (known) {
      *known = info;
    } else {
      calls_->push_back(info);
    }
  }
  forgetEnded();
}

// A call ends with the upgrade that it is for. The server doesn't tell of it.
void LegionHelpProxy::forgetEnded() {
  if (!calls_) return;
  std::erase_if(*calls_, [](const LegionHelpInfo& call) { return call.end <= Clock::seconds(); });
  if (!calls_->empty()) {
    double next = std::ranges::min(*calls_, {}, &LegionHelpInfo::end).end - Clock::seconds();
    TimerManager::addOnce(next * 1000, handler(this, &LegionHelpProxy::forgetEnded));
  }
  MsgCenter::sendNotification(AppEvent::PROXY_LEGION_HELP_POINT_UPDATE);
}

// Thanks only the first helper: messages for the others would run across whatever the player does.
void LegionHelpProxy::thank(const LegionHelpInfo& call) const {
  if (!call.isOwn() || call.helpnum <= 0 || call.helpname.empty()) return;
  const LegionHelpInfo* known = lookUp(*calls_, call.id, &LegionHelpInfo::id);
  if (known && known->helpnum > 0) return;
  const std::string building = nameOf(call.buildtype);
  if (!building.empty()) say(8409, call.helpname, building);  // {}帮您加快了{}的建造
}

std::optional<std::vector<LegionHelpInfo>> LegionHelpProxy::getCalls() const {
  if (!calls_) return {};
  std::vector<LegionHelpInfo> open;
  std::ranges::copy_if(*calls_, std::back_inserter(open), [this](const LegionHelpInfo& call) {
    return call.end > Clock::seconds() && call.helpnum < getMaxHelp() && !helped_.contains(call.id);
  });
  std::ranges::stable_sort(open, std::greater(), &LegionHelpInfo::buildtype);
  std::ranges::stable_partition(open, &LegionHelpInfo::isOwn);
  return open;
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

std::string LegionHelpProxy::nameOf(int buildingType) {
  Row place = ConfigDataManager::find(ConfigData::BuildOpenConfig, {{"type", buildingType}});
  if (place && !place.text("name").empty()) return std::string(place.text("name"));
  return std::string(ConfigDataManager::find(ConfigData::BuildResourceConfig, {{"type", buildingType}}).text("name"));
}

bool LegionHelpProxy::help(Id call) { return helpThese(Who::ONE, {call}); }

bool LegionHelpProxy::helpOthersBuildings() {
  std::vector<Id> others = getOthers();
  if (others.empty()) return false;
  helpThese(Who::ALL, others);
  return true;
}

bool LegionHelpProxy::helpThese(Who who, const std::vector<Id>& calls) {
  if (!requestFreeWithContext<HELP>(Given{who, calls}, HelpRequest{calls})) return false;
  helped_.insert(calls.begin(), calls.end());
  MsgCenter::sendNotification(AppEvent::PROXY_LEGION_HELP_POINT_UPDATE);
  return true;
}
