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

template <class F>
void eachBeside(const ListView& list, BesideList what, F show) {
  if (!list.parent()) return;
  for (const auto& widget : list.parent()->children())
    if (widget->besideList() == what) show(*widget);
}

// The widget takes the room below the rows, or below the text that says that there are none, and its picture covers it.
void showRest(const ListView& list, Node& rest, float length) {
  constexpr float gap = 10, leastHeight = 110;
  constexpr float mostBelowWords = 0.36f;  // of the list's height
  float free = 0;
  eachBeside(list, BesideList::Empty, [&](const Node& words) {
    if (words.isVisible()) free = std::min(list.height() * mostBelowWords, words.box().y - gap - list.box().y);
  });
  if (length > 0) free = list.height() - length - gap;

  rest.setVisible(free >= leastHeight);
  if (!rest.isVisible()) return;
  rest.setSize(rest.width(), free);
  rest.setY(list.box().y + rest.anchor().y * free);
  auto* scene = rest.children().empty() ? nullptr : dynamic_cast<Sprite*>(rest.children().front().get());
  if (scene) scene->coverParent();  // the widget's other children keep their size
}

// Lets `grows`, which is the list or holds it, grow with the panel around it, while what stands above or below stays
// there.
void pinAround(Panel& holder, Node& grows) {
  const Rect middle = grows.box();
  for (const auto& child : holder.children()) {
    const Rect box = child->box();
    int edges = 0;
    if (child.get() == &grows || box.top() > middle.top()) edges |= int(Pin::Top);
    if (child.get() == &grows || box.y < middle.y) edges |= int(Pin::Bottom);
    // Pins go by name. Those that the layout gave a child stay.
    if (!child->name().empty() && !holder.isPinned(*child)) holder.pin(*child, edges);
  }
}

}  // namespace

std::shared_ptr<Node> ListView::copy() const { return std::shared_ptr<Node>(new ListView(*this)); }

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

void ListView::cloned(const Node& from) {
  ScrollView::cloned(from);
  inner().removeChildren();
  auto& list = static_cast<const ListView&>(from);
  for (Node* item : list.items_) append(item->clone());
}

// ---- places

float ListView::length(const Node& item) const {
  return isDown() ? item.height() * item.scaleY() : item.width() * item.scaleX();
}

float ListView::scrolled() const { return isDown() ? inner().y() + inner().height() - height() : -inner().x(); }

float ListView::start(int index) const {
  return starts_.empty() ? float(index) * (length(*model_) + margin_) : starts_[size_t(index)];
}

void ListView::fitPopup() {
  constexpr float titleRoom = 110;  // above the popup, where its title stands out, and below
  if (fitPopup_ == FitPopup::No || !model_) return;

  Node* popup = this;
  while (popup->parent() && !popup->parent()->fillsScreen()) {
    if (auto* holder = dynamic_cast<Panel*>(popup->parent())) pinAround(*holder, *popup);
    popup = popup->parent();
  }

  if (ownHeight_ == 0) ownHeight_ = height();
  float around = popup->height() - height();
  float row = length(*model_) + margin_;
  int most = int((Screen::layoutSize().height - titleRoom - around + margin_) / row);
  int rows = std::max(1, fitPopup_ == FitPopup::Screen ? most : std::min(count(), most));
  const bool keepsOwnHeight = count() == 0 && fitPopup_ == FitPopup::Rows;
  float wanted = keepsOwnHeight ? ownHeight_ : float(rows) * row - margin_;

  if (popup != this) popup->setSize(popup->width(), around + wanted);
  if (std::abs(height() - wanted) > 1) reportFault("the list " + name() + " doesn't grow with a popup");
}

void ListView::adaptToRows(float length) {
  fitPopup();
  setInnerSize(isDown() ? Size{width(), length} : Size{length, height()});
  if (Node* sign = child(kAwaitedSign)) {
    sign->setPosition(width() / 2, height() / 2);
    if (rowCount_ || count() > 0) sign->removeFromParent();
  }

  if (!isDown()) return;
  eachBeside(*this, BesideList::Rest, [&](Node& rest) { showRest(*this, rest, length); });
  float rowsEnd = box().y + height() - length;
  eachBeside(*this, BesideList::Behind,
             [&](Node& picture) { picture.setVisible(picture.box().y + picture.box().height / 2 < rowsEnd); });
}

void ListView::place(Node& item, float start) {
  float w = item.width() * item.scaleX();
  float h = item.height() * item.scaleY();
  Vec2 corner = isDown() ? Vec2{(width() - w) / 2, inner().height() - start - h} : Vec2{start, (height() - h) / 2};
  item.setPosition(corner + Vec2{w * item.anchor().x, h * item.anchor().y});
}

