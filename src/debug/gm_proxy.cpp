#include "debug/gm_proxy.h"

#include "framework/app_event.h"
#include "framework/timer_manager.h"
#include "game/game_config.h"
#include "game/game_ui.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/social/chat_proxy.h"
#include "platform/core/log.h"

namespace {

struct WorldLine {
  std::string context;
  int type = 1, contextType = 1;  // 1 and 1: a text for the world
  FIELDS(context, type, contextType)
};
struct HeardLines {
  struct Line {
    Id playerId;
    FIELDS(playerId)
  };
  std::vector<Line> chats;
  FIELDS(chats)
};

}  // namespace

GmProxy::GmProxy() {
  // What others say in the world chat comes by the same command, but isn't the answer to the last line.
  onMessage<ChatProxy::SAY>([this](const HeardLines& message) {
    auto isOwn = [](const HeardLines::Line& line) { return line.playerId == proxy<RoleProxy>().getPlayerId(); };
    const bool isAnswer = message.chats.empty() || std::ranges::any_of(message.chats, isOwn);
    if (isAnswer) sendNext();
  });
  MsgCenter::addEventListener(AppEvent::SCENE_ENTER_EVENT, handler(this, &GmProxy::sendNext));
}

void GmProxy::resetAttr() { lines_.clear(); }

void GmProxy::sendGm(const GmLines& lines) {
  if (GameUi::current().getState() != GameStates::Scene)
    return GameUi::current().showSysMessage("进入游戏后才能发送命令");
  lines_.insert(lines_.end(), lines.begin(), lines.end());
  sendNext();
}

void GmProxy::sendNext() {
  const RunState& run = GameConfig::run();
  if (lines_.empty() || isRequesting() || !run.isConnected || !run.isInitRoleInfo) return;
  if (lines_.front() == closeNetLine) return closeNet();

  const std::string line = std::move(lines_.front());
  lines_.pop_front();
  logger::info("=====================\n     发送命令: {}\n======================================================",
               line);
  GameUi::current().showSysMessage("发送命令: " + line);
  request<ChatProxy::SAY>(WorldLine{line});
}

void GmProxy::closeNet() {
  GameUi::current().showSysMessage("重连后生效");
  constexpr double pause = 500;  // ms
  TimerManager::addOnce(pause, handler(this, &GmProxy::dropLink));
}

void GmProxy::dropLink() {
  if (!lines_.empty() && lines_.front() == closeNetLine) lines_.pop_front();
  if (GameConfig::run().isConnected) NetChannel::onAutoCloseNet();
}
