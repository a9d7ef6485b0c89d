// Friends and blessings, comments, and the red packets of the chat.
#include "game/proxy/city/city_test.h"
#include "game/proxy/events/red_bag_proxy.h"
#include "game/proxy/player/red_point_proxy.h"
#include "game/proxy/social/comment_proxy.h"
#include "game/proxy/social/friend_proxy.h"
#include "game/receive.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class FriendsTest : public CityTest {
 protected:
  FriendProxy& friends_ = proxy<FriendProxy>();
  CommentProxy& comments_ = proxy<CommentProxy>();
  static int badge() { return proxy<RedPointProxy>().getRedPointNum(RedPointType::FRIEND); }
  std::vector<int> board(const CommentOpen& subject) const {
    std::vector<int> ids;
    if (const auto* all = comments_.getCommentData(subject))
      for (const CommentInfo& one : *all) ids.push_back(one.commentId);
    return ids;
  }
};

TEST_F(FriendsTest, blessEachOtherOnceADay) {
  logIn();
  auto toBless = friends_.getCanBlessPlayerIdList();
  ASSERT_EQ(toBless.size(), 2U);
  EXPECT_TRUE(friends_.blessFriendReq(toBless));
  EXPECT_FALSE(friends_.blessFriendReq(toBless)) << "still on its way";
  passTime(1);
  EXPECT_THAT(friends_.getCanBlessPlayerIdList(), IsEmpty());
  passTime(5);
  EXPECT_EQ(badge(), 2) << "one of them has blessed him before";
  friends_.getBlessReq(friends_.getCanGetBlessPlayerIdList());
  passTime(1);
  EXPECT_EQ(badge(), 0);
  EXPECT_EQ(friends_.getGetBlessNum(), 2);
  server_.beginDay();
  passTime(1);
  EXPECT_EQ(friends_.getCanBlessPlayerIdList().size(), 3U);
  EXPECT_EQ(friends_.getGetBlessNum(), 0);
}

TEST_F(FriendsTest, stayWhereTheNextListLeavesThemOut) {
  receive(170000, R"({"friendInfos": [{"playerId": 7, "name": "甲"}, {"playerId": 8, "name": "乙"}]})");
  receive(170000, R"({"friendInfos": [{"playerId": 8, "name": "乙"}], "blessInfos": [{"playerId": 8}]})");
  EXPECT_TRUE(friends_.isFriend({7}));
  EXPECT_EQ(badge(), 1);
  receive(170003, R"({"rs": 0, "playerId": 7})");
  EXPECT_FALSE(friends_.isFriend({7})) << "he has ended it himself";
  std::string many = R"({"blessInfos": [)";
  for (int id = 10; id < 30; ++id)
    many += (id > 10 ? "," : "") + Json{{"playerId", id}, {"getState", int(id < 17)}}.dump();
  receive(170005, many + "]}");
  EXPECT_EQ(badge(), 3) << "of ten a day seven are taken";
}

TEST_F(FriendsTest, commentsStandByLikesThenByAge) {
  const CommentOpen hero{CommentSubject::HERO, 5}, other{CommentSubject::HERO, 6};
  receive(420000, R"({"typeId": 2, "childId": 5, "commentInfo": [
    {"commentId": 1, "upNum": 1, "time": 10}, {"commentId": 2, "upNum": 9, "time": 5}, {"commentId": 3, "upNum": 9, "time": 4},
    {"commentId": 4, "upNum": 5, "time": 1}, {"commentId": 5, "upNum": 0, "time": 20}]})");
  EXPECT_THAT(board(hero), ElementsAre(3, 2, 4, 5, 1));
  EXPECT_THAT(board(other), IsEmpty()) << "another subject's board";
  logIn();
  comments_.askBoard(hero);
  passTime(0.5);
  auto all = board(hero);
  ASSERT_EQ(all.size(), 5U);
  EXPECT_TRUE(comments_.like(hero, all[3]));
  EXPECT_FALSE(comments_.like(hero, all[4]));
  comments_.askBoard(other);
  passTime(0.5);
  comments_.askBoard(hero);
  passTime(0.5);
  for (const CommentInfo& one : *comments_.getCommentData(hero)) EXPECT_EQ(one.isUp, int(one.commentId == all[3]));
}

TEST_F(FriendsTest, aPacketTellsWhoHadTheBestHand) {
  logIn();
  EventCounter opened(AppEvent::PROXY_SHOW_PERSON_RED_VIEW);
  RedBagProxy& packets = proxy<RedBagProxy>();
  const ChatInfo line{.playerId = {7}, .name = "孙权", .redBag = {4, 1}};
  auto grabs = [](std::initializer_list<int> hands) {
    Json all = Json::array();
    int id = 0;
    for (int hand : hands) {
      ++id;
      all.push_back({{"playerId", id}, {"time", 100 - id}, {"reward", {{"typeid", 206}, {"num", hand}}}});
    }
    return Json{{"rs", -5}, {"id", 4}, {"info", all}}.dump();
  };
  packets.grabPlayersPacket(line);
  receive(540001, grabs({10, 14, 6}));
  EXPECT_EQ(opened.last.bestHand, Id()) << "nobody is the best while shares are left";
  EXPECT_EQ(opened.last.line.name, "孙权");
  passTime(1);
  packets.grabPlayersPacket(line);
  receive(540001, grabs({10, 14, 14, 6, 6}));
  EXPECT_EQ(opened.last.bestHand, Id{3}) << "of equal shares the earlier one is the best";
  passTime(1);
  packets.grabPlayersPacket(line);
  receive(540001, R"({"rs": -3, "id": 4, "info": [{"playerId": 8}]})");
  EXPECT_EQ(opened.last.info.size(), 1U) << "a refusal tells who was quicker";
  passTime(1);
  packets.grabPlayersPacket(line);
  receive(540001, R"({"rs": 0, "id": 4, "reward": {"typeid": 206, "num": 9}})");
  EXPECT_EQ(ui_->animations.back().rewards[0].num, 9) << "no screen shows it";
  role_.setRoleAttrValue(Power::POWER_level, 9);
  passTime(1);
  packets.grabPlayersPacket(line);
  EXPECT_EQ(awaitMessage(), TextWords::get(391002, 10));
}

}  // namespace
