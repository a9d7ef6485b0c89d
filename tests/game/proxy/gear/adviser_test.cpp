#include "game/proxy/city/city_test.h"
#include "game/proxy/gear/consigliere_proxy.h"
#include "game/receive.h"

namespace {

using testing::ElementsAre;

class AdviserTest : public CityTest {
 protected:
  void begin() {
    server_.play("veteran");
    GameConfig::run().accountName = "veteran";
    logIn();
  }
  int quality(int typeId) const { return ConsigliereProxy::getDataById(typeId).num("quality"); }
  ConsigliereProxy& advisers_ = proxy<ConsigliereProxy>();
};

TEST_F(AdviserTest, areRecruitedOnceForFree) {
  begin();
  EXPECT_EQ(advisers_.getFreeRecruits(), 2);
  EXPECT_TRUE(advisers_.getFreeState());
  size_t before = advisers_.getAdvisers().size();
  int64_t gold = attribute(Power::POWER_gold);
  EventCounter answer(AppEvent::PROXY_CONSIGRECRUIT);
  EventCounter changed(AppEvent::PROXY_GET_CONINFO);
  EXPECT_TRUE(advisers_.recruit(Recruit::GOLD, 1));
  EXPECT_FALSE(advisers_.recruit(Recruit::GOLD, 1));  // the second tap would cost gold
  passTime(0.2);
  EXPECT_EQ(answer.times, 1);
  ASSERT_EQ(changed.last.size(), 1);
  EXPECT_THAT(answer.last.getids, ElementsAre(changed.last[0].typeId));
  EXPECT_EQ(advisers_.getAdvisers().size(), before + 1);
  EXPECT_EQ(advisers_.getFreeRecruits(), 1);
  EXPECT_EQ(attribute(Power::POWER_gold), gold);

  EXPECT_TRUE(advisers_.recruit(Recruit::GOLD, 5));
  passTime(0.2);
  EXPECT_EQ(attribute(Power::POWER_gold), gold - 110);
  EXPECT_EQ(advisers_.getPrice(Recruit::GOLD, 1).full, 25);

  server_.give({{GamePowerConfig::Resource, Power::POWER_gold, -attribute(Power::POWER_gold)}});
  passTime(0.1);
  advisers_.recruit(Recruit::GOLD, 5);
  EXPECT_EQ(awaitMessage(), "资源不足");
  EXPECT_FALSE(advisers_.isRequesting());
  EXPECT_EQ(advisers_.getAdvisers().size(), before + 6);
}

TEST_F(AdviserTest, costLessWhileAnActivityRuns) {
  receive(LOGIN_SNAPSHOT, R"({"costInfos": [{"onceprice": 21, "fiveprice": 25}, {"onceprice": 0, "fiveprice": 100}],
                     "activitys": [{"activityId": 7, "effectInfos": [{"effecttype": 3}, {"effecttype": 514, "effect": 80}]}]})");
  EXPECT_EQ(advisers_.getPrice(Recruit::GOLD, 1).charged, 17);
  EXPECT_EQ(advisers_.getPrice(Recruit::GOLD, 5).charged, 20);
  EXPECT_EQ(advisers_.getPrice(Recruit::SILVER, 5).charged, 100);
  EXPECT_TRUE(advisers_.getPrice(Recruit::SILVER, 1).isFree());
  receive(LOGIN_SNAPSHOT, "{}");  // the server names none
  EXPECT_EQ(advisers_.getPrice(Recruit::GOLD, 1).full, 20);
  EXPECT_EQ(advisers_.getPrice(Recruit::GOLD, 5).full, 110);
  receive(260004,
          R"({"rs": 0, "costInfos": [{"onceprice": 30, "fiveprice": 130}, {"onceprice": 0, "fiveprice": 100}]})");
  EXPECT_EQ(advisers_.getPrice(Recruit::GOLD, 5).full, 130) << "the price that was told since";
  receive(260004, R"({"rs": 0, "costInfos": [{"onceprice": 31, "fiveprice": 135}]})");
  EXPECT_EQ(advisers_.getPrice(Recruit::GOLD, 1).full, 31);
  EXPECT_EQ(advisers_.getPrice(Recruit::SILVER, 5).full, 100) << "the answer names no new price for silver";
}

