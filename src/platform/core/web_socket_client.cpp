#include "platform/core/web_socket_client.h"

#include <boost/asio/connect.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/websocket.hpp>
#include <deque>
#include <thread>

#include "platform/core/clock.h"
#include "platform/core/phone_bridge.h"
#include "platform/core/scheduler.h"
#include "platform/core/until_restart.h"

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace websocket = beast::websocket;
using asio::ip::tcp;
using Error = boost::system::error_code;

namespace {

constexpr double kPatience = 10;  // seconds for the link to open, and for the last bytes to leave
// Seconds for one of several addresses: TCP repeats a lost call after 1 s and after 3 s.
constexpr double kPatienceEach = 4;
constexpr int kStepsPerFrame = 1000;  // a server that never stops talking must not stop the client

// Never destroyed, since a thread that looks up a name may end after the client.
asio::io_context& context() {
  static auto& one = *new asio::io_context;
  return one;
}

struct Polling : Owner {
  Polling() { Scheduler::add(handler(this, &Polling::poll)); }
  void poll() {
    context().restart();
    int steps = 0;
    while (steps < kStepsPerFrame && context().poll_one()) ++steps;
  }
};
UntilRestart<Polling> polling;

}  // namespace

// Lives until its last step has ended, which may be after its client.
struct WebSocketClient::Link : Owner, std::enable_shared_from_this<Link> {
  Events events;
  websocket::stream<tcp::socket, false> stream{context()};  // false: no compression
  beast::flat_buffer buffer;
  std::deque<std::string> unsent;  // the first one may be on its way
  std::string host;
  double since = Clock::secondsAwake();  // when the link began to open, or to leave
  double addressSince = 0;               // when the present address was tried first
  size_t addressesLeft = 0;              // to be tried after it
  enum { OPENING, OPEN, LEAVING, ENDED } state = OPENING;

  tcp::socket& wire() { return stream.next_layer(); }

  // Goes on with `step` when the operation that gets this has succeeded.
  auto then(void (Link::*step)()) {
    return [self = shared_from_this(), step](Error error, auto&&...) {
      if (error) {
        self->end(error);
      } else if (self->state != ENDED) {
        (*self.*step)();
      }
    };
  }

  void end(Error error) {
    if (state == ENDED) return;

    // Not every server says goodbye: an open link may end with any error of the network. Beast's own errors mean that
    // the server talks nonsense.
    const Error goodbye = websocket::error::closed;
    bool closed = state == OPEN && (error == goodbye || error.category() != goodbye.category());
    state = ENDED;
    Error ignored;
    wire().close(ignored);

    if (closed) {
      events.onClose();
    } else {
      events.onError(error.message());
    }
  }

  void watch() {
    if (state == OPEN || state == ENDED) return;
    const bool isAddressSilent = Clock::secondsAwake() - addressSince > kPatienceEach;
    if (isAddressSilent && addressesLeft > 0) wire().cancel();  // goes on with the next one
    if (Clock::secondsAwake() - since < kPatience) return;
    auto self = shared_from_this();  // onError may destroy the client, which owns this link
    end(asio::error::timed_out);
  }

  void open(const std::string& url) {
    constexpr std::string_view scheme = "ws://";
    host = url.substr(url.starts_with(scheme) ? scheme.size() : 0);
    host.resize(std::min(host.size(), host.find('/')));
    size_t colon = host.rfind(':');
    const std::string name = host.substr(0, colon);
    const auto port = uint16_t(colon == host.npos ? 80 : std::atoi(&host[colon + 1]));

    Scheduler::add(handler(this, &Link::watch));
    Error noAddress;
    const auto address = asio::ip::make_address(name, noAddress);
    // In a network of IPv6 alone, only its resolver tells an iPhone the way to an address of IPv4.
    if (!noAddress && !runsOn(Phone::IOS)) return connect({{address, port}});
    lookUp(name, port);
  }

  // On a thread of its own: a name server that is silent, as after a change of the network, keeps it for up to half a
  // minute, and the player's next try must not wait for that.
  void lookUp(const std::string& name, uint16_t port) {
    std::thread([self = shared_from_this(), name, port]() mutable {
      asio::io_context own;
      Error error;
      std::vector<tcp::endpoint> addresses;
      for (const auto& entry : tcp::resolver(own).resolve(name, "", error))
        addresses.emplace_back(entry.endpoint().address(), port);
      asio::post(context(), [self = std::move(self), error, addresses] {
        if (error) return self->end(error);
        if (self->state == OPENING) self->connect(addresses);
      });
    }).detach();
  }

  void connect(const std::vector<tcp::endpoint>& addresses) {
    addressesLeft = addresses.size();
    auto onTry = [self = shared_from_this()](Error, const tcp::endpoint&) {
      --self->addressesLeft;
      self->addressSince = Clock::secondsAwake();
      return true;
    };
    asio::async_connect(wire(), addresses, onTry, then(&Link::greet));
  }

  void greet() {
    addressesLeft = 0;
    Error ignored;  // some systems refuse when the server has hung up already; the handshake then says so
    wire().set_option(tcp::no_delay(true), ignored);  // a request must not wait for the next one
    // Else the system would go on trying for minutes to deliver what a dead network has held up, also after the player
    // has ended the client for that reason.
    wire().set_option(asio::socket_base::linger(true, 0), ignored);

    stream.read_message_max(largestMessage);
    stream.binary(true);
    stream.async_handshake(host, "/", then(&Link::opened));
  }

  void opened() {
    state = OPEN;
    read();
    if (!unsent.empty()) write();
    events.onOpen();
  }

  void read() { stream.async_read(buffer, then(&Link::received)); }
  void received() {
    std::string message = beast::buffers_to_string(buffer.data());
    buffer.clear();
    read();
    events.onMessage(std::move(message));
  }

  void send(std::string bytes) {
    if (state == ENDED) return;
    unsent.push_back(std::move(bytes));
    if (state == OPEN && unsent.size() == 1) write();
  }
  void write() { stream.async_write(asio::buffer(unsent.front()), then(&Link::written)); }
  void written() {
    unsent.pop_front();
    if (!unsent.empty()) {
      write();
    } else if (state == LEAVING) {
      sayGoodbye();
    }
  }

  void breakOff() {
    events = {};
    end({});
  }
  void leave() {
    if (state != OPEN) return breakOff();
    events = {};
    state = LEAVING;
    since = Clock::secondsAwake();
    if (unsent.empty()) sayGoodbye();
  }
  void sayGoodbye() {
    stream.async_close(websocket::close_code::normal, [self = shared_from_this()](Error error) { self->end(error); });
  }
};

WebSocketClient::WebSocketClient(const std::string& url, const Events& events) : link_(std::make_shared<Link>()) {
  *polling;  // begins with the first link
  link_->events = events;
  link_->open(url);
}

// While the client restarts, as after a logout on an Android, nothing would end a link whose last bytes don't leave in
// time: a purchase that a dead network has held up would arrive after the next login.
WebSocketClient::~WebSocketClient() {
  if (polling.exists()) {
    link_->leave();
  } else {
    link_->breakOff();
  }
}

size_t WebSocketClient::arrived() const { return link_->buffer.size(); }
void WebSocketClient::send(std::string bytes) { link_->send(std::move(bytes)); }
void WebSocketClient::breakOff() { link_->breakOff(); }
