// Where the barracks and the drill ground get their orders: an arm, its grade and a count. In the workshop the same tab
// lists what can be made.
#pragma once
#include "component/widget/question.h"
#include "component/widget/ui_move_btn.h"
#include "modules/city/barrack/recruit_wheel.h"
#include "modules/city/production_module.h"

class BarrackRecruitPanel : public ProductionPanel {
 public:
  static constexpr auto NAME = "BarrackRecruitPanel";
  explicit BarrackRecruitPanel(const PanelPlace& place);

 private:
  static constexpr int gradeCount = 6;
  struct Choice {
    int arm = 1, grade = 1;
    // The row of ArmKindsConfig. The row before it is the grade below.
    int soldierId() const { return arm * 100 + grade; }
  };
  struct GradeButton {
    Node& root;
    Sprite& icon = root.find("icon");
    Node& lock = root.find("lock");
    Node& chosen = root.find("chosen");
    Node& task = root.find("taskImg");
    Text& source = root.find("sourceTxt");  // soldiers of the grade below, who can be retrained
  };
  struct Cost {
    Node& root;
    Sprite& icon = root.find("icon");
    Text& num = root.find("numTxt");
  };
  struct ProductRow {  // in the workshop
    Node& root;
    Node& icon = root.find("icon");
    Text& name = root.find("nameTxt");
    Text& owned = root.find("heldTxt");
    Node& clock = root.find("clockImg");
    Text& time = root.find("timeTxt");
    Text& missing = root.find("whyTxt");
    Button& makeBtn = root.find("makeBtn");
  };

  void refresh() override;
  void onHideHandler() override {
    building_.reset();
    guideCount_.reset();
    sliderSoldierId_ = 0;
  }
  bool isDrillGround() const { return building_->buildingType == BuildingTypeConfig::REFORM; }
  // The drill ground makes soldiers out of those of the grade below, so it has none of the first grade.
  int lowestGrade() const { return isDrillGround() ? 2 : 1; }
  // Whether this building can make the product, a kind of soldiers or an item, and if not, what is missing.
  BuildingProxy::Condition conditionFor(int product) const;

  void onArm(int arm);
  void onGrade(int grade);
  void choose(Choice choice);
  std::optional<Choice> choiceForTask(Row task) const;
  void updateAffordable();
  void showGrades();
  void updateSoldier();  // the chosen soldier, and the slider and the button to order him
  void showCosts();
  void onCountChanged(int count);
  void onInfo();
  void onDetail();
  void onComment();

  struct Order {
    int soldierId = 0;
    int count = 0;
    // Only the soldiers are compared, so a tap counts even if the number changes under the finger (Handler::meansSame).
    bool operator==(const Order& o) const { return soldierId == o.soldierId; }
  };
  std::optional<Offer> newOrderOffer(const Order& order);
  void recruit(const Order& order);
  void onOrdered(const AcceptedOrder& order);

  void drawProduct(ProductRow& row, const Row& product);
  void onProduct(const Row& product);

  Building building_;
  Choice choice_;
  std::array<int, RecruitWheel::armCount> shownGrades_{};  // the grade of each arm on the wheel
  std::map<int, Choice> lastChoices_;                      // the key is the building's type
  std::optional<int> guideCount_;                          // how many soldiers the guide wants the player to order
  std::vector<RewardItem> unitPrice_;                      // the price of one soldier
  int count_ = 1;                                          // what the slider is set to
  int sliderSoldierId_ = 0;                                // the soldiers that the slider was set up for; 0: none yet

  Node& army_ = find("army");
  ListView& itemList_ = find("itemList");
  RecruitWheel& wheel_ = RecruitWheel::on(find("army/stage/wheel"));
  std::vector<GradeButton> gradeButtons_ = findNumbered<GradeButton>("army/grades/grade", gradeCount);
  Text& nameTxt_ = find("army/info/nameTxt");
  Text& heldTxt_ = find("army/info/heldTxt");
  Text& fightTxt_ = find("army/info/fightTxt");  // the fighting power of one soldier
  Text& hpTxt_ = find("army/info/hpTxt");
  Text& atkTxt_ = find("army/info/atkTxt");
  Text& loadTxt_ = find("army/info/loadTxt");
  std::vector<Cost> costs_ = findNumbered<Cost>("army/costs/cost", 5);
  Text& timeTxt_ = find("army/timeTxt");
  Text& countTxt_ = find("army/countTxt");
  Button& recruitBtn_ = find("army/recruitBtn");
  UIMoveBtn& slider_ = UIMoveBtn::on(find("army/slider"));
};
