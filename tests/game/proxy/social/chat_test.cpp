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
#include "support/data_folder.h"
#include "support/silence.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

using enum ChatProxy::Command;

class ChatTest : public LinkTest {
 protected:
  ChatTest() {
    MsgCenter::addEventListener(AppEvent::PROXY_GET_CHAT_INFO, handler(this, [this](const ChatLines& lines) {
                                  for (const ChatInfo& line : lines.chats) said_.push_back(line.context);
                                }));
  }

  void receiveWhisper(int64_t time, const std::string& text) {
    receive(PARTNER_WHISPERED, Json{{"chatInfo", {{"playerId", "7"}, {"time", time}, {"context", text}}}});
  }
  void receiveLines(const Json& lines) { receive(SAY, Json{{"rs", 0}, {"chats", lines}}); }
  const ChatShare& lastShare() { return *chat_.getLastChatInfo()->share; }

  ChatProxy& chat_ = proxy<ChatProxy>();
  std::vector<std::string> said_;  // to the world and to the legion
};

TEST_F(ChatTest, aPrivateTalkKeepsItsNewestLines) {
  for (int i = 1; i <= 40; ++i) receiveWhisper(i, std::to_string(i));
  EXPECT_EQ(chat_.getPrivateChats().at(0).chats.front().context, "26");
  EXPECT_EQ(chat_.getPrivateChats().at(0).chats.back().context, "40");
}

TEST_F(ChatTest, channelsKeepTheirNewestLines) {
  Json lines = Json::array();
  for (int i = 1; i <= 31; ++i)
    lines.push_back({{"type", ChatChannel::WORLD}, {"time", i}, {"context", std::to_string(i)}});
  lines.push_back({{"type", ChatChannel::LEGION}, {"time", 31}, {"context", "军团"}});
  receiveLines(lines);
  EXPECT_EQ(chat_.getWorldChatList().size(), ChatProxy::Max_Chat_Count);
  EXPECT_EQ(chat_.getWorldChatList().front().context, "2");
  EXPECT_EQ(chat_.getLegionChatList().size(), 1U);
  EXPECT_EQ(chat_.getLastChatInfo()->context, "31") << "of equal times the earlier one";
  EXPECT_EQ(said_.size(), 32U);

  receive(SAY, R"({"rs": -3, "chats": [{"type": 1, "context": "refused"}]})");
  EXPECT_EQ(said_.size(), 32U);

  chat_.forgetAll();
  EXPECT_FALSE(chat_.getLastChatInfo()) << "the next account must not read it";
}

