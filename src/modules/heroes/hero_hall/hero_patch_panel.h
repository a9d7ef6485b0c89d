// The pieces that the player holds. Enough of one kind make a hero.
#pragma once
#include "component/screen/basic_panel.h"
#include "component/widget/question.h"
#include "game/proxy/heroes/hero_proxy.h"
#include "platform/scene/button.h"

class HeroPatchPanel final : public BasicPanel {
 public:
  static constexpr auto NAME = "HeroPatchPanel";
  explicit HeroPatchPanel(const PanelPlace& place) : BasicPanel(place) {
    listen(AppEvent::PROXY_HEROPIECE_UPDATE_INFO, &HeroPatchPanel::onShowHandler);
  }

 private:
  struct Piece {
    int id = 0, num = 0;  // the kind, and how many of it the player has
  };
  struct Cell {
    Node& root;
    Node& icon = root.find("icon");
    Text& name = root.find("nameTxt");
    Text& desc = root.find("descTxt");
    Button& recruit = root.find("recruitBtn");
    Button& get = root.find("getBtn");
  };
  void onShowHandler() override;
  void onAfterActionHandler() override { onShowHandler(); }
  void drawCell(Cell& cell, const Piece& piece);
  void onPiece(int pieceId);
  std::optional<Offer> recruitOffer(int pieceId) const;
  void onGet(int pieceId);

  ListView& list_ = find("patchListView");
};
