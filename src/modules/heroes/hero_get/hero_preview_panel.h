// What a hero leaves behind when he is sent away. The player has asked for it in the mansion, but a newcomer was being
// introduced when the answer came: so it is shown here, over him.
#pragma once
#include "component/screen/basic_panel.h"
#include "game/proxy/heroes/hero_proxy.h"

class HeroPreviewPanel final : public BasicPanel {
 public:
  static constexpr auto NAME = "HeroPreviewPanel";
  explicit HeroPreviewPanel(const PanelPlace& place);
  void setSubject(const HeroResolvePreview& preview);

 private:
  void onResolve();
  void onResolved(int64_t heroDbId);
  int64_t heroDbId_ = 0;
  Node& icons_ = find("icons");
};
