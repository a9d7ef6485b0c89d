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
#include "platform/scene/edit_box.h"
#include "platform/scene/touch.h"
#include "support/silence.h"

namespace {

using testing::ElementsAre;

class ChatScreenTest : public ModuleTest {
 protected:
  BasicModule& chatScreen() { return screen(Modules::ChatModule); }
  void selectTab(std::string_view panel) { chatScreen().getPanel<ChatPanel>().selectTab(panel); }
  template <class P>
  Node& widget(const char* path) {
    return chatScreen().getPanel<P>().getPanelRoot().find(path);
  }
  ListView& worldLines() { return widget<WorldChatPanel>("lines").as<ListView>(); }

  // Others say something to the world.
  static void receiveLines(int count) {
    Json lines = Json::array();
    for (int time = 1; time <= count; ++time) {
      lines.push_back({{"playerId", 9},
                       {"name", "某"},
                       {"type", 1},
                       {"time", time},
                       {"context", "一句不长不短的话"},
                       {"vipLevel", 9}});
    }
    receive(ChatProxy::SAY, Json{{"rs", 0}, {"chats", lines}});
    passTime(0.5);
  }

  void openLegionChat() {
    open({Modules::ChatModule});
    logInAgain(World("veteran").player.snapshot());  // a player who has a legion
    selectTab(LegionChatPanel::NAME);
    passTime(1);
  }
  // Of the button that records what the player says.
  Vec2 placeOfVoiceButton() { return widget<LegionChatPanel>("bar/voiceBtn").toWorld({20, 20}); }

