#include "modules/gear/hero_trea_train/hero_trea_purify_panel.h"

#include "component/screen/basic_module.h"
#include "component/screen/effects.h"
#include "component/screen/node_utils.h"
#include "component/screen/texture_manager.h"
#include "component/widget/gear/treasure_view.h"
#include "component/widget/image_paths.h"
#include "component/widget/offer_button.h"
#include "component/widget/ui_icon.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "framework/string_utils.h"
#include "framework/timer_manager.h"
#include "game/proxy/player/item_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/say.h"
#include "game/text_words.h"
#include "game/words.h"
#include "modules/gear/hero_trea_train/ui_treasure_select.h"

HeroTreaPurifyPanel::HeroTreaPurifyPanel(const PanelPlace& place) : TreasureTab(place) {
  onTap(find("restoreBtn"), &HeroTreaPurifyPanel::onRestore);
  listen(AppEvent::PROXY_TREASURE_PURIFY_SUCCESS, &HeroTreaPurifyPanel::purifySuccess);
  listen(AppEvent::PROXY_ITEMINFO_UPDATE, &HeroTreaPurifyPanel::drawPrices);
}

void HeroTreaPurifyPanel::onShowHandler() {
  endEffects();
  awaitsResult_ = false;
  shownTreasureId_ = 0;
  updateView();
}

void HeroTreaPurifyPanel::updateView() {
  constexpr double changeTime = 500;  // ms, until the lights have covered the old attributes
  const TreasureInfo* treasure = getTreasure();
  if (!treasure) return;
  showTreasure(*treasure);

  const bool isNewResult = awaitsResult_ && shownTreasureId_ == treasure->id;
  awaitsResult_ = false;
  shownTreasureId_ = treasure->id;
  const auto formerAttributes = std::exchange(shownAttributes_, treasure->baseInfo);
  if (!isNewResult) return drawPurified();

  showChanges(formerAttributes, treasure->baseInfo);
  TimerManager::addOnce(changeTime, handler(this, &HeroTreaPurifyPanel::drawPurified));
}

void HeroTreaPurifyPanel::drawPurified() {
  constexpr size_t countWithLock = 3;  // attributes of a treasure whose fourth one is still locked
  const TreasureInfo* treasure = getTreasure();
  if (!treasure) return;

  const std::vector<TreasureAttribute>& purified = treasure->baseInfo;
  int bonus = proxy<HeroTreasureProxy>().getSlotBonus(*treasure);
  lock_.setVisible(purified.size() == countWithLock);
  find("emptyTxt")->setVisible(purified.empty());

  for (size_t i = 0; i < lines_.size(); ++i) {
    Line& line = lines_[i];
    line.root.setVisible(!purified.empty());
    line.body.setVisible(i < purified.size());
    if (i >= purified.size()) continue;

    const TreasureAttribute& attribute = purified[i];
    AttrCell value = HeroTreasureProxy::getHighAttInfoByBaseInfo(attribute);
    TextureManager::updateImageView(line.icon, ImagePaths::getTreasureHighAttImgUrl(attribute.typeid_));
    line.name.setText(ConfigDataManager::find(ConfigData::TreasureEnchantConfig, attribute.typeid_).text("name"));
    line.level.setText(TreasureFacts::levelText(attribute.level));
    line.value.setText("+" + HeroTreasureProxy::handleBasalAttNum(value));
    const std::string slotBonus = bonus > 0 ? HeroTreasureProxy::handleBasalAttNum(value, bonus) : "0";
    line.extra.setText("+" + slotBonus + TextWords::get(3822));  // （进阶）
    NodeUtils::alignNodeL2R({&line.value, &line.extra}, 8);
  }

  drawPrices();
}

void HeroTreaPurifyPanel::drawPrices() {
  const TreasureInfo* treasure = getTreasure();
  if (!treasure) return;
  RewardItem price = HeroTreasureProxy::getMaterialPrice(*treasure);
  int64_t owned = proxy<RoleProxy>().getRolePowerValue(price);  // the player reads it in the icon's tip
  UIIcon::on(find("normalPrice/icon")).updateData({price.power, price.typeid_, owned}, {.showNum = false});
  Text& num = find("normalPrice/numTxt");
  num.setText(StringUtils::formatNumberByK3(double(price.num)));
  num.setColor(owned >= price.num ? num.ownColor() : ColorUtils::wordRedColor);

  setText("luxuryPrice/numTxt", std::to_string(HeroTreasureProxy::getGoldPrice()));
  offerOn(find("normalPurifyBtn"), this, &HeroTreaPurifyPanel::purifyOffer, false);
  offerOn(find("luxuryPurifyBtn"), this, &HeroTreaPurifyPanel::purifyOffer, true);
}

void HeroTreaPurifyPanel::showChanges(const std::vector<TreasureAttribute>& former,
                                      const std::vector<TreasureAttribute>& current) {
  for (size_t i = 0; i < lines_.size(); ++i) {
    const bool wasThere = i < former.size();
    const bool isThere = i < current.size();
    const bool hasNewLevel = wasThere && isThere && former[i].level != current[i].level;
    const bool hasNewKind = wasThere != isThere || (isThere && former[i].typeid_ != current[i].typeid_);
    if (hasNewLevel) {
      Effects::play("rgb-bj-xilianshengji", lines_[i].light, {.once = true});
    } else if (hasNewKind) {
      Effects::play("rgb-bj-xilianqiehuan", lines_[i].light, {.once = true});
    }
  }
}

void HeroTreaPurifyPanel::purifySuccess(int64_t treasureId) {
  if (treasureId != shownTreasureId_) return;  // the player has opened another one meanwhile
  awaitsResult_ = true;
  queueEffect(handler(this, &HeroTreaPurifyPanel::playPurifying));
}

void HeroTreaPurifyPanel::playPurifying() { playLast(part() == 0 ? "rgb-bjjian-xilian" : "rgb-bjma-xilian"); }

std::optional<Offer> HeroTreaPurifyPanel::purifyOffer(bool forGold) const {
  const TreasureInfo* treasure = getTreasure();
  if (!treasure) return {};
  RewardItem price = HeroTreasureProxy::getMaterialPrice(*treasure);
  int gold = forGold ? HeroTreasureProxy::getGoldPrice() : 0;

  return Offer{.key = {treasure->id, forGold ? 0 : price.typeid_},
               .level = forGold ? 0 : price.num,
               .gold = gold,
               .isOnlyAboutGold = true,
               .costs = forGold ? std::vector<RewardItem>() : std::vector{price},
               .content = TextWords::get(Words::spendGold, gold),
               .onYes = handler([id = treasure->id, forGold] { proxy<HeroTreasureProxy>().purify(id, forGold); }),
               .checksGoldFirst = true,
               .whyNot = isPlaying() ? 3813 : 0};  // 正在洗练，请稍候
}

void HeroTreaPurifyPanel::onRestore() {
  const TreasureInfo* treasure = getTreasure();
  if (!treasure) return;
  auto choices = HeroTreasureProxy::packBestInfos(*treasure);
  if (choices.empty()) return say(3811);  // 还没有可还原的洗练属性
  const auto restore = [id = treasure->id](int number) { return proxy<HeroTreasureProxy>().restore(id, number); };
  module().show<UITreasureSelect>(TreasureSelect{choices, handler(this, restore)});
}
