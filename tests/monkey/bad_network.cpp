#include "monkey/bad_network.h"

#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <list>

#include "platform/core/clock.h"
#include "support/addresses.h"

namespace asio = boost::asio;
using asio::ip::tcp;
using Error = boost::system::error_code;

namespace {
constexpr auto kServerName = "server.invalid", kLoopback = "127.0.0.1";
}

struct BadNetwork::State {
  // One direction of a link.
  struct Way {
    tcp::socket& from;
    tcp::socket& to;
    std::string bytes = {};  // on their way
    bool isEnded = false;    // nothing more will come
  };
  struct Link {
    explicit Link(State& state) : client(state.io), server(state.io) {}
    tcp::socket client, server;
    Way toServer{client, server}, toClient{server, client};
    double heldUntil = 0;  // in Clock::seconds()
    bool wasHeld = false;  // until the last poll()
  };
  using Links = std::list<Link>;

  State(uint16_t serverPort, Nonsense& someLuck)
      : server(asio::ip::make_address(kLoopback), serverPort), luck(someLuck) {
    entry.non_blocking(true);
    giveAddresses(kServerName, {SilentAddress::address, kLoopback});
  }

  void poll() {
    acceptLinks();
    for (auto link = links.begin(); link != links.end();) {
      if (Clock::seconds() < link->heldUntil) {
        link->wasHeld = true;
        ++link;
        continue;
      }
      const bool isOpen = pass(*link, link->toServer) && pass(*link, link->toClient);
      link->wasHeld = false;
      if (isOpen) {
        ++link;
      } else {
        link = drop(link);
      }
    }
  }

  void acceptLinks() {
    while (true) {
      Link& link = links.emplace_back(*this);
      Error error;
      entry.accept(link.client, error);
      if (error) return links.pop_back();  // nobody waits for one

      link.server.connect(server);
      for (tcp::socket* socket : {&link.client, &link.server}) {
        socket->non_blocking(true);
        socket->set_option(tcp::no_delay(true));
      }
      link.heldUntil = newLinksHeldUntil;
    }
  }

  // Passes on some of the bytes. Returns false if the link has ended.
  bool pass(Link& link, Way& way) {
    char part[65536];
    Error error;
    while (size_t count = way.from.read_some(asio::buffer(part), error)) way.bytes.append(part, count);
    if (error == asio::error::eof) {
      way.isEnded = true;
    } else if (error != asio::error::would_block) {
      return false;  // and what is on its way is lost: phones send nothing again for a link that was given up
    }

    constexpr char request = '\x82';  // how a frame with a message begins
    const bool isReplaced = &link != &links.back();
    if (link.wasHeld && &way == &link.toServer && isReplaced) hasPassedLate |= way.bytes.starts_with(request);

    static const std::vector<size_t> pieces{1, 10, 1000, 100'000};
    const size_t passed = way.to.write_some(asio::buffer(way.bytes, luck.oneOf(pieces)), error);
    way.bytes.erase(0, passed);
    if (way.isEnded && way.bytes.empty()) way.to.shutdown(tcp::socket::shutdown_send, error);

    auto isDone = [](const Way& one) { return one.isEnded && one.bytes.empty(); };
    return !isDone(link.toServer) || !isDone(link.toClient);
  }

  Links::iterator drop(Links::iterator link) {
    for (tcp::socket* socket : {&link->client, &link->server}) {
      socket->set_option(asio::socket_base::linger(true, 0));
      socket->close();
    }
    return links.erase(link);
  }

  asio::io_context io;
  tcp::acceptor entry{io, {asio::ip::make_address(kLoopback), 0}};
  const SilentAddress silent{entry.local_endpoint().port()};
  tcp::endpoint server;
  Nonsense& luck;
  Links links;  // the newest one is the last
  double newLinksHeldUntil = 0;
  bool hasPassedLate = false;  // a request over a link that the client had replaced
};

BadNetwork::BadNetwork(uint16_t serverPort, Nonsense& luck) : state_(std::make_unique<State>(serverPort, luck)) {}
BadNetwork::~BadNetwork() = default;

std::string BadNetwork::address() const {
  return std::string(kServerName) + "," + std::to_string(state_->entry.local_endpoint().port());
}

void BadNetwork::leadTo(uint16_t serverPort) { state_->server.port(serverPort); }
void BadNetwork::poll() { state_->poll(); }

void BadNetwork::hold(double seconds) {
  holdOldLinks(seconds);
  state_->newLinksHeldUntil = Clock::seconds() + seconds;
}

void BadNetwork::holdOldLinks(double seconds) {
  giveAddresses(kServerName, {SilentAddress::address, kLoopback});
  const double until = Clock::seconds() + seconds;
  for (State::Link& link : state_->links) link.heldUntil = std::max(link.heldUntil, until);
}

void BadNetwork::cut() {
  for (auto link = state_->links.begin(); link != state_->links.end();) link = state_->drop(link);
}

void BadNetwork::calmDown() {
  giveAddresses(kServerName, {kLoopback});  // it takes time to find out that the first one is dead
  for (State::Link& link : state_->links) link.heldUntil = 0;
  state_->newLinksHeldUntil = 0;
}

double BadNetwork::secondsHeld() const {
  const double until = state_->links.empty() ? 0 : state_->links.back().heldUntil;
  return until - Clock::seconds();
}

bool BadNetwork::takeLateRequest() { return std::exchange(state_->hasPassedLate, false); }
