// Updates, and what they bring.
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include "app/phone_test.h"
#include "game/local_db_manager.h"
#include "game/modules/war.h"
#include "game/modules/world.h"
#include "game/phone_event.h"
#include "game/proxy/start/system_proxy.h"
#include "game/sdk_manager.h"
#include "game/subcontract.h"
#include "game/version_manager.h"
#include "platform/scene/list_view.h"
#include "support/full_disk.h"

namespace {

using testing::Contains;
using testing::HasSubstr;
using testing::Not;

using UpdateTest = PhoneTest;

void press(const char* panel, const char* widget) {
  Node& pressed = Client::panel(panel)->getPanelRoot().find(widget);
  Taps::press(pressed);
}

// Sends a version record to whoever asks, over a network that carries 2000 bytes a second for all of them together.
struct SlowNetwork {
  SlowNetwork() {
    sockaddr_in any{};
    any.sin_family = AF_INET;
    any.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof any;
    bind(door, reinterpret_cast<sockaddr*>(&any), size);
    listen(door, 100);
    getsockname(door, reinterpret_cast<sockaddr*>(&any), &size);
    port = ntohs(any.sin_port);
  }
  ~SlowNetwork() {
    for (auto& [link, sent] : links) close(link);
    close(door);
  }
  void frame() {
    constexpr size_t each = 50;  // bytes
    for (int link; (link = accept(door, nullptr, nullptr)) >= 0;) links.emplace_back(link, 0);
    if (links.empty()) return;
    auto [link, sent] = links.front();
    links.pop_front();
    char request[4096];
    recv(link, request, sizeof request, MSG_DONTWAIT);  // unread, it would turn the end into a reset
    const std::string piece = record.substr(std::min(sent, record.size()), each);
    if (send(link, piece.data(), piece.size(), MSG_NOSIGNAL) < 0 || piece.empty()) {
      close(link);
    } else {
      links.emplace_back(link, sent + piece.size());
    }
  }
  const int door = socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK, 0);
  int port = 0;
  std::deque<std::pair<int, size_t>> links;  // with how much was sent
  const std::string record =
      "HTTP/1.0 200 OK\r\n\r\nreturn {mainVersion = 12, subVersion = 1" + std::string(30000, ' ') + "}";
};

TEST_F(UpdateTest, saysThatAMessageSchemaIsDamaged) {
  std::string archive = data_ + "/offer.zip";
  writeArchive(archive, {{"12-package-1-2.txt", "2"}, {"res/proto/M8.pb", ""}});
  server_.page("patch.zip", Files::readFile(archive));
  start();
  ASSERT_TRUE(waitUntil([this] { return !box().empty(); }));
  EXPECT_THAT(box(), HasSubstr("已损坏"));
  EXPECT_FALSE(Client::panel("LoginPanel"));
  EXPECT_EQ(server_.pageRequests("patch.zip"), 2) << "a damaged package is fetched once more";
}

TEST_F(UpdateTest, aSlowNetworkBringsTheVersionRecordInTheEnd) {
  SlowNetwork network;
  std::string settings = Files::read("settings.txt");
  const std::string usual = "127.0.0.1:7600/version/version.txt";
  ASSERT_NE(settings.find(usual), settings.npos);
  settings.replace(settings.find(usual), usual.size(), fmt::format("127.0.0.1:{}/", network.port));
  Files::createFolder(data_ + "/slow");
  Files::writeFile(data_ + "/slow/settings.txt", settings);
  Files::searchFirst(data_ + "/slow");
  start();
  for (int i = 0; i < 3000 && !Client::panel("LoginPanel"); ++i) {
    network.frame();
    frame();
  }
  EXPECT_TRUE(Client::panel("LoginPanel"));
}

TEST_F(UpdateTest, fetchesAPatchAnewThatWasDamagedLater) {
  start();
  ASSERT_TRUE(reachesLogin());
  Files::writeFile(Downloads::folder(Downloads::PATCH) + "/res/proto/M8.pb", "");
  stop();
  start();
  ASSERT_TRUE(reachesLogin());
  EXPECT_EQ(loginButton(), "新的征程");
  EXPECT_EQ(server_.pageRequests("patch.zip"), 2);
  const std::string patch = Downloads::folder(Downloads::PATCH);
  stop();
  std::filesystem::remove_all(patch);  // and the client was ended before it noted that
  start();
  ASSERT_TRUE(reachesLogin());
  EXPECT_EQ(loginButton(), "新的征程");
  EXPECT_EQ(server_.pageRequests("patch.zip"), 3);
}

