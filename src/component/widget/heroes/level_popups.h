// Formations and war arts rise alike: a popup shows what the next level gives and costs, or, at the highest one, what
// there is.
#pragma once
#include <map>

#include "component/screen/basic_panel.h"
#include "component/widget/cost_icons.h"
#include "component/widget/question.h"
#include "framework/table.h"

struct LevelledArt {
  OfferKey key;  // tells this art from others (Offer::key)
  std::string picture, name, info;
  int level = 0;
  Row now, next;      // the rows of this level and the next one
  double factor = 1;  // how many men gain by it (LevelGains)
};

class LevelUpPopup : public BasicPanel {
 protected:
  LevelUpPopup(const PanelPlace& place, const std::string& title, int questionText);
  void draw(const LevelledArt& art, const Handler<void()>& raise);

 private:
  std::optional<Offer> nextLevelOffer() const { return nextLevel_; }

  // The text that is asked before gold pays for missing goods.
  int questionText_;
  std::optional<Offer> nextLevel_;
  CostIcons costs_{getPanelRoot(), 4};
};

class TopLevelPopup : public BasicPanel {
 protected:
  TopLevelPopup(const PanelPlace& place, const std::string& title);
  void draw(const LevelledArt& art);

 private:
  void onSure() { hide(); }
};
