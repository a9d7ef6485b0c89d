// A server within the client, for developers: it answers the home city's requests ahead of the real one. There is none
// unless the start-up has set one.
#pragma once
#include "framework/frame_codec.h"

class LocalServer {
 public:
  virtual ~LocalServer() = default;
  // Called after each login, also that of a reconnect. Until then the local server hears and answers nothing.
  virtual void launch(const Message& snapshot, const Message& timers) = 0;
  // The real server gets the request, too. The local one hands its answer to NetChannel::answer.
  virtual void onSendNetMsg(const NetMessage& request) = 0;
  // The real server has sent a message. Returns what the client hears instead.
  virtual std::vector<NetMessage> onRespNetMsg(const NetMessage& message) = 0;
  virtual void onTrigger30000() = 0;  // one of the client's timers has run down

  static LocalServer* current();  // null: none
  static void setCurrent(LocalServer* to);
};
