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
    Node& effect = root.find("show");
  };
  void updateBroadSealView();
  void afterCollect(const SealDraw& draw);
  WinningsShown afterCompose(const SealComposed& composed);
  void startAnew() override { getPanelRoot().stopActions(); }
  void onShowHandler() override { updateBroadSealView(); }
  std::optional<Offer> drawOffer(int times) const;
  std::optional<Offer> buyPiecesOffer(int pos) const;  // pos: its place in the seal, from 1
  std::optional<Offer> composeSealOffer() const;
  void showSoldier();
  void lightNextPiece();
  void flashWonPieces();
  void endShow();
  void onComposed(const std::vector<RewardItem>& soldiers);
  void setLit(size_t index, bool isLit);

  std::vector<size_t> blinkOrder_;  // the pieces that are yet to light up, the next one last
  SealDraw drawn_;
  std::vector<Piece> pieces_ = findNumbered<Piece>("seal/piece", BroadSealProxy::PIECES);
  Node& seal_ = find("seal");
  Button& onceBtn_ = find("onceBtn");
  Button& tenBtn_ = find("tenBtn");
  Button& composeBtn_ = find("composeBtn");
};

using BroadSealModule = ActivityScreenOf<ActivityDefine::LIMIT_BROADSEAL_ID, BroadSealPanel>;
