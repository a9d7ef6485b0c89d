#include "game/game_ui.h"

#include "platform/core/log.h"
#include "platform/core/until_restart.h"

namespace {

// Between two states there is nobody to talk to.
class NoUi final : public GameUi {
  GameStates getState() const override { return GameStates::UpdateState; }
  void changeState(GameStates) override {}
  void showSysMessage(const std::string& text) override { logger::warn("没有界面可显示：{}", text); }
  BoxId showMessageBox(const MessageBox& box) override {
    logger::warn("没有界面可显示：{}", box.content);
    return 0;
  }
  void updateMessageBox(BoxId, const std::string&) override {}
  void closeMessageBox(BoxId) override {}
  bool isMessageBoxOpen(BoxId) const override { return false; }
  void showLoading(const std::string&) override {}
  void hideLoading() override {}
  void setMask(bool) override {}
  void openModule(const ModuleOpenMsg& msg) override { logger::warn("没有界面可显示：{}", msg.moduleName); }
  void closeModule(const ModuleCloseMsg&) override {}
  void openModulePanel(std::string_view, const ExtraMsg&) override {}
  bool isModuleShow(std::string_view) const override { return false; }
  std::vector<std::string> getShowModuleNameList() const override { return {}; }
  std::string getCurShowModuleName() const override { return {}; }
  bool isStartGuide() const override { return false; }
};

struct State {
  NoUi none;
  GameUi* ui = &none;
};
UntilRestart<State> state;

}  // namespace

GameUi& GameUi::current() { return *state->ui; }
void GameUi::setCurrent(GameUi* ui) { state->ui = ui ? ui : &state->none; }
