#include "game/proxy/events/red_bag_proxy.h"

#include "framework/config_data_manager.h"
#include "framework/look_up.h"
#include "game/proxy/events/limited_activity_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/refusals.h"
#include "game/say.h"
#include "game/winnings.h"

struct RedBagProxy::GrabAnswer {
  int rs = 0;
  int64_t id = 0;  // of the packet; 0: the answer tells nothing about it
  std::vector<RedPacketGrabInfo> info;
  RedPacketReward reward;
  FIELDS(rs, id, info, reward)
};

namespace {

std::string endKey(int id) { return "oneRedBagActivity_RemainTime" + std::to_string(id); }
std::string coolingKey(int id) { return "RedBag_CoolingTime" + std::to_string(id); }

struct PackageAnswer {
  int rs = 0;
  int64_t getMoney = 0;
  std::vector<RedPackageView::Grab> rbrInfo;
  FIELDS(rs, getMoney, rbrInfo)
};
struct RedBags {
  std::vector<NewRedBagInfo> newRedBagInfos;
  FIELDS(newRedBagInfos)
};
struct OpenAnswer {
  int rs = 0, id = 0, time = 0;
  std::vector<RewardItem> rewards;
  FIELDS(rs, id, time, rewards)
};
struct Change {
  enum { ENDED, RUNS };
  int rs = 0, opt = ENDED;
  NewRedBagInfo newRedBagInfo;
  FIELDS(rs, opt, newRedBagInfo)
};
struct Shares {
  int rs = 0, id = 0, num = 0;
  FIELDS(rs, id, num)
};

// The player with the largest share; of equal ones the earlier.
Id bestHandOf(const std::vector<RedPacketGrabInfo>& grabs) {
  auto best = std::ranges::max_element(grabs, {}, [](const RedPacketGrabInfo& grab) { return grab.reward.num; });
  return best == grabs.end() ? Id() : best->playerId;
}

}  // namespace

RedBagProxy::RedBagProxy() {
  onGranted<GRAB_SERVERS_PACKET>([](const PackageAnswer& answer, const std::string& from) {
    int64_t got = answer.getMoney;
    const auto* earlier = lookUp(answer.rbrInfo, proxy<RoleProxy>().getRoleName(), &RedPackageView::Grab::name);
    if (got == 0 && earlier) got = earlier->num;

    const bool hasWon = answer.getMoney > 0;
    const Winnings won = offerWinnings(AppEvent::PROXY_SHOW_REDPKGVIEW, {answer.rbrInfo, from, got}, hasWon);
    const bool hasLeftChat = won == Winnings::NOT_SHOWN;
    // These coins are no item that could fly into the bag.
    if (hasLeftChat && hasWon) say(250012, answer.getMoney);  // 抢到{}元红包
  });

  Refusals::keepQuiet(GRAB_PLAYERS_PACKET, {PersonRedPacketView::EMPTY});  // an empty packet has a view of its own
  onMessage<GRAB_PLAYERS_PACKET>(&RedBagProxy::onGrabbed);

  onGranted<OPEN_SHARE>([this](const OpenAnswer& answer) {
    pushRemainTime(coolingKey(answer.id), answer.time);
    MsgCenter::sendNotification(AppEvent::PROXY_REDBAGI_OPEN, answer.rewards);
    if (NewRedBagInfo* redBag = lookUp(redBags_, answer.id)) --redBag->num;
    MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_REDBAGINFOS);
  });
  onMessage<LimitedActivities::BEGUN>([this](const RedBags& begun) { take(begun.newRedBagInfos); });

  onGranted<RED_BAG_CHANGED>([this](const Change& push) {
    if (push.opt == Change::RUNS) {
      store(push.newRedBagInfo);
    } else {
      remove(push.newRedBagInfo.id);
    }
  });

  onGranted<SHARES_CHANGED>([this](const Shares& push) {
    if (push.num <= 0) return remove(push.id);
    // A red bag of which the server has told nothing else yet can be opened, too.
    redBags_[push.id].id = push.id;
    redBags_[push.id].num = push.num;
    MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_REDBAGINFOS);
  });
}

void RedBagProxy::initSyncData(const Message& snapshot) {
  redBags_.clear();
  take(fromSnapshot<RedBags>(snapshot).newRedBagInfos);
}

void RedBagProxy::resetAttr() { redBags_.clear(); }

// A red bag without an end has ended.
void RedBagProxy::take(const std::vector<NewRedBagInfo>& redBags) {
  for (const NewRedBagInfo& redBag : redBags) {
    if (redBag.endTime > 0) {
      store(redBag);
    } else {
      remove(redBag.id);
    }
  }
}

void RedBagProxy::store(const NewRedBagInfo& redBag) {
  redBags_[redBag.id] = redBag;
  pushRemainTime(endKey(redBag.id), redBag.time, RED_BAG_CHANGED, redBag.id, &RedBagProxy::onEnd);
  MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_REDBAGINFOS);
}

void RedBagProxy::remove(int id) {
  removeRemainTime(endKey(id));
  if (redBags_.erase(id)) MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_REDBAGINFOS);
}

void RedBagProxy::onEnd(const std::vector<int>& ids) {
  for (int id : ids) remove(id);
}

int RedBagProxy::getCoolingTime(int id) const { return int(getRemainTime(coolingKey(id))); }
bool RedBagProxy::open(int id) { return requestFree<OPEN_SHARE>(IdRequest{id}); }

// ---- red packets of players

void RedBagProxy::grabPlayersPacket(const ChatInfo& line) {
  int needed = ConfigDataManager::find(ConfigData::RedPacketConfig, line.redBag.typeId).num("grabLevel");
  // 主公达到{}级才能抢红包
  if (proxy<RoleProxy>().getRoleAttrInt(PlayerPowerDefine::POWER_level) < needed) return say(391002, needed);
  requestFreeWithContext<GRAB_PLAYERS_PACKET>(line, IdRequest{line.redBag.id});
}

void RedBagProxy::onGrabbed(const GrabAnswer& answer, const ChatInfo& line) {
  const bool isRefused = answer.rs != 0 && answer.rs != PersonRedPacketView::EMPTY;
  if (answer.id == 0 || (isRefused && answer.info.empty())) return;  // a refusal may tell who has had a share

  PersonRedPacketView view{answer.rs, line, answer.info, answer.reward};
  std::ranges::stable_sort(view.info, {}, &RedPacketGrabInfo::time);
  const auto* own = lookUp(view.info, proxy<RoleProxy>().getPlayerId(), &RedPacketGrabInfo::playerId);
  if (view.reward.num <= 0 && own) view.reward = own->reward;

  Row kind = ConfigDataManager::find(ConfigData::RedPacketConfig, line.redBag.typeId);
  if (int(view.info.size()) >= kind.num("numLimit")) view.bestHand = bestHandOf(view.info);

  std::vector<RewardItem> won;
  if (answer.reward.num > 0) won.push_back({GamePowerConfig::Resource, answer.reward.typeid_, answer.reward.num});
  showWinnings(AppEvent::PROXY_SHOW_PERSON_RED_VIEW, view, won);
}
