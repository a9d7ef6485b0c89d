#include "component/widget/gear/ui_watch_ordnance_piece.h"

#include "component/screen/basic_module.h"
#include "component/widget/gear/ui_resolve_preview.h"
#include "component/widget/ui_icon.h"
#include "game/proxy/war/dungeon_proxy.h"
#include "game/reward_manager.h"
#include "game/text_words.h"

UIWatchOrdnancePiece::UIWatchOrdnancePiece(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(324));
  setText("universalCaption", TextWords::get(8236));
  onTap(partBtn, &UIWatchOrdnancePiece::onResolve);
  onTap(compoundBtn, &UIWatchOrdnancePiece::onCompound);
  onTap(getBtn, &UIWatchOrdnancePiece::onGet);
}

// Universal pieces make up for those of ordnance that lack; nothing does for those of treasures.
void UIWatchOrdnancePiece::onShow(const RewardItem& piece) {
  piece_ = piece;
  Row row = RewardManager::getConfigByPowerAndID(piece.power, piece.typeid_).row;
  needed_ = row.num("num");
  UIIcon& icon = UIIcon::on(find("icon"));
  icon.updateData(piece, {.showNum = false, .isTouchable = false});
  icon.writeName(find("nameTxt"));
  setText("numTxt", std::to_string(piece.num));
  setText("infoTxt", row.text("desc"));

  bool isMaterial = isOrdnance() && row.num("type") == PartsProxy::MATERIAL_PIECE;
  int universal = isOrdnance() && !isMaterial ? proxy<PartsProxy>().getPieceNumByID(PartsProxy::UNIVERSAL_PIECE) : 0;
  find("universalCaption")->setVisible(universal > 0);
  find("universalTxt")->setVisible(universal > 0);
  setText("universalTxt", "*" + std::to_string(universal));
  bool isEnough = !isMaterial && piece.num + universal >= needed_;
  compoundBtn.setVisible(isEnough);
  getBtn.setVisible(isOrdnance() && !isEnough);
  bool isAlone = !compoundBtn.isVisible() && !getBtn.isVisible();
  partBtn.setX(isAlone ? getPanelRoot().width() / 2 : getPanelRoot().width() - getBtn.x());
}

void UIWatchOrdnancePiece::onResolve() {
  std::vector<PieceInfo> pieces{{piece_.typeid_, int(piece_.num)}};
  hide();
  module().show<UIResolvePreview>(isOrdnance() ? ResolvePreviewData::ofPieces(pieces, false)
                                               : ResolvePreviewData::ofFragments(pieces, false));
}

void UIWatchOrdnancePiece::onCompound() {
  int64_t missing = needed_ - piece_.num;
  if (missing <= 0) return compound();
  GameUi::current().showMessageBox(
      {.content = TextWords::get(8237, missing), .onOk = handler(this, &UIWatchOrdnancePiece::compound)});
}
void UIWatchOrdnancePiece::compound() {
  if (isOrdnance() ? proxy<PartsProxy>().pieceCompoundReq(piece_.typeid_)
                   : proxy<HeroTreasureProxy>().compound(piece_.typeid_))
    hide();
}

void UIWatchOrdnancePiece::onGet() {
  hide();
  proxy<DungeonProxy>().onExterInstanceSender(PartsProxy::SOURCE);
}
