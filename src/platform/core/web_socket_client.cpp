#include "platform/core/web_socket_client.h"

#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/websocket.hpp>
#include <deque>

#include "platform/core/per_run.h"
#include "platform/core/scheduler.h"

namespace beast = boost::beast;
namespace websocket = beast::websocket;
using Error = boost::system::error_code;

namespace {

// All links share it, since one of them may end in a call from another.
struct Io : Owner {
  boost::asio::io_context context;
  Io() {
    Scheduler::add(handler(this, [this] {
      context.restart();
      context.poll();
    }));
  }
};
PerRun<Io> io;

}  // namespace

struct WebSocketClient::Link : std::enable_shared_from_this<Link> {
  explicit Link(const Events& e) : events(e) {}

  void open(const std::string& url) {
    constexpr std::string_view scheme = "ws://";
    std::string address = url.starts_with(scheme) ? url.substr(scheme.size()) : url;
    host = address.substr(0, address.find('/'));
    size_t colon = host.rfind(':');
    std::string port = colon == host.npos ? "80" : host.substr(colon + 1);
    resolver.async_resolve(host.substr(0, colon), port, next([this](auto found) {
                             beast::get_lowest_layer(stream).expires_after(std::chrono::seconds(10));
                             beast::get_lowest_layer(stream).async_connect(found, next([this](auto) { greet(); }));
                           }));
  }
  void greet() {
    beast::get_lowest_layer(stream).expires_never();
    stream.set_option(websocket::stream_base::timeout::suggested(beast::role_type::client));
    stream.binary(true);
    stream.async_handshake(host, "/", next([this] {
                             isOpen = true;
                             read();
                             if (!waiting.empty()) write();
                             events.onOpen();
                           }));
  }
  void read() {
    stream.async_read(buffer, next([this](size_t) {
                        std::string message = beast::buffers_to_string(buffer.data());
                        buffer.clear();
                        read();
                        events.onMessage(std::move(message));
                      }));
  }
  void write() {
    stream.async_write(boost::asio::buffer(waiting.front()), next([this](size_t) {
                         waiting.pop_front();
                         if (!waiting.empty()) write();
                       }));
  }

  // Goes on with `then`, or reports the error once and stops.
  template <class F>
  auto next(F then) {
    return [self = shared_from_this(), then](Error error, auto... result) {
      if (!error) {
        then(result...);
      } else if (Events ended = std::exchange(self->events, {}); error == websocket::error::closed) {
        ended.onClose();
      } else {
        ended.onError(error.message());
      }
    };
  }

  Events events;
  boost::asio::ip::tcp::resolver resolver{io->context};
  websocket::stream<beast::tcp_stream> stream{io->context};
  beast::flat_buffer buffer;
  std::deque<std::string> waiting;
  std::string host;
  bool isOpen = false;
};

WebSocketClient::WebSocketClient(const std::string& url, const Events& events) : link_(std::make_shared<Link>(events)) {
  link_->open(url);
}
WebSocketClient::~WebSocketClient() {
  link_->events = {};
  link_->resolver.cancel();
  beast::get_lowest_layer(link_->stream).close();
}
void WebSocketClient::send(std::string bytes) {
  link_->waiting.push_back(std::move(bytes));
  if (link_->isOpen && link_->waiting.size() == 1) link_->write();
}