ListView::Window ListView::window() const {
  float from = scrolled();
  float to = from + seenLength();
  if (rowCount_ && starts_.empty()) {
    float step = length(*model_) + margin_;
    if (step <= 0) return {};
    return {std::clamp(int(from / step), 0, *rowCount_), std::clamp(int(std::ceil(to / step)), 0, *rowCount_)};
  }

  auto last = std::upper_bound(starts_.begin(), starts_.end(), to);
  auto first = std::upper_bound(starts_.begin(), last, from);
  int begin = int(first - starts_.begin());
  return {std::max(0, begin - 1), int(last - starts_.begin())};
}

// Draws nothing yet: what the rows were about may be gone, and they are usually filled anew before the next picture.
void ListView::rewind() {
  if (scrolled() < 1) return;
  stopScrolling();
  inner().setPosition(isDown() ? Vec2{inner().x(), height() - inner().height()} : Vec2{0, inner().y()});
  layOutLater();
}

void ListView::rewindIn(const Node& place) {
  for (const auto& child : place.children()) {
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
  float at = 0;
  for (size_t i = 0; i < items_.size(); ++i) {
    starts_[i] = at;
    if (items_[i]->isVisible()) at += length(*items_[i]) + margin_;
  }

  adaptToRows(std::max(0.f, at - margin_));
  for (size_t i = 0; i < items_.size(); ++i) place(*items_[i], starts_[i]);
  window_ = window();
  for (int i = 0; i < count(); ++i) cull(i, window_);
}

void ListView::cull(int index, Window seen) {
  items_[size_t(index)]->setCulled(index < seen.first || index >= seen.end);
}

void ListView::innerMoved() {
  if (isOutdated_) return;
  Window now = window();
  if (now == window_) return;
  if (rowCount_) return show(now);
  // The last window may reach beyond items that were taken away just now.
  for (int i = std::min(now.first, window_.first); i < std::min(count(), std::max(now.end, window_.end)); ++i)
    cull(i, now);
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
  if (rowCount_)
    return index >= window_.first && index < window_.end ? drawn_[size_t(index - window_.first)].get() : nullptr;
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
  length_ = length;
  rowCount_ = draw ? std::optional(std::max(0, count)) : std::nullopt;
  if (!draw) show({});
  // Lists that take turns in one place share the text: only the one that is seen sets it.
  if (isVisible()) eachBeside(*this, BesideList::Empty, [&](Node& text) { text.setVisible(draw && count == 0); });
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
  float end = float(*rowCount_) * (length(*model_) + margin_);
  if (length_) {
    end = 0;
    for (int row = 0; row < *rowCount_; ++row) {
      starts_.push_back(end);
      end += length_(row) + margin_;
    }
  }
  adaptToRows(std::max(0.f, end - margin_));

  Window now = window();
  // Rows that were in view and still are keep their widgets, and are drawn anew. Then show(now) draws the others.
  Window kept{std::clamp(window_.first, now.first, now.end), std::clamp(window_.end, now.first, now.end)};
  show(kept);
  for (int row = kept.first; row < kept.end; ++row) drawRow(*drawn_[size_t(row - kept.first)], row);
  show(now);
}

// Rows that left the view fill the places that came into it.
void ListView::show(Window wanted) {
  auto drop = [&](std::shared_ptr<Node> row) {
    row->setCulled(true);
    spare_.push_back(std::move(row));
  };
  while (!drawn_.empty() && window_.first < wanted.first) {
    drop(drawn_.front());
    drawn_.pop_front();
    ++window_.first;
  }
  while (!drawn_.empty() && window_.end > wanted.end) {
    drop(drawn_.back());
    drawn_.pop_back();
    --window_.end;
  }
  if (drawn_.empty()) window_ = {wanted.first, wanted.first};

  auto take = [&] {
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
    drawn_.push_front(take());
    drawRow(*drawn_.front(), --window_.first);
  }
  while (window_.end < wanted.end) {
    drawn_.push_back(take());
    drawRow(*drawn_.back(), window_.end++);
  }
}

void ListView::drawRow(Node& widget, int row) {
  if (Node* stripe = widget.child("stripe")) stripe->setVisible(row % 2 != 0);
  draw_({widget, row});  // may give it its size
  place(widget, start(row));
}

void ListView::jumpToRow(int row) {
  layOut();
  float room = (isDown() ? inner().height() : inner().width()) - seenLength();
  if (row >= 0 && row < count() && room > 0) jumpTo(std::min(100.f, start(row) / room * 100));
}
