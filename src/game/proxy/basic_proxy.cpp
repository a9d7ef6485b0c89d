#include "game/proxy/basic_proxy.h"

#include "game/game_config.h"
#include "game/own_questions.h"
#include "game/say.h"
#include "platform/core/clock.h"
#include "platform/core/log.h"

namespace {

PerRun<std::vector<BasicProxy*>> live;
constexpr double patience = 15;  // s, until a request counts as lost
constexpr double noticed = 0.5;  // s, after which who taps in vain wants to know why

}  // namespace

const std::vector<BasicProxy*>& BasicProxy::all() { return *live; }

bool BasicProxy::isAsking() const { return std::ranges::count(open_, Unanswered::PAYS, &Unanswered::kind) > 0; }

BasicProxy::BasicProxy() {
  handlers_[20000] = [this](const Message& snapshot) {
    beforeInitSyncData();
    initSyncData(snapshot);
  };
  live->push_back(this);
}
BasicProxy::~BasicProxy() { std::erase(*live, this); }

bool BasicProxy::mayAsk() const {
  auto earlier = std::ranges::find(open_, Unanswered::PAYS, &Unanswered::kind);
  if (earlier == open_.end()) return true;
  if (Clock::seconds() - earlier->since >= noticed) say(280010);
  return false;
}
bool BasicProxy::beginAsk(int command, std::any about) {
  if (!mayAsk()) return false;
  open_.push_back({command, std::move(about), Clock::seconds(), Unanswered::PAYS});
  return true;
}
void BasicProxy::beginAskBeside(int command) { open_.push_back({command, {}, Clock::seconds(), Unanswered::BESIDE}); }
bool BasicProxy::beginLook(int command, std::string body, std::any about) const {
  std::erase_if(open_, [](const Unanswered& one) {
    return one.kind == Unanswered::LOOKS && Clock::seconds() - one.since >= patience;
  });
  auto last = std::find_if(open_.rbegin(), open_.rend(), [&](const Unanswered& one) { return one.command == command; });
  if (last != open_.rend() && last->kind == Unanswered::LOOKS && last->body == body && last->sentBefore == sent_)
    return false;
  open_.push_back({command, std::move(about), Clock::seconds(), Unanswered::LOOKS, std::move(body), sent_});
  return true;
}

void BasicProxy::syncNetRecv(const NetMessage& message) {
  if (auto request = std::ranges::find(open_, message.cmdId, &Unanswered::command); request != open_.end()) {
    answersAbout_ = std::move(request->about);
    open_.erase(request);
  }
  auto handler = handlers_.find(message.cmdId);
  if (handler != handlers_.end()) handler->second(message.data);
  answersAbout_.reset();
}

void BasicProxy::forgetLink() {
  remainTimes_.clear();
  open_.clear();
  forgetRequests();
}

// Its buttons would stay dead. A new link brings a snapshot, which tells what was granted.
void BasicProxy::leaveSilentServer() {
  auto request = std::ranges::find_if(open_, [](const Unanswered& one) { return one.kind != Unanswered::LOOKS; });
  if (request == open_.end() || Clock::seconds() - request->since < patience || !GameConfig::run().isConnected) return;
  request->since = Clock::seconds();
  NetChannel::onAutoCloseNet("服务器没有响应");
}

void BasicProxy::update() {
  OwnQuestions confirmations;
  for (int command : remainTimes_.update(GameConfig::run().isConnected)) {
    logger::error("=========同步请求失败10次了==自动断线====:{}============", command);
    GameConfig::run().lastHeartbeatTime -= 180;  // the heartbeat's watch then drops the link
  }
  leaveSilentServer();
}
