#include "game/proxy/city/city_test.h"
#include "game/proxy/gear/consigliere_proxy.h"
#include "game/receive.h"

namespace {

using testing::ElementsAre;

// Rows of CounsellorConfig. The first digit is the quality.
constexpr int kSunQian = 201, kMaLiang = 305, kLuSu = 413, kKuaiYue = 429, kZhugeLiang = 517;

class AdviserTest : public CityTest {
 protected:
  void logInAsVeteran() {
    server_.play("veteran");
    logIn();
  }
  int qualityOf(int typeId) const { return ConsigliereProxy::getDataById(typeId).num("quality"); }

  ConsigliereProxy& advisers_ = proxy<ConsigliereProxy>();
};

// ---- recruiting

TEST_F(AdviserTest, theFirstRecruitOfEachKindIsFree) {
  logInAsVeteran();
  EXPECT_EQ(advisers_.getFreeRecruits(), 2) << "one for gold, one for silver";
  EXPECT_TRUE(advisers_.getFreeState());

  const size_t numBefore = advisers_.getAdvisers().size();
  const int64_t goldBefore = attribute(Power::POWER_gold);
  EventCounter answer(AppEvent::PROXY_CONSIGRECRUIT);
  EventCounter changed(AppEvent::PROXY_GET_CONINFO);
  EXPECT_TRUE(advisers_.recruit(Recruit::GOLD, 1));
  EXPECT_FALSE(advisers_.recruit(Recruit::GOLD, 1)) << "the second tap would cost gold";
  passTime(0.2);
  EXPECT_EQ(answer.times, 1);
  ASSERT_EQ(changed.last.size(), 1);
  EXPECT_THAT(answer.last.getids, ElementsAre(changed.last[0].typeId));
  EXPECT_EQ(advisers_.getAdvisers().size(), numBefore + 1);
  EXPECT_EQ(advisers_.getFreeRecruits(), 1);
  EXPECT_EQ(attribute(Power::POWER_gold), goldBefore);

  EXPECT_TRUE(advisers_.recruit(Recruit::GOLD, 5));
  passTime(0.2);
  EXPECT_EQ(attribute(Power::POWER_gold), goldBefore - 110);
  EXPECT_EQ(advisers_.getPrice(Recruit::GOLD, 1).full, 25) << "the price rises with each recruit of the day";

  server_.give({{GamePowerConfig::Resource, Power::POWER_gold, -attribute(Power::POWER_gold)}});
  passTime(0.1);
  advisers_.recruit(Recruit::GOLD, 5);
  EXPECT_EQ(awaitMessage(), "资源不足");
  EXPECT_FALSE(advisers_.isRequesting());
  EXPECT_EQ(advisers_.getAdvisers().size(), numBefore + 6);
}

TEST_F(AdviserTest, theServerAndActivitiesSetThePrices) {
  // An activity takes a fifth off what is paid in gold.
  receive(LOGIN_SNAPSHOT, R"({"costInfos": [{"onceprice": 21, "fiveprice": 25}, {"onceprice": 0, "fiveprice": 100}],
                              "activitys": [{"activityId": 7, "effectInfos": [{"effecttype": 3},
                                                                              {"effecttype": 514, "effect": 80}]}]})");
  EXPECT_EQ(advisers_.getPrice(Recruit::GOLD, 1).charged, 17);
  EXPECT_EQ(advisers_.getPrice(Recruit::GOLD, 5).charged, 20);
  EXPECT_EQ(advisers_.getPrice(Recruit::SILVER, 5).charged, 100);
  EXPECT_TRUE(advisers_.getPrice(Recruit::SILVER, 1).isFree());

  // Without prices from the server, those of the table hold.
  receive(LOGIN_SNAPSHOT, "{}");
  EXPECT_EQ(advisers_.getPrice(Recruit::GOLD, 1).full, 20);
  EXPECT_EQ(advisers_.getPrice(Recruit::GOLD, 5).full, 110);

  receive(ConsigliereProxy::PRICES_CHANGED,
          R"({"rs": 0, "costInfos": [{"onceprice": 30, "fiveprice": 130}, {"onceprice": 0, "fiveprice": 100}]})");
  EXPECT_EQ(advisers_.getPrice(Recruit::GOLD, 5).full, 130);
  receive(ConsigliereProxy::PRICES_CHANGED, R"({"rs": 0, "costInfos": [{"onceprice": 31, "fiveprice": 135}]})");
  EXPECT_EQ(advisers_.getPrice(Recruit::GOLD, 1).full, 31);
  EXPECT_EQ(advisers_.getPrice(Recruit::SILVER, 5).full, 100) << "the message names no new price for silver";
}

// ---- what becomes of them

