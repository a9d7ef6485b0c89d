// What comes from strangers: from other players, from other apps on the phone, and from whoever runs its Wi-Fi.
#include <zlib.h>

#include <ctime>
#include <fstream>

#include "app/phone_test.h"
#include "game/local_db_manager.h"
#include "game/phone_event.h"
#include "game/proxy/player/item_proxy.h"
#include "game/proxy/social/chat_proxy.h"
#include "game/subcontract.h"
#include "platform/core/web_socket_client.h"
#include "platform/scene/list_view.h"
#include "support/folders.h"

namespace {

std::string repeated(const std::string& piece, int times) {
  std::string all;
  while (times-- > 0) all += piece;
  return all;
}

// Zeros, packed: a thousandth of their size.
std::string packedZeros(int megabytes) {
  const std::string zeros(1 << 20, '\0');
  std::string begin(4000, '\0');
  std::string piece(4000, '\0');
  z_stream stream{};
  deflateInit(&stream, 9);
  for (std::string* part : {&begin, &piece}) {  // after a full flush all pieces are alike
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(zeros.data()));
    stream.avail_in = uInt(zeros.size());
    stream.next_out = reinterpret_cast<Bytef*>(part->data());
    stream.avail_out = uInt(part->size());
    deflate(&stream, Z_FULL_FLUSH);
    part->resize(part->size() - stream.avail_out);
  }
  deflateEnd(&stream);
  return begin + repeated(piece, megabytes - 1);
}

std::string bigEndian(uint32_t n) { return {char(n >> 24), char(n >> 16), char(n >> 8), char(n)}; }

// A picture that claims to be 64 x 64 and holds much more data.
std::string pngWithMore(int megabytes) {
  auto chunk = [](const std::string& body) {  // its name and its bytes
    uLong sum = crc32(0, reinterpret_cast<const Bytef*>(body.data()), uInt(body.size()));
    return bigEndian(uint32_t(body.size() - 4)) + body + bigEndian(uint32_t(sum));
  };
  return "\x89PNG\r\n\x1a\n" + chunk("IHDR" + bigEndian(64) + bigEndian(64) + std::string("\x8\2\0\0\0", 5)) +
         chunk("IDAT" + packedZeros(megabytes)) + chunk("IEND");
}

struct Cost {
  double busiestFrame = 0;  // seconds of work, not of waiting for other programs
  double megabytes = 0;
};
double worked() { return double(std::clock()) / CLOCKS_PER_SEC; }

double megabytesOf(std::string_view kind) {
  std::ifstream status("/proc/self/status");
  for (std::string name; status >> name; std::getline(status, name))
    if (double kilobytes = 0; name == kind && status >> kilobytes) return kilobytes / 1024;
  return 0;
}

struct Voices {
  std::vector<ChatInfo> chats;
  FIELDS(chats)
};
struct Items {
  std::vector<ItemInfo> iteminfos;
  FIELDS(iteminfos)
};

class HostileFilesTest : public PhoneTest {
 protected:
  void enterCity() {
    offer(1);
    phone_.textAnswers["getPhoneInfo"] = R"({"localVersion": 30, "plat_id": 7, "autoLoginDebug": "true"})";
    phone_.boolAnswers["isReLoginView"] = false;
    start();
    ASSERT_TRUE(reachesLogin());
    logInAs("player");
    ASSERT_TRUE(waitUntil([] { return Client::isAt(GameStates::Scene); }));
    passTime(2);
  }
  void openChat() {
    GameUi::current().openModule({"ChatModule"});
    passTime(1);
  }
  // Where the publisher tells the account.
  void logInByPublisher(const std::string& userId) {
    onPhoneCall("sdkLoginSuccess", fmt::format(R"({{"userId": "{}", "platformChanleId": 7}})", userId));
    passTime(1);
    Node& login = Client::panel("LoginPanel")->getPanelRoot().find("loginBtn");
    Taps::press(login);
  }

  // What a player of another client says to the world.
  void hear(const std::string& fields) {
    server_.push(140000,
                 R"({"rs": 0, "type": 1, "chats": [{"name": "孙权", "level": 62, "type": 1, "time": 1772618500, )" +
                     fields + "}]}");
  }
  template <class T>
  void say(int command, const T& message) {
    server_.sendFrame(FrameCodec::toClient(
        {{Schemas::moduleOf(command), command, Message::of(Schemas::typeName(command, Way::S2C), message)}}));
  }
  Cost costOf(int frames, const std::function<void()>& act = {}) {
    std::ofstream("/proc/self/clear_refs") << 5;  // resets the highest figure
    const double before = megabytesOf("VmRSS:");
    double began = worked(), busiest = 0;
    if (act) act();
    for (int i = 0; i < frames; ++i) {
      frame();
      busiest = std::max(busiest, worked() - began);
      began = worked();
    }
    return {busiest, megabytesOf("VmHWM:") - before};
  }
};