TEST_F(UpdateTest, fetchesAPatchAnewOfWhichThePhoneHasDeletedAFile) {
  start();
  ASSERT_TRUE(reachesLogin());
  const std::string deleted = Downloads::folder(Downloads::PATCH) + "/res/ui/start/LoginPanel.layout";
  stop();
  ASSERT_TRUE(std::filesystem::remove(deleted));
  start();
  ASSERT_TRUE(reachesLogin());
  EXPECT_EQ(loginButton(), "新的征程");
}

TEST_F(UpdateTest, keepsAPatchThatPutsAFileInThePlaceOfAFolder) {
  phone_.textAnswers["getPhoneInfo"] = R"({"localVersion": 0, "plat_id": 7})";
  offer(1);
  start();
  ASSERT_TRUE(reachesLogin());
  for (const char* file : {"1", "2", "3", "4"})
    Files::writeFile(Downloads::folder(Downloads::PATCH) + "/list/" + file, "");
  stop();
  offer(2);
  writeArchive(data_ + "/offer.zip", {{"12-package-1-2.txt", "2"}, {"list", "1, 2, 3, 4"}});
  server_.page("patch.zip", Files::readFile(data_ + "/offer.zip"));
  start();
  ASSERT_TRUE(reachesLogin());
  EXPECT_EQ(server_.pageRequests("patch.zip"), 2);
}

TEST_F(UpdateTest, dropsFetchedScreensThatWereDamagedLater) {
  // As in the first package of a main version.
  phone_.textAnswers["getPhoneInfo"] = R"({"localVersion": 0, "plat_id": 7, "isFullPackage": "false"})";
  offer(0);
  start();
  ASSERT_TRUE(reachesLogin());
  const std::string damaged = Downloads::folder(Downloads::MODULES) + "/res/proto/M8.pb";
  stop();
  Files::writeFile(damaged, "");
  start();
  EXPECT_TRUE(reachesLogin());
  EXPECT_FALSE(Files::exists(damaged));
}

TEST_F(UpdateTest, aFullPackageHasItsOwnScreens) {
  Files::writeFile(data_ + "/tmpres12/res/older.txt", "");
  for (bool isFull : {false, true}) {
    phone_.textAnswers["getPhoneInfo"] = fmt::format(R"({{"localVersion": 2, "isFullPackage": "{}"}})", isFull);
    start();
    EXPECT_EQ(Files::find("older.txt").empty(), isFull);
    stop();
  }
}

// Two starts with an update end by themselves, before anybody could offer a better one.
TEST_F(UpdateTest, dropsAPatchUnderWhichTheClientHasEndedAtOnceTwice) {
  auto startAndEnd = [&](const std::function<void()>& meanwhile) {
    const std::string left = data_ + ".left";
    start();
    meanwhile();
    std::filesystem::copy(data_, left, std::filesystem::copy_options::recursive);
    stop();
    std::filesystem::remove_all(data_);
    std::filesystem::rename(left, data_);  // as if nobody had closed the client properly
  };
  startAndEnd([this] { ASSERT_TRUE(reachesLogin()); });
  EXPECT_EQ(server_.pageRequests("patch.zip"), 1);

  server_.page("version/version.txt", "", 500);  // nor is there a network
  startAndEnd([] { EXPECT_NE(Files::find("12-package-1-2.txt"), "") << "the battery may have died"; });
  start();
  EXPECT_EQ(Files::find("12-package-1-2.txt"), "");
  stop();
  offer(2);
  startAndEnd([this] {
    ASSERT_TRUE(reachesLogin());
    EXPECT_EQ(loginButton(), "新的征程");
    passTime(6);
  });
  EXPECT_EQ(server_.pageRequests("patch.zip"), 2) << "the patch is fetched anew";

  const struct {
    const char* how;
    std::function<void()> ends;
  } soundly[] = {
      {"after a while without a network", [this] { passTime(6); }},
      {"from the list of apps", [] { onPhoneCall("applicationDidEnterBackground"); }},
  };
  server_.page("version/version.txt", "", 500);
  for (const auto& [how, ends] : soundly) {
    for (int i = 0; i < 2; ++i) startAndEnd(ends);
    start();
    EXPECT_NE(Files::find("12-package-1-2.txt"), "") << how;
    stop();
  }
  for (int i = 0; i < 2; ++i) {
    start();
    FullDisk full;
    passTime(6);
    stop();
  }
  start();
  EXPECT_NE(Files::find("12-package-1-2.txt"), "") << "with a full disk";
}

