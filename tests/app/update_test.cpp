// Updates and preview builds, what packages bring and lack, and what the client tells of its player.
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include "app/phone_test.h"
#include "game/event_config.h"
#include "game/local_db_manager.h"
#include "game/modules/war.h"
#include "game/modules/world.h"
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

using enum NetChannel::Command;

constexpr int kUsualServer = 4, kPreviewServer = 5;  // of the list of servers

class UpdateTest : public PhoneTest {
 protected:
  // Whether the client finds the files of the patch that leads from the package to sub-version 2.
  static bool isPatchInUse() { return !Files::find("12-package-1-2.txt").empty(); }

  void offerPreviewServer() {
    server_.page("Server.GetServerList", serverLine("一区", "抢先体验", kPreviewServer, true));
  }
  void offerUsualAndPreviewServer() {
    server_.page("Server.GetServerList", serverLine("一区", "桃园结义", kUsualServer) + ";" +
                                             serverLine("二区", "抢先体验", kPreviewServer, true));
  }
  bool wasLoginSent(const Json& fields = Json::object()) const {
    return server_.wasSent(LOG_IN_AT_GATE, fields.dump());
  }
  void openServerList() {
    press("LoginPanel", "serverInfoBtn");
    ASSERT_TRUE(waitUntil([] { return Client::panel("ServerListPanel"); }));
  }
};

// Sends a version record to whoever asks, over a network that carries 2000 bytes a second for all of them together.
class SlowNetwork {
 public:
  SlowNetwork() {
    sockaddr_in any{};
    any.sin_family = AF_INET;
    any.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof any;
    bind(door_, reinterpret_cast<sockaddr*>(&any), size);
    listen(door_, 100);
    getsockname(door_, reinterpret_cast<sockaddr*>(&any), &size);
    port_ = ntohs(any.sin_port);
  }
  ~SlowNetwork() {
    for (const Link& link : links_) close(link.socket);
    close(door_);
  }
  int port() const { return port_; }

  // Lets in who has come, and sends the next piece to one of them.
  void frame() {
    constexpr size_t each = 50;  // bytes
    for (int socket = takeCaller(); socket >= 0; socket = takeCaller()) links_.push_back({socket, 0});
    if (links_.empty()) return;
    const Link link = links_.front();
    links_.pop_front();

    char request[4096];
    recv(link.socket, request, sizeof request, MSG_DONTWAIT);  // unread, it would turn the end into a reset
    const std::string piece = record_.substr(std::min(link.sent, record_.size()), each);
    const bool isLost = send(link.socket, piece.data(), piece.size(), MSG_NOSIGNAL) < 0;
    if (isLost || piece.empty()) {
      close(link.socket);
    } else {
      links_.push_back({link.socket, link.sent + piece.size()});
    }
  }

 private:
  struct Link {
    int socket;
    size_t sent;  // bytes
  };
  int takeCaller() const { return accept(door_, nullptr, nullptr); }  // below 0: nobody waits

  const int door_ = socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK, 0);
  int port_ = 0;
  std::deque<Link> links_;
  const std::string record_ =
      "HTTP/1.0 200 OK\r\n\r\nreturn {mainVersion = 12, subVersion = 1" + std::string(30000, ' ') + "}";
};

// ---- patches

TEST_F(UpdateTest, thePlayerIsToldOfADamagedMessageSchema) {
  publishPatch({{"12-package-1-2.txt", "2"}, {"res/proto/M8.pb", ""}});
  start();
  ASSERT_TRUE(awaitBox());
  EXPECT_THAT(boxText(), HasSubstr("已损坏"));
  EXPECT_FALSE(Client::panel("LoginPanel"));
  EXPECT_EQ(patchRequests(), 2) << "a damaged package is fetched once more";
}

TEST_F(UpdateTest, aSlowNetworkBringsTheVersionRecordInTheEnd) {
  SlowNetwork network;
  std::string settings = Files::read("settings.txt");
  const std::string usual = "127.0.0.1:7600/version/version.txt";
  ASSERT_NE(settings.find(usual), settings.npos);
  settings.replace(settings.find(usual), usual.size(), fmt::format("127.0.0.1:{}/", network.port()));
  Files::writeFile(data_ + "/slow/settings.txt", settings);
  Files::searchFirst(data_ + "/slow");

  start();
  for (int i = 0; i < 3000 && !Client::panel("LoginPanel"); ++i) {
    network.frame();
    frame();
  }
  EXPECT_TRUE(Client::panel("LoginPanel"));
}

