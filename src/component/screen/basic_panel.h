// A panel: one layout file with its behaviour. A module's main screen, a page of its tabs, or a popup. A page of the bag,
// without its cells:
//
//   class BagItemPanel : public BasicPanel {
//     BagItemPanel(const PanelPlace& place, const Kind& kind) : BasicPanel(place, "BagItemPanel"), kind_(kind) {
//       listen(AppEvent::PROXY_ITEMINFO_UPDATE, &BagItemPanel::onShowHandler);
//     }
//     void onShowHandler() override;         // at every show; here it fills the list
//     ListView& list_ = find("itemList");    // res/ui/player/BagItemPanel.layout says what it looks like
//   };
//
// A panel's NAME is also the name of its layout, unless it names another one, as here.
//
// The layout says what it is: a "screen" has ground, title and close button, a "popup" floats over the screen, which is
// dimmed and takes no touches, and "full" is a page of tabs or another part of a screen.
//
// It is constructed when it is first shown, with its layout: its members are its widgets and are never null. While it is
// hidden it hears nothing, and its module skips calls to its own functions (BasicModule::call).
#pragma once
#include <any>
#include <map>

#include "component/screen/basic_component.h"
#include "component/screen/panel_frame.h"
#include "framework/msg_center.h"
#include "game/won.h"
#include "platform/scene/button.h"

class BasicModule;

struct PanelPlace {
  BasicModule& module;
  std::string_view name;
  Node& parent;
};

class BasicPanel : public BasicComponent {
 public:
  explicit BasicPanel(const PanelPlace& place) : BasicPanel(place, place.name) {}
  BasicPanel(const PanelPlace& place, std::string_view layout);  // a layout that several panels share
  virtual ~BasicPanel();

  bool isVisible() const { return root_->isVisible(); }  // its module shows it, but may be closed itself
  bool isOpen() const;                                   // its module is open, too, perhaps behind another screen
  bool canShow() const;  // not while it is an open popup, nor once the player has gone on
  void show() {
    startLists();
    showAsLeft();
  }
  void startLists();                              // at their first rows, if the panel is closed
  void showAsLeft();                              // with its lists as they are
  void hide(const Handler<void()>& hidden = {});  // tells when a popup is gone
  void hideAtOnce();                              // without its animation
  void showPanelAction();                         // a page slides in from the left, by itself
  bool isRunShowPanelAction() const { return showsAction_; }
  void setCloseCallBack(const Handler<void()>& closed) { closed_ = closed; }  // once, if the player closes it
  // Hides `before` until this one closes; `before` still returns to where it came from. If that way leads back to this
  // panel, the player is only going back, and `before` closes.
  void returnTo(BasicPanel& before);
  bool isPopup() const { return lock_ != nullptr; }
  bool hasFrame() const { return frame_ != nullptr; }  // with a title and a close button, as screens and popups
  void setDamaged() { damaged_ = true; }               // its layout lacks something: it stays closed
  std::string_view getName() const { return name_; }

  // The guide and scripted play find widgets by these names.
  void publish(const std::string& field, Node& widget);
  Node* published(const std::string& field) const;
  void unpublish(const std::string& field);
  // Marks the widget that the current main task asks for, by the name that tasks have for it, even if it is published
  // later, as a list's row is. With a kind of building, only its tasks count.
  void publishTaskPlace(const std::string& name, Node& widget) { publish(name + taskPlace, widget); }
  void renderTaskIcon(int buildingType = 0);
  void removeTaskIcon();

  // For a widget of the panel: it, too, hears nothing while the panel isn't open.
  template <class P>
  void listen(const Event<P>& event, const typename Event<P>::Listener& call) {
    listenTo(event, call);
  }

  template <class M = BasicModule>
  M& module() const {
    return static_cast<M&>(module_);
  }

  std::optional<int> guideValue;              // what a guide's press on this panel's tab handed over
  Handler<bool(std::string_view)> selectTab;  // set by the tab strip that the panel holds; empty = the usual tab
  // A panel that shows a subject has an onShow of its own, which takes it. That hides this one, so BasicModule::show
  // can't be called without the subject.
  void onShow() {}
  virtual void update() {}                    // every second while it is open
  virtual void onAfterActionHandler() {}      // the module has slid in
  virtual void panelActionCallback() {}       // the page has slid in
  virtual void onClosePanelHandler();         // the frame's close button: closes the module, or the panel alone
  virtual void onOpened(const std::any&) {}   // before openModulePanel shows it, with what it is to show

 protected:
  bool keepsPlace_ = false;  // opened again, its lists are where the player left them

  void hideOnAnswer() {
    if (isOwnAnswer()) hide();
  }
  virtual void onShowHandler() {}
  virtual void onHideHandler() {}
  virtual void doLayout() {}  // once, when the sizes of the screen are settled

  // Calls a function of the panel, with or without what the event carries. A panel that isn't open hears nothing.
  template <class P, class X, class R, class... A>
  void listen(const Event<P>& event, R (X::*f)(A...)) {
    listen(event, handler(static_cast<X*>(this), f));
  }
  // The same for what the player has won. The function returns Won::SHOWN if it shows that to him (game/won.h).
  template <class P, class X, class... A>
  void listenToWon(const Event<P>& event, Won (X::*f)(A...)) {
    Handler<Won(const P&)> call = handler(static_cast<X*>(this), f);
    takeWon(event, call);
  }

  // A red frame blinks over the whole screen, or over `parent`. One that goes on for ever is the caller's to remove.
  static Node* playWarningAction(Node* parent = nullptr, int times = 1, bool forever = false);

  PanelFrame& frame();  // of a screen or a popup
  void setTitle(const std::string& title) { frame().setTitle(title); }
  void setTitleImg(const std::string& name, const std::string& after = {}) { frame().setTitleImg(name, after); }

 private:
  void listenTo(const AnyEvent& event, const AnyHandler& call);
  void takeWon(const AnyEvent& event, const AnyHandler& call);
  void placeTaskIcon(Node& widget);
  void blurScreen();
  void makeRoom();
  void comeBack();  // after makeRoom(): the panel still returns to where it came from
  void finishHide();
  void beginRow(const Node& widget) override;  // forgets what the row has published for another record

  static constexpr auto taskPlace = "taskIcon";
  BasicModule& module_;
  std::string_view name_;
  std::shared_ptr<Node> root_;
  Node* lock_ = nullptr;  // of a popup: takes every touch while it comes and goes
  Node* blurred_ = nullptr;
  std::unique_ptr<PanelFrame> frame_;
  std::map<std::string, std::weak_ptr<Node>> fields_;
  std::string taskField_;  // of the widget that bears the task's mark
  Vec2 taskAt_;
  std::weak_ptr<Node> taskIcon_;
  Handler<void()> hidden_, closed_;
  BasicPanel* before_ = nullptr;  // of the same module; comes back when this one is closed
  bool hiding_ = false, showsAction_ = false, damaged_ = false;
  Vec2 home_;  // where the page rests, while it slides in
};
