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
    listeners_.push_back({call});
    return true;
  }
  bool remove(const AnyHandler& call) {
    Entry* entry = find(call);
    if (entry) entry->isRemoved = true;
    tidy();
    return entry;
  }
  // Calls all listeners, or only those of that handler's owner.
  void send(const void* payload, const AnyHandler* ofOwner = nullptr) {
    ++sendsUnderWay_;
    for (size_t i = 0; i < listeners_.size(); ++i) {
      const bool isMeant = !ofOwner || listeners_[i].call.sameOwner(*ofOwner);
      if (!listeners_[i].isRemoved && isMeant) listeners_[i].call.run(payload);
    }
    --sendsUnderWay_;
    tidy();
  }

 private:
  struct Entry {
    AnyHandler call;
    bool isRemoved = false;
  };
  Entry* find(const AnyHandler& call) {
    auto isSought = [&](const Entry& entry) { return !entry.isRemoved && entry.call == call; };
    auto found = std::ranges::find_if(listeners_, isSought);
    return found == listeners_.end() ? nullptr : &*found;
  }
  void tidy() {
    if (sendsUnderWay_ == 0) std::erase_if(listeners_, [](const Entry& e) { return e.isRemoved || !e.call.alive(); });
  }

  const std::type_info* payload_;
  std::vector<Entry> listeners_;
  int sendsUnderWay_ = 0;  // may be several: a listener may send its own event again
};

struct EventHash {
  size_t operator()(const AnyEvent& e) const {
    return std::hash<const void*>()(e.constant) ^ std::hash<std::string_view>()(e.phoneFunction) ^
           std::hash<int>()(e.command);
  }
};

struct State : Owner {
  std::unordered_map<AnyEvent, Listeners, EventHash> lists;
  std::vector<Event<>> delayed;
  Scheduler::Id schedule = 0;
  bool isTaken = false;  // a listener has taken the event that is being sent

  // None when two structs are tied to one command.
  Listeners* listFor(const AnyEvent& event) {
    Listeners& list = lists.try_emplace(event, event.payload).first->second;
    if (list.payload() == event.payload) return &list;
    reportFault(fmt::format("command {} carries two types", event.command));
    return nullptr;
  }
  void sendDelayed() {
    Scheduler::remove(schedule);
    for (const Event<>& event : std::exchange(delayed, {})) MsgCenter::sendNotification(event);
  }
};
UntilRestart<State> state;

}  // namespace

bool MsgCenter::add(const AnyEvent& event, const AnyHandler& listener) {
  Listeners* list = state->listFor(event);
  return list && list->add(listener);
}

bool MsgCenter::removeEventListener(const AnyEvent& event, const AnyHandler& listener) {
  Listeners* list = state->listFor(event);
  return list && list->remove(listener);
}

bool MsgCenter::send(const AnyEvent& event, const void* payload) {
  // A listener may send another event meanwhile, which mustn't change the answer for this one.
  const bool isOuterTaken = std::exchange(state->isTaken, false);
  // listFor() would add a missing list, under a key that points to the event's name. A call from the phone brings its
  // name as a text that is soon gone.
  Listeners* list = state->lists.contains(event) ? state->listFor(event) : nullptr;
  if (list) list->send(payload);

  const bool isTaken = state->isTaken;
  state->isTaken = isOuterTaken;
  return isTaken;
}

void MsgCenter::take() { state->isTaken = true; }

void MsgCenter::delaySendNotification(const Event<>& event) {
  State& s = *state;
  if (s.delayed.empty()) s.schedule = Scheduler::add(handler(&s, &State::sendDelayed));
  if (std::ranges::count(s.delayed, event) == 0) s.delayed.push_back(event);
}

void tellAllExcept(Owner& listener, const AnyEvent& exception) {
  std::vector<AnyEvent> events;
  for (auto& [event, list] : state->lists)
    if (list.payload() == &typeid(None) && event != exception) events.push_back(event);
  std::ranges::sort(events, {}, &AnyEvent::constant);  // so that the order is the same in each run
  const Handler<void()> anyOfListener = handler(&listener, [] {});
  const None nothing;
  for (const AnyEvent& event : events) state->listFor(event)->send(&nothing, &anyOfListener);
}
