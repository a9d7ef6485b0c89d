// What comes back for things that are to be resolved, before the player decides on it.
//
//   module().show<UIResolvePreview>(ResolvePreviewData::ofParts({part}));
//   module().show<UIResolvePreview>(ResolvePreviewData::ofFragments(all, ResolvePreviewData::ALL));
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
  // Yields the preview for those of the things that are left, or an empty one. Null: the preview never changes.
  std::function<ResolvePreviewData()> now = {};
  int64_t count = 1;  // how many things are resolved
  // How many of them are purified. What that has cost doesn't come back.
  int64_t purified = 0;

  enum OfEach { ONE, ALL };  // how many pieces of each kind are resolved
  static ResolvePreviewData ofParts(const std::vector<OrdnanceInfo>& parts);
  static ResolvePreviewData ofPieces(const std::vector<PieceInfo>& pieces, OfEach num);  // of ordnance
  static ResolvePreviewData ofTreasures(const std::vector<TreasureInfo>& treasures);
  static ResolvePreviewData ofFragments(const std::vector<PieceInfo>& fragments, OfEach num);  // of treasures
};

class UIResolvePreview : public BasicPanel {
 public:
  static constexpr auto NAME = "UIResolvePreview";
  explicit UIResolvePreview(const PanelPlace& place);
  void setSubject(const ResolvePreviewData& data);

 private:
  void onUpdate();
  void draw();
  std::optional<Offer> resolutionOffer();
  void onResolve();
  void onCancel() { hide(); }
  ResolvePreviewData data_;
};
