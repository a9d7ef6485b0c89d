#include "modules/heroes/hero_hall/hero_hall_popups.h"

#include "component/widget/ui_icon.h"
#include "framework/config_data_manager.h"
#include "game/text_words.h"
#include "modules/heroes/hero_hall/hero_hall_module.h"

HeroCompoundPanel::HeroCompoundPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(290012));
  recruitBtn.setText(TextWords::get(290013));
  getBtn.setText(TextWords::get(290014));
  onTap(recruitBtn, &HeroCompoundPanel::onRecruit);
  onTap(getBtn, &HeroCompoundPanel::onGet);
  listen(AppEvent::PROXY_HEROPIECE_UPDATE_INFO, &HeroCompoundPanel::onUpdate);
}
void HeroCompoundPanel::onShow(int pieceId) {
  pieceId_ = pieceId;
  draw();
}
void HeroCompoundPanel::onUpdate() { proxy<HeroProxy>().getHeroPieceNumByID(pieceId_) > 0 ? draw() : hide(); }
void HeroCompoundPanel::draw() {
  Row piece = ConfigDataManager::find(ConfigData::HeroPieceConfig, pieceId_);
  int owner = proxy<HeroProxy>().getHeroPieceNumByID(pieceId_);
  UIIcon& icon = UIIcon::on(find("icon"));
  icon.updateData({GamePowerConfig::HeroFragment, pieceId_, owner}, {.num = {{TextWords::get(290015)}}});
  icon.writeName(find("nameTxt"));
  setText("numTxt", std::to_string(owner));
  setText("descTxt", piece.text("desc"));
  bool isEnough = HeroHallModule::isEnough(pieceId_), isSuper = pieceId_ == HeroProxy::INSTEAD_HERO_PEICE_ID;
  recruitBtn.setVisible(isEnough);
  getBtn.setVisible(!isEnough && !isSuper);
}
void HeroCompoundPanel::onRecruit() {
  if (HeroHallModule::recruit(pieceId_)) hide();
}
void HeroCompoundPanel::onGet() {
  hide();
  module<HeroHallModule>().obtain(pieceId_);
}

HeroHallSalePanel::HeroHallSalePanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(290067));
  setText("saleBtn", TextWords::get(290067));
  onTap(find("saleBtn"), &HeroHallSalePanel::onSale);
  onTap(find("cancelBtn"), &HeroHallSalePanel::onCancel);
  listen(AppEvent::PROXY_HERO_UPDATE_INFO, &HeroHallSalePanel::onHeroUpdate);
}
void HeroHallSalePanel::onHeroUpdate() {
  if (!proxy<HeroProxy>().getInfoById(heroDbId_)) hide();
}
void HeroHallSalePanel::onShow(const HeroInfo& card) {
  heroDbId_ = card.heroDbId;
  auto gives = HeroProxy::getHeroConfigInfo(card.heroId).cells<RewardItem>("decompose");
  find("goods")->setVisible(!gives.empty());
  if (gives.empty()) return;
  UIIcon& icon = UIIcon::on(find("goods/icon"));
  icon.updateData(gives[0], {.showNum = false});
  icon.writeName(find("goods/nameTxt"));
  setText("goods/numTxt", "×" + std::to_string(gives[0].num));
}
void HeroHallSalePanel::onSale() {
  if (proxy<HeroProxy>().sellExpCard(heroDbId_)) hide();
}