TEST_F(AdviserTest, sixBecomeOneOfTheNextQuality) {
  begin();
  auto two = advisers_.getFreeInfosOfQuality(2);
  ASSERT_EQ(two.size(), 13);
  std::vector<Id> ids;
  for (size_t i = 0; i < 6; ++i) ids.push_back(two[i].id);
  EventCounter advanced(AppEvent::PROXY_ADVANCED);
  advisers_.advance(ids, 3);  // the wrong quality
  EXPECT_EQ(awaitMessage(), "军师已不可用");
  advisers_.advance(ids, 2);
  passTime(0.2);
  EXPECT_EQ(advanced.last.rs, 0);
  EXPECT_EQ(quality(advanced.last.newid), 3);
  EXPECT_EQ(advisers_.getFreeInfosOfQuality(2).size(), 7);

  EventCounter all(AppEvent::PROXY_ONEKEY);
  advisers_.advanceAll(2);
  passTime(0.2);
  EXPECT_EQ(all.last.newids.size(), 1);
  EXPECT_EQ(advisers_.getFreeInfosOfQuality(2).size(), 1);

  receive(THINGS_DELIVERED, R"({"adviserInfos": [{"id": 1, "typeId": 9999}]})");
  EXPECT_FALSE(advisers_.advanceAll(3)) << "only the server knows of what quality the new one is";
  EXPECT_FALSE(advisers_.resolveAll({2}));
}

TEST_F(AdviserTest, holdPostsOneAtATime) {
  begin();
  Id first = advisers_.getForeignSelectList()[0].id;
  Id second = advisers_.getForeignSelectList()[1].id;
  for (Id id : {first, second}) {
    advisers_.appoint(id, 5);
    passTime(0.2);
  }
  EXPECT_EQ(advisers_.getPosInfoByPos(5)->id, second);
  EXPECT_TRUE(ui_->animations.empty());  // no new adviser has come
  EXPECT_TRUE(advisers_.isFreeAdviser(first));
  EXPECT_FALSE(advisers_.isFreeAdviser(second));
  advisers_.resolve(second);
  EXPECT_EQ(awaitMessage(), "没有可以遣散的军师");
  advisers_.relieve(5);
  passTime(0.2);
  EXPECT_TRUE(advisers_.isFreeAdviser(second));
  advisers_.resolve(second);
  passTime(0.2);
  EXPECT_FALSE(advisers_.getInfoById(second));
}

TEST_F(AdviserTest, standByPostThenByKind) {
  receive(LOGIN_SNAPSHOT,
          R"({"adviserinfos": [{"id": 1, "typeId": 201}, {"id": 2, "typeId": 517}, {"id": 3, "typeId": 205, "pos": 4},
                                      {"id": 4, "typeId": 401, "pos": 2}, {"id": 5, "typeId": 301, "pos": -1}]})");
  std::vector<uint64_t> order;
  for (const AdviserInfo& one : advisers_.getAllInfo()) order.push_back(one.id.value);
  EXPECT_THAT(order, ElementsAre(5, 4, 3, 2, 1));
  ASSERT_EQ(advisers_.getForeignSelectList().size(), 1);  // the best don't stoop to a post
  EXPECT_EQ(advisers_.getForeignSelectList()[0].typeId, 201);

  // The advisers of another account are not mixed with these.
  receive(LOGIN_SNAPSHOT, R"({"adviserinfos": [{"id": 9, "typeId": 201}]})");
  EXPECT_EQ(advisers_.getAdvisers().size(), 1);
}

TEST_F(AdviserTest, areWorthWhatTheirTablesSay) {
  struct {
    int typeId, post;
    const char* value;
  } posts[] = {{429, 9, "+25%"}, {429, 8, "+15%"}, {305, 1, "+15"}, {517, 2, "+0%"}, {413, 1, "+30"}};
  for (auto [typeId, post, value] : posts) EXPECT_EQ(ConsigliereProxy::getForeignAddVul(typeId, post), value) << typeId;

  receive(LOGIN_SNAPSHOT, R"({"actorInfo": {"attrInfos": [{"typeid": 106, "value": 100}, {"typeid": 110, "value": 24}]},
                     "adviserinfos": [{"id": 1, "typeId": 401, "lv": 1}, {"id": 2, "typeId": 401, "pos": 1}]})");
  EXPECT_DOUBLE_EQ(advisers_.getAdviserFight(Id{1}), 13260);
  EXPECT_EQ(advisers_.getMaxConsu(), Id{1});
  EXPECT_EQ(advisers_.getMaxCommandAdvicer(), 30);
  EXPECT_FALSE(ConsigliereProxy::getLvData(201, 1));  // this adviser can't rise
}

}  // namespace
