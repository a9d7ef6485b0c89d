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
  void connect(const std::string& address) {
    socket = std::make_unique<WebSocketClient>(
        "ws://" + address,
        WebSocketClient::Events{handler(this, [this] { heard += "open "; }),
                                handler(this, [this](const std::string& m) { onMessage(m); }),
                                handler(this, [this] { end("close "); }), handler(this, [this] { end("error "); })});
  }
  void connect() {
    connect(server.address());
    ASSERT_TRUE(server.playUntil([this] { return heard == "open "; }));
  }
  void onMessage(const std::string& message) {
    messages.push_back(message);
    if (message == "go") socket.reset();
  }
  void end(const std::string& how) {
    heard += how;
    socket.reset();  // every user lets go of the socket then
  }
  // What the socket tells until nothing more comes.
  std::string fate(double seconds = 0.5) {
    server.playUntil([] { return false; }, seconds);
    return heard;
  }

  LoopbackServer server;
  std::unique_ptr<WebSocketClient> socket;
  std::string heard;
  std::vector<std::string> messages;
};

TEST_F(WebSocketTest, carriesMessagesBothWaysInOrder) {
  connect(server.address());
  std::vector<std::string> sent{"early", std::string("\0\xff", 2), std::string(1 << 20, 'x'), "last"};
  for (const std::string& message : sent) socket->send(message);
  EXPECT_TRUE(server.playUntil([&] { return server.received.size() == sent.size(); }));
  EXPECT_TRUE(server.received == sent);
  for (const char* message : {"a", "", "b"}) server.send(message);
  EXPECT_TRUE(server.playUntil([&] { return messages.size() == 3; }));
  EXPECT_EQ(messages, (std::vector<std::string>{"a", "", "b"}));
  EXPECT_EQ(heard, "open ");
}

TEST_F(WebSocketTest, endsInOneCall) {
  struct {
    const char* what;
    std::function<void()> happens;
    std::string fate;
  } cases[] = {
      {"the server says goodbye", [this] { server.close(); }, "open close "},
      {"the server vanishes", [this] { server.drop(); }, "open close "},
      {"a message too big", [this] { server.sendRaw(std::string("\x82\x7f\0\0\0\x01\0\0\0\0", 10)); }, "open error "},
      {"no frame", [this] { server.sendRaw("HTTP/1.1 200 OK\r\n\r\n"); }, "open error "},
      {"half a frame",
       [this] {
         server.sendRaw(
             "\x82\x05"
             "ab");
         server.drop();
       },
       "open close "},
      {"the client goes", [this] { socket.reset(); }, "open "},
      {"the client goes while it hears a message",
       [this] {
         server.send("go");
         server.send("more");
       },
       "open "},
  };
  for (auto& c : cases) {
    SCOPED_TRACE(c.what);
    heard.clear();
    connect();
    for (int i = 0; i < 3; ++i) socket->send("under way");
    c.happens();
    EXPECT_EQ(fate(), c.fate);
  }
  EXPECT_EQ(messages, std::vector<std::string>{"go"});
}

TEST_F(WebSocketTest, whatCannotOpenIsAnError) {
  std::string deaf = LoopbackServer().address();
  for (const std::string& address :
       {deaf, std::string("nowhere.invalid:80"), std::string("127.0.0.1:port"), std::string()}) {
    heard.clear();
    connect(address);
    EXPECT_EQ(heard, "") << "never from within the constructor";
    EXPECT_TRUE(server.playUntil([this] { return heard == "error "; }, 100)) << address;
  }
  heard.clear();
  server.answers["/"] = LoopbackServer::page("not a web socket");
  connect(server.address());
  EXPECT_EQ(fate(), "error ");
}

TEST_F(WebSocketTest, aServerThatNeverAnswersIsGivenUp) {
  server.isMute = true;
  for (double speed : {1, 2}) {  // the speed of a battle that the player watches meanwhile
    Scheduler::setTimeScale(speed);
    heard.clear();
    connect(server.address());
    EXPECT_EQ(fate(9), "");
    EXPECT_EQ(fate(2), "error ");
  }
}

TEST_F(WebSocketTest, findsTheServerInABadNetwork) {
  const std::string port = server.address().substr(server.address().find(':'));
  auto opens = [this](double seconds) {
    return server.playUntil(
        [this] {
          std::this_thread::sleep_for(std::chrono::microseconds(100));  // a name is looked up in real time
          return heard == "open ";
        },
        seconds);
  };
  const SilentAddress silent(uint16_t(std::stoi(port.substr(1))));
  giveAddresses("nobody.invalid", {});
  connect("nobody.invalid" + port);
  EXPECT_FALSE(opens(0.5));
  giveAddresses("server.invalid", {"127.0.0.1"});
  connect("server.invalid" + port);
  EXPECT_TRUE(opens(3)) << "while another name is still looked up";
  giveAddresses("server.invalid", {SilentAddress::address, "127.0.0.1"});
  heard.clear();
  connect("server.invalid" + port);
  EXPECT_TRUE(opens(9)) << "behind an address that is silent";
  giveAddresses("nobody.invalid", {"127.0.0.1"});  // lets the thread end
}

TEST_F(WebSocketTest, whatWasSentBeforeTheEndArrives) {
  connect();
  for (int i = 0; i < 50; ++i) socket->send(std::string(10000, 'x'));
  socket->send("logout");
  server.send("unread");
  socket.reset();
  EXPECT_TRUE(server.playUntil([this] { return server.isLeft; }));
  ASSERT_EQ(server.received.size(), 51U);
  EXPECT_EQ(server.received.back(), "logout");
}

// What the system has taken, but the server not yet, since it reads nothing for a while.
TEST_F(WebSocketTest, whatIsHeldUpNeverArrivesOnceTheLinkIsGivenUp) {
  for (bool isClientEnded : {false, true}) {
    SCOPED_TRACE(isClientEnded);
    heard.clear();
    server.received.clear();
    const pid_t client = fork();
    if (client == 0) {
      connect(server.address());
      socket->send("hello");
      auto play = [](int frames) {
        for (; frames > 0; --frames) {
          usleep(1000);
          Scheduler::callDue(0.001);
        }
      };
      while (heard.empty()) play(1);
      play(200);
      socket->send(std::string(1'000'000, 'x'));
      socket->send("buy");
      play(200);
      if (!isClientEnded) {
        socket->breakOff();
        play(1);
      }
      _exit(0);
    }
    auto hasCome = [this] {
      usleep(100);
      return !server.received.empty();
    };
    ASSERT_TRUE(server.playUntil(hasCome, 100));
    waitpid(client, nullptr, 0);
    fate();
    EXPECT_EQ(server.received, std::vector<std::string>{"hello"});
  }
}

TEST_F(WebSocketTest, whatIsHeldUpNeverArrivesInTheNextRun) {
  static UntilRestart<std::unique_ptr<WebSocketClient>> user;
  *user;  // is there before its first socket, as in the game
  connect();
  *user = std::move(socket);
  for (int i = 0; i < 6; ++i) (*user)->send(std::string(3'000'000, 'x'));  // more than the system takes
  (*user)->send("buy");
  resetServices();
  connect("127.0.0.1:9");
  EXPECT_FALSE(server.playUntil([this] { return std::ranges::count(server.received, "buy") > 0; }));
}

}  // namespace
