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
#include "component/screen/screen_listener.h"
#include "platform/scene/button.h"

class BasicModule;

struct PanelPlace {
  BasicModule& module;
  std::string_view name;
  Node& parent;
};

class BasicPanel : public BasicComponent, public ScreenListener {
 public:
  explicit BasicPanel(const PanelPlace& place) : BasicPanel(place, place.name) {}
  BasicPanel(const PanelPlace& place, std::string_view layout);  // a layout that several panels share
  virtual ~BasicPanel();

  // ---- what the panel is called for
  // module.show<P>(subject) calls this first. A panel that shows a subject, such as a hero, has a setSubject of its own,
  // which takes it. That hides this one, so such a panel can't be shown without.
  void setSubject() {}
  virtual void setSubjectFrom(const std::any&) {}  // the same for GameUi::openModulePanel
  virtual void doLayout() {}                       // once, when the sizes of the screen are settled
  virtual void onShowHandler() {}                  // at each show: also when it comes back, and after a new login
  virtual void onAfterActionHandler() {}           // its module has slid in
  virtual void panelActionCallback() {}            // it has slid in by itself (showPanelAction)
  virtual void update() {}                         // every second while it is open
  virtual void onClosePanelHandler();              // the player closes it, and with the main panel its module
  virtual void onHideHandler() {}                  // it is hidden; with its module, perhaps only before the next show

  // ---- showing and hiding
  bool isVisible() const { return stage_->isVisible(); }  // within its module, which may be closed
  bool isOpen() const;                                    // and so is its module, perhaps behind another screen
  bool canShow() const;                                   // false for an open popup, and once the player has gone on
  void show() {
    rewindLists();
    showKeepingLists();
  }
  void rewindLists();  // to their first rows, if the panel is closed
  void showKeepingLists();
  void hide(const Handler<void()>& onHidden = {});  // a popup calls it when it has faded, a page never
  void hideAtOnce();
  void showPanelAction();  // a page slides in from the left, by itself
  bool isRunShowPanelAction() const { return showsAction_; }
  void slideIn() {  // the same, unless the page is on its way already
    if (!isRunShowPanelAction()) showPanelAction();
  }
  void setCloseCallBack(const Handler<void()>& onClosed) { onClosed_ = onClosed; }  // once, if the player closes it
  // Takes the place of `before`, which comes back when the player closes this one. If `before` itself would lead back
  // to this one, he is only going back: then `before` closes.
  void returnTo(BasicPanel& before);
  bool isPopup() const { return lock_ != nullptr; }
  bool hasFrame() const { return frame_ != nullptr; }  // with a title and a close button, as screens and popups
  void setDamaged() { damaged_ = true; }               // its layout lacks something: it stays closed
  std::string_view getName() const { return name_; }
  template <class M = BasicModule>
  M& module() const {
    return static_cast<M&>(module_);
  }

  // ---- The guide and scripted play find widgets by these names.
  void publish(const std::string& field, Node& widget);
  Node* published(const std::string& field) const;
  void unpublish(const std::string& field);
  // Names a widget that a main task may ask for, as the tasks name it.
  void publishTaskPlace(const std::string& name, Node& widget) { publish(name + taskPlace, widget); }
  // Marks the one that the current main task asks for, even if it is published later, as a list's row is. With a kind of
  // building, only its tasks count.
  void renderTaskIcon(int buildingType = 0);
  void removeTaskIcon();

  // ---- For widgets of the panel.
  // For what takes long to draw and changes often: calls at once if the panel is in sight, or else once when it comes
  // into sight.
  void whenSeen(const Handler<void()>& draw);
  void comeIntoSight();  // makes the calls that wait for it
  // Of the guide's step that opened this tab, such as how many soldiers to recruit.
  std::optional<int> guideValue;
  // Set by the tab strip that the panel holds. An empty name is the usual tab. False if it has no such tab.
  Handler<bool(std::string_view)> selectTab;

 protected:
  bool keepsPlace_ = false;  // opened again, its lists are where the player left them

  void hideOnAnswer() {
    if (isOwnAnswer()) hide();
  }

  // A red frame blinks over the whole screen, or over `parent`. One that goes on for ever is the caller's to remove.
  static Node* playWarningAction(Node* parent = nullptr, int times = 1, bool forever = false);

  PanelFrame& frame();  // of a screen or a popup
  void setTitle(const std::string& title) { frame().setTitle(title); }
  void setTitleImg(const std::string& name, const std::string& after = {}) { frame().setTitleImg(name, after); }

 private:
  // Before each onShowHandler() and onHideHandler(), for what all panels of a kind have in common.
  virtual void beforeShow() {}
  virtual void beforeHide() {}
  void listenTo(const AnyEvent& event, const AnyHandler& call) override;
  void listenToWon(const AnyEvent& event, const AnyHandler& call) override;
  void placeTaskIcon(Node& widget);
  void blurScreen();
  void appear();    // shows it; closed by the player, it still leads back to the panel before it
  void makeRoom();  // for another panel, after which it may appear() again
  void finishHide();
  void beginRow(const Node& widget) override;  // forgets what the row has published for another record

  static constexpr auto taskPlace = "taskIcon";
  BasicModule& module_;
  std::string_view name_;
  std::shared_ptr<Node> stage_;  // the layout itself or, of a popup, the dimmed screen with the layout in it
  Node* lock_ = nullptr;         // of a popup: takes every touch while it comes and goes
  Node* blurred_ = nullptr;
  std::unique_ptr<PanelFrame> frame_;
  std::map<std::string, std::weak_ptr<Node>> fields_;
  std::string taskField_;  // of the widget that bears the task's mark
  Vec2 taskAt_;
  std::weak_ptr<Node> taskIcon_;
  Handler<void()> onHidden_, onClosed_;
  std::vector<Handler<void()>> unseen_;  // the calls that wait until the panel is in sight
  BasicPanel* before_ = nullptr;         // of the same module; comes back when this one is closed
  bool hiding_ = false, showsAction_ = false, damaged_ = false;
  Vec2 home_;  // where the page rests, while it slides in
};
