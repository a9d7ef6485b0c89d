#include "loopback_server.h"

#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/write.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/http.hpp>
#include <boost/beast/websocket.hpp>

#include "platform/core/clock.h"
#include "platform/core/scheduler.h"

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace http = beast::http;
using asio::ip::tcp;
using Error = boost::system::error_code;

struct LoopbackServer::State {
  struct Link : std::enable_shared_from_this<Link> {
    Link(tcp::socket socket, State& state) : stream(std::move(socket)), state(state) {}
    beast::websocket::stream<tcp::socket> stream;
    beast::flat_buffer buffer;
    http::request<http::string_body> request;
    std::string answer;
    State& state;

    void start() {
      if (state.server.isMute) return state.silent.push_back(shared_from_this());
      http::async_read(stream.next_layer(), buffer, request, [self = shared_from_this()](Error error, size_t) {
        if (!error) self->answerRequest();
      });
    }

    void answerRequest() {
      if (beast::websocket::is_upgrade(request) && !state.server.answers.contains("/")) return openWebSocket();

      const std::string path(request.target());
      const std::string range = std::string(request[http::field::range]) + std::string(request[http::field::if_range]);
      if (state.server.onAsked) state.server.onAsked(path, range);

      auto found = state.server.answers.find(path);
      if (found == state.server.answers.end()) return state.silent.push_back(shared_from_this());
      answer = found->second;
      asio::async_write(stream.next_layer(), asio::buffer(answer), [self = shared_from_this()](Error, size_t) {
        Error ignored;
        self->stream.next_layer().shutdown(tcp::socket::shutdown_both, ignored);
      });
    }

    void openWebSocket() {
      stream.binary(true);
      stream.async_accept(request, [self = shared_from_this()](Error error) {
        if (error) return;
        self->state.socket = self;
        self->receiveMessages();
      });
    }
    void receiveMessages() {
      buffer.clear();
      stream.async_read(buffer, [self = shared_from_this()](Error error, size_t) {
        if (error) {
          self->state.server.hasClientLeft = error == beast::websocket::error::closed;
          return;
        }
        self->state.server.received.push_back(beast::buffers_to_string(self->buffer.data()));
        self->receiveMessages();
      });
    }
  };

  explicit State(LoopbackServer& server) : server(server) { acceptLinks(); }
  void acceptLinks() {
    acceptor.async_accept([this](Error error, tcp::socket accepted) {
      if (error) return;
      accepted.set_option(tcp::no_delay(true));
      std::make_shared<Link>(std::move(accepted), *this)->start();
      acceptLinks();
    });
  }

  LoopbackServer& server;
  asio::io_context io;
  tcp::acceptor acceptor{io, {asio::ip::address_v4::loopback(), 0}};
  std::shared_ptr<Link> socket;               // the web socket
  std::vector<std::shared_ptr<Link>> silent;  // links over which nothing is said
};

LoopbackServer::LoopbackServer() : state_(std::make_unique<State>(*this)) { Clock::stepByHand(1'700'000'000); }
LoopbackServer::~LoopbackServer() = default;

uint16_t LoopbackServer::port() const { return state_->acceptor.local_endpoint().port(); }
std::string LoopbackServer::address() const { return "127.0.0.1:" + std::to_string(port()); }

bool LoopbackServer::playUntil(const std::function<bool()>& holds, double seconds) {
  constexpr double frame = 0.001;  // short, since the network takes real time
  const double end = Clock::seconds() + seconds;
  while (Clock::seconds() < end && !holds()) {
    Clock::step(frame);
    state_->io.poll();
    Scheduler::callDue(frame);
  }
  return holds();
}

void LoopbackServer::passTime(double seconds) {
  playUntil([] { return false; }, seconds);
}

std::string LoopbackServer::page(const std::string& body, const std::string& status) {
  return "HTTP/1.1 " + status + "\r\nContent-Length: " + std::to_string(body.size()) + "\r\n\r\n" + body;
}

void LoopbackServer::breakSilence(const std::string& bytes) {
  Error ignored;  // the client may have left
  asio::write(state_->silent.back()->stream.next_layer(), asio::buffer(bytes), ignored);
}

void LoopbackServer::send(const std::string& message) { state_->socket->stream.write(asio::buffer(message)); }

void LoopbackServer::sendRaw(const std::string& bytes) {
  asio::write(state_->socket->stream.next_layer(), asio::buffer(bytes));
}

void LoopbackServer::close() {
  state_->socket->stream.async_close(beast::websocket::close_code::normal, [link = state_->socket](Error) {});
}

void LoopbackServer::drop() { state_->socket->stream.next_layer().close(); }
