// What comes from strangers: from other players, from other apps on the phone, and from whoever runs its Wi-Fi.
#include <zlib.h>

#include <ctime>
#include <fstream>

#include "app/phone_test.h"
#include "game/local_db_manager.h"
#include "game/proxy/player/item_proxy.h"
#include "game/proxy/social/chat_proxy.h"
#include "game/proxy/start/system_proxy.h"
#include "game/subcontract.h"
#include "platform/core/web_socket_client.h"
#include "platform/scene/list_view.h"
#include "support/folders.h"
#include "support/silence.h"

namespace {

constexpr int kHighestVersion = 2147483647;

std::string repeated(const std::string& piece, int times) {
  std::string all;
  while (times-- > 0) all += piece;
  return all;
}

// Zeros, packed to a thousandth of their size.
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
  auto chunk = [](const std::string& nameAndBytes) {
    const auto* bytes = reinterpret_cast<const Bytef*>(nameAndBytes.data());
    const uLong sum = crc32(0, bytes, uInt(nameAndBytes.size()));
    return bigEndian(uint32_t(nameAndBytes.size() - 4)) + nameAndBytes + bigEndian(uint32_t(sum));
  };
  const std::string redGreenBlue("\x8\2\0\0\0", 5);  // with 8 bits each
  return "\x89PNG\r\n\x1a\n" + chunk("IHDR" + bigEndian(64) + bigEndian(64) + redGreenBlue) +
         chunk("IDAT" + packedZeros(megabytes)) + chunk("IEND");
}

// A field that no message knows, up to its value: its number, and how many bytes the value has.
std::string unknownFieldHead(uint32_t length) {
  std::string head = "\x82\xfa\x01";
  for (; length > 0; length >>= 7) head += char((length & 0x7f) | (length > 0x7f ? 0x80 : 0));
  return head;
}

// Such a field of this many bytes.
std::string unknownField(uint32_t size) {
  constexpr uint32_t headSize = 7;
  std::string field = unknownFieldHead(size - headSize);
  field.resize(size);
  return field;
}

std::string compressed(const std::string& bytes) {
  uLongf size = compressBound(bytes.size());
  std::string packed(size, '\0');
  compress(reinterpret_cast<Bytef*>(packed.data()), &size, reinterpret_cast<const Bytef*>(bytes.data()), bytes.size());
  packed.resize(size);
  return packed;
}

struct Cost {
  double busiestFrame = 0;  // seconds of work, not of waiting for other programs
  double megabytes = 0;
};
double secondsWorked() { return double(std::clock()) / CLOCKS_PER_SEC; }

// `kind` is one of the system's figures: "VmRSS:" is what this program takes now, "VmHWM:" the most that it has taken.
double megabytesOf(std::string_view kind) {
  std::ifstream status("/proc/self/status");
  for (std::string name; status >> name; std::getline(status, name))
    if (double kilobytes = 0; name == kind && status >> kilobytes) return kilobytes / 1024;
  return 0;
}

struct ChatLines {
  std::vector<ChatInfo> chats;
  FIELDS(chats)
};
struct Items {
  std::vector<ItemInfo> iteminfos;
  FIELDS(iteminfos)
};

class StrangersTest : public PhoneTest {
 protected:
  // The phone has a package that no update follows.
  void installNewestPackage(const std::string& info) {
    offerNoUpdate();
    installPackage(info);
  }
  void enterCity() {
    installNewestPackage(kPackageWithOwnLogin);
    start();
    ASSERT_TRUE(reachesLogin());
    logInAs("player");
    ASSERT_TRUE(waitUntil(&isInCity));
    passTime(2);
  }
  void openChat() {
    GameUi::current().openModule({"ChatModule"});
    passTime(1);
  }

  // What a player of another client says to the world.
  void hear(const std::string& fields) {
    server_.push(ChatProxy::SAY,
                 R"({"rs": 0, "type": 1, "chats": [{"name": "孙权", "level": 62, "type": 1, "time": 1772618500, )" +
                     fields + "}]}");
  }
  // The server says this, however large it is.
  template <class T>
  void sendLarge(int command, const T& message) {
    server_.sendFrame(FrameCodec::toClient(
        {{Schemas::moduleOf(command), command, Message::of(Schemas::typeName(command, Way::S2C), message)}}));
  }

