// Draws equipment for generals. The kinds of draws lie beside each other like cards that the player turns to the front.
#pragma once
#include "component/screen/basic_module.h"
#include "component/widget/question.h"
#include "game/proxy/gear/lottery_proxy.h"
#include "game/winnings.h"

class LotteryEquipModule : public BasicModule {
 public:
  LotteryEquipModule();

 private:
  void onOpenModule(const ExtraMsg&) override { proxy<LotteryProxy>().askInfos(); }
};

class LotteryEquipPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "LotteryEquipPanel";
  explicit LotteryEquipPanel(const PanelPlace& place);

 private:
  static constexpr int PRIZES = 9;
  struct Kind {  // numbered from 1; the last kind is the best
    Node& root;
    Text& free = root.find("freeTxt");  // when a draw is free
    Text& sure = root.find("sureTxt");  // when a piece of the best quality is sure to come
  };
  struct Prize {
    Node& root;
    Node& back = root.find("back");
    Node& face = root.find("face");
    Node& icon = root.find("face/icon");
    Sprite& sign = root.find("face/signImg");
    Text& name = root.find("face/nameTxt");
  };
  // A button with what it costs.
  struct PriceBtn {
    Button& btn;
    Node& price;
    Text& num = price.find("numTxt");
    void show(int gold);  // 0: the price is hidden
  };
  void refresh();
  WinningsShown onDrawn(const LotteryDraw& drawn);
  void showGold();
  void onShowHandler() override;
  void onHideHandler() override;
  void update() override;
  void onTouch(const TouchEvent& touch);
  void turnBy(int direction);  // moves the cards on by one place: 1 to the right, -1 to the left
  void turnTo(int kind, float seconds);
  void placeKinds(float seconds);  // how long the cards take to their places; 0: they are there at once
  void drawButtons();
  void placeButtons(bool hasNine);
  void showResult(bool isShown);  // false: shows the kinds of draws again
  void revealPrize(Prize& prize, int typeId, float size, float delay);
  std::optional<Offer> drawOffer(int type) const;  // one draw of this kind, or LotteryProxy::NINE
  void openEquipment();
  void onExit() { showResult(false); }

  int kind_ = LotteryProxy::KINDS;  // the one in front
  Reveal reveal_;                   // the prizes, until all cards are turned
  bool isKindChosen_ = false;       // since the screen was opened: by the screen itself, or by the player
  Node& draws_ = find("draws");
  Node& result_ = find("result");
  Text& gold_ = find("draws/gold/numTxt");
  Button& lookBtn_ = find("draws/lookBtn");
  Node& cardArea_ = find("draws/top");
  std::vector<Kind> kinds_ = findNumbered<Kind>("draws/top/item", LotteryProxy::KINDS);
  const std::vector<Vec2> places_ = {kinds_[0].root.position(), kinds_[1].root.position(), kinds_[2].root.position()};
  PriceBtn once_{find("draws/normalBtn"), find("draws/normalPrice")};
  PriceBtn nine_{find("draws/tenBtn"), find("draws/tenPrice")};  // for nine draws, though the layout says ten
  std::vector<Prize> prizes_ = findNumbered<Prize>("result/item", PRIZES);
  Text& sureTxt_ = find("result/sureTxt");
  PriceBtn onceAgain_{find("result/onceAgainBtn"), find("result/onceAgainPrice")};
  PriceBtn nineAgain_{find("result/nineAgainBtn"), find("result/nineAgainPrice")};
  Button& exitBtn_ = find("result/exitBtn");
};
