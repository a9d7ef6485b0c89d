// Chooses who is to stand on an empty post of a team: a kind of soldier, and how many of it.
//
//   module().show<UITeamMessPanel>(SoldierChoice{handler(this, &X::free), cap, handler(this, &X::onChosen)});
#pragma once
#include "component/screen/basic_panel.h"
#include "component/widget/ui_move_btn.h"
#include "game/proxy/army/soldier_proxy.h"

class Sprite;

struct SoldierChoice {
  Handler<std::vector<SoldierInfo>()> free;  // yields the soldiers that can stand there now
  int cap = 0;                               // how many men the post holds
  Handler<void(const SoldierInfo&)> onChosen = {};
};

class UITeamMessPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "UITeamMessPanel";
  explicit UITeamMessPanel(const PanelPlace& place);
  void setSubject(const SoldierChoice& subject);

 private:
  struct Cell {
    Node& root;
    Sprite& person = root.find("person");
    Text& name = root.find("nameTxt");
    Text& rest = root.find("restTxt");
    Node& chosen = root.find("selectImg");
  };
  void onShowHandler() override;
  void refresh();
  void drawCell(Cell& cell, const SoldierInfo& soldiers);
  void choose(int typeId);
  void onCount(int count);
  void onSure();

  SoldierChoice subject_;
  std::vector<SoldierInfo> freeSoldiers_;
  SoldierInfo chosen_;
  ListView& list_ = find("listView");
  Text& useCount_ = find("useCount");
  UIMoveBtn& slider_ = UIMoveBtn::on(find("slider"));
};
