#include "platform/scene/list_view.h"

#include <utility>

#include "platform/core/fault.h"
#include "platform/scene/director.h"
#include "platform/scene/effect.h"
#include "platform/scene/panel.h"
#include "platform/scene/screen.h"
#include "platform/scene/sprite.h"

namespace {

constexpr auto kAwaitedSign = "awaited";

template <class Call>
void forEachBeside(const ListView& list, BesideList purpose, Call call) {
  if (!list.parent()) return;
  for (const auto& widget : list.parent()->children())
    if (widget->besideList() == purpose) call(*widget);
}

// The widget takes the room below the rows, or below the text that says that there are none, and its picture covers it.
void updateRest(const ListView& list, Node& rest, float rowsLength) {
  constexpr float gap = 10, leastHeight = 110;
  constexpr float mostBelowText = 0.36f;  // of the list's height
  float freeHeight = 0;
  forEachBeside(list, BesideList::Empty, [&](const Node& text) {
    if (!text.isVisible()) return;
    const float belowText = text.box().y - gap - list.box().y;
    freeHeight = std::min(list.height() * mostBelowText, belowText);
  });
  if (rowsLength > 0) freeHeight = list.height() - rowsLength - gap;

  rest.setVisible(freeHeight >= leastHeight);
  if (!rest.isVisible()) return;
  rest.setSize(rest.width(), freeHeight);
  rest.setY(list.box().y + rest.anchor().y * freeHeight);
  auto* picture = rest.children().empty() ? nullptr : dynamic_cast<Sprite*>(rest.children().front().get());
  if (picture) picture->coverParent();  // the widget's other children keep their size
}

// Lets `growing`, which is the list or holds it, grow with the panel around it. What lies above or below keeps its
// distance to the panel's edge there.
void pinAround(Panel& panel, Node& growing) {
  const Rect growingBox = growing.box();
  for (const auto& child : panel.children()) {
    const bool isGrowing = child.get() == &growing;
    const Rect box = child->box();
    int edges = 0;
    if (isGrowing || box.top() > growingBox.top()) edges |= int(Pin::Top);
    if (isGrowing || box.y < growingBox.y) edges |= int(Pin::Bottom);
    // Pins go by name. Those that the layout gave a child stay.
    if (!child->name().empty() && !panel.isPinned(*child)) panel.pin(*child, edges);
  }
}

}  // namespace

std::shared_ptr<Node> ListView::copyWithoutChildren() const { return std::shared_ptr<Node>(new ListView(*this)); }

void ListView::setMargin(float margin) {
  margin_ = margin;
  layOutLater();
}

void ListView::setModel(std::shared_ptr<Node> model) {
  if (model->parent()) model->detach();
  model_ = std::move(model);
}

void ListView::setSize(Size size) {
  ScrollView::setSize(size);
  layOutLater();
}

void ListView::onCloned(const Node& from) {
  ScrollView::onCloned(from);
  inner().removeChildren();
  auto& list = static_cast<const ListView&>(from);
  for (Node* item : list.items_) append(item->clone());
}

// ---- places

float ListView::lengthOf(const Node& item) const {
  return isDown() ? item.height() * item.scaleY() : item.width() * item.scaleX();
}

float ListView::scrolledLength() const { return isDown() ? inner().y() + inner().height() - height() : -inner().x(); }

float ListView::startOf(int index) const { return starts_.empty() ? float(index) * rowStep() : starts_[size_t(index)]; }

void ListView::fitPopup() {
  constexpr float titleRoom = 110;  // above the popup, where its title stands out, and below
  if (fitPopup_ == FitPopup::No || !model_) return;

  Node* popup = this;
  while (popup->parent() && !popup->parent()->fillsScreen()) {
    if (auto* panel = dynamic_cast<Panel*>(popup->parent())) pinAround(*panel, *popup);
    popup = popup->parent();
  }

  if (ownHeight_ == 0) ownHeight_ = height();
  const float aroundList = popup->height() - height();
  const int mostRows = int((Screen::layoutSize().height - titleRoom - aroundList + margin_) / rowStep());
  const int rows = std::max(1, fitPopup_ == FitPopup::Screen ? mostRows : std::min(count(), mostRows));
  const bool keepsOwnHeight = count() == 0 && fitPopup_ == FitPopup::Rows;
  const float wantedHeight = keepsOwnHeight ? ownHeight_ : float(rows) * rowStep() - margin_;

  if (popup != this) popup->setSize(popup->width(), aroundList + wantedHeight);
  if (std::abs(height() - wantedHeight) > 1) reportFault("the list " + name() + " doesn't grow with a popup");
}

