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
#include "modules/subjects.h"

namespace {

class MailScreenTest : public ModuleTest {
 protected:
  MailScreenTest() : ModuleTest(addSocialModules) {}
  MailModule& module() { return *static_cast<MailModule*>(state_.getModule(Modules::MailModule.name)); }
  template <class P>
  bool isOpen() {
    return module().getPanel<P>().isOpen();
  }
  template <class P>
  void close() {
    static_cast<BasicPanel&>(module().getPanel<P>()).onClosePanelHandler();
  }
  void openFor(const MailOpen& goal) {
    state_.openModule(Modules::MailModule, goal);
    passTime(1);
  }
  void answerLetter(int id) {
    receive(160001, R"({"rs": 0, "info": {"id": ")" + std::to_string(id) + R"(", "type": 3, "title": "x"}})");
    passTime(0.2);
  }
};

TEST_F(MailScreenTest, opensOnlyWhatWasAskedForLast) {
  open({Modules::MailModule.name});
  answerLetter(2);
  EXPECT_FALSE(isOpen<MailDetailPanel>()) << "nobody asked";
  module().read({3});
  module().read({4});
  answerLetter(3);
  EXPECT_FALSE(isOpen<MailDetailPanel>());
  answerLetter(4);
  EXPECT_TRUE(isOpen<MailDetailPanel>());
  module().leave(module().getPanel<MailDetailPanel>());
  EXPECT_TRUE(isOpen<MailPanel>()) << "back to the lists";
  module().read({5});
  openFor({.writeTo = std::vector<std::string>()});
  answerLetter(5);
  EXPECT_FALSE(isOpen<MailDetailPanel>()) << "he writes now";
}

TEST_F(MailScreenTest, opensWhereWhatMattersMostWaits) {
  open({});
  using Mail = MailShortInfo;
  struct Case {
    std::vector<int> waiting;
    bool areLetters;
  };
  for (const Case& c : {Case{{Mail::SYSTEM, Mail::REPORT, Mail::SENT, Mail::RECEIVED}, true},
                        {{Mail::SYSTEM, Mail::REPORT, Mail::SENT}, true},
                        {{Mail::SYSTEM, Mail::REPORT}, false},
                        {{Mail::SYSTEM}, true},
                        {{}, false}}) {
    Json snapshot = world_.player.snapshot();
    Json mails = Json::array();
    for (int type : c.waiting) mails.push_back({{"id", std::to_string(type)}, {"type", type}, {"state", 0}});
    snapshot["mails"] = mails;
    logInAgain(snapshot);
    state_.openModule({std::string(Modules::MailModule.name)});
    passTime(1);
    EXPECT_EQ(isOpen<MailAllPanel>(), c.areLetters) << mails;
    EXPECT_EQ(isOpen<MailReportPanel>(), !c.areLetters) << mails;
    state_.closeModule({Modules::MailModule});
    passTime(1);
  }
}

TEST_F(MailScreenTest, closesWithWhatItWasOpenedFor) {
  open({});
  openFor({.writeTo = {{"关羽"}}});
  ASSERT_TRUE(isOpen<MailWritePanel>());
  close<MailWritePanel>();
  passTime(1);
  EXPECT_FALSE(state_.isModuleShow(Modules::MailModule.name));

  openFor({.readId = {4}});
  receive(160001, R"({"rs": -1})");
  module().read({5});
  answerLetter(5);
  close<MailDetailPanel>();
  passTime(1);
  EXPECT_TRUE(isOpen<MailPanel>()) << "he read on in his lists";
  state_.closeModule({Modules::MailModule});

  openFor({.readId = {3}});
  answerLetter(3);
  ASSERT_TRUE(isOpen<MailDetailPanel>());
  openFor({.writeTo = {{"关羽"}}});
  close<MailWritePanel>();
  EXPECT_TRUE(isOpen<MailDetailPanel>()) << "the letter still lies beneath what he wrote";
  receive(160004, R"({"rs": 0, "idlist": ["3"]})");
  passTime(1);
  EXPECT_FALSE(state_.isModuleShow(Modules::MailModule.name));
}

// A player who was shown a report can see the fight again. Not everybody is told where it was.
TEST_F(MailScreenTest, aSharedReportBelongsToAnother) {
  open({});
  MailDetailInfo report{.id = {77}, .type = MailShortInfo::REPORT, .infos = MailReportInfos()};
  auto& fought = *report.infos;
  fought.mailType = MailReportInfos::ATTACK;
  fought.InfoPanel.aim = fought.InfoPanel.name = "关羽";
  fought.InfoPanel.posX = fought.InfoPanel.posY = 40;
  fought.resourcePanel = ReportResources{.cityIcon = 55};
  for (auto [channel, isPlaceTold] : {std::pair(ChatChannel::WORLD, false), {ChatChannel::LEGION, true}}) {
    openFor({.report = std::make_shared<MailDetailInfo>(report), .sharedIn = channel});
    Node& panel = module().getPanel<MailReportInfoPanel>().getPanelRoot();
    auto shows = [&panel](const char* path) { return panel.find(path)->isVisible(); };
    EXPECT_TRUE(shows("down/againBtn"));
    EXPECT_EQ(shows("down/findBtn"), isPlaceTold);
    for (const char* own : {"down/deleteBtn", "down/writeBtn", "collectBtn", "shareBtn"})
      EXPECT_FALSE(shows(own)) << own;
    close<MailReportInfoPanel>();
    passTime(1);
    EXPECT_FALSE(state_.isModuleShow(Modules::MailModule.name));
  }
}

TEST_F(MailScreenTest, aReportThatTellsNothingIsAskedFor) {
  open({});
  openFor({.readId = {3}, .report = std::make_shared<MailDetailInfo>()});
  answerLetter(3);
  EXPECT_TRUE(isOpen<MailDetailPanel>());
}

TEST_F(MailScreenTest, namesReportsByTheirKind) {
  open({});
  struct Case {
    MailShortInfo mail;
    const char* title;
    const char* outcome;
  };
  using Mail = MailShortInfo;
  auto report = [](int kind, int state, int target) {
    return Mail{.mailType = kind,
                .name = "1级银矿",
                .typeState = state,
                .targetType = target,
                .defendName = "关羽",
                .level = 9};
  };
  using Report = MailReportInfos;
  for (const auto& [mail, title, outcome] :
       {Case{report(Report::ATTACK, 0, Mail::CITY), "进攻 1级银矿 的城池", "进攻胜利"},
        {report(Report::ATTACK, 1, Mail::HELD_POINT), "进攻 关羽 驻守的 1级银矿", "进攻失败"},
        {report(Report::ATTACK, 2, Mail::REBELS), "进攻 Lv.91级银矿", ""},
        {report(Report::ATTACK, 3, Mail::POINT), "采集 1级银矿 归来", "采集结束"},
        {report(Report::ATTACK, 0, Mail::TOWN), "1级银矿 攻城战", "进攻胜利"},
        {report(Report::DEFENCE, 2, Mail::CITY), "遭遇 1级银矿 的进攻", "防守失败"},
        {report(Report::SPY, 0, Mail::CITY), "侦察 1级银矿 Lv.9", "侦察成功"},
        {report(Report::SPY, 0, Mail::REBELS), "侦察 ", "侦察成功"}}) {
    std::string words;
    for (const RichText& piece : MailText::title(mail)) words += piece.text;
    EXPECT_EQ(words, title);
    int text = MailText::outcome(mail).text;
    EXPECT_EQ(text ? TextWords::get(text) : "", outcome);
  }
}

}  // namespace
