// The data proxies: each holds the client's model of one subject, fed by the login snapshot and by what the server
// sends afterwards, and tells the screens of changes through events. There is one of each class:
//
//   int level = proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_level);
//
// start/system_proxy.h beside this file is a small whole one.
#pragma once
#include <algorithm>
#include <any>
#include <functional>

#include "framework/remain_times.h"
#include "game/net_channel.h"
#include "platform/core/cause.h"
#include "platform/core/until_restart.h"

// Many answers tell no more than this.
struct ResultAnswer {
  int rs = 0;  // the result. 0: granted; below 0: refused, and the player has been told why
  FIELDS(rs)
};

// Many requests are about one thing: a stronghold, a hero, an offer.
struct IdRequest {
  int64_t id = 0;
  FIELDS(id)
};

// What an answer's handler takes: the part of the answer that it needs, and what was asked. Either may be missing.
// `Class` is the proxy that has the handler.
template <class F>
struct HandlerOf : HandlerOf<decltype(&F::operator())> {};
template <class C>
struct HandlerOf<void (C::*)()> {
  using Class = C;
  using Answer = None;
  using Asked = None;
};
template <class C, class A>
struct HandlerOf<void (C::*)(const A&)> : HandlerOf<void (C::*)()> {
  using Answer = A;
};
template <class C, class A, class Q>
struct HandlerOf<void (C::*)(const A&, Q)> : HandlerOf<void (C::*)()> {
  using Answer = A;
  using Asked = std::remove_cvref_t<Q>;
};
template <class C, class... Parts>
struct HandlerOf<void (C::*)(Parts...) const> : HandlerOf<void (C::*)(Parts...)> {};

class BasicProxy : public Owner {
 public:
  BasicProxy();
  virtual ~BasicProxy();
  BasicProxy(const BasicProxy&) = delete;

  // At each login, also after a lost link: every proxy puts its part of the snapshot in place of what it knew. Then
  // each may build on what the others have read.
  virtual void beforeInitSyncData() {}
  virtual void initSyncData(const Message&) {}
  virtual void afterInitSyncData(const Message&) {}
  virtual void resetCountSyncData() {}  // a new day has begun
  virtual void onReconnect() {}         // the link is back, and the next snapshot on its way
  virtual void resetAttr() {}           // forgets everything; called when the player has logged out
  virtual void update() {}              // called every second

  // The game calls these three, and they call the last three above. Before that they see to countdowns and requests, so
  // that no proxy has to do it itself.
  void reconnect() {
    endCountdownsAndRequests();
    onReconnect();
  }
  void forgetAll() {
    endCountdownsAndRequests();
    resetAttr();
  }
  void everySecond();

  void endRequests();  // forgets all requests: their answers are lost with the link

  static const std::vector<BasicProxy*>& all();  // all that exist: each is made when it is first used
  void syncNetRecv(const NetMessage& message);
  int64_t getRemainTime(const std::string& key) const { return remainTimes_.get(key); }  // seconds; 0: no countdown
  bool isRequesting() const;  // a request that was sent by request() has no answer yet
  bool isAwaiting() const;    // any request but a query() has no answer yet
  // Whether request() would send a request now: it doesn't while an earlier one of this model has no answer. For taps
  // that lead to a request, at once or after a question. If it wouldn't, a player who has waited for more than a moment
  // is told why, and one without a link is offered a new one. Nothing is said about what the client asks by itself
  // (cause.h).
  bool mayRequestOrSay() const;

