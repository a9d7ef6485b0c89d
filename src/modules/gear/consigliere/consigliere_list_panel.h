// All advisers of the player, three in a row.
#pragma once
#include "component/screen/basic_panel.h"
#include "component/widget/gear/adviser_card.h"
#include "game/proxy/gear/consigliere_proxy.h"

class ConsigliereListPanel final : public BasicPanel {
 public:
  static constexpr auto NAME = "ConsigliereListPanel";
  explicit ConsigliereListPanel(const PanelPlace& place);

 private:
  void onShowHandler() override { updateView(); }
  void drawCell(AdviserCell& cell, const AdviserInfo& adviser);
  void onAdviser(Id id);
  void onStarUp(Id id);
  void onResolve(Id id);
  void onShare(Id id, const Tap& tap);
  void onAlbum();
  void onResolveMany();
  void onAdvance();
  void updateView();
  ListView& list_ = find("list");
};