TEST_F(UpdateTest, startsAgainWithThePatchAndNothingOfTheOldRun) {
  start();
  std::weak_ptr<Node> scene = Director::scene()->weak_from_this();
  std::weak_ptr<void> model = proxy<SystemProxy>().life();
  Sprite& ground = Client::panel("LoaderPanel")->getPanelRoot().find("ground");
  std::weak_ptr<Texture> texture = ground.texture();
  ASSERT_TRUE(reachesLogin());
  EXPECT_EQ(loginButton(), "新的征程");
  EXPECT_EQ(server_.pageRequests("patch.zip"), 1);
  EXPECT_EQ(GameConfig::run().clientVersion, "12.2");
  EXPECT_TRUE(scene.expired() && model.expired() && texture.expired());

  stop();
  start();
  ASSERT_TRUE(reachesLogin());
  EXPECT_EQ(server_.pageRequests("patch.zip"), 1) << "is installed once";
}

TEST_F(UpdateTest, saysThatAFetchedPatchIsBeingUnpacked) {
  writeArchive(data_ + "/offer.zip", {{"12-package-1-2.txt", "2"}, {"res/large.txt", std::string(10 << 20, 'x')}});
  server_.page("patch.zip", Files::readFile(data_ + "/offer.zip"));
  start();
  auto says = [](const char* words) {
    BasicPanel* panel = Client::panel("LoaderPanel");
    if (!panel) return false;
    Text& state = panel->getPanelRoot().find("mainPanel/stateTxt");
    return state.text().find(words) != std::string::npos;
  };
  EXPECT_TRUE(waitUntil([&] { return says("已下载"); }));
  EXPECT_TRUE(waitUntil([&] { return says("正在加载资源中"); }));
}

TEST_F(UpdateTest, asksForTheVersionEveryThreeSeconds) {
  server_.page("version/version.txt", "", 500);
  start();
  passTime(10);
  EXPECT_EQ(server_.pageRequests("version/version.txt"), 4);
  server_.page("version/version.txt", "<html>no record</html>");
  passTime(6);
  EXPECT_EQ(server_.pageRequests("version/version.txt"), 6);
  offer(1);
  EXPECT_TRUE(reachesLogin());
  EXPECT_EQ(server_.pageRequests("patch.zip"), 0);
}

TEST_F(UpdateTest, dropsThePatchThatANewerPackageHasOvertaken) {
  start();
  ASSERT_TRUE(waitUntil([&] { return Downloads::getVersion(Downloads::PATCH) == 2 && reachesLogin(); }));
  stop();
  phone_.textAnswers["getPhoneInfo"] = R"({"localVersion": 3, "plat_id": 7})";
  offer(3);
  const std::string older[] = {"/tmpdir11/res/a.txt", "/tmpres9.zip"};  // of earlier main versions
  for (const std::string& file : older) Files::writeFile(data_ + file, "");
  start();
  for (const std::string& file : older) EXPECT_FALSE(Files::exists(data_ + file)) << file;
  EXPECT_EQ(Files::find("12-package-1-2.txt"), "");
  ASSERT_TRUE(reachesLogin());
  EXPECT_EQ(loginButton(), "进入游戏");
}

