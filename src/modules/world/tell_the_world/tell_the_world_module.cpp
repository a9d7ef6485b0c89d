#include "modules/world/tell_the_world/tell_the_world_module.h"

#include "component/screen/effects.h"
#include "component/screen/texture_manager.h"
#include "component/widget/rich_label.h"
#include "component/widget/ui_head_img.h"
#include "framework/config_data_manager.h"
#include "game/proxy/player/role_proxy.h"
#include "platform/core/rich_text.h"

namespace {

constexpr auto kVictor = "name";  // stands for the victor's name in the headline

struct Segment {
  std::string txt, color;
  int fontSize = 20;
  std::optional<int> isUnderLine;  // none: only the victor's name is underlined
  FIELDS(txt, color, fontSize, isUnderLine)
};

}  // namespace

TellTheWorldModule::TellTheWorldModule() {
  uiLayerName = ModuleLayer::UI_TOP_LAYER;
  addPanels<TellTheWorldPanel>();
}

TellTheWorldPanel::TellTheWorldPanel(const PanelPlace& place) : BasicPanel(place) {
  onTap(find("mainPanel/windowBg/readBtn"), &TellTheWorldPanel::isReadBtnTap);
}

void TellTheWorldPanel::onShowHandler() {
  updateViewInfo();
  windowBg_.setVisible(false);
  playAnimation("rpg-zgtx-tou", handler(this, &TellTheWorldPanel::showWindow));
}

void TellTheWorldPanel::updateViewInfo() {
  constexpr int lastBandits = 1;
  const auto& role = proxy<RoleProxy>();
  Row event = ConfigDataManager::find(ConfigData::EventEndConfig, lastBandits);
  auto text = [&](const char* widget, std::string_view value) {
    setText(std::string("mainPanel/windowBg/") + widget, value);
  };

  text("loserName", event.text("name"));
  text("plate/titleLab", event.text("title"));
  text("desLab", event.text("activityDescribes"));
  text("winnerName", role.getRoleName());

  const std::string loserPicture = "images/tellTheWorld/" + std::to_string(event.num("icon")) + ".png";
  TextureManager::updateImageView(windowBg_.find("loserFrame/window/loserIcon"), loserPicture);
  UIHeadImg::on(windowBg_.find("winnerIcon")).updateData({.icon = role.getHeadId(), .playerId = role.getPlayerId()});

  RichLine headline;
  for (const Segment& segment : event.cells<Segment>("titleDescribes")) {
    RichText piece(segment.txt == kVictor ? role.getRoleName() : segment.txt, segment.fontSize);
    piece.color = "#" + segment.color;
    piece.isUnderLine = segment.isUnderLine.value_or(segment.txt == kVictor);
    headline.push_back(piece);
  }
  RichLabel::on(windowBg_.find("headlineTxt")).setString({headline});
}

void TellTheWorldPanel::playAnimation(std::string_view effect, const Handler<void()>& done) {
  constexpr float aboveMiddle = 330;
  Effects::play(effect, mainPanel_, {.once = true, .onComplete = done})
      .setPosition(mainPanel_.width() / 2, mainPanel_.height() / 2 + aboveMiddle);
}

void TellTheWorldPanel::isReadBtnTap() {
  windowBg_.setVisible(false);
  playAnimation("rpg-zgtx-wei", handler(this, &TellTheWorldPanel::closeThisModule));
}
