#include "component/widget/gear/ui_batch_select.h"

#include "component/screen/basic_module.h"
#include "component/widget/gear/ui_resolve_preview.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "game/say.h"
#include "game/text_words.h"
#include "game/words.h"

UIBatchSelect::UIBatchSelect(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(331));  // 批量分解
  for (Choice& choice : choices_) onTap(choice.root, &UIBatchSelect::onChoice, &choice.box);
  onSafeTap(find("confirmBtn"), &UIBatchSelect::onConfirm);
  onSafeTap(find("cancelBtn"), &UIBatchSelect::onCancel);
}

// Ordnance begins with the second quality.
void UIBatchSelect::setSubject(const BatchSelect& kind) {
  constexpr int white = 290019;
  constexpr int things[] = {8201, 8204, Words::treasures, 3806};
  kind_ = kind;
  first_ = kind == BatchSelect::PARTS || kind == BatchSelect::PIECES ? 2 : 1;
  for (int i = 0; i < int(choices_.size()); ++i) {
    Choice& choice = choices_[size_t(i)];
    choice.box.setSelected(false);
    choice.name.setText(TextWords::get(white + first_ - 1 + i) + TextWords::get(things[int(kind)]));
    choice.name.setColor(ColorUtils::getColorByQuality(first_ + i));
  }
}

bool UIBatchSelect::isChosen(int quality) const {
  int box = quality - first_;
  return box >= 0 && box < int(choices_.size()) && choices_[size_t(box)].box.isSelected();
}

template <class T, class F>
std::vector<T> UIBatchSelect::chosen(const std::vector<T>& all, const F& qualityOf) const {
  std::vector<T> list;
  std::ranges::copy_if(all, std::back_inserter(list), [&](const T& one) { return isChosen(qualityOf(one)); });
  return list;
}

void UIBatchSelect::onConfirm() {
  auto show = [this](const auto& things, int noneText, const auto& preview) {
    if (things.empty()) return say(noneText);
    module().show<UIResolvePreview>(preview(things));
  };
  auto whole = [](auto preview) { return [preview](const auto& things) { return preview(things, true); }; };
  auto pieceQuality = [](TableName table) {
    return [table](const PieceInfo& piece) { return ConfigDataManager::find(table, piece.typeid_).num("quality"); };
  };
  auto& parts = proxy<PartsProxy>();
  auto& treasures = proxy<HeroTreasureProxy>();
  hide();
  switch (kind_) {
    case BatchSelect::PARTS:
      return show(chosen(parts.getOrdnanceUnEquipInfos(), [](const OrdnanceInfo& part) { return part.quality; }), 8232,
                  &ResolvePreviewData::ofParts);
    case BatchSelect::PIECES:
      return show(chosen(parts.getPieceInfos(), pieceQuality(ConfigData::OrdnancePieceConfig)), 8232,
                  whole(&ResolvePreviewData::ofPieces));
    case BatchSelect::TREASURES:
      return show(chosen(treasures.getUnEquipInfosList(),
                         [](const TreasureInfo& one) {
                           return HeroTreasureProxy::getDataFromTreasureBaseConfig(one.typeid_).num("color");
                         }),
                  3807, &ResolvePreviewData::ofTreasures);
    case BatchSelect::FRAGMENTS:
      return show(chosen(treasures.getAllTreasurePieceInfosList(), pieceQuality(ConfigData::TreasurePieceConfig)), 3808,
                  whole(&ResolvePreviewData::ofFragments));
  }
}
