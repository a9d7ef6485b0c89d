// Names and addresses as bad networks have them. They count for this process alone.
#pragma once
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <string>
#include <vector>

// From now on the name leads to these addresses, in this order. While it has none, whoever looks it up waits for them.
void giveAddresses(const std::string& name, const std::vector<std::string>& addresses);

// An address of this machine at which nobody answers on this port: its queue of new links is full.
class SilentAddress {
 public:
  static constexpr auto address = "127.0.0.2";
  explicit SilentAddress(uint16_t port);

 private:
  boost::asio::io_context io_;
  boost::asio::ip::tcp::acceptor acceptor_{io_};
  boost::asio::ip::tcp::socket linkInQueue_{io_};
};
