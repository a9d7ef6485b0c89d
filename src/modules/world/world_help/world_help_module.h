// Teaches what there is to do on the world map: pages by topic, and three small shows.
#pragma once
#include "component/screen/screen_of.h"
#include "platform/scene/effect.h"

class WorldHelpPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "WorldHelpPanel";
  explicit WorldHelpPanel(const PanelPlace& place);

 private:
  enum Demo { ATTACK = 1, GATHER, HELP };
  struct Tab {
    Node& root;
    Text& name = root.find("nameLab");
  };
  void onShowHandler() override;
  void onHideHandler() override;

  // Pages.
  void updateGroup(int group, int page);
  void updateIcon();               // the dots that tell which page is open
  void updateCheckBox(int group);  // a tap on the tab of that group
  void dirBtnTouch(int step);
  void onSwipe(const TouchEvent& event);

  // Shows.
  void topBtnTouch(int demo);
  void showMap();
  void changEffect();  // begins the show
  void pauseFunc();    // at each mark of the show's effect
  void endEffect();

  int group_ = 1, page_ = 1, pages_ = 0;
  int demo_ = 0, step_ = 0;
  std::weak_ptr<Node> effect_;

  std::vector<Tab> tabs_ = each<Tab>("CheckBox_", 6);
  Node& effectNode_ = find("demo/effectNode");
  Sprite& target_ = find("demo/cityNode2");
  Sprite& iconImg_ = find("demo/iconImg");
  Sprite& stateImg_ = find("demo/stateImg");
};

using WorldHelpModule = PopupOf<WorldHelpPanel>;