  // What it costs the phone to do `act`, if any, and then to play this many frames.
  Cost costOf(int frames, const std::function<void()>& act = {}) {
    std::ofstream("/proc/self/clear_refs") << 5;  // resets the highest figure
    const double before = megabytesOf("VmRSS:");

    double began = secondsWorked();
    double busiest = 0;
    if (act) act();
    for (int i = 0; i < frames; ++i) {
      frame();
      busiest = std::max(busiest, secondsWorked() - began);
      began = secondsWorked();
    }
    return {busiest, megabytesOf("VmHWM:") - before};
  }

  // The player writes his account into the client's own box, as without a publisher.
  static constexpr auto kPackageWithOwnLogin = R"({"localVersion": 30, "plat_id": 7, "autoLoginDebug": "true"})";
  static constexpr auto kPlantedText = "种下的字";  // what the login's button says in files of another app
};

// Somebody on the same Wi-Fi answers for the server once. At home the genuine one must prevail again.
TEST_F(StrangersTest, aHostilePatchDoesNotStay) {
  offerUpdate(kHighestVersion);
  start();
  ASSERT_TRUE(reachesLogin());
  stop();
  const int requestsBefore = patchRequests();

  offerUpdate(9);
  start();
  ASSERT_TRUE(waitUntil([] { return Downloads::getVersion(Downloads::PATCH) == 9; }));
  EXPECT_GT(patchRequests(), requestsBefore);
  stop();

  server_.page(kVersionRecord, "return {mainVersion = 12, subVersion = 1}");  // as new as the package
  start();
  ASSERT_TRUE(waitUntil([] { return Downloads::getVersion(Downloads::PATCH) == 1; }));
  ASSERT_TRUE(reachesLogin());
  EXPECT_EQ(loginButtonText(), kPackageText);
}

TEST_F(StrangersTest, noScreensStayThatTheServerDoesNotAnnounce) {
  installNewestPackage(R"({"localVersion": 1, "plat_id": 7, "isFullPackage": "false"})");  // a full one drops them
  start();
  ASSERT_TRUE(reachesLogin());
  Files::writeFile(Downloads::folder(Downloads::MODULES) + "/res/ui/start/LoginPanel.layout",
                   loginLayoutWith(kPlantedText));
  Subcontract::setVersion("RebelsModule", 3);
  stop();

  start();
  ASSERT_TRUE(reachesLogin());
  EXPECT_EQ(loginButtonText(), kPackageText);
  EXPECT_LT(Subcontract::getVersion("RebelsModule"), 0);
}

// Another app has made the game's folder on the shared storage, with files of its own; no patch was ever fetched.
TEST_F(StrangersTest, otherAppsReplaceNoFiles) {
  const std::string card = data_ + "/sdcard";
  const std::string planted = card + "/bwqGame/";
  phone_.textAnswers["getSDPath"] = card;
  Files::writeFile(planted + "tmpdir12/res/ui/start/LoginPanel.layout", loginLayoutWith(kPlantedText));
  const std::string version = "localVersion712\t2\n";  // that of the server's newest patch, as the client notes it
  for (const char* store : {"settings.store", "versions.store"}) Files::writeFile(planted + store, version);

  start();
  ASSERT_TRUE(reachesLogin());
  EXPECT_EQ(loginButtonText(), kUpdateText);
}

// Other apps read the shared storage: whoever knows the account can log in as the player.
TEST_F(StrangersTest, otherAppsDoNotReadTheAccount) {
  const std::string account = "secret-user-id";
  const std::string card = data_ + "/sdcard";
  phone_.textAnswers["getSDPath"] = card;
  Files::writeFile(card + "/bwqGame/settings.store", "LlastLoginAccount\t" + account + "\n");  // of an earlier client

  installNewestPackage(R"({"localVersion": 30, "plat_id": 7})");
  start();
  ASSERT_TRUE(reachesLogin());
  ASSERT_TRUE(waitUntil(&isServerChosen));
  logInByPublisher(account);
  ASSERT_TRUE(waitUntil(&isInCity));
  stop();

  int files = 0;
  for (const auto& entry : std::filesystem::recursive_directory_iterator(card)) {
    if (!entry.is_regular_file()) continue;
    ++files;
    EXPECT_THAT(Files::readFile(entry.path()), testing::Not(testing::HasSubstr(account))) << entry.path();
  }
  EXPECT_GT(files, 0) << "at least the log lies there";
}

