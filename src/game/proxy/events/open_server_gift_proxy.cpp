#include "game/proxy/events/open_server_gift_proxy.h"

#include "framework/config_data_manager.h"
#include "game/game_ui.h"
#include "game/modules/events.h"
#include "game/proxy/player/red_point_proxy.h"
#include "game/refusals.h"
#include "game/winnings.h"

namespace {

constexpr int kReelWaits = 0, kReelDrawn = -1;  // values of allDay after the last gift

struct Day {
  int dayNum = 0;
  FIELDS(dayNum)
};
struct DayAnswer {
  int rs = 0, dayNum = 0;
  FIELDS(rs, dayNum)
};
struct ReelRequest {
  int type = 0;
  FIELDS(type)
};
struct Snapshot {
  std::optional<OpenServerData> legionrewardinfo;  // has nothing to do with legions
  FIELDS(legionrewardinfo)
};

}  // namespace

OpenServerGiftProxy::OpenServerGiftProxy() {
  proxy<RedPointProxy>().addCounter(RedPointType::OPEN_GIFT, handler(this, &OpenServerGiftProxy::countGifts));
  Refusals::keepQuiet(ASK_REEL, {-1});  // the reel's page says that today's draw is over

  onGranted<TAKE_DAY_GIFT>([this](const DayAnswer& answer) {
    if (!openServerData_) return;
    std::erase(openServerData_->canGet, answer.dayNum);
    notifyScreens();
  });

  onMessage<ASK_REEL>([this](const ReelAnswer& answer, const ReelRequest& asked) {
    const bool isDrawn = !answer.rewardInfo.empty();  // now, or earlier today
    if (isDrawn && openServerData_) openServerData_->allDay = kReelDrawn;
    proxy<RedPointProxy>().recount(RedPointType::OPEN_GIFT);

    std::vector<RewardItem> won;  // stays empty for Reel::SHOW: the player has won these prizes before
    if (asked.type == int(Reel::DRAW)) won = answer.rewards();
    showWinnings(AppEvent::PROXY_EVERYDAYLOGGIFT_INFO_UPDATE, answer, won);
  });
}

void OpenServerGiftProxy::initSyncData(const Message& snapshot) {
  openServerData_ = fromSnapshot<Snapshot>(snapshot).legionrewardinfo;
}

void OpenServerGiftProxy::resetAttr() { openServerData_.reset(); }

bool OpenServerGiftProxy::takeDayGift(int day) { return requestFree<TAKE_DAY_GIFT>(Day{day}); }

bool OpenServerGiftProxy::askReel(Reel action) {
  if (action == Reel::DRAW) return request<ASK_REEL>(ReelRequest{int(action)});
  query<ASK_REEL>(ReelRequest{int(action)});
  return true;
}

// Another day's gift can be taken. After the last day a reel takes its place, which waits until it is drawn.
void OpenServerGiftProxy::resetCountSyncData() {
  constexpr int giftsAreOver = 2;
  if (!openServerData_ || openServerData_->allDay == kReelWaits) return;

  OpenServerData& gift = *openServerData_;
  int lastDay = int(ConfigDataManager::table(ConfigData::DayLandConfig).size());
  if (gift.allDay == kReelDrawn || gift.allDay >= lastDay) {
    gift.type = giftsAreOver;
    gift.allDay = kReelWaits;
    const std::string screen(Modules::OpenServerGiftModule.name);
    // The gifts' screen has nothing left to show: the reel has one of its own.
    if (gift.isReelNext() && GameUi::current().isModuleShow(screen)) GameUi::current().closeModule({screen});
  } else {
    ++gift.allDay;
    gift.canGet.push_back(gift.allDay);
  }

  notifyScreens();
}

void OpenServerGiftProxy::notifyScreens() {
  MsgCenter::sendNotification(AppEvent::PROXY_OPENSERVERGIFT_INFO_UPDATE);
  proxy<RedPointProxy>().recount(RedPointType::OPEN_GIFT);
}

int OpenServerGiftProxy::countGifts() const {
  if (!openServerData_) return 0;
  const bool isReelWaiting = openServerData_->allDay == kReelWaits;
  return int(openServerData_->canGet.size()) + isReelWaiting;
}