// Somebody on the same Wi-Fi answers for the server once. At home the genuine one must prevail again.
TEST_F(HostileFilesTest, aHostilePatchDoesNotStay) {
  offer(2147483647);
  start();
  ASSERT_TRUE(reachesLogin());
  stop();
  int asked = server_.pageRequests("patch.zip");
  offer(9);
  start();
  ASSERT_TRUE(waitUntil([] { return Downloads::getVersion(Downloads::PATCH) == 9; }));
  EXPECT_GT(server_.pageRequests("patch.zip"), asked);
  stop();
  server_.page("version/version.txt", "return {mainVersion = 12, subVersion = 1}");  // as new as the package
  start();
  ASSERT_TRUE(waitUntil([] { return Downloads::getVersion(Downloads::PATCH) == 1; }));
  ASSERT_TRUE(reachesLogin());
  EXPECT_EQ(loginButton(), "进入游戏");
}

TEST_F(HostileFilesTest, noScreensStayThatTheServerDoesNotAnnounce) {
  offer(1);
  start();
  ASSERT_TRUE(reachesLogin());
  std::string layout = Files::read("ui/start/LoginPanel.layout");
  layout.replace(layout.find("进入游戏"), std::string("进入游戏").size(), "种下的字");
  Files::writeFile(Downloads::folder(Downloads::MODULES) + "/res/ui/start/LoginPanel.layout", layout);
  Subcontract::setVersion("RebelsModule", 3);
  stop();
  start();
  ASSERT_TRUE(reachesLogin());
  EXPECT_EQ(loginButton(), "进入游戏");
  EXPECT_LT(Subcontract::getVersion("RebelsModule"), 0);
}

// Another app has made the game's folder on the shared storage, with files of its own; no patch was ever fetched.
TEST_F(HostileFilesTest, otherAppsReplaceNoFiles) {
  const std::string card = data_ + "/sdcard";
  const std::string planted = card + "/bwqGame/";
  phone_.textAnswers["getSDPath"] = card;
  std::string layout = Files::read("ui/start/LoginPanel.layout");
  layout.replace(layout.find("进入游戏"), std::string("进入游戏").size(), "种下的字");
  Files::writeFile(planted + "tmpdir12/res/ui/start/LoginPanel.layout", layout);
  for (const char* store : {"settings.store", "versions.store"})
    Files::writeFile(planted + store, "localVersion712\t2147483647\n");
  start();
  ASSERT_TRUE(reachesLogin());
  EXPECT_EQ(loginButton(), "新的征程");
}

// Other apps read the shared storage: whoever knows the account can log in as the player.
TEST_F(HostileFilesTest, otherAppsDoNotReadTheAccount) {
  const std::string card = data_ + "/sdcard";
  phone_.textAnswers["getSDPath"] = card;
  Files::writeFile(card + "/bwqGame/settings.store", "LlastLoginAccount\tsecret-user-id\n");  // of an earlier client
  offer(1);
  phone_.textAnswers["getPhoneInfo"] = R"({"localVersion": 30, "plat_id": 7})";
  phone_.boolAnswers["isReLoginView"] = false;
  start();
  ASSERT_TRUE(reachesLogin());
  ASSERT_TRUE(waitUntil([] { return GameConfig::run().serverId != 0; }));
  logInByPublisher("secret-user-id");
  ASSERT_TRUE(waitUntil([] { return Client::isAt(GameStates::Scene); }));
  stop();
  int files = 0;
  for (const auto& entry : std::filesystem::recursive_directory_iterator(card)) {
    if (!entry.is_regular_file()) continue;
    ++files;
    EXPECT_THAT(Files::readFile(entry.path()), testing::Not(testing::HasSubstr("secret-user-id"))) << entry.path();
  }
  EXPECT_GT(files, 0) << "at least the log lies there";
}

