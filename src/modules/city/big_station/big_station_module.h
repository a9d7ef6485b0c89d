// The parade ground of the grand army base: each kind of high-grade soldiers has its post, and stands there when the
// player has any.
#pragma once
#include "component/screen/screen_of.h"
#include "framework/table.h"
#include "platform/scene/skeleton.h"
#include "platform/scene/sprite.h"
#include "platform/scene/text.h"

class BigStationPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "BigStationPanel";
  explicit BigStationPanel(const PanelPlace& place);

 private:
  static constexpr int postCount = 16;
  struct Post {
    Node& root;
    Node& nobody = root.find("nobody");
    Sprite& shade = root.find("nobody/shade");
    Node& plate = root.find("plate");
    Text& name = root.find("plate/nameTxt");
    Skeleton& figure = root.find("figure");
    Node& info = root.find("infoImg");
    Text& count = root.find("infoImg/count");
    Sprite& ground = root.find("infoImg/typeImg");
    Sprite& grade = root.find("infoImg/typeLVImg");
    int drawnCount = -1;  // -1: not drawn yet
    Row kind = {};
  };

  void onShowHandler() override;
  void onAfterActionHandler() override { onShowHandler(); }
  void drawPost(Post& post, size_t place);
  void onPost(int index);

  std::vector<Post> posts_ = findNumbered<Post>("pos", postCount);
};

using BigStationModule = ScreenOf<ModuleShowType::LEFT, BigStationPanel>;