void ListView::adaptToRows(float length) {
  fitPopup();
  setInnerSize(isDown() ? Size{width(), length} : Size{length, height()});
  if (Node* sign = child(kAwaitedSign)) {
    sign->setPosition(middle());
    if (rowCount_ || count() > 0) sign->removeFromParent();
  }

  if (!isDown()) return;
  forEachBeside(*this, BesideList::Rest, [&](Node& rest) { updateRest(*this, rest, length); });
  const float rowsEnd = box().y + height() - length;
  forEachBeside(*this, BesideList::Behind, [&](Node& picture) {
    const float middle = picture.box().y + picture.box().height / 2;
    picture.setVisible(middle < rowsEnd);
  });
}

void ListView::place(Node& item, float start) {
  float w = item.width() * item.scaleX();
  float h = item.height() * item.scaleY();
  Vec2 corner = isDown() ? Vec2{(width() - w) / 2, inner().height() - start - h} : Vec2{start, (height() - h) / 2};
  item.setPosition(corner + Vec2{w * item.anchor().x, h * item.anchor().y});
}

ListView::Window ListView::window() const {
  const float from = scrolledLength();
  const float to = from + seenLength();
  if (rowCount_ && starts_.empty()) {
    const float step = rowStep();
    if (step <= 0) return {};
    return {std::clamp(int(from / step), 0, *rowCount_), std::clamp(int(std::ceil(to / step)), 0, *rowCount_)};
  }

  auto end = std::upper_bound(starts_.begin(), starts_.end(), to);
  auto second = std::upper_bound(starts_.begin(), end, from);  // the row before it begins above what is seen
  return {std::max(0, int(second - starts_.begin()) - 1), int(end - starts_.begin())};
}

// Draws nothing yet: what the rows were about may be gone, and they are usually filled anew before the next picture.
void ListView::rewind() {
  if (scrolledLength() < 1) return;
  stopScrolling();
  inner().setPosition(isDown() ? Vec2{inner().x(), height() - inner().height()} : Vec2{0, inner().y()});
  layOutLater();
}

void ListView::rewindIn(const Node& branch) {
  for (const auto& child : branch.children()) {
    if (auto* list = dynamic_cast<ListView*>(child.get())) list->rewind();
    rewindIn(*child);
  }
}

void ListView::layOutLater() {
  if (std::exchange(isOutdated_, true)) return;
  Director::beforeDraw(handler(this, &ListView::layOut));
}

void ListView::layOut() {
  if (!std::exchange(isOutdated_, false)) return;
  if (rowCount_) return layOutRows();

  starts_.resize(items_.size());
  float end = 0;
  for (size_t i = 0; i < items_.size(); ++i) {
    starts_[i] = end;
    if (items_[i]->isVisible()) end += lengthOf(*items_[i]) + margin_;
  }

  adaptToRows(std::max(0.f, end - margin_));
  for (size_t i = 0; i < items_.size(); ++i) place(*items_[i], starts_[i]);
  window_ = window();
  for (int i = 0; i < count(); ++i) cull(i, window_);
}

void ListView::cull(int index, Window seen) {
  items_[size_t(index)]->setCulled(index < seen.first || index >= seen.end);
}

void ListView::onInnerMoved() {
  if (isOutdated_) return;
  const Window now = window();
  if (now == window_) return;
  if (rowCount_) return showWindow(now);
  const int first = std::min(now.first, window_.first);
  const int end = std::min(count(), std::max(now.end, window_.end));  // items of the last window may be gone by now
  for (int i = first; i < end; ++i) cull(i, now);
  window_ = now;
}

// ---- widgets that stay

Node& ListView::append() {
  if (!model_) {
    reportFault("the list " + name() + " has no model");
    return append(std::make_shared<Node>());
  }
  Node& item = append(model_->clone());
  item.setVisible(true);
  return item;
}

Node& ListView::insert(int index, std::shared_ptr<Node> item) {
  if (rowCount_) dropRows();
  Node& added = inner().addChild(std::move(item));
  items_.insert(items_.begin() + std::clamp(index, 0, int(items_.size())), &added);
  layOutLater();
  return added;
}

