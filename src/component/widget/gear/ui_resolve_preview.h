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
  Handler<bool()> resolve;  // false while another request has no answer: the player taps again
  // Yields the preview for those of the things that are left, or an empty one. Null: the preview never changes.
  std::function<ResolvePreviewData()> now = {};
  int64_t count = 1;     // of the things that go
  int64_t purified = 0;  // of these; nothing comes back of what that has cost

  enum OfEach { ONE, ALL };  // how many pieces of each kind go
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
  std::optional<Offer> resolution();
  void onResolve();
  void onCancel() { hide(); }
  ResolvePreviewData data_;
};