// The record of the next update comes before its archive, which takes the place of this one.
TEST_F(UpdateTest, fetchesWhatWasPublishedMeanwhile) {
  phone_.textAnswers["getPhoneInfo"] = R"({"localVersion": 0, "plat_id": 7})";
  auto archive = [this] { return Files::readFile(data_ + "/offer.zip"); };
  offer(1);
  const std::string first = archive();
  start();
  ASSERT_TRUE(waitUntil([this] { return server_.pageRequests("version/version.txt") == 1; }));
  offer(2);
  const std::string next = archive();
  server_.page("patch.zip", first);
  ASSERT_TRUE(waitUntil([] { return Downloads::getVersion(Downloads::PATCH) == 1; }));
  server_.page("patch.zip", next);
  ASSERT_TRUE(reachesLogin());
  EXPECT_NE(Files::find("12-package-1-2.txt"), "");
}

TEST_F(UpdateTest, fetchesAtTheLoginWhatCameWhileThePlayerWaited) {
  phone_.kind = Phone::IOS;  // on an Android the phone's own side would start the client
  auto logIn = [] {
    onPhoneCall("sdkLoginSuccess", R"({"userId": "9", "platformChanleId": 7})");
    Node& login = Client::panel("LoginPanel")->getPanelRoot().find("loginBtn");
    Taps::press(login);
  };
  auto isIn = [this] { return server_.wasSent(9999, "{}"); };
  const struct {
    const char* what;
    std::function<void()> meanwhile;
    bool isUpdated;
  } cases[] = {{"nothing", [] {}, false},
               {"the record can't be read", [this] { server_.page("version/version.txt", "<html>"); }, false},
               {"the server is silent", [this] { server_.page("version/version.txt", "", 500); }, false},
               {"an update", [this] { offer(2); }, true}};
  for (const auto& one : cases) {
    SCOPED_TRACE(one.what);
    offer(1);
    start();
    ASSERT_TRUE(reachesLogin());
    passTime(61);
    one.meanwhile();
    server_.forgetSent();
    logIn();
    if (one.isUpdated) {
      ASSERT_TRUE(waitUntil([this] { return Client::panel("LoginPanel") && loginButton() == "新的征程"; }));
      EXPECT_FALSE(isIn());
      onPhoneCall("sdkLoginSuccess", R"({"userId": "9", "platformChanleId": 7})");
    }
    EXPECT_TRUE(waitUntil(isIn));
    EXPECT_EQ(Downloads::getVersion(Downloads::PATCH), one.isUpdated ? 2 : 1);
    stop();
  }
}

// An update that the player breaks off, or whose package is broken: the client starts, and updates the next time.
TEST_F(UpdateTest, survivesAnUpdateThatBreaksOff) {
  start();
  waitUntil([&] { return server_.pageRequests("patch.zip") > 0; });
  stop();

  offer(2, 3);  // a file is missing
  start();
  ASSERT_TRUE(waitUntil([&] { return !box().empty(); }));
  EXPECT_EQ(box(), "更新异常，请检测网络");
  EXPECT_EQ(Downloads::getVersion(Downloads::PATCH), 1);
  EXPECT_EQ(Files::find("12-package-1-2.txt"), "") << "no part of it is installed";
  offer(2);
  pressBox("okBtn");
  ASSERT_TRUE(reachesLogin());
  EXPECT_EQ(loginButton(), "新的征程");
}

TEST_F(UpdateTest, unpacksWhatAnIphonesPackageBringsOnce) {
  phone_.kind = Phone::IOS;
  offer(1);
  std::string layout = Files::read("ui/start/LoginPanel.layout");
  layout.replace(layout.find("进入游戏"), std::string("进入游戏").size(), "重返战场");
  Files::writeFile(data_ + "/versions.store", "is_first_install1\t2\n");  // the package 11.1 has left it
  const std::string package = data_ + "/package";
  Files::createFolder(package);
  writeArchive(package + "/source.zip", {{"res/ui/start/LoginPanel.layout", layout}});
  Files::searchFirst(package);
  start();
  const std::string half = Downloads::folder(Downloads::PACKED);
  stop();
  Files::createFolder(half);  // the client was ended while it unpacked them
  Files::searchFirst(package);
  start();
  ASSERT_TRUE(reachesLogin());
  EXPECT_EQ(loginButton(), "重返战场");
  stop();
  Files::searchFirst(package);
  start();
  ASSERT_TRUE(reachesLogin());
  EXPECT_EQ(loginButton(), "重返战场");

  const std::string damaged = Downloads::folder(Downloads::PACKED) + "/res/proto/M8.pb";
  stop();
  Files::writeFile(damaged, "");
  start();
  ASSERT_TRUE(reachesLogin());
  stop();
  Files::searchFirst(package);
  start();
  ASSERT_TRUE(reachesLogin());
  EXPECT_EQ(loginButton(), "重返战场") << "is unpacked anew";
}

