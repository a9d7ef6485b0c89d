// The player's mail against the stand-in server.
#include "game/proxy/city/city_test.h"
#include "game/proxy/player/red_point_proxy.h"
#include "game/proxy/social/mail_proxy.h"
#include "game/receive.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class MailTest : public CityTest {
 protected:
  static int badge() { return proxy<RedPointProxy>().getRedPointNum(RedPointType::MAIL); }
  int extracted(uint64_t id) const { return mail_.find({id}) ? mail_.find({id})->extracted : -1; }
  // The letters of the player's file.
  static constexpr Id gifts{1}, letter{3};
  MailProxy& mail_ = proxy<MailProxy>();
};

TEST_F(MailTest, newMailIsCountedOnce) {
  receive(LOGIN_SNAPSHOT, R"({"mails": [{"id": "1", "type": 3, "state": 1}]})");
  EXPECT_EQ(badge(), 0);
  receive(160007, R"({"rs": 0, "mails": [{"id": "2", "type": 4, "state": 0}, {"id": "1", "type": 3, "state": 0}]})");
  EXPECT_EQ(badge(), 2);
  receive(160007, R"({"rs": 0, "mails": [{"id": "2", "type": 4, "state": 0}, {"id": "4", "type": 4, "mailType": 4}]})");
  receive(160007, R"({"rs": -1, "mails": [{"id": "3", "type": 4, "state": 0}]})");
  EXPECT_EQ(badge(), 2);
  receive(LOGIN_SNAPSHOT, R"({"mails": [{"id": "2", "type": 4, "state": 0}]})");
  EXPECT_EQ(badge(), 1) << "the new login has left the other one out";
}

TEST_F(MailTest, mailOfKindsThatOnlyANewerClientKnowsLeavesNoBadgeBehind) {
  receive(LOGIN_SNAPSHOT,
          R"({"mails": [{"id": "1", "type": 9, "mailType": 9}, {"id": "2", "type": 4, "mailType": 9}]})");
  EXPECT_EQ(badge(), 1);
  ASSERT_EQ(mail_.getMails(MailShortInfo::SYSTEM).size(), 1u);
  EXPECT_TRUE(mail_.find({1})->hasGifts());
}

TEST_F(MailTest, giftsAreTakenOnceAndByTheirCopiesToo) {
  logIn();
  int64_t before = bag_.getItemNumByType(4014);
  ASSERT_TRUE(mail_.changeCollected(gifts));
  passTime(0.2);
  ASSERT_EQ(mail_.getCollectData().size(), 1u);
  Id copy = mail_.getCollectData()[0].id;

  const Id others{99};
  server_.push(160007, R"({"rs": 0, "mails": [{"id": "99", "type": 1}]})");
  passTime(0.2);
  ASSERT_TRUE(mail_.find(others)->hasGifts()) << "the server leaves out what is 0";
  server_.answer(160011, R"({"rs": -1, "mailIds": ["1"]})");
  mail_.takeAll({gifts, others});
  passTime(0.2);
  EXPECT_EQ(extracted(gifts.value), MailShortInfo::WAITING) << "no room for them";
  EXPECT_EQ(extracted(others.value), MailShortInfo::TAKEN);
  server_.answerByRules(160011);

  EXPECT_TRUE(mail_.take(copy));
  EXPECT_FALSE(mail_.take(copy)) << "a second tap";
  passTime(0.2);
  EXPECT_EQ(bag_.getItemNumByType(4014), before + 5);
  for (Id id : {gifts, copy}) EXPECT_EQ(extracted(id.value), MailShortInfo::TAKEN);
  mail_.takeAll({gifts});
  passTime(0.2);
  EXPECT_EQ(bag_.getItemNumByType(4014), before + 5);
}

TEST_F(MailTest, aLetterThatTheServerHasTakenBackGoesWithATap) {
  logIn();
  server_.push(160007, R"({"rs": 0, "mails": [{"id": "99", "type": 1}]})");
  passTime(0.2);
  ASSERT_TRUE(mail_.find({99}));
  mail_.askMail({99});
  passTime(0.2);
  EXPECT_EQ(mail_.find({99}), nullptr);
}

