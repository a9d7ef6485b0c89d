// The bonuses that a fight may have, and which of them are in force.
//
//   module().show<UIShowFightBuff>(FightBuffs{{{"攻击 +10%", 3}, {"防御 +5%", 4}}, {3}});
#pragma once
#include "component/screen/basic_panel.h"

struct FightBuffs {
  struct Line {
    std::string str;
    int fightBuffId = 0;
  };
  std::vector<Line> lines;
  std::vector<int> inForce;  // their ids
};

class UIShowFightBuff final : public BasicPanel {
 public:
  static constexpr auto NAME = "UIShowFightBuff";
  explicit UIShowFightBuff(const PanelPlace& place);
  void setSubject(const FightBuffs& buffs);

 private:
  struct Row {
    Node& root;
    Text& str = root.find("strTxt");
  };
  void draw(Row& row, const FightBuffs::Line& line);
  std::vector<int> inForce_;
  ListView& listView_ = find("listView");
};
