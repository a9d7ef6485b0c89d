// Energy for campaigns and crusade energy for attacks on the map: both grow back by themselves, are given away by an
// activity, and cost gold.
//
//   UICommand::showWaysToMore(CommandKind::ENERGY);
//   UICommand::askToBuy(CommandKind::ENERGY);         // the price alone, where the player is about to fight
//   UIBuyEnergy::show();                              // both, with their prices
#pragma once
#include "component/widget/question.h"
#include "component/widget/top_popup.h"
#include "platform/scene/text.h"

enum class CommandKind { ENERGY, CRUSADE_ENERGY };

class UICommand : public TopPopup {
 public:
  // Says so when no more can be bought today.
  static void showWaysToMore(CommandKind kind);
  static void askToBuy(CommandKind kind);
  static Offer offerOf(CommandKind kind);  // without a question: the player has read the price
  static int priceOf(CommandKind kind);    // below 0: no more can be bought today

  explicit UICommand(Node& layout);

 private:
  void fill(CommandKind kind);
  void draw();
  void update() override;
  std::optional<Offer> purchaseOffer() const { return offerOf(kind_); }
  void onGet();
  void showPlayerDetails();

  CommandKind kind_{};
  Text& priceTxt_ = find("row1/priceTxt");
  Text& getTxt_ = find("row2/getTxt");
  Text& growTxt_ = find("row3/growTxt");
};

class UIBuyEnergy : public TopPopup {
 public:
  enum Buttons { BUTTONS_TO_WAYS, BUTTONS_TO_BUY };  // whether the buttons open UICommand or buy at once
  static void show(Buttons buttons = BUTTONS_TO_WAYS);
  explicit UIBuyEnergy(Node& layout);

 private:
  void fill(Buttons buttons);
  void draw();
  void onWays(CommandKind kind);
  std::optional<Offer> purchaseOffer(CommandKind kind) const { return UICommand::offerOf(kind); }
  Buttons buttons_ = BUTTONS_TO_WAYS;
};
