#include "modules/city/toolbar/offer_buttons.h"

#include "platform/scene/action.h"

namespace {
// The layout's names, in the order of HudOffer: `treasureBtn` leads to the tavern.
constexpr const char* kNames[] = {"activBtn",     "treasureBtn", "shopBtn",       "noticeBtn",   "activityCenter",
                                  "vipSupplyBtn", "giftBagBtn",  "legionGiftBtn", "weekCardBtn", "openGiftBtn"};
constexpr float kGiftSpacing = 82;  // from one gift to the next below it
constexpr float kStagger = 0.05f;   // s from one button's start to the next one's
}  // namespace

OfferButtons::OfferButtons(Node& layout) : BasicComponent(layout) {
  for (const char* name : kNames) {
    Node& root = find(name);
    buttons_.push_back({root});
  }

  columnTop_ = buttonOf(HudOffer::VIP_SUPPLY).home;
  for (OfferButton& button : buttons_)
    if (button.light) button.light->setPlaying(button.isOffered);
  onTap(upBtn_, &OfferButtons::onUpBtnTouch);
}

void OfferButtons::setOffered(HudOffer offer, bool isOffered) {
  OfferButton& button = buttonOf(offer);
  if (button.isOffered == isOffered) return;

  button.isOffered = isOffered;
  button.root.setVisible(isOffered && !isFolded_);
  if (button.light) button.light->setPlaying(isOffered);
  place(offer, button.home);  // the block may have been folded when this was last offered
  arrangeGifts();
}

// The gifts stand below each other without gaps. The column has room for three. Further ones stand in the row of the
// notices, between the captions of the upper buttons and the names of the buildings.
void OfferButtons::arrangeGifts() {
  constexpr int maxRows = 3;
  constexpr float belowCaptions = 9;
  constexpr HudOffer buttonsAbove[] = {HudOffer::ACTIVITY, HudOffer::TAVERN};  // above the further ones
  int row = 0;
  for (HudOffer gift :
       {HudOffer::OPEN_GIFT, HudOffer::VIP_SUPPLY, HudOffer::GIFT_BAG, HudOffer::LEGION_GIFT, HudOffer::WEEK_CARD}) {
    if (!buttonOf(gift).isOffered) continue;
    if (row < maxRows) {
      place(gift, columnTop_ - Vec2{0, kGiftSpacing * float(row)});
    } else {
      const float x = buttonOf(buttonsAbove[row - maxRows]).home.x;
      const float y = buttonOf(HudOffer::NOTICE).home.y - belowCaptions;
      place(gift, {x, y});
    }
    ++row;
  }
}

void OfferButtons::place(HudOffer offer, Vec2 home) {
  OfferButton& button = buttonOf(offer);
  button.home = home;
  if (isFolded_) return;

  button.root.stopActions();
  button.root.setOpacity(255);
  button.root.setPosition(home);
}

void OfferButtons::setFolded(bool isFolded) {
  if (isFolded_ == isFolded) return;
  isFolded_ = isFolded;
  upBtn_.stopActions();
  upBtn_.run(act::rotateTo(0.4f, isFolded ? -180 : 0));

  float start = 0;
  for (OfferButton& button : buttons_) {
    if (!button.isOffered) continue;

    Node& root = button.root;
    root.stopActions();
    if (isFolded) {
      auto flyIn = act::together(act::moveTo(0.2f, upBtn_.position()), act::fadeOut(0.2f));
      root.run(act::sequence(act::delay(start), std::move(flyIn), act::hide()));
    } else {
      root.setVisible(true);
      root.setOpacity(0);
      root.setPosition(upBtn_.position());
      auto flyOut = act::ease(act::Curve::BackOut, act::moveTo(0.4f, button.home));
      root.run(act::sequence(act::delay(start), act::together(std::move(flyOut), act::fadeIn(0.2f))));
    }
    start += kStagger;
  }
}
