// What players say, show each other and are ranked by.
#include <filesystem>

#include "game/audio_manager.h"
#include "game/link_test.h"
#include "game/modules/social.h"
#include "game/proxy/player/rank_proxy.h"
#include "game/proxy/social/chat_proxy.h"
#include "game/proxy/social/friend_proxy.h"
#include "game/proxy/social/share_proxy.h"
#include "game/receive.h"
#include "game/text_words.h"
#include "platform/core/files.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

struct ChatTest : LinkTest {
  ChatTest() {
    MsgCenter::addEventListener(AppEvent::PROXY_GET_CHAT_INFO, handler(this, [this](const ChatLines& lines) {
                                  for (auto& chat : lines.chats) said.push_back(chat.context);
                                }));
  }
  void share(const std::string& answer) {
    MsgCenter::sendNotification(NetEvent<Message>(250000),
                                fromJson(Schemas::typeName(250000, Way::S2C), Json::parse(answer)));
  }
  const ChatShare& lastShare() { return *proxy<ChatProxy>().getLastChatInfo()->share; }
  std::vector<std::string> said;
};

TEST_F(ChatTest, aLongTalkInPrivateGoesOn) {
  for (int i = 1; i <= 40; ++i)
    receive(140003, Json{{"chatInfo", {{"playerId", "7"}, {"time", i}, {"context", std::to_string(i)}}}}.dump());
  EXPECT_EQ(proxy<ChatProxy>().getPrivateChats().at(0).chats.back().context, "40");
}

TEST_F(ChatTest, channelsKeepTheirNewestLines) {
  Json chats = Json::array();
  for (int i = 1; i <= 31; ++i) chats.push_back({{"type", 1}, {"time", i}, {"context", std::to_string(i)}});
  chats.push_back({{"type", 2}, {"time", 31}, {"context", "军团"}});
  receive(140000, Json{{"rs", 0}, {"chats", chats}}.dump());
  const ChatProxy& chat = proxy<ChatProxy>();
  EXPECT_EQ(chat.getWorldChatList().size(), ChatProxy::Max_Chat_Count);
  EXPECT_EQ(chat.getWorldChatList().front().context, "2");
  EXPECT_EQ(chat.getLegionChatList().size(), 1U);
  EXPECT_EQ(chat.getLastChatInfo()->context, "31") << "of equal times the earlier one";
  EXPECT_EQ(said.size(), 32U);
  receive(140000, R"({"rs": -3, "chats": [{"type": 1, "context": "refused"}]})");
  EXPECT_EQ(said.size(), 32U);
  proxy<ChatProxy>().forgetAll();
  EXPECT_FALSE(chat.getLastChatInfo()) << "nor does the next account read it";
}