TEST_F(UpdateTest, aPatchThatWasDamagedLaterIsFetchedAnew) {
  start();
  ASSERT_TRUE(reachesLogin());
  Files::writeFile(Downloads::folder(Downloads::PATCH) + "/res/proto/M8.pb", "");
  stop();

  start();
  ASSERT_TRUE(reachesLogin());
  EXPECT_EQ(loginButtonText(), kUpdateText);
  EXPECT_EQ(patchRequests(), 2);
  const std::string patch = Downloads::folder(Downloads::PATCH);
  stop();

  std::filesystem::remove_all(patch);  // as when the client is ended before it has noted that it removed the patch
  start();
  ASSERT_TRUE(reachesLogin());
  EXPECT_EQ(loginButtonText(), kUpdateText);
  EXPECT_EQ(patchRequests(), 3);
}

TEST_F(UpdateTest, aPatchIsFetchedAnewIfThePhoneHasDeletedAFileOfIt) {
  start();
  ASSERT_TRUE(reachesLogin());
  const std::string deleted = Downloads::folder(Downloads::PATCH) + "/res/ui/start/LoginPanel.layout";
  stop();
  ASSERT_TRUE(std::filesystem::remove(deleted));

  start();
  ASSERT_TRUE(reachesLogin());
  EXPECT_EQ(loginButtonText(), kUpdateText);
}

TEST_F(UpdateTest, aPatchMayPutAFileInThePlaceOfAFolder) {
  installPackage(R"({"localVersion": 0, "plat_id": 7})");
  offerUpdate(1);
  start();
  ASSERT_TRUE(reachesLogin());
  for (const char* file : {"1", "2", "3", "4"})
    Files::writeFile(Downloads::folder(Downloads::PATCH) + "/list/" + file, "");
  stop();

  offerUpdate(2);
  publishPatch({{"12-package-1-2.txt", "2"}, {"list", "1, 2, 3, 4"}});
  start();
  ASSERT_TRUE(reachesLogin());
  EXPECT_EQ(patchRequests(), 2);
}

TEST_F(UpdateTest, fetchedScreensThatWereDamagedLaterAreDropped) {
  // As in the first package of a main version.
  installPackage(R"({"localVersion": 0, "plat_id": 7, "isFullPackage": "false"})");
  offerUpdate(0);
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
    installPackage(fmt::format(R"({{"localVersion": 2, "isFullPackage": "{}"}})", isFull));
    start();
    EXPECT_EQ(Files::find("older.txt").empty(), isFull);
    stop();
  }
}

TEST_F(UpdateTest, aPatchIsDroppedAfterTwoStartsThatEndedAtOnce) {
  constexpr double untilProven = 6;  // s that the client has to run before the patch counts as sound
  // What the client writes while it is closed is lost, as when the phone ends it.
  auto startAndEnd = [&](const std::function<void()>& meanwhile) {
    const std::string left = data_ + ".left";
    start();
    meanwhile();
    std::filesystem::copy(data_, left, std::filesystem::copy_options::recursive);
    stop();
    std::filesystem::remove_all(data_);
    std::filesystem::rename(left, data_);
  };

  startAndEnd([this] { ASSERT_TRUE(reachesLogin()); });
  EXPECT_EQ(patchRequests(), 1);

  // There is no network, so nobody can offer a better patch.
  server_.page(kVersionRecord, "", 500);
  startAndEnd([] { EXPECT_TRUE(isPatchInUse()) << "the battery may have died"; });
  start();
  EXPECT_FALSE(isPatchInUse());
  stop();

  offerUpdate(2);
  startAndEnd([&] {
    ASSERT_TRUE(reachesLogin());
    EXPECT_EQ(loginButtonText(), kUpdateText);
    passTime(untilProven);
  });
  EXPECT_EQ(patchRequests(), 2) << "the patch is fetched anew";

  // These ends say nothing against the patch.
  const struct {
    const char* how;
    std::function<void()> ends;
  } harmlessEnds[] = {
      {"after a while without a network", [&] { passTime(untilProven); }},
      {"from the list of apps", [] { onPhoneCall("applicationDidEnterBackground"); }},
  };
  server_.page(kVersionRecord, "", 500);
  for (const auto& [how, ends] : harmlessEnds) {
    for (int i = 0; i < 2; ++i) startAndEnd(ends);
    start();
    EXPECT_TRUE(isPatchInUse()) << how;
    stop();
  }

  for (int i = 0; i < 2; ++i) {
    start();
    FullDisk full;
    passTime(untilProven);
    stop();
  }
  start();
  EXPECT_TRUE(isPatchInUse()) << "with a full disk";
}

