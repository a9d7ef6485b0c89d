// The posts of the interior (`Foreign` in names): who holds them, and who could.
#pragma once
#include "component/screen/basic_panel.h"
#include "game/proxy/gear/consigliere_proxy.h"

class ConsigliereForeignPanel final : public BasicPanel {
 public:
  static constexpr auto NAME = "ConsigliereForeignPanel";
  explicit ConsigliereForeignPanel(const PanelPlace& place);

 private:
  struct Post {
    Node& root;
    Node& card = root.find("card");
    Node& locked = root.find("locked");
    Node& selected = root.find("selected");
    Node& relieve = root.find("relieveBtn");
    Node& benefit = root.find("benefit");  // a picture of what the post improves, where a holder's card would be
    Text& info = root.find("infoTxt");
    Text& lock = root.find("locked/lockTxt");
  };
  struct Candidate {
    Node& root;
    Node& icon = root.find("icon");
    Node& stars = root.find("stars");
    Text& name = root.find("nameTxt");
    Text& value = root.find("valueTxt");
  };
  static constexpr int postCount = 9;
  void updateForeign();  // the posts and, while they are shown, the candidates
  void onShowHandler() override { updateForeign(); }
  void onHideHandler() override { deselect(); }
  void deselect();
  void drawPost(int post);
  void drawCandidates();
  void drawCandidate(Candidate& cell, const AdviserInfo& adviser);
  void select(int post);
  void openPane();
  void onPost(int post);
  void onCloseArea() { select(0); }
  void onAppoint(Id adviser);
  void onRelieve(int post);

  int selected_ = 0;  // the post whose candidates are shown; 0: none
  std::vector<Post> posts_ = findNumbered<Post>("grid/post", postCount);
  Node& closeArea_ = find("grid/beside");  // a tap beside the chosen post and its candidates closes them
  Node& pane_ = find("grid/pane");         // the candidates
  ListView& list_ = pane_.find("list");
};