// Small files that open to gigabytes, or take many seconds.
TEST_F(HostileFilesTest, aStrangersHeadHoldsNobodyUp) {
  enterCity();
  openChat();
  auto file = [](const char* name) { return Files::readFile(inSource("tests/app/files/") + name); };
  const std::string hidden = file("head_hidden_passes.jpg");
  const std::string pass = hidden.substr(hidden.size() - 10);
  const std::pair<const char*, std::string> pictures[] = {
      {"jpeg", file("head_jpeg.jpg")},
      {"svg", file("head_svg.jpg")},
      {"png", file("head_png.jpg")},
      {"passes", file("head_passes.jpg")},
      {"passes behind a false mark", hidden + repeated(pass, 50'000)},
      {"arithmetic", file("head_arithmetic.jpg")},
      {"more data than picture", pngWithMore(30'000)}};
  for (const auto& [what, picture] : pictures) {
    static int player = 115;
    Files::writeFile(
        fmt::format("{}customHead/head99999-{}-1_{}.jpg", Files::publicPath(), GameConfig::run().serverId, ++player),
        picture);
    hear(fmt::format(R"("playerId": "{}", "iconId": 99999, "context": "你好")", (1ll << 32) + player));
    EXPECT_LT(costOf(60).busiestFrame, 4) << what;
  }
}

TEST_F(HostileFilesTest, aStrangersVoiceHoldsNobodyUp) {
  enterCity();
  openChat();
  const std::string silence = "/+MYxAAA" + std::string(88, 'A');
  Voices many;
  for (int i = 0; i < 15'000; ++i) {
    many.chats.push_back({.playerId = {115},
                          .context = silence,
                          .contextType = ChatInfo::VOICE,
                          .chatClientId = std::to_string(i),
                          .type = ChatChannel::WORLD});
  }
  say(140000, many);
  EXPECT_LT(costOf(10).busiestFrame, 2);
  hear(R"("playerId": "4294967411", "iconId": 103, "contextType": 2, "audioSec": 2000000000, "context": "a")");
  passTime(1);
  EXPECT_LE(proxy<ChatProxy>().getWorldChatList().back().audioSec, 60);
  for (const char* voice : {"voice_flac", "voice_midi", "voice_tracker"}) {
    hear(fmt::format(R"("playerId": "4294967411", "iconId": 103, "contextType": 2, "audioSec": 3, "chatClientId": "{}",
                     "context": "{}")",
                     voice, Files::readFile(inSource("tests/app/files/") + voice + ".base64")));
    passTime(1);
    ListView& lines = Client::panel("WorldChatPanel")->getPanelRoot().find("lines");
    Node& bubble = lines.item(lines.count() - 1)->find("body/bubble");
    EXPECT_LT(costOf(1, [&] { Taps::press(bubble); }).busiestFrame, 1) << voice;
  }
}

// Whoever answers for the game server packs much into little, and hangs up.
TEST_F(HostileFilesTest, framesThatOpenToGigabytes) {
  constexpr uint32_t most = WebSocketClient::largestMessage, heartbeat = 8888;
  struct Case {
    const char* what;
    uint32_t module, command, size;
  };
  enterCity();
  for (const Case& c : std::initializer_list<Case>{{"too large", 1, heartbeat, 31 << 20},
                                                   {"unknown", 99, 99999999, most - 100},
                                                   {"just small enough", 1, heartbeat, most - 100}}) {
    // One field that nobody knows takes all of it.
    std::string payload = "\x82\xfa\x01";
    for (uint32_t n = c.size - 7; n > 0; n >>= 7) payload += char((n & 0x7f) | (n > 0x7f ? 0x80 : 0));
    payload.resize(c.size);
    std::string body = bigEndian(c.size) + bigEndian(c.module) + bigEndian(c.command) + payload;
    uLongf size = compressBound(body.size());
    std::string packed(size, '\0');
    compress(reinterpret_cast<Bytef*>(packed.data()), &size, reinterpret_cast<const Bytef*>(body.data()), body.size());
    for (int i = 0; i < 40; ++i) server_.sendFrame("\1\1" + packed.substr(0, size));
    for (int i = 0; i < 2000; ++i) server_.poll();
    bool isLast = c.size == most - 100 && c.command == heartbeat;
    if (isLast) server_.drop();
    Cost cost = costOf(40);
    EXPECT_LT(cost.busiestFrame, 3) << c.what;
    EXPECT_LT(cost.megabytes, 300) << c.what;
  }
}

// More frames than the client can read in time: it closes the link, and may connect again.
TEST_F(HostileFilesTest, framesThatPileUp) {
  enterCity();
  const std::string unknownField = "\x82\xfa\x01\xa0\x8d\x06" + std::string(100'000, 'a');
  const std::string frame = std::string("\0\0", 2) + bigEndian(1) + bigEndian(8888) + unknownField;
  for (int i = 0; i < 500; ++i) server_.sendFrame(frame);
  EXPECT_TRUE(waitUntil([] { return !GameConfig::run().isConnected; }));
  EXPECT_THAT(box(), testing::HasSubstr("重新连接"));
  pressBox("okBtn");
  passTime(35);
  EXPECT_TRUE(GameConfig::run().isConnected);
}

// A byte now and then keeps the link alive, and says nothing.
TEST_F(HostileFilesTest, aLoginThatNeverEnds) {
  offer(1);
  phone_.textAnswers["getPhoneInfo"] = R"({"localVersion": 30, "plat_id": 7, "autoLoginDebug": "true"})";
  phone_.boolAnswers["isReLoginView"] = false;
  start();
  ASSERT_TRUE(reachesLogin());
  server_.beSilent(1000);
  logInAs("player");
  ASSERT_TRUE(waitUntil([] { return GameConfig::run().isConnected; }));
  int seconds = 0;
  for (; seconds < 120 && GameConfig::run().isConnected; seconds += 2) {
    server_.sendPart("a");
    passTime(2);
  }
  EXPECT_GT(seconds, 20);
  EXPECT_LT(seconds, 60);
  server_.beSilent(0);
  logInAs("player");
  EXPECT_TRUE(waitUntil([] { return Client::isAt(GameStates::Scene); }));
}

// While an answer is lost, the client stores what the player holds. However much that is, his other settings stay.
TEST_F(HostileFilesTest, aBagWithoutEnd) {
  enterCity();
  LocalDBManager::setValueForKey("BackGroundMusic", 0, LocalDBManager::GLOBAL);
  for (int part = 0; part < 3; ++part) {
    Items items;
    for (int i = 0; i < 45'000; ++i) items.iteminfos.push_back({1'000'000'000 + part * 45'000 + i, 2'000'000'000});
    say(90001, items);
    passTime(0.1);
  }
  server_.beSilent(1000);
  proxy<ItemProxy>().useItem({.typeId = 2048, .num = 1});
  server_.drop();
  EXPECT_LT(costOf(10).busiestFrame, 2);
  ASSERT_FALSE(GameConfig::run().isConnected);
  stop();
  start();
  ASSERT_TRUE(reachesLogin());
  EXPECT_EQ(LocalDBManager::getValueForKey("BackGroundMusic", LocalDBManager::GLOBAL), "0");
}

// A text of millions of characters, as somebody's name and as the server's word.
TEST_F(HostileFilesTest, endlessTexts) {
  enterCity();
  openChat();
  const std::string endless(3'000'000, 'a');
  for (bool isName : {true, false}) {
    if (isName) {
      server_.push(140000, fmt::format(R"({{"rs": 0, "type": 1, "chats": [{{"name": "{}", "level": 62, "type": 1,
                                      "time": 1772618500, "playerId": "4294967411", "iconId": 103, "context": "a"}}]}})",
                                       endless));
    } else {
      server_.push(30200, fmt::format(R"({{"versionName": "{}"}})", endless));
    }
    Cost cost = costOf(60);
    EXPECT_LT(cost.busiestFrame, 1);
    EXPECT_LT(cost.megabytes, 100);
  }
}

