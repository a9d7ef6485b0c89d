#include "modules/social/chat/emotion_panel.h"

#include <fmt/format.h>

#include "component/screen/texture_manager.h"
#include "framework/config_data_manager.h"
#include "platform/scene/pictures.h"
#include "platform/scene/touch_area.h"

namespace {
constexpr int kFacesPerLine = 6;
constexpr float kFirstX = 50, kStepX = 100, kFirstY = 190, kStepY = 76;

const char* dotOf(bool isOn) { return isOn ? "images/chat/pointBg" : "images/chat/poingNode"; }
}  // namespace

EmotionPanel::EmotionPanel(const PanelPlace& place) : BasicPanel(place) {
  getPanelRoot().setZ(1);  // above the channels
  std::map<int, std::vector<Row>> facesByPage;
  for (Row face : ConfigDataManager::table(ConfigData::ChatFaceConfig))
    facesByPage[face.num("pagechange")].push_back(face);

  for (const auto& [pageNumber, faces] : facesByPage) {
    Node& page = pages_.append(std::make_shared<Node>());
    page.setSize(pages_.size());
    for (int i = 0; i < int(faces.size()); ++i) {
      const Row& face = faces[size_t(i)];
      const std::string path = fmt::format("images/faceIcon/{}.png", face.num("iconID"));
      Node& picture = page.addChild(TextureManager::createImageView(path));
      picture.setPosition(kFirstX + kStepX * float(i % kFacesPerLine), kFirstY - kStepY * float(i / kFacesPerLine));
      picture.setTouchMargin(30, 16);
      onGuardedTap(picture, &EmotionPanel::chooseFace, std::string(face.text("faceinstead")), {.lockMs = 0});
    }
    dots_.addChild(TextureManager::createImageView(dotOf(false)));
  }

  pages_.onTurned(handler(this, &EmotionPanel::showDots));
  onTap(find("mainPanel/button"), &EmotionPanel::close);
  getPanelRoot().watchTouches(handler(this, &EmotionPanel::onTouch));
}

// A touch on the chat above the faces closes them, as the player wants to read. They stay while he uses the bar below.
FollowsFinger EmotionPanel::onTouch(const TouchEvent& touch) {
  if (touch.kind == TouchEvent::Press && shelf_.toLocal(touch.at).y > shelf_.height()) hide();
  return false;
}

void EmotionPanel::onShowHandler() {
  constexpr float atOnce = 0;
  pages_.turnTo(0, atOnce);
  showDots(0);
}

void EmotionPanel::showDots(int page) {
  constexpr float gap = 24;
  const float middle = float(dots_.children().size() - 1) / 2;
  for (int i = 0; i < int(dots_.children().size()); ++i) {
    auto& dot = dots_.children()[size_t(i)]->as<Sprite>();
    dot.setFrame(Pictures::find(dotOf(i == page)));
    dot.setPosition((float(i) - middle) * gap, 0);
  }
}
