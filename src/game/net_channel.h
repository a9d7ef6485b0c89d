// The client's one link to the game server, above the socket. It sends at most three frames ahead of the server's
// answers and gathers the rest, repeats a login's requests if no answer comes, and hands out what arrives: a refusal's
// text to the player, then the message to the command's listeners, and then to every proxy.
#pragma once
#include <string_view>

#include "framework/frame_codec.h"
#include "framework/msg_center.h"

class NetChannel {
 public:
  static void lanuch();  // connects to the chosen server

  // Proxies have a send() of their own. A command without fields takes no body.
  template <int command, class T = None>
  static void send(const T& body = {}) {
    (void)SchemaUse<command, Way::C2S, T>::on;
    send(command, shapeOf<T>(), &body, PileUp::ENDS_LINK);
  }
  // Sends what may be asked however often. The player's other requests end the link when too many of them pile up.
  template <int command, class T = None>
  static void query(const T& body = {}) {
    (void)SchemaUse<command, Way::C2S, T>::on;
    send(command, shapeOf<T>(), &body, PileUp::IS_FINE);
  }

  // For screens that wait for an answer themselves:
  //   NetChannel::listen<RoleProxy::CREATE_ROLE>(this, &X::onCreateRoleResp);
  template <int command, class X, class T>
  static void listen(X* owner, void (X::*onMessage)(const T&)) {
    (void)SchemaUse<command, Way::S2C, T>::on;
    MsgCenter::addEventListener(NetEvent<Message>(command), handler(owner, [owner, onMessage](const Message& m) {
                                  (owner->*onMessage)(m.as<T>());
                                }));
  }

  // Closes the link because the player leaves. He is offered no new one.
  static void onHandCloseNet();
  // Closes a link that is of no use any more. The player is offered a new one, and reads `reason` if it isn't empty.
  static void onAutoCloseNet(const std::string& reason = {});
  // Offers a new link to a player who has none and taps what needs the server.
  static void offerLink();

  // Takes an answer from the local server. It is handled in the next frame, before those of the real one.
  static void answer(NetMessage message);

  // Tells the player what a result code of the command means, if it means anything to him.
  static void errorCodeHandler(int command, int code);

  // Called by the socket link.
  static void onOpen();
  static void onClose();
  static void onReconnect();
  static void onRecv(std::string_view frame);
  // The server has closed the link. Handles only those of its last messages that are about the login.
  static void handleLastMessages();

  // The messages that the link itself has to know. Those of each subject stand in its proxy.
  enum Command {
    HEARTBEAT = 8888,
    LEAVE_GATE_QUEUE = 9988,
    LOG_IN_AT_GATE = 9999,
    LOG_IN = 10000,
    LOG_EVENT = 10002,
    LOGIN_SNAPSHOT = 20000,
    TIMERS = 30000
  };

 private:
  enum class PileUp : bool { IS_FINE, ENDS_LINK };
  static void send(int command, const Shape& shape, const void* body, PileUp pileUp);
};
