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

struct Resource {
  int power = 0, typeid_ = 0;  // kind and id
  FIELDS(power, typeid_)
};

}  // namespace

TownTradeModule::TownTradeModule() {
  showActionType = ModuleShowType::LEFT;
  addPanels<TownTradePanel>();
  needsPayload(Modules::TownTradeModule);
  listen(AppEvent::PROXY_WORLD_TILES, &TownTradeModule::closeIfTownLost);
}

void TownTradeModule::onOpenModule(const ExtraMsg& extraMsg) {
  townId_ = extraMsg.get(Modules::TownTradeModule)->townId;
}

// The town may fall to others while the player trades there.
void TownTradeModule::closeIfTownLost() {
  constexpr int notOwnTown = -2;
  Row town = ConfigDataManager::find(ConfigData::TownWarConfig, townId_);
  const auto townInfo = proxy<WorldProxy>().tile({town.num("dataX"), town.num("dataY")}).townInfo;
  if (!townInfo || isOwnLegion(townInfo->legionName)) return;
  NetChannel::errorCodeHandler(CityWarProxy::TRADE, notOwnTown);  // says what the server would answer to a trade now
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

RewardItem TownTradeResPanel::paidItem() const {
  const Resource& resource = trade().cell<Resource>("resource");
  return {resource.power, resource.typeid_, int64_t(trade().num("tradeNum")) * proxy<RoleProxy>().getLegionLevel()};
}

RewardItem TownTradeResPanel::gainedItem(int choice) const {
  const auto& resources = trade().cells<Resource>("tradeResource" + std::to_string(choice));
  if (resources.empty()) return {};
  return {resources[0].power, resources[0].typeid_, paidItem().num * rateOf(choice) / 100};
}

int TownTradeResPanel::rateOf(int choice) const {
  const auto& ratios = proxy<CityWarProxy>().getExchangeRatios(module<TownTradeModule>().townId());
  return choice <= int(ratios.size()) ? ratios[size_t(choice - 1)] : 0;
}

void TownTradeResPanel::onShowHandler() {
  setText("scales/nameTxt", town().text("stateName"));
  TextureManager::updateImageView(find("scales/town"), fmt::format("images/map/town{}.png", town().num("cityIcon")));
  refresh();
}

void TownTradeResPanel::refresh() {
  setTradeTxt();
  drawChoices();
}

void TownTradeResPanel::setTradeTxt() {
  constexpr int price = 1;  // in tokens
  const TownTrades& trades = proxy<CityWarProxy>().getTrades(module<TownTradeModule>().townId());
  setText("info/leftTxt", std::to_string(trades.maxTownTradeNum - trades.curTownTradeNum));
  setText("info/tokenTxt", fmt::format("{}/{}", CityWarProxy::getTradeNum(), price));  // the player's tokens / price
}

void TownTradeResPanel::drawChoices() {
  auto showItem = [this](const char* place, const RewardItem& item) {
    UIIcon::on(find(place)).updateData(item, {.showName = true});
  };
  showItem("scales/paid", paidItem());
  showItem("scales/got", gainedItem(currentChoice_));
  offerOn(find("tradeBtn"), this, &TownTradeResPanel::exchangeOffer);
  fillRows(find("list"), {1, 2, 3, 4}, &TownTradeResPanel::drawRate);
}

std::optional<Offer> TownTradeResPanel::exchangeOffer() const {
  return Offer{.key = {paidItem().num, currentChoice_},
               .level = gainedItem(currentChoice_).num,
               .costs = {paidItem(), {GamePowerConfig::Item, CityWarProxy::tradeToken, 1}},
               .onYes = handler([town = module<TownTradeModule>().townId(), choice = currentChoice_] {
                 proxy<CityWarProxy>().trade(town, choice);
               })};
}

void TownTradeResPanel::drawRate(RateRow& row, const int& choice) {
  auto showItem = [](Sprite& picture, Text& name, const RewardItem& item) {
    const ItemLook look = ItemLook::of(item, {.isRes = true});
    TextureManager::updateImageView(picture, look.url);
    name.setText(look.name);
  };
  showItem(row.paid, row.paidName, paidItem());
  showItem(row.gained, row.gainedName, gainedItem(choice));
  row.rate.setText(fmt::format("1：{:g}", rateOf(choice) / 100.));
  row.chosen.setVisible(choice == currentChoice_);
  onGuardedTap(row.root, &TownTradeResPanel::onChoose, choice);
}

void TownTradeResPanel::onChoose(int choice) {
  if (currentChoice_ == choice) return;
  currentChoice_ = choice;
  drawChoices();
}
