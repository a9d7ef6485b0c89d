// The pages of the welfare hall.
#pragma once
#include "component/widget/ui_move_btn.h"
#include "component/widget/ui_tab_control.h"
#include "framework/table.h"
#include "game/proxy/legion/legion_proxy.h"
#include "game/proxy/legion/legion_welfare_proxy.h"
#include "modules/legion/donation/donation_panels.h"

class LegionWelfarePanel : public BasicPanel {
 public:
  static constexpr auto NAME = "LegionWelfarePanel";
  explicit LegionWelfarePanel(const PanelPlace& place);

 private:
  void onShowHandler() override { showBadges(); }
  void showBadges();

  UITabControl tabs_{*this};
};

class LegionWelfareDailyPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "LegionWelfareDailyPanel";
  explicit LegionWelfareDailyPanel(const PanelPlace& place);

 private:
  struct TierRow {
    Node& root;
    Text& title = root.find("titleTxt");
    Text& need = root.find("needTxt");
    Button& take = root.find("takeBtn");
  };

  void onShowHandler() override;
  void askServer() { proxy<LegionWelfareProxy>().askWelfare(); }
  void refresh();
  std::vector<Row> shownTiers(int level) const;  // the one for this level comes first
  void drawTier(TierRow& row, const Row& tier, int index);
  void onTake() { proxy<LegionWelfareProxy>().takeDaily(); }
  std::optional<Offer> nextLevelOffer() const;

  LegionBuild build_{find("board")};
};

class LegionWelfareWarPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "LegionWelfareWarPanel";
  explicit LegionWelfareWarPanel(const PanelPlace& place);

 private:
  struct SpoilCell {
    Node& root;
    Node& icon = root.find("icon");
    Text& name = root.find("nameTxt");
    Text& count = root.find("countTxt");
  };

  void onShowHandler() override;
  void refresh();
  void drawSpoil(SpoilCell& cell, const WelfareItemInfo& item);
  void onSpoil(int itemId);  // of ItemConfig
  void onDetail();
};

class LegionWelfareWarAllotPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "LegionWelfareWarAllotPanel";
  explicit LegionWelfareWarAllotPanel(const PanelPlace& place);
  void setSubject(const WelfareItemInfo& item);

 private:
  struct MemberRow {
    Node& root;
    Node& head = root.find("head");
    Node& mark = root.find("box/img");
    Text& name = root.find("nameTxt");
    Text& left = root.find("leftTxt");
  };

  void onSpoils();
  void refresh();
  void drawMember(MemberRow& row, const LegionMemberInfo& member);
  void onMember(Id memberId);
  void onAll();
  void updateChoice();  // the number of chosen members, and the end of the slider
  void onPiecesEach(int pieces);
  void onSure();
  std::optional<Offer> allotItemOffer();
  void allot();
  void onAllotted(const AppEvent::Allotted& allotted);

  WelfareItemInfo item_;  // the spoils that are handed out
  std::set<Id> chosenMembers_;
  int piecesEach_ = 1;  // how many of them each chosen member gets
  UIMoveBtn& slider_ = UIMoveBtn::on(find("slider"));
};

class LegionWelfareActivePanel : public BasicPanel {
 public:
  static constexpr auto NAME = "LegionWelfareActivePanel";
  explicit LegionWelfareActivePanel(const PanelPlace& place);

 private:
  struct MissionRow {
    Node& root;
    Node& icon = root.find("icon");
    Text& name = root.find("nameTxt");
    Text& reward = root.find("rewardTxt");
    Text& num = root.find("numTxt");
  };

  void onShowHandler() override;
  void askServer() { proxy<LegionWelfareProxy>().askWelfare(); }
  void refresh();
  void drawMission(MissionRow& row, const Row& mission);
  void onTake() { proxy<LegionWelfareProxy>().takeResources(); }
  void onGather();
  void onRanks();
};

class LegionWelfareActiveTipPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "LegionWelfareActiveTipPanel";
  explicit LegionWelfareActiveTipPanel(const PanelPlace& place);

 private:
  struct MemberRow {
    Node& root;
    Sprite& medal = root.find("medal");
    Text& rank = root.find("rankTxt");
    Text& name = root.find("nameTxt");
    Text& job = root.find("jobTxt");
    Text& value = root.find("valueTxt");
  };

  void onShowHandler() override;
  void refresh();
  void drawMember(MemberRow& row, const MemberActivityInfo& member);
};
