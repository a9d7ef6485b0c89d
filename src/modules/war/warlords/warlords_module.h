// The war of the legions: how far it is, the player's sign-up for it with one of his teams, and the ways to the
// battlefield and to the rankings. LegionWarProxy::openScreen() opens this screen.
#pragma once
#include "component/screen/basic_module.h"
#include "component/widget/army/ui_team_mi_panel.h"
#include "component/widget/question.h"
#include "game/proxy/war/legion_war_proxy.h"
#include "platform/scene/button.h"

class WarlordsModule : public BasicModule {
 public:
  WarlordsModule();

 private:
  void onOpenModule(const ExtraMsg& extraMsg) override;
  void onHideModule() override;
  void onMembers(bool opensPanel);  // true if the player waits for the panel with the members
  void onSignedUp();
  void askStatusIfChanged();
};

class WarlordsPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "WarlordsPanel";
  explicit WarlordsPanel(const PanelPlace& place);
  void update() override;

 private:
  void onShowHandler() override;
  void onMembers() { proxy<LegionWarProxy>().openMembers(); }
  void onField() { proxy<LegionWarProxy>().enterField(); }
  void onRank();
  void onWarlordsOpen();  // draws how far the war is
};

// The members of the own legion who have signed up.
class WarlordsSignPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "WarlordsSignPanel";
  explicit WarlordsSignPanel(const PanelPlace& place);
  void onGetMylegionsList();  // draws the panel
  void update() override;

 private:
  struct MemberRow {
    Node& root;
    Node& own = root.find("own");
    Text& time = root.find("timeTxt");
    Text& name = root.find("nameTxt");
    Text& level = root.find("lvTxt");
    Text& power = root.find("fightTxt");
  };
  void showOwnTeam();
  void onShowHandler() override { onGetMylegionsList(); }
  void drawMember(MemberRow& row, const LegionWarMemberInfo& member);
  void openTeamForm();
  void onCancel();
  std::optional<Offer> signOffOffer() const;
  void onTeam() { proxy<LegionWarProxy>().askTeam(); }
  void onLegions();
  void onHelp();
  Button& signBtn_ = find("down/signBtn");
};

// Where the player arranges a team and signs up with it.
class WarlordsTeamPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "WarlordsTeamPanel";
  explicit WarlordsTeamPanel(const PanelPlace& place);

 private:
  void onShowHandler() override;
  void onHideHandler() override { form_.forget(); }
  void onSignHandle(const TeamSlots& team);
  std::optional<Offer> signUpOffer(const TeamSlots& team);
  void signUp(const TeamSlots& team);
  void onWarlordsOpen();  // called when the war has gone on
  UITeamMiPanel form_{*this, find("form")};
};

// The team with which the player has signed up.
class WarlordsTeamInfoPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "WarlordsTeamInfoPanel";
  explicit WarlordsTeamInfoPanel(const PanelPlace& place);

 private:
  void onShowHandler() override;
  TeamBoard board_{*this, find("board")};
};

// The legions that take part.
class WarlordsLegionJoinPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "WarlordsLegionJoinPanel";
  explicit WarlordsLegionJoinPanel(const PanelPlace& place);

 private:
  struct LegionRow {
    Node& root;
    Node& own = root.find("own");
    Text& name = root.find("nameTxt");
    Text& level = root.find("lvTxt");
    Text& members = root.find("numTxt");
    Text& power = root.find("fightTxt");
  };
  void onShowHandler() override;
  void draw();
  void drawLegion(LegionRow& row, const LegionWarLegionInfo& legion);
};
