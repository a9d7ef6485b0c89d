#include "component/widget/events/ui_move_node.h"

#include <utility>

#include "component/screen/texture_manager.h"
#include "platform/scene/action.h"

UIMoveNode::UIMoveNode(Node& window) : root_(window.add<Node>()) {
  window.setClipsChildren(true);
  root_.setPosition(window.width() / 2, 0);
}

void UIMoveNode::setImages(const std::vector<std::string>& paths, float spacing) {
  root_.stopActions();
  root_.removeChildren();
  images_.clear();
  moving_ = false;

  for (const std::string& path : paths) images_.push_back(&root_.addChild(TextureManager::createImageView(path)));
  rowHeight_ = images_.empty() ? 0 : images_[0]->height() * spacing;
  turn(0);
}

// Every place follows from the one offset, so that neither a slow frame nor many rounds can pull the column apart. A
// picture that has left the window on one side comes in again on the other; `little` keeps the highest one from doing so
// while the column rests.
void UIMoveNode::turn(float offset) {
  offset_ = offset;
  constexpr float little = 0.01f;
  float count = float(images_.size());
  for (size_t i = 0; i < images_.size(); ++i) {
    float row = std::fmod(float(i) + offset + 1 - little, count);
    if (row < 0) row += count;
    images_[i]->setPosition(0, (row + little - 0.5f) * rowHeight_);
  }
}

int UIMoveNode::rowOf(int picture) const {
  int count = int(images_.size());
  int row = (picture - 1 + int(std::lround(offset_))) % count;
  return (row + count) % count + 1;
}

void UIMoveNode::startMove(int row, int picture, int rounds, float seconds, Direction direction,
                           const Handler<void()>& onStopped) {
  if (moving_ || images_.empty()) return;

  moving_ = true;
  onStopped_ = onStopped;

  int count = int(images_.size());
  int now = rowOf(picture);
  int turns = count * (rounds + 1);  // one more, since the way from row to row may lead back
  int way = row - now + (direction == Up ? turns : -turns);

  root_.run(act::sequence(act::ease(act::Curve::SineInOut, act::change(seconds, offset_, offset_ + float(way),
                                                                       handler(this, &UIMoveNode::turn))),
                          act::call(handler(this, &UIMoveNode::stop))));
}

void UIMoveNode::stop() {
  turn(std::fmod(std::round(offset_), float(images_.size())));
  moving_ = false;
  const Handler<void()> onStopped = std::exchange(onStopped_, {});  // it may start the reel anew
  onStopped();
}
