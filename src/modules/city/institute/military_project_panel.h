// The cards of the four arms, as a ring of pages. Below them stands what the next step of the arm in front takes and
// what it brings.
#pragma once
#include "component/screen/basic_panel.h"
#include "component/widget/question.h"
#include "framework/table.h"
#include "modules/city/institute/arm_card.h"
#include "platform/scene/page_view.h"

struct RewardItem;

class MilitaryProjectPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "MilitaryProjectPanel";
  // The arm on each page, as `type` in ArmKindsConfig: sabres, cavalry, spears, bows.
  static constexpr int arms[] = {2, 1, 3, 4};
  explicit MilitaryProjectPanel(const PanelPlace& place);

 private:
  // What keeps the player from the next step, apart from its materials, which the server counts.
  struct Refusal {
    std::string requirements = {};
    int tip = 0;  // the number of the text that a tap shows; 0: nothing keeps him from it
  };
  struct Step {
    Row row;  // none: the arm has its last level and rank
    bool isRank = false;
    Refusal refusal() const { return isRank ? rankRefusal(row) : levelRefusal(row); }
  };
  struct Attribute {
    Node& root;
    Sprite& icon = root.find("dot");
    Text& name = root.find("nameTxt");
    Text& total = root.find("totalTxt");
    Node& arrow = root.find("arrow");
    Text& gain = root.find("gainTxt");
    Node& light = root.find("light");
    int id = 0;
  };
  struct Material {
    Node& root;
    Node& icon = root.find("icon");
    Text& name = root.find("nameTxt");
    Text& num = root.find("numTxt");
  };

  void onUpdateProjecePanel(const MilitaryStep& step);  // the server has confirmed the step
  void onShowHandler() override;
  void onHideHandler() override;
  void onAfterActionHandler() override;
  void onPageTurned();
  void turnPages(int pages);  // -1: one page to the left
  int arm() const;
  ArmCard& card(int page);

  Step nextStep() const;
  void showNextStep();
  void showAttributes();
  void flashAttributes();
  void drawMaterial(Material& cell, const RewardItem& cost);
  static Refusal levelRefusal(Row level);
  static Refusal rankRefusal(Row rank);
  std::optional<Offer> nextStepOffer() const;
  void onLastCtrlBtn();
  void endScene();

  Node& mainPanel_ = find("mainPanel");
  PageView& pages_ = find("mainPanel/pageView");
  Node& veil_ = find("mainPanel/veil");  // takes touches while the scene of a step plays
  Node& reinforceBtn_ = find("mainPanel/reinforceBtn");
  Text& needsTxt_ = find("mainPanel/showTxt");
  Text& maxRankTxt_ = find("mainPanel/materialPanel/maxRankTxt");
  ListView& materials_ = find("mainPanel/materialPanel/listView");
  // Where lastCtrlBtn stands while the button for the next step is beside it.
  const float lastCtrlBtnX_ = find("mainPanel/lastCtrlBtn")->x();
  Text& lastCtrlTxt_ = find("mainPanel/lastCtrlBtn/lastCtrlTxt");
  Text& nextCtrlTxt_ = find("mainPanel/lastCtrlBtn/nextCtrlTxt");
  std::vector<Attribute> attributes_ = findNumbered<Attribute>("mainPanel/attributePanel/attr", 4);
};
