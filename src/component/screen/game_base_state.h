// What the game states share: the scene with its layers, the screen modules, and what floats above them all. Leaving a
// state ends everything that belongs to it.
#pragma once
#include <memory>

#include "component/screen/game_layer.h"
#include "component/screen/module_registry.h"
#include "framework/state_machine.h"
#include "game/game_ui.h"

class AnimationFactory;
class BasicModule;
class NoticeStrip;
class UIDownloading;
class UILoading;
class UIMessageBox;
class UISysMessage;

// What the states ask of the game root.
class GameRoot {
 public:
  virtual void changeState(GameStates state) = 0;
  virtual void reLoadGame() = 0;  // starts the client again, with what an update has brought

 protected:
  ~GameRoot() = default;
};

class GameBaseState : public BaseState, public GameUi, public Owner {
 public:
  explicit GameBaseState(GameStates name);
  ~GameBaseState() override;
  static GameBaseState& current();
  static void setRoot(GameRoot* root) { root_ = root; }

  void enter() override;
  void exit() override;
  virtual void update() {}  // called every second
  // Fits the screens to the window, which has another shape now. Does nothing while the player is busy.
  void takeShape();

  ModuleRegistry& getModules() { return *modules_; }
  GameLayer& getGameLayer() { return *layers_; }
  BasicModule* getModule(std::string_view name);

  // What models ask for.
  GameStates getState() const override { return name_; }
  void changeState(GameStates state) override { root_->changeState(state); }
  void reLoadGame() { root_->reLoadGame(); }

  void showSysMessage(const std::string& text) override;
  void hideSysMessage(const std::string& text) override;
  BoxId showMessageBox(const MessageBox& box) override;
  void updateMessageBox(BoxId box, const std::string& content) override;
  void closeMessageBox(BoxId box) override;
  bool isMessageBoxOpen(BoxId box) const override { return boxes_.contains(box); }
  bool isAnyBoxOpen() const override { return !boxes_.empty(); }
  UIMessageBox* getMessageBox(BoxId box);  // null once it is closed
  void showLoading(const std::string& text = {}) override;
  void hideLoading() override;
  void setMask(bool on) override;
  void playAnimation(const GainAnimation& gain) override;

  void openModule(const ModuleOpenMsg& msg) override;
  void showModule(const ModuleOpenMsg& msg);  // opens it at once, though its pictures may come later
  using GameUi::openModule, GameUi::closeModule, GameUi::isModuleShow;  // these take a ModuleName, too
  void closeModule(const ModuleCloseMsg& msg) override;
  void openModulePanel(std::string_view moduleName, const ExtraMsg& panel) override;
  bool hasModule(std::string_view name) const override { return modules_->has(name); }
  bool isModuleShow(std::string_view moduleName) const override;
  std::vector<std::string> getShowModuleNameList() const override;
  std::string getCurShowModuleName() const override;

  bool isStartGuide() const override { return false; }
  bool hasPlayerMovedOn() const override;
  bool hasPlayerChangedScreen() const override;

 protected:
  virtual void registerModules(ModuleRegistry&) {}
  virtual void initialize() {}  // called once the scene is there
  virtual void finalize() {}    // called before the modules end

 private:
  void noteScreenChange();
  void preLoadModule(const ModuleOpenMsg& msg);
  void openLoaded(const ModuleOpenMsg& msg);
  void endLoading();
  void showLater(MessageBox notice);

  static inline GameRoot* root_ = nullptr;
  GameStates name_;
  std::shared_ptr<Node> scene_;
  std::unique_ptr<GameLayer> layers_;
  std::unique_ptr<ModuleRegistry> modules_;
  std::unique_ptr<UISysMessage> sysMessage_;
  std::unique_ptr<UILoading> loading_;
  std::unique_ptr<UIDownloading> downloading_;
  std::unique_ptr<AnimationFactory> gainAnimations_;
  std::unique_ptr<NoticeStrip> notices_;
  struct OpenBox {
    ModuleLayer layer;
    std::unique_ptr<UIMessageBox> box;
  };
  std::map<int, OpenBox> boxes_;
  static inline int lastBoxId_ = 0;  // the number of the newest box, counted through all states
  double loadingTime_ = 0;           // s, when the loading overlay was asked for last
  // In Clock::seconds(): when the player opened or closed a screen last. What the client does for an answer doesn't
  // count.
  double screenChangedAt_ = 0;
};
