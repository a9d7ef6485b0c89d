// A screen module: its settings, its panels, and what concerns more than one of them. One that is no more than its
// panels is a ScreenOf.
//
//   BagModule::BagModule() {
//     showActionType = ModuleShowType::LEFT;
//     addPanels<BagPanel>();
//     listen(AppEvent::PROXY_BAG_CHANGEPOINT, &BagModule::onChangePoint);
//   }
//
// It hears nothing while it is closed. Panels listen for their own news.
#pragma once
#include <deque>

#include "component/screen/basic_panel.h"
#include "component/screen/module_registry.h"
#include "platform/core/audio_out.h"

class BasicModule : public ScreenModule, public ScreenListener {
 public:
  ~BasicModule() override;
  static BasicModule* getModule(std::string_view name);  // null while it isn't built
  // The module in which a widget stands. Null for what lies in none, as tips and message boxes.
  static BasicModule* of(const Node& widget);

  void hideSelf();      // closes the module
  void finalizeSelf();  // closes it and frees its memory: it won't be needed again soon
  // An open module may lie behind another screen. While it is in sight, none lies over it.
  bool isOpen() const override { return isOpen_; }
  bool isInSight() const { return root_ && root_->isVisible(); }
  bool isModuleRunAction() const { return isSliding_; }  // whether it is sliding in
  Node& getRoot() { return *root_; }
  void addTextureKey(const std::string& key);

  // Makes the panel one of the module's, unless it is that already. It is built when it is needed.
  template <class P>
  void addPanel() {
    if (!findSlot(P::NAME)) panels_.push_back({P::NAME, &makePanel<P>, {}});
  }
  // Builds the panel at the first call. Null if the module has no panel of that name.
  BasicPanel* getPanel(std::string_view panelName);
  template <class P>
  P& getPanel() {
    addPanel<P>();
    return static_cast<P&>(*getPanel(P::NAME));
  }
  BasicPanel* getMainPanel();  // null if the module has no panels
  std::vector<BasicPanel*> builtPanels() const;
  // Whether there is a page that the player can close, as a building's over the city.
  bool hasPageOpen() const;
  // The widget that a panel has exposed as `field`, for a guide to press. Null while the panel isn't seen, unless
  // `direct`, and while the module slides in.
  Node* getWidget(std::string_view panelName, const std::string& field, bool direct = false);

  // Shows a panel, unless the player has moved on. `subject` is handed to its setSubject: what it is to show.
  template <class P, class... A>
  void show(const A&... subject) {
    BasicPanel& panel = getPanel<P>();
    if (!panel.canShow()) return;

    // What still runs out of sight makes no sound. But if it opens a panel on a screen in sight, that panel is heard.
    const bool isSeen = isOpen_ && hidden_.empty();
    const AudioOut::Hush hush(AudioOut::Hush::isOn() && !isSeen);

    panel.rewindLists();  // before setSubject, which may go to a row
    static_cast<P&>(panel).setSubject(subject...);
    panel.showKeepingLists();
  }
  // Shows a panel in place of another one, which comes back when this one is closed.
  template <class P, class... A>
  void showInstead(BasicPanel& previous, const A&... subject) {
    show<P>(subject...);
    if (isShown<P>()) getPanel<P>().returnTo(previous);
  }
  // Whether a panel is shown. Asking doesn't build it.
  template <class P>
  bool isShown() {
    return shownPanel(P::NAME) != nullptr;
  }
  // Calls a panel's own function while the panel is seen. Yields its result or, if it has none, whether it was called.
  template <class P, class R, class... F, class... A>
  auto callIfShown(R (P::*f)(F...), const A&... arguments) {
    P* panel = static_cast<P*>(shownPanel(P::NAME));
    if constexpr (std::is_void_v<R>) {
      if (panel) (panel->*f)(arguments...);
      return panel != nullptr;
    } else {
      return panel ? std::optional<R>((panel->*f)(arguments...)) : std::nullopt;
    }
  }

