// Panels of one class that differ by what they show, each under a name of its own:
//
//   using HeroWhitePanel = PageOf<HeroColorPanel, "HeroWhitePanel", 1>;    // 1 goes to the class's constructor
#pragma once
#include "component/screen/basic_panel.h"

template <size_t N>
struct PanelName {
  char text[N];
  consteval PanelName(const char (&name)[N]) { std::ranges::copy(name, text); }
};

template <class Panel, PanelName name, auto... shown>
class PageOf final : public Panel {
 public:
  static constexpr const char* NAME = name.text;
  explicit PageOf(const PanelPlace& place) : Panel(place, shown...) {}
};
