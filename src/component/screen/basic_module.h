// A screen module: its settings, its panels, and what concerns more than one of them. One that is no more than its
// panels is a ScreenOf.
//
//   BagModule::BagModule() {
//     showActionType = ModuleShowType::LEFT;
//     panels<BagPanel, BagAllItemPanel, BagResourcePanel, BagGItemPanel, BagOItemPanel>();  // the main panel comes first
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
  static BasicModule* getModule(std::string_view name);  // none while it is not built
  static BasicModule* of(const Node& widget);  // the module in which it stands; none for the city's tips and boxes

  void hideSelf();                         // asks for the module to be closed
  void finalizeSelf();                     // asks for it to be released: it will not be needed again soon
  bool isOpen() const { return isOpen_; }  // perhaps behind another screen
  bool isInSight() const { return root_ && root_->isVisible(); }  // open, and no other screen lies over it
  bool isModuleRunAction() const { return sliding_; }
  Node& getRoot() { return *root_; }
  void addTextureKey(const std::string& key);

  BasicPanel* getPanel(std::string_view name);  // built at the first call; none if the module has no such panel
  template <class P>
  P& getPanel() {
    if (!slot(P::NAME)) panels<P>();  // a popup that several modules share
    return static_cast<P&>(*getPanel(P::NAME));
  }
  BasicPanel* getMainPanel();  // the first; none when the module has no panels
  std::vector<BasicPanel*> builtPanels() const;
  bool hasPageOpen() const;  // one that the player closes, as a building's over the city
  // What a guide may press now: a published widget of a panel that is seen. `direct`: also of a hidden panel.
  Node* getWidget(std::string_view panelName, const std::string& field, bool direct = false);

  // Shows a panel. `subject` is what it is to show, as its own setSubject wants it.
  template <class P, class... A>
  void show(const A&... subject) {
    BasicPanel& panel = getPanel<P>();
    if (!panel.canShow()) return;
    // What still runs out of sight makes no sound. But if it opens a panel on a screen in sight, that panel is heard.
    const bool isSeen = hidden_.empty();
    const AudioOut::Hush hush(AudioOut::Hush::isOn() && !isSeen);
    panel.rewindLists();  // before setSubject, which may go to a row
    static_cast<P&>(panel).setSubject(subject...);
    panel.showKeepingLists();
  }
  // Shows a panel in place of another one, which comes back when this one is closed.
  template <class P, class... A>
  void showInstead(BasicPanel& before, const A&... subject) {
    show<P>(subject...);
    if (getPanel<P>().isVisible()) getPanel<P>().returnTo(before);
  }
  // Calls a panel's own function while the panel is seen. Yields its result or, if it has none, whether it was called.
  template <class P, class R, class... F, class... A>
  auto call(R (P::*f)(F...), const A&... arguments) {
    P* panel = static_cast<P*>(shownPanel(P::NAME));
    if constexpr (std::is_void_v<R>) {
      if (panel) (panel->*f)(arguments...);
      return panel != nullptr;
    } else {
      return panel ? std::optional<R>((panel->*f)(arguments...)) : std::nullopt;
    }
  }

  void onPanelClosed(BasicPanel& panel);
  // The layer of its popups and framed panels, if the city's bars would cover them on the module's own one.
  std::optional<ModuleLayer> popupLayer;

  bool mayOpenOrSay(const ExtraMsg& extraMsg) override { return !needed_ || extraMsg.data.type() == *needed_; }
  void showModule(const ExtraMsg& extraMsg, bool atOnce) override;
  void hideModule() override;
  void refresh();  // a new login has changed everything: what is seen is shown anew, if it is still there
  void setHidden(Hidden why, bool on) override;
  void setLocalZOrder(int z) override;
  bool canPlayerClose() const override;

 protected:
  BasicModule();
  bool hideRemoveEvent = true;  // hears nothing while it is closed
  bool blocksTouches_ = true;   // what lies beneath the module can't be pressed

  // For a module that has nothing to show without a payload: opened by its name alone, it stays closed without a word.
  template <class P>
  void needsPayload(ModuleName<P>) {
    needed_ = &typeid(P);
  }
  virtual void onOpenModule(const ExtraMsg&) {}     // at each opening, before its panels are shown
  virtual bool hasSubject() const { return true; }  // false: what it was opened for is gone, and it closes
  // Opened once more while it is open, as by a link in a chat or a letter: it is in front again.
  void onOpenedAgain(const ExtraMsg& extraMsg) override;
  void showAskedPanel(const ExtraMsg& extraMsg);  // the panel or tab that was asked for; what is seen stays if none was
  virtual void onHideModule() {}                  // it is closed

  // Names the module's panels, the main one first.
  template <class... P>
  void panels() {
    (panels_.push_back({P::NAME, &makePanel<P>, {}}), ...);
  }

 private:
  void listenTo(const AnyEvent& event, const AnyHandler& call) override;
  void listenToWon(const AnyEvent& event, const AnyHandler& call) override;
  struct Slot {
    std::string_view name;
    std::unique_ptr<BasicPanel> (*make)(const PanelPlace&);
    std::unique_ptr<BasicPanel> panel;
  };
  template <class P>
  static std::unique_ptr<BasicPanel> makePanel(const PanelPlace& place) {
    return std::make_unique<P>(place);
  }
  Slot* slot(std::string_view name);
  BasicPanel* shownPanel(std::string_view name);
  void build();
  void closeIfEmpty();
  void open(const ExtraMsg& extraMsg, bool atOnce = false);
  void openBehindClouds(const ExtraMsg& extraMsg);
  void choosePanel(const ExtraMsg& extraMsg);
  void showPanel(std::string_view panelName);
  void leavePages();
  void slide();
  void slideTo(float passed);
  void endSlide();
  void everySecond();

  std::deque<Slot> panels_;  // a deque, so that slots stay in place
  std::shared_ptr<Node> root_;
  Vec2 home_;
  float slideStart_ = 0;  // when it begins to slide, as slideTo() counts the time
  std::set<Hidden> hidden_;
  const std::type_info* needed_ = nullptr;
  bool isOpen_ = false, sliding_ = false, isDrawn_ = false, hasSlid_ = false, listening_ = false;
  double sinceUpdate_ = 0;  // s
};
