// Advisers to choose from, or those who have just come.
#pragma once
#include "component/screen/basic_panel.h"
#include "game/proxy/gear/consigliere_proxy.h"
#include "platform/scene/button.h"

struct AdviserChoice {
  std::string title = {};       // empty: 选择军师
  std::vector<Id> chosen = {};  // who is ticked from the start
  std::vector<AdviserInfo> candidates = {};
  bool isResult = false;  // the candidates have just come, and the player can't tick any
  Handler<void(const std::vector<Id>&)> onChosen = {};
};

class ChoosePanel final : public BasicPanel {
 public:
  static constexpr auto NAME = "ChoosePanel";
  explicit ChoosePanel(const PanelPlace& place);
  void setSubject(const AdviserChoice& choice);

 private:
  struct Cell {
    Node& root;
    Sprite& head = root.find("head");
    Text& name = root.find("nameTxt");
    CheckBox& box = root.find("box");
  };
  void drawCell(Cell& cell, const AdviserInfo& adviser);
  void onTick(Id id);
  void onConfirm();

  AdviserChoice choice_;
  ListView& list_ = find("list");
};
