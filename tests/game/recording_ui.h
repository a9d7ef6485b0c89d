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
  void showLoading(const std::string&) override { isLoading = true; }
  void hideLoading() override { isLoading = false; }
  void setMask(bool on) override { isMasked = on; }
  void playAnimation(const GainAnimation& animation) override { animations.push_back(animation); }
  void openModule(const ModuleOpenMsg& msg) override {
    openedModules.push_back(msg);
    shownBehind = shownModules;
    shownModules.push_back(msg.moduleName);
  }
  void closeModule(const ModuleCloseMsg& msg) override { std::erase(shownModules, msg.moduleName); }
  void openModulePanel(std::string_view module, const ExtraMsg& panel) override {
    openedPanels.push_back(std::string(module) + "/" + panel.panelName);
  }
  bool hasModule(std::string_view name) const override { return name != missingModule; }
  bool isModuleShow(std::string_view name) const override {
    return std::ranges::find(shownModules, name) != shownModules.end();
  }
  std::vector<std::string> getShowModuleNameList() const override { return shownModules; }
  std::string getCurShowModuleName() const override { return shownModules.empty() ? "" : shownModules.back(); }
  bool isStartGuide() const override { return isGuiding; }

  // The screen that was opened last, and its panel: "BagModule/BagPanel"; empty: none was.
  std::string lastOpened() const {
    if (openedModules.empty()) return "";
    const ModuleOpenMsg& opened = openedModules.back();
    return opened.moduleName + "/" + opened.extraMsg.panelName;
  }

  GameStates state = GameStates::Scene;
  std::vector<std::string> messages;
  std::vector<std::string> shownModules;  // the foremost one last
  std::vector<std::string> shownBehind;   // those that were shown when the last one opened
  std::vector<std::string> openedPanels;  // "BagModule/BagResourcePanel"
  std::string missingModule;              // the one that this client doesn't have
  std::vector<MessageBox> boxes;
  std::vector<ModuleOpenMsg> openedModules;
  std::vector<GainAnimation> animations;
  bool isLoading = false, isMasked = false, isGuiding = false;
};
