// The tree of the war books: a row for each class of talents. Lines join each talent with those that it needs.
#pragma once
#include "component/screen/basic_panel.h"
#include "component/widget/question.h"
#include "modules/player/person_info/talent.h"
#include "platform/scene/effect.h"

class PersonInfoTalentPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "PersonInfoTalentPanel";
  explicit PersonInfoTalentPanel(const PanelPlace& place);

 private:
  struct Cell {
    Node& root;
    Sprite& icon = root.find("icon");
    Sprite& frame = root.find("frame");
    Text& name = root.find("nameTxt");
    Text& level = root.find("lvTxt");
    Effect& used = root.find("used");
  };
  void onShowHandler() override {
    wasDrawn_ = false;
    refresh();
  }
  void buildTree();
  void refresh();
  void drawTalent(Cell& cell, const Talent& talent);
  void joinTalents(const Node& from, const Node& to, bool isLit);
  void showTalentTip(int id);
  bool isAnyLearnt() const;
  std::optional<Offer> resetOffer() const;
  void showHelp();

  ListView& list_ = find("list");
  Node* tree_ = nullptr;        // holds all rows, since joints reach from one to the next
  std::map<int, Node*> cells_;  // by the ids of the talents
  std::vector<Node*> joints_;
  // Whether the tree was drawn since the page was opened. A talent that comes into use from then on gets an effect.
  bool wasDrawn_ = false;
};
