#include "modules/player/bag/bag_module.h"

#include "component/widget/trade/ui_goods_panel.h"
#include "component/widget/trade/ui_recharge.h"
#include "framework/config_data_manager.h"
#include "game/module_jump_manager.h"
#include "game/modules/player.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/trade/item_prices.h"
#include "game/say.h"
#include "game/text_words.h"
#include "modules/player/bag/bag_item_panel.h"
#include "modules/player/bag/bag_panel.h"

namespace {

// Buttons that say what they do.
void ask(const std::string& question, const Handler<void()>& use) {
  GameUi::current().showMessageBox(
      {.content = question, .onOk = use, .okText = TextWords::get(104), .cancelText = TextWords::get(101)});
}

}  // namespace

BagModule::BagModule() {
  showActionType = ModuleShowType::LEFT;
  hideRemoveEvent = false;  // an answer may come when the bag is closed already
  panels<BagPanel, BagAllItemPanel, BagResourcePanel, BagGItemPanel, BagOItemPanel>();
  listen(AppEvent::PROXY_BAG_CHANGEPOINT, &BagModule::onChangePoint);
  listen(AppEvent::PROXY_BAG_LEGIONCONTRIBUTE, &BagModule::onLegionContribute);
  listen(AppEvent::PROXY_BAG_SURFACEGOODSUSE, &BagModule::onSurfaceGoods);
}

void BagModule::useItem(const ItemInfo& item) {
  int typeId = lastTypeid_ = item.typeid_;
  switch (typeId) {
    case 3161:
      return askForToken({typeId, 4001, 5033, 5044});
    case 3162:
      return askForToken({typeId, 4002, 5045, 5046});
    case 3351:
      return openEspecialUse(typeId, EspecialUseOpen::RENAME_LEGION);
    case 3331:
      return openEspecialUse(typeId, EspecialUseOpen::RENAME_ROLE);
  }
  Row row = ConfigDataManager::find(ConfigData::ItemConfig, typeId);
  switch (row.num("type")) {
    case ItemType::FIND_CITY:
    case ItemType::FIND_TEAMS:
      return openEspecialUse(typeId, EspecialUseOpen::FIND_PLAYER);
    case ItemType::CHALLENGE:
      return openEspecialUse(typeId, EspecialUseOpen::CHALLENGE);
    case ItemType::BROADCAST:
      return openEspecialUse(typeId, EspecialUseOpen::BROADCAST);
    case ItemType::RED_PACKET:
      return giveRedPacket(typeId);
    case ItemType::CONTRIBUTION:
      return contributeToLegion(typeId);
    case ItemType::MOVE_CITY:
      GameUi::current().showMessageBox(
          {.content = TextWords::get(5048), .onOk = handler(this, [] { proxy<ItemProxy>().moveCity(); })});
      return;
  }
  if (item.num == 1 || row.num("use") == ItemProxy::USE_TYPE_SINGLE) return void(use(typeId, 1));
  GoodsOffer offer = GoodsOffer::toUse(typeId, UIMoveBtn::Start::Most);
  offer.onSure = handler(this, &BagModule::use, typeId);
  show<UIGoodsPanel>(offer);
}

// Some items say what they do.
bool BagModule::use(int typeId, int num) {
  if (!proxy<ItemProxy>().useItem({typeId, num})) return false;
  Row row = ConfigDataManager::find(ConfigData::ItemConfig, typeId);
  if (row.num("tipShow") == 1) GameUi::current().showSysMessage(std::string(row.text("useTips")));
  return true;
}

void BagModule::askForToken(const Token& token) {
  constexpr int withToken = 1, withoutToken = 2;
  bool has = proxy<ItemProxy>().getItemNumByType(token.token) > 0;
  int64_t price = has ? 0 : ItemPrices::of({GamePowerConfig::Item, token.token, 1});
  UseItemRequest request{token.typeId, 1, has ? withToken : withoutToken};
  ask(has ? TextWords::get(token.textWith) : TextWords::get(token.textWithout, price), handler(this, [request, price] {
        if (UIRecharge::canPay(price)) proxy<ItemProxy>().useItem(request);
      }));
}

void BagModule::contributeToLegion(int typeId) {
  if (proxy<RoleProxy>().hasLegion())
    proxy<ItemProxy>().contributeToLegion(typeId, 1);
  else
    say(4025);
}

void BagModule::giveRedPacket(int typeId) {
  int needed = ConfigDataManager::find(ConfigData::RedPacketConfig, itemEffect(typeId)).num("grantLevel");
  if (proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_level) >= needed)
    openEspecialUse(typeId, EspecialUseOpen::RED_PACKET);
  else
    say(391001, needed);
}

void BagModule::openEspecialUse(int typeId, EspecialUseOpen::Use use) {
  GameUi::current().openModule(Modules::EspecialGoodsUseModule, {typeId, use});
  hideSelf();
}

// The server chose the place: the player is shown it.
void BagModule::onChangePoint(const ChangePointAnswer& answer) { ModuleJumpManager::showTile({answer.x, answer.y}); }
void BagModule::onLegionContribute() { say(4026); }

// The server asks back before the effect of one item replaces that of another.
void BagModule::onSurfaceGoods(const SurfaceGoodsAnswer& push) {
  if (lastTypeid_ == 0 || !push.typeId) return;
  Handler<void()> use = handler(this, [typeId = lastTypeid_] { proxy<ItemProxy>().useItem({typeId, 1}); });
  if (*push.typeId == 0 || *push.typeId == lastTypeid_) return use();
  Row active = ConfigDataManager::find(ConfigData::ItemConfig, *push.typeId);
  if (active) ask(TextWords::get(5047, active.text("name")), use);
}