TEST_F(UpdateTest, theClientStartsAgainWithThePatchAndNothingOfTheOldRun) {
  start();
  const std::weak_ptr<Node> scene = Director::scene()->weak_from_this();
  const std::weak_ptr<void> model = proxy<SystemProxy>().life();
  Sprite& ground = Client::panel("LoaderPanel")->getPanelRoot().find("ground");
  const std::weak_ptr<Texture> texture = ground.texture();

  ASSERT_TRUE(reachesLogin());
  EXPECT_EQ(loginButtonText(), kUpdateText);
  EXPECT_EQ(patchRequests(), 1);
  EXPECT_EQ(GameConfig::run().clientVersion, "12.2");
  EXPECT_TRUE(scene.expired() && model.expired() && texture.expired());

  stop();
  start();
  ASSERT_TRUE(reachesLogin());
  EXPECT_EQ(patchRequests(), 1) << "is installed once";
}

TEST_F(UpdateTest, thePlayerIsToldThatAFetchedPatchIsBeingUnpacked) {
  publishPatch({{"12-package-1-2.txt", "2"}, {"res/large.txt", std::string(10 << 20, 'x')}});
  auto isSaid = [](const char* words) {
    BasicPanel* panel = Client::panel("LoaderPanel");
    if (!panel) return false;
    Text& state = panel->getPanelRoot().find("mainPanel/stateTxt");
    return state.text().find(words) != std::string::npos;
  };
  start();
  EXPECT_TRUE(waitUntil([&] { return isSaid("已下载"); }));
  EXPECT_TRUE(waitUntil([&] { return isSaid("正在加载资源中"); }));
}

TEST_F(UpdateTest, theClientAsksForTheVersionEveryThreeSeconds) {
  server_.page(kVersionRecord, "", 500);
  start();
  passTime(10);
  EXPECT_EQ(server_.pageRequests(kVersionRecord), 4);

  server_.page(kVersionRecord, "<html>no record</html>");
  passTime(6);
  EXPECT_EQ(server_.pageRequests(kVersionRecord), 6);

  offerNoUpdate();
  EXPECT_TRUE(reachesLogin());
  EXPECT_EQ(patchRequests(), 0);
}

TEST_F(UpdateTest, aPatchIsDroppedOnceANewerPackageHasOvertakenIt) {
  start();
  ASSERT_TRUE(waitUntil([&] { return Downloads::getVersion(Downloads::PATCH) == 2 && reachesLogin(); }));
  stop();

  installPackage(R"({"localVersion": 3, "plat_id": 7})");
  offerUpdate(3);
  const std::string older[] = {"/tmpdir11/res/a.txt", "/tmpres9.zip"};  // of earlier main versions
  for (const std::string& file : older) Files::writeFile(data_ + file, "");
  start();
  for (const std::string& file : older) EXPECT_FALSE(Files::exists(data_ + file)) << file;
  EXPECT_FALSE(isPatchInUse());
  ASSERT_TRUE(reachesLogin());
  EXPECT_EQ(loginButtonText(), kPackageText);
}

// While the client fetches an update, the record announces the next one, whose archive comes later. Both archives have the
// same address.
TEST_F(UpdateTest, anUpdateThatIsPublishedMeanwhileIsFetchedToo) {
  installPackage(R"({"localVersion": 0, "plat_id": 7})");
  auto publishedPatch = [this] { return Files::readFile(data_ + "/offer.zip"); };
  offerUpdate(1);
  const std::string first = publishedPatch();
  start();
  ASSERT_TRUE(waitUntil([this] { return server_.pageRequests(kVersionRecord) == 1; }));

  offerUpdate(2);
  const std::string next = publishedPatch();
  server_.page("patch.zip", first);
  ASSERT_TRUE(waitUntil([] { return Downloads::getVersion(Downloads::PATCH) == 1; }));

  server_.page("patch.zip", next);
  ASSERT_TRUE(reachesLogin());
  EXPECT_TRUE(isPatchInUse());
}

