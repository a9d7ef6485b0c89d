#include "modules/gear/equip_img/equip_img_module.h"

#include <fmt/format.h>

#include "component/screen/texture_manager.h"
#include "component/widget/gear/equip_piece.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "game/text_words.h"
#include "platform/scene/action.h"
#include "platform/scene/touch_area.h"

namespace {

// What helps a general to strike, then what protects him.
constexpr std::array kAttributes{SoldierDefine::POWER_atkRate,   SoldierDefine::POWER_hitRate,
                                 SoldierDefine::POWER_critRate,  SoldierDefine::POWER_hpMaxRate,
                                 SoldierDefine::POWER_dodgeRate, SoldierDefine::POWER_defRate};

}  // namespace

EquipImgPanel::EquipImgPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("wujiangtujian");
  for (size_t i = 0; i < facts_.size(); ++i) {
    TextureManager::updateImageView(facts_[i].icon, EquipPiece::signOf(kAttributes[i]));
    facts_[i].name.setText(EquipPiece::attributeOf(kAttributes[i]));
  }

  for (Row general : ConfigDataManager::table(ConfigData::GeneralsConfig)) {
    Node& node = row_.addChild(load("EquipImgCard"));
    cards_.push_back(&node);
    auto& card = node.getOrAttach<Card>();
    int color = general.num("color");
    TextureManager::updateImageView(card.ground, fmt::format("images/equip/wujiangBg{}", color));
    card.name.setText(general.text("name"));
    card.name.setColor(ColorUtils::getColorByQuality(color));
  }

  row_.onTouch(handler(this, &EquipImgPanel::onTouch));
  placeCards(0);
  listen(AppEvent::PROXY_UPDATE_ALL_HERO, &EquipImgPanel::drawFacts);
}

void EquipImgPanel::onShowHandler() {
  info_.stopActions();
  info_.setOpacity(255);
  drawFacts();
}

// A swipe turns to the next card, even if the finger leaves the cards. A tap chooses the card under the finger.
void EquipImgPanel::onTouch(const TouchEvent& touch) {
  constexpr float leastSwipe = 30;
  if (!touch.isOver()) return;
  const int direction = touch.swipeDirection(leastSwipe);
  if (direction != 0) return choose(general_ - direction);
  if (touch.kind == TouchEvent::Cancel || touch.aim == TouchEvent::Missed) return;

  const auto& drawn = row_.children();  // the card in front is the last one
  auto hit = std::find_if(drawn.rbegin(), drawn.rend(), [&](const auto& card) { return card->hitTest(touch.at); });
  if (hit == drawn.rend()) return;
  const auto card = std::ranges::find(cards_, hit->get());
  choose(int(card - cards_.begin()) + 1);
}

void EquipImgPanel::choose(int general) {
  constexpr float slide = 0.2f, fade = 0.3f;
  general = std::clamp(general, 1, int(cards_.size()));
  if (general_ == general) return;
  general_ = general;
  placeCards(slide);
  info_.stopActions();
  info_.run(act::sequence(act::fadeOut(fade), act::call(handler(this, &EquipImgPanel::drawFacts)), act::fadeIn(fade)));
}

// The nearer a card is to the middle, the larger it is and the more in front.
void EquipImgPanel::placeCards(float seconds) {
  constexpr float spacing = 140;
  constexpr float middleScale = 1.2f, lessPerPlace = 0.1f;
  for (int i = 1; i <= int(cards_.size()); ++i) {
    Node& card = *cards_[size_t(i) - 1];
    int distance = std::abs(i - general_);
    card.setZ(-distance);
    card.getOrAttach<Card>().shade.setVisible(distance > 0);

    const Vec2 place{row_.width() / 2 + float(i - general_) * spacing, row_.height() / 2};
    const float scale = std::max(1.f, middleScale - lessPerPlace * float(distance));
    card.stopActions();
    card.run(act::together(act::moveTo(seconds, place), act::scaleTo(seconds, scale)));
  }
}

void EquipImgPanel::drawFacts() {
  const auto& equips = proxy<EquipProxy>();
  Row general = ConfigDataManager::find(ConfigData::GeneralsConfig, general_);
  const GeneralInfo* owned = equips.getInfoById(general_);
  name_.setText(general.text("name"));
  name_.setColor(ColorUtils::getColorByQuality(general.num("color")));
  level_.setText("Lv." + (owned ? std::to_string(owned->generalLevel) : TextWords::get(756)));  // 0（未拥有）

  auto bonuses = equips.getBonusOfGeneral(general_);
  for (size_t i = 0; i < facts_.size(); ++i) facts_[i].value.setText(EquipPiece::plus(bonuses[kAttributes[i]]));
}
