// The forge. All that can be won lies around it, flies in when the player forges, and what he has won flies out.
#pragma once
#include "modules/events/parts_god/parts_god_module.h"

class PartsGodCreateMainPanel : public ActivityPanel {
 public:
  static constexpr auto NAME = "PartsGodCreateMainPanel";
  explicit PartsGodCreateMainPanel(const PanelPlace& place);

 private:
  static constexpr int PRIZES = 20, MOST_WON = 10;
  struct Cell {
    Node& root;
    Node& icon = root.find("icon");
    Sprite& flash = root.find("flash");
    Text& name = root.find("nameTxt");
    Vec2 home = root.position();
    float scale = root.scale();
  };
  WinningsShown onForged(const Forged& forged);
  void showButtons();
  void startAnew() override;
  void onShowHandler() override;
  void resetBoard();  // shows all that can be won, as before a forging
  void fillCell(Cell& cell, const RewardItem& prize, int points);
  void revealPrizes();
  void onAllFlownOut();
  void flyOut(Cell& cell, float delay);
  void onFlownOut(Cell& cell);
  std::optional<Offer> forgeOffer(ForgingProxy::Type type) const;
  void onSure();
  void onInfo();

  Forged forged_;
  Node& forgePlace_ = find("hearth/forge");
  std::vector<Cell> prizeCells_ = findNumbered<Cell>("prizes/cell", PRIZES);
  std::vector<Cell> wonCells_ = findNumbered<Cell>("won/cell", MOST_WON);
  Cell singleWonCell_{find("won/big")};  // for the prize of a single forging
  Node& prizeGrid_ = find("prizes");
  Node& buttons_ = find("buttons");
  Button& freeBtn_ = find("buttons/freeBtn");
  Button& oneBtn_ = find("buttons/oneBtn");
  Button& tenBtn_ = find("buttons/tenBtn");
  Button& sureBtn_ = find("sureBtn");
};
