#include "modules/events/activity_shop/activity_shop_hot_panel.h"

#include "framework/time_utils.h"
#include "game/text_words.h"
#include "platform/scene/effect.h"
#include "platform/scene/pictures.h"
#include "platform/scene/touch_area.h"

ActivityShopHotPanel::ActivityShopHotPanel(const PanelPlace& place) : ActivityPanel(place) {
  card_.onTouch(handler(this, &ActivityShopHotPanel::scratch));
  listen(AppEvent::PROXY_ACTIVITY_SHOP_UPDATE, &ActivityShopHotPanel::draw);
}

void ActivityShopHotPanel::onShowHandler() {
  if (mustStartAnew()) covered_.reset();
  left_[0] = left_[1] = 0;
  proxy<ActivityShopProxy>().askSellers(activityId());
  draw();
}

void ActivityShopHotPanel::draw() {
  showPeriod("timeTxt");
  drawSeller(ShopSeller::DISCOUNT, discounts_);
  drawSeller(ShopSeller::BLACK_MARKET, markets_);
  drawCard(proxy<ActivityShopProxy>().getSeller(activityId(), ShopSeller::BLACK_MARKET));
  update();
}

void ActivityShopHotPanel::drawSeller(ShopSeller::Kind kind, std::vector<MarketCell>& cells) {
  const ShopSeller& seller = proxy<ActivityShopProxy>().getSeller(activityId(), kind);
  const auto& goods = seller.itemInfoList;
  find<Effect>(kind == ShopSeller::DISCOUNT ? "discount/awaited" : "market/awaited")
      .load(proxy<ActivityShopProxy>().isTold(kind) ? "" : "shared/awaited");
  for (size_t i = 0; i < cells.size(); ++i) {
    cells[i].root.setVisible(i < goods.size());
    if (i >= goods.size()) continue;
    cells[i].show(goods[i]);
    onTap(cells[i].root,
          kind == ShopSeller::DISCOUNT ? &ActivityShopHotPanel::onDiscount : &ActivityShopHotPanel::onMarket,
          goods[i].shopItemCfgId);
  }
}

void ActivityShopHotPanel::onDiscount(int id) {
  if (isOpenOrSay()) module<ActivityShopModule>().offer(ShopSeller::DISCOUNT, id);
}

void ActivityShopHotPanel::onMarket(int id) {
  if (isOpenOrSay()) module<ActivityShopModule>().offer(ShopSeller::BLACK_MARKET, id);
}

// When a seller's time is over, the server is asked what comes next.
void ActivityShopHotPanel::update() {
  const auto& shop = proxy<ActivityShopProxy>();
  bool isOver = false;
  for (auto kind : {ShopSeller::DISCOUNT, ShopSeller::BLACK_MARKET}) {
    int64_t left = shop.getTimeLeft(activityId(), kind);
    (kind == ShopSeller::DISCOUNT ? discountTime_ : marketTime_)
        .setText(left > 0 ? TimeUtils::getStandardFormatTimeString6(left) : "");
    isOver |= left_[kind - 1] > 0 && left == 0;
    left_[kind - 1] = left;
  }
  if (isOver) shop.askSellers(activityId());
}

// ---- the card that is scratched for coupons

void ActivityShopHotPanel::drawCard(const ShopSeller& market) {
  constexpr int phases[] = {0, 410030, 410031, 410032};
  bool isKnown = market.state > ShopSeller::NONE && market.state <= ShopSeller::CLOSED;
  phase_.setText(isKnown ? TextWords::get(phases[market.state]) : "");
  marketTime_.setVisible(isKnown);
  closed_.setVisible(market.state == ShopSeller::CLOSED);
  card_.setVisible(market.state == ShopSeller::COUPONS);
  int won = market.coupons.value_or(0);
  // 刮中 {} 张刮奖券 / 很遗憾，没有刮中
  coupons_.setText(won > 0 ? TextWords::get(410014, won) : market.coupons ? TextWords::get(410013) : "");
  if (market.state != ShopSeller::COUPONS) {
    canvas_.setVisible(false);
    covered_.reset();
  } else if (covered_ != market.shoperID) {
    covered_ = market.shoperID;
    if (market.coupons) {
      canvas_.setVisible(false);
    } else {
      cover();
    }
  }
}

// The cover of the card is drawn from pictures, which may still be on their way.
void ActivityShopHotPanel::cover() {
  canvas_.setVisible(false);
  TextureCache::preload(Pictures::textureKey("images/activityShop/earse.png"), {});
  TextureCache::preload(Pictures::textureKey("images/activityShop/g.png"), handler(this, [this](bool) { lay(); }));
}

void ActivityShopHotPanel::lay() {
  target_ = RenderTarget::create(card_.size());
  if (!target_) return;
  Sprite whole(picture_.frame());
  whole.setAnchor(0, 0);
  whole.setSize(card_.size());
  target_->draw(whole);
  canvas_.setFrame(target_->frame());
  canvas_.setVisible(true);
}

// Takes the cover away from where the finger was to where it is, without gaps. Each touch asks once what lies beneath.
void ActivityShopHotPanel::scratch(const TouchEvent& event) {
  constexpr float step = 8, margin = 20;
  if (event.kind == TouchEvent::Press) hasAsked_ = false;
  if (event.kind != TouchEvent::Move) return;
  Vec2 from = card_.toLocal(event.last);
  Vec2 to = card_.toLocal(event.at);
  Vec2 way = to - from;
  int steps = std::max(1, int(std::hypot(way.x, way.y) / step));
  Sprite eraser(brush_.frame());
  eraser.setBlend(Blend::Erase);
  for (int i = 1; target_ && i <= steps; ++i) {
    eraser.setPosition(from + way * (float(i) / float(steps)));
    target_->draw(eraser);
  }
  bool isOverText =
      std::abs(to.x - coupons_.x()) < card_.width() / 2 - margin && std::abs(to.y - coupons_.y()) < 2 * margin;
  auto& shop = proxy<ActivityShopProxy>();
  if (!isOverText || !covered_ || shop.isAsking() || std::exchange(hasAsked_, true)) return;
  if (isOpenOrSay()) shop.scratch(activityId());
}