// Packed, such a line is small on its way, and the client keeps it until somebody opens the chat.
TEST_F(ChatTest, aWhisperOfMegabytesIsCutOff) {
  const std::string endless(3'000'000, 'a');
  receive(140003, Json{{"chatInfo", {{"playerId", "7"}, {"time", 1}, {"context", endless}}}}.dump());
  EXPECT_LT(proxy<ChatProxy>().getPrivateChats().at(0).chats.at(0).context.capacity(), 31'000U);
}

// Each would have to reach the disk itself before the next frame.
TEST_F(ChatTest, aLoginStoresNoVoicesAnew) {
  Json chats[2];  // of the world's and of the legion's channel
  for (int i = 0; i < 60; ++i) {
    chats[i / 30].push_back({{"type", 1 + i / 30},
                             {"playerId", "7"},
                             {"time", 1 + i},
                             {"contextType", 2},
                             {"chatClientId", std::to_string(i)},
                             {"context", "/+MYxAAA" + std::string(88, 'A')}});
  }
  auto hear = [&] {
    for (const Json& channel : chats) receive(140000, Json{{"rs", 0}, {"chats", channel}}.dump());
    std::map<std::string, std::filesystem::file_time_type> stored;
    for (const auto& file : std::filesystem::recursive_directory_iterator(Files::writablePath()))
      if (file.path().extension() == ".mp3") stored[file.path()] = file.last_write_time();
    return stored;
  };
  const auto stored = hear();
  EXPECT_EQ(stored.size(), AudioManager::mostVoiceMessages);
  EXPECT_TRUE(hear() == stored);
}

TEST_F(ChatTest, whatALoginTellsAgainIsNoNews) {
  auto hear = [](std::initializer_list<int> times) {
    Json chats = Json::array();
    for (int time : times)
      chats.push_back({{"type", 1}, {"playerId", "7"}, {"time", time}, {"context", std::to_string(time)}});
    receive(140000, Json{{"rs", 0}, {"chats", chats}}.dump());
  };
  ChatProxy& chat = proxy<ChatProxy>();
  hear({1, 2});
  chat.resetNotReadChatNum(ChatChannel::WORLD);
  hear({3});
  receive(LOGIN_SNAPSHOT, "{}");
  receive(LOGIN_SNAPSHOT, "{}");
  std::vector<std::string> flown;
  MsgCenter::addEventListener(AppEvent::PROXY_GET_CHAT_INFO_BARRAGE,
                              handler(this, [&flown](const std::vector<ChatInfo>& lines) {
                                for (const ChatInfo& line : lines) flown.push_back(line.context);
                              }));
  hear({1, 2, 3, 4});
  EXPECT_EQ(chat.getWorldChatList().size(), 4U);
  EXPECT_EQ(chat.getNotReadChatNum(ChatChannel::WORLD), 2) << "one from before, one that was said meanwhile";
  EXPECT_THAT(flown, ElementsAre("4"));
}

TEST_F(ChatTest, whatIsSharedIsSaidInTheChat) {
  share(
      R"({"rs": 0, "type": 7, "shareType": 2, "id": "12", "chat": {"name": "", "type": 2, "time": 5, "context": "a"}})");
  EXPECT_EQ(lastShare().shareName, "12");
  EXPECT_THAT(ui_->messages, ElementsAre(TextWords::get(280174))) << "the player's own";
  EXPECT_TRUE(proxy<ShareProxy>().getShareData(ChatChannel::LEGION, ChatShareType::HERO_TYPE, "12"));
  share(R"({"rs": 0, "type": 10, "shareType": 1, "id": "0", "posInfo": {"x": 3, "y": 4},
            "chat": {"name": "别人", "type": 1, "time": 6, "context": "b"}})");
  EXPECT_FALSE(proxy<ShareProxy>().getShareData(ChatChannel::WORLD, ChatShareType::RESOURCE_TYPE, "0"));
  share(R"({"rs": -1, "type": 7, "shareType": 2, "id": "13", "chat": {"type": 2, "time": 7, "context": "c"}})");
  EXPECT_THAT(said, ElementsAre("a", "b"));
  EXPECT_EQ(ui_->messages.size(), 1U);

  // After a login the server tells again what was shared before.
  GameConfig::run().serverTime = 100;
  receive(LOGIN_SNAPSHOT, "{}");
  ui_->messages.clear();
  share(
      R"({"rs": 0, "type": 7, "shareType": 2, "id": "12", "chat": {"name": "", "type": 2, "time": 99, "context": "a"}})");
  EXPECT_EQ(lastShare().shareName, "12");
  EXPECT_THAT(ui_->messages, IsEmpty());
}

TEST_F(ChatTest, noticesTellOfPlacesAndOfRunningActivities) {
  std::filesystem::path folder = std::filesystem::path(testing::TempDir()) / "chat_notices";
  std::filesystem::create_directories(folder / "excelConfig");
  Files::searchFirst(folder.string());
  std::ofstream(folder / "excelConfig/NoticeConfig.json")
      << R"({"columns": {"ID": "number", "uiType": "number = 0", "configName": "text = \"\"", "testNum": "number = 0"},
"rows": [
[1, {"configName": "TownWarConfig", "testNum": 2}],
[2, {"uiType": 119}]
]})";
  std::ofstream(folder / "excelConfig/TownWarConfig.json")
      << R"({"columns": {"ID": "number", "stateName": "text", "dataX": "number", "dataY": "number"},
