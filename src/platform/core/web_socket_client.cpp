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
using Resolver = boost::asio::ip::tcp::resolver;

namespace {

// What a link that has ended still has under way is wound up here, in the next run if need be.
boost::asio::io_context& context() {
  static boost::asio::io_context one;
  return one;
}

struct Polling : Owner {
  Polling() {
    Scheduler::add(handler(this, [] {
      context().restart();
      context().poll();
    }));
  }
};
PerRun<Polling> polling;

}  // namespace

struct WebSocketClient::Link : std::enable_shared_from_this<Link> {
  Events events;
  Resolver resolver{context()};
  websocket::stream<beast::tcp_stream> stream{context()};
  beast::flat_buffer buffer;
  std::deque<std::string> waiting;
  std::string host;
  bool isOpen = false;

  beast::tcp_stream& wire() { return beast::get_lowest_layer(stream); }

  // What follows when the step under way has succeeded.
  auto next(void (Link::*step)()) {
    return [self = shared_from_this(), step](Error error, auto&&...) {
      if (error)
        self->end(error);
      else
        (*self.*step)();
    };
  }
  void end(Error error) {
    Events ended = std::exchange(events, {});  // one end is reported, however many steps were under way
    if (error == websocket::error::closed)
      ended.onClose();
    else
      ended.onError(error.message());
  }

  void open(const std::string& url) {
    constexpr std::string_view scheme = "ws://";
    std::string address = url.starts_with(scheme) ? url.substr(scheme.size()) : url;
    host = address.substr(0, address.find('/'));
    size_t colon = host.rfind(':');
    std::string name = host.substr(0, colon), port = colon == host.npos ? "80" : host.substr(colon + 1);
    Error isName;
    auto number = boost::asio::ip::make_address(name, isName);
    if (!isName) return connect(boost::asio::ip::tcp::endpoint(number, uint16_t(std::atoi(port.c_str()))));
    resolver.async_resolve(name, port, [self = shared_from_this()](Error error, const Resolver::results_type& found) {
      if (error)
        self->end(error);
      else
        self->connect(found);
    });
  }
  template <class Place>
  void connect(const Place& place) {
    wire().expires_after(std::chrono::seconds(10));
    wire().async_connect(place, next(&Link::greet));
  }
  void greet() {
    wire().expires_never();
    wire().socket().set_option(boost::asio::ip::tcp::no_delay(true));  // a request must not wait for the next one
    stream.set_option(websocket::stream_base::timeout::suggested(beast::role_type::client));
    stream.binary(true);
    stream.async_handshake(host, "/", next(&Link::opened));
  }
  void opened() {
    isOpen = true;
    read();
    if (!waiting.empty()) write();
    events.onOpen();
  }

  void read() { stream.async_read(buffer, next(&Link::received)); }
  void received() {
    std::string message = beast::buffers_to_string(buffer.data());
    buffer.clear();
    read();
    events.onMessage(std::move(message));
  }

  void write() { stream.async_write(boost::asio::buffer(waiting.front()), next(&Link::written)); }
  void written() {
    waiting.pop_front();
    if (!waiting.empty()) write();
  }
};

WebSocketClient::WebSocketClient(const std::string& url, const Events& events) : link_(std::make_shared<Link>()) {
  *polling;
  link_->events = events;
  link_->open(url);
}
WebSocketClient::~WebSocketClient() {
  link_->events = {};
  link_->resolver.cancel();
  link_->wire().close();
}
void WebSocketClient::send(std::string bytes) {
  link_->waiting.push_back(std::move(bytes));
  if (link_->isOpen && link_->waiting.size() == 1) link_->write();
}
