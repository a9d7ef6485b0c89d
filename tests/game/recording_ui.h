// A screen that writes down what it is asked for.
#pragma once
#include "game/game_ui.h"

struct RecordingUi final : GameUi {
  RecordingUi() { setCurrent(this); }
  ~RecordingUi() override { setCurrent(nullptr); }

  GameStates getState() const override { return state; }
  void changeState(GameStates to) override { state = to; }
  void showSysMessage(const std::string& text) override { messages.push_back(text); }
  BoxId showMessageBox(const MessageBox& box) override {
    boxes.push_back(box);
    return BoxId(boxes.size());
  }
  void updateMessageBox(BoxId box, const std::string& content) override { boxes.at(box - 1).content = content; }
  void closeMessageBox(BoxId box) override { boxes.at(box - 1) = {}; }
  bool isMessageBoxOpen(BoxId box) const override { return !boxes.at(box - 1).content.empty(); }
  void showLoading(const std::string&) override { loading = true; }
  void hideLoading() override { loading = false; }
  void setMask(bool on) override { mask = on; }
  void playAnimation(const GainAnimation& animation) override { animations.push_back(animation); }
  void openModule(const ModuleOpenMsg& msg) override {
    opened.push_back(msg);
    behind = shown;
    shown.push_back(msg.moduleName);
  }
  void closeModule(const ModuleCloseMsg& msg) override { std::erase(shown, msg.moduleName); }
  void openModulePanel(std::string_view module, const ExtraMsg& panel) override {
    panels.push_back(std::string(module) + "/" + panel.panelName);
  }
  bool hasModule(std::string_view name) const override { return name != missing; }
  bool isModuleShow(std::string_view name) const override {
    return std::find(shown.begin(), shown.end(), name) != shown.end();
  }
  std::vector<std::string> getShowModuleNameList() const override { return shown; }
  std::string getCurShowModuleName() const override { return shown.empty() ? "" : shown.back(); }
  bool isStartGuide() const override { return guide; }

  GameStates state = GameStates::Scene;
  std::vector<std::string> messages, shown, panels;
  std::vector<std::string> behind;  // what the last screen found when it opened
  std::string missing;
  std::vector<MessageBox> boxes;
  std::vector<ModuleOpenMsg> opened;
  std::vector<GainAnimation> animations;
  bool loading = false, mask = false, guide = false;
};
