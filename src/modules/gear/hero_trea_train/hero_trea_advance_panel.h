// Raises the slot of a treasure. Every attempt costs materials; a failed one adds to the wish, a bar that brings the
// next step closer.
#pragma once
#include "component/widget/cost_icons.h"
#include "component/widget/question.h"
#include "modules/gear/hero_trea_train/treasure_tab.h"
#include "platform/scene/button.h"

class HeroTreaAdvancePanel final : public TreasureTab {
 public:
  static constexpr auto NAME = "HeroTreaAdvancePanel";
  explicit HeroTreaAdvancePanel(const PanelPlace& place);
  void updateView();

 private:
  // How far a slot has risen.
  struct Step {
    int64_t treasure = 0;
    int level = 0, wish = 0;
    int full = 0;  // the wish that fills the bar; 0 at the highest level
  };
  void advanceSuccess(int attempts) { attempts_ = attempts; }
  void updateMaterials();
  void onShowHandler() override;
  void onEffectsEnded() override;
  Step step(const TreasureInfo& treasure) const;
  void drawFacts(const TreasureInfo& treasure);
  void drawBar(int wish, int full);
  void drawStep();
  void rise(const Step& from);
  void countUp();
  void onCountedUp();
  void playWish();
  void onWished() { isWishing_ = false; }
  std::optional<Offer> advanceOffer(bool goesOn) const;  // goesOn: one attempt after another

  Step step_;                // what the model says of the slot
  int wish_ = 0, full_ = 0;  // what the bar shows; it may still have to count up to step_
  int left_ = 0;             // how far it still has to count
  int attempts_ = 0;         // how many attempts the last success took
  bool isWishing_ = false;   // the light of a failed attempt still glows
  Node& facts_ = find("facts");
  Node& materials_ = find("materials");
  Node& fullImg_ = find("fullImg");
  Text& info_ = find("infoTxt");
  ProgressBar& bar_ = find("wishBar/bar");
  CostIcons costs_{materials_, 3};
};
