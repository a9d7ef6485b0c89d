// The data proxies: each holds the client's model of one subject, fed by the login snapshot and by what the server
// sends afterwards, and tells the screens of changes through events. There is one of each class:
//
//   int level = proxy<RoleProxy>().getRoleAttrValue(POWER_level);
//
// start/system_proxy.h beside this file is a small whole one.
#pragma once
#include <algorithm>
#include <any>
#include <functional>

#include "framework/remain_times.h"
#include "game/net_channel.h"
#include "platform/core/per_run.h"

// Many answers tell no more than this.
struct ResultAnswer {
  int rs = 0;  // 0: granted
  FIELDS(rs)
};

// Many requests are about one thing: a stronghold, a hero, an offer.
struct WhichOne {
  int64_t id = 0;
  FIELDS(id)
};

// What a lambda takes of a message. One that takes nothing is told when the request was granted.
template <class Call>
struct PartFor;
template <class F, class T>
struct PartFor<void (F::*)(const T&) const> {
  using type = T;
};
template <class F>
struct PartFor<void (F::*)() const> {
  using type = ResultAnswer;
};

class BasicProxy : public Owner {
 public:
  BasicProxy();
  virtual ~BasicProxy();
  BasicProxy(const BasicProxy&) = delete;

  // At login: every proxy reads its part of the snapshot, then every proxy may build on what the others have read.
  virtual void beforeInitSyncData() {}
  virtual void initSyncData(const Message&) { remainTimes_.clear(); }
  virtual void afterInitSyncData(const Message&) {}
  virtual void resetCountSyncData() {}          // a new day
  virtual void onReconnect() { forgetLink(); }  // the next snapshot is on its way
  virtual void resetAttr() { forgetLink(); }    // logout
  virtual void update();                        // every second

  static const std::vector<BasicProxy*>& all();  // that were used in this run
  void syncNetRecv(const NetMessage& message);
  int64_t getRemainTime(const std::string& key) const { return remainTimes_.get(key); }  // seconds, 0 = none
  bool isAsking() const;  // a request that was sent by ask() has no answer yet
  // For taps that lead to such a request, by a question or at once. Who taps in vain for a while hears why.
  bool mayAsk() const;