"rows": [
[1, "虎牢关", 40, 50]
]})";
  auto notice = [&](int id, const std::string& context) {
    share(Json{{"rs", 0},
               {"type", 6},
               {"shareType", 1},
               {"noticeId", id},
               {"chat", {{"type", 1}, {"time", id}, {"context", context}}}}
              .dump());
  };
  notice(1, "{{txt = '攻占'}, {txt = '虎牢关'}}");
  ASSERT_EQ(said.size(), 1U);
  EXPECT_EQ(lastShare().posInfo, (WorldTile{40, 50}));
  notice(2, "{{txt = '古城'}}");  // no activity of that name runs
  notice(3, "{{txt = '谁知道'}}");
  EXPECT_EQ(said.size(), 1U);
  for (int position : {0, 1, 3})
    EXPECT_FALSE(ShareProxy::getPosInfoByContext("{{txt = '攻占'}, {txt = '虎牢关'}}", "TownWarConfig", position));
  std::filesystem::remove_all(folder);
}

TEST_F(ChatTest, aPrivateChatOpensWithItsPartner) {
  connect();
  for (int i : {1, 2}) proxy<ChatProxy>().enterPrivate(Id{uint64_t(8 + i)});
  receive(140004, R"({"rs": 0, "info": {"playerId": 9, "name": "赵云"}})");
  ASSERT_EQ(ui_->openedModules.size(), 1U);
  EXPECT_EQ(ui_->openedModules[0].extraMsg.get(Modules::ChatModule)->partner.name, "赵云");
  receive(140004, R"({"rs": 0, "info": {"playerId": 9, "name": "赵云"}})");
  EXPECT_EQ(ui_->openedModules.size(), 2U) << "the chat may lie behind another screen";
}

TEST_F(ChatTest, friendsComeAndGo) {
  FriendProxy& friends = proxy<FriendProxy>();
  receive(170001, R"({"rs": 0, "friendInfo": {"playerId": 9, "name": "赵云"}})");
  EXPECT_TRUE(friends.isFriend({9}));
  receive(170003, R"({"rs": -1, "playerId": 9})");
  EXPECT_TRUE(friends.isFriend({9}));
  receive(170003, R"({"rs": 0, "playerId": 9})");
  receive(170003, R"({"rs": 0, "playerId": 9})");
  EXPECT_FALSE(friends.isFriend({9}));
  EXPECT_THAT(ui_->messages, ElementsAre(TextWords::get(1115, "赵云"), TextWords::get(1116, "赵云")));
}

TEST_F(ChatTest, ranksAreAskedForEveryFiveMinutes) {
  connect();
  RankProxy& ranks = proxy<RankProxy>();
  auto asks = [&] {
    server_.forgetSent();
    ranks.askForRanks();
    passTime(0.1);
    return std::ranges::count(takeSentCommands(), 210000) == 1;
  };
  EXPECT_FALSE(ranks.getRankList(3));
  receive(210000, R"({"rankListInfo": [{"typeId": 2, "powerRankInfo": [{"rank": 1, "name": "曹操"}]}]})");
  ASSERT_TRUE(ranks.getRankList(2));
  EXPECT_FALSE(ranks.getRankList(2)->myRank);
  ASSERT_TRUE(ranks.getRankList(3)) << "nobody is in a ranking that the answer leaves out";
  EXPECT_TRUE(ranks.getRankList(3)->powerRankInfo.empty());
  passTime(299);
  EXPECT_FALSE(asks());
  passTime(2);
  EXPECT_TRUE(asks());
  GameProxys::resetAttr();
  receive(LOGIN_SNAPSHOT, "{}");
  EXPECT_TRUE(asks()) << "the login has told no ranks";
}

TEST_F(ChatTest, resourcePointsAreListedByTypeAndLevel) {
  Json points = Json::array();
  for (auto [type, level] : {std::pair(3, 9), {4, 3}, {4, 5}, {2, 1}, {6, 1}, {4, 1}})
    points.push_back({{"type", type}, {"lv", level}, {"rankPlayerInfos", {{{"name", "曹操"}}}}});
  points.push_back({{"type", 1}, {"lv", 9}});  // a point that nobody holds
  receive(210001, Json{{"worldResRankInfos", points}}.dump());
  std::vector<int> order;
  for (auto& point : *proxy<RankProxy>().getResRankInfo()) order.push_back(point.type * 10 + point.lv);
  EXPECT_THAT(order, ElementsAre(21, 45, 43, 41, 39));
}

}  // namespace