 protected:
  // To be called in the constructor: what to do with each message of a command, whether it answers a request or comes by
  // itself. The handler is one of the proxy's own functions, or a lambda for a line or two. It takes the part of the
  // message that it needs, as a plain struct, or nothing:
  //
  //   onMessage<CITY_MOVED>([this](const WorldTile& to) { ... });
  //
  // A handler that also takes what was asked is called for answers only:
  //
  //   onGranted<PLACE_HERO>([this](const ResultAnswer&, const HeroPlace& asked) { ... });
  //
  // A proxy lists the messages of its subject by name: enum Command { PLACE_HERO = 300000, ... };
  // The list is public, since other proxies, the stand-in server and tests speak of the same messages.
  template <int command, class F>
  void onMessage(F call) {
    addHandler<command>(std::move(call), EVERY_RESULT);
  }
  // The same, but only for messages whose `rs` is 0 or missing.
  template <int command, class F>
  void onGranted(F call) {
    addHandler<command>(std::move(call), GRANTED_ONLY);
  }
  // Also to be called in the constructor. `message` isn't an answer, but the server sends it because of one of these
  // requests, as it sends the report of a fight. It is handled as if it answered the last of them.
  static void hearAsAnswer(std::initializer_list<int> requests, int message);
  template <int command, class T = None>
  static void send(const T& body = {}) {
    ++sentCount_;
    NetChannel::send<command>(body);
  }
  // For requests that pay or use something up. They go one at a time: while one has no answer, no other is sent, so a
  // second tap buys nothing. After any answer, granted or refused, the next one can go. It also waits for a request of
  // another model that may use up the same items, if there aren't enough for both. Returns whether it was sent, as all
  // functions here do that may hold a request back.
  template <int command, class T = None>
  bool request(const T& body = {}) {
    return requestWithContext<command>(body, body);
  }
  // The same, where the answer's handler has to know more than the request says: it is handed `about`.
  template <int command, class S, class T>
  bool requestWithContext(const S& about, const T& body) {
    if (!noteIfAllowed<command>(Unanswered::PAYS, about, body)) return false;
    send<command>(body);
    return true;
  }
  // For requests that only give something, like a reward or a blessing. Nothing is paid, so the player can take the
  // next thing before the answer comes; only the same thing isn't asked for twice. If the request also holds a choice,
  // pass the request without it as the third parameter: that tells which thing it is. If the player has agreed to a
  // price after all, the request goes like one of request().
  template <int command, class T = None>
  bool requestFree(const T& body = {}) {
    return requestFreeWithContext<command>(body, body);
  }
  template <int command, class S, class T>
  bool requestFreeWithContext(const S& about, const T& body) {
    return requestFreeWithContext<command>(about, body, body);
  }
  template <int command, class S, class T>
  bool requestFreeWithContext(const S& about, const T& body, const std::type_identity_t<T>& thing) {
    if (!noteIfAllowed<command>(Unanswered::GIVES, about, thing)) return false;
    send<command>(body);
    return true;
  }
  // For requests that may wait for their answers together, like upgrades of several buildings. The caller has to see to
  // it that nothing is paid twice.
  template <int command, class T = None>
  void requestInParallel(const T& body = {}) {
    requestInParallelWithContext<command>(body, body);
  }
  template <int command, class S, class T>
  void requestInParallelWithContext(const S& about, const T& body) {
    noteRequest(command, about, Unanswered::PARALLEL);
    send<command>(body);
  }
  // For requests that only look at something: a page, a list, a ranking, or news from now on. While the answer is on
  // its way the same isn't asked again, however often the player comes back to it. However many pile up, they don't end
  // the link (NetChannel::query).
  template <int command, class T = None>
  void query(const T& body = {}) const {
    queryWithContext<command>(body, body);
  }
  template <int command, class S, class T>
  void queryWithContext(const S& about, const T& body) const {
    if (noteIfAllowed<command>(Unanswered::LOOKS, about, body)) NetChannel::query<command>(body);
  }
  // Called when the server has refused what this model had offered: the model is out of date. Proxies ask anew for
  // whatever state the server tells on request.
  virtual void onRefused() {}
  // Called when the answers are lost with the link. Proxies drop what they have noted about their requests.
  virtual void forgetRequests() {}
  // A proxy's part of the login snapshot.
  template <class T>
  static T fromSnapshot(const Message& snapshot) {
    // So that a test compares T with the message's schema.
    (void)SchemaUse<NetChannel::LOGIN_SNAPSHOT, Way::S2C, T>::on;
    return snapshot.as<T>();
  }

