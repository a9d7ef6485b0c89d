// The broken seal: its nine pieces make up the picture of a soldier.
#pragma once
#include "game/proxy/events/broad_seal_proxy.h"
#include "modules/events/activity_module.h"
#include "platform/scene/text.h"

class BroadSealPanel : public ActivityPanel {
 public:
  static constexpr auto NAME = "BroadSealPanel";
  explicit BroadSealPanel(const PanelPlace& place);

 private:
  struct Piece {
    Node& root;
    Sprite& picture = root.find("picture");
    Text& num = root.find("numTxt");
    Node& show = root.find("show");
  };
  void updateBroadSealView();
  void afterCollect(const SealDraw& draw);
  Winnings afterCompose(const SealComposed& composed);
  void startAnew() override { getPanelRoot().stopActions(); }
  void onShowHandler() override { updateBroadSealView(); }
  std::optional<Offer> drawsOffer(int times) const;
  std::optional<Offer> pieceOffer(int pos) const;  // pos: its place in the seal, from 1
  std::optional<Offer> compositionOffer() const;
  void onSoldier();
  void blink();
  void showChanged();
  void endShow();
  void onComposed(const std::vector<RewardItem>& soldiers);
  void light(size_t index, bool isLit);

  std::vector<size_t> order_;  // the pieces that are yet to light up, the next one last
  SealDraw drawn_;
  std::vector<Piece> pieces_ = findNumbered<Piece>("seal/piece", BroadSealProxy::PIECES);
  Node& seal_ = find("seal");
  Button& onceBtn_ = find("onceBtn");
  Button& tenBtn_ = find("tenBtn");
  Button& composeBtn_ = find("composeBtn");
};

using BroadSealModule = ActivityScreenOf<ActivityDefine::LIMIT_BROADSEAL_ID, BroadSealPanel>;
