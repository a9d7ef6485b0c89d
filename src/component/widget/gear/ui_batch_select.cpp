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
  for (Choice& choice : choices_) onGuardedTap(choice.root, &UIBatchSelect::onChoice, &choice.box);
  onTap(find("confirmBtn"), &UIBatchSelect::onConfirm);
  onTap(find("cancelBtn"), &UIBatchSelect::onCancel);
}

// Ordnance begins with the second quality.
void UIBatchSelect::setSubject(const BatchSelect& kind) {
  constexpr int white = 290019;  // 白色; the other colours follow it
  // For each BatchSelect: 军械, 军械碎片, 宝具, 宝具碎片.
  constexpr int things[] = {8201, 8204, Words::treasures, 3806};
  kind_ = kind;
  firstQuality_ = kind == BatchSelect::PARTS || kind == BatchSelect::PIECES ? 2 : 1;

  for (int i = 0; i < int(choices_.size()); ++i) {
    Choice& choice = choices_[size_t(i)];
    choice.box.setSelected(false);
    const int quality = firstQuality_ + i;
    choice.name.setText(TextWords::get(white + quality - 1) + TextWords::get(things[int(kind)]));
    choice.name.setColor(ColorUtils::getColorByQuality(quality));
  }
}

bool UIBatchSelect::isChosen(int quality) const {
  int box = quality - firstQuality_;
  return box >= 0 && box < int(choices_.size()) && choices_[size_t(box)].box.isSelected();
}

template <class T, class F>
std::vector<T> UIBatchSelect::chosen(const std::vector<T>& all, const F& qualityOf) const {
  std::vector<T> list;
  std::ranges::copy_if(all, std::back_inserter(list), [&](const T& thing) { return isChosen(qualityOf(thing)); });
  return list;
}

ResolvePreviewData UIBatchSelect::preview() const {
  const auto& parts = proxy<PartsProxy>();
  const auto& treasures = proxy<HeroTreasureProxy>();
  auto ofPart = [](const OrdnanceInfo& part) { return part.quality; };
  auto ofPiece = [](const PieceInfo& piece) {
    return ConfigDataManager::find(ConfigData::OrdnancePieceConfig, piece.typeid_).num("quality");
  };
  auto ofTreasure = [](const TreasureInfo& treasure) {
    return HeroTreasureProxy::getDataFromTreasureBaseConfig(treasure.typeid_).num("color");
  };
  auto ofFragment = [](const PieceInfo& piece) {
    return HeroTreasureProxy::getDataFromTreasurePieceConfig(piece.typeid_).num("quality");
  };

  using Data = ResolvePreviewData;
  switch (kind_) {
    case BatchSelect::PARTS:
      return Data::ofParts(chosen(parts.getOrdnanceUnEquipInfos(), ofPart));
    case BatchSelect::PIECES:
      return Data::ofPieces(chosen(parts.getPieceInfos(), ofPiece), Data::ALL_OF_EACH);
    case BatchSelect::TREASURES:
      return Data::ofTreasures(chosen(treasures.getUnEquipInfosList(), ofTreasure));
    case BatchSelect::FRAGMENTS:
      return Data::ofFragments(chosen(treasures.getAllTreasurePieceInfosList(), ofFragment), Data::ALL_OF_EACH);
  }
  return {};
}

void UIBatchSelect::onConfirm() {
  // For each BatchSelect: 没有符合条件的物品 or, of treasures, 所选品质中没有可分解的...
  constexpr int nothingChosen[] = {8232, 8232, 3807, 3808};
  const ResolvePreviewData chosenThings = preview();
  hide();
  if (chosenThings.count == 0) return say(nothingChosen[int(kind_)]);
  module().show<UIResolvePreview>(chosenThings);
}
