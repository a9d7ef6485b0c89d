// What panels and the smaller pieces of screens have in common: the widgets of a layout, taps and lists.
//
//   class UIGuideReward : public BasicComponent {
//    public:
//     explicit UIGuideReward(Node& layout) : BasicComponent(layout) { onTap(rewardBtn_, &UIGuideReward::onTake); }
//    private:
//     Node& rewardBtn_ = find("rewardBtn");
//   };
//   layer.addChild(load("UIGuideReward")).getOrAttach<UIGuideReward>();      // lives as long as its layout
#pragma once
#include <concepts>
#include <string>
#include <vector>

#include "component/screen/tap.h"
#include "framework/table_utils.h"
#include "game/answering.h"
#include "platform/core/clock.h"
#include "platform/core/fault.h"
#include "platform/scene/list_view.h"

class BasicComponent : public Owner {
 public:
  virtual ~BasicComponent() = default;
  // Loads a layout. Its textures belong to the module in front.
  static std::shared_ptr<Node> load(std::string_view layout);
  // Yields a node that dims the whole screen and takes its touches, with a popup's layout in the middle.
  static std::shared_ptr<Node> makePopup(std::shared_ptr<Node> layout);

  Node& getPanelRoot() const { return layout_; }
  // Whether the answer that is handled now is to a request sent since the player opened this. Only such an answer may
  // close it: an earlier one is about what he had opened before.
  bool isOwnAnswer() const { return Answering::firstAsked() >= openedAt_; }

 protected:
  double openedAt_ = Clock::seconds();  // when it was opened last

  explicit BasicComponent(Node& layout) : layout_(layout) {}
  explicit BasicComponent(std::shared_ptr<Node> layout) : layout_(*layout), ownLayout_(std::move(layout)) {}
  const std::shared_ptr<Node>& ownLayout() const { return ownLayout_; }  // null if the layout was given by reference

  Node::Found find(std::string_view path) const { return layout_.find(path); }
  template <class T>
  T& find(std::string_view path) const {
    return layout_.find<T>(path);
  }
  void setText(std::string_view path, std::string_view text) const;  // writes on a text or a button
  // Yields the widgets name1, name2 and so on, each as a struct of its parts.
  template <class Parts>
  std::vector<Parts> findNumbered(const std::string& name, int count) {
    std::vector<Parts> all;
    all.reserve(size_t(count));
    for (int i = 1; i <= count; ++i) {
      Node& part = find(name + std::to_string(i));
      all.push_back(Parts{part});
    }
    return all;
  }

  // Calls a function of this object when the widget is tapped. `bound` is handed to it, such as the id of what the
  // widget shows. For taps that decide nothing: they close, turn a page, open or show something, or only give.
  template <class X, class R, class... A, class B = None>
  void onTap(Node& widget, R (X::*f)(A...), B bound = {}, TapOptions options = {}) {
    options.isHarmless = true;
    onGuardedTap(widget, f, std::move(bound), options);
  }
  // The same for a tap that decides something: it pays, sends, attacks, agrees or chooses. A widget that has come up
  // where the player keeps tapping hears him only after a pause, so that he decides nothing unread.
  template <class X, class R, class... A, class B = None>
  void onGuardedTap(Node& widget, R (X::*f)(A...), B bound = {}, const TapOptions& options = {}) {
    static_assert(std::equality_comparable<B>,
                  "what a widget shows must have ==, or a tap is taken for what was there before");
    Taps::wire(widget, handler(static_cast<X*>(this), f, std::move(bound)), options);
  }

  // Hears a touch beside a popup. Without this, such a touch presses the popup's close button.
  template <class X, class R, class... A, class B = None>
  void onTapBeside(R (X::*f)(A...), B bound = {}, const TapOptions& options = {}) {
    onGuardedTap(layout_.parent()->find("dim"), f, std::move(bound), options);
  }

  // For a popup in which one press decides for good: moves the popup if the button `answer` has come up where the player
  // is tapping.
  void moveFromUnderThumb(Node& answer);

