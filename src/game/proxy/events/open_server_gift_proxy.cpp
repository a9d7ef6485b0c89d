#include "game/proxy/events/open_server_gift_proxy.h"

#include "framework/config_data_manager.h"
#include "game/game_ui.h"
#include "game/modules/events.h"
#include "game/proxy/player/red_point_proxy.h"
#include "game/refusals.h"
#include "game/winnings.h"

namespace {

// What the server is asked.
enum Command { TAKE_DAY_GIFT = 20015, ASK_REEL = 20016 };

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
  proxy<RedPointProxy>().addCounter(RedPointType::OPEN_GIFT, handler(this, &OpenServerGiftProxy::openGiftRedPoint));
  Refusals::keepQuiet(ASK_REEL, {-1});  // the reel's page says that today's draw is over

  onGranted<TAKE_DAY_GIFT>([this](const DayAnswer& answer) {
    if (!openServerData_) return;
    std::erase(openServerData_->canGet, answer.dayNum);
    announce();
  });

  onMessage<ASK_REEL>([this](const ReelAnswer& answer, const ReelRequest& asked) {
    const bool wasDrawnToday = !answer.rewardInfo.empty();
    if (wasDrawnToday && openServerData_) openServerData_->allDay = kReelDrawn;
    proxy<RedPointProxy>().check(RedPointType::OPEN_GIFT);

    const bool isWon = asked.type == int(Reel::DRAW);  // else the player has won them before
    showWinnings(AppEvent::PROXY_EVERYDAYLOGGIFT_INFO_UPDATE, answer,
                 isWon ? answer.rewards() : std::vector<RewardItem>());
  });
}

void OpenServerGiftProxy::initSyncData(const Message& snapshot) {
  openServerData_ = fromSnapshot<Snapshot>(snapshot).legionrewardinfo;
}

void OpenServerGiftProxy::resetAttr() { openServerData_.reset(); }

bool OpenServerGiftProxy::takeDayGift(int day) { return requestFree<TAKE_DAY_GIFT>(Day{day}); }

bool OpenServerGiftProxy::askReel(Reel what) {
  if (what == Reel::DRAW) return request<ASK_REEL>(ReelRequest{int(what)});
  query<ASK_REEL>(ReelRequest{int(what)});
  return true;
}

// Another day's gift can be taken. After the last day a reel takes its place, which waits until it is drawn.
void OpenServerGiftProxy::resetCountSyncData() {
  constexpr int over = 2;
  if (!openServerData_ || openServerData_->allDay == kReelWaits) return;

  OpenServerData& gift = *openServerData_;
  int last = int(ConfigDataManager::table(ConfigData::DayLandConfig).size());
  if (gift.allDay == kReelDrawn || gift.allDay >= last) {
    gift.type = over;
    gift.allDay = kReelWaits;
    const std::string screen(Modules::OpenServerGiftModule.name);
    // The gifts' screen has nothing left to show: the reel has one of its own.
    if (gift.isReelNext() && GameUi::current().isModuleShow(screen)) GameUi::current().closeModule({screen});
  } else {
    gift.canGet.push_back(++gift.allDay);
  }

  announce();
}

void OpenServerGiftProxy::announce() {
  MsgCenter::sendNotification(AppEvent::PROXY_OPENSERVERGIFT_INFO_UPDATE);
  proxy<RedPointProxy>().check(RedPointType::OPEN_GIFT);
}

int OpenServerGiftProxy::openGiftRedPoint() const {
  return openServerData_ ? int(openServerData_->canGet.size()) + (openServerData_->allDay == kReelWaits) : 0;
}
