// A scroll view that stacks rows, from the top or from the left. It holds either widgets that were put there (append),
// or as many copies of one model as fit into the view, which are drawn anew as they come in (showRows): 5,000 rows then
// cost what is seen. Widgets beside it in the layout may tell that it is empty, or fill what its rows leave free
// (BesideList).
#pragma once
#include <deque>
#include <optional>

#include "platform/scene/scroll_view.h"

// How high the popup is that a list lies in. Either way it ends with a whole row, and what stands above or below the list
// keeps its distance to it.
enum class FitPopup : uint8_t {
  No,      // as its layout says
  Rows,    // as high as its rows, which are all equal, but no more of them than the screen has room for
  Screen,  // always as high as the screen allows: for one with several pages
};

struct ListRow {
  Node& widget;
  int index;  // counted from 0
};

class ListView : public ScrollView {
 public:
  ListView() { setBounce(false); }

  float margin() const { return margin_; }  // between rows
  void setMargin(float margin);
  void setFitPopup(FitPopup how) { fitPopup_ = how; }
  // The widget that rows are copies of: the first one that the layout put into the list, unless another one is given.
  Node* model() const { return model_.get(); }
  void setModel(std::shared_ptr<Node> model);

  // Rows drawn on demand: `draw` fills a widget that may have shown another row before. Calling this again draws anew
  // what is seen and keeps the place. All rows are as long as the model, unless `length` returns the length of each.
  void showRows(int count, const Handler<void(const ListRow&)>& draw, const Handler<float(int)>& length = {});
  // The server hasn't answered yet: shows a sign until showRows() is called.
  void showWaiting();
  void jumpToRow(int row);                   // puts it at the top, unless too little lies below
  float scrolledLength() const;              // from the beginning of the first row to what is seen
  static void rewindIn(const Node& branch);  // every list in there begins at its first row again

  // Widgets that stay. count() and item() know of them at once, but they are placed only before the next picture.
  Node& append(std::shared_ptr<Node> item) { return insert(count(), std::move(item)); }
  Node& append();  // a copy of the model
  Node& insert(int index, std::shared_ptr<Node> item);
  void remove(int index);
  void removeAll();

  int count() const { return rowCount_.value_or(int(items_.size())); }
  Node* item(int index) const;  // null where no row is drawn

  void setSize(Size size) override;
  using Node::setSize;
  // Places all items before the next picture. To be called after one was shown, hidden or resized.
  void layOutLater();
  void layOut() override;

 protected:
  ListView(const ListView& o) : ScrollView(o), margin_(o.margin_), fitPopup_(o.fitPopup_), model_(o.model_) {}
  std::shared_ptr<Node> copyWithoutChildren() const override;
  void onCloned(const Node& from) override;
  void onInnerMoved() override;

 private:
  struct Window {  // the rows that are seen, at least in part
    int first = 0, end = 0;
    bool operator==(const Window&) const = default;
  };
  bool isDown() const { return direction() != Horizontal; }
  // Lengths count in the direction of the rows: down or, in a horizontal list, to the right.
  float lengthOf(const Node& item) const;
  float seenLength() const { return isDown() ? height() : width(); }
  float startOf(int index) const;                                // where a row begins
  float rowStep() const { return lengthOf(*model_) + margin_; }  // from one row to the next, if all are equal
  Window window() const;
  void fitPopup();
  // Fits the list, and what lies around and beside it, to the length of all rows.
  void adaptToRows(float length);
  void rewind();
  void place(Node& item, float start);
  void cull(int index, Window seen);
  void layOutRows();
  void drawRow(Node& widget, int row);
  void showWindow(Window wanted);
  void dropRows() { showRows(0, {}); }  // it can hold widgets again

  float margin_ = 6;
  FitPopup fitPopup_ = FitPopup::No;
  float ownHeight_ = 0;  // that of its layout, with room for the text that is shown when the list is empty
  std::shared_ptr<Node> model_;
  bool isOutdated_ = false;  // the rows aren't where they belong
  Window window_;            // as last laid out

  std::vector<float> starts_;  // where each row begins; empty for rows that are drawn on demand and equally long
  std::vector<Node*> items_;   // the widgets that stay

  std::optional<int> rowCount_;  // of rows drawn on demand; empty while the list holds widgets that stay
  Handler<void(const ListRow&)> draw_;
  Handler<float(int)> rowLength_;             // of rows that aren't equally long
  std::deque<std::shared_ptr<Node>> drawn_;   // the rows of window_, in order
  std::vector<std::shared_ptr<Node>> spare_;  // hidden widgets, to be drawn again as other rows
};
