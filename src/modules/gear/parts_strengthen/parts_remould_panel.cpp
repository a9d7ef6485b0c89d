#include "modules/gear/parts_strengthen/parts_remould_panel.h"

#include "component/widget/offer_button.h"
#include "framework/config_data_manager.h"
#include "game/proxy/trade/item_prices.h"
#include "game/say.h"
#include "game/text_words.h"
#include "platform/scene/action.h"

namespace {

constexpr RewardItem kDrawings{GamePowerConfig::Item, 4020, 5};  // 改造图纸

}  // namespace

PartsRemouldPanel::PartsRemouldPanel(const PanelPlace& place) : PartsPanel(place) {
  setText("highest/txt", TextWords::get(8231));       // 改造等级已达上限
  setText("info/advancedTxt", TextWords::get(8235));  // 高级改造（不降低强化等级）
  advanced_.onChange(handler(this, &PartsRemouldPanel::onCheckBoxClicked));
  listen(AppEvent::PROXY_PARTS_CHANGE, &PartsRemouldPanel::partsChange);
}

std::vector<RewardItem> PartsRemouldPanel::materials() const {
  return ConfigDataManager::find(ConfigData::OrdnanceRemConfig,
                                 {{"remouldLv", part().remoulv}, {"quality", part().quality}, {"part", part().part}})
      .cells<RewardItem>("need");
}

void PartsRemouldPanel::draw() {
  constexpr int loss = 3;  // levels of strengthening
  constexpr int faintOpacity = 90;
  // A quality that is newer than the client's tables has no price there.
  bool isAtTop = part().remoulv >= PartsProxy::HIGHEST_REMOULD || materials().empty();
  remouldBtn_.setVisible(!isAtTop);
  if (isAtTop) return showPart(PartsLines::REMOULD_FIRST);
  offerOn(remouldBtn_, this, &PartsRemouldPanel::nextLevelOffer);

  OrdnanceInfo next = part();
  ++next.remoulv;
  if (!advanced_.isSelected()) next.strgthlv = std::max(next.strgthlv - loss, 0);
  showPart(PartsLines::REMOULD_FIRST, &next);

  auto price = materials();
  price.push_back(kDrawings);
  costs_.show(price);
  // Drawings are spent only if the part is to keep its strengthening.
  const size_t drawings = price.size() - 1;
  for (size_t i = 0; i < costs_.count(); ++i) {
    const bool isSpent = i != drawings || advanced_.isSelected();
    costs_.icon(i).setOpacity(isSpent ? 255 : faintOpacity);
  }
}

int PartsRemouldPanel::whyNotAdvanced() const {
  if (!ItemPrices::canPay(materials())) return 8218;  // 改造材料不足
  return ItemPrices::canPay({kDrawings}) ? 0 : 8219;  // 改造图纸不足
}

void PartsRemouldPanel::onCheckBoxClicked(bool isOn) {
  const int whyNot = isOn ? whyNotAdvanced() : 0;
  if (whyNot != 0) {
    advanced_.setSelected(false);
    say(whyNot);
  }
  draw();
}

// The tick stays until the player takes it away: without it the part loses some of its strength.
std::optional<Offer> PartsRemouldPanel::nextLevelOffer() const {
  bool isAdvanced = advanced_.isSelected();
  auto price = materials();
  if (isAdvanced) price.push_back(kDrawings);
  return Offer{
      .key = {part().id, isAdvanced},
      .level = part().remoulv,
      .costs = price,
      .onYes = handler([id = part().id, isAdvanced] { proxy<PartsProxy>().ordnanceRemouldReq(id, isAdvanced); }),
      .whyNot = isAdvanced ? whyNotAdvanced() : 0};
}

// The materials fly into the part.
void PartsRemouldPanel::partsChange(int64_t partId) {
  if (partId != part().id) return;  // the player has opened another part meanwhile

  constexpr float time = 0.5f, degrees = 50;
  constexpr size_t materialCount = 4;
  play("rgb-js-gaizhao");
  for (size_t i = 0; i < materialCount; ++i) {
    Node& icon = costs_.icon(i).find("icon");
    Node& flyingIcon = getPanelRoot().addChild(icon.clone());
    flyingIcon.setWorldPosition(icon.worldPosition());
    Vec2 target = getPanelRoot().toLocal(partIcon_.worldPosition());
    flyingIcon.run(
        act::sequence(act::together(act::rotateBy(time, degrees), act::scaleTo(time, 0), act::moveTo(time, target)),
                      act::removeSelf()));
  }
}