 protected:
  // In the constructor. The handler takes the part of the message that it needs, as a plain struct, or nothing. For an
  // answer that takes a line or two it is a lambda: onNet<20014>([this](const Tile& push) { ... })
  template <int Command, class P, class T>
  void onNet(void (P::*handler)(const T&)) {
    (void)SchemaUse<Command, Way::S2C, T>::on;
    handlers_[Command] = [this, handler](const Message& m) { (static_cast<P*>(this)->*handler)(m.as<T>()); };
  }
  template <int Command, class P>
  void onNet(void (P::*handler)()) {
    handlers_[Command] = [this, handler](const Message&) { (static_cast<P*>(this)->*handler)(); };
  }
  template <int Command, class F>
  requires requires { &F::operator(); }
  void onNet(F handler) {
    using T = typename PartFor<decltype(&F::operator())>::type;
    (void)SchemaUse<Command, Way::S2C, T>::on;
    handlers_[Command] = [handler = std::move(handler)](const Message& m) { handler(m.as<T>()); };
  }
  // The same for an answer that matters only if the request was granted.
  template <int Command, class P, class T>
  void onGranted(void (P::*handler)(const T&)) {
    (void)SchemaUse<Command, Way::S2C, T>::on;
    handlers_[Command] = [this, handler](const Message& m) {
      if (T answer = m.as<T>(); answer.rs == 0) (static_cast<P*>(this)->*handler)(answer);
    };
  }
  template <int Command, class F>
  requires requires { &F::operator(); }
  void onGranted(F handler) {
    using T = typename PartFor<decltype(&F::operator())>::type;
    (void)SchemaUse<Command, Way::S2C, T>::on;
    handlers_[Command] = [handler = std::move(handler)](const Message& m) {
      T answer = m.as<T>();
      if (answer.rs != 0) return;
      if constexpr (requires { handler(answer); })
        handler(answer);
      else
        handler();
    };
  }
  template <int Command, class T = None>
  static void send(const T& body = {}) {
    ++sent_;
    NetChannel::send<Command>(body);
  }
  // For all that pays or uses something up. Such requests go one at a time: while one has no answer, no other is sent
  // and this is false, so a second tap buys nothing. Any answer frees the way, granted or refused.
  template <int Command, class T = None>
  bool ask(const T& body = {}) {
    return askAbout<Command>(body, body);
  }
  // The same, where the answer's handler has to know more than the request says.
  template <int Command, class S, class T>
  bool askAbout(const S& about, const T& body) {
    if (!beginAsk(Command, about)) return false;
    send<Command>(body);
    return true;
  }
  // For what may go beside others, as upgrades of several buildings do: the caller sees to it that nothing is paid twice.
  template <int Command, class T = None>
  void askBeside(const T& body = {}) {
    beginAskBeside(Command);
    send<Command>(body);
  }
  // For what only looks: a page, a list, a ranking, also what is watched from now on. However often the player comes
  // back to it, it is asked once while the answer is on its way, and never taken for taps that nobody hears.
  template <int Command, class T = None>
  void look(const T& body = {}) const {
    if (beginLook(Command, Message::of(Schemas::typeName(Command, Way::C2S), body).bytes(), body))
      NetChannel::look<Command>(body);
  }
  // Within the answer's handler: the request, or what askAbout() was told. None for what the server says by itself.
  template <class S>
  const S* subject() const {
    return std::any_cast<S>(&answersAbout_);
  }
  // Notes about requests whose answers are lost with the link.
  virtual void forgetRequests() {}
  // A proxy's part of the login snapshot.
  template <class T>
  static T fromSnapshot(const Message& snapshot) {
    (void)SchemaUse<20000, Way::S2C, T>::on;
    return snapshot.as<T>();
  }

  // Starts a countdown; 0 seconds ends it. With a command, `confirm` asks the server when the time is over: once for all
  // countdowns of the command that end together, and again every 3 seconds until they are set anew or ended.
  void pushRemainTime(const std::string& key, int64_t seconds) { remainTimes_.push(key, seconds); }
  template <class P, class D>
  void pushRemainTime(const std::string& key, int64_t seconds, int command, const std::type_identity_t<D>& data,
                      void (P::*confirm)(const std::vector<D>&)) {
    remainTimes_.push(key, seconds, command, data, [this, confirm](const std::vector<std::any>& all) {
      std::vector<D> typed;
      for (const std::any& one : all) typed.push_back(std::any_cast<const D&>(one));
      (static_cast<P*>(this)->*confirm)(typed);
    });
  }
  template <class P>
  void pushRemainTime(const std::string& key, int64_t seconds, int command, void (P::*confirm)()) {
    remainTimes_.push(key, seconds, command, {},
                      [this, confirm](const std::vector<std::any>&) { (static_cast<P*>(this)->*confirm)(); });
  }

 private:
  struct Unanswered {
    enum Kind { LOOKS, BESIDE, PAYS };
    int command;
    std::any about;
    double since;  // s
    Kind kind;
    std::string body = {};  // of a look
    int sentBefore = 0;     // likewise: what was sent since then may have changed the answer
  };
  bool beginAsk(int command, std::any about);
  void beginAskBeside(int command);
  bool beginLook(int command, std::string body, std::any about) const;
  void leaveSilentServer();
  void forgetLink();

  static inline int sent_ = 0;
  RemainTimes remainTimes_;
  mutable std::vector<Unanswered> open_;  // in their order
  std::any answersAbout_;                 // what the answer is about that is being handled
  std::map<int, std::function<void(const Message&)>> handlers_;
};

template <class P>
P& proxy() {
  static PerRun<P> one;
  return *one;
}
