// Turns a draw list into as few calls of the graphics card as possible. Batches that aren't seen are left out. Those of
// one texture become one call, unless something that is drawn between them overlaps them: two icons with their titles
// take two calls, not four.
#pragma once
#include <span>

#include "platform/scene/draw_list.h"

class DrawCalls {
 public:
  void arrange(const DrawList& list, const Rect& seen);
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
    int next;  // piece of the same call, -1: none
  };
  struct Call {
    Box box;          // around all of its pieces
    int first, last;  // piece
  };
  static Box boxOf(const Batch& batch, const Vertex* vertices);
  bool overlaps(const Call& call, const Box& box) const;
  Call* callFor(const Piece& piece);

  std::vector<Vertex> vertices_;  // with room for all of the list's
  size_t used_ = 0;
  std::vector<Batch> calls_;
  std::vector<Piece> pieces_;
  std::vector<Call> arranged_;
};
