// What belongs to the game itself: its switches, the player's looks, help, and the way to another account.
#pragma once
#include "component/screen/screen_of.h"
#include "game/proxy/player/setting_proxy.h"

class SettingPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "SettingPanel";
  explicit SettingPanel(const PanelPlace& place);

 private:
  void onShowHandler() override;
  void fitLandscape(const Node& menu);
  void onGame();
  void onHead();
  void onContact();
  void onRealName();
  void onHelp();
  void logOut();
};

class GameSettingPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "GameSettingPanel";
  explicit GameSettingPanel(const PanelPlace& place);

 private:
  struct Line {
    Node& root;
    Text& name = root.find("nameTxt");
    Text& state = root.find("stateTxt");
    Button& on = root.find("onBtn");
    Button& off = root.find("offBtn");
  };
  void onShowHandler() override;
  void drawSetting(Line& line, const SettingConf& setting);
  void onSwitch(const SettingConf& setting);
};

class ContactPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "ContactPanel";
  explicit ContactPanel(const PanelPlace& place);

 private:
  void onShowHandler() override;
  void onContact();
};

using SettingModule = ScreenOf<ModuleShowType::LEFT, SettingPanel, GameSettingPanel, ContactPanel>;
