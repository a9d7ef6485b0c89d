#include "modules/city/warehouse/warehouse_module.h"

#include "component/screen/node_utils.h"
#include "component/screen/texture_manager.h"
#include "component/widget/player/ui_resource_buy.h"
#include "component/widget/rich_label.h"
#include "component/widget/ui_icon.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "framework/string_utils.h"
#include "framework/time_utils.h"
#include "game/proxy/player/item_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/text_words.h"

using Power = PlayerPowerDefine;

WarehouseModule::WarehouseModule() {
  showActionType = ModuleShowType::LEFT;
  addPanels<WarehousePanel>();
  listen(AppEvent::PROXY_ITEM_DEAL, handler(tellUsedOrBought));
}

// ---- what is shown

namespace {

constexpr int kFestivals[] = {3191, 3192, 3193, 3194};  // items that speed up the whole city

bool isFestival(const ItemBuffInfo& buff) { return std::ranges::find(kFestivals, buff.itemId) != std::end(kFestivals); }

std::string timeLeft(const ItemBuffInfo& buff) {
  return TimeUtils::getStandardFormatTimeString8(proxy<ItemBuffProxy>().getBuffRemainTime(buff.slot()));
}

int64_t roleValue(int attribute) { return proxy<RoleProxy>().getRoleAttrValue(attribute); }
// How much of each resource the warehouse keeps from robbers.
int64_t protectedStock() { return roleValue(Power::POWER_warehouse_Yield); }

}  // namespace

struct WarehousePanel::Resource {
  int id, capacity, yield, bonus;  // attributes of the player's role
  int fillListId;                  // the list in FillListConfig with the items that refill it
  std::string name() const { return std::string(ConfigDataManager::find(ConfigData::ResourceConfig, id).text("name")); }
};
const WarehousePanel::Resource WarehousePanel::resources[] = {
    {Power::POWER_tael, Power::POWER_tael_Capacity, Power::POWER_tael_Yield, Power::NOR_POWER_taelyield, 1},
    {Power::POWER_iron, Power::POWER_iron_Capacity, Power::POWER_iron_Yield, Power::NOR_POWER_ironyield, 2},
    {Power::POWER_stones, Power::POWER_stones_Capacity, Power::POWER_stones_Yield, Power::NOR_POWER_stonesyield, 3},
    {Power::POWER_wood, Power::POWER_wood_Capacity, Power::POWER_wood_Yield, Power::NOR_POWER_woodyield, 4},
    {Power::POWER_food, Power::POWER_food_Capacity, Power::POWER_food_Yield, Power::NOR_POWER_foodyield, 5},
};

WarehousePanel::WarehousePanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("warehouse");
  setText("topPanel/titleTxt", TextWords::get(1000));  // 仓库
  for (Line& line : lines_) {
    Text& caption = line.root.find("numCaption");
    caption.setText(TextWords::get(1003));  // 储量
  }
  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &WarehousePanel::refresh);
  listen(AppEvent::ITEM_BUFF_UPDATE, &WarehousePanel::refresh);
}

void WarehousePanel::refresh() {
  constexpr int size = ColorUtils::tipSize18;
  constexpr Color plain = ColorUtils::commonColor::MiaoShu, good = ColorUtils::commonColor::Green;

  const RichLine protection = {{TextWords::get(1001), size, plain},  // 仓库保护每种资源
                               {StringUtils::formatNumberByK3(double(protectedStock())), size, good},
                               {TextWords::get(1010), size, plain}};  // ，敌军无法掠夺
  RichLabel::on(find("topPanel/infoTxt")).setString({protection});

  for (size_t i = 0; i < lines_.size(); ++i) drawLine(lines_[i], resources[i]);
}

// A ruined city yields half.
double WarehousePanel::yieldOf(const Resource& resource) {
  double yield = double(roleValue(resource.yield));
  return proxy<RoleProxy>().getBoomState().isLow ? yield / 2 : yield;
}

