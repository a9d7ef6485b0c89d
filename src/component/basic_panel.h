// A panel: one layout file with its behaviour. A module's main screen, a page of its tabs, or a popup.
//
//   class BagPanel : public BasicPanel {
//    public:
//     static constexpr auto NAME = "BagPanel";              // ui/BagPanel.layout
//     explicit BagPanel(const PanelPlace& place) : BasicPanel(place, PanelKind::FullScreen) {
//       setTitle("bag");
//       onTap(useBtn, &BagPanel::onUse);
//     }
//    private:
//     void onShowHandler() override { ... }                 // at every show
//     Button& useBtn = find("bottom/useBtn");
//   };
//
// It is constructed when it is first shown, with its layout: its members are its widgets and are never null. While it is
// hidden its module skips calls to its own functions (BasicModule::call, listen).
#pragma once
#include <map>
#include <string>
#include <vector>

#include "component/tap.h"
#include "platform/scene/button.h"
#include "platform/scene/list_view.h"
#include "platform/scene/node.h"

class BasicModule;
class PanelFrame;

enum class PanelKind : uint8_t {
  Plain,       // a page of tabs or another part of a screen
  FullScreen,  // with ground, title and close button
  Popup,       // floats over the screen, which is dimmed and takes no touches
};

struct PanelPlace {
  BasicModule& module;
  std::string_view name;
  Node& parent;
};

class BasicPanel : public Owner {
 public:
  virtual ~BasicPanel();

  bool isVisible() const { return root_->isVisible(); }
  void show();
  void hide();
  void hideAtOnce();  // without its animation
  bool isPopup() const { return kind_ == PanelKind::Popup; }
  std::string_view getName() const { return name_; }
  Node& getPanelRoot() { return *layout_; }

  // The guide and scripted play find widgets by these names.
  void publish(const std::string& field, Node& widget);
  Node* published(const std::string& field) const;
  void unpublish(const std::string& field) { fields_.erase(field); }

  template <class M = BasicModule>
  M& module() const {
    return static_cast<M&>(module_);
  }

  std::optional<int> guideValue;              // what a guide's press on this panel's tab handed over
  Handler<bool(std::string_view)> selectTab;  // set by the tab strip that the panel holds; empty = the usual tab
  virtual void update() {}                    // every second while it is seen
  virtual void onAfterActionHandler() {}      // the module has slid in

 protected:
  explicit BasicPanel(const PanelPlace& place, PanelKind kind = PanelKind::Plain, float height = 700);

  virtual void onShowHandler() {}
  virtual void onHideHandler() {}
  virtual void doLayout() {}           // once, when the sizes of the screen are settled
  virtual void onClosePanelHandler();  // the frame's close button: closes the module, or the popup alone

  Node::Found find(std::string_view path) { return layout_->find(path); }
  template <class Parts>
  std::vector<Parts> each(const std::string& name, int count) {  // name1, name2, ...
    std::vector<Parts> all;
    all.reserve(size_t(count));
    for (int i = 1; i <= count; ++i) {
      Node& part = find(name + std::to_string(i));
      all.push_back(Parts{part});
    }
    return all;
  }

  template <class X, class R, class... A, class B = None>
  void onTap(Node& widget, R (X::*f)(A...), B bound = {}, const TapOptions& options = {}) {
    Taps::wire(widget, handler(static_cast<X*>(this), f, std::move(bound)), options);
  }

  // Fills a list: one row a record, drawn as it comes into view. Row is a struct of a row's widgets (Node::as).
  template <class X, class Row, class T>
  void rows(ListView& list, std::vector<T> infos, void (X::*draw)(Row&, const T&, int)) {
    int count = int(infos.size());
    auto all = std::make_shared<const std::vector<T>>(std::move(infos));
    list.showRows(count, handler(this, [this, all, draw](const ListRow& r) {
                    beginRow(r.widget);
                    (static_cast<X*>(this)->*draw)(r.widget.as<Row>(), (*all)[size_t(r.row)], r.row);
                  }));
  }

  PanelFrame& frame() { return *frame_; }  // of a full screen or a popup
  void setTitle(const std::string& title);

 private:
  void finishShow();
  void beginRow(const Node& widget);  // what the row published for another record no longer stands

  BasicModule& module_;
  std::string_view name_;
  PanelKind kind_;
  std::shared_ptr<Node> root_, layout_;
  Node* body_;  // of the root: what a popup's entrance scales
  std::unique_ptr<PanelFrame> frame_;
  std::map<std::string, std::weak_ptr<Node>> fields_;
};