TEST_F(MailTest, aCopyOutlivesItsLetter) {
  logIn();
  mail_.changeCollected(letter);
  passTime(0.2);
  EXPECT_TRUE(mail_.isCollected(letter));
  Id copy = mail_.getCollectData().at(0).id;
  mail_.askMail(copy);
  passTime(0.2);
  EXPECT_TRUE(mail_.find(letter)->isRead()) << "its copy was read";
  mail_.remove({letter});
  passTime(0.2);
  EXPECT_EQ(mail_.find(letter), nullptr);
  ASSERT_NE(mail_.find(copy), nullptr);
  mail_.remove({copy});
  passTime(0.2);
  EXPECT_THAT(mail_.getCollectData(), IsEmpty());
}

TEST_F(MailTest, tellsWhomALetterDidNotReach) {
  logIn();
  size_t sent = mail_.getMails(MailShortInfo::SENT).size();
  mail_.write({"关羽", "无名", "路人"}, "你好", "见字如面");
  EXPECT_EQ(awaitMessage(), "玩家'无名'、'路人'发送失败!");
  EXPECT_EQ(mail_.getMails(MailShortInfo::SENT).size(), sent + 1);
  mail_.write({"关羽"}, "你好", "见字如面");
  EXPECT_EQ(awaitMessage(), TextWords::get(1260));
}

// The link was lost before the answer came. He writes it once more unless it has arrived.
TEST_F(MailTest, aLetterHasArrivedIfItLiesAmongThoseHeHasSent) {
  for (auto [type, title, age, hasArrived] : {std::tuple(MailShortInfo::SENT, "军情", 0, true),
                                              {MailShortInfo::SENT, "军情", 60, false},  // one that he wrote before
                                              {MailShortInfo::SENT, "问候", 0, false},
                                              {MailShortInfo::SYSTEM, "军情", 0, false}}) {
    logIn();
    server_.answer(160003, "null");
    EXPECT_TRUE(mail_.write({"关羽"}, "军情", "今晚三更出发"));
    server_.drop();
    passTime(0.1);
    ui_->messages.clear();
    connect();
    const Json letter = {{"id", "77"}, {"type", type}, {"title", title}, {"createTime", Clock::now() - age}};
    receive(LOGIN_SNAPSHOT, Json{{"mails", {letter}}}.dump());
    EXPECT_EQ(std::ranges::count(ui_->messages, TextWords::get(1260)), hasArrived)
        << type << " " << title << " " << age;
  }
}

// A report of each kind has come while the player was away; what was fought can be seen again.
TEST_F(MailTest, everyReportCanBeRead) {
  logIn();
  EventCounter read(AppEvent::PROXY_MAIL_CHECKINFO);
  std::set<std::pair<int, int>> kinds;
  for (const MailShortInfo& one : mail_.getMails(MailShortInfo::REPORT)) {
    SCOPED_TRACE(one.title);
    mail_.askMail(one.id);
    passTime(0.2);
    ASSERT_EQ(read.last.id, one.id);
    ASSERT_TRUE(read.last.infos);
    const MailReportInfos& report = *read.last.infos;
    kinds.insert({report.mailType, report.isPerson});
    EXPECT_EQ(report.mailType, one.mailType);
    EXPECT_EQ(report.haveBattle != 0, report.lostSerPanel.has_value());
    EXPECT_EQ(report.mailType == MailReportInfos::SPY, report.watchSerPanel.has_value());
    if (report.lostSerPanel) {
      bool hasWon = report.InfoPanel.result == ReportHead::WON;
      EXPECT_EQ(one.typeState == 0, hasWon);
      const ReportTeams& teams = *report.lostSerPanel;
      auto stand = [](const ReportSide& side) {
        return std::ranges::any_of(side.lostInfo, [](const ReportPost& post) { return post.lostNum < post.allNum; });
      };
      bool isAttack = report.mailType == MailReportInfos::ATTACK;
      EXPECT_TRUE(stand(hasWon == isAttack ? teams.attackItem : teams.defentItem));
    }
  }
  using Report = MailReportInfos;
  for (std::pair<int, int> kind : {std::pair<int, int>{Report::ATTACK, Report::PLAYER},
                                   {Report::ATTACK, Report::POINT},
                                   {Report::ATTACK, Report::REBELS},
                                   {Report::ATTACK, Report::TOWN},
                                   {Report::DEFENCE, Report::PLAYER},
                                   {Report::SPY, Report::PLAYER},
                                   {Report::SPY, Report::POINT}})
    EXPECT_TRUE(kinds.contains(kind)) << kind.first << " " << kind.second;
}

}  // namespace