  ChatProxy& chat_ = proxy<ChatProxy>();
};

TEST_F(ChatScreenTest, newLinesDoNotMoveThoseThatThePlayerReads) {
  open({Modules::ChatModule});
  receiveLines(1000);
  EXPECT_EQ(worldLines().count(), 30);
  EXPECT_TRUE(worldLines().isAtBottom());
  EXPECT_EQ(chat_.getAllReadChatNum(), 0) << "the player has seen them";

  worldLines().jumpTo(97);  // less than a line from the end
  Node& readLine = *worldLines().item(27);
  const float place = readLine.worldBox().y;
  receiveLines(3);
  EXPECT_NEAR(readLine.worldBox().y, place, 1);
  EXPECT_EQ(chat_.getNotReadChatNum(ChatChannel::WORLD), 3);
  EXPECT_TRUE(widget<WorldChatPanel>("newBtn").isVisible());

  Taps::press(widget<WorldChatPanel>("newBtn"));
  passTime(0.2);
  EXPECT_TRUE(worldLines().isAtBottom());
  EXPECT_EQ(chat_.getAllReadChatNum(), 0);
  EXPECT_FALSE(widget<WorldChatPanel>("newBtn").isVisible());
}

TEST_F(ChatScreenTest, whatWasRefusedCanBeWrittenAnew) {
  open({Modules::ChatModule});
  EditBox& box = widget<WorldChatPanel>("bar/inputBox").as<EditBox>();
  for (const char* notSent : {"它'", "甲/乙", "  "}) {
    box.setText(notSent);
    Taps::press(widget<WorldChatPanel>("bar/sendBtn"));
    passTime(0.5);
    EXPECT_EQ(worldLines().count(), 0) << notSent;
  }

  box.setText(" 早 ");
  Taps::press(widget<WorldChatPanel>("bar/sendBtn"));
  passTime(0.5);
  EXPECT_EQ(worldLines().count(), 1);
  EXPECT_EQ(box.text(), "");

  receive(ChatProxy::SAY, R"({"rs": -2})");
  passTime(0.5);
  EXPECT_EQ(worldLines().count(), 0);
  EXPECT_EQ(box.text(), "早");
}

TEST_F(ChatScreenTest, aTalkBelongsToItsPartner) {
  open({Modules::ChatModule});
  state_.openModule(Modules::ChatModule, {PlayerBriefInfo{.playerId = {7}, .name = "甲"}});
  passTime(0.5);
  EditBox& privateBox = widget<ChatPrivatePanel>("talk/bar/inputBox").as<EditBox>();
  EXPECT_TRUE(widget<ChatPrivatePanel>("talk").isVisible());

  privateBox.setText("只对甲说");
  selectTab(WorldChatPanel::NAME);
  onPhoneCall("aSRDigitalSuccess", "大家好");  // the words that the phone has understood
  EXPECT_EQ(privateBox.text(), "只对甲说") << "what the player has spoken is for the channel that he sees";

  state_.openModule(Modules::ChatModule, {PlayerBriefInfo{.playerId = {8}, .name = "乙"}});
  passTime(0.5);
  EXPECT_EQ(privateBox.text(), "") << "those words were for somebody else";
  EXPECT_EQ(textOf(widget<ChatPrivatePanel>("talk/top/partnerTxt")), "乙");

  state_.closeModule(Modules::ChatModule);
  passTime(0.5);
  state_.openModule({Modules::ChatModule, {ChatPrivatePanel::NAME}});
  passTime(1);
  EXPECT_TRUE(widget<ChatPrivatePanel>("people").isVisible()) << "opened anew, it begins with the list of partners";
}

// What plays while the player speaks would be recorded, too.
TEST_F(ChatScreenTest, aVoiceEndsWhenThePlayerSpeaksOrReadsElsewhere) {
  RecordingPhone phone(Phone::ANDROID);
  openLegionChat();
  int ended = 0;
  auto playVoice = [&ended] {
    EXPECT_TRUE(AudioManager::playRecorderSound("a", kSilence, 9, handler([&ended] { ++ended; })));
  };

  playVoice();
  Touch::began(0, placeOfVoiceButton());
  EXPECT_EQ(ended, 1);
  Touch::cancelled(0);

  playVoice();
  selectTab(WorldChatPanel::NAME);
  EXPECT_EQ(ended, 2);
}

TEST_F(ChatScreenTest, aPlayerWhoIsCalledAwayWhileHeSpeaksSendsNothing) {
  RecordingPhone phone(Phone::ANDROID);
  openLegionChat();
  const Vec2 button = placeOfVoiceButton();
  phone.takeCalls();

  Touch::began(0, button);
  passTime(2);
  onPhoneCall("applicationDidEnterBackground");
  Touch::ended(0, button);
  EXPECT_THAT(phone.takeCalls(), ElementsAre("showBaiduASRDigitalDialog", "cancelBaiduASRDigitalDialog"));
}

// The recorder needs a moment for each sound, and may end by itself when the player pauses.
TEST_F(ChatScreenTest, aVoiceIsHeardThoughTheNextHasBegun) {
  RecordingPhone phone(Phone::ANDROID);
  openLegionChat();
  const Vec2 button = placeOfVoiceButton();
  auto finishSound = [] { onPhoneCall("recorderComplete", kSilence); };
  auto secondsOfOwnVoices = [this] {
    std::vector<int> seconds;
    for (const ChatInfo& line : chat_.getLegionChatList())
      if (line.isVoice() && line.playerId == proxy<RoleProxy>().getPlayerId()) seconds.push_back(line.audioSec);
    return seconds;
  };

  Touch::began(0, button);
  passTime(5.1);
  Touch::ended(0, button);
  Touch::began(0, button);
  passTime(1);
  finishSound();  // of the first voice
  passTime(6.1);
  Touch::ended(0, button);
  finishSound();
  EXPECT_THAT(secondsOfOwnVoices(), ElementsAre(5, 7));

  passTime(6);
  Touch::began(0, button);
  passTime(1);
  Touch::ended(0, button);  // too short to have a sound
  passTime(6);
  Touch::began(0, button);
  passTime(9.1);
  finishSound();
  Touch::ended(0, button);
  EXPECT_THAT(secondsOfOwnVoices(), ElementsAre(5, 7, 9));
}

}  // namespace
