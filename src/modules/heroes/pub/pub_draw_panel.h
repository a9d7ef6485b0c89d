// A table of the tavern: nine covered cards, of which the player opens one, or all at once. The server knows what is on
// them. Banquets and feasts are the same game with other numbers and pictures.
//
// The open cards show what was won. Opening them is an effect of the queue (game/effect_queue_manager.h), so others,
// such as the introduction of a hero who was drawn, wait until the player has seen the last card.
#pragma once
#include "component/screen/page_of.h"
#include "component/widget/question.h"
#include "game/effect_turn.h"
#include "game/proxy/heroes/pub_proxy.h"
#include "game/winnings.h"

class PubDrawPanel : public BasicPanel {
 public:
  void breakOffDraw();  // breaks off a draw: what the player hasn't seen of it flies into his bag

 protected:
  PubDrawPanel(const PanelPlace& place, Pub pub);

 private:
  enum class State {
    Start,
    Picking,  // the player chooses the card for a single draw
    Opening,  // the answer is awaited, or cards open
    Done,     // all drawn cards are open; a tap begins anew
  };
  struct Card {
    Node& root;
    Node& cover = root.find("coverImg");
    Node& jar = root.find("coverImg/jar");
    Node& open = root.find("openCoverImg");
    Node& reward = root.find("openCoverImg/rewardImg");
    Node& doubled = root.find("openCoverImg/doubleImg");
    Node& flash = root.find("flash");
  };
  struct Price {
    Node& root;
    bool isNine = false;
    Sprite& icon = root.find("icon");
    Text& num = root.find("numTxt");
  };
  struct GoldPrice {
    int gold = 0;
    int discount = 10;  // what is left of the full price, in tenths
  };

  void onShowHandler() override;
  void onHideHandler() override { breakOffDraw(); }
  void setState(State state);
  void beginAnew();
  bool isGuided() const;
  bool isFree() const;
  void drawBar();
  void updatePrice(Price& price);  // and the offer of its button
  GoldPrice goldPrice(bool isNine) const;
  void onInfo(Pub pub);
  void onHistory(Pub pub);

  std::optional<Offer> drawOffer(bool isNine);
  Offer drawForTokensOffer(bool isNine);
  Offer drawForGoldOffer(bool isNine);
  Offer moreDrawsOffer(bool isNine) const;
  std::optional<Offer> openCardOffer(size_t card);
  void startPicking() { setState(State::Picking); }
  void buyToken();
  void drawNine();
  void onBought(const PubBought& answer);
  void onCard(size_t card);
  WinningsShown onDrawn(const PubOpened& answer);
  void awaitTurn();
  void openCards();
  void openNext();
  void onFlash(size_t cardIndex);
  void stopOpening();

  const Pub pub_;
  State state_{};
  size_t firstCard_ = 0;                   // the first card that opens
  std::vector<RewardItem> drawnRewards_;   // what is on the cards, from this one on
  Reveal reveal_;                          // what was won, until all cards are open
  size_t begunCount_ = 0, openCount_ = 0;  // how many of the drawn cards have begun to open, and are open
  EffectTurn effectTurn_;                  // of the opening cards, in the effect queue
  bool isDoubled_ = false;                 // the soldiers among the rewards were doubled

  std::vector<Card> cards_ = findNumbered<Card>("itemPanel/itemPanel", 9);
  Price onePrice_{find("bar/prices/one"), false};
  Price ninePrice_{find("bar/prices/nine"), true};
  Node& bar_ = find("bar");
  Node& prices_ = find("bar/prices");
  Node& hint_ = find("hint");
  Node& bigTouchPanel_ = find("bigTouchPanel");
  Node& shine_ = find("itemPanel/shine");
  Node& notices_ = find("notices");
  Button& oneBtn_ = find("bar/oneBtn");
  Button& nineBtn_ = find("bar/nineBtn");
  Button& freeBtn_ = find("bar/freeBtn");
};

using PubNorPanel = PageOf<PubDrawPanel, "PubNorPanel", Pub::BANQUET>;
using PubSpePanel = PageOf<PubDrawPanel, "PubSpePanel", Pub::FEAST>;
