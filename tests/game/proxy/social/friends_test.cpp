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

using enum FriendProxy::Command;

class FriendsTest : public CityTest {
 protected:
  static int badge() { return proxy<RedPointProxy>().getRedPointNum(RedPointType::FRIEND); }
  // The comments on a subject, by their ids.
  std::vector<int> commentsOn(const CommentOpen& subject) const {
    std::vector<int> ids;
    if (const auto* comments = comments_.getCommentData(subject))
      for (const CommentInfo& comment : *comments) ids.push_back(comment.commentId);
    return ids;
  }

  FriendProxy& friends_ = proxy<FriendProxy>();
  CommentProxy& comments_ = proxy<CommentProxy>();
};

TEST_F(FriendsTest, friendsBlessEachOtherOnceADay) {
  logIn();
  const std::vector<Id> toBless = friends_.getCanBlessPlayerIdList();
  ASSERT_EQ(toBless.size(), 2U);
  EXPECT_TRUE(friends_.blessFriendReq(toBless));
  EXPECT_FALSE(friends_.blessFriendReq(toBless)) << "the blessings are still on their way";
  passTime(1);
  EXPECT_THAT(friends_.getCanBlessPlayerIdList(), IsEmpty());

  passTime(5);
  EXPECT_EQ(badge(), 2) << "one blessing has come now, the other one before the login";
  friends_.getBlessReq(friends_.getCanGetBlessPlayerIdList());
  passTime(1);
  EXPECT_EQ(badge(), 0);
  EXPECT_EQ(friends_.getGetBlessNum(), 2);

  server_.beginDay();
  passTime(1);
  EXPECT_EQ(friends_.getCanBlessPlayerIdList().size(), 3U);
  EXPECT_EQ(friends_.getGetBlessNum(), 0);
}

TEST_F(FriendsTest, newListsOnlyAddFriendsAndBlessings) {
  constexpr Id missingInSecondList{7};
  receive(ASK_FRIENDS, R"({"friendInfos": [{"playerId": 7, "name": "甲"}], "blessInfos": [{"playerId": 8}]})");
  receive(ASK_FRIENDS, R"({"friendInfos": [{"playerId": 8, "name": "乙"}]})");
  EXPECT_TRUE(friends_.isFriend(missingInSecondList));
  EXPECT_EQ(badge(), 1);

  receive(REMOVE_FRIEND, R"({"rs": 0, "playerId": 7})");
  EXPECT_FALSE(friends_.isFriend(missingInSecondList)) << "the player has ended the friendship";

  Json blessings = Json::array();
  for (int id = 10; id < 30; ++id) {
    const bool isCollected = id < 17;
    blessings.push_back({{"playerId", id}, {"getState", int(isCollected)}});
  }
  receive(BLESSINGS_RECEIVED, Json{{"blessInfos", blessings}});
  EXPECT_EQ(badge(), 3) << "of ten a day seven are taken";
}

TEST_F(FriendsTest, theMostLikedCommentsComeFirstAndThenTheNewest) {
  const CommentOpen hero{CommentSubject::HERO, 5}, otherHero{CommentSubject::HERO, 6};
  receive(CommentProxy::ASK_BOARD, R"({"typeId": 2, "childId": 5, "commentInfo": [
    {"commentId": 1, "upNum": 1, "time": 10}, {"commentId": 2, "upNum": 9, "time": 5}, {"commentId": 3, "upNum": 9, "time": 4},
    {"commentId": 4, "upNum": 5, "time": 1}, {"commentId": 5, "upNum": 0, "time": 20}]})");
  EXPECT_THAT(commentsOn(hero), ElementsAre(3, 2, 4, 5, 1));
  EXPECT_THAT(commentsOn(otherHero), IsEmpty());

  logIn();
  comments_.askBoard(hero);
  passTime(0.5);
  const std::vector<int> comments = commentsOn(hero);
  ASSERT_EQ(comments.size(), 5U);
  const int liked = comments[3];
  EXPECT_TRUE(comments_.like(hero, liked));
  EXPECT_FALSE(comments_.like(hero, comments[4]));

  comments_.askBoard(otherHero);
  passTime(0.5);
  comments_.askBoard(hero);
  passTime(0.5);
  for (const CommentInfo& comment : *comments_.getCommentData(hero))
    EXPECT_EQ(comment.isUp, int(comment.commentId == liked));
}

TEST_F(FriendsTest, aPacketTellsWhoHadTheBestHand) {
  logIn();
  EventCounter opened(AppEvent::PROXY_SHOW_PERSON_RED_VIEW);
  RedBagProxy& packets = proxy<RedBagProxy>();
  const ChatInfo line{.playerId = {7}, .name = "孙权", .redBag = {4, 1}};  // a packet with five shares
  // The answer for a packet in which nothing is left for the player. Others have got these shares: the first of them
  // came last, and their ids count from 1.
  auto emptyPacket = [](std::initializer_list<int> shares) {
    Json grabs = Json::array();
    int id = 0;
    for (int share : shares) {
      ++id;
      grabs.push_back({{"playerId", id}, {"time", 100 - id}, {"reward", {{"typeid", 206}, {"num", share}}}});
    }
    return Json{{"rs", PersonRedPacketView::EMPTY}, {"id", 4}, {"info", grabs}}.dump();
  };

  packets.grabPlayersPacket(line);
  receive(RedBagProxy::GRAB_PLAYERS_PACKET, emptyPacket({10, 14, 6}));
  EXPECT_EQ(opened.last.bestHand, Id()) << "nobody is the best while shares are left";
  EXPECT_EQ(opened.last.line.name, "孙权");

  passTime(1);
  packets.grabPlayersPacket(line);
  receive(RedBagProxy::GRAB_PLAYERS_PACKET, emptyPacket({10, 14, 14, 6, 6}));
  EXPECT_EQ(opened.last.bestHand, Id{3}) << "of equal shares the earlier one is the best";

  passTime(1);
  packets.grabPlayersPacket(line);
  receive(RedBagProxy::GRAB_PLAYERS_PACKET, R"({"rs": -3, "id": 4, "info": [{"playerId": 8}]})");
  EXPECT_EQ(opened.last.info.size(), 1U) << "a refusal tells who was quicker";

  passTime(1);
  packets.grabPlayersPacket(line);
  receive(RedBagProxy::GRAB_PLAYERS_PACKET, R"({"rs": 0, "id": 4, "reward": {"typeid": 206, "num": 9}})");
  EXPECT_EQ(ui_->animations.back().rewards[0].num, 9) << "no screen shows the share, so it flies into the bag";

  role_.setRoleAttrValue(Power::POWER_level, 9);
  passTime(1);
  packets.grabPlayersPacket(line);
  EXPECT_EQ(awaitMessage(), TextWords::get(391002, 10));  // 主公达到{}级才能抢红包
}

}  // namespace
