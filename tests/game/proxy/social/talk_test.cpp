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

class TalkTest : public CityTest {
 protected:
  std::vector<std::string> own(ChatChannel channel = ChatChannel::WORLD) const {
    std::vector<std::string> all;
    for (const ChatInfo& line : channel == ChatChannel::WORLD ? chat_.getWorldChatList() : chat_.getLegionChatList())
      if (line.playerId == role_.getPlayerId()) all.push_back(line.context);
    return all;
  }
  std::vector<std::string> saidTo(Id partner) const {
    std::vector<std::string> all;
    if (const PrivateChat* talk = chat_.getPrivateChatObj(partner))
      for (const ChatInfo& line : talk->chats) all.push_back(line.context);
    return all;
  }
  ChatProxy& chat_ = proxy<ChatProxy>();
  const ChatPartner guanYu_{{4294967396}, "关羽", "桃园义师", 102}, zhangFei_{{4294967397}, "张飞"};
  EventCounter<ChatRefusal> refused_{AppEvent::PROXY_CHAT_REFUSED};
};

TEST_F(TalkTest, aLineStandsThereAtOnceAndOnlyOnce) {
  logIn();
  passTime(2);
  chat_.resetNotReadChatNum(ChatChannel::WORLD);
  EXPECT_TRUE(chat_.speak(ChatChannel::WORLD, "有人吗"));
  EXPECT_THAT(own(), ElementsAre("有人吗"));
  passTime(1);
  EXPECT_THAT(own(), ElementsAre("有人吗")) << "the server's copy is the same line";
  EXPECT_EQ(chat_.getLastChatInfo()->context, "有人吗");
  EXPECT_EQ(chat_.getAllReadChatNum(), 0);
  EXPECT_FALSE(chat_.speak(ChatChannel::WORLD, "还有人吗"));
  EXPECT_EQ(awaitMessage(), TextWords::get(914));
  passTime(5);
  EXPECT_EQ(chat_.getNotReadChatNum(ChatChannel::WORLD), 1) << "somebody has answered";
  EXPECT_FALSE(chat_.speak(ChatChannel::WORLD, "有人吗")) << "again";
  EXPECT_TRUE(chat_.speak(ChatChannel::WORLD, "还有人吗"));
}

TEST_F(TalkTest, aRefusedLineGoesAndItsWordsComeBack) {
  logIn();
  EXPECT_TRUE(chat_.speak(ChatChannel::WORLD, "敌军尽是草包"));
  passTime(1);
  EXPECT_THAT(own(), IsEmpty());
  EXPECT_EQ(refused_.last.text, "敌军尽是草包");
  EXPECT_TRUE(chat_.speak(ChatChannel::WORLD, "敌军尽是草包")) << "it was never said, nor does he have to wait";
}

TEST_F(TalkTest, whatTheLinkLosesIsGivenBackUnlessItWasHeard) {
  CountDownManager::init();  // the server's clock goes on
  logIn();
  auto loseLink = [this] {
    passTime(0.2);
    server_.drop();
    passTime(0.5);
    server_.answerByRules(140000);
    GameProxys::onReconnect();
    logIn();
    passTime(4);
  };
  server_.beSilent(0.5);
  chat_.speak(ChatChannel::WORLD, "听得到吗");
  chat_.speak(guanYu_, "二弟");  // the server has looked for him, and heard no line yet
  loseLink();
  EXPECT_THAT(own(), ElementsAre("听得到吗"));
  EXPECT_THAT(saidTo(guanYu_.playerId), IsEmpty());
  EXPECT_EQ(refused_.times, 1);
  EXPECT_EQ(refused_.last.text, "二弟");

  passTime(6);
  server_.answer(140000, "null");  // never hears it
  chat_.speak(ChatChannel::WORLD, "还在吗");
  loseLink();
  EXPECT_THAT(own(), ElementsAre("听得到吗"));
  EXPECT_EQ(refused_.last.text, "还在吗");

  server_.answer(140000, "null");
  chat_.speak(ChatChannel::WORLD, "一更");
  passTime(5);
  chat_.speak(ChatChannel::WORLD, "二更");
  loseLink();
  EXPECT_EQ(refused_.last.text, "一更") << "given back last, so that it stands before the other line";
  EXPECT_TRUE(chat_.speak(ChatChannel::WORLD, "一更")) << "it was never said";
}

TEST_F(TalkTest, privateLinesReachWhomTheyAreFor) {
  logIn();
  EXPECT_TRUE(chat_.speak(guanYu_, "今夜攻城"));
  chat_.enterPrivate(zhangFei_.playerId);  // while the line is still under way
  chat_.enterPrivate("采莲女");            // looked for in a chat that he has closed since
  passTime(1);
  EXPECT_THAT(saidTo(guanYu_.playerId), ElementsAre("今夜攻城"));
  EXPECT_THAT(saidTo(zhangFei_.playerId), IsEmpty());
  ASSERT_EQ(ui_->openedModules.size(), 1U);
  EXPECT_EQ(ui_->openedModules[0].extraMsg.get(Modules::ChatModule)->partner.name, "张飞");
  passTime(5);
  EXPECT_EQ(saidTo(guanYu_.playerId).size(), 2U) << "he has answered";
  EXPECT_TRUE(chat_.speak(zhangFei_, "今夜攻城")) << "the same words to another player";
  passTime(6);
  EXPECT_EQ(chat_.getNotReadChatNum(ChatChannel::PRIVATE), 2);

  server_.drop();
  passTime(0.5);
  logIn();
  passTime(2);
  EXPECT_EQ(saidTo(guanYu_.playerId).size(), 2U) << "nobody else knows what was said";
  EXPECT_EQ(chat_.getNotReadChatNum(ChatChannel::PRIVATE), 2);
  EXPECT_EQ(chat_.getPrivateChats()[0].partner.name, "张飞") << "the last one first";
  chat_.resetPrivateChatNotReadChatNum(guanYu_.playerId);
  EXPECT_EQ(chat_.getAllReadChatNum() - chat_.getNotReadChatNum(ChatChannel::WORLD), 1);
  chat_.forgetAll();
  EXPECT_THAT(chat_.getPrivateChats(), IsEmpty()) << "nor does the next account read it";
}

