// Strengthens one piece of equipment with others, which are devoured.
#pragma once
#include <set>

#include "component/screen/basic_module.h"
#include "component/widget/level_bar.h"
#include "component/widget/question.h"
#include "game/proxy/gear/equip_proxy.h"

class EquipUpNewPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "EquipUpNewPanel";
  explicit EquipUpNewPanel(const PanelPlace& place);
  void setSubject(int64_t id);
  void chooseQualities(const std::set<int>& qualities);  // ticks all pieces of these qualities, and no others

 private:
  struct Cell {
    Node& root;
    Node& icon = root.find("icon");
    Text& exp = root.find("expTxt");
    Text& level = root.find("lvTxt");
    Node& mark = root.find("markImg");
  };
  void onShowHandler() override;
  void refresh();
  void onLevel(int reached);  // called for each level that the bar reaches on its way
  void playEquipLvUpEffect(int64_t strengthenedId);
  void onHideHandler() override { expBar_.stop(); }
  const EquipInfo* strengthenedPiece() const { return proxy<EquipProxy>().getSoldierById(pieceId_); }
  std::vector<EquipInfo> devourable() const;
  int expForNextLevel(int level) const;  // what the next level takes; 0 at the highest one
  void drawBonus(int level);
  void drawDevourable();
  void drawCell(Cell& cell, const EquipInfo& equip);
  void onPiece(int64_t id);
  void onChoose();
  std::optional<Offer> strengthenOffer() const;

  int64_t pieceId_ = 0;       // the piece that is strengthened
  std::set<int64_t> useids_;  // the ticked pieces, which it is to devour
  Node& icon_ = find("piece/icon");
  Text& name_ = find("piece/nameTxt");
  Text& bonusNow_ = find("piece/nowTxt");
  Text& bonusNext_ = find("piece/nextTxt");
  LevelBar expBar_{find("piece/expBar"), handler(this, &EquipUpNewPanel::expForNextLevel)};
  ListView& list_ = find("list");
  Text& totalExp_ = find("totalTxt");
  Button& chooseBtn_ = find("chooseBtn");
  Button& upBtn_ = find("upBtn");
};

// Chooses qualities of which all pieces are to be devoured.
class EquipQualityPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "EquipQualityPanel";
  explicit EquipQualityPanel(const PanelPlace& place);

 private:
  static constexpr int QUALITIES = 5;
  static constexpr int ALL = QUALITIES;  // the last choice, which ticks all others
  struct Choice {
    Node& root;
    CheckBox& box = root.find("box");
  };
  void onShowHandler() override;
  void onChoice(int choice);
  void onOk();

  std::vector<Choice> choices_ = findNumbered<Choice>("choice", QUALITIES + 1);
  Button& okBtn_ = find("okBtn");
};