// Somebody answers for the server list. A list that is too long is asked for again; the next one is just short enough.
TEST_F(HostileFilesTest, aServerListWithoutEnd) {
  offer(1);
  const std::string list = repeated("a,1,a,a,1,1,1;", 70'000);
  server_.page("Server.GetServerList", repeated(list, 15));
  start();
  ASSERT_TRUE(reachesLogin());
  EXPECT_LT(costOf(30).busiestFrame, 3);
  EXPECT_EQ(GameConfig::run().serverId, 0);
  server_.page("Server.GetServerList", list);
  EXPECT_LT(costOf(80).busiestFrame, 3);
  EXPECT_EQ(GameConfig::run().serverId, 1);
}

// Somebody answers for the server list and for the preview build's record, once. At home the genuine ones prevail.
TEST_F(HostileFilesTest, aHostilePreviewPatchDoesNotStay) {
  phone_.kind = Phone::IOS;  // on an Android the phone's own side would start the client
  offer(1);
  offer(2147483647, 2, "version/preversion.txt");
  const std::string genuine = fmt::format("127.0.0.1,{},一区,桃园结义,1,1,1700000000", server_.port());
  server_.page("Server.GetServerList", genuine + ",pre");
  start();
  ASSERT_TRUE(reachesLogin());
  logInByPublisher("9");
  ASSERT_TRUE(waitUntil([&] { return !box().empty(); }));
  pressBox("okBtn");
  ASSERT_TRUE(waitUntil([&] { return Client::panel("LoginPanel") && loginButton() == "新的征程"; }));
  stop();
  server_.page("version/preversion.txt", "", 404);
  server_.page("Server.GetServerList", genuine);
  start();
  ASSERT_TRUE(reachesLogin());
  EXPECT_EQ(loginButton(), "进入游戏");
}

}  // namespace
