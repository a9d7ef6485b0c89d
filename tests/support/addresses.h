// Names and addresses as bad networks have them. They count for this process alone.
#pragma once
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <string>
#include <vector>

// From now on the name leads to these addresses, in this order. While it has none, who asks for it gets no answer.
void giveAddresses(const std::string& name, const std::vector<std::string>& addresses);

// An address of this machine where calls to the port get no answer: its queue of links is full.
class SilentAddress {
 public:
  static constexpr auto address = "127.0.0.2";
  explicit SilentAddress(uint16_t port);

 private:
  boost::asio::io_context io_;
  boost::asio::ip::tcp::acceptor acceptor_{io_};
  boost::asio::ip::tcp::socket first_{io_};
};
