// What the next star gives a hero, and what it costs. Super pieces, which belong to no hero, may stand in for his own.
#pragma once
#include "component/screen/basic_panel.h"
#include "component/widget/cost_icons.h"
#include "component/widget/question.h"
#include "game/proxy/heroes/hero_proxy.h"

class HeroStarUpPanel final : public BasicPanel {
 public:
  static constexpr auto NAME = "HeroStarUpPanel";
  explicit HeroStarUpPanel(const PanelPlace& place);

 private:
  void starUpSuccess();  // called at every change of heroes and goods, since he may have got a star
  void onShowHandler() override;
  void onHideHandler() override;
  void draw();
  void drawCosts(const HeroInfo& hero, const Row& nextStar);
  void onSuperPieces(bool isTicked);  // they are to stand in for the hero's own
  std::optional<Offer> nextStarOffer() const;
  void tellWherePiecesAre() const;

  int missingPieces_ = 0;     // pieces of his own that the hero still needs
  bool needsPieces_ = false;  // the next star costs some, whether the player has them or not

  // The hero as the player sees him. If the same one has more stars at the next change, that is celebrated.
  int64_t shownHeroDbId_ = 0;
  int shownStar_ = 0;
  bool isCelebrating_ = false;  // his last star is being celebrated

  Node& price_ = find("price");
  Node& topImg_ = find("topImg");
  Node& superPieces_ = find("price/instead");
  Node& arrow_ = find("price/arrow");
  CheckBox& superPiecesBox_ = find("price/insteadBox");
  CostIcons costs_{price_, 5};
};
