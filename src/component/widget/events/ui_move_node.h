// A reel of a slot machine: a column of equal pictures that turns without end and stops with the chosen picture in the
// chosen row.
//
//   UIMoveNode& reel = window.attached<UIMoveNode>();
//   reel.setImages(paths, 1.1f);
//   reel.startMove(2, symbol, 6, 3, UIMoveNode::Down, handler(this, &X::onStopped));
#pragma once
#include <string>
#include <vector>

#include "platform/scene/sprite.h"

class UIMoveNode : public Owner {
 public:
  enum Direction { Down, Up };
  explicit UIMoveNode(Node& window);  // made by window.attached<UIMoveNode>(); the window hides what turns out of it

  // From the lowest row upwards, `spacing` times a picture's height apart.
  void setImages(const std::vector<std::string>& paths, float spacing = 1);
  void stand(int row, int picture) { turn(float(row - picture)); }  // at once
  // Rows and pictures count from 1. The reel makes `rounds` full turns on the way. Does nothing while it turns.
  void startMove(int row, int picture, int rounds, float seconds, Direction direction = Down,
                 const Handler<void()>& onStopped = {});
  int rowOf(int picture) const;  // where it stands
  Sprite& image(int picture) const { return *images_[size_t(picture - 1)]; }

 private:
  void turn(float offset);
  void stop();

  Node& root_;
  std::vector<Sprite*> images_;
  float step_ = 0;    // from row to row
  float offset_ = 0;  // rows that the column is turned upwards
  bool moving_ = false;
  Handler<void()> onStopped_;
};
