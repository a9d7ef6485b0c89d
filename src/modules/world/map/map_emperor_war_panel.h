// One of the imperial cities: what holding it brings, and while it is fought over, how far it is occupied.
#pragma once
#include "component/screen/basic_panel.h"
#include "game/proxy/war/emperor_city_proxy.h"

class MapEmperorWarPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "MapEmperorWarPanel";
  explicit MapEmperorWarPanel(const PanelPlace& place);
  void onUpdataEmperorWarPanel();
  void update() override;

 private:
  void onShowHandler() override { onUpdataEmperorWarPanel(); }
  static Row config();
  void showOccupation();
  std::string gains() const;
  void onAttack();
  int64_t askedAt_ = 0;
};
