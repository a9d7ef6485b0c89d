// The heroes of one quality as cards in a circle, with what there is to tell about the one in the middle. Fingers and
// arrows turn it. Only the cards that can be seen exist; whoever comes into view gets the one that has left it.
#pragma once
#include "component/screen/basic_panel.h"
#include "framework/table.h"

struct TouchEvent;

class HeroColorPanel : public BasicPanel {
 protected:
  HeroColorPanel(const PanelPlace& place, int color);

 private:
  struct Card {
    Node& root;
    std::optional<int> place = {};  // in the circle, of the hero that it shows
    bool isLit = false;
  };
  void onShowHandler() override;
  void onAfterActionHandler() override { stage.setVisible(true); }
  int count() const { return int(heroes_.size()); }
  const Row& hero(int place) const;
  void turnTo(float place);
  void drawCard(Card& card, int place, bool isLit);
  void glideTo(int place);
  void step(int by);
  void onArrow(int by);
  bool onSwipe(const TouchEvent& event);
  void updateBottomPanel();

  std::vector<Row> heroes_;
  float at_ = 0;           // the place in the middle. The circle goes on beyond both ends of the list
  int centre_ = 0;         // where it rests, or is about to
  bool isLocked_ = false;  // while an arrow turns it
  Node& stage = find("stage");
  std::vector<Card> cards = each<Card>("stage/card", 5);
};

class HeroWhitePanel final : public HeroColorPanel {
 public:
  static constexpr auto NAME = "HeroWhitePanel";
  explicit HeroWhitePanel(const PanelPlace& place) : HeroColorPanel(place, 1) {}
};
class HeroGreenPanel final : public HeroColorPanel {
 public:
  static constexpr auto NAME = "HeroGreenPanel";
  explicit HeroGreenPanel(const PanelPlace& place) : HeroColorPanel(place, 2) {}
};
class HeroBluePanel final : public HeroColorPanel {
 public:
  static constexpr auto NAME = "HeroBluePanel";
  explicit HeroBluePanel(const PanelPlace& place) : HeroColorPanel(place, 3) {}
};
class HeroVioletPanel final : public HeroColorPanel {
 public:
  static constexpr auto NAME = "HeroVioletPanel";
  explicit HeroVioletPanel(const PanelPlace& place) : HeroColorPanel(place, 4) {}
};
