// A web socket to a server. Everything happens on the game thread, between frames.
//
//   socket_ = std::make_unique<WebSocketClient>(
//       "ws://127.0.0.1:7600", WebSocketClient::Events{handler(this, &X::onOpen), handler(this, &X::onMessage),
//                                                      handler(this, &X::onClose), handler(this, &X::onError)});
//
// A link ends with one call of either onClose or onError, whatever happens to it. Destroying it, also from within such
// a call, closes the link after what was sent has left; nothing is reported any more.
#pragma once
#include <memory>
#include <string>

#include "platform/core/handler.h"

class WebSocketClient {
 public:
  static constexpr size_t largestMessage = 4 << 20;  // bytes: twenty times the login data of a long-time player

  struct Events {
    Handler<void()> onOpen;
    Handler<void(std::string)> onMessage;
    Handler<void()> onClose;  // the open link has ended
    // The link did not open within 10 seconds, or the server talks nonsense.
    Handler<void(std::string)> onError;
  };

  WebSocketClient(const std::string& url, const Events& events);
  ~WebSocketClient();

  // How many bytes have come of the message that is on its way here.
  size_t arrived() const;
  // Sends the bytes as one binary message. What is sent before the link is open waits for it.
  void send(std::string bytes);
  // Ends the link at once, without a word to its user. What hasn't arrived at the server by now never will.
  void breakOff();

 private:
  struct Link;
  std::shared_ptr<Link> link_;
};
