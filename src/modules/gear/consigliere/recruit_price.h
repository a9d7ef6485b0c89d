// What recruiting costs: the style "recruitPrice". While an activity lowers the price, the full one is struck out.
#pragma once
#include "component/screen/basic_component.h"
#include "game/proxy/gear/consigliere_proxy.h"
#include "platform/scene/sprite.h"
#include "platform/scene/text.h"

class RecruitPriceTag final : public BasicComponent {
 public:
  static RecruitPriceTag& on(Node& place) { return place.getOrAttach<RecruitPriceTag>(); }
  explicit RecruitPriceTag(Node& place) : BasicComponent(place) {}  // called by on()
  void show(Recruit kind, int num);

 private:
  Sprite& icon_ = find("icon");
  Text& price_ = find("priceTxt");
  Text& charged_ = find("chargedTxt");
  Node& strike_ = find("strike");
};
