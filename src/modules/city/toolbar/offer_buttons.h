// The block of activities and gifts. It folds into a button and unfolds from it; what is not on offer leaves no gap.
#pragma once
#include "component/screen/basic_component.h"
#include "component/widget/badge.h"
#include "platform/scene/button.h"
#include "platform/scene/effect.h"

enum class HudOffer { ACTIVITY, TAVERN, SHOP, NOTICE, CENTRE, VIP_SUPPLY, GIFT_BAG, LEGION_GIFT, WEEK_CARD, OPEN_GIFT };

class OfferButtons : public BasicComponent {
 public:
  explicit OfferButtons(Node& layout);

  void setOffered(HudOffer offer, bool isOffered);  // before the first call, the layout decides
  void setFolded(bool isFolded);
  bool isFolded() const { return isFolded_; }
  Button& button(HudOffer offer) { return buttonOf(offer).btn; }
  Badge& badge(HudOffer offer) { return buttonOf(offer).dot; }

 private:
  struct OfferButton {
    Node& root;
    Button& btn = root.find("btn");
    Badge dot{root.find("dot")};
    Effect* light = dynamic_cast<Effect*>(root.child("light"));  // null if the offer never shines
    Vec2 home = root.position();
    bool isOffered = root.isVisible();
  };

  OfferButton& buttonOf(HudOffer offer) { return buttons_[size_t(offer)]; }
  void onUpBtnTouch() { setFolded(!isFolded_); }
  void arrangeGifts();
  void place(HudOffer offer, Vec2 home);

  Button& upBtn_ = find("upBtn");
  std::vector<OfferButton> buttons_;  // by HudOffer
  Vec2 columnTop_;                    // where the column of gifts begins
  bool isFolded_ = false;
};
