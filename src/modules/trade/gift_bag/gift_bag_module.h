// Gift packs for money. One card shows them one at a time; a swipe or the arrows lead to the next.
#pragma once
#include "component/screen/screen_of.h"
#include "component/widget/question.h"
#include "game/proxy/trade/gift_bag_proxy.h"

struct TouchEvent;

class GiftBagPanel final : public BasicPanel {
 public:
  static constexpr auto NAME = "GiftBagPanel";
  explicit GiftBagPanel(const PanelPlace& place);

 private:
  void updateBags();
  void onGranted(const GiftBagGrant& grant);
  std::optional<Offer> changedPriceOffer(const GiftBagOrder& order) const;
  void onShowHandler() override { updateBags(); }
  void update() override { drawTime(); }
  void drawBag();
  void drawDots();
  void drawTime();
  void loadNeighbourPictures();
  size_t neighbour(int step) const;  // the index of the next pack, or with -1 of the one before
  void showNeighbour(int step);
  FollowsFinger onSwipe(const TouchEvent& event);
  void onBuy(int activityDbId);
  const GiftBagInfo* shownBag() const;

  std::vector<GiftBagInfo> bags_;
  int shownDbId_ = 0;                     // the activityDbId of the pack that is shown
  size_t shownIndex_ = 0;                 // of that pack in bags_
  std::vector<Frame> neighbourPictures_;  // keeps the pictures of the packs on both sides loaded
  Sprite& picture_ = find("card/picture");
  Sprite& nameImg_ = find("top/plate/titleImg");
  Sprite& currentDot_ = find("dots/current");
  Text& time_ = find("card/timeTxt");
  Node& clock_ = find("card/clock");
  Node& dots_ = find("dots");
  Node& swipeArea_ = find("swipe");
  ListView& goods_ = find("card/goods");
  Button& leftBtn_ = find("leftBtn");
  Button& rightBtn_ = find("rightBtn");
};

using GiftBagModule = PopupOf<GiftBagPanel>;
