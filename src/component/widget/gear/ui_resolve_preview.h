// Shows what the player gets back if he resolves things, that is, breaks them down, and lets him do so.
//
//   module().show<UIResolvePreview>(ResolvePreviewData::ofParts({part}));
//   module().show<UIResolvePreview>(ResolvePreviewData::ofFragments(all, ResolvePreviewData::ALL_OF_EACH));
#pragma once
#include <functional>

#include "component/screen/basic_panel.h"
#include "component/widget/question.h"
#include "game/proxy/gear/hero_treasure_proxy.h"
#include "game/proxy/gear/parts_proxy.h"

struct ResolvePreviewData {
  std::vector<RewardItem> gives;
  // Sends the request. False: another one has no answer yet, and the player has to tap again.
  Handler<bool()> resolve;
  // Returns the preview for the things that the player still has, an empty one if he has none of them. Null: the
  // preview never changes.
  std::function<ResolvePreviewData()> updated = {};
  int64_t count = 1;  // how many things are resolved
  // How many of them are purified. What that has cost doesn't come back.
  int64_t purified = 0;

  enum Amount { ONE_OF_EACH, ALL_OF_EACH };  // how many pieces of each kind are resolved
  static ResolvePreviewData ofParts(const std::vector<OrdnanceInfo>& parts);
  static ResolvePreviewData ofPieces(const std::vector<PieceInfo>& pieces, Amount amount);  // of ordnance
  static ResolvePreviewData ofTreasures(const std::vector<TreasureInfo>& treasures);
  static ResolvePreviewData ofFragments(const std::vector<PieceInfo>& fragments, Amount amount);  // of treasures
};

class UIResolvePreview : public BasicPanel {
 public:
  static constexpr auto NAME = "UIResolvePreview";
  explicit UIResolvePreview(const PanelPlace& place);
  void setSubject(const ResolvePreviewData& data);

 private:
  void onUpdate();
  void draw();
  std::optional<Offer> resolveOffer();
  void onResolve();
  void onCancel() { hide(); }
  ResolvePreviewData data_;
};
