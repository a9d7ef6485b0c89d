// The popup of another player, whose buttons depend on where he was met, and the preview of what is said in the chat.
#include "component/screen/screen_of.h"
#include "component/widget/social/ui_watch_player_info.h"

#include <gtest/gtest.h>

#include "component/state_test.h"
#include "component/widget/social/chat_preview.h"
#include "game/answering.h"
#include "game/global_config.h"
#include "game/modules/social.h"
#include "game/proxy/social/mail_proxy.h"
#include "game/text_words.h"
#include "platform/core/clock.h"

namespace {

using From = UIWatchPlayerInfo::From;

constexpr Id kZhaoYun{9}, kStranger{8}, kGuanYu{5};
constexpr int kVoiceMessage = 933;  // a row of TextWords

// The screen over which the popup opens.
constexpr ModuleName<> HostModule{"TestHostModule"};
class HostPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "TestPageA";
  using BasicPanel::BasicPanel;
};
using Host = ScreenOf<ModuleShowType::NONE, HostPanel>;

class PlayerInfoTest : public StateTest {
 protected:
  void registerModules(ModuleRegistry& modules) override { modules.add<Host>(HostModule); }
  void showSysMessage(const std::string& text) override { message_ = text; }
  void SetUp() override {
    StateTest::SetUp();
    openModule(HostModule);
  }

  // When the mail is to open, this only notes to whom the player writes.
  using StateTest::openModule;
  void openModule(const ModuleOpenMsg& msg) override {
    const MailOpen* mail = msg.extraMsg.get(Modules::MailModule);
    if (mail) {
      addressee_ = mail->writeTo->front();
    } else {
      StateTest::openModule(msg);
    }
  }

  BasicModule& host() { return *getModule(HostModule.name); }
  UIWatchPlayerInfo& popup() { return host().getPanel<UIWatchPlayerInfo>(); }
  void openPopup(From from) {
    host().show<UIWatchPlayerInfo>(PlayerBriefInfo{.playerId = kZhaoYun, .name = "赵云"}, from);
    passTime(0.5);
  }

  std::string message_;    // the last one that was shown
  std::string addressee_;  // empty while no letter is begun
};

TEST_F(PlayerInfoTest, thePopupOffersWhatThePlaceAllows) {
  const struct {
    From from;
    bool canBlock, canReport;
  } places[] = {{From::OTHER, false, false},
                {From::MAIL, true, false},
                {From::LEGION_CHAT, true, false},
                {From::PRIVATE_CHAT, true, true},
                {From::WORLD_CHAT, true, true}};
  for (auto [from, canBlock, canReport] : places) {
    popup().hideAtOnce();
    openPopup(from);
    Node& root = popup().getPanelRoot();
    EXPECT_EQ(root.find("buttons/shieldBtn")->isVisible(), canBlock);
    EXPECT_EQ(root.find("reportBtn")->isVisible(), canReport);
    EXPECT_FALSE(root.find("vipLab")->isVisible());
  }
}

TEST_F(PlayerInfoTest, thePopupOpensForItsOwnAnswerOnly) {
  UIWatchPlayerInfo& panel = popup();
  auto isOpenAfterAnswerAbout = [&panel](Id player) {
    Answering answering(Clock::seconds());
    MsgCenter::sendNotification(AppEvent::PROXY_GET_CHATPERSON_INFO,
                                PlayerBriefInfo{.playerId = player, .name = "赵云"});
    passTime(0.5);
    return panel.isVisible();
  };
  EXPECT_FALSE(isOpenAfterAnswerAbout(kZhaoYun)) << "nobody asked here";

  panel.ask(kZhaoYun, From::LEGION_CHAT);
  EXPECT_FALSE(isOpenAfterAnswerAbout(kStranger));
  EXPECT_TRUE(isOpenAfterAnswerAbout(kZhaoYun));
  EXPECT_TRUE(panel.getPanelRoot().find("buttons/shieldBtn")->isVisible());

  panel.hideAtOnce();
  EXPECT_FALSE(isOpenAfterAnswerAbout(kZhaoYun)) << "the answer to a second tap must not open the popup again";
}

TEST_F(PlayerInfoTest, mailWaitsForALevel) {
  openPopup(From::MAIL);
  Node& writeButton = popup().getPanelRoot().find("buttons/writeBtn");

  tap(writeButton);
  passTime(0.5);
  EXPECT_NE(message_, "");
  EXPECT_TRUE(popup().isVisible());
  EXPECT_EQ(addressee_, "");

  const int usualLevel = std::exchange(GlobalConfig::chatMinLv(), 0);
  tap(writeButton);
  EXPECT_EQ(addressee_, "赵云");
  GlobalConfig::chatMinLv() = usualLevel;
}

TEST_F(PlayerInfoTest, thePreviewFitsEveryKindOfLineIntoOneRow) {
  auto previewOf = [](const ChatInfo& chat) {
    std::string words;
    for (const RichText& piece : ChatPreview::lineOf(chat)) words += piece.img.empty() ? piece.text : "*";
    return words;
  };

  EXPECT_EQ(
      previewOf({.playerId = kGuanYu, .name = "关羽", .context = "一二三四五六七八九十一二三四五六七八九#大笑二"}),
      "关羽:一二三四五六七八九十一二三四五六七八九*");
  EXPECT_EQ(previewOf({.playerId = kGuanYu, .name = "关羽", .context = "AAAA", .contextType = ChatInfo::VOICE}),
            "关羽:" + TextWords::get(kVoiceMessage));
  EXPECT_EQ(previewOf({.name = "系统", .context = "{{txt = '开战'}, {txt = '了'}}"}), "系统:开战了");
  EXPECT_EQ(previewOf({.playerId = kGuanYu,
                       .context = "{{txt = '红包'}, {txt = '来了'}}",
                       .extendValue = ChatInfo::SERVERS_PACKET}),
            "红包:来了");
  EXPECT_EQ(previewOf({.playerId = kGuanYu, .name = "关羽", .context = "一\n二"}), "关羽:一 二");
  EXPECT_EQ(previewOf({.playerId = kGuanYu,
                       .context = "{{txt = '一二三四五六七八九十一二三四五六七八九十'}, {txt = '一二三四五六七八'}}",
                       .extendValue = ChatInfo::SERVERS_PACKET}),
            "一二三四五六七八九十一二三四五六七八九十:一二三四五六")
      << "as much as the row has room for";
}

std::string wordsIn(const Node& node) {
  const auto* text = dynamic_cast<const Text*>(&node);
  std::string words = text ? text->text() : "";
  for (const auto& child : node.children())
    if (child->isVisible()) words += wordsIn(*child);
  return words;
}

// A login tells first the world's lines, then the legion's.
TEST_F(PlayerInfoTest, anOlderLineDoesNotPushTheNewestOutOfThePreview) {
  openPopup(From::OTHER);
  Node& strip = popup().getPanelRoot().add<Node>();
  ChatPreview::on(strip.add<Text>());
  auto receiveLine = [](ChatChannel channel, const char* words, int64_t time) {
    const ChatInfo line{.playerId = kGuanYu, .name = "关羽", .context = words, .type = channel, .time = time};
    MsgCenter::sendNotification(AppEvent::PROXY_GET_CHAT_INFO, {channel, {line}});
  };

  receiveLine(ChatChannel::WORLD, "新", 20);
  receiveLine(ChatChannel::LEGION, "旧", 10);
  EXPECT_EQ(wordsIn(strip), "关羽:新");

  receiveLine(ChatChannel::LEGION, "更新", 20);
  EXPECT_EQ(wordsIn(strip), "关羽:更新");
}

}  // namespace