void WarehousePanel::drawLine(Line& line, const Resource& resource) {
  int64_t stock = roleValue(resource.id);
  int64_t capacity = roleValue(resource.capacity);

  UIIcon::on(line.icon).updateData({GamePowerConfig::Resource, resource.id, 0});
  line.name.setText(resource.name());
  line.yield.setText(StringUtils::formatNumberByK3(yieldOf(resource)));
  // formatHeldAgainst rounds the stock so that a warehouse that isn't full never reads as full.
  line.num.setText(StringUtils::formatHeldAgainst(stock, capacity, StringUtils::formatNumberByK3) + "/" +
                   StringUtils::formatNumberByK3(double(capacity)));
  line.bar.setProgress(stock, capacity);

  if (stock < protectedStock()) {
    line.state.setText(TextWords::get(1004));  // 受到保护
    line.state.setColor(ColorUtils::wordGoodColor);
  } else if (stock >= capacity) {
    line.state.setText(TextWords::get(1006));  // 仓库已满
    line.state.setColor(ColorUtils::wordBadColor);
  } else {
    line.state.setText(TextWords::get(1005));  // 超出保护
    line.state.setColor(ColorUtils::wordWhiteColor);
  }

  const auto& buffs = proxy<ItemBuffProxy>().getItemBuffInfos();
  bool isRuined = proxy<RoleProxy>().getBoomState().isLow;
  auto raisesYield = [&resource](const auto& buff) {
    return buff.first.powerId == resource.bonus || isFestival(buff.second);
  };
  bool isYieldChanged = isRuined || std::ranges::any_of(buffs, raisesYield);
  line.marker.setVisible(isYieldChanged);
  line.tip.setVisible(isYieldChanged);
  TextureManager::updateImageView(line.marker,
                                  isRuined ? "images/newGui2/State_sub.png" : "images/newGui2/State_add.png");
  NodeUtils::alignNodeL2R({&line.yield, &line.unit, &line.marker, &line.tip}, 4);

  onTap(line.tip, &WarehousePanel::onTip, &resource);
  onTap(line.get, &WarehousePanel::onRefill, resource.fillListId);
}

void WarehousePanel::onTip(const Resource* resource) {
  UITip::show(handler(this, &WarehousePanel::yieldTip, resource));
}

UITip::Content WarehousePanel::yieldTip(const Resource* resource) const {
  constexpr Color plain = ColorUtils::wordColorDark01;
  constexpr Color good = ColorUtils::wordColorDark03;
  constexpr Color bad = ColorUtils::wordColorDark04;
  const std::string name = resource->name();

  RichLabelLines tip;
  auto add = [&tip](const std::string& text, Color color) { tip.push_back({{text, ColorUtils::tipSize20, color}}); };
  add(TextWords::get(100000, name, StringUtils::formatNumberByK3(yieldOf(*resource))), plain);  // {}每小时产量：{}
  add(TextWords::get(100001), plain);  // 官邸、资源田与科技共同决定产量

  for (const auto& [slot, buff] : proxy<ItemBuffProxy>().getItemBuffInfos()) {
    const bool isForThisResource = slot.powerId == resource->bonus;
    const bool isForAllResources = slot.powerId == Power::NOR_POWER_cityspeedrate;
    if (Row honour = buff.honour(); honour && isForThisResource) {  // such as the court's thanks
      add(std::string(honour.text("info")), good);
    } else if (isForThisResource && buff.type == ItemBuffInfo::YIELD) {
      add(TextWords::get(100003, name, buff.value, timeLeft(buff)), good);  // {}基础产量+{}%，剩余{}
    } else if (isFestival(buff) && isForAllResources) {
      Row item = ConfigDataManager::find(ConfigData::ItemConfig, buff.itemId);
      add(TextWords::get(100002, item.text("name"), buff.value, timeLeft(buff)), good);  // {}：产量+{}%，剩余{}
    }
  }

  if (const auto& role = proxy<RoleProxy>(); role.getBoomState().isLow) {
    int64_t seconds = role.getBoomRemainTime(RoleProxy::BoomTime::NOT_LOW);
    // 城池低迷，产量减半，{}后恢复
    add(TextWords::get(100004, TimeUtils::getStandardFormatTimeString8(seconds)), bad);
  }
  return {tip};
}

void WarehousePanel::onRefill(int fillListId) { module().show<UIResourceBuy>(fillListId); }
