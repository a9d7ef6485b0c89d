#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include "loopback_server.h"
#include "platform/core/scheduler.h"
#include "platform/core/until_restart.h"
#include "platform/core/web_socket_client.h"
#include "support/addresses.h"

namespace {

struct WebSocketTest : testing::Test, Owner {
  ~WebSocketTest() override {
    socket.reset();
    resetServices();
  }

  void beginToConnect(const std::string& address) {
    socket = std::make_unique<WebSocketClient>(
        "ws://" + address, WebSocketClient::Events{
                               handler(this, [this] { events += "open "; }),
                               handler(this, [this](const std::string& message) { onMessage(message); }),
                               handler(this, [this] { onEnd("close "); }), handler(this, [this] { onEnd("error "); })});
  }
  void connect() {
    beginToConnect(server.address());
    ASSERT_TRUE(server.playUntil([this] { return events == "open "; }));
  }
  void onMessage(const std::string& message) {
    messages.push_back(message);
    if (message == "go") socket.reset();
  }
  void onEnd(const std::string& how) {
    events += how;
    if (!isKept) socket.reset();  // every user lets go of the socket then
  }
  std::string eventsAfter(double seconds) {
    server.passTime(seconds);
    return events;
  }

  LoopbackServer server;
  std::unique_ptr<WebSocketClient> socket;
  std::string events;  // what the socket has told, but for messages
  std::vector<std::string> messages;
  bool isKept = false;  // whether the socket outlives its link, to hear of a second end
};

TEST_F(WebSocketTest, carriesMessagesBothWaysInOrder) {
  beginToConnect(server.address());
  const std::vector<std::string> sent{"early", std::string("\0\xff", 2), std::string(1 << 20, 'x'), "last"};
  for (const std::string& message : sent) socket->send(message);
  EXPECT_TRUE(server.playUntil([&] { return server.received.size() == sent.size(); }));
  EXPECT_TRUE(server.received == sent);

  for (const char* message : {"a", "", "b"}) server.send(message);
  EXPECT_TRUE(server.playUntil([&] { return messages.size() == 3; }));
  EXPECT_EQ(messages, (std::vector<std::string>{"a", "", "b"}));
  EXPECT_EQ(events, "open ");
}

TEST_F(WebSocketTest, everyLinkEndsWithOneCallAtMost) {
  const std::string tooLargeHead("\x82\x7f\0\0\0\x01\0\0\0\0", 10);  // of a message of 4 GB
  const std::string halfAFrame =
      "\x82\x05"
      "ab";
  const struct {
    const char* what;
    std::function<void()> happens;
    std::string events;
  } cases[] = {
      {"the server says goodbye", [&] { server.close(); }, "open close "},
      {"the server vanishes", [&] { server.drop(); }, "open close "},
      {"a message too big", [&] { server.sendRaw(tooLargeHead); }, "open error "},
      {"no frame", [&] { server.sendRaw("HTTP/1.1 200 OK\r\n\r\n"); }, "open error "},
      {"half a frame",
       [&] {
         server.sendRaw(halfAFrame);
         server.drop();
       },
       "open close "},
      {"the client goes", [&] { socket.reset(); }, "open "},
      {"the client goes while it hears a message",
       [&] {
         server.send("go");
         server.send("more");
       },
       "open "},
      {"the server vanishes, and the client keeps the socket",
       [&] {
         isKept = true;
         server.drop();
       },
       "open close "},
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(one.what);
    events.clear();
    connect();
    for (int i = 0; i < 3; ++i) socket->send("under way");
    one.happens();
    EXPECT_EQ(eventsAfter(0.5), one.events);
  }
  EXPECT_EQ(messages, std::vector<std::string>{"go"});
}

TEST_F(WebSocketTest, whatCannotOpenIsAnError) {
  const std::string nobodyListens = LoopbackServer().address();  // that server is gone by now
  for (const std::string& address :
       {nobodyListens, std::string("nowhere.invalid:80"), std::string("127.0.0.1:port"), std::string()}) {
    events.clear();
    beginToConnect(address);
    EXPECT_EQ(events, "") << "never from within the constructor";
    EXPECT_TRUE(server.playUntil([this] { return events == "error "; }, 100)) << address;
  }

  events.clear();
  server.answers["/"] = LoopbackServer::page("not a web socket");
  beginToConnect(server.address());
  EXPECT_EQ(eventsAfter(0.5), "error ");
}

TEST_F(WebSocketTest, aServerThatNeverAnswersIsGivenUp) {
  server.isMute = true;
  for (double speed : {1, 2}) {  // of a battle that the player watches meanwhile
    Scheduler::setTimeScale(speed);
    events.clear();
    beginToConnect(server.address());
    EXPECT_EQ(eventsAfter(9), "");
    EXPECT_EQ(eventsAfter(2), "error ");
  }
}

TEST_F(WebSocketTest, findsTheServerInABadNetwork) {
  const std::string port = std::to_string(server.port());
  auto opensWithin = [this](double seconds) {
    auto isOpen = [this] {
      usleep(100);  // a name is looked up in real time
      return events == "open ";
    };
    return server.playUntil(isOpen, seconds);
  };

  const SilentAddress silent(server.port());

  giveAddresses("nobody.invalid", {});
  beginToConnect("nobody.invalid:" + port);
  EXPECT_FALSE(opensWithin(0.5));

  giveAddresses("server.invalid", {"127.0.0.1"});
  beginToConnect("server.invalid:" + port);
  EXPECT_TRUE(opensWithin(3)) << "while another name is still looked up";

  giveAddresses("server.invalid", {SilentAddress::address, "127.0.0.1"});
  events.clear();
  beginToConnect("server.invalid:" + port);
  EXPECT_TRUE(opensWithin(9)) << "behind an address that is silent";

  giveAddresses("nobody.invalid", {"127.0.0.1"});  // lets the thread end that looks the name up
}

TEST_F(WebSocketTest, whatWasSentBeforeTheEndArrives) {
  connect();
  for (int i = 0; i < 50; ++i) socket->send(std::string(10000, 'x'));
  socket->send("logout");
  server.send("unread");
  socket.reset();

  EXPECT_TRUE(server.playUntil([this] { return server.hasClientLeft; }));
  ASSERT_EQ(server.received.size(), 51U);
  EXPECT_EQ(server.received.back(), "logout");
}

// The server reads nothing for a while, so the client's system holds what was sent. The client is a process of its own
// here, since in one of the two cases it ends.
TEST_F(WebSocketTest, whatIsHeldUpNeverArrivesOnceTheLinkIsGivenUp) {
  for (bool isClientEnded : {false, true}) {
    SCOPED_TRACE(isClientEnded);
    events.clear();
    server.received.clear();

    const pid_t client = fork();
    if (client == 0) {
      auto liveFor = [](int ms) {
        for (int i = 0; i < ms; ++i) {
          usleep(1000);
          Scheduler::callDue(0.001);
        }
      };
      beginToConnect(server.address());
      socket->send("hello");
      while (events.empty()) liveFor(1);
      liveFor(200);

      socket->send(std::string(1'000'000, 'x'));
      socket->send("buy");
      liveFor(200);
      if (!isClientEnded) {
        socket->breakOff();
        liveFor(1);
      }
      _exit(0);
    }

    auto hasReceived = [this] {
      usleep(100);  // the client lives in real time
      return !server.received.empty();
    };
    ASSERT_TRUE(server.playUntil(hasReceived, 100));
    waitpid(client, nullptr, 0);  // meanwhile the server reads nothing
    server.passTime(0.5);
    EXPECT_EQ(server.received, std::vector<std::string>{"hello"});
  }
}

TEST_F(WebSocketTest, whatIsHeldUpNeverArrivesInTheNextRun) {
  static UntilRestart<std::unique_ptr<WebSocketClient>> user;
  *user;  // is built before the service that polls its socket, as in the game, and so ends after that
  connect();
  *user = std::move(socket);
  for (int i = 0; i < 6; ++i) (*user)->send(std::string(3'000'000, 'x'));  // more than the system takes
  (*user)->send("buy");

  resetServices();
  beginToConnect("127.0.0.1:9");  // the next run asks another server

  EXPECT_FALSE(server.playUntil([this] { return std::ranges::count(server.received, "buy") > 0; }));
}

}  // namespace
