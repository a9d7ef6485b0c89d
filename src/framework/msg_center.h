// The bus that carries every notification inside the client.
//
//   inline constexpr Event<BuildingInfo> PROXY_BUILDING_UPDATE;   // beside the record
//
//   MsgCenter::addEventListener(AppEvent::PROXY_BUILDING_UPDATE, handler(this, &X::onBuilding));
//   MsgCenter::sendNotification(AppEvent::PROXY_BUILDING_UPDATE, building);
//
// A listener may leave out the payload. It ends with its owner; nobody has to remove it.
#pragma once
#include <string_view>

#include "platform/core/handler.h"

// An event whatever it carries: for code that keeps lists of events and their listeners.
struct AnyEvent {
  const std::type_info* payload;
  // Where the event is declared: its copies keep that, and so are the same event. Null for the two kinds below.
  const void* constant;
  std::string_view phoneFunction;  // the name of an event that the phone's own side sends
  int command = 0;                 // the command of a message that the server sends
  bool operator==(const AnyEvent& other) const {
    return constant == other.constant && phoneFunction == other.phoneFunction && command == other.command;
  }
};

template <class P = None>
struct Event : AnyEvent {
  using Listener = Handler<void(const P&)>;
  constexpr Event() : AnyEvent{&typeid(P), this, {}} {}

 protected:
  constexpr explicit Event(std::string_view phoneFunction, int command = 0)
      : AnyEvent{&typeid(P), nullptr, phoneFunction, command} {}
};

// A server message that arrived, by its command.
template <class P>
struct NetEvent : Event<P> {
  constexpr explicit NetEvent(int command) : Event<P>("", command) {}
};

class MsgCenter {
 public:
  // False when the same listener is already there.
  template <class P>
  static bool addEventListener(const Event<P>& event, const typename Event<P>::Listener& listener) {
    return add(event, listener);
  }
  static bool removeEventListener(const AnyEvent& event, const AnyHandler& listener);

  // Calls the listeners now, in the order they were added. One removed meanwhile is not called any more, one
  // added meanwhile is called last.
  template <class P>
  static void sendNotification(const Event<P>& event, const std::type_identity_t<P>& payload = {}) {
    send(event, &payload);
  }

  // Like sendNotification(), but returns whether a listener has called take().
  template <class P>
  static bool offer(const Event<P>& event, const std::type_identity_t<P>& payload = {}) {
    return send(event, &payload);
  }
  // For a listener that sees to what is offered, so that the sender needn't.
  static void take();

  // Calls the listeners on the next frame, once, however often it was asked for until then.
  static void delaySendNotification(const Event<>& event);

  // The untyped core. The listener must take what the event carries.
  static bool add(const AnyEvent& event, const AnyHandler& listener);

 private:
  static bool send(const AnyEvent& event, const void* payload);
};
