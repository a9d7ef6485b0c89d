#include "game/proxy/basic_proxy.h"

#include <ranges>

#include <fmt/format.h>

#include "framework/look_up.h"
#include "framework/timer_manager.h"
#include "game/agreed_price.h"
#include "game/answering.h"
#include "game/game_config.h"
#include "game/proxy/player/role_proxy.h"
#include "game/say.h"
#include "game/words.h"
#include "platform/core/clock.h"
#include "platform/core/fault.h"
#include "platform/core/log.h"

namespace {

UntilRestart<std::vector<BasicProxy*>> allProxies;
constexpr double kPatience = 15;      // s, until a request counts as lost
constexpr double kNoticedWait = 0.5;  // s; a player who has to wait for longer is told why his tap does nothing

// A request that follows from an answer counts as asked for when the player asked for that answer.
Cause causeOfAsking() {
  const double asked = Answering::lastAsked().value_or(Clock::seconds());
  return {.isPlayer = Cause::now().isPlayer, .lastAsked = asked, .firstAsked = asked};
}

}  // namespace

UntilRestart<std::map<int, int>> BasicProxy::laterAnswers_;
UntilRestart<std::map<int, BasicProxy::Unanswered>> BasicProxy::awaitingLaterAnswer_;

const std::vector<BasicProxy*>& BasicProxy::all() { return *allProxies; }

bool BasicProxy::isRequesting() const {
  return std::ranges::count(unanswered_, Unanswered::PAYS, &Unanswered::kind) > 0;
}

bool BasicProxy::isAwaiting() const {
  return std::ranges::any_of(unanswered_, [](const Unanswered& request) { return request.kind != Unanswered::LOOKS; });
}

BasicProxy::BasicProxy() {
  auto readSnapshot = [this](const Message& snapshot, const std::any*) {
    beforeInitSyncData();
    remainTimes_.clear();
    initSyncData(snapshot);
  };
  addHandler(NetChannel::LOGIN_SNAPSHOT, {&typeid(None), EVERY_RESULT, readSnapshot});
  allProxies->push_back(this);
}

BasicProxy::~BasicProxy() { std::erase(*allProxies, this); }

bool BasicProxy::mayRequestOrSay() const {
  return isUnblockedOrSay(lookUp(unanswered_, Unanswered::PAYS, &Unanswered::kind));
}

// An earlier request, of any model, that may use up items of which the player hasn't enough for both. In place of some
// items the server would then take gold, to which he hasn't agreed. It never takes gold for goods that only the page
// names, so a request for these needn't wait: it goes on with what is left.
const BasicProxy::Unanswered* BasicProxy::findRival(const std::shared_ptr<const AgreedPrice>& price) {
  if (!price || !price->areGoodsNamed) return nullptr;

  for (const RewardItem& needed : price->goods) {
    if (needed.power != GamePowerConfig::Item) continue;
    int64_t left = proxy<RoleProxy>().getRolePowerValue(needed) - needed.num;
    for (const BasicProxy* model : all()) {
      for (const Unanswered& earlier : model->unanswered_) {
        const int64_t used = earlier.price && earlier.price != price ? earlier.price->numOf(needed) : 0;
        left -= used;
        if (used > 0 && left < 0) return &earlier;
      }
    }
  }
  return nullptr;
}

bool BasicProxy::isUnblockedOrSay(const Unanswered* blocking) {
  if (!GameConfig::run().isConnected) {
    NetChannel::offerLink();
    return false;
  }
  if (!blocking) return true;

  ++GameConfig::run().requestsHeldBack;
  if (Clock::secondsAwake() - blocking->since >= kNoticedWait && Cause::now().isPlayer) say(Words::underWay);
  return false;
}

void BasicProxy::noteRequest(int command, std::any about, Unanswered::Kind kind, std::string body) const {
  if (kind != Unanswered::LOOKS && AgreedPrice::onAsked) {  // set only by scripted plays, which check the prices
    const bool isFirst = std::ranges::count(unanswered_, command, &Unanswered::command) == 0;
    AgreedPrice::onAsked(command, isFirst);
  }
  if (!GameConfig::run().isConnected) return;

  unanswered_.push_back({.command = command,
                         .about = std::move(about),
                         .since = Clock::secondsAwake(),
                         .cause = causeOfAsking(),
                         .kind = kind,
                         .body = std::move(body),
                         .sentBefore = sentCount_,
                         .price = kind == Unanswered::LOOKS ? nullptr : Cause::now().agreed});
  if (const int* laterAnswer = lookUp(*laterAnswers_, command))
    awaitingLaterAnswer_->insert_or_assign(*laterAnswer, unanswered_.back());
}

void BasicProxy::hearAsAnswer(std::initializer_list<int> requests, int message) {
  for (int request : requests) laterAnswers_->emplace(request, message);
}

// Looks that wait for too long count as lost: they can be sent again.
void BasicProxy::forgetLostLooks() const {
  std::erase_if(unanswered_, [](const Unanswered& earlier) {
    return earlier.kind == Unanswered::LOOKS && Clock::secondsAwake() - earlier.since >= kPatience;
  });
}

