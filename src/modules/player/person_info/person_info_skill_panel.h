// The skills that the player has learnt for his soldiers. Each level costs books, and gold pays for missing ones.
#pragma once
#include "component/screen/basic_panel.h"
#include "component/widget/question.h"
#include "component/widget/ui_tip.h"
#include "framework/table.h"

class PersonInfoSkillPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "PersonInfoSkillPanel";
  explicit PersonInfoSkillPanel(const PanelPlace& place);

 private:
  struct Line {
    Node& root;
    Node& icon = root.find("icon");
    Text& name = root.find("nameTxt");
    Text& level = root.find("lvTxt");
    Text& info = root.find("infoTxt");
    Text& cost = root.find("costTxt");
    Node& book = root.find("book");
    Button& up = root.find("upBtn");
  };
  void refresh();
  void onShowHandler() override { refresh(); }
  void drawSkill(Line& line, const Row& skill, int index);
  void onSkillsChanged(int raisedId);  // 0: all of them
  void showRaised(const Row& skill, Node* line);
  void showSkillTip(const Row& skill);
  UITip::Content skillTip(const Row& skill) const;
  std::optional<Offer> nextLevelOffer(int skillId) const;
  std::optional<Offer> resetOffer() const;
  void openShop();

  ListView& list_ = find("list");
  Text& booksTxt_ = find("foot/numTxt");
};
