#include "modules/player/head_and_pendant/honour_panel.h"

#include "component/screen/node_utils.h"
#include "component/screen/texture_manager.h"
#include "component/widget/ui_head_img.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "framework/look_up.h"
#include "framework/time_utils.h"

HonourPanel::HonourPanel(const PanelPlace& place, Page page) : BasicPanel(place, "HonourPanel"), page_(page) {
  for (const auto& event : {AppEvent::PROXY_TITLE_CHANGE, AppEvent::PROXY_TITLE_ADD_GOT, AppEvent::PROXY_FRAME_CHANGE,
                            AppEvent::PROXY_FRAME_ADD_GOT})
    listen(event, &HonourPanel::onShowHandler);
}

const HonourProxy& HonourPanel::honourProxy() const {
  if (page_ == TITLES) return proxy<TitleProxy>();
  return proxy<FrameProxy>();
}

const std::map<int, Honour>& HonourPanel::allHonours() const {
  return page_ == TITLES ? proxy<TitleProxy>().getTitleInfos() : proxy<FrameProxy>().getFrameInfos();
}

void HonourPanel::onShowHandler() {
  list_.jumpToTop();
  refresh();
}

// What the player wears comes first, then what else he owns.
void HonourPanel::refresh() {
  auto sorted = valuesOf(allHonours());
  auto isOwned = [this](const Honour& honour) { return honourProxy().getTimeLeft(honour.id) != 0; };
  auto notOwned = std::ranges::stable_partition(sorted, isOwned);
  std::stable_partition(sorted.begin(), notOwned.begin(), [](const Honour& honour) { return honour.use == 1; });
  fillRows(list_, sorted, &HonourPanel::drawHonour);
}

void HonourPanel::drawHonour(Line& line, const Honour& honour) {
  Row row = ConfigDataManager::find(page_ == TITLES ? ConfigData::TitleConfig : ConfigData::HeadFrameConfig, honour.id);
  bool isOwned = honour.time != 0;  // the model sets 0 once it has run out, too
  bool isWorn = isOwned && honour.use == 1;
  line.honourId = honour.id;

  line.name.setText(row.text("title"));
  if (page_ == TITLES) {
    int quality = row.num("titleLv");
    line.name.setColor(ColorUtils::getColorByQuality(quality));
    const char* sign = "token";
    if (quality >= 4) sign = "sealStone";
    if (quality >= 5) sign = "crown";
    TextureManager::updateImageView(line.ribbon, fmt::format("images/ui/thing_{}.png", sign));
  } else {
    UIHeadImg::on(line.icon).updateData({.icon = UIHeadImg::nullHead, .frameId = honour.id});
  }
  line.icon.setVisible(page_ == FRAMES);
  line.ribbon.setVisible(page_ == TITLES);
  line.info.setText(row.text("titleInfo"));

  line.takeOff.setVisible(isWorn);
  line.wear.setVisible(isOwned && !isWorn);
  line.lacks.setVisible(!isOwned);
  NodeUtils::setEnable(line.lacks, false);
  for (Button* button : {&line.wear, &line.takeOff}) onGuardedTap(*button, &HonourPanel::onPutOnOrOff, honour.id);
  drawTime(line);
}

// A frame with more than a year left belongs to the player for good, so it shows no time.
void HonourPanel::drawTime(Line& line) {
  constexpr int64_t year = 31536000;  // s
  int64_t secondsLeft = honourProxy().getTimeLeft(line.honourId);
  bool isShown = secondsLeft > 0 && (page_ == TITLES || secondsLeft <= year);
  line.time.setText(isShown ? "(" + TimeUtils::getStandardFormatTimeString8(secondsLeft) + ")" : "");
  line.time.setX(line.name.x() + line.name.width() + 6);
}

void HonourPanel::update() {
  eachShown<Line>(list_, [this](Line& line) { drawTime(line); });
}

void HonourPanel::onPutOnOrOff(int id) {
  if (page_ == TITLES) {
    proxy<TitleProxy>().putOnOrOff(id);
  } else {
    proxy<FrameProxy>().putOnOrOff(id);
  }
}
