// Advisers to choose from, or those who have just come.
#pragma once
#include "component/screen/basic_panel.h"
#include "game/proxy/gear/consigliere_proxy.h"
#include "platform/scene/button.h"

struct AdviserChoice {
  std::string title = {};  // empty: the usual one
  std::vector<Id> chosen = {};
  std::vector<AdviserInfo> candidates = {};
  bool isResult = false;  // nobody is to be chosen
  Handler<void(const std::vector<Id>&)> onChosen = {};
};

class ChoosePanel final : public BasicPanel {
 public:
  static constexpr auto NAME = "ChoosePanel";
  explicit ChoosePanel(const PanelPlace& place);
  void onShow(const AdviserChoice& choice);

 private:
  struct Cell {
    Node& root;
    Sprite& head = root.find("head");
    Text& name = root.find("nameTxt");
    CheckBox& box = root.find("box");
  };
  struct Line {
    Node& root;
    Cell cells[3] = {{root.find("cell1")}, {root.find("cell2")}, {root.find("cell3")}};
  };
  void drawLine(Line& line, const std::vector<AdviserInfo>& advisers, int index);
  void onTick(Id id);
  void onConfirm();

  AdviserChoice choice_;
  ListView& list = find("list");
};
