// Three treasure boxes that turn around each other; the one in front is for sale.
#pragma once
#include "component/widget/trade/goods_offer.h"
#include "modules/events/activity_module.h"

struct RoleInfoChange;
struct TouchEvent;

class VipBoxPanel final : public ActivityPanel {
 public:
  static constexpr auto NAME = "VipBoxPanel";
  explicit VipBoxPanel(const PanelPlace& place);

 private:
  static constexpr int BOXES = 3;
  static constexpr int FIRST_TYPE = 101;  // the tables' number for the first box
  struct Box {
    Node& root;
    Sprite& picture = root.find("picture");
    Node& front = root.find("front");
    Node& back = root.find("back");
  };
  void draw();
  void startAnew() override;
  void onShowHandler() override { draw(); }
  void onRole(const RoleInfoChange& change);
  void onDrag(const TouchEvent& event);
  void placeBoxes(float turn);
  void highlightFront();
  int type() const { return FIRST_TYPE + front_; }  // of the box in front
  void onHelp();
  void onBuy();
  std::optional<GoodsOffer> purchaseOffer(int type) const;

  std::vector<Box> boxes_ = findNumbered<Box>("boxes/box", BOXES);
  Node& carousel_ = find("boxes");
  float placesTurned_ = 0;  // how far the boxes have gone around; 1: each has come to the next place
  int front_ = 0;           // index of the box in front
};

using VipBoxModule = ActivityScreenOf<ActivityDefine::LIMIT_ACTION_VIPBOX_ID, VipBoxPanel>;