// Packed, such a line is small on its way, and the client keeps it until somebody opens the chat.
TEST_F(ChatTest, aWhisperOfMegabytesIsCutOff) {
  receiveWhisper(1, std::string(3'000'000, 'a'));
  EXPECT_LT(chat_.getPrivateChats().at(0).chats.at(0).context.capacity(), 31'000U);
}

// To store a sound, the client waits for the disk, and draws nothing meanwhile.
TEST_F(ChatTest, aLoginStoresNoVoicesAnew) {
  constexpr int linesInChannel = 30;
  Json channels[2];  // the world's and the legion's
  for (int i = 0; i < 2 * linesInChannel; ++i) {
    const int channel = i / linesInChannel;
    channels[channel].push_back({{"type", 1 + channel},
                                 {"playerId", "7"},
                                 {"time", 1 + i},
                                 {"contextType", ChatInfo::VOICE},
                                 {"chatClientId", std::to_string(i)},
                                 {"context", kSilence}});
  }
  auto receiveVoices = [&] {
    for (const Json& lines : channels) receiveLines(lines);
  };
  auto storedSounds = [] {
    std::map<std::string, std::filesystem::file_time_type> timesByPath;
    for (const auto& file : std::filesystem::recursive_directory_iterator(Files::writablePath()))
      if (file.path().extension() == ".mp3") timesByPath[file.path()] = file.last_write_time();
    return timesByPath;
  };

  receiveVoices();
  const auto soundsBefore = storedSounds();
  EXPECT_EQ(soundsBefore.size(), AudioManager::mostVoiceMessages);

  receiveVoices();
  EXPECT_TRUE(storedSounds() == soundsBefore);
}

TEST_F(ChatTest, linesThatALoginRepeatsAreNoNews) {
  // Lines that say when they were said: at odd times to the legion.
  auto receiveLinesOf = [this](std::initializer_list<int> times) {
    Json lines = Json::array();
    for (int time : times) {
      const ChatChannel channel = time % 2 == 1 ? ChatChannel::LEGION : ChatChannel::WORLD;
      lines.push_back({{"type", channel}, {"playerId", "7"}, {"time", time}, {"context", std::to_string(time)}});
    }
    receiveLines(lines);
  };
  receiveLinesOf({1, 2});
  chat_.resetNotReadChatNum(ChatChannel::WORLD);
  receiveLinesOf({3});

  receive(LOGIN_SNAPSHOT, "{}");
  receive(LOGIN_SNAPSHOT, "{}");  // the link broke once more before the lines came
  std::vector<std::string> news;
  MsgCenter::addEventListener(AppEvent::PROXY_GET_CHAT_INFO_BARRAGE,
                              handler(this, [&news](const std::vector<ChatInfo>& lines) {
                                for (const ChatInfo& line : lines) news.push_back(line.context);
                              }));
  receiveLinesOf({1, 2, 3, 4});

  EXPECT_EQ(chat_.getWorldChatList().size(), 2U);
  EXPECT_EQ(chat_.getNotReadChatNum(ChatChannel::WORLD), 1) << "the one that was said meanwhile";
  EXPECT_EQ(chat_.getNotReadChatNum(ChatChannel::LEGION), 2) << "those from before";
  EXPECT_THAT(news, ElementsAre("4"));
}

TEST_F(ChatTest, whatIsSharedIsSaidInTheChat) {
  receive(ShareProxy::SHARE, R"({"rs": 0, "type": 7, "shareType": 2, "id": "12",
                     "chat": {"name": "", "type": 2, "time": 5, "context": "a"}})");
  EXPECT_EQ(lastShare().shareName, "12");
  EXPECT_THAT(ui_->messages, ElementsAre(TextWords::get(280174))) << "the player shared it";  // 分享成功
  EXPECT_TRUE(proxy<ShareProxy>().getShareData(ChatChannel::LEGION, ChatShareType::HERO_TYPE, "12"));

  receive(ShareProxy::SHARE, R"({"rs": 0, "type": 10, "shareType": 1, "id": "0", "posInfo": {"x": 3, "y": 4},
                     "chat": {"name": "别人", "type": 1, "time": 6, "context": "b"}})");
  EXPECT_FALSE(proxy<ShareProxy>().getShareData(ChatChannel::WORLD, ChatShareType::RESOURCE_TYPE, "0"));

  receive(ShareProxy::SHARE, R"({"rs": -1, "type": 7, "shareType": 2, "id": "13",
                     "chat": {"type": 2, "time": 7, "context": "c"}})");
  EXPECT_THAT(said_, ElementsAre("a", "b"));
  EXPECT_EQ(ui_->messages.size(), 1U);

  // After a login the server tells again what was shared before.
  GameConfig::run().serverTime = 100;
  receive(LOGIN_SNAPSHOT, "{}");
  ui_->messages.clear();
  receive(ShareProxy::SHARE, R"({"rs": 0, "type": 7, "shareType": 2, "id": "12",
                     "chat": {"name": "", "type": 2, "time": 99, "context": "a"}})");
  EXPECT_EQ(lastShare().shareName, "12");
  EXPECT_THAT(ui_->messages, IsEmpty());
}

TEST_F(ChatTest, noticesTellOfPlacesAndOfRunningActivities) {
  const DataFolder folder;
  Files::searchFirst(folder / "");
  Files::writeFile(
      folder / "excelConfig/NoticeConfig.json",
      R"({"columns": {"ID": "number", "uiType": "number = 0", "configName": "text = \"\"", "testNum": "number = 0"},
"rows": [
[1, {"configName": "TownWarConfig", "testNum": 2}],
[2, {"uiType": 119}]
]})");
  Files::writeFile(folder / "excelConfig/TownWarConfig.json",
                   R"({"columns": {"ID": "number", "stateName": "text", "dataX": "number", "dataY": "number"},
"rows": [
[1, "虎牢关", 40, 50]
]})");
  constexpr int ofTown = 1, ofActivity = 2, unknown = 3;
  auto receiveNotice = [](int notice, const std::string& text) {
    const Json line{{"type", ChatChannel::WORLD}, {"time", notice}, {"context", text}};
    receive(ShareProxy::SHARE, Json{{"rs", 0}, {"type", 6}, {"shareType", 1}, {"noticeId", notice}, {"chat", line}});
  };

  const std::string townWasTaken = "{{txt = '攻占'}, {txt = '虎牢关'}}";
  receiveNotice(ofTown, townWasTaken);
  ASSERT_EQ(said_.size(), 1U);
  EXPECT_EQ(lastShare().posInfo, (WorldTile{40, 50}));

  receiveNotice(ofActivity, "{{txt = '古城'}}");  // no such activity runs
  receiveNotice(unknown, "{{txt = '谁知道'}}");
  EXPECT_EQ(said_.size(), 1U);

  for (int pieceWithoutPlace : {0, 1, 3})
    EXPECT_FALSE(ShareProxy::getPosInfoByContext(townWasTaken, "TownWarConfig", pieceWithoutPlace));
}

