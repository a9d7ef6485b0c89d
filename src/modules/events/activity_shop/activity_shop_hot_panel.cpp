#include "modules/events/activity_shop/activity_shop_hot_panel.h"

#include "framework/time_utils.h"
#include "game/text_words.h"
#include "platform/scene/effect.h"
#include "platform/scene/pictures.h"
#include "platform/scene/touch_area.h"

ActivityShopHotPanel::ActivityShopHotPanel(const PanelPlace& place) : ActivityPanel(place) {
  card_.onTouch(handler(this, &ActivityShopHotPanel::onTouch));
  listen(AppEvent::PROXY_ACTIVITY_SHOP_UPDATE, &ActivityShopHotPanel::draw);
}

void ActivityShopHotPanel::onShowHandler() {
  timeLeft_[0] = timeLeft_[1] = 0;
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
  const bool isDiscount = kind == ShopSeller::DISCOUNT;
  find<Effect>(isDiscount ? "discount/awaited" : "market/awaited")
      .load(proxy<ActivityShopProxy>().isTold(kind) ? "" : "shared/awaited");

  for (size_t i = 0; i < cells.size(); ++i) {
    cells[i].root.setVisible(i < goods.size());
    if (i >= goods.size()) continue;
    cells[i].show(goods[i]);
    onTap(cells[i].root, isDiscount ? &ActivityShopHotPanel::onDiscount : &ActivityShopHotPanel::onMarket,
          goods[i].shopItemCfgId);
  }
}

void ActivityShopHotPanel::onDiscount(int goodsId) {
  if (isOpenOrSay()) module<ActivityShopModule>().offer(ShopSeller::DISCOUNT, goodsId);
}

void ActivityShopHotPanel::onMarket(int goodsId) {
  if (isOpenOrSay()) module<ActivityShopModule>().offer(ShopSeller::BLACK_MARKET, goodsId);
}

// When a seller's time is over, the server is asked what comes next.
void ActivityShopHotPanel::update() {
  const auto& shop = proxy<ActivityShopProxy>();
  bool isOver = false;
  for (auto kind : {ShopSeller::DISCOUNT, ShopSeller::BLACK_MARKET}) {
    const int64_t left = shop.getTimeLeft(activityId(), kind);
    Text& time = kind == ShopSeller::DISCOUNT ? discountTime_ : marketTime_;
    time.setText(left > 0 ? TimeUtils::getStandardFormatTimeString6(left) : "");
    int64_t& before = timeLeft_[kind - 1];  // kinds count from 1
    if (before > 0 && left == 0) isOver = true;
    before = left;
  }

  if (isOver) shop.askSellers(activityId());
}

// ---- the card that is scratched for coupons

void ActivityShopHotPanel::drawCard(const ShopSeller& market) {
  constexpr int phases[] = {0, 410030, 410031, 410032};  // 刮奖得券，距开市 / 开市中，距休市 / 休市中，距下一轮
  bool isKnown = market.state > ShopSeller::NONE && market.state <= ShopSeller::CLOSED;
  phase_.setText(isKnown ? TextWords::get(phases[market.state]) : "");
  marketTime_.setVisible(isKnown);
  closed_.setVisible(market.state == ShopSeller::CLOSED);
  card_.setVisible(market.state == ShopSeller::COUPONS);

  std::string result;
  if (market.coupons) result = TextWords::get(410013);                       // 很遗憾，没有刮中
  if (market.coupons > 0) result = TextWords::get(410014, *market.coupons);  // 刮中 {} 张刮奖券
  coupons_.setText(result);

  if (market.state != ShopSeller::COUPONS) {
    canvas_.setVisible(false);
    cardSeller_.reset();
  } else if (cardSeller_ != market.shoperID) {
    cardSeller_ = market.shoperID;
    if (market.coupons) {
      canvas_.setVisible(false);
    } else {
      cover();
    }
  }
}

// The cover and its eraser are pictures that may still be on their way. preload() answers in the order of its calls:
// once it answers the second one, both pictures are there.
void ActivityShopHotPanel::cover() {
  canvas_.setVisible(false);
  TextureCache::preload(Pictures::textureKey("images/activityShop/earse.png"), {});
  TextureCache::preload(Pictures::textureKey("images/activityShop/g.png"),
                        handler(this, [this](bool) { drawCover(); }));
}

void ActivityShopHotPanel::drawCover() {
  target_ = RenderTarget::create(card_.size());
  if (!target_) return;
  Sprite whole(picture_.frame());
  whole.setAnchor(0, 0);
  whole.setSize(card_.size());
  target_->draw(whole);
  canvas_.setFrame(target_->frame());
  canvas_.setVisible(true);
}

void ActivityShopHotPanel::onTouch(const TouchEvent& event) {
  constexpr float margin = 20;
  if (event.kind == TouchEvent::Press) hasAsked_ = false;
  if (event.kind != TouchEvent::Move) return;

  Vec2 to = card_.toLocal(event.at);
  erase(card_.toLocal(event.last), to);
  bool isOverText =
      std::abs(to.x - coupons_.x()) < card_.width() / 2 - margin && std::abs(to.y - coupons_.y()) < 2 * margin;
  if (isOverText) askBeneath();
}

// Leaves no gaps, however fast the finger moves.
void ActivityShopHotPanel::erase(Vec2 from, Vec2 to) {
  constexpr float step = 8;
  Vec2 way = to - from;
  int steps = std::max(1, int(std::hypot(way.x, way.y) / step));

  Sprite eraser(brush_.frame());
  eraser.setBlend(Blend::Erase);
  for (int i = 1; target_ && i <= steps; ++i) {
    eraser.setPosition(from + way * (float(i) / float(steps)));
    target_->draw(eraser);
  }
}

// Each touch asks at most once; after a refusal the next one tries again. Once the coupons are known, scratch() sends
// nothing.
void ActivityShopHotPanel::askBeneath() {
  auto& shop = proxy<ActivityShopProxy>();
  if (!cardSeller_ || shop.isRequesting() || hasAsked_) return;
  hasAsked_ = true;
  if (isOpenOrSay()) shop.scratch(activityId());
}
