#include "modules/city/toolbar/offer_buttons.h"

#include "platform/scene/action.h"

namespace {
// The layout's names, in the order of HudOffer: `treasureBtn` leads to the tavern.
constexpr const char* kNames[] = {"activBtn",     "treasureBtn", "shopBtn",       "noticeBtn",   "activityCenter",
                                  "vipSupplyBtn", "giftBagBtn",  "legionGiftBtn", "weekCardBtn", "openGiftBtn"};
constexpr float kPitch = 82;       // from one gift to the next below it
constexpr float kStagger = 0.05f;  // s from one button's start to the next one's
}  // namespace

OfferButtons::OfferButtons(Node& layout) : BasicComponent(layout) {
  for (const char* name : kNames) {
    Node& root = find(name);
    buttons_.push_back({root});
  }

  column_ = at(HudOffer::VIP_SUPPLY).home;
  for (OfferButton& button : buttons_)
    if (button.light) button.light->setPlaying(button.isOffered);
  onHarmlessTap(upBtn_, &OfferButtons::onUpBtnTouch);
}

void OfferButtons::setOffered(HudOffer offer, bool on) {
  OfferButton& button = at(offer);
  if (button.isOffered == on) return;

  button.isOffered = on;
  button.root.setVisible(on && !isFolded_);
  if (button.light) button.light->setPlaying(on);
  place(offer, button.home);  // it may have been folded when it was last offered
  stack();
}

// The gifts stand below each other without gaps. The column has room for three: further ones stand beside the notices,
// between the captions of the upper buttons and the names of the buildings.
void OfferButtons::stack() {
  constexpr int room = 3;
  constexpr float belowCaptions = 9;
  constexpr HudOffer columns[] = {HudOffer::ACTIVITY, HudOffer::TAVERN};  // in which the further ones stand
  int row = 0;
  for (HudOffer gift :
       {HudOffer::OPEN_GIFT, HudOffer::VIP_SUPPLY, HudOffer::GIFT_BAG, HudOffer::LEGION_GIFT, HudOffer::WEEK_CARD}) {
    if (!at(gift).isOffered) continue;
    if (row < room) {
      place(gift, column_ - Vec2{0, kPitch * float(row)});
    } else {
      place(gift, {at(columns[row - room]).home.x, at(HudOffer::NOTICE).home.y - belowCaptions});
    }
    ++row;
  }
}

void OfferButtons::place(HudOffer offer, Vec2 home) {
  OfferButton& button = at(offer);
  button.home = home;
  if (isFolded_) return;

  button.root.stopActions();
  button.root.setOpacity(255);
  button.root.setPosition(home);
}

void OfferButtons::fold(bool folded) {
  if (isFolded_ == folded) return;
  isFolded_ = folded;
  upBtn_.stopActions();
  upBtn_.run(act::rotateTo(0.4f, folded ? -180 : 0));

  float start = 0;
  for (OfferButton& button : buttons_) {
    if (!button.isOffered) continue;

    Node& root = button.root;
    root.stopActions();
    if (folded) {
      root.run(act::sequence(act::delay(start), act::together(act::moveTo(0.2f, upBtn_.position()), act::fadeOut(0.2f)),
                             act::hide()));
    } else {
      root.setVisible(true);
      root.setOpacity(0);
      root.setPosition(upBtn_.position());
      root.run(act::sequence(
          act::delay(start),
          act::together(act::ease(act::Curve::BackOut, act::moveTo(0.4f, button.home)), act::fadeIn(0.2f))));
    }
    start += kStagger;
  }
}