void ListView::remove(int index) {
  if (index < 0 || index >= int(items_.size())) return;
  items_[size_t(index)]->removeFromParent();
  items_.erase(items_.begin() + index);
  layOutLater();
}

void ListView::removeAll() {
  if (rowCount_) return dropRows();
  for (Node* item : std::exchange(items_, {})) item->removeFromParent();
  layOutLater();
}

Node* ListView::item(int index) const {
  if (rowCount_) {
    const bool isDrawn = index >= window_.first && index < window_.end;
    return isDrawn ? drawn_[size_t(index - window_.first)].get() : nullptr;
  }
  return index >= 0 && index < int(items_.size()) ? items_[size_t(index)] : nullptr;
}

// ---- rows drawn on demand

// Without `draw` the list is emptied, and can hold widgets again (dropRows).
void ListView::showRows(int count, const Handler<void(const ListRow&)>& draw, const Handler<float(int)>& length) {
  if (!model_ && !items_.empty()) {  // code has filled the list without giving it a model
    setModel(items_[0]->shared_from_this());
    items_.erase(items_.begin());
  }
  if (!model_) return reportFault("the list " + name() + " has no model");

  for (Node* item : std::exchange(items_, {})) item->removeFromParent();
  draw_ = draw;
  rowLength_ = length;
  rowCount_ = draw ? std::optional(std::max(0, count)) : std::nullopt;
  if (!draw) showWindow({});
  // Lists of which one at a time is seen may share the text that says that a list is empty: only the one that is seen
  // sets it.
  if (isVisible()) forEachBeside(*this, BesideList::Empty, [&](Node& text) { text.setVisible(draw && count == 0); });
  if (!draw) return layOutLater();
  isOutdated_ = true;
  layOut();
}

void ListView::showWaiting() {
  dropRows();
  if (child(kAwaitedSign)) return;
  auto& sign = add<Effect>("shared/awaited");
  sign.setName(kAwaitedSign);
  sign.onMark("complete", handler(&sign, &Node::removeFromParent));  // it has faded: no answer has come for long
}

void ListView::layOutRows() {
  starts_.clear();
  float end = float(*rowCount_) * rowStep();
  if (rowLength_) {
    end = 0;
    for (int row = 0; row < *rowCount_; ++row) {
      starts_.push_back(end);
      end += rowLength_(row) + margin_;
    }
  }
  adaptToRows(std::max(0.f, end - margin_));

  const Window now = window();
  // Rows that were in view and still are keep their widgets, and are drawn anew. Then showWindow(now) draws the others.
  const Window kept{std::clamp(window_.first, now.first, now.end), std::clamp(window_.end, now.first, now.end)};
  showWindow(kept);
  for (int row = kept.first; row < kept.end; ++row) drawRow(*drawn_[size_t(row - kept.first)], row);
  showWindow(now);
}

// The widgets of rows that have left the view are used for those that have come into it.
void ListView::showWindow(Window wanted) {
  auto setAside = [&](std::shared_ptr<Node> row) {
    row->setCulled(true);
    spare_.push_back(std::move(row));
  };
  while (!drawn_.empty() && window_.first < wanted.first) {
    setAside(drawn_.front());
    drawn_.pop_front();
    ++window_.first;
  }
  while (!drawn_.empty() && window_.end > wanted.end) {
    setAside(drawn_.back());
    drawn_.pop_back();
    --window_.end;
  }
  if (drawn_.empty()) window_ = {wanted.first, wanted.first};

  auto takeWidget = [&] {
    if (spare_.empty()) {
      auto row = model_->clone();
      row->setVisible(true);
      inner().addChild(row);
      return row;
    }
    auto row = std::move(spare_.back());
    spare_.pop_back();
    row->setCulled(false);
    return row;
  };

  while (window_.first > wanted.first) {
    drawn_.push_front(takeWidget());
    --window_.first;
    drawRow(*drawn_.front(), window_.first);
  }
  while (window_.end < wanted.end) {
    drawn_.push_back(takeWidget());
    const int row = window_.end;
    ++window_.end;
    drawRow(*drawn_.back(), row);
  }
}

void ListView::drawRow(Node& widget, int row) {
  if (Node* stripe = widget.child("stripe")) stripe->setVisible(row % 2 != 0);
  draw_({widget, row});  // may change the widget's size
  place(widget, startOf(row));
}

void ListView::jumpToRow(int row) {
  layOut();
  if (row >= 0 && row < count()) jumpPast(startOf(row));
}
