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
// hidden it hears nothing, and its module skips calls to its own functions (BasicModule::callIfShown).
#pragma once
#include <any>
#include <map>

#include "component/screen/basic_component.h"
#include "component/screen/panel_frame.h"
#include "component/screen/screen_listener.h"
#include "platform/scene/button.h"

class BasicModule;

// Where a panel belongs: its module, its name there, and the node that holds it.
struct PanelPlace {
  BasicModule& module;
  std::string_view name;
  Node& parent;
};

class BasicPanel : public BasicComponent, public ScreenListener {
 public:
  explicit BasicPanel(const PanelPlace& place) : BasicPanel(place, place.name) {}
  BasicPanel(const PanelPlace& place, std::string_view layout);  // for a layout that several panels share
  virtual ~BasicPanel();

  // ---- what the panel is called for
  // module.show<P>(subject) calls this first. A panel that shows a subject, such as a hero, has a setSubject of its own,
  // which takes it. That hides this one, so such a panel can't be shown without.
  void setSubject() {}
  // The same for GameUi::openModulePanel, which doesn't know the subject's type.
  virtual void setSubjectFrom(const std::any&) {}
  // Called once, when the sizes of the screen are settled.
  virtual void doLayout() {}
  // Called at each show, also when the panel comes back from behind another one, and after a new login.
  virtual void onShowHandler() {}
  // Called when its module has slid in.
  virtual void onAfterActionHandler() {}
  // Called when the panel has slid in by itself (showPanelAction).
  virtual void panelActionCallback() {}
  // Called every second while the panel is open.
  virtual void update() {}
  // Called when the player closes the panel. With the main panel, its module closes.
  virtual void onClosePanelHandler();
  // Called when the panel is hidden, also with its module.
  virtual void onHideHandler() {}

  // ---- showing and hiding
  // While its module closes or a popup fades, a panel may still be visible, but is no longer open. An open one may lie
  // behind another screen.
  bool isVisible() const { return stage_->isVisible(); }
  bool isOpen() const;
  // False for a popup that is open already, and once the player has moved on.
  bool canShow() const;

  void show() {
    rewindLists();
    showKeepingLists();
  }
  void rewindLists();  // moves them to their first rows, if the panel is closed
  void showKeepingLists();
  // Calls `onHidden` when the panel is gone. A page is that at once; a popup fades first.
  void hide(const Handler<void()>& onHidden = {});
  void hideAtOnce();  // doesn't let a popup fade

  void showPanelAction();  // lets a page slide in from the left, without its module
  bool isRunShowPanelAction() const { return isSlidingIn_; }

  // Calls `onClosed` once, if it is the player who closes the panel.
  void setCloseCallBack(const Handler<void()>& onClosed) { onClosed_ = onClosed; }
  // Takes the place of `previous`, which comes back when the player closes this one. If `previous` itself would lead
  // back to this one, he is only going back: then `previous` closes.
  void returnTo(BasicPanel& previous);

  bool isPopup() const { return touchLock_ != nullptr; }
  bool hasFrame() const { return frame_ != nullptr; }  // screens and popups have a title and a close button
  void setDamaged() { isDamaged_ = true; }             // for a layout that lacks something: the panel stays closed
  std::string_view getName() const { return name_; }
  template <class M = BasicModule>
  M& module() const {
    return static_cast<M&>(module_);
  }

  // ---- The guide and scripted play find widgets by these names.
  void exposeToGuide(const std::string& field, Node& widget);
  Node* exposed(const std::string& field) const;
  void hideFromGuide(const std::string& field);
  // Names a widget that a main task may ask for, as the tasks name it.
  void exposeTaskPlace(const std::string& name, Node& widget) { exposeToGuide(name + taskPlace, widget); }

  // Marks the widget that the current main task asks for, even if it is exposed later, as a list's row is. With a
  // `buildingType`, only a task of such a building counts.
  void renderTaskIcon(int buildingType = 0);
  void removeTaskIcon();

  // ---- For widgets of the panel.
  // Calls at once if the panel is in sight, or else once when it comes into sight. For what takes long to draw and
  // changes often, and for what the player is told: over another screen, the words would seem to be about that one.
  void whenSeen(const Handler<void()>& draw);
  void comeIntoSight();  // makes the calls that wait for it

  // The number that the guide's step has handed over as it opened this tab, such as how many soldiers to recruit.
  std::optional<int> guideValue;
  // Shows the tab of the panel with that name, or the usual one if the name is empty. False if there is no such tab.
  // Set by the UITabControl that the panel holds.
  Handler<bool(std::string_view)> selectTab;

 protected:
  // True: when the panel is opened again, its lists are where the player left them.
  bool keepsPlace_ = false;

  // Closes the panel once the server has done what the player asked for in it. A late answer to an earlier request
  // leaves it open.
  void hideOnAnswer() {
    if (isOwnAnswer()) hide();
  }

  // A red frame blinks over the whole screen, or over `parent`. One that goes on for ever is the caller's to remove.
  static Node* playWarningAction(Node* parent = nullptr, int times = 1, bool forever = false);

  PanelFrame& frame();  // only screens and popups have one
  void setTitle(const std::string& title) { frame().setTitle(title); }
  void setTitleImg(const std::string& name, const std::string& after = {}) { frame().setTitleImg(name, after); }

 private:
  // Called before each onShowHandler() and onHideHandler(), for what all panels of a kind have in common.
  virtual void beforeShow() {}
  virtual void beforeHide() {}
  void listenTo(const AnyEvent& event, const AnyHandler& call) override;
  void listenForWinnings(const AnyEvent& event, const AnyHandler& call) override;
  void placeTaskIcon(Node& widget);
  void blurScreen();
  void appear();    // shows the panel, which still leads back to the one before it
  void makeRoom();  // hides it for another panel, after which it may appear() again
  void finishHide();
  void beginRow(const Node& row) override;  // forgets what the row has exposed for another record

  static constexpr auto taskPlace = "taskIcon";
  BasicModule& module_;
  std::string_view name_;
  // The layout itself or, of a popup, the dimmed screen with the layout in it.
  std::shared_ptr<Node> stage_;
  Node* touchLock_ = nullptr;  // takes every touch while a popup comes and goes; null for a page
  Node* blurred_ = nullptr;    // the picture of what lies behind a popup
  std::unique_ptr<PanelFrame> frame_;
  std::map<std::string, std::weak_ptr<Node>> exposedWidgets_;  // by the names that exposeToGuide has given them
  std::string taskWidget_;  // the name of the exposed widget that bears the mark of the main task
  Vec2 taskIconPosition_;   // of the mark on that widget
  std::weak_ptr<Node> taskIcon_;
  Handler<void()> onHidden_, onClosed_;
  std::vector<Handler<void()>> drawsWhenSeen_;  // the calls that wait until the panel is in sight
  BasicPanel* previous_ = nullptr;              // a panel of the module that comes back when the player closes this one
  bool isFading_ = false, isSlidingIn_ = false, isDamaged_ = false;
  Vec2 home_;  // where the page rests, while it slides in
};