bool BasicProxy::noteIfAllowed(Unanswered::Kind kind, int command, std::string body, std::any about) const {
  const auto& price = Cause::now().agreed;
  if (kind == Unanswered::GIVES && price && price->costsAnything()) kind = Unanswered::PAYS;  // some gifts have a price

  // An earlier request for the same counts as asked for just now: the player waits for its answer.
  auto isSame = [&](const Unanswered& earlier) { return earlier.command == command && earlier.body == body; };
  auto renewIfSame = [&](Unanswered& earlier) {
    if (isSame(earlier)) earlier.cause.lastAsked = std::max(earlier.cause.lastAsked, causeOfAsking().lastAsked);
  };
  std::ranges::for_each(unanswered_, renewIfSame);
  std::ranges::for_each(std::views::values(*awaitingLaterAnswer_), renewIfSame);

  // Whether the answer to the last look will serve for this one, too.
  auto isLookUnderWay = [&] {
    auto last = std::ranges::find(std::views::reverse(unanswered_), command, &Unanswered::command);
    return last != unanswered_.rend() && last->kind == Unanswered::LOOKS && isSame(*last) &&
           last->sentBefore == sentCount_;
  };

  bool isAllowed = false;
  if (kind == Unanswered::PAYS) {
    isAllowed = mayRequestOrSay() && isUnblockedOrSay(findRival(price));
  } else if (kind == Unanswered::GIVES) {
    auto same = std::ranges::find_if(unanswered_, isSame);
    isAllowed = isUnblockedOrSay(same == unanswered_.end() ? nullptr : &*same);
  } else {
    forgetLostLooks();
    isAllowed = !isLookUnderWay();
  }
  if (isAllowed) noteRequest(command, std::move(about), kind, std::move(body));
  return isAllowed;
}

void BasicProxy::addHandler(int command, AnswerHandler handler) {
  if (!handlers_.emplace(command, std::move(handler)).second) reportFault(fmt::format("{} has two handlers", command));
}

void BasicProxy::syncNetRecv(const NetMessage& message) {
  auto handler = handlers_.find(message.cmdId);
  auto answered = std::ranges::find(unanswered_, message.cmdId, &Unanswered::command);
  // Every model gets each message.
  if (handler == handlers_.end() && answered == unanswered_.end()) return;

  std::optional<Unanswered> request;
  if (answered != unanswered_.end()) {
    request = std::move(*answered);
    unanswered_.erase(answered);
  } else if (auto earlier = awaitingLaterAnswer_->extract(message.cmdId)) {
    request = std::move(earlier.mapped());
  }

  int64_t result = message.data.num("rs").value_or(0);
  ScopedCause answering(request ? request->cause : Cause{});
  if (handler != handlers_.end()) {
    const auto& [askedType, results, call] = handler->second;
    const bool takesRequest = *askedType != typeid(None);
    const std::any* asked = request && request->about.type() == *askedType ? &request->about : nullptr;
    if (takesRequest && request && !asked) {
      reportFault(fmt::format("{} was asked with {}, its answer's handler takes {}", message.cmdId,
                              request->about.type().name(), askedType->name()));
    }
    const bool isResultHandled = result == 0 || results == EVERY_RESULT;
    if ((asked || !takesRequest) && isResultHandled) call(message.data, asked);
  }
  if (result >= 0) return;

  // A refused request brings no later message either, such as a fight's report.
  std::erase_if(*awaitingLaterAnswer_, [&message](const auto& entry) { return entry.second.command == message.cmdId; });
  if (!request || request->kind == Unanswered::LOOKS) return;

  ScopedCause notByPlayer({.lastAsked = Cause::now().lastAsked});
  onRefused();
}

void BasicProxy::askWhenOver(const std::string& key, int64_t seconds, const Handler<void()>& ask) {
  constexpr int delay = 500;                           // ms
  const int64_t left = std::max<int64_t>(0, seconds);  // some servers say -1 where no state follows
  pushRemainTime(key, left, handler(this, [ask] { TimerManager::addOnce(delay, ask); }));
}

void BasicProxy::endCountdownsAndRequests() {
  remainTimes_.clear();
  endRequests();
}

void BasicProxy::endRequests() {
  unanswered_.clear();
  awaitingLaterAnswer_->clear();
  forgetRequests();
}

// Drops the silent link, or buttons would stay dead. A new link brings a snapshot, which tells what was granted.
void BasicProxy::leaveSilentServer() {
  auto oldest =
      std::ranges::find_if(unanswered_, [](const Unanswered& request) { return request.kind != Unanswered::LOOKS; });
  if (oldest == unanswered_.end() || Clock::secondsAwake() - oldest->since < kPatience) return;
  NetChannel::onAutoCloseNet("服务器没有响应");
}

void BasicProxy::everySecond() {
  const std::vector<int> unconfirmed = remainTimes_.update(GameConfig::run().isConnected);
  for (int command : unconfirmed) logger::error("=========同步请求失败10次了==自动断线====:{}============", command);
  if (!unconfirmed.empty()) NetChannel::onAutoCloseNet();
  leaveSilentServer();
  update();
}
