#include "server/stand_in_server.h"

#include <fmt/format.h>
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/http.hpp>
#include <boost/beast/websocket.hpp>

#include <filesystem>
#include <fstream>

#include "framework/config_reload.h"
#include "framework/frame_codec.h"
#include "game/net_channel.h"
#include "platform/core/clock.h"
#include "platform/core/fault.h"
#include "platform/core/files.h"
#include "platform/core/log.h"
#include "server/activities.h"
#include "server/world.h"
#include "support/folders.h"

namespace beast = boost::beast;
namespace http = beast::http;
namespace asio = boost::asio;
using asio::ip::tcp;
using Error = boost::system::error_code;

namespace {

constexpr size_t kWorthPacking = 1024;  // bytes

struct Page {
  std::string body;
  int status = 200;
};

std::string parameter(std::string_view target, std::string_view name) {
  size_t at = target.find(std::string(name) + "=");
  if (at == target.npos) return {};
  target.remove_prefix(at + name.size() + 1);
  return std::string(target.substr(0, target.find('&')));
}

// A request in the form that sent messages have, with all fields.
Json whole(int command, const std::string& json) {
  const std::string type = Schemas::typeName(command, Way::C2S);
  return toJson(type, fromJson(type, Json::parse(json)));
}

// One connection of a client: a web page and done, or a web socket until either side closes it.
class Link : public std::enable_shared_from_this<Link> {
 public:
  struct Owner {
    virtual ~Owner() = default;
    virtual Page pageFor(const std::string& target) = 0;
    virtual bool isOpenAt(uint16_t port) const = 0;
    virtual void opened(std::shared_ptr<Link> link) = 0;
    virtual void received(const Link& from, std::string frame) = 0;
  };

  Link(tcp::socket socket, Owner& owner) : owner_(owner), stream_(std::move(socket)) {
    stream_.next_layer().set_option(tcp::no_delay(true));
  }

  void start() {
    http::async_read(stream_.next_layer(), buffer_, request_, [self = shared_from_this()](Error error, size_t) {
      if (!error) self->answer();
    });
  }
  void send(std::string frame, bool isLast = true) {
    waiting_.push_back({std::move(frame), isLast});
    if (waiting_.size() == 1) write();
  }
  void close() {
    if (isClosing_) return;
    isClosing_ = true;
    stream_.async_close(beast::websocket::close_code::going_away, [self = shared_from_this()](Error) {});
  }

 private:
  void answer() {
    if (beast::websocket::is_upgrade(request_)) {
      if (!owner_.isOpenAt(stream_.next_layer().local_endpoint().port())) return;
      stream_.binary(true);
      stream_.async_accept(request_, [self = shared_from_this()](Error error) {
        if (error) return;
        self->owner_.opened(self);
        self->read();
      });
      return;
    }

    Page page = owner_.pageFor(std::string(request_.target()));
    response_.result(unsigned(page.status));
    response_.body() = std::move(page.body);
    sendRest();
    response_.keep_alive(false);
    response_.prepare_payload();

    http::async_write(stream_.next_layer(), response_, [self = shared_from_this()](Error, size_t) {
      Error ignored;
      self->stream_.next_layer().shutdown(tcp::socket::shutdown_send, ignored);
    });
  }

  // Of a page that the client has a part of already, only the rest is sent.
  void sendRest() {
    std::string& body = response_.body();
    const std::string tag = fmt::format("\"{}\"", std::hash<std::string>()(body));
    response_.set(http::field::etag, tag);
    const std::string range(request_[http::field::range]);  // bytes=100-
    if (range.empty() || request_[http::field::if_range] != tag) return;

    response_.result(http::status::partial_content);
    body.erase(0, size_t(std::atoll(range.c_str() + range.find('=') + 1)));
  }

  void read() {
    buffer_.clear();
    stream_.async_read(buffer_, [self = shared_from_this()](Error error, size_t) {
      if (error) return;
      self->owner_.received(*self, beast::buffers_to_string(self->buffer_.data()));
      self->read();
    });
  }