TEST_F(UpdateTest, anUpdateThatCameWhileThePlayerWaitedIsFetchedAtTheLogin) {
  phone_.kind = Phone::IOS;  // on an Android the phone's own side would start the client
  const struct {
    const char* what;
    std::function<void()> happens;
    bool isUpdated;
  } cases[] = {{"nothing", [] {}, false},
               {"the record can't be read", [this] { server_.page(kVersionRecord, "<html>"); }, false},
               {"the server is silent", [this] { server_.page(kVersionRecord, "", 500); }, false},
               {"an update", [this] { offerUpdate(2); }, true}};

  for (const auto& [what, happens, isUpdated] : cases) {
    SCOPED_TRACE(what);
    offerNoUpdate();
    start();
    ASSERT_TRUE(reachesLogin());
    passTime(61);
    happens();
    server_.forgetSent();

    tellAccount("9");
    press("LoginPanel", "loginBtn");
    if (isUpdated) {
      ASSERT_TRUE(waitUntil([this] { return isUpdatedLoginShown(); }));
      EXPECT_FALSE(wasLoginSent());
      tellAccount("9");
    }
    EXPECT_TRUE(waitUntil([this] { return wasLoginSent(); }));
    EXPECT_EQ(Downloads::getVersion(Downloads::PATCH), isUpdated ? 2 : 1);
    stop();
  }
}

TEST_F(UpdateTest, anUpdateThatBreaksOffIsFetchedTheNextTime) {
  start();
  waitUntil([&] { return patchRequests() > 0; });
  stop();  // by the player

  offerUpdate(2, kVersionRecord, 3);  // a file is missing
  start();
  ASSERT_TRUE(awaitBox());
  EXPECT_EQ(boxText(), "更新异常，请检测网络");
  EXPECT_EQ(Downloads::getVersion(Downloads::PATCH), 1);
  EXPECT_FALSE(isPatchInUse()) << "no part of it is installed";

  offerUpdate(2);
  pressInBox("okBtn");
  ASSERT_TRUE(reachesLogin());
  EXPECT_EQ(loginButtonText(), kUpdateText);
}

// ---- the package

TEST_F(UpdateTest, whatAnIphonesPackageBringsIsUnpackedOnce) {
  constexpr auto unpackedText = "重返战场";
  phone_.kind = Phone::IOS;
  offerNoUpdate();
  Files::writeFile(data_ + "/versions.store", "is_first_install1\t2\n");  // the package 11.1 has left it
  const std::string package = data_ + "/package";
  Files::createFolder(package);
  writeArchive(package + "/source.zip", {{"res/ui/start/LoginPanel.layout", loginLayoutWith(unpackedText)}});
  auto startWithArchive = [&] {
    Files::searchFirst(package);  // counts until the client is stopped
    start();
  };

  startWithArchive();
  const std::string unpacked = Downloads::folder(Downloads::PACKED);
  stop();
  Files::createFolder(unpacked);  // as if the client had been ended while it unpacked the archive

  startWithArchive();
  ASSERT_TRUE(reachesLogin());
  EXPECT_EQ(loginButtonText(), unpackedText);
  stop();

  Files::writeFile(unpacked + "/res/ui/start/LoginPanel.layout", loginLayoutWith(kUpdateText));
  startWithArchive();
  ASSERT_TRUE(reachesLogin());
  EXPECT_EQ(loginButtonText(), kUpdateText) << "the archive would have replaced the file";
  stop();

  Files::writeFile(unpacked + "/res/proto/M8.pb", "");
  start();  // drops what was unpacked
  ASSERT_TRUE(reachesLogin());
  stop();

  startWithArchive();
  ASSERT_TRUE(reachesLogin());
  EXPECT_EQ(loginButtonText(), unpackedText) << "is unpacked anew";
}

