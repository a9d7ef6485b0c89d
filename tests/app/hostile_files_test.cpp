// Files from strangers: from other players, from other apps on the phone, and from whoever runs its Wi-Fi.
#include <chrono>

#include "app/phone_test.h"
#include "component/widget/ui_head_img.h"
#include "game/subcontract.h"
#include "platform/scene/list_view.h"
#include "support/folders.h"

namespace {

class HostileFilesTest : public PhoneTest {
 protected:
  void enterCity() {
    offer(1);
    phone.texts["getPhoneInfo"] = R"({"localVersion": 30, "plat_id": 7, "autoLoginDebug": "true"})";
    phone.flags["isReLoginView"] = false;
    start();
    ASSERT_TRUE(reachesLogin());
    logInAs("player");
    ASSERT_TRUE(playUntil([] { return Client::isAt(GameStates::Scene); }));
    play(2);
  }
  // What a player of another client says to the world.
  void hear(const std::string& fields) {
    server.push(140000,
                R"({"rs": 0, "type": 1, "chats": [{"name": "孙权", "level": 62, "type": 1, "time": 1772618500, )" +
                    fields + "}]}");
  }
  template <class F>
  static double secondsFor(F&& act) {
    auto before = std::chrono::steady_clock::now();
    act();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - before).count();
  }
  double longestFrame(int frames) {
    double longest = 0;
    for (int i = 0; i < frames; ++i) longest = std::max(longest, secondsFor([&] { frame(); }));
    return longest;
  }
};

// Somebody on the same Wi-Fi answers for the server once. At home the genuine one must prevail again.
TEST_F(HostileFilesTest, aHostilePatchDoesNotStay) {
  offer(2147483647);
  start();
  ASSERT_TRUE(reachesLogin());
  stop();
  int asked = server.asked("patch.zip");
  offer(9);
  start();
  ASSERT_TRUE(playUntil([] { return Downloads::getVersion(Downloads::PATCH) == 9; }));
  EXPECT_GT(server.asked("patch.zip"), asked);
  stop();
  server.page("version/version.txt", "return {mainVersion = 12, subVersion = 1}");  // as new as the package
  start();
  ASSERT_TRUE(playUntil([] { return Downloads::getVersion(Downloads::PATCH) == 1; }));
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
  const std::string card = data + "/sdcard", planted = card + "/bwqGame/";
  phone.texts["getSDPath"] = card;
  std::string layout = Files::read("ui/start/LoginPanel.layout");
  layout.replace(layout.find("进入游戏"), std::string("进入游戏").size(), "种下的字");
  Files::writeFile(planted + "tmpdir12/res/ui/start/LoginPanel.layout", layout);
  for (const char* store : {"settings.store", "versions.store"})
    Files::writeFile(planted + store, "localVersion712\t2147483647\n");
  start();
  ASSERT_TRUE(reachesLogin());
  EXPECT_EQ(loginButton(), "新的征程");
}

// Small files that open to gigabytes, or take many seconds.
TEST_F(HostileFilesTest, aStrangersHeadHoldsNobodyUp) {
  enterCity();
  GameUi::current().openModule({"ChatModule"});
  play(1);
  for (const char* picture : {"head_jpeg.jpg", "head_svg.jpg", "head_png.jpg", "head_passes.jpg"}) {
    static int player = 115;
    Files::writeFile(
        fmt::format("{}customHead/head99999-{}-1_{}.jpg", Files::openPath(), GameConfig::run().serverId, ++player),
        Files::readFile(inSource("tests/app/files/") + picture));
    hear(fmt::format(R"("playerId": "{}", "iconId": 99999, "context": "你好")", (1ll << 32) + player));
    EXPECT_LT(longestFrame(60), 1) << picture;
  }
}

TEST_F(HostileFilesTest, aStrangersVoiceHoldsNobodyUp) {
  enterCity();
  GameUi::current().openModule({"ChatModule"});
  play(1);
  for (const char* voice : {"voice_flac", "voice_midi", "voice_tracker"}) {
    hear(fmt::format(R"("playerId": "4294967411", "iconId": 103, "contextType": 2, "audioSec": 3, "chatClientId": "{}",
                     "context": "{}")",
                     voice, Files::readFile(inSource("tests/app/files/") + voice + ".base64")));
    play(1);
    ListView& lines = Client::panel("WorldChatPanel")->getPanelRoot().find("lines");
    Node& bubble = lines.item(lines.count() - 1)->find("body/bubble");
    EXPECT_LT(secondsFor([&] { Taps::press(bubble); }), 1) << voice;
  }
}

}  // namespace
