#include "platform/scene/page_view.h"

#include <utility>

#include "platform/scene/touch_area.h"

PageView::PageView() { setDirection(Horizontal); }

std::shared_ptr<Node> PageView::copyWithoutChildren() const { return std::shared_ptr<Node>(new PageView(*this)); }

void PageView::onCloned(const Node& from) {
  ScrollView::onCloned(from);
  for (Node* page : static_cast<const PageView&>(from).pages_)
    pages_.push_back(inner().children()[page->index()].get());
}

void PageView::setSize(Size size) {
  ScrollView::setSize(size);
  placePages();
}

void PageView::placePages() {
  setInnerSize({width() * float(std::max(1, count())), height()});
  for (int i = 0; i < count(); ++i) {
    Node& page = *pages_[size_t(i)];
    page.setPosition(width() * float(placeOf(i)) + page.anchor().x * page.width(), page.anchor().y * page.height());
  }
  if (current_ < count()) jumpTo(percentOf(placeOf(current_)));
}

void PageView::setEndless(bool on) {
  isEndless_ = on;
  if (!on) {
    shift_ = 0;
    placePages();
  }
}

void PageView::makeRoomFor(int direction) {
  if (!isEndless_ || count() < 2) return;
  int newPlace = count() / 2;  // of the current page
  if (count() == 2) newPlace = direction < 0 ? 1 : 0;
  const int shift = (newPlace - current_ + count()) % count();
  if (shift == shift_) return;
  shift_ = shift;
  placePages();
}

Node& PageView::insert(int index, std::shared_ptr<Node> page) {
  index = std::clamp(index, 0, count());
  if (index <= current_ && count() > 0) ++current_;
  Node& added = inner().addChild(std::move(page));
  pages_.insert(pages_.begin() + index, &added);
  placePages();
  return added;
}

void PageView::turnTo(int index, float seconds) {
  const int direction = index - current_;
  const int pages = std::max(1, count());
  if (isEndless_) {
    index = (index % pages + pages) % pages;  // also if the index is below 0
  } else {
    index = std::clamp(index, 0, pages - 1);
  }
  if (index != current_) makeRoomFor(direction);

  const float percent = percentOf(placeOf(index));
  if (seconds > 0) {
    scrollTo(percent, seconds);
  } else {
    jumpTo(percent);
  }

  if (index == current_) return;
  current_ = index;
  onTurned_(index);
}

void PageView::handleTouch(const TouchEvent& event) {
  const float movement = event.at.x - event.start.x;
  if (event.kind == TouchEvent::Press && count() > 2) makeRoomFor(0);
  // A finger that moves to the left pulls in the page on the right.
  if (event.kind == TouchEvent::Move && movement != 0 && count() == 2) makeRoomFor(movement < 0 ? 1 : -1);
  ScrollView::handleTouch(event);

  if (!event.isOver()) return;
  constexpr float shortestFlick = 20;
  turnTo(current_ - event.swipeDirection(shortestFlick));
}