TEST_F(UpdateTest, aFirstStartWaitsUntilThePhoneHasRoom) {
  const std::string package = data_ + "/package";
  Files::createFolder(package);
  writeArchive(package + "/source.zip", {{"res/unpacked.txt", "x"}});
  for (Phone kind : {Phone::ANDROID, Phone::IOS}) {
    phone_.kind = kind;
    if (kind == Phone::IOS) Files::searchFirst(package);
    start();
    {
      FullDisk full;
      for (int i = 0; i < 2; ++i) {
        ASSERT_TRUE(waitUntil([this] { return !box().empty(); }));
        EXPECT_THAT(box(), HasSubstr("请检查手机的存储空间"));
        pressBox(kind == Phone::IOS ? "middOkBtn" : "okBtn");
        passTime(1);
      }
    }
    ASSERT_TRUE(waitUntil([this] { return !box().empty() || Client::panel("LoginPanel"); }));
    if (!box().empty()) pressBox(kind == Phone::IOS ? "middOkBtn" : "okBtn");
    ASSERT_TRUE(reachesLogin());
    EXPECT_EQ(loginButton(), "新的征程");
    stop();
  }
}

TEST_F(UpdateTest, sendsOldClientsToTheStore) {
  server_.page("version/version.txt", "return {mainVersion = 13, subVersion = 1}");
  start();
  passTime(2);
  EXPECT_THAT(box(), HasSubstr("自行下载最新安装包"));
  EXPECT_THAT(phone_.calls, Not(Contains("exitApp")));
  pressBox("middOkBtn");
  EXPECT_THAT(phone_.calls, Contains("exitApp"));
  EXPECT_EQ(Client::panel("LoginPanel"), nullptr);

  stop();
  phone_.kind = Phone::IOS;
  start();
  passTime(2);
  pressBox("middOkBtn");
  passTime(1);
  EXPECT_THAT(phone_.calls, Contains(HasSubstr("openAppStore")));
  EXPECT_THAT(box(), HasSubstr("自行下载最新安装包")) << "the player comes back without the new package";
}

// A preview server has files of its own. The client fetches them, starts again, and logs in by itself.
TEST_F(UpdateTest, fetchesThePreviewBuildAndLogsIn) {
  phone_.kind = Phone::IOS;  // on an Android the phone's own side would start the client
  offer(1);
  offer(2, 2, "version/preversion.txt");
  server_.page("Server.GetServerList", fmt::format("127.0.0.1,{},一区,抢先体验,1,5,1700000000,pre", server_.port()));
  start();
  ASSERT_TRUE(reachesLogin());
  EXPECT_EQ(loginButton(), "进入游戏");
  auto logIn = [] {  // the kit has a thread of its own
    std::thread(&postPhoneCall, "sdkLoginSuccess", R"({"userId": "9", "platformChanleId": 7})").join();
  };
  logIn();
  passTime(1);
  Node& login = Client::panel("LoginPanel")->getPanelRoot().find("loginBtn");
  Taps::press(login);
  ASSERT_TRUE(waitUntil([&] { return !box().empty(); }));
  EXPECT_EQ(box(), "服务器游戏版本有更新，是否进行更新？");
  pressBox("okBtn");
  ASSERT_TRUE(waitUntil([&] { return Client::panel("LoginPanel") && loginButton() == "新的征程"; }));
  logIn();
  EXPECT_TRUE(waitUntil([&] { return server_.wasSent(9999, R"({"account": "9_7", "areId": 5})"); }));
}