  void write() {
    const auto& [bytes, isLast] = waiting_.front();
    stream_.async_write_some(isLast, asio::buffer(bytes), [self = shared_from_this()](Error error, size_t) {
      if (error) return;
      self->waiting_.pop_front();
      if (!self->waiting_.empty()) self->write();
    });
  }

  bool isClosing_ = false;
  Owner& owner_;
  beast::websocket::stream<tcp::socket, false> stream_;
  beast::flat_buffer buffer_;
  http::request<http::string_body> request_;
  http::response<http::string_body> response_;
  std::deque<std::pair<std::string, bool>> waiting_;
};

// While the server's world is at work, the clock shows the server's time, and its own tables are in use, if it has any.
class AtWork {
 public:
  AtWork(World& world, OtherTables* tables) : world_(world), tables_(tables) {
    Clock::step(double(world_.clockAhead()));
    if (tables_) tables_->swapWithUsed();
  }
  ~AtWork() {
    if (tables_) tables_->swapWithUsed();
    Clock::step(-double(world_.clockAhead()));
  }
  World* operator->() const { return &world_; }

 private:
  World& world_;
  OtherTables* tables_;
};

}  // namespace

struct StandInServer::State : Link::Owner {
  explicit State(uint16_t port) : acceptor(io, {asio::ip::address_v4::loopback(), port}) {
    play("");

    const std::filesystem::path folder = inSource("tests/server/world/http");
    for (const auto& file : std::filesystem::recursive_directory_iterator(folder)) {
      if (!file.is_regular_file()) continue;
      std::ifstream in(file.path());
      std::string body(std::istreambuf_iterator<char>(in), {});
      for (size_t at; (at = body.find("{port}")) != body.npos;)
        body.replace(at, 6, std::to_string(acceptor.local_endpoint().port()));
      pages[file.path().lexically_relative(folder)] = {body};
    }

    accept(acceptor);
  }

  void accept(tcp::acceptor& at) {
    at.async_accept([this, &at](Error error, tcp::socket socket) {
      if (!error) std::make_shared<Link>(std::move(socket), *this)->start();
      if (error != asio::error::operation_aborted) accept(at);
    });
  }
  uint16_t gamePort() const { return (moved ? *moved : acceptor).local_endpoint().port(); }
  bool isOpenAt(uint16_t port) const override { return !isShut && port == gamePort(); }

  Page pageFor(const std::string& target) override {
    std::string service = parameter(target, "service");
    std::string name = service.empty() ? target.substr(1, target.find('?') - 1) : service;
    ++pageRequests[name];
    auto page = pages.find(name);
    return page == pages.end() ? Page{"", 404} : page->second;
  }

  void opened(std::shared_ptr<Link> link) override {
    client = link;
    isPlaying = false;
  }

  void play(const std::string& account) {
    const std::string chosen = World::playerFileOf(account);
    if (world && chosen == player) return;
    player = chosen;
    world.emplace(player);
  }

  void received(const Link& from, std::string frame) override {
    if (&from != client.lock().get()) return;  // late, from before the last login
    for (const NetMessage& message : FrameCodec::fromClient(frame)) {
      const std::string type = Schemas::typeName(message.mId, message.cmdId, Way::C2S);
      if (!Schemas::find(type)) {
        logger::error("the stand-in server knows no {}", type);
        continue;
      }

      Json request = toJson(type, message.data);
      sent.emplace_back(message.cmdId, request);
      if (message.cmdId == NetChannel::LOG_IN_AT_GATE) play(request.value("account", ""));
      if (message.cmdId == NetChannel::LOGIN_SNAPSHOT) isPlaying = true;

      if (isRefused && isRefused(message.cmdId)) {
        say(message.cmdId, World::failure(message.cmdId));
        continue;
      }
      auto prepared = answers.find(message.cmdId);
      if (prepared != answers.end()) {
        if (!prepared->second.is_null()) say(message.cmdId, prepared->second);
      } else {
        atWork()->catchUp(message.cmdId);
        noteGained(kByItself);
        for (const auto& [command, json] : atWork()->handle(message.cmdId, request))
          if (isPlaying || command == message.cmdId) sayAsRuled(command, json);
        noteGained(message.cmdId);
      }
    }
  }