  // Hides a panel that the player closes. If it is the main one, or none is left, the module closes, too.
  void onPanelClosed(BasicPanel& panel);
  // The layer for its popups and framed panels, if the city's bars would cover them on the module's own one.
  std::optional<ModuleLayer> popupLayer;

  bool mayOpenOrSay(const ExtraMsg& extraMsg) override {
    return !neededPayload_ || extraMsg.data.type() == *neededPayload_;
  }
  void showModule(const ExtraMsg& extraMsg, bool atOnce) override;
  void hideModule() override;
  // Called after a new login, which may have changed everything: draws anew what is seen, or closes the module if
  // hasSubject() is false.
  void refresh();
  void setHidden(Hidden why, bool on) override;
  void setLocalZOrder(int z) override;
  bool canPlayerClose() const override;

 protected:
  BasicModule();
  bool hideRemoveEvent = true;  // false: it hears events also while it is closed
  bool blocksTouches_ = true;   // false: what lies beneath it can be pressed

  // For a module that has nothing to show without a payload: opened by its name alone, it stays closed without a word.
  template <class P>
  void needsPayload(ModuleName<P>) {
    neededPayload_ = &typeid(P);
  }
  // Called while clouds cover the way to the module, to preload pictures that fill its screen. Read later, they would
  // leave a black field between the clouds on a slow phone.
  virtual void readGround(const ExtraMsg&) {}
  virtual void onOpenModule(const ExtraMsg&) {}     // called at each opening, before the panels are shown
  virtual bool hasSubject() const { return true; }  // false once what the module was opened for is gone
  // Called when the open module is opened once more, as by a link in a chat or a letter. It is in front again by then.
  void onOpenedAgain(const ExtraMsg& extraMsg) override;
  // Shows the panel or tab that was asked for. If none was, what is seen stays.
  void showAskedPanel(const ExtraMsg& extraMsg);
  virtual void onHideModule() {}  // called when the module is closed
  // Called when any screen has come or gone, even if this one is covered or uncovered as before, and before the module's
  // panels close.
  virtual void onSightChange(bool /*isInSight*/) {}

  // Names the module's panels, the main one first. Its tabs add themselves (UITabControl).
  template <class... P>
  void addPanels() {
    (addPanel<P>(), ...);
  }

 private:
  void listenTo(const AnyEvent& event, const AnyHandler& call) override;
  void listenForWinnings(const AnyEvent& event, const AnyHandler& call) override;
  struct Slot {
    std::string_view name;
    std::unique_ptr<BasicPanel> (*make)(const PanelPlace&);
    std::unique_ptr<BasicPanel> panel;
  };
  template <class P>
  static std::unique_ptr<BasicPanel> makePanel(const PanelPlace& place) {
    return std::make_unique<P>(place);
  }
  Slot* findSlot(std::string_view panelName);
  BasicPanel* shownPanel(std::string_view panelName);
  void buildRoot();
  void closeIfEmpty();
  void open(const ExtraMsg& extraMsg, bool atOnce = false);
  void openBehindClouds(const ExtraMsg& extraMsg);
  void choosePanel(const ExtraMsg& extraMsg);
  void showPanel(std::string_view panelName);
  void hideAllPanels();
  void slide();
  void slideTo(float passed);
  void endSlide();
  void everySecond();

  std::deque<Slot> panels_;  // a deque, so that slots stay in place
  std::shared_ptr<Node> root_;
  Vec2 home_;             // where the root stands when it has slid in
  float slideStart_ = 0;  // when it begins to slide, as slideTo() counts the time
  TouchMask mask_;        // while it slides in or comes behind clouds
  std::set<Hidden> hidden_;
  const std::type_info* neededPayload_ = nullptr;  // null: it opens without a payload, too
  bool isOpen_ = false, isSliding_ = false, isDrawn_ = false, hasSlid_ = false, isListening_ = false;
  double sinceUpdate_ = 0;  // s, since the panels' last update()
};
