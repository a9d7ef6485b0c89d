// A legion as others see it, with the way in: who leads it, who may join, and what it says of itself. If the player is
// choosing a vice legion for a city of his own legion, the button appoints this one instead.
//
//   module().show<UILegionInfo>(info);
#pragma once
#include "component/screen/basic_panel.h"
#include "game/proxy/legion/legion_proxy.h"

// What a player needs to join: "主公20级  战力60.0K", or 无 if everybody may.
std::string legionTerms(int level, int64_t capacity);
std::string legionJoinWay(int joinType);  // 自由加入 or 需要审批
// "第3名"; a new legion has no rank yet, nor has a player who has just joined one.
std::string legionRank(int rank);
// What stands in place of the name of a job that the legion hasn't named: 未命名, or the level that opens the job.
std::string unnamedJob(int customJob);
// Whether the legion is the vice legion of the city for which the player is choosing a new one.
bool isViceLegion(const LegionShortInfo& info);
// What the button beside a legion says that the player can do: 申请加入, 选为副盟 and so on.
std::string legionButtonText(const LegionShortInfo& info);
// How active its members are, as a light of 1 to 5; none for 0.
void showLegionActivity(Sprite& light, int oomph);

// A legion in a list.
struct LegionRow {
  Node& root;
  Sprite& medal = root.find("medal");
  Text& rank = root.find("rankTxt");
  Text& name = root.find("nameTxt");
  Text& level = root.find("levelTxt");
  Text& members = root.find("memberTxt");
  Text& power = root.find("powerTxt");
  void show(const LegionShortInfo& info);
};

class UILegionInfo : public BasicPanel {
 public:
  static constexpr auto NAME = "LegionApplyInfoPanel";
  explicit UILegionInfo(const PanelPlace& place);
  void setSubject(const LegionShortInfo& info);

 private:
  void showFacts(const LegionShortInfo& info);
  void onLegions();
  void onDetail(const LegionDetailInfo& detail);
  void showButton();
  void onApply();
  void appointVice();  // only while the player chooses a vice legion
  bool meetsTermsOrSay() const;

  LegionShortInfo info_;
  std::optional<LegionDetailInfo> detail_;  // none until the server has sent them
  Button& applyBtn_ = find("applyBtn");
};