TEST_F(AdviserTest, sixAdvisersBecomeOneOfTheNextQuality) {
  constexpr int quality = 2, nextQuality = 3;
  logInAsVeteran();
  const std::vector<AdviserInfo> free = advisers_.getFreeInfosOfQuality(quality);
  ASSERT_EQ(free.size(), 13);
  std::vector<Id> ids;
  for (size_t i = 0; i < 6; ++i) ids.push_back(free[i].id);

  EventCounter advanced(AppEvent::PROXY_ADVANCED);
  advisers_.advance(ids, nextQuality);
  EXPECT_EQ(awaitMessage(), "军师已不可用") << "they aren't of this quality";
  advisers_.advance(ids, quality);
  passTime(0.2);
  EXPECT_EQ(advanced.last.rs, 0);
  EXPECT_EQ(qualityOf(advanced.last.newid), nextQuality);
  EXPECT_EQ(advisers_.getFreeInfosOfQuality(quality).size(), 7);

  EventCounter allAdvanced(AppEvent::PROXY_ONEKEY);
  advisers_.advanceAll(quality);
  passTime(0.2);
  EXPECT_EQ(allAdvanced.last.newids.size(), 1);
  EXPECT_EQ(advisers_.getFreeInfosOfQuality(quality).size(), 1);

  // An adviser comes whom this client's tables don't know. Only the server knows of what quality he is.
  receive(THINGS_DELIVERED, R"({"adviserInfos": [{"id": 1, "typeId": 9999}]})");
  EXPECT_FALSE(advisers_.advanceAll(nextQuality));
  EXPECT_FALSE(advisers_.resolveAll({quality}));
}

TEST_F(AdviserTest, aPostIsHeldByOneAdviserAtATime) {
  constexpr int post = 5;
  logInAsVeteran();
  const Id first = advisers_.getForeignSelectList()[0].id;
  const Id second = advisers_.getForeignSelectList()[1].id;
  for (Id id : {first, second}) {
    advisers_.appoint(id, post);
    passTime(0.2);
  }
  EXPECT_EQ(advisers_.getPosInfoByPos(post)->id, second);
  EXPECT_TRUE(ui_->animations.empty()) << "no new adviser has come";
  EXPECT_TRUE(advisers_.isFreeAdviser(first));
  EXPECT_FALSE(advisers_.isFreeAdviser(second));

  advisers_.resolve(second);
  EXPECT_EQ(awaitMessage(), "没有可以遣散的军师");

  advisers_.relieve(post);
  passTime(0.2);
  EXPECT_TRUE(advisers_.isFreeAdviser(second));
  advisers_.resolve(second);
  passTime(0.2);
  EXPECT_FALSE(advisers_.getInfoById(second));
}

// ---- lists and worth

TEST_F(AdviserTest, advisersAreListedByPostThenByKind) {
  receive(LOGIN_SNAPSHOT, R"({"adviserinfos": [
    {"id": 1, "typeId": 201}, {"id": 2, "typeId": 517}, {"id": 5, "typeId": 205, "pos": 4},
    {"id": 4, "typeId": 401, "pos": 2}, {"id": 3, "typeId": 301, "pos": -1}]})");
  std::vector<uint64_t> ids;
  for (const AdviserInfo& adviser : advisers_.getAllInfo()) ids.push_back(adviser.id.value);
  EXPECT_THAT(ids, ElementsAre(3, 4, 5, 2, 1));

  ASSERT_EQ(advisers_.getForeignSelectList().size(), 1) << "the best can't be appointed to a post";
  EXPECT_EQ(advisers_.getForeignSelectList()[0].typeId, kSunQian);

  // The advisers of another account are not mixed with these.
  receive(LOGIN_SNAPSHOT, R"({"adviserinfos": [{"id": 9, "typeId": 201}]})");
  EXPECT_EQ(advisers_.getAdvisers().size(), 1);
}

TEST_F(AdviserTest, advisersAreWorthWhatTheTablesSay) {
  struct {
    int typeId, post;
    const char* improvement;  // what the adviser adds to the effect of the post
  } cases[] = {
      {kKuaiYue, 9, "+25%"}, {kKuaiYue, 8, "+15%"}, {kMaLiang, 1, "+15"}, {kZhugeLiang, 2, "+0%"}, {kLuSu, 1, "+30"}};
  for (auto [typeId, post, improvement] : cases)
    EXPECT_EQ(ConsigliereProxy::getForeignAddVul(typeId, post), improvement) << typeId;

  const Json attributes = attributeRecords({{Power::POWER_command, 100}, {Power::POWER_level, 24}});
  const Json freeWithStar{{"id", 1}, {"typeId", 401}, {"lv", 1}}, atPost{{"id", 2}, {"typeId", 401}, {"pos", 1}};
  receive(LOGIN_SNAPSHOT, Json{{"actorInfo", {{"attrInfos", attributes}}}, {"adviserinfos", {freeWithStar, atPost}}});
  EXPECT_DOUBLE_EQ(advisers_.getAdviserFight(Id{1}), 13260);
  EXPECT_EQ(advisers_.getMaxConsu(), Id{1});
  EXPECT_EQ(advisers_.getMaxCommandAdvicer(), 30);
  EXPECT_FALSE(ConsigliereProxy::getLvData(kSunQian, 1)) << "this adviser can't have a star";
}

}  // namespace
