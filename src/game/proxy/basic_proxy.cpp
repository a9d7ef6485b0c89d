#include "game/proxy/basic_proxy.h"

#include <ranges>

#include <fmt/format.h>

#include "game/agreed_price.h"
#include "game/answering.h"
#include "game/game_config.h"
#include "game/say.h"
#include "game/words.h"
#include "platform/core/clock.h"
#include "platform/core/fault.h"
#include "platform/core/log.h"

namespace {

PerRun<std::vector<BasicProxy*>> live;
constexpr double patience = 15;  // s, until a request counts as lost
constexpr double noticed = 0.5;  // s; a player who has to wait for longer is told why his tap does nothing

// A request that follows from an answer counts as asked for when the player asked for that answer.
Cause causeOfAsking() {
  const double asked = Answering::since().value_or(Clock::seconds());
  return {Because::now().isPlayer, asked, {}, asked};
}

// A second request for the same thing waits for the first one's answer, which then counts as asked for just now.
void awaitAnew(auto&& open, int command, std::string_view body) {
  for (auto& one : open)
    if (one.command == command && one.body == body)
      one.cause.askedAt = std::max(one.cause.askedAt, causeOfAsking().askedAt);
}

}  // namespace

PerRun<std::map<int, int>> BasicProxy::laterAnswers_;
PerRun<std::map<int, BasicProxy::Unanswered>> BasicProxy::expected_;

const std::vector<BasicProxy*>& BasicProxy::all() { return *live; }

bool BasicProxy::isAsking() const { return std::ranges::count(open_, Unanswered::PAYS, &Unanswered::kind) > 0; }
bool BasicProxy::isAwaiting() const {
  return std::ranges::any_of(open_, [](const Unanswered& one) { return one.kind != Unanswered::LOOKS; });
}

BasicProxy::BasicProxy() {
  hear(20000, {&typeid(None), false, [this](const Message& snapshot, const void*) {
                 beforeInitSyncData();
                 initSyncData(snapshot);
               }});
  live->push_back(this);
}
BasicProxy::~BasicProxy() { std::erase(*live, this); }

bool BasicProxy::mayAskOrSay() const {
  return isFreeOrSay(std::ranges::find(open_, Unanswered::PAYS, &Unanswered::kind));
}
bool BasicProxy::isFreeOrSay(std::vector<Unanswered>::const_iterator earlier) const {
  if (!GameConfig::run().isConnected) return NetChannel::offerLink(), false;
  if (earlier == open_.end()) return true;
  ++GameConfig::run().heldBack;
  if (Clock::awake() - earlier->since >= noticed && Because::now().isPlayer) say(Words::underWay);
  return false;
}
void BasicProxy::note(int command, Subject about, Unanswered::Kind kind, std::string body) const {
  const Cause& cause = Because::now();
  if (kind != Unanswered::LOOKS) {
    const bool isFirst = std::ranges::count(open_, command, &Unanswered::command) == 0;
    if (isFirst || !cause.isPlayer) agreedPrices->erase(command);  // buildings are raised by themselves, too
    if (cause.isPlayer) (*agreedPrices)[command].push_back(cause.agreed);
  }
  if (!GameConfig::run().isConnected) return;
  open_.push_back({command, std::move(about), Clock::awake(), causeOfAsking(), kind, std::move(body), sent_});
  if (auto later = laterAnswers_->find(command); later != laterAnswers_->end())
    expected_->insert_or_assign(later->second, open_.back());
}
void BasicProxy::hearAsAnswer(std::initializer_list<int> requests, int message) {
  for (int request : requests) laterAnswers_->emplace(request, message);
}
bool BasicProxy::beginAsk(int command, std::string body, Subject about) {
  awaitAnew(open_, command, body);
  awaitAnew(std::views::values(*expected_), command, body);
  if (!mayAskOrSay()) return false;
  note(command, std::move(about), Unanswered::PAYS, std::move(body));
  return true;
}
bool BasicProxy::beginAskGift(int command, std::string body, Subject about) {
  const auto& price = Because::now().agreed;
  if (price && price->isPaid()) return beginAsk(command, std::move(body), std::move(about));  // some have a price
  awaitAnew(open_, command, body);
  auto isSame = [&](const Unanswered& one) { return one.command == command && one.body == body; };
  if (!isFreeOrSay(std::ranges::find_if(open_, isSame))) return false;
  note(command, std::move(about), Unanswered::GIVES, std::move(body));
  return true;
}
bool BasicProxy::beginLook(int command, std::string body, Subject about) const {
  std::erase_if(open_, [](const Unanswered& one) {
    return one.kind == Unanswered::LOOKS && Clock::awake() - one.since >= patience;
  });
  awaitAnew(open_, command, body);
  awaitAnew(std::views::values(*expected_), command, body);
  auto last = std::find_if(open_.rbegin(), open_.rend(), [&](const Unanswered& one) { return one.command == command; });
  if (last != open_.rend() && last->kind == Unanswered::LOOKS && last->body == body && last->sentBefore == sent_)
    return false;
  note(command, std::move(about), Unanswered::LOOKS, std::move(body));
  return true;
}

void BasicProxy::hear(int command, Listening listening) { handlers_[command] = std::move(listening); }

void BasicProxy::syncNetRecv(const NetMessage& message) {
  auto heard = handlers_.find(message.cmdId);
  auto open = std::ranges::find(open_, message.cmdId, &Unanswered::command);
  if (heard == handlers_.end() && open == open_.end()) return;  // each message is told to all models
  std::optional<Unanswered> request;
  if (open != open_.end()) {
    request = std::move(*open);
    open_.erase(open);
  } else if (auto earlier = expected_->extract(message.cmdId)) {
    request = std::move(earlier.mapped());
  }
  int64_t result = message.data.num("rs").value_or(0);
  Because answering(request ? request->cause : Cause{});
  if (heard != handlers_.end()) {
    const Listening& listening = heard->second;
    bool takesRequest = listening.asked != &typeid(None);
    bool fits = !takesRequest || (request && request->about.type == listening.asked);
    if (takesRequest && request && !fits)
      reportFault(fmt::format("{} was asked with {}, its answer's handler takes {}", message.cmdId,
                              request->about.type->name(), listening.asked->name()));
    if (fits && (result == 0 || !listening.isOnlyGranted))
      listening.call(message.data, takesRequest ? request->about.what.get() : nullptr);
  }
  if (result < 0)  // nothing follows
    std::erase_if(*expected_, [&message](const auto& later) { return later.second.command == message.cmdId; });
  if (result >= 0 || !request || request->kind == Unanswered::LOOKS) return;
  Because byItself({.askedAt = Because::now().askedAt});
  askAnew();
}

void BasicProxy::forgetLink() {
  remainTimes_.clear();
  endRequests();
}
void BasicProxy::endRequests() {
  open_.clear();
  expected_->clear();
  forgetRequests();
}

// Drops the silent link, or buttons would stay dead. A new link brings a snapshot, which tells what was granted.
void BasicProxy::leaveSilentServer() {
  auto request = std::ranges::find_if(open_, [](const Unanswered& one) { return one.kind != Unanswered::LOOKS; });
  if (request == open_.end() || Clock::awake() - request->since < patience) return;
  NetChannel::onAutoCloseNet("服务器没有响应");
}

void BasicProxy::update() {
  for (int command : remainTimes_.update(GameConfig::run().isConnected)) {
    logger::error("=========同步请求失败10次了==自动断线====:{}============", command);
    GameConfig::run().lastHeartbeatTime -= 180;  // the heartbeat's watch then drops the link
  }
  leaveSilentServer();
}
