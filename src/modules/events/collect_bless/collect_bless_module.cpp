#include "modules/events/collect_bless/collect_bless_module.h"

#include "component/screen/effects.h"
#include "component/screen/node_utils.h"
#include "component/screen/texture_manager.h"
#include "component/widget/component_utils.h"
#include "component/widget/ui_icon.h"
#include "component/widget/ui_icon_tip.h"
#include "framework/config_data_manager.h"
#include "game/proxy/events/collect_bless_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/trade/item_prices.h"

CollectBlessPanel::CollectBlessPanel(const PanelPlace& place) : ActivityPanel(place) {
  setTitleImg("collectBless");
  setText("head/infoTxt1", TextWords::get(230451));  // 收集材料，书写福字，兑换吉祥好礼
  setText("head/infoTxt2", TextWords::get(230452));  // 材料可从日常任务和战功任务的宝箱中获得
  setText("head/infoTxt3", TextWords::get(230453));  // 点击福字可查看说明
  for (const char* lantern : {"head/lantern1", "head/lantern2"}) Effects::play("rpg-fenweidenglong", find(lantern));
  listen(AppEvent::PROXY_UPDATE_COLLECTBLESS, &CollectBlessPanel::updateList);
}

void CollectBlessPanel::updateList() {
  showPeriod("head/timeTxt");
  fillRows(find("list"), ConfigDataManager::filter(ConfigData::CollectBlessConfig, {}),
           &CollectBlessPanel::renderItemPanel);
}

void CollectBlessPanel::renderItemPanel(Blessing& item, const Row& row) {
  const auto& parts = row.cells<RewardItem>("collectID");
  const std::vector<Node*> places = NodeUtils::showRow(item.parts, "part", parts.size());
  for (size_t i = 0; i < places.size(); ++i) {
    int64_t owned = proxy<RoleProxy>().getRolePowerValue(parts[i]);
    UIIcon::on(*places[i]).updateData(parts[i], {.num = ComponentUtils::ownedOfNeeded(owned, parts[i].num)});
  }

  TextureManager::updateImageView(item.picture, fmt::format("images/collectBless/{}.png", row.num("IconID")));
  item.name.setText(row.text("name"));
  onTap(item.picture, &CollectBlessPanel::onPicture, row.num("ID"));
  offerAlsoAfterEndOn(item.button, &CollectBlessPanel::blessingOffer, row.num("ID"));
}

void CollectBlessPanel::onPicture(int id) {
  Row row = ConfigDataManager::find(ConfigData::CollectBlessConfig, id);
  constexpr int quality = 4;
  UIIconTip::show({GamePowerConfig::Other, row.num("IconID")}, {.folder = "collectBless",
                                                                .name = std::string(row.text("name")),
                                                                .dec = std::string(row.text("info")),
                                                                .quality = quality});
}

std::optional<Offer> CollectBlessPanel::blessingOffer(int id) const {
  const auto& materials = ConfigDataManager::find(ConfigData::CollectBlessConfig, id).cells<RewardItem>("collectID");
  return Offer{.key = {id},
               .costs = materials,
               .content = TextWords::get(230455),  // 是否消耗材料兑换该福字？
               .onYes = handler([activity = activityId(), id] { proxy<BlessProxy>().collect(activity, id); }),
               .whyNot = ItemPrices::canPay(materials) ? 0 : 230454};  // 材料不足
}
