// Pages side by side, of which one is seen at a time. A finger turns them.
#pragma once
#include "platform/scene/scroll_view.h"

class PageView : public ScrollView {
 public:
  PageView();

  int count() const { return int(pages_.size()); }
  Node* page(int index) const { return index >= 0 && index < count() ? pages_[size_t(index)] : nullptr; }
  Node& append(std::shared_ptr<Node> page) { return insert(count(), std::move(page)); }
  Node& insert(int index, std::shared_ptr<Node> page);  // the page that is seen stays in sight

  void setEndless(bool on);  // behind the last page comes the first
  int current() const { return current_; }
  void turnTo(int index, float seconds = 0.3f);                        // 0: at once
  void onTurned(const Handler<void(int)>& call) { onTurned_ = call; }  // gets the index of the page that is seen now

  void setSize(Size size) override;
  using Node::setSize;

 protected:
  PageView(const PageView& o) : ScrollView(o) {}
  std::shared_ptr<Node> copyWithoutChildren() const override;
  void onCloned(const Node& from) override;
  void handleTouch(const TouchEvent& event) override;

 private:
  void placePages();
  // At which place a page lies, counted from the left. Endless views move their pages on.
  int placeOf(int index) const { return count() ? (index + shift_) % count() : 0; }
  float percentOf(int place) const { return count() > 1 ? 100.f * float(place) / float(count() - 1) : 0; }
  // Moves the pages of an endless view so that there is one to turn to. If it has two, the other one comes to lie on
  // the left for a `direction` below 0, else on the right. If it has more, there is one on either side anyway.
  void makeRoomFor(int direction);

  std::vector<Node*> pages_;
  int current_ = 0;
  int shift_ = 0;  // how many places the pages of an endless view have been moved on
  bool isEndless_ = false;
  Handler<void(int)> onTurned_;
};
