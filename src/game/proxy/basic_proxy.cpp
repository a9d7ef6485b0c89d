#include "game/proxy/basic_proxy.h"

#include <ranges>

#include <fmt/format.h>

#include "framework/look_up.h"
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

UntilRestart<std::vector<BasicProxy*>> live;  // all that exist
constexpr double kPatience = 15;              // s, until a request counts as lost
constexpr double kNoticedWait = 0.5;          // s; a player who has to wait for longer is told why his tap does nothing

// A request that follows from an answer counts as asked for when the player asked for that answer.
Cause causeOfAsking() {
  const double asked = Answering::lastAsked().value_or(Clock::seconds());
  return {.isPlayer = Cause::now().isPlayer, .lastAsked = asked, .firstAsked = asked};
}

}  // namespace

UntilRestart<std::map<int, int>> BasicProxy::laterAnswers_;
UntilRestart<std::map<int, BasicProxy::Unanswered>> BasicProxy::expected_;

const std::vector<BasicProxy*>& BasicProxy::all() { return *live; }

bool BasicProxy::isRequesting() const { return std::ranges::count(open_, Unanswered::PAYS, &Unanswered::kind) > 0; }

bool BasicProxy::isAwaiting() const {
  return std::ranges::any_of(open_, [](const Unanswered& one) { return one.kind != Unanswered::LOOKS; });
}

BasicProxy::BasicProxy() {
  constexpr int loginSnapshot = 20000;
  hear(loginSnapshot, {&typeid(None), EVERY, [this](const Message& snapshot, const std::any*) {
                         beforeInitSyncData();
                         remainTimes_.clear();
                         initSyncData(snapshot);
                       }});
  live->push_back(this);
}

BasicProxy::~BasicProxy() { std::erase(*live, this); }

bool BasicProxy::mayRequestOrSay() const { return isFreeOrSay(lookUp(open_, Unanswered::PAYS, &Unanswered::kind)); }

// An earlier request, of any model, that may use up items of which the player hasn't enough for both. For some of them the
// server would take gold then, to which he hasn't agreed. It never does for goods that only the page tells: such a request
// goes on with what is left.
const BasicProxy::Unanswered* BasicProxy::findRival(const std::shared_ptr<const AgreedPrice>& price) {
  if (!price || !price->areGoodsNamed) return nullptr;

  for (const RewardItem& needed : price->goods) {
    if (needed.power != GamePowerConfig::Item) continue;
    int64_t left = proxy<RoleProxy>().getRolePowerValue(needed) - needed.num;
    for (const BasicProxy* model : all()) {
      for (const Unanswered& earlier : model->open_) {
        const int64_t used = earlier.price && earlier.price != price ? earlier.price->numOf(needed) : 0;
        left -= used;
        if (used > 0 && left < 0) return &earlier;
      }
    }
  }
  return nullptr;
}

bool BasicProxy::isFreeOrSay(const Unanswered* earlier) {
  if (!GameConfig::run().isConnected) {
    NetChannel::offerLink();
    return false;
  }
  if (!earlier) return true;

  ++GameConfig::run().requestsHeldBack;
  if (Clock::secondsAwake() - earlier->since >= kNoticedWait && Cause::now().isPlayer) say(Words::underWay);
  return false;
}

void BasicProxy::note(int command, std::any about, Unanswered::Kind kind, std::string body) const {
  if (kind != Unanswered::LOOKS && AgreedPrice::onAsked) {  // set only by scripted plays, which check the prices
    const bool isFirst = std::ranges::count(open_, command, &Unanswered::command) == 0;
    AgreedPrice::onAsked(command, isFirst);
  }
  if (!GameConfig::run().isConnected) return;

  open_.push_back({command, std::move(about), Clock::secondsAwake(), causeOfAsking(), kind, std::move(body), sent_,
                   kind == Unanswered::LOOKS ? nullptr : Cause::now().agreed});
  if (auto later = laterAnswers_->find(command); later != laterAnswers_->end())
    expected_->insert_or_assign(later->second, open_.back());
}

void BasicProxy::hearAsAnswer(std::initializer_list<int> requests, int message) {
  for (int request : requests) laterAnswers_->emplace(request, message);
}

bool BasicProxy::begin(Unanswered::Kind kind, int command, std::string body, std::any about) const {
  const auto& price = Cause::now().agreed;
  if (kind == Unanswered::GIVES && price && price->costsAnything()) kind = Unanswered::PAYS;  // some gifts have a price

  // An earlier request for the same counts as asked for just now: the player waits for its answer.
  auto isSame = [&](const Unanswered& earlier) { return earlier.command == command && earlier.body == body; };
  auto renewIfSame = [&](Unanswered& earlier) {
    if (isSame(earlier)) earlier.cause.lastAsked = std::max(earlier.cause.lastAsked, causeOfAsking().lastAsked);
  };
  std::ranges::for_each(open_, renewIfSame);
  std::ranges::for_each(std::views::values(*expected_), renewIfSame);

  // Whether the answer to the last look can't serve for this one, too. Looks that wait for too long count as lost.
  auto isNewLook = [&] {
    std::erase_if(open_, [](const Unanswered& earlier) {
      return earlier.kind == Unanswered::LOOKS && Clock::secondsAwake() - earlier.since >= kPatience;
    });
    auto last = std::ranges::find(std::views::reverse(open_), command, &Unanswered::command);
    return last == open_.rend() || last->kind != Unanswered::LOOKS || !isSame(*last) || last->sentBefore != sent_;
  };

  bool isFree = false;
  if (kind == Unanswered::PAYS) {
    isFree = mayRequestOrSay() && isFreeOrSay(findRival(price));
  } else if (kind == Unanswered::GIVES) {
    auto same = std::ranges::find_if(open_, isSame);
    isFree = isFreeOrSay(same == open_.end() ? nullptr : &*same);
  } else {
    isFree = isNewLook();
  }
  if (isFree) note(command, std::move(about), kind, std::move(body));
  return isFree;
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
  ScopedCause answering(request ? request->cause : Cause{});
  if (heard != handlers_.end()) {
    const Listening& listening = heard->second;
    const bool takesRequest = *listening.asked != typeid(None);
    const std::any* asked = request && request->about.type() == *listening.asked ? &request->about : nullptr;
    if (takesRequest && request && !asked) {
      reportFault(fmt::format("{} was asked with {}, its answer's handler takes {}", message.cmdId,
                              request->about.type().name(), listening.asked->name()));
    }
    if ((asked || !takesRequest) && (result == 0 || listening.heard == EVERY)) listening.call(message.data, asked);
  }
  if (result >= 0) return;

  // A refused request brings no later message either, such as a fight's report.
  std::erase_if(*expected_, [&message](const auto& later) { return later.second.command == message.cmdId; });
  if (!request || request->kind == Unanswered::LOOKS) return;

  ScopedCause byItself({.lastAsked = Cause::now().lastAsked});
  onRefused();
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
  if (request == open_.end() || Clock::secondsAwake() - request->since < kPatience) return;
  NetChannel::onAutoCloseNet("服务器没有响应");
}

void BasicProxy::everySecond() {
  for (int command : remainTimes_.update(GameConfig::run().isConnected)) {
    logger::error("=========同步请求失败10次了==自动断线====:{}============", command);
    constexpr int longAgo = 180;  // s: the watch on the heartbeat then drops the link
    GameConfig::run().lastHeartbeatTime -= longAgo;
  }
  leaveSilentServer();
  update();
}
