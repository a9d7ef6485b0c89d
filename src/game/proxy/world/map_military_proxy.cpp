#include "game/proxy/world/map_military_proxy.h"

#include "framework/config_data_manager.h"
#include "game/proxy/player/red_point_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/player/vip_proxy.h"
#include "game/winnings.h"

namespace {

struct Snapshot {
  MilitaryExploitInfo militaryExploitInfo;
  PlainsChapterInfo plainsInfo;
  FIELDS(militaryExploitInfo, plainsInfo)
};
struct Times {
  int times = 0;
  FIELDS(times)
};
struct ExploitAnswer {
  int rs = 0;
  MilitaryExploitInfo info;
  FIELDS(rs, info)
};
struct ExploitPush {
  MilitaryExploitInfo info;
  FIELDS(info)
};
struct Chapter {
  PlainsChapterInfo chapterInfo;
  FIELDS(chapterInfo)
};

}  // namespace

std::vector<RewardItem> ExploitRewards::allRewards() const {
  std::vector<RewardItem> all;
  for (const Draw& draw : rewards) all.insert(all.end(), draw.rewards.begin(), draw.rewards.end());
  return all;
}

MapMilitaryProxy::MapMilitaryProxy() {
  onGranted<OPEN_BOXES>([this](const ExploitRewards& answer) {
    setExploits(answer.info);
    showWinnings(AppEvent::PROXY_MAP_MILITARY_PLAY_ANIM, answer, answer.allRewards());
  });
  onGranted<RESET>([this](const ExploitAnswer& answer) {
    shownExploits_ = double(answer.info.value);
    setExploits(answer.info);
    MsgCenter::sendNotification(AppEvent::PROXY_MAP_MILITARY_UPDATE);
  });
  onMessage<EXPLOITS_CHANGED>([this](const ExploitPush& push) {
    setExploits(push.info);
    MsgCenter::sendNotification(AppEvent::PROXY_MAP_MILITARY_UPDATE);
  });

  auto onChapter = [this](const Chapter& answer) { setChapter(answer.chapterInfo); };
  onGranted<TAKE_TASK>(onChapter);
  onGranted<TAKE_CHAPTER>(onChapter);
  onMessage<CHAPTER_CHANGED>(onChapter);

  proxy<RedPointProxy>().addCounter(RedPointType::MAP_MILITARY, handler(this, &MapMilitaryProxy::sumRedPoints));
}

void MapMilitaryProxy::initSyncData(const Message& snapshot) {
  auto login = fromSnapshot<Snapshot>(snapshot);
  exploits_ = login.militaryExploitInfo;
  shownExploits_ = double(exploits_.value);
  chapter_ = login.plainsInfo;
  proxy<RedPointProxy>().recount(RedPointType::MAP_MILITARY);
}

void MapMilitaryProxy::resetAttr() {
  exploits_ = {};
  chapter_ = {};
  shownExploits_ = 0;
}

// On a new day the exploits begin at 0, and boxes that were not opened are gone.
void MapMilitaryProxy::resetCountSyncData() {
  Row group = ConfigDataManager::findInRange(ConfigData::TaskLevelIntervalConfig, "level",
                                             proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_level));
  shownExploits_ = 0;
  setExploits({.groupId = group ? group.num("group") : 1});
  MsgCenter::sendNotification(AppEvent::PROXY_MAP_MILITARY_UPDATE);
}

void MapMilitaryProxy::setExploits(const MilitaryExploitInfo& info) {
  exploits_ = info;
  proxy<RedPointProxy>().recount(RedPointType::MAP_MILITARY);
}

int MapMilitaryProxy::getRewardNum() const {
  return proxy<RoleProxy>().isOpen(FunctionId::EXPLOITS) ? exploits_.rewardNum : 0;
}

std::vector<Row> MapMilitaryProxy::getMilitaryAwardGroup() const {
  auto milestones = ConfigDataManager::filter(ConfigData::MilitaryExploitTaskConfig, {{"group", exploits_.groupId}});
  std::ranges::sort(milestones, {}, [](const Row& milestone) { return milestone.num("sort"); });
  return milestones;
}

bool MapMilitaryProxy::openBoxes(int times) {
  int boxes = std::min(times, exploits_.rewardNum);
  return boxes > 0 && request<OPEN_BOXES>(Times{boxes});
}

MapMilitaryProxy::Reset MapMilitaryProxy::getReset() const {
  int vipLevel = proxy<VipProxy>().getKnownLevel();
  Row vip = ConfigDataManager::find(ConfigData::MilitaryExploitMissionConfig, {{"VIP", vipLevel}});
  int maxResets = 0;
  for (Row level : ConfigDataManager::table(ConfigData::MilitaryExploitMissionConfig))
    maxResets = level.num("resetTimes");  // the last row is the highest level's

  int used = exploits_.usedTimes;
  Reset reset{.allowed = vip.num("resetTimes")};
  reset.left = std::max(0, reset.allowed - used);

  auto priceRowOf = [](int resetNumber) {
    return ConfigDataManager::find(ConfigData::MilitaryExploitPriceConfig, {{"resetTimes", resetNumber}});
  };
  Row price = priceRowOf(used + 1);
  reset.price = (price ? price : priceRowOf(used)).num("price");  // when no reset is left, the price of the last one

  int64_t gold = proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_gold);
  if (used >= maxResets) {
    reset.state = Reset::ALL_USED;
  } else if (used >= reset.allowed) {
    reset.state = Reset::NEEDS_VIP;
  } else {
    reset.state = price && gold >= reset.price ? Reset::CAN_BUY : Reset::NEEDS_GOLD;
  }
  return reset;
}

// ---- the central plains

void MapMilitaryProxy::setChapter(const PlainsChapterInfo& chapter) {
  chapter_ = chapter;
  proxy<RedPointProxy>().recount(RedPointType::MAP_MILITARY);
  MsgCenter::sendNotification(AppEvent::PROXY_MAP_MILITARY_PLAINSCHAPTER_UPDATE);
}

int MapMilitaryProxy::getPlainsChapterRewardNum() const {
  const int chapterRewards = chapter_.state == PlainsChapterInfo::READY ? 1 : 0;
  const auto taskRewards =
      std::ranges::count(chapter_.taskInfo, PlainsChapterInfo::READY, &PlainsChapterInfo::Task::state);
  return chapterRewards + int(taskRewards);
}
