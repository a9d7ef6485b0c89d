// What the role gets for logging in: a gift on each of the first days, a draw of the reel on each later one. And what it
// has told everybody, which it also reads in its own chat.
#include "framework/config_data_manager.h"
#include "game/game_ui.h"
#include "game/modules.h"
#include "game/proxy/player/red_point_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/social/chat_proxy.h"

namespace {

constexpr int reelWaits = 0, reelDrawn = -1;  // allDay, after the last gift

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
struct Broadcast {
  std::optional<ChatInfo> chatInfo;
  FIELDS(chatInfo)
};

}  // namespace

void RoleProxy::listenToGifts() {
  onNet<20015>([this](const DayAnswer& answer) {
    if (answer.rs != 0 || !openServerData_) return;
    std::erase(openServerData_->canGet, answer.dayNum);
    announceOpenGift();
  });
  onNet<20016>([](const ReelAnswer& answer) {
    MsgCenter::sendNotification(AppEvent::PROXY_EVERYDAYLOGGIFT_INFO_UPDATE, answer);
  });
  // The server tells the other players' chats by itself.
  onNet<140008>([this](const Broadcast& push) {
    if (push.chatInfo && push.chatInfo->playerId == getPlayerId()) proxy<ChatProxy>().addChats({*push.chatInfo});
  });
}

bool RoleProxy::takeDayGift(int day) { return ask<20015>(Day{day}); }
bool RoleProxy::askReel(Reel what) {
  if (what == Reel::DRAW) return ask<20016>(ReelRequest{int(what)});
  look<20016>(ReelRequest{int(what)});
  return true;
}
void RoleProxy::setTigerMachinePoint() {
  if (openServerData_) openServerData_->allDay = reelDrawn;
  proxy<RedPointProxy>().check(RedPointType::OPEN_GIFT);
}

// Another day's gift can be taken. After the last day a reel takes its place, which waits until it is drawn.
void RoleProxy::countLoginDay() {
  constexpr int over = 2;
  if (!openServerData_ || openServerData_->allDay == reelWaits) return;
  OpenServerData& gift = *openServerData_;
  int last = int(ConfigDataManager::table(ConfigData::DayLandConfig).size());
  if (gift.allDay == reelDrawn || gift.allDay >= last) {
    gift.type = over;
    gift.allDay = reelWaits;
    const std::string screen(Modules::OpenServerGiftModule.name);
    if (GameUi::current().isModuleShow(screen)) GameUi::current().closeModule({screen});
  } else {
    gift.canGet.push_back(++gift.allDay);
  }
  announceOpenGift();
}

void RoleProxy::announceOpenGift() {
  MsgCenter::sendNotification(AppEvent::PROXY_OPENSERVERGIFT_INFO_UPDATE);
  proxy<RedPointProxy>().check(RedPointType::OPEN_GIFT);
}
int RoleProxy::openGiftRedPoint() const {
  return openServerData_ ? int(openServerData_->canGet.size()) + (openServerData_->allDay == reelWaits) : 0;
}
