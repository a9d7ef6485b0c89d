// What the player says in the channels and in private, against the stand-in server's cast.
#include "game/count_down_manager.h"
#include "game/modules/social.h"
#include "game/proxy/city/city_test.h"
#include "game/proxy/social/chat_proxy.h"
#include "game/proxy/social/friend_proxy.h"
#include "game/receive.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

using enum ChatProxy::Command;

class TalkTest : public CityTest {
 protected:
  // What the player has said to the world.
  std::vector<std::string> ownLines() const {
    std::vector<std::string> texts;
    for (const ChatInfo& line : chat_.getWorldChatList())
      if (line.playerId == role_.getPlayerId()) texts.push_back(line.context);
    return texts;
  }
  // What the player and this partner have said to each other.
  std::vector<std::string> linesWith(const ChatPartner& partner) const {
    std::vector<std::string> texts;
    if (const PrivateChat* talk = chat_.getPrivateChatObj(partner.playerId))
      for (const ChatInfo& line : talk->chats) texts.push_back(line.context);
    return texts;
  }

  ChatProxy& chat_ = proxy<ChatProxy>();
  const ChatPartner guanYu_{{4294967396}, "关羽", "桃园义师", 102}, zhangFei_{{4294967397}, "张飞"};
  EventCounter<ChatRefusal> refused_{AppEvent::PROXY_CHAT_REFUSED};
};

TEST_F(TalkTest, aLineIsShownAtOnceAndOnlyOnce) {
  logIn();
  passTime(2);
  chat_.resetNotReadChatNum(ChatChannel::WORLD);
  EXPECT_TRUE(chat_.speak(ChatChannel::WORLD, "有人吗"));
  EXPECT_THAT(ownLines(), ElementsAre("有人吗"));

  passTime(1);
  EXPECT_THAT(ownLines(), ElementsAre("有人吗")) << "the server's copy is the same line";
  EXPECT_EQ(chat_.getLastChatInfo()->context, "有人吗");
  EXPECT_EQ(chat_.getAllReadChatNum(), 0);

  EXPECT_FALSE(chat_.speak(ChatChannel::WORLD, "还有人吗"));
  EXPECT_EQ(awaitMessage(), TextWords::get(914));  // 主公说得太快了，请稍后再说

  passTime(5);
  EXPECT_EQ(chat_.getNotReadChatNum(ChatChannel::WORLD), 1) << "somebody has answered";
  EXPECT_FALSE(chat_.speak(ChatChannel::WORLD, "有人吗")) << "the same words again";
  EXPECT_TRUE(chat_.speak(ChatChannel::WORLD, "还有人吗"));
}

TEST_F(TalkTest, aRefusedLineDisappearsAndItsWordsComeBack) {
  logIn();
  EXPECT_TRUE(chat_.speak(ChatChannel::WORLD, "敌军尽是草包"));
  passTime(1);
  EXPECT_THAT(ownLines(), IsEmpty());
  EXPECT_EQ(refused_.last.text, "敌军尽是草包");
  EXPECT_TRUE(chat_.speak(ChatChannel::WORLD, "敌军尽是草包"))
      << "the line was never said, so it is no repetition, nor does the player have to wait";
}

TEST_F(TalkTest, aLineThatTheLinkLosesComesBackUnlessItWasHeard) {
  CountDownManager::init();  // the server's clock goes on
  logIn();
  auto loseLinkAndLogInAgain = [this] {
    passTime(0.2);
    server_.drop();
    passTime(0.5);
    server_.answerByRules(SAY);
    GameProxys::onReconnect();
    logIn();
    passTime(4);
  };

  server_.beSilent(0.5);
  chat_.speak(ChatChannel::WORLD, "听得到吗");
  chat_.speak(guanYu_, "二弟");  // the client first asks the server for the partner, and doesn't get to send the line
  loseLinkAndLogInAgain();
  EXPECT_THAT(ownLines(), ElementsAre("听得到吗"));
  EXPECT_THAT(linesWith(guanYu_), IsEmpty());
  EXPECT_EQ(refused_.times, 1);
  EXPECT_EQ(refused_.last.text, "二弟");

  passTime(6);
  server_.ignore(SAY);
  chat_.speak(ChatChannel::WORLD, "还在吗");
  loseLinkAndLogInAgain();
  EXPECT_THAT(ownLines(), ElementsAre("听得到吗"));
  EXPECT_EQ(refused_.last.text, "还在吗");

  server_.ignore(SAY);
  chat_.speak(ChatChannel::WORLD, "一更");
  passTime(5);
  chat_.speak(ChatChannel::WORLD, "二更");
  loseLinkAndLogInAgain();
  EXPECT_EQ(refused_.last.text, "一更") << "given back last, so that it stands before the other line";
  EXPECT_TRUE(chat_.speak(ChatChannel::WORLD, "一更")) << "it was never said";
}

