// A web socket to a server. Everything happens on the game thread, once a frame.
//
//   socket = std::make_unique<WebSocketClient>("ws://127.0.0.1:7600", WebSocketClient::Events{
//       handler(this, &X::onOpen), handler(this, &X::onMessage), handler(this, &X::onClose), handler(this, &X::onError)});
//
// Destroying it closes the link; nothing is reported any more.
#pragma once
#include <memory>
#include <string>

#include "platform/core/handler.h"

class WebSocketClient {
 public:
  struct Events {
    Handler<void()> onOpen;
    Handler<void(std::string)> onMessage;
    Handler<void()> onClose;             // the server closed the link
    Handler<void(std::string)> onError;  // it failed to open or broke
  };
  WebSocketClient(const std::string& url, const Events& events);
  ~WebSocketClient();
  void send(std::string bytes);  // as one binary message

 private:
  struct Link;
  std::shared_ptr<Link> link_;
};