TEST_F(UpdateTest, aFirstStartWaitsUntilThePhoneHasRoom) {
  const std::string package = data_ + "/package";
  Files::createFolder(package);
  writeArchive(package + "/source.zip", {{"res/unpacked.txt", "x"}});

  for (Phone kind : {Phone::ANDROID, Phone::IOS}) {
    const bool isUnpacking = kind == Phone::IOS;  // an Android fetches a patch instead
    const char* tryAgain = isUnpacking ? "middOkBtn" : "okBtn";
    phone_.kind = kind;
    if (isUnpacking) Files::searchFirst(package);
    start();
    {
      FullDisk full;
      for (int i = 0; i < 2; ++i) {
        ASSERT_TRUE(awaitBox());
        EXPECT_THAT(boxText(), HasSubstr("请检查手机的存储空间"));
        pressInBox(tryAgain);
        passTime(1);
      }
    }

    ASSERT_TRUE(waitUntil([this] { return !boxText().empty() || Client::panel("LoginPanel"); }));
    if (!boxText().empty()) pressInBox(tryAgain);
    ASSERT_TRUE(reachesLogin());
    EXPECT_EQ(loginButtonText(), kUpdateText);
    stop();
  }
}

TEST_F(UpdateTest, oldClientsAreSentToTheStore) {
  server_.page(kVersionRecord, "return {mainVersion = 13, subVersion = 1}");
  start();
  passTime(2);
  EXPECT_THAT(boxText(), HasSubstr("自行下载最新安装包"));
  EXPECT_THAT(phone_.calls, Not(Contains("exitApp")));
  pressInBox("middOkBtn");
  EXPECT_THAT(phone_.calls, Contains("exitApp"));
  EXPECT_EQ(Client::panel("LoginPanel"), nullptr);
  stop();

  phone_.kind = Phone::IOS;
  start();
  passTime(2);
  pressInBox("middOkBtn");
  passTime(1);
  EXPECT_THAT(phone_.calls, Contains(HasSubstr("openAppStore")));
  EXPECT_THAT(boxText(), HasSubstr("自行下载最新安装包")) << "the player comes back without the new package";
}

// ---- preview builds: a preview server has files of its own

TEST_F(UpdateTest, theClientFetchesThePreviewBuildAndLogsInByItself) {
  phone_.kind = Phone::IOS;  // on an Android the phone's own side would start the client
  offerNoUpdate();
  offerUpdate(2, kPreviewRecord);
  offerPreviewServer();
  auto tellAccountFromThread = [] {  // the publisher's kit has a thread of its own
    std::thread(&postPhoneCall, "sdkLoginSuccess", R"({"userId": "9", "platformChanleId": 7})").join();
  };
  start();
  ASSERT_TRUE(reachesLogin());
  EXPECT_EQ(loginButtonText(), kPackageText);

  tellAccountFromThread();
  passTime(1);
  press("LoginPanel", "loginBtn");
  ASSERT_TRUE(awaitBox());
  EXPECT_EQ(boxText(), "服务器游戏版本有更新，是否进行更新？");
  pressInBox("okBtn");
  ASSERT_TRUE(waitUntil([&] { return isUpdatedLoginShown(); }));

  tellAccountFromThread();
  EXPECT_TRUE(waitUntil([&] { return wasLoginSent({{"account", "9_7"}, {"areId", kPreviewServer}}); }));
}

