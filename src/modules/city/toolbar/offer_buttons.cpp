#include "modules/city/toolbar/offer_buttons.h"

#include "platform/scene/action.h"

namespace {
constexpr const char* names[] = {"activBtn",     "treasureBtn", "shopBtn",       "noticeBtn",  "activityCenter",
                                 "vipSupplyBtn", "giftBagBtn",  "legionGiftBtn", "weekCardBtn"};
constexpr float pitch = 84, stagger = 0.05f;
}  // namespace

OfferButtons::OfferButtons(Node& layout) : BasicComponent(layout) {
  for (const char* name : names) {
    Node& root = find(name);
    buttons.push_back({root});
  }
  column = at(Offer::VIP_SUPPLY).home;
  besideColumn = at(Offer::WEEK_CARD).home;
  onTap(upBtn, &OfferButtons::onUpBtnTouch);
}

void OfferButtons::setOffered(Offer offer, bool on) {
  OfferButton& button = at(offer);
  if (std::exchange(button.isOffered, on) == on) return;
  button.root.setVisible(on && !isFolded_);
  stack();
}

// The gifts stand below each other without gaps; without any, the week card has their place.
void OfferButtons::stack() {
  Vec2 next = column;
  for (Offer gift : {Offer::VIP_SUPPLY, Offer::GIFT_BAG, Offer::LEGION_GIFT}) {
    if (!at(gift).isOffered) continue;
    place(gift, next);
    next.y -= pitch;
  }
  place(Offer::WEEK_CARD, next.y == column.y ? column : besideColumn);
}

void OfferButtons::place(Offer offer, Vec2 home) {
  OfferButton& button = at(offer);
  button.home = home;
  if (isFolded_) return;
  button.root.stopActions();
  button.root.setOpacity(255);
  button.root.setPosition(home);
}

void OfferButtons::fold(bool folded) {
  if (std::exchange(isFolded_, folded) == folded) return;
  upBtn.stopActions();
  upBtn.run(act::rotateTo(0.4f, folded ? -180 : 0));
  float start = 0;
  for (OfferButton& button : buttons) {
    if (!button.isOffered) continue;
    Node& root = button.root;
    root.stopActions();
    if (folded) {
      root.run(act::sequence(act::delay(start), act::together(act::moveTo(0.2f, upBtn.position()), act::fadeOut(0.2f)),
                             act::hide()));
    } else {
      root.setVisible(true);
      root.setOpacity(0);
      root.setPosition(upBtn.position());
      root.run(act::sequence(
          act::delay(start),
          act::together(act::ease(act::Curve::BackOut, act::moveTo(0.4f, button.home)), act::fadeIn(0.2f))));
    }
    start += stagger;
  }
}