// A newer version of an installed preview build leads on from it, or else from the usual files.
TEST_F(UpdateTest, keepsThePreviewBuildUntilItsNextVersionIsThere) {
  phone_.kind = Phone::IOS;
  offer(1);
  server_.page("Server.GetServerList", fmt::format("127.0.0.1,{},一区,抢先体验,1,5,1700000000,pre", server_.port()));
  auto announce = [this](int version, int from, const char* page) {
    server_.page("version/preversion.txt",
                 fmt::format("return {{mainVersion = 12, subVersion = {0}, packageMap = {{['12-package-{1}-{0}'] = "
                             "{{url = '{2}', fileNum = 2}}}}}}",
                             version, from, url(page)));
  };
  auto isAsked = [this] {
    onPhoneCall("sdkLoginSuccess", R"({"userId": "9", "platformChanleId": 7})");
    passTime(1);
    Node& login = Client::panel("LoginPanel")->getPanelRoot().find("loginBtn");
    Taps::press(login);
    return waitUntil([&] { return !box().empty(); });
  };
  auto installed = [] { return Downloads::getVersion(Downloads::PRE_PATCH); };
  auto startAgain = [this] {
    LocalDBManager::setValueForKey("isAutoLogin", 0, LocalDBManager::GLOBAL);  // the player has logged in since
    stop();
    start();
    return reachesLogin() && loginButton() == "新的征程";
  };
  announce(3, 1, "patch.zip");
  start();
  ASSERT_TRUE(reachesLogin() && isAsked());
  pressBox("okBtn");
  ASSERT_TRUE(waitUntil([&] { return installed() == 3 && Client::panel("LoginPanel"); }));

  server_.page("version/preversion.txt", "<html>");  // doesn't tell whether the preview has ended
  ASSERT_TRUE(startAgain());
  EXPECT_EQ(installed(), 3);

  announce(4, 3, "missing.zip");
  ASSERT_TRUE(startAgain() && isAsked());
  pressBox("cancelBtn");
  passTime(1);
  EXPECT_EQ(installed(), 3);
  ASSERT_TRUE(isAsked());
  pressBox("okBtn");
  ASSERT_TRUE(waitUntil([&] { return box() == "您当前的网络环境不稳定，无法下载资源"; }));
  EXPECT_EQ(installed(), 3);
  announce(4, 3, "patch.zip");
  ASSERT_TRUE(startAgain() && isAsked());
  pressBox("okBtn");
  EXPECT_TRUE(waitUntil([&] { return installed() == 4; }));

  // The next preview build comes while he is at the login, and is based on the usual files alone.
  ASSERT_TRUE(startAgain());
  const std::string old = Downloads::folder(Downloads::PRE_PATCH) + "/old.txt";
  Files::writeFile(old, "");
  announce(5, 1, "patch.zip");
  ASSERT_TRUE(isAsked());
  EXPECT_TRUE(Files::exists(old));
  pressBox("okBtn");
  EXPECT_TRUE(waitUntil([&] { return installed() == 5; }));
  EXPECT_FALSE(Files::exists(old));
}

TEST_F(UpdateTest, aPreviewBuildGoesWithThePatchThatItLeadsOnFrom) {
  start();
  ASSERT_TRUE(reachesLogin());
  Files::writeFile(Downloads::folder(Downloads::PRE_PATCH) + "/res/newer.txt", "");
  Downloads::setVersion(Downloads::PRE_PATCH, 3);
  stop();
  offer(3, 2, "version/preversion.txt");
  offer(1);  // takes the patch back
  start();
  ASSERT_TRUE(reachesLogin());
  EXPECT_FALSE(Downloads::hasPreview());
}

