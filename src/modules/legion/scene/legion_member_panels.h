// The members of the legion, and what its leader and his deputies decide about them.
#pragma once
#include "component/widget/question.h"
#include "component/widget/ui_radio_group.h"
#include "game/proxy/legion/legion_proxy.h"
#include "modules/legion/scene/legion_scene_module.h"

class LegionSceneMemberPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "LegionSceneMemberPanel";
  explicit LegionSceneMemberPanel(const PanelPlace& place);
  void onLeave();  // asks whether to leave the legion or, for its leader, to dissolve it

 private:
  struct Line {
    Node& root;
    Node& own = root.find("own");
    Sprite& medal = root.find("medal");
    Text& rank = root.find("rankTxt");
    Text& name = root.find("nameTxt");
    Text& job = root.find("jobTxt");
    Text& level = root.find("levelTxt");
    Text& week = root.find("weekTxt");
    Text& power = root.find("powerTxt");
  };

  void onShowHandler() override { refresh(); }
  void refresh();
  void drawMember(Line& line, const LegionMemberInfo& member);
  void onMember(Id memberId);
  bool canBeDissolved() const;
  std::optional<Offer> leaveLegionOffer() const;
  std::optional<Offer> dissolveLegionOffer() const;
  void onApplications();

  ListView& list_ = find("list");
  Button& leaveBtn_ = find("foot/leaveBtn");
  Button& applyBtn_ = find("foot/applyBtn");
};

class LegionSceneMemberInfoPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "LegionSceneMemberInfoPanel";
  explicit LegionSceneMemberInfoPanel(const PanelPlace& place);
  void setSubject(Id memberId);

 private:
  enum Action { MAIL, CHAT, JOB, EXPEL, HAND_OVER, LEAVE, ACTION_COUNT };

  void refresh();
  void onAction(int action);
  void onJob();
  static bool isAllowed(Action action, const LegionMemberInfo& member);
  std::optional<Offer> expelOrHandOverOffer(Action action);
  void expelOrHandOver(Action action);

  Id memberId_;
  int jobAtStart_ = 0;  // the member's job when the card was opened
};

class LegionSceneApprovePanel : public BasicPanel {
 public:
  static constexpr auto NAME = "LegionSceneApprovePanel";
  explicit LegionSceneApprovePanel(const PanelPlace& place);

 private:
  struct Line {
    Node& root;
    Text& name = root.find("nameTxt");
    Text& info = root.find("infoTxt");
    Node& yes = root.find("yesBtn");
    Node& no = root.find("noBtn");
  };

  void onShowHandler() override;
  void askServer() { proxy<LegionProxy>().askApplications(); }
  void refresh();
  void drawApplication(Line& line, const LegionApplyInfo& application);
  void onAccept(Id playerId) { proxy<LegionProxy>().accept(playerId); }
  void onRefuse(Id playerId) { proxy<LegionProxy>().refuse(playerId); }
  std::vector<int64_t> applicantIds() const;
  void onRefuseAll();
};

class LegionSceneSetJobPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "LegionSceneSetJobPanel";
  explicit LegionSceneSetJobPanel(const PanelPlace& place);
  void setSubject(Id memberId);

 private:
  void updateSureButton();
  void onSure();
  void closeIfOutdated();
  std::vector<CheckBox*> jobBoxes();

  Id memberId_;
  int jobAtStart_ = 0;  // the member's job when the popup was opened
  UIRadioGroup jobs_{jobBoxes()};
};
