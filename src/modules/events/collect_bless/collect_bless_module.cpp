#include "modules/events/collect_bless/collect_bless_module.h"

#include "component/screen/effects.h"
#include "component/screen/texture_manager.h"
#include "component/widget/component_utils.h"
#include "component/widget/ui_icon.h"
#include "component/widget/ui_tip.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "game/proxy/events/collect_bless_proxy.h"
#include "game/proxy/player/role_proxy.h"

CollectBlessPanel::CollectBlessPanel(const PanelPlace& place) : ActivityPanel(place) {
  setTitleImg("collectBless");
  for (int i = 0; i < 3; ++i) setText("head/infoTxt" + std::to_string(i + 1), TextWords::get(230451 + i));
  for (const char* side : {"head/lantern1", "head/lantern2"}) Effects::play("rpg-fenweidenglong", find(side));
  listen(AppEvent::PROXY_UPDATE_COLLECTBLESS, &CollectBlessPanel::updateList);
}

void CollectBlessPanel::updateList() {
  showPeriod("head/timeTxt");
  std::vector<Row> all;
  for (Row row : ConfigDataManager::table(ConfigData::CollectBlessConfig)) all.push_back(row);
  rows(find("list"), all, &CollectBlessPanel::renderItemPanel);
}
void CollectBlessPanel::renderItemPanel(Blessing& item, const Row& row) {
  constexpr int places = 4;
  const auto& parts = row.cells<RewardItem>("collectID");
  for (int i = 0; i < places; ++i) {
    Node& place = item.root.find("part" + std::to_string(i + 1));
    bool isNeeded = i < int(parts.size());
    place.setVisible(isNeeded);
    if (!isNeeded) continue;
    const RewardItem& part = parts[size_t(i)];
    int64_t held = proxy<RoleProxy>().getRolePowerValue(part);
    UIIcon::on(place).updateData(part, {.num = ComponentUtils::ownedOfNeeded(held, part.num)});
  }
  TextureManager::updateImageView(item.picture, fmt::format("images/collectBless/{}.png", row.num("IconID")));
  item.name.setText(row.text("name"));
  onSafeTap(item.picture, &CollectBlessPanel::onPicture, row.num("ID"));
  offerWonOn(item.button, &CollectBlessPanel::blessing, row.num("ID"));
}

void CollectBlessPanel::onPicture(int id) {
  Row row = ConfigDataManager::find(ConfigData::CollectBlessConfig, id);
  UITip::show({{{std::string(row.text("info")), ColorUtils::tipSize20, ColorUtils::commonColor::MiaoShu}}},
              std::string(row.text("name")));
}
std::optional<Offer> CollectBlessPanel::blessing(int id) const {
  Row row = ConfigDataManager::find(ConfigData::CollectBlessConfig, id);
  bool isThere = BlessProxy::canCollect(row);
  return Offer{.of = {id},
               .costs = row.cells<RewardItem>("collectID"),
               .content = TextWords::get(230455),
               .onYes = handler([activity = activityId(), id] { proxy<BlessProxy>().collect(activity, id); }),
               .whyNot = isThere ? 0 : 230454};
}
