// What models and managers may ask of the screen. The current game state answers it; a test records it.
//
//   GameUi::current().showSysMessage(text);
//   GameUi::current().openModule(Modules::HeroTrainModule, {heroDbId});
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "game/effect_turn.h"
#include "game/gain_animation.h"
#include "game/module_config.h"
#include "game/module_name.h"
#include "platform/core/handler.h"

enum class GameStates { UpdateState, Login, Scene, Test };

struct MessageBox {
  std::string content;
  Handler<void()> onOk = {}, onCancel = {};
  // Without onOk the box has a single button, which shows okText and calls this.
  Handler<void()> onButton = {};
  std::string okText = {}, cancelText = {}, title = {};  // empty: the usual ones
  std::string tip = {}, num = {};                        // further lines below the content
  // The stored setting with which the player can turn this question off. The answer is then OK.
  std::string gameSettingKey = {};
  bool showCloseBtn = false;
  ModuleLayer layer = ModuleLayer::TOP_LAYER;  // each layer holds one box at a time
  EffectTurn effectTurn = {};                  // of an effect that ends with this box
  int localZOrder = 1000;
};

class GameUi {
 public:
  virtual ~GameUi() = default;
  static GameUi& current();  // while no state has begun, one that only logs
  static void setCurrent(GameUi* ui);

  virtual GameStates getState() const = 0;
  virtual void changeState(GameStates state) = 0;

  virtual void showSysMessage(const std::string& text) = 0;
  virtual void hideSysMessage(const std::string& /*text*/) {}  // does nothing if another message is shown by now

  using BoxId = int;
  // Returns 0 if the box isn't shown now. A notice, which is a box without handlers, comes later if a battle or another
  // box is shown.
  virtual BoxId showMessageBox(const MessageBox& box) = 0;
  virtual void updateMessageBox(BoxId box, const std::string& content) = 0;
  virtual void closeMessageBox(BoxId box) = 0;  // calls neither button
  virtual bool isMessageBoxOpen(BoxId box) const = 0;
  virtual bool isAnyBoxOpen() const { return false; }

  virtual void showLoading(const std::string& text = {}) = 0;
  virtual void hideLoading() = 0;
  virtual void setMask(bool on) = 0;                   // called by TouchMask
  virtual void playAnimation(const GainAnimation&) {}  // does nothing while no state has begun

  // Opens nothing once the player has moved on (hasPlayerMovedOn), unless it is called in showAnyway().
  virtual void openModule(const ModuleOpenMsg& msg) = 0;
  template <class P>
  void openModule(ModuleName<P> name) {
    openModule(ModuleOpenMsg{name});
  }
  template <class P>
  void openModule(ModuleName<P> name, const std::type_identity_t<P>& data, const std::string& panelName = {}) {
    openModule(ModuleOpenMsg{name, {panelName, data}});
  }
  // Opens a module without its entrance, as when a game state begins.
  void openAtOnce(const std::string& moduleName, const ExtraMsg& extraMsg = {}) {
    openModule(ModuleOpenMsg{.moduleName = moduleName, .extraMsg = extraMsg, .isPerLoad = true});
  }
  virtual void closeModule(const ModuleCloseMsg& msg) = 0;
  template <class P>
  void closeModule(ModuleName<P> name) {
    closeModule(ModuleCloseMsg{name});
  }
  virtual void openModulePanel(std::string_view moduleName, const ExtraMsg& panel) = 0;  // the module is shown already

  virtual bool hasModule(std::string_view /*name*/) const { return true; }  // whether there is such a screen at all
  virtual bool isModuleShow(std::string_view moduleName) const = 0;
  template <class P>
  bool isModuleShow(ModuleName<P> name) const {
    return isModuleShow(name.name);
  }
  virtual std::vector<std::string> getShowModuleNameList() const = 0;  // oldest first
  virtual std::string getCurShowModuleName() const = 0;                // the one opened last

  virtual bool isStartGuide() const = 0;  // a new player is being guided
  // Whether, while an answer is handled, the player has tapped something else since he asked for it, or is typing. Then
  // nothing opens by itself, no tab changes, and no question comes up.
  virtual bool hasPlayerMovedOn() const { return false; }
  // Whether he has even opened or closed a screen since. Then a fight that he has ordered isn't shown either.
  virtual bool hasPlayerChangedScreen() const { return false; }
};

// Keeps up the mask that takes every touch. It is up while anybody does.
class TouchMask {
 public:
  TouchMask() = default;
  TouchMask(const TouchMask&) = delete;
  ~TouchMask() { set(false); }
  void set(bool on) {
    if (on == isSet_) return;
    isSet_ = on;
    holders_ += on ? 1 : -1;
    GameUi::current().setMask(isNeeded());
  }
  static bool isNeeded() { return holders_ > 0; }

 private:
  static inline int holders_ = 0;
  bool isSet_ = false;
};