TEST_F(TalkTest, privateLinesReachWhomTheyAreFor) {
  logIn();
  EXPECT_TRUE(chat_.speak(guanYu_, "今夜攻城"));
  chat_.enterPrivate(zhangFei_.playerId);  // while the line is still on its way
  chat_.enterPrivate("采莲女");            // searches by name, as the chat's own box does: no screen opens
  passTime(1);
  EXPECT_THAT(linesWith(guanYu_), ElementsAre("今夜攻城"));
  EXPECT_THAT(linesWith(zhangFei_), IsEmpty());
  ASSERT_EQ(ui_->openedModules.size(), 1U);
  EXPECT_EQ(ui_->openedModules[0].extraMsg.get(Modules::ChatModule)->partner.name, "张飞");

  passTime(5);
  EXPECT_EQ(linesWith(guanYu_).size(), 2U) << "he has answered";
  EXPECT_TRUE(chat_.speak(zhangFei_, "今夜攻城")) << "the same words to another player";
  passTime(6);
  EXPECT_EQ(chat_.getNotReadChatNum(ChatChannel::PRIVATE), 2);

  server_.drop();
  passTime(0.5);
  logIn();
  passTime(2);
  EXPECT_EQ(linesWith(guanYu_).size(), 2U) << "only the client keeps private lines";
  EXPECT_EQ(chat_.getNotReadChatNum(ChatChannel::PRIVATE), 2);
  EXPECT_EQ(chat_.getPrivateChats()[0].partner.name, "张飞") << "the last one comes first";

  chat_.resetPrivateChatNotReadChatNum(guanYu_.playerId);
  EXPECT_EQ(chat_.getAllReadChatNum() - chat_.getNotReadChatNum(ChatChannel::WORLD), 1);

  chat_.forgetAll();
  EXPECT_THAT(chat_.getPrivateChats(), IsEmpty()) << "the next account must not read them";
}

TEST_F(TalkTest, aLineToAnUnknownPlayerComesBack) {
  logIn();
  EXPECT_TRUE(chat_.speak(ChatPartner{{5}, "无名氏"}, "在吗"));
  passTime(1);
  EXPECT_EQ(refused_.last.text, "在吗");
  EXPECT_THAT(chat_.getPrivateChats(), IsEmpty());
}

TEST_F(TalkTest, aRefusedLineLeavesWhatThePartnerHasSaid) {
  logIn();
  server_.ignore(FIND_PARTNER);  // its answer comes below
  EXPECT_TRUE(chat_.speak(guanYu_, "在吗"));
  const int64_t now = chat_.getPrivateChats()[0].lastTime;
  auto hear = [](const ChatPartner& partner, int64_t time) {
    receive(PARTNER_WHISPERED,
            fmt::format(R"({{"chatInfo": {{"playerId": {}, "name": "{}", "context": "主公", "time": {}}}}})",
                        partner.playerId.value, partner.name, time));
  };
  hear(zhangFei_, now + 1);
  hear(guanYu_, now + 2);

  receive(FIND_PARTNER, R"({"rs": -1})");
  EXPECT_THAT(linesWith(guanYu_), ElementsAre("主公"));
  EXPECT_EQ(chat_.getPrivateChats()[0].partner.name, "关羽") << "he has written last";
}

