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
  void cover();
  void drawCover();
  void onTouch(const TouchEvent& event);
  void erase(Vec2 from, Vec2 to);
  void askBeneath();
  void onDiscount(int goodsId);
  void onMarket(int goodsId);

  std::vector<MarketCell> discounts_ = findNumbered<MarketCell>("discount/cell", GOODS);
  std::vector<MarketCell> markets_ = findNumbered<MarketCell>("market/cell", GOODS);
  Node& card_ = find("head/card");
  Node& closed_ = find("head/closedTxt");
  Text& coupons_ = find("head/card/couponTxt");
  Text& phase_ = find("head/phaseTxt");
  Text& marketTime_ = find("head/timeTxt");
  Text& discountTime_ = find("discountHead/timeTxt");
  Sprite& canvas_ = find("head/card/canvas");
  Sprite& picture_ = find("head/card/picture");
  Sprite& brush_ = find("head/card/brush");
  std::unique_ptr<RenderTarget> target_;
  std::optional<int> cardSeller_;  // shoperID of the seller whose card is drawn
  bool hasAsked_ = false;          // the current touch has asked what lies beneath the cover
  int64_t timeLeft_[2] = {};       // seconds that each seller had left at the last update()
};
