#include "framework/msg_center.h"

#include <algorithm>
#include <unordered_map>

#include <fmt/core.h>

#include "framework/tell_all.h"
#include "platform/core/fault.h"
#include "platform/core/scheduler.h"
#include "platform/core/until_restart.h"

namespace {

class Listeners {
 public:
  explicit Listeners(const std::type_info* payload) : payload_(payload) {}
  const std::type_info* payload() const { return payload_; }

  bool add(const AnyHandler& call) {
    tidy();
    if (find(call)) return false;
    all_.push_back({call});
    return true;
  }
  bool remove(const AnyHandler& call) {
    Entry* entry = find(call);
    if (entry) entry->removed = true;
    tidy();
    return entry;
  }
  void send(const void* payload, const AnyHandler* ofOwner = nullptr) {
    ++walks_;
    for (size_t i = 0; i < all_.size(); ++i)
      if (!all_[i].removed && (!ofOwner || all_[i].call.sameOwner(*ofOwner))) all_[i].call.run(payload);
    --walks_;
    tidy();
  }

 private:
  struct Entry {
    AnyHandler call;
    bool removed = false;
  };
  Entry* find(const AnyHandler& call) {
    auto e = std::find_if(all_.begin(), all_.end(), [&](const Entry& x) { return !x.removed && x.call == call; });
    return e == all_.end() ? nullptr : &*e;
  }
  void tidy() {
    if (walks_ == 0) std::erase_if(all_, [](const Entry& e) { return e.removed || !e.call.alive(); });
  }

  const std::type_info* payload_;
  std::vector<Entry> all_;
  int walks_ = 0;  // sends that are under way: one event may be sent again by its own listener
};

struct EventHash {
  size_t operator()(const AnyEvent& e) const {
    return std::hash<const void*>()(e.constant) ^ std::hash<std::string_view>()(e.call) ^ std::hash<int>()(e.command);
  }
};
struct Delayed {
  AnyEvent event;
  void (*send)(const AnyEvent&);
};

struct State : Owner {
  std::unordered_map<AnyEvent, Listeners, EventHash> lists;
  std::vector<Delayed> delayed;
  Scheduler::Id schedule = 0;
  bool isTaken = false;  // a listener has taken the event that is being sent

  // None when two structs are tied to one command.
  Listeners* at(const AnyEvent& event) {
    Listeners& list = lists.try_emplace(event, event.payload).first->second;
    if (list.payload() == event.payload) return &list;
    reportFault(fmt::format("command {} carries two types", event.command));
    return nullptr;
  }
  void sendDelayed() {
    Scheduler::remove(schedule);
    for (const Delayed& d : std::exchange(delayed, {})) d.send(d.event);
  }
};
UntilRestart<State> state;

}  // namespace

bool MsgCenter::add(const AnyEvent& event, const AnyHandler& listener) {
  Listeners* list = state->at(event);
  return list && list->add(listener);
}

bool MsgCenter::removeEventListener(const AnyEvent& event, const AnyHandler& listener) {
  Listeners* list = state->at(event);
  return list && list->remove(listener);
}

bool MsgCenter::send(const AnyEvent& event, const void* payload) {
  bool isOuterTaken = std::exchange(state->isTaken, false);
  // at() would add a missing list, under a key that points to the event's name. A call from the phone brings its name
  // as a text that is soon gone.
  Listeners* list = state->lists.contains(event) ? state->at(event) : nullptr;
  if (list) list->send(payload);
  return std::exchange(state->isTaken, isOuterTaken);
}

void MsgCenter::take() { state->isTaken = true; }

void MsgCenter::sendLater(const AnyEvent& event, void (*sendEmpty)(const AnyEvent&)) {
  State& s = *state;
  if (s.delayed.empty()) s.schedule = Scheduler::add(handler(&s, &State::sendDelayed));
  for (const Delayed& d : s.delayed)
    if (d.event == event) return;
  s.delayed.push_back({event, sendEmpty});
}

void tellAllExcept(Owner& listener, const AnyEvent& one) {
  std::vector<AnyEvent> events;
  for (auto& [event, list] : state->lists)
    if (list.payload() == &typeid(None) && event != one) events.push_back(event);
  std::ranges::sort(events, {}, &AnyEvent::constant);  // so that the order is the same in each run
  const Handler<void()> anyOfListener = handler(&listener, [] {});
  const None nothing;
  for (const AnyEvent& event : events) state->at(event)->send(&nothing, &anyOfListener);
}