TEST_F(UpdateTest, aPreviewBuildThatWasDeclinedCountsForNoOtherServer) {
  phone_.kind = Phone::IOS;
  offer(1);
  offer(2, 2, "version/preversion.txt");
  server_.page("Server.GetServerList",
               fmt::format("127.0.0.1,{0},一区,桃园结义,1,4,1700000000;127.0.0.1,{0},二区,抢先体验,1,5,1700000000,pre",
                           server_.port()));
  start();
  ASSERT_TRUE(reachesLogin());
  onPhoneCall("sdkLoginSuccess", R"({"userId": "9", "platformChanleId": 7})");
  passTime(1);
  press("LoginPanel", "serverInfoBtn");
  ASSERT_TRUE(waitUntil([] { return Client::panel("ServerListPanel"); }));
  passTime(1);
  ListView& servers = Client::panel("ServerListPanel")->getPanelRoot().find("serverListView");
  Node& preview = servers.item(0)->find("serverPanel2");
  Taps::press(preview);
  passTime(1);
  press("LoginPanel", "loginBtn");
  ASSERT_TRUE(waitUntil([&] { return !box().empty(); }));
  pressBox("cancelBtn");
  EXPECT_EQ(VersionManager::getSubVersion(), 2);
  EXPECT_EQ(LocalDBManager::getValueForKey("lastLoginServer", LocalDBManager::GLOBAL), "5") << "for the next start";
  press("LoginPanel", "serverInfoBtn");
  ASSERT_TRUE(waitUntil([] { return Client::panel("ServerListPanel"); }));
  press("ServerListPanel", "newServerPanel");
  passTime(1);
  press("LoginPanel", "loginBtn");
  EXPECT_TRUE(waitUntil([&] { return server_.wasSent(9999, R"({"areId": 4})"); }));
  EXPECT_EQ(VersionManager::getSubVersion(), 1);
}

// Some kits log the player out by themselves. The files of the preview build are on their way just then, or half of them
// have taken their places.
TEST_F(UpdateTest, aLogoutEndsTheWayToThePreviewBuild) {
  phone_.kind = Phone::IOS;
  offer(1);
  offer(2, 2, "version/preversion.txt");
  std::vector<std::pair<std::string, std::string>> files{{"12-package-1-2.txt", "2"}};
  for (int i = 0; i < 150; ++i) files.emplace_back(fmt::format("res/preview/{}.txt", i), "");
  writeArchive(data_ + "/offer.zip", files);
  server_.page("patch.zip", Files::readFile(data_ + "/offer.zip"));
  server_.page("Server.GetServerList",
               fmt::format("127.0.0.1,{0},一区,桃园结义,1,4,1700000000;127.0.0.1,{0},二区,抢先体验,1,5,1700000000,pre",
                           server_.port()));
  auto logIn = [this] {
    onPhoneCall("sdkLoginSuccess", R"({"userId": "9", "platformChanleId": 7})");
    passTime(1);
    press("LoginPanel", "loginBtn");
  };
  auto isCovered = [] { return std::ranges::count(Client::popups(), "UILoading") > 0; };
  auto hasSome = [] { return Files::exists(Downloads::folder(Downloads::PRE_PATCH) + "/res/preview"); };
  for (bool isInstalling : {false, true}) {
    SCOPED_TRACE(isInstalling);
    LocalDBManager::setValueForKey("lastLoginServer", 5, LocalDBManager::GLOBAL);
    start();
    ASSERT_TRUE(reachesLogin());
    logIn();
    ASSERT_TRUE(waitUntil([&] { return !box().empty(); }));
    pressBox("okBtn");
    ASSERT_TRUE(waitUntil([&] { return isInstalling ? hasSome() : isCovered(); }));
    onPhoneCall("onGameLogoutHandler");
    passTime(1);
    EXPECT_FALSE(isCovered());
    press("LoginPanel", "serverInfoBtn");
    ASSERT_TRUE(waitUntil([] { return Client::panel("ServerListPanel"); }));
    press("ServerListPanel", "newServerPanel");
    logIn();
    if (isInstalling) {  // the client starts again without them
      ASSERT_TRUE(waitUntil([] { return !Client::panel("LoginPanel"); }) && reachesLogin());
      onPhoneCall("sdkLoginSuccess", R"({"userId": "9", "platformChanleId": 7})");
    }
    EXPECT_TRUE(waitUntil([this] { return server_.wasSent(9999, R"({"areId": 4})"); }));
    EXPECT_FALSE(hasSome());
    server_.forgetSent();
    stop();
  }
}

