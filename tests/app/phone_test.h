// The whole client on a phone that the test plays, with a stand-in server that offers updates.
#pragma once
#include <fmt/format.h>
#include <gmock/gmock.h>

#include <filesystem>

#include "component/screen/basic_module.h"
#include "game/downloads.h"
#include "game/game_config.h"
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
    Clock::stepByHand(1'772'589'600);
    phone_.textAnswers["getPhoneInfo"] = R"({"localVersion": 1, "plat_id": 7})";
    offer(2);
  }
  ~PhoneTest() override {
    stop();
    std::filesystem::remove_all(data_);
    std::filesystem::create_directories(data_);  // the next test begins with it empty
    EXPECT_THAT(takeFaults(), testing::IsEmpty());
  }
  void start() { Client::start({160, 240}, server_); }
  void stop() { Client::stop(); }

  std::string url(const std::string& page) const { return fmt::format("http://127.0.0.1:{}/{}", server_.port(), page); }
  // The server's newest sub-version, with the patch that leads there.
  void offer(int version, int files = 2, const std::string& page = "version/version.txt") {
    const std::string package =
        fmt::format("{{url = '{}', filesize = 1048576, fileNum = {}}}", url("patch.zip"), files);
    server_.page(page, fmt::format("return {{mainVersion = 12, subVersion = {0}, packageMap = {{"
                                   "['12-package-0-{0}'] = {1}, ['12-package-1-{0}'] = {1}}}}}",
                                   version, package));
    std::string archive = data_ + "/offer.zip";
    std::string layout = Files::read("ui/start/LoginPanel.layout");
    layout.replace(layout.find("进入游戏"), std::string("进入游戏").size(), "新的征程");
    writeArchive(archive, {{fmt::format("12-package-0-{}.txt", version), "2"},
                           {fmt::format("12-package-1-{}.txt", version), "2"},
                           {"res/ui/start/LoginPanel.layout", layout}});
    server_.page("patch.zip", Files::readFile(archive));
  }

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
  template <class F>
  bool waitUntil(F holds) {
    for (int i = 0; i < 500 && !holds(); ++i) frame();
    return holds();
  }
  bool reachesLogin() {
    return waitUntil([] { return Client::panel("LoginPanel"); });
  }
  void logInAs(const std::string& name) {
    ASSERT_TRUE(reachesLogin());
    ASSERT_TRUE(waitUntil([] { return GameConfig::run().serverId != 0; }));
    EditBox& account = Client::panel("LoginPanel")->getPanelRoot().find("inputPanel/editBox");
    account.setText(name);
    Node& login = Client::panel("LoginPanel")->getPanelRoot().find("loginBtn");
    Taps::press(login);
  }
  std::string loginButton() const {
    Button& button = Client::panel("LoginPanel")->getPanelRoot().find("loginBtn");
    return button.text();
  }
  std::string box() const {
    Node* open = Client::popup("UIMessageBox");
    if (!open) return "";
    Text& content = open->find("lines/contentTxt");
    return content.text();
  }
  void pressBox(const char* button) {
    Node& pressed = Client::popup("UIMessageBox")->find(button);
    Taps::press(pressed);
  }

  StandInServer server_;
  RecordingPhone phone_{Phone::ANDROID};
  const std::string data_ = std::getenv("CLIENT_DATA");
};
