// The page with the discounts and the black market. Before the market opens, the player can scratch the cover off a card
// to win coupons, which pay there like gold.
#pragma once
#include "modules/events/activity_shop/activity_shop_module.h"
#include "platform/scene/render_target.h"

struct TouchEvent;

class ActivityShopHotPanel final : public ActivityPanel {
 public:
  static constexpr auto NAME = "ActivityShopHotPanel";
  explicit ActivityShopHotPanel(const PanelPlace& place);
  void draw();

 private:
  static constexpr int GOODS = 6;
  void startAnew() override { cardSeller_.reset(); }
  void onShowHandler() override;
  void update() override;
  void drawSeller(ShopSeller::Kind kind, std::vector<MarketCell>& cells);
  void drawCard(const ShopSeller& market);
  void loadCover();
  void drawCover();
  void onTouch(const TouchEvent& event);
  void erase(Vec2 from, Vec2 to);
  void askForCoupons();
  void onDiscount(int goodsId);
  void onMarket(int goodsId);

  std::vector<MarketCell> discountCells_ = findNumbered<MarketCell>("discount/cell", GOODS);
  std::vector<MarketCell> marketCells_ = findNumbered<MarketCell>("market/cell", GOODS);
  Node& card_ = find("head/card");
  Node& closedTxt_ = find("head/closedTxt");
  Text& coupons_ = find("head/card/couponTxt");
  Text& phase_ = find("head/phaseTxt");
  Text& marketTime_ = find("head/timeTxt");
  Text& discountTime_ = find("discountHead/timeTxt");
  Sprite& cover_ = find("head/card/canvas");
  Sprite& coverPicture_ = find("head/card/picture");
  Sprite& eraserPicture_ = find("head/card/brush");
  std::unique_ptr<RenderTarget> target_;  // what is left of the cover is drawn on it
  std::optional<int> cardSeller_;         // shoperID of the seller whose card is drawn
  bool hasAsked_ = false;                 // the current touch has asked for the coupons
  int64_t timeLeft_[2] = {};              // seconds that each seller had left at the last update()
};
