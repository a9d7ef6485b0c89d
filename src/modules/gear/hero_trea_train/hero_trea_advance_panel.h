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
  // How far the slot of a treasure has risen.
  struct SlotState {
    int64_t treasureId = 0;
    int level = 0, wish = 0;
    int full = 0;  // the wish that fills the bar; 0 at the highest level
  };
  void advanceSuccess(int attempts) { attempts_ = attempts; }
  void updateMaterials();
  void onShowHandler() override;
  void onEffectsEnded() override;
  SlotState getSlotState(const TreasureInfo& treasure) const;
  void drawFacts(const TreasureInfo& treasure);
  void drawBar(int wish, int full);
  void drawSlot();
  void showRise(const SlotState& former);
  void countUp();
  void onCountedUp();
  void playWishLight();
  void onWishLightEnded() { isWishLightOn_ = false; }
  std::optional<Offer> advanceOffer(bool isRepeated) const;  // isRepeated: one attempt after another

  SlotState slot_;                     // as the model knows it
  int shownWish_ = 0, shownFull_ = 0;  // what the bar shows; it may still have to count up to `slot_`
  int pointsToCount_ = 0;              // how far it still has to count
  int attempts_ = 0;                   // how many attempts the last success took
  bool isWishLightOn_ = false;         // the light of a failed attempt still glows
  Node& facts_ = find("facts");
  Node& materials_ = find("materials");
  Node& fullImg_ = find("fullImg");
  Text& info_ = find("infoTxt");
  ProgressBar& bar_ = find("wishBar/bar");
  CostIcons costs_{materials_, 3};
};
