#include "platform/scene/page_view.h"

#include <utility>

#include "platform/scene/touch_area.h"

PageView::PageView() { setDirection(Horizontal); }

std::shared_ptr<Node> PageView::copy() const { return std::shared_ptr<Node>(new PageView(*this)); }

void PageView::cloned(const Node& from) {
  ScrollView::cloned(from);
  for (Node* page : static_cast<const PageView&>(from).pages_)
    pages_.push_back(inner().children()[page->index()].get());
}

void PageView::setSize(Size size) {
  ScrollView::setSize(size);
  place();
}

void PageView::place() {
  setInnerSize({width() * float(std::max(1, count())), height()});
  for (int i = 0; i < count(); ++i) {
    Node& page = *pages_[size_t(i)];
    page.setPosition(width() * float(position(i)) + page.anchor().x * page.width(), page.anchor().y * page.height());
  }
  if (current_ < count()) jumpTo(percentOf(position(current_)));
}

void PageView::setEndless(bool on) {
  isEndless_ = on;
  if (!on) {
    shift_ = 0;
    place();
  }
}

void PageView::makeRoomFor(int way) {
  if (!isEndless_ || count() < 2) return;
  int middle = count() / 2;  // where the current page comes to lie
  if (count() == 2) middle = way < 0 ? 1 : 0;
  int shift = (middle - current_ + count()) % count();
  if (shift == shift_) return;
  shift_ = shift;
  place();
}

Node& PageView::insert(int index, std::shared_ptr<Node> page) {
  index = std::clamp(index, 0, count());
  if (index <= current_ && count() > 0) ++current_;
  Node& added = inner().addChild(std::move(page));
  pages_.insert(pages_.begin() + index, &added);
  place();
  return added;
}

void PageView::turnTo(int index, float seconds) {
  int way = index - current_;
  const int all = std::max(1, count());
  index = isEndless_ ? (index % all + all) % all : std::clamp(index, 0, all - 1);
  if (index != current_) makeRoomFor(way);

  float percent = percentOf(position(index));
  if (seconds > 0) {
    scrollTo(percent, seconds);
  } else {
    jumpTo(percent);
  }

  if (index == current_) return;
  current_ = index;
  onTurned_(index);
}

void PageView::touched(const TouchEvent& event) {
  float way = event.at.x - event.start.x;
  if (event.kind == TouchEvent::Press && count() > 2) makeRoomFor(0);
  if (event.kind == TouchEvent::Move && way != 0 && count() == 2) makeRoomFor(way < 0 ? 1 : -1);
  ScrollView::touched(event);

  if (event.kind != TouchEvent::Release && event.kind != TouchEvent::Cancel) return;
  constexpr float shortestFlick = 20;
  turnTo(current_ - event.swiped(shortestFlick));
}
