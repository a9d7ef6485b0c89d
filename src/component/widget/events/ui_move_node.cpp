#include "component/widget/events/ui_move_node.h"

#include <utility>

#include "component/screen/texture_manager.h"
#include "framework/nth.h"
#include "platform/scene/action.h"

UIMoveNode::UIMoveNode(Node& window) : root_(window.add<Node>()) {
  window.setClipsChildren(true);
  root_.setPosition(window.width() / 2, 0);
}

void UIMoveNode::setImages(const std::vector<std::string>& paths, float spacing) {
  root_.stopActions();
  root_.removeChildren();
  images_.clear();
  isMoving_ = false;

  for (const std::string& path : paths) images_.push_back(&root_.addChild(TextureManager::createImageView(path)));
  rowHeight_ = images_.empty() ? 0 : images_[0]->height() * spacing;
  turnTo(0);
}

// Every place follows from the one offset, so that neither a slow frame nor many rounds can pull the column apart. A
// picture that leaves the window at the top comes in again from row 0, which lies hidden below it. `tolerance` keeps
// the highest picture from doing so while the column rests.
void UIMoveNode::turnTo(float offset) {
  offset_ = offset;
  constexpr float tolerance = 0.01f;
  float count = float(images_.size());
  for (size_t i = 0; i < images_.size(); ++i) {
    float row = std::fmod(float(i) + offset + 1 - tolerance, count);
    if (row < 0) row += count;
    images_[i]->setPosition(0, (row + tolerance - 0.5f) * rowHeight_);
  }
}

int UIMoveNode::rowOf(int picture) const { return inRing(picture + int(std::lround(offset_)), int(images_.size())); }

void UIMoveNode::startMove(int row, int picture, int rounds, float seconds, Direction direction,
                           const Handler<void()>& onStopped) {
  if (isMoving_ || images_.empty()) return;

  isMoving_ = true;
  onStopped_ = onStopped;

  int count = int(images_.size());
  int roundRows = count * (rounds + 1);  // one round more, since the new row may lie against the direction
  int rowsToTurn = row - rowOf(picture) + (direction == Up ? roundRows : -roundRows);

  auto turning = act::change(seconds, offset_, offset_ + float(rowsToTurn), handler(this, &UIMoveNode::turnTo));
  root_.run(
      act::sequence(act::ease(act::Curve::SineInOut, std::move(turning)), act::call(handler(this, &UIMoveNode::stop))));
}

void UIMoveNode::stop() {
  turnTo(std::fmod(std::round(offset_), float(images_.size())));
  isMoving_ = false;
  const Handler<void()> onStopped = std::exchange(onStopped_, {});  // it may start the reel anew
  onStopped();
}
