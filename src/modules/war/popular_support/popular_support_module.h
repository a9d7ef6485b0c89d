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
  void onNewGifts();
  void onGiftTaken(int index);
  void onShowHandler() override;
  void drawCard(int index);
  // After `delay` seconds the card leaves, and a card with another gift comes.
  void replaceCard(int index, float delay);
  std::optional<Offer> takeGiftOffer(int giftId) const;
  std::optional<Offer> refreshOffer();
  void refresh();
  void onTips();

  Node& refreshBtn_ = find("refreshBtn");
  std::vector<Card> cards_ = findNumbered<Card>("infoPanel/item", PopularSupportProxy::OFFERS);
};

using PopularSupportModule = PopupOf<PopularSupportPanel>;