TEST_F(TalkTest, nobodyKnowsAStranger) {
  logIn();
  EXPECT_TRUE(chat_.speak(ChatPartner{{5}, "无名氏"}, "在吗"));
  passTime(1);
  EXPECT_EQ(refused_.last.text, "在吗");
  EXPECT_THAT(chat_.getPrivateChats(), IsEmpty());
}

TEST_F(TalkTest, aRefusedLineLeavesThePartnersOwnInTheirPlace) {
  logIn();
  server_.answer(140004, "null");  // the search for him takes its time
  EXPECT_TRUE(chat_.speak(guanYu_, "在吗"));
  const int64_t now = chat_.getPrivateChats()[0].lastTime;
  auto hear = [&](const ChatPartner& from, int64_t time) {
    receive(140003, fmt::format(R"({{"chatInfo": {{"playerId": {}, "name": "{}", "context": "主公", "time": {}}}}})",
                                from.playerId.value, from.name, time));
  };
  hear(zhangFei_, now + 1);
  hear(guanYu_, now + 2);
  receive(140004, R"({"rs": -1})");
  EXPECT_THAT(saidTo(guanYu_.playerId), ElementsAre("主公"));
  EXPECT_EQ(chat_.getPrivateChats()[0].partner.name, "关羽") << "he has written last";
}

TEST_F(TalkTest, anotherLegionHearsNothingOfTheOldOne) {
  logIn();
  role_.setLegionId({5});
  MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_ROLE_INFO);
  receive(140000, R"({"rs": 0, "chats": [{"playerId": 9, "type": 2, "time": 1, "context": "密"}]})");
  EXPECT_EQ(chat_.getNotReadChatNum(ChatChannel::LEGION), 1);
  role_.setLegionId({});
  MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_ROLE_INFO);
  EXPECT_THAT(chat_.getLegionChatList(), IsEmpty());
  EXPECT_EQ(chat_.getNotReadChatNum(ChatChannel::LEGION), 0);
}

// After a new login the server tells his lines again.
TEST_F(TalkTest, hisLinesKeepHisTitleAndHisFrame) {
  constexpr int notice = 3241, title = 1, frame = 1;
  server_.play("veteran");
  server_.give({{GamePowerConfig::Item, notice, 1}});
  logIn();
  chat_.speak(ChatChannel::WORLD, "大家好");
  bag_.broadcast(notice, "今夜攻城");
  passTime(1);
  server_.drop();
  passTime(0.5);
  logIn();
  passTime(0.5);
  EXPECT_THAT(own(), ElementsAre("大家好", "今夜攻城"));
  for (const ChatInfo& line : chat_.getWorldChatList()) {
    if (line.playerId != role_.getPlayerId()) continue;
    EXPECT_THAT(line.design, ElementsAre(title)) << line.context;
    EXPECT_EQ(line.frameId, frame) << line.context;
  }
}

TEST_F(TalkTest, whoIsBlockedHandsHimNoPacketEither) {
  constexpr int firstPacket = 25;
  const Id giver{4294967411};
  auto packets = [&] {
    return std::ranges::count_if(chat_.getWorldChatList(), [&](const ChatInfo& line) {
      return line.playerId == giver && line.extendValue == ChatInfo::PLAYERS_PACKET;
    });
  };
  logIn();
  chat_.onShieldPlayerReq(BlockedIn::CHAT, giver);
  passTime(firstPacket + 2);
  EXPECT_EQ(packets(), 0);
  chat_.removeShieldReq(BlockedIn::CHAT, giver);
  passTime(0.5);
  logIn();
  passTime(0.5);
  EXPECT_EQ(packets(), 1) << "it was there for the others";
}

TEST_F(TalkTest, recentContactsAreThoseWithWhomHeHasTalkedOrWritten) {
  const auto& friends = proxy<FriendProxy>();
  logIn();
  chat_.speak(zhangFei_, "三弟");
  passTime(1);
  friends.askRecentContacts();
  passTime(0.5);
  ASSERT_TRUE(friends.getRecentContacts());
  std::vector<std::string> names;
  for (const RecentContact& one : *friends.getRecentContacts()) names.push_back(one.name);
  EXPECT_THAT(names, ElementsAre("张飞", "关羽", "曹操", "马良"));
}

TEST_F(TalkTest, blockedPlayersAreListedByWhereTheyAreHeard) {
  logIn();
  EventCounter blocked(AppEvent::PROXY_SHIELDCHAT_INFO);
  chat_.onShieldPlayerReq(BlockedIn::CHAT, guanYu_.playerId);
  chat_.onShieldPlayerListReq(BlockedIn::MAIL);
  chat_.onShieldPlayerListReq(BlockedIn::CHAT);
  passTime(0.5);
  EXPECT_EQ(blocked.times, 2);
  EXPECT_EQ(blocked.last.where, BlockedIn::CHAT);
  ASSERT_EQ(blocked.last.players.size(), 1U);
  chat_.removeShieldReq(BlockedIn::CHAT, guanYu_.playerId);
  passTime(0.5);
  EXPECT_THAT(blocked.last.players, IsEmpty());
}

}  // namespace
