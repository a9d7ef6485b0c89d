#include "modules/heroes/pub/pub_shop_panel.h"

#include "component/screen/node_utils.h"
#include "component/widget/ui_icon.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "game/game_ui.h"
#include "game/player_power_define.h"
#include "game/proxy/heroes/pub_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/text_words.h"

namespace {

int64_t points() { return proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_jiuling); }
int64_t priceOf(const Row& goods) {
  auto price = goods.cells<RewardItem>("consume");
  return price.empty() ? 0 : price[0].num;
}

// What keeps the player from having it yet; empty when nothing does.
std::string lackOf(const Row& goods) {
  auto condition = goods.cells<int>("condition");  // an attribute of his, from, to
  if (condition.size() < 3) return {};
  int64_t value = proxy<RoleProxy>().getRoleAttrValue(condition[0]);
  if (condition[1] <= value && value <= condition[2]) return {};
  std::string name(ConfigDataManager::find(ConfigData::ResourceConfig, condition[0]).text("name"));
  return TextWords::get(366004, name, condition[1]);
}

}  // namespace

void PubShopPanel::onShowHandler() {
  proxy<PubProxy>().askShop();
  updatePubShopView();
}

void PubShopPanel::updatePubShopView() {
  setText("points/numTxt", std::to_string(points()));
  std::vector<Row> all;
  for (Row goods : ConfigDataManager::table(ConfigData::DrinkChangeConfig)) all.push_back(goods);
  std::ranges::stable_sort(all, {}, [](const Row& goods) { return goods.num("order"); });
  rows(find("list"), all, &PubShopPanel::drawGoods);
}

void PubShopPanel::drawGoods(Line& line, const Row& goods, int index) {
  int id = goods.num("ID"), most = goods.num("daymax");
  auto target = goods.cells<RewardItem>("target");
  if (!target.empty()) {
    UIIcon& icon = UIIcon::on(line.icon);
    icon.updateData(target[0]);
    icon.writeName(line.name);
  }
  line.times.setVisible(most != 0);
  line.bought.setText(std::to_string(proxy<PubProxy>().getPubShopTimesByID(id)));
  line.most.setText("/" + std::to_string(most));
  NodeUtils::alignNodeL2R({&line.name, &line.times}, 14);
  NodeUtils::alignNodeL2R({&line.bought, &line.most, &line.end});

  std::string lack = lackOf(goods);
  line.desc.setText(lack.empty() ? std::string(goods.text("describe")) : lack);
  line.desc.setColor(lack.empty() ? ColorUtils::wordYellowColor03 : ColorUtils::onPaper(ColorUtils::wordRedColor));
  line.price.setText(std::to_string(priceOf(goods)));
  onTap(line.exchange, &PubShopPanel::onExchange, id);
  NodeUtils::setEnable(line.exchange, lack.empty() && points() >= priceOf(goods));
  publish("item" + std::to_string(index), line.exchange);
}

void PubShopPanel::onExchange(int id) {
  if (points() < priceOf(ConfigDataManager::find(ConfigData::DrinkChangeConfig, id)))
    return GameUi::current().showSysMessage(TextWords::get(366010));
  proxy<PubProxy>().exchange(id);
}
