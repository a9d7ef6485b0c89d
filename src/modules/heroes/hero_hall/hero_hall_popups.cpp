#include "modules/heroes/hero_hall/hero_hall_popups.h"

#include "component/widget/component_utils.h"
#include "component/widget/offer_button.h"
#include "component/widget/ui_icon.h"
#include "framework/config_data_manager.h"
#include "game/text_words.h"
#include "game/words.h"
#include "modules/heroes/hero_hall/hero_hall_module.h"

HeroCompoundPanel::HeroCompoundPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(290012));  // 将魂详情
  recruitBtn_.setText(TextWords::get(Words::recruit));
  getBtn_.setText(TextWords::get(Words::obtain));
  onTap(getBtn_, &HeroCompoundPanel::onGet);
  listen(AppEvent::PROXY_HEROPIECE_UPDATE_INFO, &HeroCompoundPanel::onUpdate);
}

void HeroCompoundPanel::setSubject(int pieceId) {
  pieceId_ = pieceId;
  draw();
  moveFromUnderThumb(recruitBtn_);
}

void HeroCompoundPanel::onUpdate() {
  if (proxy<HeroProxy>().getHeroPieceNumByID(pieceId_) > 0) {
    draw();
  } else {
    hide();
  }
}

void HeroCompoundPanel::draw() {
  Row piece = ConfigDataManager::find(ConfigData::HeroPieceConfig, pieceId_);
  int owned = proxy<HeroProxy>().getHeroPieceNumByID(pieceId_);
  UIIcon::on(find("icon"))
      .updateWithName({GamePowerConfig::HeroFragment, pieceId_, owned}, find("nameTxt"),
                      {.num = {{TextWords::get(290015)}}});  // 将魂
  setText("numTxt", std::to_string(owned));
  setText("descTxt", piece.text("desc"));

  bool isEnough = HeroHallModule::hasEnoughPieces(pieceId_);
  bool isSuper = pieceId_ == HeroProxy::INSTEAD_HERO_PEICE_ID;  // these pieces stand in for any hero's
  recruitBtn_.setVisible(isEnough);
  offerOn(recruitBtn_, this, &HeroCompoundPanel::recruitOffer);
  getBtn_.setVisible(!isEnough && !isSuper);
}

std::optional<Offer> HeroCompoundPanel::recruitOffer() {
  Offer offer = HeroHallModule::recruitOffer(pieceId_);
  offer.onYes = handler(this, &HeroCompoundPanel::recruit);
  return offer;
}

void HeroCompoundPanel::recruit() {
  const bool isSent = proxy<HeroProxy>().compoundHero(pieceId_);
  if (isSent) hide();
}

void HeroCompoundPanel::onGet() {
  hide();
  module<HeroHallModule>().obtain(pieceId_);
}

HeroHallSalePanel::HeroHallSalePanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(290067));            // 出售
  setText("saleBtn", TextWords::get(290067));  // 出售
  onGuardedTap(find("saleBtn"), &HeroHallSalePanel::onSale);
  onTap(find("cancelBtn"), &HeroHallSalePanel::onCancel);
  listen(AppEvent::PROXY_HERO_UPDATE_INFO, &HeroHallSalePanel::draw);
}

void HeroHallSalePanel::setSubject(int64_t heroDbId) {
  heroDbId_ = heroDbId;
  draw();
  moveFromUnderThumb(find("saleBtn"));
}

void HeroHallSalePanel::draw() {
  const HeroInfo* cards = proxy<HeroProxy>().getInfoById(heroDbId_);
  if (!cards) return hide();
  Row kind = HeroProxy::getHeroConfigInfo(cards->heroId);
  setText("infoTxt", TextWords::get(290085, kind.text("name"), cards->num));  // 出售1张{}（现有{}张）可获得
  auto gives = kind.cells<RewardItem>("decompose");
  find("goods")->setVisible(!gives.empty());
  if (gives.empty()) return;
  ComponentUtils::renderGood(find("goods"), gives[0]);
}

void HeroHallSalePanel::onSale() {
  const bool isSent = proxy<HeroProxy>().sellExpCard(heroDbId_);
  if (isSent) hide();
}
