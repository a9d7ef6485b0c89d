// What a hero of the mansion leaves behind when he is sent away. The mansion itself shows that, too (HeroResolve). But
// if a newcomer is being introduced when the answer comes, he covers the mansion, so this panel shows it over him.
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
