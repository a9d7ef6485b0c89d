// The popup of another player: what its buttons ask for depends on where he was met.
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

constexpr ModuleName<> HostModule{"TestHostModule"};
class HostPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "TestPageA";
  using BasicPanel::BasicPanel;
};
class Host : public BasicModule {
 public:
  Host() { addPanels<HostPanel>(); }
};

class PlayerInfoTest : public StateTest {
 protected:
  void registerModules(ModuleRegistry& modules) override { modules.add<Host>(HostModule); }
  void showSysMessage(const std::string& text) override { said_ = text; }
  void SetUp() override {
    StateTest::SetUp();
    openModule(HostModule);
  }
  using StateTest::openModule;
  void openModule(const ModuleOpenMsg& msg) override {
    const MailOpen* mail = msg.extraMsg.get(Modules::MailModule);
    if (mail) {
      writesTo_ = mail->writeTo->front();
    } else {
      StateTest::openModule(msg);
    }
  }
  Node& open(From from) {
    getModule(HostModule.name)->show<UIWatchPlayerInfo>(PlayerBriefInfo{.playerId = {9}, .name = "赵云"}, from);
    passTime(0.5);
    return getModule(HostModule.name)->getPanel<UIWatchPlayerInfo>().getPanelRoot();
  }
  std::string said_, writesTo_;
};

TEST_F(PlayerInfoTest, offersWhatThePlaceAllows) {
  for (auto [from, shield, report] : {std::tuple(From::OTHER, false, false),
                                      {From::MAIL, true, false},
                                      {From::LEGION_CHAT, true, false},
                                      {From::PRIVATE_CHAT, true, true},
                                      {From::WORLD_CHAT, true, true}}) {
    getModule(HostModule.name)->getPanel<UIWatchPlayerInfo>().hideAtOnce();
    Node& popup = open(from);
    EXPECT_EQ(popup.find("buttons/shieldBtn")->isVisible(), shield);
    EXPECT_EQ(popup.find("reportBtn")->isVisible(), report);
    EXPECT_FALSE(popup.find("vipLab")->isVisible());
  }
}

TEST_F(PlayerInfoTest, opensForItsOwnAnswerOnly) {
  auto& popup = getModule(HostModule.name)->getPanel<UIWatchPlayerInfo>();
  auto answer = [&](int id) {
    Answering answering(Clock::seconds());
    MsgCenter::sendNotification(AppEvent::PROXY_GET_CHATPERSON_INFO,
                                PlayerBriefInfo{.playerId = {uint64_t(id)}, .name = "赵云"});
    passTime(0.5);
    return popup.isVisible();
  };
  EXPECT_FALSE(answer(9)) << "nobody asked here";
  popup.ask({9}, From::LEGION_CHAT);
  EXPECT_FALSE(answer(8));
  EXPECT_TRUE(answer(9));
  EXPECT_TRUE(popup.getPanelRoot().find("buttons/shieldBtn")->isVisible());
  popup.hideAtOnce();
  EXPECT_FALSE(answer(9)) << "the answer to a second tap";
}

TEST_F(PlayerInfoTest, mailWaitsForALevel) {
  Node& popup = open(From::MAIL);
  tap(popup.find("buttons/writeBtn"));
  passTime(0.5);
  EXPECT_NE(said_, "");
  EXPECT_TRUE(popup.isVisible());
  EXPECT_EQ(writesTo_, "");
  int before = std::exchange(GlobalConfig::chatMinLv(), 0);
  tap(popup.find("buttons/writeBtn"));
  EXPECT_EQ(writesTo_, "赵云");
  GlobalConfig::chatMinLv() = before;
}

TEST_F(PlayerInfoTest, thePreviewTellsTheNewestLine) {
  auto words = [](const ChatInfo& chat) {
    std::string all;
    for (const RichText& piece : ChatPreview::lineOf(chat)) all += piece.img.empty() ? piece.text : "*";
    return all;
  };
  const Id guan{5};
  EXPECT_EQ(words({.playerId = guan, .name = "关羽", .context = "一二三四五六七八九十一二三四五六七八九#大笑二"}),
            "关羽:一二三四五六七八九十一二三四五六七八九*");
  EXPECT_EQ(words({.playerId = guan, .name = "关羽", .context = "AAAA", .contextType = ChatInfo::VOICE}),
            "关羽:" + TextWords::get(933));
  EXPECT_EQ(words({.name = "系统", .context = "{{txt = '开战'}, {txt = '了'}}"}), "系统:开战了");
  EXPECT_EQ(words({.playerId = guan, .context = "{{txt = '红包'}, {txt = '来了'}}", .extendValue = 1}), "红包:来了");
  EXPECT_EQ(words({.playerId = guan, .name = "关羽", .context = "一\n二"}), "关羽:一 二") << "a single row";
  EXPECT_EQ(words({.playerId = guan,
                   .context = "{{txt = '一二三四五六七八九十一二三四五六七八九十'}, {txt = '一二三四五六七八'}}",
                   .extendValue = 1}),
            "一二三四五六七八九十一二三四五六七八九十:一二三四五六")
      << "as much as can be read in it";
}

std::string wordsIn(const Node& node) {
  const auto* text = dynamic_cast<const Text*>(&node);
  std::string all = text ? text->text() : "";
  for (const auto& child : node.children())
    if (child->isVisible()) all += wordsIn(*child);
  return all;
}

// A login tells first the world's lines, then the legion's.
TEST_F(PlayerInfoTest, anOlderLineDoesNotPushTheNewestOutOfThePreview) {
  Node& strip = open(From::OTHER).add<Node>();
  ChatPreview::on(strip.add<Text>());
  auto tell = [](ChatChannel type, const char* words, int64_t time) {
    MsgCenter::sendNotification(
        AppEvent::PROXY_GET_CHAT_INFO,
        {type, {{.playerId = {5}, .name = "关羽", .context = words, .type = type, .time = time}}});
  };
  tell(ChatChannel::WORLD, "新", 20);
  tell(ChatChannel::LEGION, "旧", 10);
  EXPECT_EQ(wordsIn(strip), "关羽:新");
  tell(ChatChannel::LEGION, "更新", 20);
  EXPECT_EQ(wordsIn(strip), "关羽:更新");
}

}  // namespace
