// The album of all kinds of advisers: those whom the player has are in colour.
#pragma once
#include "component/screen/screen_of.h"
#include "component/widget/gear/adviser_card.h"

class ConsigliereImgAllPanel final : public BasicPanel {
 public:
  static constexpr auto NAME = "ConsigliereImgAllPanel";
  explicit ConsigliereImgAllPanel(const PanelPlace& place);

 private:
  void onShowHandler() override;
  void drawCell(AdviserCell& cell, const Row& kind);
  void onAdviser(int typeId);
  ListView& list_ = find("list");
};

using ConsigliereImgModule = ScreenOf<ModuleShowType::LEFT, ConsigliereImgAllPanel>;
