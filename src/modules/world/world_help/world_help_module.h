// Teaches what there is to do on the world map: pages by topic, and three small shows.
#pragma once
#include "component/screen/screen_of.h"
#include "platform/scene/effect.h"

class WorldHelpPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "WorldHelpPanel";
  explicit WorldHelpPanel(const PanelPlace& place);

 private:
  enum Demo { ATTACK = 1, GATHER, HELP };  // the shows; the layout's buttons are numbered like them
  struct Tab {
    Node& root;
    Text& name = root.find("nameLab");
  };
  void onShowHandler() override;
  void onHideHandler() override;

  // Pages.
  void updateGroup(int group, int page);
  void updateIcon();               // draws the dots that tell which page is open
  void updateCheckBox(int group);  // the tab of that group was tapped
  void dirBtnTouch(int step);      // turns to the next page (1) or the one before (-1)
  void onSwipe(const TouchEvent& event);

  // Shows.
  void topBtnTouch(int demo);  // the button of that show was tapped
  void showMap();
  void changEffect();  // begins the show
  void pauseFunc();    // called at each mark of the show's effect
  void endEffect();

  int group_ = 1, page_ = 1, pageCount_ = 0;
  int demo_ = 0, step_ = 0;  // demo_ is 0 while the screen is closed
  std::weak_ptr<Node> effect_;

  std::vector<Tab> tabs_ = findNumbered<Tab>("CheckBox_", 6);
  Node& effectNode_ = find("demo/effectNode");
  Sprite& target_ = find("demo/cityNode2");
  Sprite& iconImg_ = find("demo/iconImg");
  Sprite& stateImg_ = find("demo/stateImg");
};

using WorldHelpModule = PopupOf<WorldHelpPanel>;