TEST_F(ChatTest, aPrivateChatOpensWithItsPartner) {
  connect();
  for (Id partner : {Id{9}, Id{10}}) chat_.enterPrivate(partner);
  receive(FIND_PARTNER, R"({"rs": 0, "info": {"playerId": 9, "name": "赵云"}})");
  ASSERT_EQ(ui_->openedModules.size(), 1U);
  EXPECT_EQ(ui_->openedModules[0].extraMsg.get(Modules::ChatModule)->partner.name, "赵云");

  receive(FIND_PARTNER, R"({"rs": 0, "info": {"playerId": 9, "name": "赵云"}})");
  EXPECT_EQ(ui_->openedModules.size(), 2U) << "the chat may lie behind another screen";
}

TEST_F(ChatTest, friendsComeAndGo) {
  constexpr Id zhaoYun{9};
  const FriendProxy& friends = proxy<FriendProxy>();
  receive(FriendProxy::ADD_FRIEND, R"({"rs": 0, "friendInfo": {"playerId": 9, "name": "赵云"}})");
  EXPECT_TRUE(friends.isFriend(zhaoYun));

  receive(FriendProxy::REMOVE_FRIEND, R"({"rs": -1, "playerId": 9})");
  EXPECT_TRUE(friends.isFriend(zhaoYun));

  receive(FriendProxy::REMOVE_FRIEND, R"({"rs": 0, "playerId": 9})");
  receive(FriendProxy::REMOVE_FRIEND, R"({"rs": 0, "playerId": 9})");
  EXPECT_FALSE(friends.isFriend(zhaoYun));
  // {}已成为您的好友, 已与{}解除好友关系
  EXPECT_THAT(ui_->messages, ElementsAre(TextWords::get(1115, "赵云"), TextWords::get(1116, "赵云")));
}

TEST_F(ChatTest, ranksAreAskedForAtMostEveryFiveMinutes) {
  constexpr int told = 2, leftOut = 3;  // kinds of rankings
  connect();
  RankProxy& ranks = proxy<RankProxy>();
  auto areAskedForWhenOpened = [&] {
    server_.forgetSent();
    ranks.askForRanks();
    passTime(0.1);
    return std::ranges::count(takeSentCommands(), RankProxy::ASK_RANKS) == 1;
  };

  EXPECT_FALSE(ranks.getRankList(leftOut));
  receive(RankProxy::ASK_RANKS, R"({"rankListInfo": [{"typeId": 2, "powerRankInfo": [{"rank": 1, "name": "曹操"}]}]})");
  ASSERT_TRUE(ranks.getRankList(told));
  EXPECT_FALSE(ranks.getRankList(told)->myRank);
  ASSERT_TRUE(ranks.getRankList(leftOut)) << "nobody is in a ranking that the answer leaves out";
  EXPECT_TRUE(ranks.getRankList(leftOut)->powerRankInfo.empty());

  passTime(299);
  EXPECT_FALSE(areAskedForWhenOpened());
  passTime(2);
  EXPECT_TRUE(areAskedForWhenOpened());

  GameProxys::resetAttr();
  receive(LOGIN_SNAPSHOT, "{}");
  EXPECT_TRUE(areAskedForWhenOpened()) << "the login has told no ranks";
}

TEST_F(ChatTest, resourcePointsAreListedByTypeAndLevel) {
  using TypeAndLevel = std::pair<int, int>;
  Json points = Json::array();
  for (auto [type, level] : {TypeAndLevel{3, 9}, {4, 3}, {4, 5}, {2, 1}, {6, 1}, {4, 1}})
    points.push_back({{"type", type}, {"lv", level}, {"rankPlayerInfos", {{{"name", "曹操"}}}}});
  points.push_back({{"type", 1}, {"lv", 9}});  // a point that nobody holds
  receive(RankProxy::ASK_RESOURCE_RANKS, Json{{"worldResRankInfos", points}});

  std::vector<TypeAndLevel> listed;
  for (const WorldResRankInfo& point : *proxy<RankProxy>().getResRankInfo()) listed.emplace_back(point.type, point.lv);
  EXPECT_THAT(listed, ElementsAre(TypeAndLevel{2, 1}, TypeAndLevel{4, 5}, TypeAndLevel{4, 3}, TypeAndLevel{4, 1},
                                  TypeAndLevel{3, 9}));
}

}  // namespace