TEST_F(UpdateTest, fetchesTheScreensThatASmallInstallLacks) {
  phone_.textAnswers["getPhoneInfo"] = R"({"localVersion": 2, "isFullPackage": "false"})";
  start();
  ASSERT_TRUE(reachesLogin());
  auto announce = [&](int version, const char* page) {
    VersionManager::loadServerVersion(fmt::format(
        "{{mainVersion = 12, moduleMap = {{RebelsModule = {{version = {}, url = '{}'}}}}}}", version, url(page)));
  };
  auto open = [] { GameUi::current().openModule(Modules::RebelsModule); };
  announce(3, "patch.zip");
  open();
  EXPECT_TRUE(waitUntil([] { return Subcontract::getVersion("RebelsModule") == 3; }));
  open();
  passTime(1);
  EXPECT_EQ(server_.pageRequests("patch.zip"), 1);
  announce(4, "patch.zip");
  open();
  EXPECT_TRUE(waitUntil([] { return Subcontract::getVersion("RebelsModule") == 4; }));
  EXPECT_EQ(server_.pageRequests("patch.zip"), 2) << "a new version under the old address";
  announce(5, "missing.zip");
  open();
  ASSERT_TRUE(waitUntil([&] { return !box().empty(); }));
  EXPECT_EQ(box(), "您当前的网络环境不稳定，无法下载资源");
  EXPECT_EQ(Subcontract::getVersion("RebelsModule"), 4) << "the old version stays";
  const std::string modules = Downloads::folder(Downloads::MODULES);
  stop();
  std::filesystem::remove_all(modules);  // and the client was ended before it noted that
  server_.page("version/version.txt", fmt::format("{{mainVersion = 12, subVersion = 2, moduleMap = {{RebelsModule = "
                                                  "{{version = 4, url = '{}'}}}}}}",
                                                  url("patch.zip")));
  start();
  ASSERT_TRUE(reachesLogin());
  open();
  EXPECT_TRUE(waitUntil([&] { return server_.pageRequests("patch.zip") == 3; }));
}

// Two screens of one package: the first has files of its own already, those of the other come with the whole package.
TEST_F(UpdateTest, fetchesAPackageAlsoAfterOneOfItsScreensCameAlone) {
  phone_.textAnswers["getPhoneInfo"] = R"({"localVersion": 2, "isFullPackage": "false"})";
  start();
  ASSERT_TRUE(reachesLogin());
  std::string files = fmt::format("{{version = 3, url = '{}'}}", url("patch.zip"));
  VersionManager::loadServerVersion(
      fmt::format("{{mainVersion = 12, moduleMap = {{LordCityRankModule = {0}, LordCityModule = {0}}}}}", files));
  GameUi::current().openModule(Modules::LordCityRankModule);
  ASSERT_TRUE(waitUntil([] { return Subcontract::getVersion("LordCityRankModule") == 3; }));
  GameUi::current().openModule(Modules::LordCityRecordModule);
  EXPECT_TRUE(waitUntil([] { return Subcontract::getVersion("LordCityModule") == 3; }));
}

TEST_F(UpdateTest, countsNobodyAsNewTwice) {
  phone_.kind = Phone::NONE;
  server_.beLate(0.4);  // the role comes after the first screens
  for (bool isNew : {true, false}) {
    start();
    logInAs("player");
    ASSERT_TRUE(waitUntil([] { return Client::isAt(GameStates::Scene); }));
    passTime(1);
    for (int step : {102, 103, 104, 105})
      EXPECT_EQ(server_.wasSent(10002, fmt::format(R"({{"eventId": {}}})", step)), isNew) << step;
    stop();
    server_.forgetSent();
  }
}

TEST_F(UpdateTest, writesNoSecretIntoTheLog) {
  phone_.kind = Phone::NONE;
  start();
  logInAs("player");
  ASSERT_TRUE(waitUntil([&] { return server_.wasSent(20000, "{}"); }));
  const BuildSettings& build = GameConfig::build();
  std::vector<std::string> secrets = {build.accountSalt.reveal(), build.statisticsKey.reveal(),
                                      build.sdkAppKey.reveal(), build.sdkMd5Key.reveal(),
                                      std::to_string(SDKManager::getAccountSign("player", GameConfig::run().serverId))};
  std::string log;
  for (auto& file : std::filesystem::directory_iterator(data_)) {
    if (file.path().filename() != "settings.txt" && file.path().extension() == ".txt")
      log += Files::readFile(file.path());
  }
  EXPECT_THAT(log, HasSubstr("(1 9999)"));
  for (const std::string& secret : secrets) EXPECT_THAT(log, Not(HasSubstr(secret)));
}

}  // namespace