  // Starts a countdown, or removes it if there are no seconds left. When the time is over, `onEnd` is called once.
  void pushRemainTime(const std::string& key, int64_t seconds, const Handler<void()>& onEnd = {}) {
    remainTimes_.push(key, seconds, onEnd);
  }
  void removeRemainTime(const std::string& key) { remainTimes_.remove(key); }
  // Starts a countdown to the end of a state that the server changes by itself. `ask` asks for the next state. It is called
  // half a second after the end, so that the server has gone on by then.
  void askWhenOver(const std::string& key, int64_t seconds, const Handler<void()>& ask);
  // For an end that the server has to confirm: `confirm` asks it with this command, once for all countdowns of the
  // command that end together, and again every 3 seconds until they are set anew or removed. If the server never
  // answers, the client drops the link.
  template <class P, class D>
  void pushRemainTime(const std::string& key, int64_t seconds, int command, const std::type_identity_t<D>& data,
                      void (P::*confirm)(const std::vector<D>&)) {
    remainTimes_.push(key, seconds, command, data, [this, confirm](const std::vector<std::any>& ended) {
      std::vector<D> dataOfEnded;
      for (const std::any& countdown : ended) dataOfEnded.push_back(std::any_cast<const D&>(countdown));
      (static_cast<P*>(this)->*confirm)(dataOfEnded);
    });
  }
  template <class P>
  void pushRemainTime(const std::string& key, int64_t seconds, int command, void (P::*confirm)()) {
    remainTimes_.push(key, seconds, command, {},
                      [this, confirm](const std::vector<std::any>&) { (static_cast<P*>(this)->*confirm)(); });
  }

 private:
  struct Unanswered {
    enum Kind { LOOKS, PARALLEL, GIVES, PAYS };
    int command;
    std::any about;  // what its answer's handler has to know
    double since;    // s, by Clock::secondsAwake
    Cause cause;     // tells when the player asked: before `since` if another answer has led to this request
    Kind kind;
    std::string body = {};  // LOOKS, PAYS: the whole request; GIVES: the thing that is taken
    // How many requests were sent before this one. Those sent since may have changed what a look would show.
    int sentBefore = 0;
    std::shared_ptr<const AgreedPrice> price = {};  // to which the player has agreed; null: none
  };
  enum Results : bool { EVERY_RESULT, GRANTED_ONLY };
  struct AnswerHandler {
    const std::type_info* askedType;  // of what the handler needs to know of the request
    Results results;                  // those for which it is called
    std::function<void(const Message& answer, const std::any* asked)> call;
  };
  template <int command, class F>
  void addHandler(F call, Results results) {
    using H = HandlerOf<F>;
    using Answer = typename H::Answer;
    using Asked = typename H::Asked;
    (void)SchemaUse<command, Way::S2C, Answer>::on;
    auto run = [&] {
      if constexpr (std::is_member_function_pointer_v<F>) {
        return [self = static_cast<typename H::Class*>(this), call](const auto&... parts) { (self->*call)(parts...); };
      } else {
        return std::move(call);
      }
    }();
    auto unpackAndRun = [run = std::move(run)](const Message& answer, const std::any* asked) {
      if constexpr (!std::is_same_v<Asked, None>) {
        run(answer.as<Answer>(), *std::any_cast<Asked>(asked));
      } else if constexpr (!std::is_same_v<Answer, None>) {
        run(answer.as<Answer>());
      } else {
        run();
      }
    };
    addHandler(command, {&typeid(Asked), results, std::move(unpackAndRun)});
  }
  void addHandler(int command, AnswerHandler handler);
  void noteRequest(int command, std::any about, Unanswered::Kind kind, std::string body = {}) const;
  static bool isUnblockedOrSay(const Unanswered* blocking);  // `blocking`: the request that is in the way; null: none
  static const Unanswered* findRival(const std::shared_ptr<const AgreedPrice>& price);
  // Whether a request can be sent now, or has to wait for the answer to an earlier one. If it can, it is noted as sent.
  template <int command, class S, class T>
  bool noteIfAllowed(Unanswered::Kind kind, const S& about, const T& thing) const {
    return noteIfAllowed(kind, command, Message::of(Schemas::typeName(command, Way::C2S), thing).bytes(), about);
  }
  bool noteIfAllowed(Unanswered::Kind kind, int command, std::string body, std::any about) const;
  void forgetLostLooks() const;
  void leaveSilentServer();
  void endCountdownsAndRequests();

  static inline int sentCount_ = 0;  // how many requests all models have sent
  // What hearAsAnswer was told: the later message, by the request's command.
  static UntilRestart<std::map<int, int>> laterAnswers_;
  // The requests whose later message hasn't come yet, by that message.
  static UntilRestart<std::map<int, Unanswered>> awaitingLaterAnswer_;
  RemainTimes remainTimes_;
  mutable std::vector<Unanswered> unanswered_;  // the oldest first
  std::map<int, AnswerHandler> handlers_;       // by command
};

template <class P>
P& proxy() {
  static UntilRestart<P> instance;
  return *instance;
}