  AtWork atWork() { return {*world, tables.get()}; }
  void sayWhatHappened() {
    for (const auto& [command, json] : atWork()->poll())
      if (isPlaying) sayAsRuled(command, json);
    noteGained(kByItself);
  }
  void noteGained(int command) {  // what the player has got and paid since the last note, by this command
    const auto gains = std::exchange(world->player.gained, {});
    const auto costs = std::exchange(world->player.paid, {});
    if (!gains.empty()) append(gained[command], gains);
    if (!costs.empty() && command != kByItself) append(paid[command], costs);
  }

  void say(int command, Json json, bool isSparse = false) {
    int times = meddler ? meddler(command, json) : 1;
    const std::string type = Schemas::typeName(command, Way::S2C);
    Message message = fromJson(type, isSparse ? sparse(type, std::move(json)) : json);
    bool pack = message.bytes().size() >= kWorthPacking;
    for (; times > 0; --times) send(FrameCodec::toClient({{Schemas::moduleOf(command), command, message}}, pack));
  }

  // A rule's message that doesn't fit its schema is a fault like a rule that throws.
  void sayAsRuled(int command, const Json& json) {
    try {
      say(command, json, world->leavesOutZeros());
    } catch (const std::exception& wrong) {
      reportFault(fmt::format("the stand-in server can't say {}: {}", command, wrong.what()));
      say(command, World::failure(command));
    }
  }

  void send(std::string frame) {
    auto link = client.lock();
    if (!link || Clock::seconds() < silentUntil) return;
    if (delay > 0 || !delayed.empty()) {
      delayed.push_back({link, std::move(frame), Clock::seconds() + delay});
    } else {
      link->send(std::move(frame));
    }
  }

  void sendDelayed() {
    for (; !delayed.empty(); delayed.pop_front()) {
      auto link = delayed.front().link.lock();
      if (link && delayed.front().due > Clock::seconds()) return;
      if (link) link->send(std::move(delayed.front().frame));
    }
  }

  static constexpr int kByItself = 0;  // no command

  asio::io_context io;
  tcp::acceptor acceptor;
  std::optional<tcp::acceptor> moved;  // where the game is played now; the web pages stay
  bool isShut = false;
  std::string player;
  std::optional<World> world;
  bool isPlaying = false;  // before its login the client has nothing that news could change
  std::weak_ptr<Link> client;
  std::map<std::string, Page> pages;
  std::map<std::string, int> pageRequests;
  std::map<int, Json> answers;             // by command: what answer() has prepared in place of the rules' answers
  std::vector<std::pair<int, Json>> sent;  // what the client has sent, with the commands
  std::map<int, std::vector<RewardItem>> gained;
  std::map<int, std::vector<RewardItem>> paid;
  Meddler meddler;
  std::function<bool(int)> isRefused;
  std::unique_ptr<OtherTables> tables;  // none: the client's
  double silentUntil = 0, delay = 0;
  struct Delayed {
    std::weak_ptr<Link> link;
    std::string frame;
    double due;
  };
  std::deque<Delayed> delayed;
};

StandInServer::StandInServer(uint16_t port) : state_(std::make_unique<State>(port)) {}
StandInServer::~StandInServer() = default;
uint16_t StandInServer::port() const { return state_->acceptor.local_endpoint().port(); }

void StandInServer::poll() {
  state_->sendDelayed();
  state_->sayWhatHappened();  // comes before the answers to what the client says now
  state_->io.poll();
  state_->sayWhatHappened();
}

void StandInServer::play(const std::string& account) { state_->play(account); }

void StandInServer::useByClient() {
  auto folder = std::filesystem::temp_directory_path() / ("stand_in_" + std::to_string(port()));
  std::filesystem::create_directories(folder);

  std::string settings = Files::read("settings.txt");
  std::string standard = "127.0.0.1:7600";
  for (size_t at; (at = settings.find(standard)) != settings.npos;)
    settings.replace(at, standard.size(), "127.0.0.1:" + std::to_string(port()));

  std::ofstream(folder / "settings.txt") << settings;
  Files::searchFirst(folder);
}