// The next version of a preview build comes as a patch for the installed one, or else as one for the usual files.
TEST_F(UpdateTest, aPreviewBuildStaysUntilItsNextVersionIsThere) {
  phone_.kind = Phone::IOS;
  offerNoUpdate();
  offerPreviewServer();
  auto announce = [this](int version, int from, const char* page) {
    server_.page(kPreviewRecord,
                 fmt::format("return {{mainVersion = 12, subVersion = {0}, packageMap = {{['12-package-{1}-{0}'] = "
                             "{{url = '{2}', fileNum = 2}}}}}}",
                             version, from, url(page)));
  };
  auto getsOfferAtLogin = [this] {
    logInByPublisher("9");
    return awaitBox();
  };
  auto installedVersion = [] { return Downloads::getVersion(Downloads::PRE_PATCH); };
  auto startsAgainUpdated = [this] {
    LocalDBManager::setValueForKey("isAutoLogin", 0, LocalDBManager::GLOBAL);  // as after a login
    stop();
    start();
    return reachesLogin() && loginButtonText() == kUpdateText;
  };

  announce(3, 1, "patch.zip");
  start();
  ASSERT_TRUE(reachesLogin() && getsOfferAtLogin());
  pressInBox("okBtn");
  ASSERT_TRUE(waitUntil([&] { return installedVersion() == 3 && Client::panel("LoginPanel"); }));

  server_.page(kPreviewRecord, "<html>");  // doesn't tell whether the preview has ended
  ASSERT_TRUE(startsAgainUpdated());
  EXPECT_EQ(installedVersion(), 3);

  announce(4, 3, "missing.zip");
  ASSERT_TRUE(startsAgainUpdated() && getsOfferAtLogin());
  pressInBox("cancelBtn");
  passTime(1);
  EXPECT_EQ(installedVersion(), 3);
  ASSERT_TRUE(getsOfferAtLogin());
  pressInBox("okBtn");
  ASSERT_TRUE(waitUntil([&] { return boxText() == "您当前的网络环境不稳定，无法下载资源"; }));
  EXPECT_EQ(installedVersion(), 3);

  announce(4, 3, "patch.zip");
  ASSERT_TRUE(startsAgainUpdated() && getsOfferAtLogin());
  pressInBox("okBtn");
  EXPECT_TRUE(waitUntil([&] { return installedVersion() == 4; }));

  // The next preview build comes while the player is at the login, and is based on the usual files alone.
  ASSERT_TRUE(startsAgainUpdated());
  const std::string old = Downloads::folder(Downloads::PRE_PATCH) + "/old.txt";
  Files::writeFile(old, "");
  announce(5, 1, "patch.zip");
  ASSERT_TRUE(getsOfferAtLogin());
  EXPECT_TRUE(Files::exists(old));
  pressInBox("okBtn");
  EXPECT_TRUE(waitUntil([&] { return installedVersion() == 5; }));
  EXPECT_FALSE(Files::exists(old));
}

TEST_F(UpdateTest, aPreviewBuildGoesWithThePatchThatItLeadsOnFrom) {
  start();
  ASSERT_TRUE(reachesLogin());
  Files::writeFile(Downloads::folder(Downloads::PRE_PATCH) + "/res/newer.txt", "");
  Downloads::setVersion(Downloads::PRE_PATCH, 3);
  stop();

  offerUpdate(3, kPreviewRecord);
  offerNoUpdate();  // takes the patch back
  start();
  ASSERT_TRUE(reachesLogin());
  EXPECT_FALSE(Downloads::hasPreview());
}

TEST_F(UpdateTest, aPreviewBuildThatWasDeclinedCountsForNoOtherServer) {
  phone_.kind = Phone::IOS;
  offerNoUpdate();
  offerUpdate(2, kPreviewRecord);
  offerUsualAndPreviewServer();
  start();
  ASSERT_TRUE(reachesLogin());
  tellAccount("9");
  passTime(1);

  ASSERT_NO_FATAL_FAILURE(openServerList());
  passTime(1);
  ListView& servers = Client::panel("ServerListPanel")->getPanelRoot().find("serverListView");
  Node& preview = servers.item(0)->find("serverPanel2");
  Taps::press(preview);
  passTime(1);
  press("LoginPanel", "loginBtn");
  ASSERT_TRUE(awaitBox());
  pressInBox("cancelBtn");
  EXPECT_EQ(VersionManager::getSubVersion(), 2);
  EXPECT_EQ(LocalDBManager::getValueForKey("lastLoginServer", LocalDBManager::GLOBAL), "5") << "for the next start";

  ASSERT_NO_FATAL_FAILURE(openServerList());
  press("ServerListPanel", "newServerPanel");
  passTime(1);
  press("LoginPanel", "loginBtn");
  EXPECT_TRUE(waitUntil([&] { return wasLoginSent({{"areId", kUsualServer}}); }));
  EXPECT_EQ(VersionManager::getSubVersion(), 1);
}

