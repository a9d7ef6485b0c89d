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
  endless_ = on;
  if (!on) {
    shift_ = 0;
    place();
  }
}

void PageView::centre(int way) {
  if (!endless_ || count() < 2) return;
  // Of two pages the other one lies on the side to which it is turned.
  int place = count() == 2 ? (way < 0 ? 1 : 0) : count() / 2;
  int shift = (place - current_ + count()) % count();
  if (shift == shift_) return;
  shift_ = shift;
  this->place();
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
  index = endless_ && count() ? (index % count() + count()) % count() : std::clamp(index, 0, std::max(0, count() - 1));
  if (index != current_) centre(way);
  float percent = percentOf(position(index));
  if (seconds > 0) {
    scrollTo(percent, seconds);
  } else {
    jumpTo(percent);
  }
  if (index == current_) return;
  current_ = index;
  turned_(index);
}

void PageView::touched(const TouchEvent& event) {
  float way = event.at.x - event.start.x;
  if (event.kind == TouchEvent::Press && count() > 2) centre(0);
  if (event.kind == TouchEvent::Move && way != 0 && count() == 2) centre(way < 0 ? 1 : -1);
  ScrollView::touched(event);
  if (event.kind != TouchEvent::Release && event.kind != TouchEvent::Cancel) return;
  // A short flick is enough to turn the page.
  turnTo(current_ - event.swiped(20));
}
