// The mail's screens: what is done when news and answers come late, and what they are opened for.
#include "game/modules/social.h"
#include "game/text_words.h"
#include "modules/module_test.h"
#include "modules/social/mail/mail_list_panel.h"
#include "modules/social/mail/mail_module.h"
#include "modules/social/mail/mail_reading_panel.h"
#include "modules/social/mail/mail_report_info_panel.h"
#include "modules/social/mail/mail_text.h"
#include "modules/social/mail/mail_write_panel.h"

namespace {

using Mail = MailShortInfo;

using enum MailProxy::Command;

class MailScreenTest : public ModuleTest {
 protected:
  MailModule& mailScreen() { return static_cast<MailModule&>(screen(Modules::MailModule)); }
  bool isScreenShown() { return state_.isModuleShow(Modules::MailModule); }
  void openFor(const MailOpen& goal) {
    state_.openModule(Modules::MailModule, goal);
    passTime(1);
  }

  template <class P>
  bool isOpen() {
    return mailScreen().getPanel<P>().isOpen();
  }
  // As the player does it.
  template <class P>
  void close() {
    static_cast<BasicPanel&>(mailScreen().getPanel<P>()).onClosePanelHandler();
  }
  static void receiveLetter(int id) {
    const Json letter{{"id", std::to_string(id)}, {"type", int(Mail::RECEIVED)}, {"title", "x"}};
    receive(READ_MAIL, Json{{"rs", 0}, {"info", letter}});
    passTime(0.2);
  }
};

TEST_F(MailScreenTest, onlyTheLetterAskedForLastOpens) {
  open({Modules::MailModule});
  receiveLetter(2);
  EXPECT_FALSE(isOpen<MailDetailPanel>()) << "nobody asked";

  mailScreen().read({3});
  mailScreen().read({4});
  receiveLetter(3);
  EXPECT_FALSE(isOpen<MailDetailPanel>());
  receiveLetter(4);
  EXPECT_TRUE(isOpen<MailDetailPanel>());

  mailScreen().leave(mailScreen().getPanel<MailDetailPanel>());
  EXPECT_TRUE(isOpen<MailPanel>()) << "back to the lists";

  mailScreen().read({5});
  openFor({.writeTo = std::vector<std::string>()});
  receiveLetter(5);
  EXPECT_FALSE(isOpen<MailDetailPanel>()) << "the player writes now";
}

TEST_F(MailScreenTest, theScreenOpensWhereTheMailThatMattersMostWaits) {
  open({});
  const struct {
    std::vector<int> waitingTypes;
    bool showsLetters;  // otherwise it shows the reports
  } cases[] = {{{Mail::SYSTEM, Mail::REPORT, Mail::SENT, Mail::RECEIVED}, true},
               {{Mail::SYSTEM, Mail::REPORT, Mail::SENT}, true},
               {{Mail::SYSTEM, Mail::REPORT}, false},
               {{Mail::SYSTEM}, true},
               {{}, false}};
  for (const auto& [waitingTypes, showsLetters] : cases) {
    Json mails = Json::array();
    for (int type : waitingTypes) mails.push_back({{"id", std::to_string(type)}, {"type", type}, {"state", 0}});
    Json snapshot = world_.player.snapshot();
    snapshot["mails"] = mails;
    logInAgain(snapshot);

    state_.openModule(Modules::MailModule);
    passTime(1);
    EXPECT_EQ(isOpen<MailAllPanel>(), showsLetters) << mails;
    EXPECT_EQ(isOpen<MailReportPanel>(), !showsLetters) << mails;

    state_.closeModule(Modules::MailModule);
    passTime(1);
  }
}

TEST_F(MailScreenTest, theScreenClosesWithWhatItWasOpenedFor) {
  open({});
  openFor({.writeTo = {{"关羽"}}});
  ASSERT_TRUE(isOpen<MailWritePanel>());
  close<MailWritePanel>();
  passTime(1);
  EXPECT_FALSE(isScreenShown());

  openFor({.readId = {4}});
  receive(READ_MAIL, R"({"rs": -1})");
  mailScreen().read({5});
  receiveLetter(5);
  close<MailDetailPanel>();
  passTime(1);
  EXPECT_TRUE(isOpen<MailPanel>()) << "the player has read on in his lists";
  state_.closeModule(Modules::MailModule);

  openFor({.readId = {3}});
  receiveLetter(3);
  ASSERT_TRUE(isOpen<MailDetailPanel>());
  openFor({.writeTo = {{"关羽"}}});
  close<MailWritePanel>();
  EXPECT_TRUE(isOpen<MailDetailPanel>()) << "it still lies beneath the new letter";
  receive(DELETE_MAILS, R"({"rs": 0, "idlist": ["3"]})");
  passTime(1);
  EXPECT_FALSE(isScreenShown());
}

// A player who was shown a report can see the fight again. Not everybody is told where it was.
TEST_F(MailScreenTest, aSharedReportBelongsToAnother) {
  open({});
  MailReportInfos fight;
  fight.mailType = MailReportInfos::ATTACK;
  fight.InfoPanel.aim = fight.InfoPanel.name = "关羽";
  fight.InfoPanel.posX = fight.InfoPanel.posY = 40;
  fight.resourcePanel = ReportResources{.cityIcon = 55};
  const MailDetailInfo report{.id = {77}, .type = Mail::REPORT, .infos = fight};

  for (auto [channel, isPlaceTold] : {std::pair(ChatChannel::WORLD, false), {ChatChannel::LEGION, true}}) {
    openFor({.report = std::make_shared<MailDetailInfo>(report), .sharedIn = channel});
    Node& panel = mailScreen().getPanel<MailReportInfoPanel>().getPanelRoot();
    auto isShown = [&panel](const char* path) { return panel.find(path)->isVisible(); };
    EXPECT_TRUE(isShown("down/againBtn"));
    EXPECT_EQ(isShown("down/findBtn"), isPlaceTold);
    for (const char* forOwnReports : {"down/deleteBtn", "down/writeBtn", "collectBtn", "shareBtn"})
      EXPECT_FALSE(isShown(forOwnReports)) << forOwnReports;

    close<MailReportInfoPanel>();
    passTime(1);
    EXPECT_FALSE(isScreenShown());
  }
}

TEST_F(MailScreenTest, aReportThatTellsNothingIsAskedFor) {
  open({});
  openFor({.readId = {3}, .report = std::make_shared<MailDetailInfo>()});
  receiveLetter(3);
  EXPECT_TRUE(isOpen<MailDetailPanel>());
}

TEST_F(MailScreenTest, reportsAreNamedByTheirKind) {
  open({});
  using Report = MailReportInfos;
  constexpr int won = 0, lost = 1, unknown = 2;
  const struct {
    int kind, result, target;
    const char *title, *outcome;
  } cases[] = {{Report::ATTACK, won, Mail::CITY, "进攻 1级银矿 的城池", "进攻胜利"},
               {Report::ATTACK, lost, Mail::HELD_POINT, "进攻 关羽 驻守的 1级银矿", "进攻失败"},
               {Report::ATTACK, unknown, Mail::REBELS, "进攻 Lv.91级银矿", ""},
               {Report::ATTACK, Mail::GATHERED, Mail::POINT, "采集 1级银矿 归来", "采集结束"},
               {Report::ATTACK, won, Mail::TOWN, "1级银矿 攻城战", "进攻胜利"},
               {Report::DEFENCE, unknown, Mail::CITY, "遭遇 1级银矿 的进攻", "防守失败"},
               {Report::SPY, won, Mail::CITY, "侦察 1级银矿 Lv.9", "侦察成功"},
               {Report::SPY, won, Mail::REBELS, "侦察 ", "侦察成功"}};
  for (const auto& [kind, result, target, title, outcome] : cases) {
    const Mail mail{.mailType = kind,
                    .name = "1级银矿",
                    .typeState = result,
                    .targetType = target,
                    .defendName = "关羽",
                    .level = 9};
    std::string words;
    for (const RichText& piece : MailText::title(mail)) words += piece.text;
    EXPECT_EQ(words, title);

    const int text = MailText::outcome(mail).text;
    EXPECT_EQ(text ? TextWords::get(text) : "", outcome);
  }
}

}  // namespace