void StandInServer::answer(int command, const std::string& json) {
  state_->answers.erase(command);
  if (json.empty()) return;

  Json answer = Json::parse(json);
  if (!answer.is_null()) fromJson(Schemas::typeName(command, Way::S2C), answer);  // throws if a field is wrong
  state_->answers[command] = std::move(answer);
}

void StandInServer::push(int command, const std::string& json) { state_->say(command, Json::parse(json)); }

void StandInServer::ask(int command, const std::string& json) {
  for (const auto& [answer, message] : state_->atWork()->handle(command, whole(command, json)))
    state_->sayAsRuled(answer, message);
}

void StandInServer::askElsewhere(int command, const std::string& json) {
  state_->noteGained(State::kByItself);
  for (const auto& [answer, message] : state_->atWork()->handle(command, whole(command, json)))
    if (answer != command) state_->sayAsRuled(answer, message);
  state_->noteGained(State::kByItself);
}

void StandInServer::give(const std::vector<RewardItem>& rewards) {
  state_->atWork()->player.book(rewards);
  for (const auto& [command, message] : state_->atWork()->player.takeChanges()) state_->say(command, message);
  state_->atWork()->after(0, [] {});  // lets the next poll tell what follows from the gift
}

std::map<int, std::vector<RewardItem>> StandInServer::takeGained() {
  state_->noteGained(State::kByItself);
  return std::exchange(state_->gained, {});
}

std::map<int, std::vector<RewardItem>> StandInServer::takePaid() { return std::exchange(state_->paid, {}); }
void StandInServer::beginDay() { state_->atWork()->beginDay(); }

void StandInServer::planActivity(int activityId, int64_t begins, int64_t lasts) {
  state_->atWork()->activities->plan(activityId, begins, lasts);
}

std::vector<int> StandInServer::untilEvents() const { return state_->atWork()->untilEvents(); }

void StandInServer::drop() {
  if (auto link = state_->client.lock()) link->close();
}

void StandInServer::shut() {
  state_->isShut = true;
  drop();
}

uint16_t StandInServer::open(bool isElsewhere) {
  state_->isShut = false;
  if (isElsewhere) {
    state_->moved.emplace(state_->io, tcp::endpoint(asio::ip::address_v4::loopback(), 0));
    state_->accept(*state_->moved);
  }
  return state_->gamePort();
}

void StandInServer::refuse(std::function<bool(int)> which) { state_->isRefused = std::move(which); }

void StandInServer::keepTables() {
  state_->tables = std::make_unique<OtherTables>();
  state_->tables->swapWithUsed();
}

void StandInServer::beSilent(double seconds) { state_->silentUntil = Clock::seconds() + seconds; }
void StandInServer::beLate(double seconds) { state_->delay = seconds; }
void StandInServer::meddle(Meddler meddler) { state_->meddler = std::move(meddler); }

void StandInServer::sendFrame(const std::string& bytes) { state_->send(bytes); }
void StandInServer::sendPart(const std::string& bytes) {
  constexpr bool isLast = false;
  if (auto link = state_->client.lock()) link->send(bytes, isLast);
}

bool StandInServer::wasSent(int command, const std::string& json) const {
  const Json some = whole(command, json);
  return std::any_of(state_->sent.begin(), state_->sent.end(),
                     [&](const auto& m) { return m.first == command && contains(m.second, some); });
}

std::vector<std::string> StandInServer::sent() const {
  std::vector<std::string> lines;
  for (const auto& [command, json] : state_->sent) lines.push_back(std::to_string(command) + " " + json.dump());
  return lines;
}

void StandInServer::forgetSent() { state_->sent.clear(); }

void StandInServer::page(const std::string& name, const std::string& body, int status) {
  state_->pages[name] = {body, status};
}

int StandInServer::pageRequests(const std::string& name) const { return lookUpOrEmpty(state_->pageRequests, name); }
