#include "modules/player/bag/bag_module.h"

#include "component/widget/trade/ui_goods_panel.h"
#include "framework/config_data_manager.h"
#include "game/game_ui.h"
#include "game/module_jump_manager.h"
#include "game/modules/player.h"
#include "game/proxy/player/item_buff_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/trade/item_prices.h"
#include "game/say.h"
#include "game/text_words.h"
#include "game/words.h"
#include "modules/player/bag/bag_panel.h"

namespace {
// Items that are used in a way of their own.
constexpr int kFarming = 3161, kDrill = 3162, kRenameRole = 3331, kRenameLegion = 3351;
constexpr int kDeed = 4001, kTally = 4002;  // the tokens that kFarming and kDrill cost

bool holds(int typeId) { return proxy<ItemProxy>().getItemNumByType(typeId) > 0; }
}  // namespace

BagModule::BagModule() {
  showActionType = ModuleShowType::LEFT;
  hideRemoveEvent = false;  // an answer may come when the bag is closed already
  addPanels<BagPanel>();
  listen(AppEvent::PROXY_BAG_CHANGEPOINT, &BagModule::onChangePoint);
  listen(AppEvent::PROXY_BAG_LEGIONCONTRIBUTE, &BagModule::onLegionContribute);
  listen(AppEvent::PROXY_BAG_SURFACEGOODSUSE, &BagModule::onReplaceQuestion);
  listen(AppEvent::PROXY_ITEM_DEAL, &BagModule::onUsed);
}

// Some items ask a question first. The others are used at once, or lead to another screen.
std::optional<Offer> BagModule::useOffer(int typeId) {
  if (!holds(typeId)) return {};

  // 使用后将消耗一张田契，确定使用吗？ / 背包中没有田契，是否花费{}元宝使用？
  if (typeId == kFarming) return useWithTokenOffer({typeId, kDeed, 5033, 5044});
  // 使用后将消耗一枚兵符，确定使用吗？ / 背包中没有兵符，是否花费{}元宝使用？
  if (typeId == kDrill) return useWithTokenOffer({typeId, kTally, 5045, 5046});
  if (ConfigDataManager::find(ConfigData::ItemConfig, typeId).num("type") == ItemType::MOVE_CITY)
    return moveCityOffer(typeId);
  if (mustAskAgain(typeId)) return replaceEffectOffer(proxy<ItemProxy>().getLastQuestion());

  return Offer{.key = {typeId},
               .costs = {{GamePowerConfig::Item, typeId, 1}},
               .onYes = handler(this, &BagModule::useNow, typeId)};
}

void BagModule::useNow(int typeId) {
  if (typeId == kRenameLegion) return openEspecialUse(typeId, EspecialUseOpen::RENAME_LEGION);
  if (typeId == kRenameRole) return openEspecialUse(typeId, EspecialUseOpen::RENAME_ROLE);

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
  }

  const bool canUseOnlyOne =
      proxy<ItemProxy>().getItemNumByType(typeId) == 1 || row.num("use") == ItemProxy::USE_TYPE_SINGLE;
  if (canUseOnlyOne) {
    proxy<ItemProxy>().useItem({typeId, 1});
  } else {
    show<UIGoodsPanel>(GoodsOffer::toUse(typeId, UIMoveBtn::Start::Most));
  }
}

// Only some items show a message after their use.
void BagModule::onUsed(const ItemDeal& deal) {
  bool hasMessage = ConfigDataManager::find(ConfigData::ItemConfig, deal.typeId).num("tipShow") == 1;
  if (isOpen() && hasMessage) tellUsedOrBought(deal);
}

Offer BagModule::confirmedUseOffer(int typeId, const std::string& question, const Handler<void()>& use) {
  return {.key = {typeId},
          .costs = {{GamePowerConfig::Item, typeId, 1}},
          .content = question,
          .onYes = use,
          .okText = TextWords::get(Words::use),
          .cancelText = TextWords::get(Words::cancel)};
}

