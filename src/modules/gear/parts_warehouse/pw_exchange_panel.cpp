#include "modules/gear/parts_warehouse/pw_exchange_panel.h"

#include "component/screen/node_utils.h"
#include "component/widget/rich_label.h"
#include "component/widget/ui_icon.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "game/game_ui.h"
#include "game/proxy/gear/parts_proxy.h"
#include "game/proxy/player/item_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/text_words.h"

namespace {

int spar() { return proxy<ItemProxy>().getItemNumByType(PlayerPowerDefine::POWER_PWSpar); }
int64_t priceOf(const Row& offer) { return offer.cells<RewardItem>("consume").at(0).num; }

// [attribute, least, most]
bool isOffered(const Row& offer) {
  const auto& condition = offer.cells<int>("condition");
  int value = proxy<RoleProxy>().getRoleAttrValue(condition[0]);
  return value >= condition[1] && value <= condition[2];
}

}  // namespace

void PWExchangePanel::updateSparExchangeView() {
  setText("topPanel/numLab", std::to_string(spar()));
  auto offers = ConfigDataManager::filter(ConfigData::OrdnanceShopConfig, {});
  std::ranges::sort(offers, {}, [](const Row& row) { return row.num("sort"); });
  rows(list, offers, &PWExchangePanel::drawOffer);
}

void PWExchangePanel::drawOffer(Offer& offer, const Row& row, int) {
  UIIcon& icon = UIIcon::on(offer.icon);
  icon.updateData(row.cells<RewardItem>("target").at(0));
  icon.writeName(offer.name);

  int used = proxy<PartsProxy>().getSparExchangeTimeByID(row.num("ID")), most = row.num("daymax");
  offer.today.setVisible(most > 0);
  RichLabel::on(offer.today)
      .setString({{{TextWords::get(8240) + " "},
                   {std::to_string(used), used >= most ? ColorUtils::wordBadColor : ColorUtils::wordGoodColor},
                   {"/" + std::to_string(most) + TextWords::get(8245)}}});
  NodeUtils::alignNodeL2R({&offer.name, &offer.today}, 12);

  bool isOpen = isOffered(row);
  const auto& condition = row.cells<int>("condition");
  Row attribute = ConfigDataManager::find(ConfigData::ResourceConfig, condition[0]);
  RichLine needs{{TextWords::get(8241, attribute.text("name"), condition[1]), ColorUtils::wordBadColor}};
  RichLabel::on(offer.desc).setString(isOpen ? RichLabelLines{{{std::string(row.text("describe"))}}} : RichLabelLines{needs});

  offer.price.setText(std::to_string(priceOf(row)));
  NodeUtils::centerNodes({&offer.spar, &offer.price}, offer.btn.width());
  NodeUtils::setEnable(offer.btn, isOpen && spar() >= priceOf(row));
  onTap(offer.btn, &PWExchangePanel::onExchange, row);
}

void PWExchangePanel::onExchange(const Row& row) {
  if (spar() < priceOf(row)) return GameUi::current().showSysMessage(TextWords::get(8239));
  proxy<PartsProxy>().sparExchangeReq(row.num("ID"));
}
