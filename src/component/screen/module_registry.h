// The screen modules of a game state: which are open, in which order, and what that does to the others.
//
// - Opening a module closes others by their level (ModuleLevel). If the player opens it from a popup on a layer above it,
//   that popup closes, too: it would cover the new screen.
// - A full-screen module hides the modules beneath it, but for those on the top and pop layers. Beneath it are those that
//   were opened before it, and all on lower layers.
// - A module opened with a `srcModule` takes that one's place; when it closes, the other comes back.
// - A closed module stays built, so that it opens at once the next time. The one closed longest ago is released when
//   that was more than half a minute ago, and all of them when the phone is short of memory.
// - A texture goes with the last module that uses it.
//
// A module that is released hears nothing from then on, but is destroyed with the next frame: a button may close its
// own screen.
#pragma once
#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "game/game_ui.h"
#include "game/module_config.h"
#include "game/module_name.h"
#include "platform/core/handler.h"

// Why an open module isn't seen. Several of these may hold at once.
enum class Hidden : uint8_t {
  COVERED,  // by another module
  CULLED,   // covered, too: it isn't drawn, but its widgets count as visible for a guide that points at them
  ASIDE,    // while a panel of another module needs the whole screen
};

// What the registry asks of a module.
class ScreenModule : public Owner {
 public:
  virtual ~ScreenModule() = default;

  std::string name;  // given by the registry

  // Set by the module's constructor.
  ModuleLevel moduleLevel = ModuleLevel::NORMAL_LEVEL;
  ModuleLayer uiLayerName = ModuleLayer::UI_1_LAYER;
  ModuleShowType showActionType = ModuleShowType::NONE;
  bool isFullScreen = true;  // it hides all screens beneath it

  virtual bool mayOpenOrSay(const ExtraMsg&) { return true; }
  virtual void showModule(const ExtraMsg& extraMsg, bool atOnce) = 0;  // atOnce: it is there without sliding in
  virtual void onOpenedAgain(const ExtraMsg&) {}                       // called if it is opened while it is open
  virtual void hideModule() = 0;
  virtual bool isOpen() const = 0;  // from showModule() to hideModule()
  virtual void setHidden(Hidden why, bool on) = 0;
  virtual void setLocalZOrder(int z) = 0;
  virtual bool canPlayerClose() const { return true; }  // false without a close button, as in a battle
};

class ModuleRegistry : public Owner {
 public:
  explicit ModuleRegistry(GameStates state);
  ~ModuleRegistry();
  static ModuleRegistry* current() { return current_; }  // null while no state has begun

  template <class M, class P>
  void add(ModuleName<P> name) {
    add(name.name, [] { return std::unique_ptr<ScreenModule>(std::make_unique<M>()); });
  }
  using Maker = std::unique_ptr<ScreenModule> (*)();
  void add(std::string_view name, Maker make);

  Handler<void(const std::string&)> removeTextureForKey;
  Handler<void(int)> setAnimationInterval;  // frames a second

  void showModule(const ModuleOpenMsg& msg);
  void closeModule(const ModuleCloseMsg& msg);
  void finalizeModule(const ModuleCloseMsg& msg);  // closes and releases it
  void finalize();                                 // releases all modules: the game state ends
  void releaseClosed();                            // for a phone that is short of memory

  std::vector<std::string> getNames() const;  // the names of all modules that can be opened
  bool has(std::string_view name) const;
  ScreenModule* getModule(std::string_view name) const;  // null while it isn't built
  bool isModuleShow(std::string_view name) const;
  std::vector<std::string> getShowModuleNameList() const;  // the one opened last comes last
  std::string getCurShowModuleName() const;
  bool showsOnly(bool (*isOne)(std::string_view name)) const;  // whether `isOne` holds for all that are shown

  void addTextureKey(const ScreenModule& module, const std::string& key);

 private:
  // Replaced: another module has taken its place. When that one closes, it comes back. A module that isn't shown any
  // more is hidden once the next one has slid in.
  enum class Status { Closed, Shown, Replaced };
  struct Slot {
    std::string name = {};
    Maker make = nullptr;
    std::unique_ptr<ScreenModule> module = nullptr;
    Status status = Status::Closed;
    int64_t lastCloseTime = 0;
    std::string srcModule = {};  // the module whose place this one takes
    std::set<std::string> textures = {};
  };

  Slot* findBuilt(std::string_view name);
  std::vector<Slot*> shownSlots() const;
  void makeRoomFor(const Slot& opened);
  void replace(Slot& source, const Slot& successor);
  void bringBackSource(const Slot& closed);
  void hide(Slot& slot);
  void hideClosed(Slot& slot);
  void leaveOrder(Slot& slot);
  void raise(Slot& slot);
  void bringToFront(Slot& slot);
  // Whether the module in front has just been opened. That one has shown itself, and isn't told that it is uncovered.
  enum class Front { JustOpened, OpenBefore };
  void resetModuleView(Front front);
  void onOpened();
  static bool isIdle(const Slot& slot);
  void releaseIdle();
  void release(Slot& slot, bool withTextures = true);
  void destroyReleased();

  static inline ModuleRegistry* current_ = nullptr;
  GameStates state_;
  std::map<std::string, Slot, std::less<>> slots_;  // never erased from: slots stay in place
  // The shown and the replaced modules, in the order of opening.
  std::vector<Slot*> order_;
  // The module that slides in or comes behind clouds. Null once it has arrived.
  Slot* entering_ = nullptr;
  std::map<std::string, int> textureUsers_;  // how many modules show each texture
  // Released modules wait for the next frame, which destroys them.
  std::vector<std::unique_ptr<ScreenModule>> released_;
  uint64_t destroyCall_ = 0;           // the Scheduler's number for that frame's call
  int lastZOrder_ = UI_Z_ORDER_POPUP;  // screens lie above the map's popups, which share the layer
  int frameRate_ = 0;
};