std::optional<Offer> BagModule::moveCityOffer(int typeId) {
  if (!holds(typeId)) return {};
  // If an enemy drives the city away while the player reads the question, the question ends.
  const WorldTile cityTile = proxy<RoleProxy>().getWorldTilePos();
  return Offer{.key = {typeId, cityTile.x, cityTile.y},
               .costs = {{GamePowerConfig::Item, typeId, 1}},
               .content = TextWords::get(5048),  // 城池将迁往一处随机的空地，确定迁城吗？
               .onYes = handler([] { proxy<ItemProxy>().moveCity(); })};
}

// A player without the token pays gold.
std::optional<Offer> BagModule::useWithTokenOffer(const TokenItem& item) {
  constexpr int withToken = 1, withoutToken = 2;  // UseItemRequest::costType
  if (!holds(item.typeId)) return {};

  bool hasToken = holds(item.tokenTypeId);
  int64_t price = hasToken ? 0 : ItemPrices::of({GamePowerConfig::Item, item.tokenTypeId, 1});
  UseItemRequest request{item.typeId, 1, hasToken ? withToken : withoutToken};

  const std::string question =
      hasToken ? TextWords::get(item.textWithToken) : TextWords::get(item.textWithoutToken, price);
  Offer offer = confirmedUseOffer(item.typeId, question, handler([request] { proxy<ItemProxy>().useItem(request); }));
  offer.key = {item.typeId, int(hasToken)};
  offer.gold = price;
  if (hasToken) offer.costs.push_back({GamePowerConfig::Item, item.tokenTypeId, 1});
  return offer;
}

void BagModule::contributeToLegion(int typeId) {
  if (proxy<RoleProxy>().hasLegion()) {
    proxy<ItemProxy>().contributeToLegion(typeId, 1);
  } else {
    say(4025);  // 加入同盟后才能使用
  }
}

void BagModule::giveRedPacket(int typeId) {
  int needed = ConfigDataManager::find(ConfigData::RedPacketConfig, itemEffect(typeId)).num("grantLevel");
  if (proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_level) >= needed) {
    openEspecialUse(typeId, EspecialUseOpen::RED_PACKET);
  } else {
    say(391001, needed);  // 主公达到{}级才能发放红包
  }
}

void BagModule::openEspecialUse(int typeId, EspecialUseOpen::Use use) {
  hideSelf();  // before the popup opens, or else the bag would still be seen behind it
  GameUi::current().openModule(Modules::EspecialGoodsUseModule, {typeId, use});
}

// The server has chosen where the city stands now, so the player is shown the place.
void BagModule::onChangePoint(const ChangePointAnswer& answer) { ModuleJumpManager::showTile({answer.x, answer.y}); }
void BagModule::onLegionContribute() { say(4026); }  // 捐献成功

// The server asks back before the effect of one item replaces that of another. If it names no other one, there is
// nothing to ask the player, and the item is used at once.
void BagModule::onReplaceQuestion(const ReplaceQuestion& question) {
  if (question.active == 0 || question.active == question.typeId) {
    proxy<ItemProxy>().useItem({question.typeId, 1});
  } else if (ConfigDataManager::find(ConfigData::ItemConfig, question.active)) {
    Question::ask(handler(this, &BagModule::replaceEffectOffer, question));  // asks even if the bag is closed by now
  }
}

// Once the server has asked, it takes the next use for a yes, even if the player said no or never saw its question. So
// the client itself asks him again as long as the other effect lasts.
bool BagModule::mustAskAgain(int typeId) {
  const ReplaceQuestion& question = proxy<ItemProxy>().getLastQuestion();
  if (question.typeId != typeId || question.active == 0 || question.active == typeId) return false;
  auto isActive = [&question](const auto& buff) { return buff.second.itemId == question.active; };
  return std::ranges::any_of(proxy<ItemBuffProxy>().getItemBuffInfos(), isActive);
}

std::optional<Offer> BagModule::replaceEffectOffer(const ReplaceQuestion& question) {
  if (!holds(question.typeId)) return {};
  std::string activeName(ConfigDataManager::find(ConfigData::ItemConfig, question.active).text("name"));
  // 当前已有{}的效果，继续使用将覆盖，确定使用吗？
  return confirmedUseOffer(question.typeId, TextWords::get(5047, activeName),
                           handler([typeId = question.typeId] { proxy<ItemProxy>().useItem({typeId, 1}); }));
}
