#include "modules/heroes/hero_hall/hero_patch_panel.h"

#include "component/widget/offer_button.h"
#include "component/widget/ui_icon.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "game/text_words.h"
#include "game/words.h"
#include "modules/heroes/hero_hall/hero_hall_module.h"
#include "modules/heroes/hero_hall/hero_hall_popups.h"

namespace {
Row rowOf(int piece) { return ConfigDataManager::find(ConfigData::HeroPieceConfig, piece); }
}  // namespace

void HeroPatchPanel::onShowHandler() {
  if (module().isModuleRunAction()) return;  // the list is drawn once the module has slid in
  std::vector<Piece> pieces;
  for (auto [id, num] : proxy<HeroProxy>().getHeroPiece())
    if (num > 0 && rowOf(id)) pieces.push_back({id, num});
  // The best ones stand first.
  std::ranges::stable_sort(pieces, {}, [](const Piece& piece) { return -rowOf(piece.id).num("quality"); });
  fillCells(list_, pieces, &HeroPatchPanel::drawCell);
}

void HeroPatchPanel::drawCell(Cell& cell, const Piece& piece) {
  auto [id, num] = piece;
  Row row = rowOf(id);
  bool isSuper = id == HeroProxy::INSTEAD_HERO_PEICE_ID;
  bool isEnough = HeroHallModule::hasEnoughPieces(id);

  // A hero's pieces have his id, and are drawn as the hero himself, so that a tap on the icon tells about him.
  UIIcon::on(cell.icon).updateData({isSuper ? GamePowerConfig::HeroFragment : GamePowerConfig::Hero, id, num},
                                   {.num = {{TextWords::get(290083, num)}}, .isShareable = false});  // {}份
  cell.name.setText(row.text("name"));
  cell.name.setColor(ColorUtils::getColorByQuality(row.num("quality")));
  cell.desc.setText(row.text("desc"));

  cell.recruit.setVisible(isEnough);
  cell.get.setVisible(!isEnough);  // also for those that stand in for others, unlike in HeroCompoundPanel
  cell.recruit.setText(TextWords::get(Words::recruit));
  cell.get.setText(TextWords::get(Words::obtain));

  onTap(cell.root, &HeroPatchPanel::onPiece, id);
  offerOn(cell.recruit, this, &HeroPatchPanel::recruitOffer, id);
  onTap(cell.get, &HeroPatchPanel::onGet, id);
}

void HeroPatchPanel::onPiece(int pieceId) { module().show<HeroCompoundPanel>(pieceId); }
std::optional<Offer> HeroPatchPanel::recruitOffer(int pieceId) const { return HeroHallModule::recruitOffer(pieceId); }
void HeroPatchPanel::onGet(int pieceId) { module<HeroHallModule>().obtain(pieceId); }
