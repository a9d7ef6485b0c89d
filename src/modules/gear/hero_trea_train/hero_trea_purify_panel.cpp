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
  onHarmlessTap(find("restoreBtn"), &HeroTreaPurifyPanel::onRestore);
  listen(AppEvent::PROXY_TREASURE_PURIFY_SUCCESS, &HeroTreaPurifyPanel::purifySuccess);
  listen(AppEvent::PROXY_ITEMINFO_UPDATE, &HeroTreaPurifyPanel::drawPrices);
}

void HeroTreaPurifyPanel::onShowHandler() {
  endEffects();
  isPurified_ = false;
  shownId_ = 0;
  updateView();
}

void HeroTreaPurifyPanel::updateView() {
  constexpr double changeTime = 500;  // ms, until the lights have covered the old attributes
  const TreasureInfo* now = treasure();
  if (!now) return;
  showTreasure(*now);

  const bool isNewResult = isPurified_ && shownId_ == now->id;
  isPurified_ = false;
  shownId_ = now->id;
  const auto before = std::exchange(shown_, now->baseInfo);
  if (!isNewResult) return drawPurified();

  showChanges(before, now->baseInfo);
  TimerManager::addOnce(changeTime, handler(this, &HeroTreaPurifyPanel::drawPurified));
}

void HeroTreaPurifyPanel::drawPurified() {
  constexpr size_t besideLocked = 3;  // attributes of a treasure whose fourth one is still locked
  const TreasureInfo* now = treasure();
  if (!now) return;

  const std::vector<TreasureAttribute>& purified = now->baseInfo;
  int bonus = proxy<HeroTreasureProxy>().getSlotBonus(*now);
  lock_.setVisible(purified.size() == besideLocked);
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
    line.extra.setText("+" + (bonus > 0 ? HeroTreasureProxy::handleBasalAttNum(value, bonus) : "0") +
                       TextWords::get(3822));  // （进阶）
    NodeUtils::alignNodeL2R({&line.value, &line.extra}, 8);
  }

  drawPrices();
}

void HeroTreaPurifyPanel::drawPrices() {
  const TreasureInfo* now = treasure();
  if (!now) return;
  RewardItem price = HeroTreasureProxy::getMaterialPrice(*now);
  int64_t held = proxy<RoleProxy>().getRolePowerValue(price);  // told by the icon's tip
  UIIcon::on(find("normalPrice/icon")).updateData({price.power, price.typeid_, held}, {.showNum = false});
  Text& num = find("normalPrice/numTxt");
  num.setText(StringUtils::formatNumberByK3(double(price.num)));
  num.setColor(held >= price.num ? num.ownColor() : ColorUtils::wordRedColor);

  setText("luxuryPrice/numTxt", std::to_string(HeroTreasureProxy::getGoldPrice()));
  offerOn(find("normalPurifyBtn"), this, &HeroTreaPurifyPanel::purifyOffer, false);
  offerOn(find("luxuryPurifyBtn"), this, &HeroTreaPurifyPanel::purifyOffer, true);
}

void HeroTreaPurifyPanel::showChanges(const std::vector<TreasureAttribute>& before,
                                      const std::vector<TreasureAttribute>& now) {
  for (size_t i = 0; i < lines_.size(); ++i) {
    bool wasThere = i < before.size();
    bool isThere = i < now.size();
    if (wasThere && isThere && before[i].level != now[i].level) {
      Effects::play("rgb-bj-xilianshengji", lines_[i].light, {.once = true});
    } else if (wasThere != isThere || (isThere && before[i].typeid_ != now[i].typeid_)) {
      Effects::play("rgb-bj-xilianqiehuan", lines_[i].light, {.once = true});
    }
  }
}

void HeroTreaPurifyPanel::purifySuccess(int64_t purified) {
  if (purified != shownId_) return;  // he has opened another one meanwhile
  isPurified_ = true;
  queueEffect(handler(this, &HeroTreaPurifyPanel::play));
}

void HeroTreaPurifyPanel::play() { playLast(part() == 0 ? "rgb-bjjian-xilian" : "rgb-bjma-xilian"); }

std::optional<Offer> HeroTreaPurifyPanel::purifyOffer(bool forGold) const {
  const TreasureInfo* now = treasure();
  if (!now) return {};
  RewardItem price = HeroTreasureProxy::getMaterialPrice(*now);
  int gold = forGold ? HeroTreasureProxy::getGoldPrice() : 0;

  return Offer{.key = {now->id, forGold ? 0 : price.typeid_},
               .level = forGold ? 0 : price.num,
               .gold = gold,
               .isOnlyAboutGold = true,
               .costs = forGold ? std::vector<RewardItem>() : std::vector{price},
               .content = TextWords::get(Words::spendGold, gold),
               .onYes = handler([id = now->id, forGold] { proxy<HeroTreasureProxy>().purify(id, forGold); }),
               .checksGoldFirst = true,
               .whyNot = isPlaying() ? 3813 : 0};  // 正在洗练，请稍候
}

void HeroTreaPurifyPanel::onRestore() {
  const TreasureInfo* now = treasure();
  if (!now) return;
  auto choices = HeroTreasureProxy::packBestInfos(*now);
  if (choices.empty()) return say(3811);  // 还没有可还原的洗练属性
  module().show<UITreasureSelect>(TreasureSelect{
      choices, handler(this, [id = now->id](int number) { return proxy<HeroTreasureProxy>().restore(id, number); })});
}
