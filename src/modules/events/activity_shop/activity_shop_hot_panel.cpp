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
  drawSeller(ShopSeller::DISCOUNT, discountCells_);
  drawSeller(ShopSeller::BLACK_MARKET, marketCells_);
  drawCard(proxy<ActivityShopProxy>().getSeller(activityId(), ShopSeller::BLACK_MARKET));
  update();
}

void ActivityShopHotPanel::drawSeller(ShopSeller::Kind kind, std::vector<MarketCell>& cells) {
  const ShopSeller& seller = proxy<ActivityShopProxy>().getSeller(activityId(), kind);
  const auto& goods = seller.itemInfoList;
  const bool isDiscount = kind == ShopSeller::DISCOUNT;
  Effect& waiting = find(isDiscount ? "discount/awaited" : "market/awaited");
  waiting.load(proxy<ActivityShopProxy>().areSellersKnown(kind) ? "" : "shared/awaited");

  for (size_t i = 0; i < cells.size(); ++i) {
    cells[i].root.setVisible(i < goods.size());
    if (i >= goods.size()) continue;
    cells[i].show(goods[i]);
    onGuardedTap(cells[i].root, isDiscount ? &ActivityShopHotPanel::onDiscount : &ActivityShopHotPanel::onMarket,
                 goods[i].shopItemCfgId);
  }
}

void ActivityShopHotPanel::onDiscount(int goodsId) {
  if (isOpenOrSay()) module<ActivityShopModule>().showPurchase(ShopSeller::DISCOUNT, goodsId);
}

void ActivityShopHotPanel::onMarket(int goodsId) {
  if (isOpenOrSay()) module<ActivityShopModule>().showPurchase(ShopSeller::BLACK_MARKET, goodsId);
}

// When a seller's time is over, the server is asked what comes next.
void ActivityShopHotPanel::update() {
  const auto& shop = proxy<ActivityShopProxy>();
  bool isOver = false;
  for (auto kind : {ShopSeller::DISCOUNT, ShopSeller::BLACK_MARKET}) {
    const int64_t left = shop.getTimeLeft(activityId(), kind);
    Text& time = kind == ShopSeller::DISCOUNT ? discountTime_ : marketTime_;
    time.setText(left > 0 ? TimeUtils::getStandardFormatTimeString6(left) : "");
    int64_t& leftBefore = timeLeft_[kind - 1];  // kinds count from 1
    if (leftBefore > 0 && left == 0) isOver = true;
    leftBefore = left;
  }

  if (isOver) shop.askSellers(activityId());
}

// ---- the card that is scratched for coupons

void ActivityShopHotPanel::drawCard(const ShopSeller& market) {
  // By ShopSeller::State: 刮奖得券，距开市 / 开市中，距休市 / 休市中，距下一轮
  constexpr int phases[] = {0, 410030, 410031, 410032};
  bool isKnown = market.state > ShopSeller::NONE && market.state <= ShopSeller::CLOSED;
  phase_.setText(isKnown ? TextWords::get(phases[market.state]) : "");
  marketTime_.setVisible(isKnown);
  closedTxt_.setVisible(market.state == ShopSeller::CLOSED);
  card_.setVisible(market.state == ShopSeller::COUPONS);

  const bool isScratched = market.coupons.has_value();
  std::string result;
  if (isScratched) result = TextWords::get(410013);                          // 很遗憾，没有刮中
  if (market.coupons > 0) result = TextWords::get(410014, *market.coupons);  // 刮中 {} 张刮奖券
  coupons_.setText(result);

  if (market.state != ShopSeller::COUPONS) {
    cover_.setVisible(false);
    cardSeller_.reset();
  } else if (cardSeller_ != market.shoperID) {
    cardSeller_ = market.shoperID;
    if (isScratched) {
      cover_.setVisible(false);
    } else {
      loadCover();
    }
  }
}

// The cover and its eraser are pictures that may still be on their way. preload() answers in the order of its calls:
// once it answers the second one, both pictures are there.
void ActivityShopHotPanel::loadCover() {
  cover_.setVisible(false);
  TextureCache::preload(Pictures::textureKey("images/activityShop/earse.png"), {});
  TextureCache::preload(Pictures::textureKey("images/activityShop/g.png"),
                        handler(this, [this](bool) { drawCover(); }));
}

void ActivityShopHotPanel::drawCover() {
  target_ = RenderTarget::create(card_.size());
  if (!target_) return;
  Sprite whole(coverPicture_.frame());
  whole.setAnchor(0, 0);
  whole.setSize(card_.size());
  target_->draw(whole);
  cover_.setFrame(target_->frame());
  cover_.setVisible(true);
}

void ActivityShopHotPanel::onTouch(const TouchEvent& event) {
  constexpr float margin = 20;
  if (event.kind == TouchEvent::Press) hasAsked_ = false;
  if (event.kind != TouchEvent::Move) return;

  Vec2 to = card_.toLocal(event.at);
  erase(card_.toLocal(event.last), to);
  const float besideText = std::abs(to.x - coupons_.x());
  const float aboveText = std::abs(to.y - coupons_.y());
  bool isOverText = besideText < card_.width() / 2 - margin && aboveText < 2 * margin;
  if (isOverText) askForCoupons();
}

// Leaves no gaps, however fast the finger moves.
void ActivityShopHotPanel::erase(Vec2 from, Vec2 to) {
  constexpr float step = 8;
  Vec2 way = to - from;
  int steps = std::max(1, int(way.length() / step));

  Sprite eraser(eraserPicture_.frame());
  eraser.setBlend(Blend::Erase);
  for (int i = 1; target_ && i <= steps; ++i) {
    eraser.setPosition(from + way * (float(i) / float(steps)));
    target_->draw(eraser);
  }
}

// Each touch asks at most once; after a refusal the next one tries again. Once the coupons are known, scratch() sends
// nothing.
void ActivityShopHotPanel::askForCoupons() {
  auto& shop = proxy<ActivityShopProxy>();
  if (!cardSeller_ || shop.isRequesting() || hasAsked_) return;
  hasAsked_ = true;
  if (isOpenOrSay()) shop.scratch(activityId());
}
