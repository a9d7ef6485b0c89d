#include "component/widget/ui_icon.h"

#include <map>

#include <fmt/format.h>

#include "component/screen/effects.h"
#include "component/screen/node_utils.h"
#include "component/screen/texture_manager.h"
#include "component/widget/rich_label.h"
#include "component/widget/ui_icon_tip.h"
#include "framework/color_utils.h"
#include "framework/string_utils.h"
#include "framework/timer_manager.h"
#include "platform/core/until_restart.h"
#include "platform/scene/layout.h"
#include "platform/scene/sprite.h"

namespace {

constexpr float kLeastBadge = 25, kTextMargin = 10;  // widths; both margins together

// What UIIcon::setDetails has set, by the kind of the thing.
UntilRestart<std::map<int, Handler<bool(const UIIcon&)>>> detailsOfKind;

// Whether a tap opens a tip on things of this kind. About the others, the screens that show them say everything.
bool hasTip(int kind) {
  using Kind = GamePowerConfig;
  return kind != Kind::Other && kind != Kind::HeroTreasure && kind != Kind::HeroTreasureFragment;
}

std::string countText(const UIIcon& icon) {
  const int64_t num = icon.item().num;
  const std::string& word = icon.look().word;
  if (icon.options().fullNum) return std::to_string(num);
  if (num <= 1) return word;
  if (word.empty()) return StringUtils::formatNumberByK(double(num));
  // Behind a word, the game shortens only the number of an ordnance part's pieces.
  const bool isPiece = icon.item().power == GamePowerConfig::OrdnanceFragment;
  return word + "*" + (isPiece ? StringUtils::formatNumberByK(double(num)) : std::to_string(num));
}

}  // namespace

UIIcon::UIIcon(Node& holder) : root_(&holder.addChild(Layout::make("itemIcon"))) {
  NodeUtils::fitIntoParent(*root_);
  Taps::wire(*root_, handler(this, &UIIcon::onIconTouch), {.isHarmless = true});
}

void UIIcon::setDetails(int kind, const Handler<bool(const UIIcon&)>& open) { (*detailsOfKind)[kind] = open; }

void UIIcon::updateData(const RewardItem& item, const IconOptions& options) {
  const bool isDrawn = !look_.url.empty();
  const bool isSame = isDrawn && item == item_ && options == options_;
  item_ = item;
  options_ = options;
  if (isSame && options.effectDelay <= 0) return;  // a delayed gleam begins anew with each call
  look_ = ItemLook::of(item, options);

  Sprite& ground = root_->find("ground");
  Sprite& picture = root_->find("iconImg");
  Sprite& frame = root_->find("frame");
  TextureManager::updateImageView(ground, fmt::format("images/newGui1/IconGround{}.png", look_.quality));
  TextureManager::updateImageView(picture, look_.url);
  TextureManager::updateImageView(frame, fmt::format("images/newGui1/IconPinZhi{}.png", look_.quality));
  // The game shows these two without a frame.
  const bool isFrameless = options.isRes || item.power == GamePowerConfig::SoldierBarrack;
  frame.setVisible(options.showFrame && !isFrameless);
  ground.setVisible(frame.isVisible());
  root_->setTouchEnabled(options.isTouchable && hasTip(item.power));

  Node& nameBg = root_->find("nameBg");
  nameBg.setVisible(options.showName);
  Text& name = nameBg.find("txt");
  name.setText(look_.name);
  name.setColor(ColorUtils::getRichColorByQuality(look_.quality));
  nameBg.setSize(name.width() + kTextMargin, nameBg.height());
  name.setPosition(nameBg.middle());

  Node& times = root_->find("times");
  times.setVisible(options.multiple > 1);
  if (options.multiple > 1) TextureManager::updateImageView(times.find("figure"), options.mulUrl);

  showCount();

  Node& gleam = root_->find("gleam");
  gleam.setVisible(false);
  if (options.effectDelay > 0) {
    TimerManager::addOnce(options.effectDelay, handler(this, &UIIcon::startEffect));
  } else {
    startEffect();
  }
}

void UIIcon::updateWithName(const RewardItem& item, Text& name, const IconOptions& options) {
  updateData(item, options);
  name.setText(look_.name);
  name.setColor(ColorUtils::getColorByQuality(look_.quality));
}

// An ordnance part shows its levels in place of a count: how far it is strengthened and, above, how often it was
// remoulded.
void UIIcon::showCount() {
  std::string badge = fmt::format("images/newGui2/Frame_prop_box_{}.png", look_.quality);
  bool isPart = item_.power == GamePowerConfig::Ordnance && options_.strgthlv >= 0;
  RichLine text = options_.num;
  if (isPart) {
    text = {{fmt::format("Lv.{}", options_.strgthlv)}};
  } else if (text.empty()) {
    text = {{countText(*this), ColorUtils::getRichColorByQuality(look_.quality)}};
  }

  const bool isMoreThanOne = text.size() > 1 || (text[0].text != "" && text[0].text != "1");
  const bool hasNum = isPart || (options_.showNum && isMoreThanOne);
  showBadge("numBg", hasNum ? text : RichLine{}, badge);

  RichLine remoulds;
  if (isPart) remoulds = {{fmt::format("改.{}", options_.remoulv)}};
  showBadge("lvBg", remoulds, "images/newGui2/Frame_bg_box.png");
}

void UIIcon::showBadge(const char* name, const RichLine& text, std::string_view picture) {
  Sprite& badge = root_->find(name);
  badge.setVisible(!text.empty());
  if (text.empty()) return;

  TextureManager::updateImageView(badge, std::string(picture));
  Text& label = badge.find("txt");
  RichLabel::on(label).setString({text});
  badge.setSize(std::max(kLeastBadge, label.width() + kTextMargin), badge.height());
  label.setPosition(badge.middle());
}

void UIIcon::startEffect() {
  Node& gleam = root_->find("gleam");
  gleam.setVisible(true);
  if (look_.effect == effect_) return;
  effect_ = look_.effect;
  gleam.removeChildren();
  if (!effect_.empty()) Effects::play(effect_, gleam);
}

void UIIcon::onIconTouch() {
  auto open = detailsOfKind->find(item_.power);
  if (open != detailsOfKind->end() && open->second(*this)) return;
  IconOptions options = options_;
  if (item_.power == GamePowerConfig::HeroFragment) options.num.clear();  // the tip shows their plain number
  UIIconTip::show(item_, options);
}