// Small files that open to gigabytes, or take many seconds.
TEST_F(StrangersTest, aStrangersHeadHoldsNobodyUp) {
  enterCity();
  openChat();
  auto file = [](const char* name) { return Files::readFile(inSource("tests/app/files/") + name); };
  const std::string hidden = file("head_hidden_passes.jpg");
  const std::string lastPass = hidden.substr(hidden.size() - 10);
  const struct {
    const char* what;
    std::string picture;
  } heads[] = {{"jpeg", file("head_jpeg.jpg")},
               {"svg", file("head_svg.jpg")},
               {"png", file("head_png.jpg")},
               {"passes", file("head_passes.jpg")},
               {"passes behind a false mark", hidden + repeated(lastPass, 50'000)},
               {"arithmetic", file("head_arithmetic.jpg")},
               {"more data than picture", pngWithMore(30'000)}};

  int player = 115;
  for (const auto& [what, picture] : heads) {
    ++player;
    const int64_t playerId = (1ll << 32) + player;  // "1_116" in the name of a file
    Files::writeFile(
        fmt::format("{}customHead/head99999-{}-1_{}.jpg", Files::publicPath(), GameConfig::run().serverId, player),
        picture);
    hear(fmt::format(R"("playerId": "{}", "iconId": 99999, "context": "你好")", playerId));
    EXPECT_LT(costOf(60).busiestFrame, 4) << what;
  }
}

TEST_F(StrangersTest, aStrangersVoiceHoldsNobodyUp) {
  enterCity();
  openChat();

  ChatLines many;
  for (int i = 0; i < 15'000; ++i) {
    many.chats.push_back({.playerId = {115},
                          .context = kSilence,
                          .contextType = ChatInfo::VOICE,
                          .chatClientId = std::to_string(i),
                          .type = ChatChannel::WORLD});
  }
  sendLarge(ChatProxy::SAY, many);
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
TEST_F(StrangersTest, framesThatOpenToGigabytesHoldNobodyUp) {
  constexpr uint32_t most = WebSocketClient::largestMessage;
  const struct {
    const char* what;
    uint32_t module, command, size;
    bool hangsUp;
  } cases[] = {{"too large", 1, NetChannel::HEARTBEAT, 31 << 20, false},
               {"unknown", 99, 99999999, most - 100, false},
               {"just small enough", 1, NetChannel::HEARTBEAT, most - 100, true}};
  enterCity();

  for (const auto& [what, module, command, size, hangsUp] : cases) {
    const std::string oneCompressed = "\1\1";
    const std::string message = bigEndian(size) + bigEndian(module) + bigEndian(command) + unknownField(size);
    const std::string frame = oneCompressed + compressed(message);
    for (int i = 0; i < 40; ++i) server_.sendFrame(frame);
    for (int i = 0; i < 2000; ++i) server_.poll();  // until all of them are on their way
    if (hangsUp) server_.drop();

    const Cost cost = costOf(40);
    EXPECT_LT(cost.busiestFrame, 3) << what;
    EXPECT_LT(cost.megabytes, 300) << what;
  }
}

TEST_F(StrangersTest, theLinkIsClosedWhenFramesPileUp) {
  enterCity();

  const std::string oneWithoutLength("\0\0", 2);
  const std::string field = unknownFieldHead(100'000) + std::string(100'000, 'a');
  const std::string frame = oneWithoutLength + bigEndian(1) + bigEndian(NetChannel::HEARTBEAT) + field;
  for (int i = 0; i < 500; ++i) server_.sendFrame(frame);  // more than the client can read in time
  EXPECT_TRUE(waitUntil([] { return !GameConfig::run().isConnected; }));

  EXPECT_THAT(boxText(), testing::HasSubstr("重新连接"));
  pressInBox("okBtn");
  passTime(35);
  EXPECT_TRUE(GameConfig::run().isConnected);
}

// A byte now and then keeps the link alive, and says nothing.
TEST_F(StrangersTest, aLoginThatNeverEndsIsBrokenOff) {
  installNewestPackage(kPackageWithOwnLogin);
  start();
  ASSERT_TRUE(reachesLogin());
  server_.beSilent(1000);
  logInAs("player");
  ASSERT_TRUE(waitUntil([] { return GameConfig::run().isConnected; }));

  int seconds = 0;
  while (seconds < 120 && GameConfig::run().isConnected) {
    server_.sendPart("a");
    passTime(2);
    seconds += 2;
  }
  EXPECT_GT(seconds, 20);
  EXPECT_LT(seconds, 60);

  server_.beSilent(0);
  logInAs("player");
  EXPECT_TRUE(waitUntil(&isInCity));
}

// While an answer is lost, the client stores what the player holds. However much that is, his other settings stay.
TEST_F(StrangersTest, aBagWithoutEndLeavesTheSettings) {
  constexpr int woodenChest = 2048;
  enterCity();
  LocalDBManager::setValueForKey("BackGroundMusic", 0, LocalDBManager::GLOBAL);

  for (int part = 0; part < 3; ++part) {
    Items items;
    for (int i = 0; i < 45'000; ++i) items.iteminfos.push_back({1'000'000'000 + part * 45'000 + i, 2'000'000'000});
    sendLarge(ItemProxy::USE_ITEM, items);
    passTime(0.1);
  }
  server_.beSilent(1000);
  proxy<ItemProxy>().useItem({.typeId = woodenChest, .num = 1});
  server_.drop();
  EXPECT_LT(costOf(10).busiestFrame, 2);
  ASSERT_FALSE(GameConfig::run().isConnected);
  stop();

  start();
  ASSERT_TRUE(reachesLogin());
  EXPECT_EQ(LocalDBManager::getValueForKey("BackGroundMusic", LocalDBManager::GLOBAL), "0");
}

TEST_F(StrangersTest, endlessTextsHoldNobodyUp) {
  enterCity();
  openChat();
  const std::string endless(3'000'000, 'a');
  const std::string chat = fmt::format(R"({{"rs": 0, "type": 1, "chats": [{{"name": "{}", "level": 62, "type": 1,
                                      "time": 1772618500, "playerId": "4294967411", "iconId": 103, "context": "a"}}]}})",
                                       endless);
  const std::string version = fmt::format(R"({{"versionName": "{}"}})", endless);

  for (const auto& [command, message] :
       {std::pair<int, std::string>(ChatProxy::SAY, chat), {SystemProxy::GET_VERSION, version}}) {
    server_.push(command, message);
    const Cost cost = costOf(60);
    EXPECT_LT(cost.busiestFrame, 1);
    EXPECT_LT(cost.megabytes, 100);
  }
}

// Somebody answers for the server list. A list that is too long is asked for again; the next one is just short enough.
TEST_F(StrangersTest, aServerListWithoutEndHoldsNobodyUp) {
  offerNoUpdate();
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
TEST_F(StrangersTest, aHostilePreviewPatchDoesNotStay) {
  phone_.kind = Phone::IOS;  // on an Android the phone's own side would start the client
  offerNoUpdate();
  offerUpdate(kHighestVersion, kPreviewRecord);
  server_.page("Server.GetServerList", serverLine("一区", "桃园结义", 1, true));
  start();
  ASSERT_TRUE(reachesLogin());
  logInByPublisher("9");
  ASSERT_TRUE(awaitBox());
  pressInBox("okBtn");
  ASSERT_TRUE(waitUntil([this] { return isUpdatedLoginShown(); }));
  stop();

  server_.page(kPreviewRecord, "", 404);
  server_.page("Server.GetServerList", serverLine("一区", "桃园结义", 1));
  start();
  ASSERT_TRUE(reachesLogin());
  EXPECT_EQ(loginButtonText(), kPackageText);
}

}  // namespace
