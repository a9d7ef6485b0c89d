#include "modules/player/head_and_pendant/honour_panel.h"

#include "component/screen/node_utils.h"
#include "component/screen/texture_manager.h"
#include "component/widget/ui_head_img.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "framework/time_utils.h"

HonourPanel::HonourPanel(const PanelPlace& place, What what) : BasicPanel(place, "HonourPanel"), what_(what) {
  for (const auto& event : {AppEvent::PROXY_TITLE_CHANGE, AppEvent::PROXY_TITLE_ADD_GOT, AppEvent::PROXY_FRAME_CHANGE,
                            AppEvent::PROXY_FRAME_ADD_GOT})
    listen(event, &HonourPanel::onShowHandler);
}

const HonourProxy& HonourPanel::honours() const {
  if (what_ == TITLES) return proxy<TitleProxy>();
  return proxy<FrameProxy>();
}

const std::map<int, Honour>& HonourPanel::all() const {
  return what_ == TITLES ? proxy<TitleProxy>().getTitleInfos() : proxy<FrameProxy>().getFrameInfos();
}

void HonourPanel::onShowHandler() {
  list_.jumpToTop();
  refresh();
}

// What the player wears comes first, then what else he holds.
void HonourPanel::refresh() {
  std::vector<Honour> sorted;
  for (const auto& [id, honour] : all()) sorted.push_back(honour);
  auto isHeld = [this](const Honour& honour) { return honours().getTimeLeft(honour.id) != 0; };
  auto rest = std::ranges::stable_partition(sorted, isHeld);
  std::stable_partition(sorted.begin(), rest.begin(), [](const Honour& honour) { return honour.use == 1; });
  fillRows(list_, sorted, &HonourPanel::drawHonour);
}

void HonourPanel::drawHonour(Line& line, const Honour& honour) {
  Row row = ConfigDataManager::find(what_ == TITLES ? ConfigData::TitleConfig : ConfigData::HeadFrameConfig, honour.id);
  bool isHeld = honour.time != 0;  // set to 0 when it runs out, too
  bool isWorn = isHeld && honour.use == 1;
  line.honourId = honour.id;

  line.name.setText(row.text("title"));
  if (what_ == TITLES) {
    int quality = row.num("titleLv");
    line.name.setColor(ColorUtils::getColorByQuality(quality));
    const char* sign = "token";
    if (quality >= 4) sign = "sealStone";
    if (quality >= 5) sign = "crown";
    TextureManager::updateImageView(line.ribbon, fmt::format("images/ui/thing_{}.png", sign));
  } else {
    UIHeadImg::on(line.icon).updateData({.icon = UIHeadImg::nullHead, .frameId = honour.id});
  }

  line.icon.setVisible(what_ == FRAMES);
  line.ribbon.setVisible(what_ == TITLES);
  line.info.setText(row.text("titleInfo"));

  line.takeOff.setVisible(isWorn);
  line.wear.setVisible(isHeld && !isWorn);
  line.lacks.setVisible(!isHeld);
  NodeUtils::setEnable(line.lacks, false);
  for (Button* button : {&line.wear, &line.takeOff}) onTap(*button, &HonourPanel::onPutOnOrOff, honour.id);
  drawTime(line);
}

// Frames that are held for more than a year are held for good.
void HonourPanel::drawTime(Line& line) {
  constexpr int64_t year = 31536000;  // s
  int64_t left = honours().getTimeLeft(line.honourId);
  bool isShown = left > 0 && (what_ == TITLES || left <= year);
  line.time.setText(isShown ? "(" + TimeUtils::getStandardFormatTimeString8(left) + ")" : "");
  line.time.setX(line.name.x() + line.name.width() + 6);
}

void HonourPanel::update() {
  eachShown<Line>(list_, [this](Line& line) { drawTime(line); });
}

void HonourPanel::onPutOnOrOff(int id) {
  if (what_ == TITLES) {
    proxy<TitleProxy>().putOnOrOff(id);
  } else {
    proxy<FrameProxy>().putOnOrOff(id);
  }
}
