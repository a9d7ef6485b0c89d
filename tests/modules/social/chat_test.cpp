// The chat's screens, whatever arrives while the player reads or writes.
#include "game/audio_manager.h"
#include "game/modules/social.h"
#include "game/phone_event.h"
#include "game/proxy/social/chat_proxy.h"
#include "game/recording_phone.h"
#include "modules/module_test.h"
#include "modules/social/chat/channel_panel.h"
#include "modules/social/chat/chat_module.h"
#include "modules/social/chat/chat_private_panel.h"
#include "modules/subjects.h"
#include "platform/scene/edit_box.h"
#include "platform/scene/touch.h"

namespace {

class ChatScreenTest : public ModuleTest {
 protected:
  ChatScreenTest() : ModuleTest(addSocialModules) {}
  BasicModule& module() { return *state_.getModule(Modules::ChatModule.name); }
  template <class P>
  Node& at(const char* path) {
    return module().getPanel<P>().getPanelRoot().find(path);
  }
  ListView& lines() { return static_cast<ListView&>(at<WorldChatPanel>("lines")); }
  static void hear(int count, const char* text = "一句不长不短的话") {
    Json chats = Json::array();
    for (int i = 0; i < count; ++i) {
      chats.push_back(
          {{"playerId", 9}, {"name", "某"}, {"type", 1}, {"time", i + 1}, {"context", text}, {"vipLevel", 9}});
    }
    receive(140000, Json{{"rs", 0}, {"chats", chats}}.dump());
    passTime(0.5);
  }
  // Opens the legion's chat. Returns where its button for speaking lies.
  Vec2 openVoiceButton() {
    open({Modules::ChatModule.name});
    logInAgain(World("veteran").player.snapshot());  // who has a legion
    module().getPanel<ChatPanel>().selectTab(LegionChatPanel::NAME);
    passTime(1);
    return at<LegionChatPanel>("bar/voiceBtn").toWorld({20, 20});
  }
  ChatProxy& chat_ = proxy<ChatProxy>();
};

TEST_F(ChatScreenTest, whoReadsOlderLinesIsLeftThere) {
  open({Modules::ChatModule.name});
  hear(1000);
  EXPECT_EQ(lines().count(), 30);
  EXPECT_TRUE(lines().isAtBottom());
  EXPECT_EQ(chat_.getAllReadChatNum(), 0) << "he has seen them";

  lines().jumpTo(97);  // less than a line from the end
  Node& read = *lines().item(27);
  float place = read.worldBox().y;
  hear(3);
  EXPECT_NEAR(read.worldBox().y, place, 1);
  EXPECT_EQ(chat_.getNotReadChatNum(ChatChannel::WORLD), 3);
  EXPECT_TRUE(at<WorldChatPanel>("newBtn").isVisible());
  Taps::press(at<WorldChatPanel>("newBtn"));
  passTime(0.2);
  EXPECT_TRUE(lines().isAtBottom());
  EXPECT_EQ(chat_.getAllReadChatNum(), 0);
  EXPECT_FALSE(at<WorldChatPanel>("newBtn").isVisible());
}

TEST_F(ChatScreenTest, whatWasRefusedCanBeWrittenAnew) {
  open({Modules::ChatModule.name});
  auto& box = static_cast<EditBox&>(at<WorldChatPanel>("bar/inputBox"));
  for (const char* harmful : {"它'", "甲/乙", "  "}) {
    box.setText(harmful);
    Taps::press(at<WorldChatPanel>("bar/sendBtn"));
    passTime(0.5);
    EXPECT_EQ(lines().count(), 0) << harmful;
  }
  box.setText(" 早 ");
  Taps::press(at<WorldChatPanel>("bar/sendBtn"));
  passTime(0.5);
  EXPECT_EQ(lines().count(), 1);
  EXPECT_EQ(box.text(), "");
  receive(140000, R"({"rs": -2})");
  passTime(0.5);
  EXPECT_EQ(lines().count(), 0);
  EXPECT_EQ(box.text(), "早");
}

TEST_F(ChatScreenTest, aTalkBelongsToItsPartner) {
  open({Modules::ChatModule.name});
  state_.openModule(Modules::ChatModule, {PlayerBriefInfo{.playerId = {7}, .name = "甲"}});
  passTime(0.5);
  auto& box = static_cast<EditBox&>(at<ChatPrivatePanel>("talk/bar/inputBox"));
  EXPECT_TRUE(at<ChatPrivatePanel>("talk").isVisible());
  box.setText("只对甲说");
  module().getPanel<ChatPanel>().selectTab(WorldChatPanel::NAME);
  onPhoneCall("aSRDigitalSuccess", "大家好");
  EXPECT_EQ(box.text(), "只对甲说") << "what he has spoken is for the channel that he sees";
  state_.openModule(Modules::ChatModule, {PlayerBriefInfo{.playerId = {8}, .name = "乙"}});
  passTime(0.5);
  EXPECT_EQ(box.text(), "") << "those words were for somebody else";
  EXPECT_EQ(static_cast<Text&>(at<ChatPrivatePanel>("talk/top/partnerTxt")).text(), "乙");
  state_.closeModule({Modules::ChatModule});
  passTime(0.5);
  state_.openModule({Modules::ChatModule, {ChatPrivatePanel::NAME}});
  passTime(1);
  EXPECT_TRUE(at<ChatPrivatePanel>("people").isVisible()) << "anew";
}

// What plays while he speaks would be recorded, too.
TEST_F(ChatScreenTest, aVoiceEndsWhenThePlayerSpeaksOrReadsElsewhere) {
  RecordingPhone phone(Phone::ANDROID);
  const Vec2 button = openVoiceButton();
  int ended = 0;
  auto play = [&ended] {
    const std::string silence = "/+MYxAAA" + std::string(88, 'A');
    EXPECT_TRUE(AudioManager::playRecorderSound("a", silence, 9, handler([&ended] { ++ended; })));
  };
  play();
  Touch::began(0, button);
  EXPECT_EQ(ended, 1);
  Touch::cancelled(0);
  play();
  module().getPanel<ChatPanel>().selectTab(WorldChatPanel::NAME);
  EXPECT_EQ(ended, 2);
}

TEST_F(ChatScreenTest, whoIsCalledAwayWhileHeSpeaksSendsNothing) {
  RecordingPhone phone(Phone::ANDROID);
  const Vec2 button = openVoiceButton();
  phone.takeCalls();
  Touch::began(0, button);
  passTime(2);
  onPhoneCall("applicationDidEnterBackground");
  Touch::ended(0, button);
  EXPECT_THAT(phone.takeCalls(), testing::ElementsAre("showBaiduASRDigitalDialog", "cancelBaiduASRDigitalDialog"));
}

// The recorder needs a moment for each sound, and may end by itself when the player pauses.
TEST_F(ChatScreenTest, aVoiceIsHeardThoughTheNextHasBegun) {
  RecordingPhone phone(Phone::ANDROID);
  const Vec2 button = openVoiceButton();
  const std::string silence = "/+MYxAAA" + std::string(88, 'A');
  auto lengths = [this] {
    std::vector<int> seconds;
    for (const ChatInfo& said : chat_.getLegionChatList())
      if (said.isVoice() && said.playerId == proxy<RoleProxy>().getPlayerId()) seconds.push_back(said.audioSec);
    return seconds;
  };
  Touch::began(0, button);
  passTime(5.1);
  Touch::ended(0, button);
  Touch::began(0, button);
  passTime(1);
  onPhoneCall("recorderComplete", silence);
  passTime(6.1);
  Touch::ended(0, button);
  onPhoneCall("recorderComplete", silence);
  EXPECT_THAT(lengths(), testing::ElementsAre(5, 7));

  passTime(6);
  Touch::began(0, button);  // too short to have a sound
  passTime(1);
  Touch::ended(0, button);
  passTime(6);
  Touch::began(0, button);
  passTime(9.1);
  onPhoneCall("recorderComplete", silence);
  Touch::ended(0, button);
  EXPECT_THAT(lengths(), testing::ElementsAre(5, 7, 9));
}

}  // namespace
