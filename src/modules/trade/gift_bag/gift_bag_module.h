// Packs for money, one at a time: a card that is turned by a swipe or the arrows.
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
  void onBags();
  void onGranted(const GiftBagGrant& grant);
  std::optional<Offer> atOtherPriceOffer(const GiftBagOrder& order) const;
  void onShowHandler() override { onBags(); }
  void update() override { drawTime(); }
  void draw();
  void drawDots();
  void drawTime();
  void preload();
  void turn(int by);  // 1: to the next pack, -1: to the one before
  FollowsFinger onSwipe(const TouchEvent& event);
  void onBuy(int id);
  const GiftBagInfo* shown() const;

  std::vector<GiftBagInfo> bags_;
  int shownId_ = 0;                // the activityDbId of the pack in front
  size_t place_ = 0;               // where that pack stands in bags_
  std::vector<Frame> neighbours_;  // keeps the pictures of the packs on both sides loaded
  Sprite& picture_ = find("card/picture");
  Sprite& nameImg_ = find("top/plate/titleImg");
  Sprite& current_ = find("dots/current");
  Text& time_ = find("card/timeTxt");
  Node& clock_ = find("card/clock");
  Node& dots_ = find("dots");
  Node& swipe_ = find("swipe");
  ListView& goods_ = find("card/goods");
  Button& left_ = find("leftBtn");
  Button& right_ = find("rightBtn");
};

using GiftBagModule = PopupOf<GiftBagPanel>;