// On a slow network the player presses again before the preview's version record has come.
TEST_F(UpdateTest, aPreviewBuildIsOfferedOnceThoughThePlayerPressesTwice) {
  phone_.kind = Phone::IOS;
  offerNoUpdate();
  offerUpdate(2, kPreviewRecord);
  offerPreviewServer();
  start();
  ASSERT_TRUE(reachesLogin());
  tellAccount("9");
  passTime(1);

  for (int i = 0; i < 20; ++i) {  // frames in which the server says nothing
    if (i % 10 == 0) press("LoginPanel", "loginBtn");
    Clock::step(0.025);
    Director::undrawnFrame(0.025);
  }
  ASSERT_TRUE(awaitBox());
  passTime(0.5);
  pressInBox("cancelBtn");
  passTime(2);
  EXPECT_EQ(boxText(), "");
}

// On a slow network the player has chosen another server before the preview's version record comes.
TEST_F(UpdateTest, aPreviewBuildThatComesLateCountsForNoOtherServer) {
  phone_.kind = Phone::IOS;
  offerNoUpdate();
  offerUpdate(2, kPreviewRecord);
  offerUsualAndPreviewServer();
  LocalDBManager::setValueForKey("lastLoginServer", kPreviewServer, LocalDBManager::GLOBAL);
  start();
  ASSERT_TRUE(reachesLogin());
  tellAccount("9");
  passTime(1);

  for (auto [panel, widget] : {std::pair("LoginPanel", "loginBtn"), std::pair("LoginPanel", "serverInfoBtn"),
                               std::pair("ServerListPanel", "newServerPanel"), std::pair("LoginPanel", "loginBtn")}) {
    press(panel, widget);
    for (int i = 0; i < 20; ++i) {  // frames in which the server says nothing
      Clock::step(0.025);
      Director::undrawnFrame(0.025);
    }
  }
  EXPECT_TRUE(waitUntil([&] { return wasLoginSent({{"areId", kUsualServer}}); }));
  EXPECT_EQ(boxText(), "");
}

// Some publishers' kits log the player out by themselves. The files of the preview build are on their way just then, or
// half of them have taken their places.
TEST_F(UpdateTest, aLogoutEndsTheWayToThePreviewBuild) {
  phone_.kind = Phone::IOS;
  offerNoUpdate();
  offerUpdate(2, kPreviewRecord);
  std::vector<std::pair<std::string, std::string>> files{{"12-package-1-2.txt", "2"}};
  for (int i = 0; i < 150; ++i) files.emplace_back(fmt::format("res/preview/{}.txt", i), "");
  publishPatch(files);
  offerUsualAndPreviewServer();
  auto isCovered = [] { return std::ranges::count(Client::popups(), "UILoading") > 0; };
  auto isPartInstalled = [] { return Files::exists(Downloads::folder(Downloads::PRE_PATCH) + "/res/preview"); };

  for (bool isInstalling : {false, true}) {
    SCOPED_TRACE(isInstalling);
    LocalDBManager::setValueForKey("lastLoginServer", kPreviewServer, LocalDBManager::GLOBAL);
    start();
    ASSERT_TRUE(reachesLogin());
    logInByPublisher("9");
    ASSERT_TRUE(awaitBox());
    pressInBox("okBtn");
    ASSERT_TRUE(waitUntil([&] { return isInstalling ? isPartInstalled() : isCovered(); }));

    onPhoneCall("onGameLogoutHandler");
    passTime(1);
    EXPECT_FALSE(isCovered());

    ASSERT_NO_FATAL_FAILURE(openServerList());
    press("ServerListPanel", "newServerPanel");
    logInByPublisher("9");
    if (isInstalling) {  // the client starts again without these files
      ASSERT_TRUE(waitUntil([] { return !Client::panel("LoginPanel"); }) && reachesLogin());
      tellAccount("9");
    }
    EXPECT_TRUE(waitUntil([this] { return wasLoginSent({{"areId", kUsualServer}}); }));
    EXPECT_FALSE(isPartInstalled());
    server_.forgetSent();
    stop();
  }
}

// ---- screens that a small install lacks

