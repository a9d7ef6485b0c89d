// The player's mail against the stand-in server.
#include "game/proxy/city/city_test.h"
#include "game/proxy/player/red_point_proxy.h"
#include "game/proxy/social/mail_proxy.h"
#include "game/receive.h"

namespace {

using testing::IsEmpty;

using enum MailProxy::Command;

// What the stand-in server has for the player.
constexpr Id kGifts{1};  // from the system, with five search tokens among other things
constexpr Id kLetter{3};
constexpr int kSearchToken = 4014;

constexpr int kLetterWasSent = 1260;  // 邮件已发送

class MailTest : public CityTest {
 protected:
  static int badge() { return proxy<RedPointProxy>().getRedPointNum(RedPointType::MAIL); }
  // A MailShortInfo::Extracted; -1: there is no such mail.
  int stateOfGifts(Id id) const { return mail_.find(id) ? mail_.find(id)->extracted : -1; }

  MailProxy& mail_ = proxy<MailProxy>();
};

TEST_F(MailTest, newMailIsCountedOnce) {
  receive(LOGIN_SNAPSHOT, R"({"mails": [{"id": "1", "type": 3, "state": 1}]})");
  EXPECT_EQ(badge(), 0);

  receive(MAILS_ARRIVED,
          R"({"rs": 0, "mails": [{"id": "2", "type": 4, "state": 0}, {"id": "1", "type": 3, "state": 0}]})");
  EXPECT_EQ(badge(), 2);

  receive(MAILS_ARRIVED,
          R"({"rs": 0, "mails": [{"id": "2", "type": 4, "state": 0}, {"id": "4", "type": 4, "mailType": 4}]})");
  receive(MAILS_ARRIVED, R"({"rs": -1, "mails": [{"id": "3", "type": 4, "state": 0}]})");
  EXPECT_EQ(badge(), 2) << "no list shows mails of mailType 4";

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

TEST_F(MailTest, theGiftsOfAMailAndItsCopyAreTakenOnce) {
  logIn();
  const int64_t tokensBefore = bag_.getItemNumByType(kSearchToken);
  ASSERT_TRUE(mail_.changeCollected(kGifts));
  passTime(0.2);
  ASSERT_EQ(mail_.getCollectData().size(), 1u);
  const Id copy = mail_.getCollectData()[0].id;

  constexpr Id otherGifts{99};
  server_.push(MAILS_ARRIVED, R"({"rs": 0, "mails": [{"id": "99", "type": 1}]})");
  passTime(0.2);
  ASSERT_TRUE(mail_.find(otherGifts)->hasGifts()) << "the server leaves out what is 0";

  server_.answer(TAKE_ALL_GIFTS, R"({"rs": -1, "mailIds": ["1"]})");
  mail_.takeAll({kGifts, otherGifts});
  passTime(0.2);
  EXPECT_EQ(stateOfGifts(kGifts), MailShortInfo::WAITING) << "the bag has no room for them";
  EXPECT_EQ(stateOfGifts(otherGifts), MailShortInfo::TAKEN);
  server_.answerByRules(TAKE_ALL_GIFTS);

  EXPECT_TRUE(mail_.take(copy));
  EXPECT_FALSE(mail_.take(copy)) << "a second tap";
  passTime(0.2);
  EXPECT_EQ(bag_.getItemNumByType(kSearchToken), tokensBefore + 5);
  for (Id id : {kGifts, copy}) EXPECT_EQ(stateOfGifts(id), MailShortInfo::TAKEN);

  mail_.takeAll({kGifts});
  passTime(0.2);
  EXPECT_EQ(bag_.getItemNumByType(kSearchToken), tokensBefore + 5);
}

TEST_F(MailTest, aLetterThatTheServerHasTakenBackGoesWhenItIsOpened) {
  constexpr Id unknownToServer{99};
  logIn();
  server_.push(MAILS_ARRIVED, R"({"rs": 0, "mails": [{"id": "99", "type": 1}]})");
  passTime(0.2);
  ASSERT_TRUE(mail_.find(unknownToServer));

  mail_.askMail(unknownToServer);
  passTime(0.2);
  EXPECT_EQ(mail_.find(unknownToServer), nullptr);
}

TEST_F(MailTest, aCopyOutlivesItsLetter) {
  logIn();
  mail_.changeCollected(kLetter);
  passTime(0.2);
  EXPECT_TRUE(mail_.isCollected(kLetter));

  const Id copy = mail_.getCollectData().at(0).id;
  mail_.askMail(copy);
  passTime(0.2);
  EXPECT_TRUE(mail_.find(kLetter)->isRead()) << "its copy was read";

  mail_.remove({kLetter});
  passTime(0.2);
  EXPECT_EQ(mail_.find(kLetter), nullptr);
  ASSERT_NE(mail_.find(copy), nullptr);

  mail_.remove({copy});
  passTime(0.2);
  EXPECT_THAT(mail_.getCollectData(), IsEmpty());
}

TEST_F(MailTest, thePlayerIsToldWhomALetterDidNotReach) {
  logIn();
  const size_t sentBefore = mail_.getMails(MailShortInfo::SENT).size();

  mail_.write({"关羽", "无名", "路人"}, "你好", "见字如面");
  EXPECT_EQ(awaitMessage(), "玩家'无名'、'路人'发送失败!");
  EXPECT_EQ(mail_.getMails(MailShortInfo::SENT).size(), sentBefore + 1);

  mail_.write({"关羽"}, "你好", "见字如面");
  EXPECT_EQ(awaitMessage(), TextWords::get(kLetterWasSent));
}

// If the link is lost before the answer comes, the player has to know whether to write the letter once more.
TEST_F(MailTest, aLetterHasArrivedIfItLiesAmongThoseThatWereSent) {
  const struct {
    int type;
    std::string title;
    int64_t age;  // seconds
    bool hasArrived;
  } cases[] = {{MailShortInfo::SENT, "军情", 0, true},
               {MailShortInfo::SENT, "军情", 60, false},  // an earlier letter with the same title
               {MailShortInfo::SENT, "问候", 0, false},
               {MailShortInfo::SYSTEM, "军情", 0, false}};
  for (const auto& [type, title, age, hasArrived] : cases) {
    logIn();
    server_.ignore(SEND_LETTER);
    EXPECT_TRUE(mail_.write({"关羽"}, "军情", "今晚三更出发"));
    server_.drop();
    passTime(0.1);

    ui_->messages.clear();
    connect();
    const Json listed{{"id", "77"}, {"type", type}, {"title", title}, {"createTime", Clock::now() - age}};
    receive(LOGIN_SNAPSHOT, Json{{"mails", Json::array({listed})}});
    EXPECT_EQ(std::ranges::count(ui_->messages, TextWords::get(kLetterWasSent)), hasArrived)
        << type << " " << title << " " << age;
  }
}

// A report of each kind has come while the player was away. What was fought can be seen again.
TEST_F(MailTest, everyReportCanBeRead) {
  using Report = MailReportInfos;
  logIn();
  EventCounter opened(AppEvent::PROXY_MAIL_CHECKINFO);
  std::set<std::pair<int, int>> kindsAndTargets;

  for (const MailShortInfo& mail : mail_.getMails(MailShortInfo::REPORT)) {
    SCOPED_TRACE(mail.title);
    mail_.askMail(mail.id);
    passTime(0.2);
    ASSERT_EQ(opened.last.id, mail.id);
    ASSERT_TRUE(opened.last.infos);

    const Report& report = *opened.last.infos;
    kindsAndTargets.insert({report.mailType, report.isPerson});
    EXPECT_EQ(report.mailType, mail.mailType);
    EXPECT_EQ(report.haveBattle != 0, report.lostSerPanel.has_value());
    EXPECT_EQ(report.mailType == Report::SPY, report.watchSerPanel.has_value());
    if (!report.lostSerPanel) continue;

    const bool hasWon = report.InfoPanel.result == ReportHead::WON;
    EXPECT_EQ(mail.typeState == 0, hasWon);

    const bool hasAttacked = report.mailType == Report::ATTACK;
    const ReportTeams& teams = *report.lostSerPanel;
    const ReportSide& winner = hasWon == hasAttacked ? teams.attackItem : teams.defentItem;
    auto hasSurvivors = [](const ReportPost& post) { return post.lostNum < post.allNum; };
    EXPECT_TRUE(std::ranges::any_of(winner.lostInfo, hasSurvivors));
  }

  const std::pair<int, int> expected[] = {{Report::ATTACK, Report::PLAYER},  {Report::ATTACK, Report::POINT},
                                          {Report::ATTACK, Report::REBELS},  {Report::ATTACK, Report::TOWN},
                                          {Report::DEFENCE, Report::PLAYER}, {Report::SPY, Report::PLAYER},
                                          {Report::SPY, Report::POINT}};
  for (const auto& [kind, target] : expected)
    EXPECT_TRUE(kindsAndTargets.contains({kind, target})) << kind << " " << target;
}

}  // namespace
