// Turns a draw list into as few calls of the graphics card as possible. Batches that aren't seen are left out. Those of
// one texture become one call, unless something that is drawn between them overlaps them: two icons with their titles
// take two calls, not four.
#pragma once
#include <span>

#include "platform/scene/draw_list.h"

class DrawCalls {
 public:
  void arrange(const DrawList& list, const Rect& seen);  // `seen` is the part of the world that is shown
  std::span<const Vertex> vertices() const { return {vertices_.data(), used_}; }
  const std::vector<Batch>& calls() const { return calls_; }  // `first` is a quad of vertices()

 private:
  struct Box {
    float left, bottom, right, top;
    bool overlaps(const Box& o) const { return right > o.left && o.right > left && top > o.bottom && o.top > bottom; }
    void add(const Box& o);
  };
  struct Piece {
    const Batch* batch;
    Box box;
    int next;  // the next piece of the same group, as an index in pieces_; -1: none
  };
  struct Group {      // the pieces of one call
    Box box;          // around all of them
    int first, last;  // as indices in pieces_
  };
  static Box boxOf(const Batch& batch, const Vertex* vertices);
  bool overlaps(const Group& group, const Box& box) const;
  Group* groupFor(const Piece& piece);  // null: the piece begins a new one

  std::vector<Vertex> vertices_;  // has room for all of the list's
  size_t used_ = 0;               // how many of them are drawn
  std::vector<Batch> calls_;
  std::vector<Piece> pieces_;
  std::vector<Group> groups_;
};
