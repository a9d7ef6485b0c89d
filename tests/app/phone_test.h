// The whole client on a phone that the test plays, with a stand-in server that offers updates.
#pragma once
#include <fmt/format.h>
#include <gmock/gmock.h>

#include <filesystem>

#include "component/screen/basic_module.h"
#include "game/downloads.h"
#include "game/game_config.h"
#include "game/phone_event.h"
#include "game/recording_phone.h"
#include "platform/core/archive.h"
#include "platform/core/clock.h"
#include "platform/core/fault.h"
#include "platform/scene/button.h"
#include "platform/scene/director.h"
#include "platform/scene/edit_box.h"
#include "play/client.h"
#include "server/stand_in_server.h"

class PhoneTest : public testing::Test {
 protected:
  PhoneTest() {
    Clock::stepByHand(1'772'589'600);  // 4 March 2026
    installPackage(R"({"localVersion": 1, "plat_id": 7})");
    offerUpdate(2);
  }
  ~PhoneTest() override {
    stop();
    std::filesystem::remove_all(data_);
    std::filesystem::create_directories(data_);  // the next test begins with it empty
    EXPECT_THAT(takeFaults(), testing::IsEmpty());
  }

  // ---- the package and its updates

  // What the login's button says in the package, and what it says in the updates that the server offers.
  static constexpr auto kPackageText = "进入游戏";
  static constexpr auto kUpdateText = "新的征程";

  static constexpr auto kVersionRecord = "version/version.txt";
  static constexpr auto kPreviewRecord = "version/preversion.txt";

  // `info` is what the phone tells of the package. Its `localVersion` is the sub-version, as in 12.1.
  void installPackage(const std::string& info) { phone_.textAnswers["getPhoneInfo"] = info; }

  std::string url(const std::string& page) const { return fmt::format("http://127.0.0.1:{}/{}", server_.port(), page); }

  // Announces the server's newest sub-version in this record, and offers the patch that leads there. If the record tells
  // another number of files than the patch itself, the client takes the patch for incomplete.
  void offerUpdate(int version, const std::string& record = kVersionRecord, int toldFiles = 2) {
    const std::string package =
        fmt::format("{{url = '{}', filesize = 1048576, fileNum = {}}}", url("patch.zip"), toldFiles);
    server_.page(record, fmt::format("return {{mainVersion = 12, subVersion = {0}, packageMap = {{"
                                     "['12-package-0-{0}'] = {1}, ['12-package-1-{0}'] = {1}}}}}",
                                     version, package));
    publishPatch({{fmt::format("12-package-0-{}.txt", version), "2"},
                  {fmt::format("12-package-1-{}.txt", version), "2"},
                  {"res/ui/start/LoginPanel.layout", loginLayoutWith(kUpdateText)}});
  }
  void offerNoUpdate() { offerUpdate(1); }  // the package is as new, or newer
  void publishPatch(const std::vector<std::pair<std::string, std::string>>& files) {
    const std::string archive = data_ + "/offer.zip";
    writeArchive(archive, files);
    server_.page("patch.zip", Files::readFile(archive));
  }
  int patchRequests() const { return server_.pageRequests("patch.zip"); }

  static std::string loginLayoutWith(const std::string& buttonText) {
    std::string layout = Files::read("ui/start/LoginPanel.layout");
    const std::string usual = kPackageText;
    return layout.replace(layout.find(usual), usual.size(), buttonText);
  }

  // A line of the server list. A preview server plays with files of its own.
  std::string serverLine(const char* district, const char* name, int id, bool isPreview = false) const {
    return fmt::format("127.0.0.1,{},{},{},1,{},1700000000{}", server_.port(), district, name, id,
                       isPreview ? ",pre" : "");
  }

  // ---- the running client

  void start() { Client::start({160, 240}, server_); }
  void stop() { Client::stop(); }
  void frame() {
    Clock::step(0.025);
    server_.poll();
    Director::undrawnFrame(0.025);
    Client::startAgainIfAsked();
    Client::awaitLookUp();
  }
  void passTime(double seconds) {
    for (double end = Clock::seconds() + seconds; Clock::seconds() < end;) frame();
  }
  // Plays on until this holds, for 12 seconds at most, and returns whether it does.
  template <class F>
  bool waitUntil(F holds) {
    for (int i = 0; i < 500 && !holds(); ++i) frame();
    return holds();
  }
  bool reachesLogin() {
    return waitUntil([] { return Client::panel("LoginPanel"); });
  }

  // ---- what the player does and sees

  static void press(const char* panel, const char* widget) {
    Node& pressed = Client::panel(panel)->getPanelRoot().find(widget);
    Taps::press(pressed);
  }
  void logInAs(const std::string& name) {
    ASSERT_TRUE(reachesLogin());
    ASSERT_TRUE(waitUntil(&isServerChosen));
    EditBox& account = Client::panel("LoginPanel")->getPanelRoot().find("inputPanel/editBox");
    account.setText(name);
    press("LoginPanel", "loginBtn");
  }
  // The publisher's kit, in which the player logs in on most phones, tells his account.
  static void tellAccount(const std::string& userId) {
    onPhoneCall("sdkLoginSuccess", fmt::format(R"({{"userId": "{}", "platformChanleId": 7}})", userId));
  }
  void logInByPublisher(const std::string& userId) {
    tellAccount(userId);
    passTime(1);
    press("LoginPanel", "loginBtn");
  }
  static bool isServerChosen() { return GameConfig::run().serverId != 0; }
  static bool isInCity() { return Client::isAt(GameStates::Scene); }

  std::string loginButtonText() const {
    Button& button = Client::panel("LoginPanel")->getPanelRoot().find("loginBtn");
    return button.text();
  }
  bool isUpdatedLoginShown() const { return Client::panel("LoginPanel") && loginButtonText() == kUpdateText; }
  // Empty: no message box is open.
  std::string boxText() const {
    Node* box = Client::popup("UIMessageBox");
    if (!box) return "";
    Text& content = box->find("lines/contentTxt");
    return content.text();
  }
  bool awaitBox() {
    return waitUntil([this] { return !boxText().empty(); });
  }
  void pressInBox(const char* button) {
    Node& pressed = Client::popup("UIMessageBox")->find(button);
    Taps::press(pressed);
  }

  StandInServer server_;
  RecordingPhone phone_{Phone::ANDROID};
  const std::string data_ = std::getenv("CLIENT_DATA");
};
