// A reel of a slot machine: a column of equal pictures that turns without end and stops with the chosen picture in the
// chosen row.
//
//   UIMoveNode& reel = window.getOrAttach<UIMoveNode>();
//   reel.setImages(paths, 1.1f);
//   reel.startMove(2, symbol, 6, 3, UIMoveNode::Down, handler(this, &X::onStopped));
#pragma once
#include <string>
#include <vector>

#include "platform/scene/sprite.h"

class UIMoveNode : public Owner {
 public:
  enum Direction { Down, Up };
  // Made by window.getOrAttach<UIMoveNode>(). The window hides what turns out of it.
  explicit UIMoveNode(Node& window);

  // From the lowest row upwards, `spacing` times a picture's height apart.
  void setImages(const std::vector<std::string>& paths, float spacing = 1);
  // Rows and pictures count from 1.
  void stand(int row, int picture) { turnTo(float(row - picture)); }  // puts the picture into the row at once
  // The reel makes `rounds` full turns before the picture stands in the row. Does nothing while it turns.
  void startMove(int row, int picture, int rounds, float seconds, Direction direction = Down,
                 const Handler<void()>& onStopped = {});
  int rowOf(int picture) const;  // where the picture stands now
  Sprite& image(int picture) const { return *images_[size_t(picture - 1)]; }

 private:
  void turnTo(float offset);
  void stop();

  Node& root_;
  std::vector<Sprite*> images_;
  float rowHeight_ = 0;
  float offset_ = 0;  // how many rows the column is turned upwards
  bool isMoving_ = false;
  Handler<void()> onStopped_;
};
