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
  struct Way {
    tcp::socket& from;
    tcp::socket& to;
    std::string bytes = {};  // on their way
    bool isEnded = false;
  };
  struct Link {
    explicit Link(State& state) : client(state.io), server(state.io) {}
    tcp::socket client, server;
    Way up{client, server}, down{server, client};
    double heldUntil = 0;
    bool wasHeld = false;
  };

  State(uint16_t port, Nonsense& someLuck) : server(asio::ip::make_address(kLoopback), port), luck(someLuck) {
    entry.non_blocking(true);
    giveAddresses(kServerName, {SilentAddress::address, kLoopback});
  }

  void accept() {
    for (Error error;;) {
      links.emplace_back(*this);
      Link& link = links.back();
      entry.accept(link.client, error);
      if (error) return links.pop_back();
      link.server.connect(server);
      for (tcp::socket* one : {&link.client, &link.server}) {
        one->non_blocking(true);
        one->set_option(tcp::no_delay(true));
      }
      link.heldUntil = deadUntil;
    }
  }

  // Returns false when the link is gone.
  bool pass(Link& link, Way& way) {
    char part[65536];
    Error error;
    while (size_t count = way.from.read_some(asio::buffer(part), error)) way.bytes.append(part, count);
    if (error == asio::error::eof) {
      way.isEnded = true;
    } else if (error != asio::error::would_block) {
      return false;  // what is still on its way is lost: a phone sends nothing again once the client has given up a link
    }
    constexpr char request = '\x82';  // how a frame with a message begins
    if (link.wasHeld && &way == &link.up && &link != &links.back()) hasPassedLate |= way.bytes.starts_with(request);
    static const std::vector<size_t> pieces{1, 10, 1000, 100'000};
    const size_t now = way.to.write_some(asio::buffer(way.bytes, luck.oneOf(pieces)), error);
    way.bytes.erase(0, now);
    if (way.isEnded && way.bytes.empty()) way.to.shutdown(tcp::socket::shutdown_send, error);
    return !link.up.isEnded || !link.down.isEnded || !link.up.bytes.empty() || !link.down.bytes.empty();
  }

  void poll() {
    accept();
    for (auto link = links.begin(); link != links.end();) {
      if (Clock::seconds() < link->heldUntil) {
        link->wasHeld = true;
        ++link;
        continue;
      }
      const bool isOpen = pass(*link, link->up) && pass(*link, link->down);
      link->wasHeld = false;
      if (isOpen) {
        ++link;
      } else {
        link = drop(link);
      }
    }
  }
  std::list<Link>::iterator drop(std::list<Link>::iterator link) {
    for (tcp::socket* one : {&link->client, &link->server}) {
      one->set_option(asio::socket_base::linger(true, 0));
      one->close();
    }
    return links.erase(link);
  }

  asio::io_context io;
  tcp::acceptor entry{io, {asio::ip::make_address(kLoopback), 0}};
  const SilentAddress silent{entry.local_endpoint().port()};
  tcp::endpoint server;
  Nonsense& luck;
  std::list<Link> links;  // the newest one is the last
  double deadUntil = 0;
  bool hasPassedLate = false;
};

BadNetwork::BadNetwork(uint16_t server, Nonsense& luck) : state_(std::make_unique<State>(server, luck)) {}
BadNetwork::~BadNetwork() = default;

std::string BadNetwork::address() const {
  return std::string(kServerName) + "," + std::to_string(state_->entry.local_endpoint().port());
}

void BadNetwork::lead(uint16_t server) { state_->server.port(server); }
void BadNetwork::poll() { state_->poll(); }

void BadNetwork::hold(double seconds) {
  holdOldLinks(seconds);
  state_->deadUntil = Clock::seconds() + seconds;
}

void BadNetwork::holdOldLinks(double seconds) {
  giveAddresses(kServerName, {SilentAddress::address, kLoopback});
  const double until = Clock::seconds() + seconds;
  for (auto& link : state_->links) link.heldUntil = std::max(link.heldUntil, until);
}

void BadNetwork::cut() {
  for (auto link = state_->links.begin(); link != state_->links.end();) link = state_->drop(link);
}

void BadNetwork::calmDown() {
  giveAddresses(kServerName, {kLoopback});  // it takes time to find out that the first one is dead
  for (auto& link : state_->links) link.heldUntil = 0;
  state_->deadUntil = 0;
}

double BadNetwork::heldFor() const {
  return (state_->links.empty() ? 0 : state_->links.back().heldUntil) - Clock::seconds();
}

bool BadNetwork::takeLate() { return std::exchange(state_->hasPassedLate, false); }
