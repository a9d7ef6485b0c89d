#include "game/proxy/basic_proxy.h"

#include "game/game_config.h"
#include "game/own_questions.h"
#include "platform/core/clock.h"
#include "platform/core/log.h"

namespace {

PerRun<std::vector<BasicProxy*>> live;
PerRun<std::map<const BasicProxy*, double>> asksSince;  // s; those whose request waits for its answer

// Its buttons would stay dead. A new link brings a snapshot, which tells what was granted.
void leaveSilentServer(const BasicProxy* proxy) {
  constexpr double patience = 15;
  if (!proxy->isAsking()) return void(asksSince->erase(proxy));
  auto [since, isNew] = asksSince->try_emplace(proxy, Clock::seconds());
  if (Clock::seconds() - since->second < patience || !GameConfig::run().isConnected) return;
  asksSince->clear();
  NetChannel::onAutoCloseNet("服务器没有响应");
}

}  // namespace

const std::vector<BasicProxy*>& BasicProxy::all() { return *live; }

BasicProxy::BasicProxy() {
  handlers_[20000] = [this](const Message& snapshot) {
    beforeInitSyncData();
    initSyncData(snapshot);
  };
  live->push_back(this);
}
BasicProxy::~BasicProxy() { std::erase(*live, this); }

void BasicProxy::syncNetRecv(const NetMessage& message) {
  if (message.cmdId == asked_) {
    asked_ = 0;
    answersAbout_ = std::exchange(askedAbout_, {});
    asksSince->erase(this);
  }
  auto handler = handlers_.find(message.cmdId);
  if (handler != handlers_.end()) handler->second(message.data);
  answersAbout_.reset();
}

void BasicProxy::forgetLink() {
  remainTimes_.clear();
  asked_ = 0;
  askedAbout_.reset();
  forgetRequests();
}

void BasicProxy::update() {
  OwnQuestions confirmations;
  for (int command : remainTimes_.update(GameConfig::run().isConnected)) {
    logger::error("=========同步请求失败10次了==自动断线====:{}============", command);
    GameConfig::run().lastHeartbeatTime -= 180;  // the heartbeat's watch then drops the link
  }
  leaveSilentServer(this);
}
