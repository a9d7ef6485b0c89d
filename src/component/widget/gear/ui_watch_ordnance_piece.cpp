#include "component/widget/gear/ui_watch_ordnance_piece.h"

#include "component/screen/basic_module.h"
#include "component/widget/gear/ui_resolve_preview.h"
#include "component/widget/offer_button.h"
#include "component/widget/ui_icon.h"
#include "game/proxy/war/dungeon_proxy.h"
#include "game/reward_manager.h"
#include "game/text_words.h"

UIWatchOrdnancePiece::UIWatchOrdnancePiece(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(324));                      // 碎片信息
  setText("universalCaption", TextWords::get(8236));  // 万能碎片
  onTap(resolveBtn_, &UIWatchOrdnancePiece::onResolve);
  onTap(getBtn_, &UIWatchOrdnancePiece::onGet);
  listen(AppEvent::PARTS_PIECE_CHANGE_INFO, &UIWatchOrdnancePiece::onUpdate);
  listen(AppEvent::PROXY_TREASURE_PIECE_UPDATE_INFO, &UIWatchOrdnancePiece::onUpdate);
}

void UIWatchOrdnancePiece::setSubject(const RewardItem& piece) {
  piece_ = piece;
  draw();
  moveFromUnderThumb(compoundBtn_);
}

void UIWatchOrdnancePiece::onUpdate() {
  piece_.num = isOrdnance() ? proxy<PartsProxy>().getPieceNumByID(piece_.typeid_)
                            : proxy<HeroTreasureProxy>().getPieceNumByID(piece_.typeid_);
  if (piece_.num <= 0) return hide();
  draw();
}

// Universal pieces make up for missing pieces of ordnance; nothing does for those of treasures.
void UIWatchOrdnancePiece::draw() {
  Row row = RewardManager::getConfigByPowerAndID(piece_.power, piece_.typeid_).row;
  needed_ = row.num("num");

  UIIcon::on(find("icon")).updateWithName(piece_, find("nameTxt"), {.showNum = false, .isTouchable = false});
  setText("numTxt", std::to_string(piece_.num));
  setText("infoTxt", row.text("desc"));

  bool isMaterial = isOrdnance() && row.num("type") == PartsProxy::MATERIAL_PIECE;
  int universal = isOrdnance() && !isMaterial ? proxy<PartsProxy>().getPieceNumByID(PartsProxy::UNIVERSAL_PIECE) : 0;

  find("universalCaption")->setVisible(universal > 0);
  find("universalTxt")->setVisible(universal > 0);
  setText("universalTxt", "*" + std::to_string(universal));

  // A newer server may deliver a kind that the tables lack. `needed_` is then 0, and universal pieces could be spent
  // unasked.
  canCompound_ = row && !isMaterial && piece_.num + universal >= needed_;
  compoundBtn_.setVisible(canCompound_);
  offerOn(compoundBtn_, this, &UIWatchOrdnancePiece::compoundOffer);
  getBtn_.setVisible(isOrdnance() && !canCompound_);

  bool isAlone = !compoundBtn_.isVisible() && !getBtn_.isVisible();
  resolveBtn_.setX(isAlone ? getPanelRoot().width() / 2 : getPanelRoot().width() - getBtn_.x());
}

void UIWatchOrdnancePiece::onResolve() {
  std::vector<PieceInfo> pieces{{piece_.typeid_, int(piece_.num)}};
  hide();
  const auto preview = isOrdnance() ? ResolvePreviewData::ofPieces(pieces, ResolvePreviewData::ONE_OF_EACH)
                                    : ResolvePreviewData::ofFragments(pieces, ResolvePreviewData::ONE_OF_EACH);
  module().show<UIResolvePreview>(preview);
}

std::optional<Offer> UIWatchOrdnancePiece::compoundOffer() {
  if (!canCompound_) return {};
  int64_t missing = std::max<int64_t>(0, needed_ - piece_.num);
  return Offer{.key = {piece_.typeid_, missing},
               .costs = {{piece_.power, piece_.typeid_, needed_ - missing},
                         {piece_.power, PartsProxy::UNIVERSAL_PIECE, missing}},
               .content = missing > 0 ? TextWords::get(8237, missing) : "",  // 还差{}块碎片，是否用万能碎片代替？
               .onYes = handler(this, &UIWatchOrdnancePiece::send)};
}

void UIWatchOrdnancePiece::send() {
  const bool isSent = isOrdnance() ? proxy<PartsProxy>().pieceCompoundReq(piece_.typeid_)
                                   : proxy<HeroTreasureProxy>().compound(piece_.typeid_);
  if (isSent) hide();
}

void UIWatchOrdnancePiece::onGet() {
  hide();
  proxy<DungeonProxy>().onExterInstanceSender(PartsProxy::SOURCE);  // the campaign's adventure that drops ordnance
}