  // Fills a list: one row a record, drawn as it comes into view. Row is a struct of its widgets (Node::getOrAttach).
  template <class X, class Row, class T>
  void fillRows(ListView& list, std::vector<T> records, void (X::*draw)(Row&, const T&)) {
    fill(list, std::move(records), [this, draw](Node& row, const T& record, int) {
      (static_cast<X*>(this)->*draw)(row.getOrAttach<Row>(), record);
    });
  }
  // The same for rows that show their place in the list, too, counted from 0.
  template <class X, class Row, class T>
  void fillRows(ListView& list, std::vector<T> records, void (X::*draw)(Row&, const T&, int)) {
    fill(list, std::move(records), [this, draw](Node& row, const T& record, int index) {
      (static_cast<X*>(this)->*draw)(row.getOrAttach<Row>(), record, index);
    });
  }
  // The same for rows that several lists share, and that show a record by themselves.
  template <class Row, class T>
  void fillRows(ListView& list, std::vector<T> records, void (Row::*show)(const T&)) {
    fill(list, std::move(records), [show](Node& row, const T& record, int) { (row.getOrAttach<Row>().*show)(record); });
  }
  // The same for records that the server sends on request, as a pointer or an optional. Until they have come, the list
  // shows that it waits; if there are none, the "emptyTxt" beside the list says so.
  template <class MaybeRecords, class Draw>
    requires std::constructible_from<bool, const MaybeRecords&>
  void fillRows(ListView& list, const MaybeRecords& records, Draw draw) {
    if (!records) return list.showWaiting();
    fillRows(list, *records, draw);
  }
  // The same with several records a row, each on one of the row's parts cell1, cell2 and so on. Spare parts are hidden.
  template <class X, class Cell, class T>
  void fillCells(ListView& list, const std::vector<T>& records, void (X::*draw)(Cell&, const T&),
                 const std::string& part = "cell") {
    size_t perRow = 0;
    while (list.model() && list.model()->lookUp(part + std::to_string(perRow + 1))) ++perRow;
    if (perRow == 0) return reportFault("a list whose rows have no " + part + "1");

    fill(list, TableUtils::splitData(records, perRow), [this, draw, part](Node& row, const std::vector<T>& ofRow, int) {
      for (size_t i = 0; Node* cell = row.lookUp(part + std::to_string(i + 1)); ++i) {
        cell->setVisible(i < ofRow.size());
        if (i < ofRow.size()) (static_cast<X*>(this)->*draw)(cell->getOrAttach<Cell>(), ofRow[i]);
      }
    });
  }
  virtual void beginRow(const Node& /*row*/) {}  // called before the row is drawn for another record
  // Calls `refresh` for each row that is drawn by now. So countdowns go on without drawing the list anew.
  template <class Row, class F>
  static void eachShown(ListView& list, F refresh) {
    for (int i = 0; i < list.count(); ++i)
      if (Node* row = list.item(i)) refresh(row->getOrAttach<Row>());
  }

  // For lines of different height, as in a chat: adds one at the end. `draw` yields its height.
  template <class X, class Row, class T>
  void addLine(ListView& list, const T& record, float (X::*draw)(Row&, const T&)) {
    Node& line = list.append();
    line.setSize(line.width(), (static_cast<X*>(this)->*draw)(line.getOrAttach<Row>(), record));
  }

  // Plays and stops timelines of the layout. False if it has none of that name.
  bool playAction(std::string_view name, const Handler<void()>& done = {});
  void stopAction(std::string_view name);

 private:
  template <class T, class F>
  void fill(ListView& list, std::vector<T> records, F draw) {
    int count = int(records.size());
    auto all = std::make_shared<const std::vector<T>>(std::move(records));
    list.showRows(count, handler(this, [this, all, draw](const ListRow& listRow) {
                    beginRow(listRow.widget);
                    draw(listRow.widget, (*all)[size_t(listRow.index)], listRow.index);
                  }));
  }

  Node& layout_;
  std::shared_ptr<Node> ownLayout_;
};
