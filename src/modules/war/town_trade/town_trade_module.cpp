#include "modules/war/town_trade/town_trade_module.h"

#include <fmt/format.h>

#include "component/screen/texture_manager.h"
#include "component/widget/item_look.h"
#include "component/widget/offer_button.h"
#include "component/widget/ui_icon.h"
#include "framework/config_data_manager.h"
#include "game/modules/war.h"
#include "game/proxy/player/item_proxy.h"
#include "game/proxy/player/own_legion.h"
#include "game/proxy/war/city_war_proxy.h"
#include "game/proxy/world/world_proxy.h"
#include "game/text_words.h"
#include "game/words.h"

namespace {

struct Good {
  int power = 0, typeid_ = 0;
  FIELDS(power, typeid_)
};

}  // namespace

TownTradeModule::TownTradeModule() {
  showActionType = ModuleShowType::LEFT;
  addPanels<TownTradePanel, TownTradeResPanel>();
  needsPayload(Modules::TownTradeModule);
  listen(AppEvent::PROXY_WORLD_TILES, &TownTradeModule::onTiles);
}

void TownTradeModule::onOpenModule(const ExtraMsg& extraMsg) {
  townId_ = extraMsg.get(Modules::TownTradeModule)->townId;
}

// The town may fall to others while the player trades there.
void TownTradeModule::onTiles() {
  constexpr int trading = 470009, notOwn = -2;
  Row town = ConfigDataManager::find(ConfigData::TownWarConfig, townId_);
  const auto onMap = proxy<WorldProxy>().tile(town.num("dataX"), town.num("dataY")).townInfo;
  if (!onMap || isOwnLegion(onMap->legionName)) return;
  NetChannel::errorCodeHandler(trading, notOwn);  // says what the server would answer to a trade now
  hideSelf();
}

TownTradePanel::TownTradePanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("town_trade");
  tabs_.add<TownTradeResPanel>(TextWords::get(Words::resources));
}

TownTradeResPanel::TownTradeResPanel(const PanelPlace& place) : BasicPanel(place) {
  listen(AppEvent::PROXY_WARCITY_TOWN_TRADE, &TownTradeResPanel::refresh);  // a new day brings other rates
  listen(AppEvent::PROXY_WARCITY_TOWN_TRADE_END, &TownTradeResPanel::setTradeTxt);
  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &TownTradeResPanel::refresh);  // a higher legion trades more at once
  listen(AppEvent::PROXY_ITEMINFO_UPDATE, &TownTradeResPanel::setTradeTxt);
}

Row TownTradeResPanel::town() const {
  return ConfigDataManager::find(ConfigData::TownWarConfig, module<TownTradeModule>().townId());
}

Row TownTradeResPanel::trade() const { return ConfigDataManager::find(ConfigData::TradeConfig, town().num("tradeId")); }

RewardItem TownTradeResPanel::paid() const {
  const Good& good = trade().cell<Good>("resource");
  return {good.power, good.typeid_, int64_t(trade().num("tradeNum")) * proxy<RoleProxy>().getLegionLevel()};
}

RewardItem TownTradeResPanel::got(int offer) const {
  const auto& goods = trade().cells<Good>("tradeResource" + std::to_string(offer));
  if (goods.empty()) return {};
  return {goods[0].power, goods[0].typeid_, paid().num * rateOf(offer) / 100};
}

int TownTradeResPanel::rateOf(int offer) const {
  const auto& ratios = proxy<CityWarProxy>().getExchangeRatios(module<TownTradeModule>().townId());
  return offer <= int(ratios.size()) ? ratios[size_t(offer - 1)] : 0;
}

void TownTradeResPanel::onShowHandler() {
  setText("scales/nameTxt", town().text("stateName"));
  TextureManager::updateImageView(find("scales/town"), fmt::format("images/map/town{}.png", town().num("cityIcon")));
  refresh();
}

void TownTradeResPanel::refresh() {
  setTradeTxt();
  showOffers();
}

void TownTradeResPanel::setTradeTxt() {
  constexpr int price = 1;
  const TownTrades& trades = proxy<CityWarProxy>().getTrades(module<TownTradeModule>().townId());
  setText("info/leftTxt", std::to_string(trades.maxTownTradeNum - trades.curTownTradeNum));
  setText("info/tokenTxt", fmt::format("{}/{}", CityWarProxy::getTradeNum(), price));  // tokens that the player has
}

void TownTradeResPanel::showOffers() {
  auto show = [this](const char* place, const RewardItem& item) {
    UIIcon::on(find(place)).updateData(item, {.showName = true});
  };
  show("scales/paid", paid());
  show("scales/got", got(chosenOffer_));
  offerOn(find("tradeBtn"), this, &TownTradeResPanel::exchangeOffer);
  fillRows(find("list"), {1, 2, 3, 4}, &TownTradeResPanel::draw);
}

std::optional<Offer> TownTradeResPanel::exchangeOffer() const {
  return Offer{.key = {paid().num, chosenOffer_},
               .level = got(chosenOffer_).num,
               .costs = {paid(), {GamePowerConfig::Item, CityWarProxy::tradeToken, 1}},
               .onYes = handler([town = module<TownTradeModule>().townId(), offer = chosenOffer_] {
                 proxy<CityWarProxy>().trade(town, offer);
               })};
}

void TownTradeResPanel::draw(Rate& row, const int& offer) {
  constexpr int beforeFirst = PlayerPowerDefine::POWER_tael - 1;  // silver is IconRes1
  auto show = [](Sprite& picture, Text& name, const RewardItem& item) {
    TextureManager::updateImageView(picture, fmt::format("images/newGui1/IconRes{}.png", item.typeid_ - beforeFirst));
    name.setText(ItemLook::of(item).name);
  };
  show(row.paid, row.paidName, paid());
  show(row.got, row.gotName, got(offer));
  row.rate.setText(fmt::format("1：{:g}", rateOf(offer) / 100.));
  row.chosen.setVisible(offer == chosenOffer_);
  onTap(row.root, &TownTradeResPanel::onChoose, offer);
}

void TownTradeResPanel::onChoose(int offer) {
  if (chosenOffer_ == offer) return;
  chosenOffer_ = offer;
  showOffers();
}
