// The heroes of one quality as cards in a circle, with what there is to tell about the one in the middle. Fingers and
// arrows turn it. Only the cards that can be seen exist; whoever comes into view gets the one that has left it.
#pragma once
#include "component/screen/page_of.h"
#include "framework/table.h"

struct TouchEvent;

class HeroColorPanel : public BasicPanel {
 protected:
  HeroColorPanel(const PanelPlace& place, int color);

 private:
  struct Card {
    Node& root;
    std::optional<int> place = {};  // the place in the circle of the hero that it shows
    bool isLit = false;             // shines in the colour of its quality, as only the one in the middle does
  };
  void onShowHandler() override;
  void onHideHandler() override { restPlace_ = 0; }
  void onAfterActionHandler() override { stage_.setVisible(true); }
  int heroCount() const { return int(heroes_.size()); }
  const Row& heroAt(int place) const;
  void turnTo(float place);
  void drawCard(Card& card, int place, bool isLit);
  void glideTo(int place);
  void leaf(int direction);  // to the next hero, or with -1 to the one before
  void onArrow(int direction);
  FollowsFinger onSwipe(const TouchEvent& event);
  void updateBottomPanel();

  std::vector<Row> heroes_;
  // Places of the circle count on beyond both ends of the list of heroes, which begins anew there.
  float middlePlace_ = 0;        // lies between two places while the circle turns
  int restPlace_ = 0;            // the place in the middle when the circle rests
  bool isArrowTurning_ = false;  // an arrow turns the circle, and no arrow answers until it rests
  Node& stage_ = find("stage");
  Node& leftBtn_ = find("leftBtn");
  Node& rightBtn_ = find("rightBtn");
  std::vector<Card> cards_ = findNumbered<Card>("stage/card", 5);
};

using HeroWhitePanel = PageOf<HeroColorPanel, "HeroWhitePanel", 1>;
using HeroGreenPanel = PageOf<HeroColorPanel, "HeroGreenPanel", 2>;
using HeroBluePanel = PageOf<HeroColorPanel, "HeroBluePanel", 3>;
using HeroVioletPanel = PageOf<HeroColorPanel, "HeroVioletPanel", 4>;