TEST_F(TalkTest, aLegionsLinesGoWhenThePlayerLeavesIt) {
  logIn();
  role_.setLegionId({5});
  MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_ROLE_INFO);
  receive(SAY, R"({"rs": 0, "chats": [{"playerId": 9, "type": 2, "time": 1, "context": "密"}]})");
  EXPECT_EQ(chat_.getNotReadChatNum(ChatChannel::LEGION), 1);

  role_.setLegionId({});
  MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_ROLE_INFO);
  EXPECT_THAT(chat_.getLegionChatList(), IsEmpty());
  EXPECT_EQ(chat_.getNotReadChatNum(ChatChannel::LEGION), 0);
}

// After a new login the server tells the player's lines again.
TEST_F(TalkTest, ownLinesKeepTheirTitleAndTheirFrame) {
  constexpr int carrierPigeon = 3241;  // an item that tells everybody something
  constexpr int title = 1, frame = 1;
  server_.play("veteran");
  server_.give({{GamePowerConfig::Item, carrierPigeon, 1}});
  logIn();
  chat_.speak(ChatChannel::WORLD, "大家好");
  bag_.broadcast(carrierPigeon, "今夜攻城");
  passTime(1);

  server_.drop();
  passTime(0.5);
  logIn();
  passTime(0.5);

  EXPECT_THAT(ownLines(), ElementsAre("大家好", "今夜攻城"));
  for (const ChatInfo& line : chat_.getWorldChatList()) {
    if (line.playerId != role_.getPlayerId()) continue;
    EXPECT_THAT(line.design, ElementsAre(title)) << line.context;
    EXPECT_EQ(line.frameId, frame) << line.context;
  }
}

TEST_F(TalkTest, aBlockedPlayersRedPacketsAreNotShown) {
  constexpr int secondsToFirstPacket = 25;
  const Id giver{4294967411};
  auto countPackets = [&] {
    return std::ranges::count_if(chat_.getWorldChatList(), [&](const ChatInfo& line) {
      return line.playerId == giver && line.extendValue == ChatInfo::PLAYERS_PACKET;
    });
  };
  logIn();

  chat_.onShieldPlayerReq(BlockedIn::CHAT, giver);
  passTime(secondsToFirstPacket + 2);
  EXPECT_EQ(countPackets(), 0);

  chat_.removeShieldReq(BlockedIn::CHAT, giver);
  passTime(0.5);
  logIn();
  passTime(0.5);
  EXPECT_EQ(countPackets(), 1) << "it was there for the others";
}

TEST_F(TalkTest, recentContactsAreThoseWithWhomThePlayerHasTalkedOrWritten) {
  const auto& friends = proxy<FriendProxy>();
  logIn();
  chat_.speak(zhangFei_, "三弟");
  passTime(1);

  friends.askRecentContacts();
  passTime(0.5);

  ASSERT_TRUE(friends.getRecentContacts());
  std::vector<std::string> names;
  for (const RecentContact& contact : *friends.getRecentContacts()) names.push_back(contact.name);
  EXPECT_THAT(names, ElementsAre("张飞", "关羽", "曹操", "马良"));
}

TEST_F(TalkTest, playersAreBlockedInChatAndMailSeparately) {
  logIn();
  EventCounter listed(AppEvent::PROXY_SHIELDCHAT_INFO);
  chat_.onShieldPlayerReq(BlockedIn::CHAT, guanYu_.playerId);
  chat_.onShieldPlayerListReq(BlockedIn::MAIL);
  chat_.onShieldPlayerListReq(BlockedIn::CHAT);
  passTime(0.5);
  EXPECT_EQ(listed.times, 2);
  EXPECT_EQ(listed.last.where, BlockedIn::CHAT);
  ASSERT_EQ(listed.last.players.size(), 1U);

  chat_.removeShieldReq(BlockedIn::CHAT, guanYu_.playerId);
  passTime(0.5);
  EXPECT_THAT(listed.last.players, IsEmpty());
}

}  // namespace