TEST_F(UpdateTest, screensThatASmallInstallLacksAreFetched) {
  installPackage(R"({"localVersion": 2, "isFullPackage": "false"})");
  start();
  ASSERT_TRUE(reachesLogin());
  auto announce = [&](int version, const char* page) {
    VersionManager::loadServerVersion(fmt::format(
        "{{mainVersion = 12, moduleMap = {{RebelsModule = {{version = {}, url = '{}'}}}}}}", version, url(page)));
  };
  auto open = [] { GameUi::current().openModule(Modules::RebelsModule); };
  auto installedVersion = [] { return Subcontract::getVersion("RebelsModule"); };

  announce(3, "patch.zip");
  open();
  EXPECT_TRUE(waitUntil([&] { return installedVersion() == 3; }));
  open();
  passTime(1);
  EXPECT_EQ(patchRequests(), 1);

  announce(4, "patch.zip");
  open();
  EXPECT_TRUE(waitUntil([&] { return installedVersion() == 4; }));
  EXPECT_EQ(patchRequests(), 2) << "a new version under the old address";

  announce(5, "missing.zip");
  open();
  ASSERT_TRUE(awaitBox());
  EXPECT_EQ(boxText(), "您当前的网络环境不稳定，无法下载资源");
  EXPECT_EQ(installedVersion(), 4) << "the old version stays";
  const std::string modules = Downloads::folder(Downloads::MODULES);
  stop();

  std::filesystem::remove_all(modules);  // as when the client is ended before it has noted that it removed them
  server_.page(kVersionRecord, fmt::format("{{mainVersion = 12, subVersion = 2, moduleMap = {{RebelsModule = "
                                           "{{version = 4, url = '{}'}}}}}}",
                                           url("patch.zip")));
  start();
  ASSERT_TRUE(reachesLogin());
  open();
  EXPECT_TRUE(waitUntil([&] { return patchRequests() == 3; }));
}

// Two screens of one package: the first has files of its own already, those of the other come with the whole package.
TEST_F(UpdateTest, aPackageIsFetchedEvenAfterOneOfItsScreensCameAlone) {
  installPackage(R"({"localVersion": 2, "isFullPackage": "false"})");
  start();
  ASSERT_TRUE(reachesLogin());
  const std::string files = fmt::format("{{version = 3, url = '{}'}}", url("patch.zip"));
  VersionManager::loadServerVersion(
      fmt::format("{{mainVersion = 12, moduleMap = {{LordCityRankModule = {0}, LordCityModule = {0}}}}}", files));

  GameUi::current().openModule(Modules::LordCityRankModule);
  ASSERT_TRUE(waitUntil([] { return Subcontract::getVersion("LordCityRankModule") == 3; }));

  GameUi::current().openModule(Modules::LordCityRecordModule);
  EXPECT_TRUE(waitUntil([] { return Subcontract::getVersion("LordCityModule") == 3; }));
}

// ---- what the client tells of the player

TEST_F(UpdateTest, aPlayerCountsAsNewOnlyOnce) {
  phone_.kind = Phone::NONE;
  server_.beLate(0.4);  // the role comes after the first screens
  for (bool isNew : {true, false}) {
    start();
    logInAs("player");
    ASSERT_TRUE(waitUntil(&isInCity));
    passTime(1);
    for (int step : {EventConfig::PreLoadRoleInfoModule, EventConfig::PreLoadToolbarModule,
                     EventConfig::PreLoadMainSceneModule, EventConfig::EnterScene})
      EXPECT_EQ(server_.wasSent(LOG_EVENT, fmt::format(R"({{"eventId": {}}})", step)), isNew) << step;
    stop();
    server_.forgetSent();
  }
}

TEST_F(UpdateTest, theLogHoldsNoSecret) {
  phone_.kind = Phone::NONE;
  start();
  logInAs("player");
  ASSERT_TRUE(waitUntil([&] { return server_.wasSent(LOGIN_SNAPSHOT, "{}"); }));

  std::string log;
  for (const auto& file : std::filesystem::directory_iterator(data_)) {
    if (file.path().filename() != "settings.txt" && file.path().extension() == ".txt")
      log += Files::readFile(file.path());
  }
  EXPECT_THAT(log, HasSubstr(fmt::format("(1 {})", int(LOG_IN_AT_GATE)))) << "it tells of the login";

  const BuildSettings& build = GameConfig::build();
  const std::string secrets[] = {build.accountSalt.reveal(), build.statisticsKey.reveal(), build.sdkAppKey.reveal(),
                                 build.sdkMd5Key.reveal(),
                                 std::to_string(SDKManager::getAccountSign("player", GameConfig::run().serverId))};
  for (const std::string& secret : secrets) EXPECT_THAT(log, Not(HasSubstr(secret)));
}

}  // namespace
