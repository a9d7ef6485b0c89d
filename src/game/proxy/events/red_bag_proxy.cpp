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
    int64_t coins = answer.getMoney;
    const auto* earlier = lookUp(answer.rbrInfo, proxy<RoleProxy>().getRoleName(), &RedPackageView::Grab::name);
    if (coins == 0 && earlier) coins = earlier->num;

    const bool hasWon = answer.getMoney > 0;
    const WinningsShown shown = offerWinnings(AppEvent::PROXY_SHOW_REDPKGVIEW, {answer.rbrInfo, from, coins}, hasWon);
    const bool hasLeftChat = shown == WinningsShown::NO;
    // These coins are no item that could fly into the bag.
    if (hasLeftChat && hasWon) say(250012, answer.getMoney);  // 抢到{}元红包
  });

  Refusals::keepQuiet(GRAB_PLAYERS_PACKET, {PersonRedPacketView::EMPTY});  // an empty packet has a view of its own
  onMessage<GRAB_PLAYERS_PACKET>(&RedBagProxy::onGrabbed);

  onGranted<OPEN_SHARE>([this](const OpenAnswer& answer) {
    pushRemainTime(coolingKey(answer.id), answer.time);
    MsgCenter::sendNotification(AppEvent::PROXY_REDBAGI_OPEN, answer.rewards);
    NewRedBagInfo* redBag = lookUp(redBags_, answer.id);
    if (redBag) --redBag->num;
    MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_REDBAGINFOS);
  });
  onMessage<LimitedActivities::BEGUN>([this](const RedBags& begun) { updateRedBags(begun.newRedBagInfos); });

  onGranted<RED_BAG_CHANGED>([this](const Change& push) {
    if (push.opt == Change::RUNS) {
      storeRedBag(push.newRedBagInfo);
    } else {
      removeRedBag(push.newRedBagInfo.id);
    }
  });

  onGranted<SHARES_CHANGED>([this](const Shares& push) {
    if (push.num <= 0) return removeRedBag(push.id);
    NewRedBagInfo& redBag = redBags_[push.id];  // may be a new one: it can be opened before the server tells the rest
    redBag.id = push.id;
    redBag.num = push.num;
    MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_REDBAGINFOS);
  });
}

void RedBagProxy::initSyncData(const Message& snapshot) {
  redBags_.clear();
  updateRedBags(fromSnapshot<RedBags>(snapshot).newRedBagInfos);
}

void RedBagProxy::resetAttr() { redBags_.clear(); }

void RedBagProxy::updateRedBags(const std::vector<NewRedBagInfo>& redBags) {
  for (const NewRedBagInfo& redBag : redBags) {
    const bool hasEnded = redBag.endTime <= 0;
    if (hasEnded) {
      removeRedBag(redBag.id);
    } else {
      storeRedBag(redBag);
    }
  }
}

void RedBagProxy::storeRedBag(const NewRedBagInfo& redBag) {
  redBags_[redBag.id] = redBag;
  pushRemainTime(endKey(redBag.id), redBag.time, handler(this, &RedBagProxy::removeRedBag, redBag.id));
  MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_REDBAGINFOS);
}

void RedBagProxy::removeRedBag(int id) {
  removeRemainTime(endKey(id));
  const bool wasListed = redBags_.erase(id) > 0;
  if (wasListed) MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_REDBAGINFOS);
}

int RedBagProxy::getCoolingTime(int id) const { return int(getRemainTime(coolingKey(id))); }
bool RedBagProxy::open(int id) { return requestFree<OPEN_SHARE>(IdRequest{id}); }

// ---- red packets of players

void RedBagProxy::grabPlayersPacket(const ChatInfo& line) {
  int neededLevel = ConfigDataManager::find(ConfigData::RedPacketConfig, line.redBag.typeId).num("grabLevel");
  int level = proxy<RoleProxy>().getRoleAttrInt(PlayerPowerDefine::POWER_level);
  if (level < neededLevel) return say(391002, neededLevel);  // 主公达到{}级才能抢红包
  requestFreeWithContext<GRAB_PLAYERS_PACKET>(line, IdRequest{line.redBag.id});
}

void RedBagProxy::onGrabbed(const GrabAnswer& answer, const ChatInfo& line) {
  const bool isRefused = answer.rs != 0 && answer.rs != PersonRedPacketView::EMPTY;
  // A refusal is shown, too, if it tells who has got a share.
  if (answer.id == 0 || (isRefused && answer.info.empty())) return;

  PersonRedPacketView view{.errorCode = answer.rs, .line = line, .info = answer.info, .reward = answer.reward};
  std::ranges::stable_sort(view.info, {}, &RedPacketGrabInfo::time);
  const auto* ownGrab = lookUp(view.info, proxy<RoleProxy>().getPlayerId(), &RedPacketGrabInfo::playerId);
  if (view.reward.num <= 0 && ownGrab) view.reward = ownGrab->reward;

  const int shares = ConfigDataManager::find(ConfigData::RedPacketConfig, line.redBag.typeId).num("numLimit");
  if (int(view.info.size()) >= shares) view.bestHand = bestHandOf(view.info);

  std::vector<RewardItem> won;
  if (answer.reward.num > 0) won.push_back({GamePowerConfig::Resource, answer.reward.typeid_, answer.reward.num});
  showWinnings(AppEvent::PROXY_SHOW_PERSON_RED_VIEW, view, won);
}
