#include "modules/heroes/pub/rich_text_animation.h"

#include "component/widget/item_look.h"
#include "component/widget/rich_label.h"
#include "framework/color_utils.h"
#include "game/global_config.h"
#include "platform/scene/action.h"

namespace {

constexpr float kLineDelay = GlobalConfig::RichTxt_X_LineDelay, kCrossing = GlobalConfig::RichTxt_X_MoveToDelay;
static_assert(kCrossing <= 3 * kLineDelay, "a line is needed again while it is still on its way");

RichLine lineOf(const PubNotice& notice) {
  constexpr int size = GlobalConfig::RichTxt_X_FontSize;
  ItemLook look = ItemLook::of(notice.reward);
  Color gain = ColorUtils::getRichColorByQuality(look.quality);
  return {{notice.name, size, GlobalConfig::RichTxt_X_NameColor},
          {"获得", size, GlobalConfig::RichTxt_X_InfoColor},
          {look.name, size, gain},
          {"*" + std::to_string(notice.reward.num), size, gain}};
}

}  // namespace

RichTextAnimation::RichTextAnimation(Node& strip)
    : strip_(strip), lines_{strip.find<Text>("line1"), strip.find<Text>("line2"), strip.find<Text>("line3")} {}

void RichTextAnimation::updateTextInfos(const std::vector<PubNotice>& notices) {
  if (notices.empty()) return;
  removeAll();
  notices_ = notices;
  strip_.setVisible(true);
  strip_.run(act::after(kLineDelay, handler(this, &RichTextAnimation::showNextNotice)));
}

void RichTextAnimation::removeAll() {
  strip_.stopActions();
  strip_.setVisible(false);
  for (Text& line : lines_) {
    line.stopActions();
    line.setVisible(false);
  }
  notices_.clear();
  nextNotice_ = 0;
}

void RichTextAnimation::showNextNotice() {
  Text& line = lines_[nextNotice_ % lines_.size()];
  RichLabel::on(line).setString({lineOf(notices_[nextNotice_])});
  line.stopActions();
  line.setVisible(true);
  line.setX(strip_.width());

  float distance = strip_.width() + RichLabel::on(line).realWidth();
  // `onBeat` moves it 20 times a second, not in every frame, which spares the phone.
  line.run(act::onBeat(act::sequence(act::moveBy(kCrossing, {-distance, 0}), act::hide())));

  nextNotice_ = (nextNotice_ + 1) % notices_.size();
  bool isLastNotice = nextNotice_ == 0;  // the last one leaves before the first one comes again
  strip_.run(act::after(isLastNotice ? kCrossing + kLineDelay : kLineDelay,
                        handler(this, &RichTextAnimation::showNextNotice)));
}
