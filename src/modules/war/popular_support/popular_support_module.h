// What the people offer to a lord whom they support: three gifts, each for a point of popular support.
#pragma once
#include "component/screen/screen_of.h"
#include "component/widget/question.h"
#include "game/proxy/war/popular_support_proxy.h"

class PopularSupportPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "PopularSupportPanel";
  explicit PopularSupportPanel(const PanelPlace& place);

 private:
  struct Card {
    Node& root;
    Sprite& grade = root.find("Image_15");
    Node& icon = root.find("iconPanel");
    Text& name = root.find("Label_16");
    Node& get = root.find("getBtn");
    Vec2 home = root.position();
  };
  void updateNums();
  void onOffers();
  void onTaken(int place);
  void onShowHandler() override;
  void draw(int place);
  // After `delay` seconds the card leaves, and another one comes.
  void change(int place, float delay);
  std::optional<Offer> giftOffer(int offer) const;
  std::optional<Offer> newOffers();
  void refresh();
  void onTips();

  Node& refreshBtn_ = find("refreshBtn");
  std::vector<Card> cards_ = findNumbered<Card>("infoPanel/item", PopularSupportProxy::OFFERS);
};

using PopularSupportModule = PopupOf<PopularSupportPanel>;
