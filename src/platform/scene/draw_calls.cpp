#include "platform/scene/draw_calls.h"

#include <limits>

#include "platform/scene/texture.h"

namespace {

// Vertices give places as parts of the texture's height. A page that isn't full yet has fewer rows on the card, so they
// are stretched here. If the card did it, each call would have to tell it the factor.
void copyCorners(const Vertex* from, size_t count, const Texture& texture, Vertex* to) {
  std::copy_n(from, count, to);
  if (texture.rows() == texture.height()) return;
  const float stretch = float(texture.height()) / float(texture.rows());
  for (Vertex* v = to; v != to + count; ++v) v->v = uint16_t(std::min(65535.f, float(v->v) * stretch + 0.5f));
}

}  // namespace

void DrawCalls::Box::add(const Box& o) {
  left = std::min(left, o.left);
  bottom = std::min(bottom, o.bottom);
  right = std::max(right, o.right);
  top = std::max(top, o.top);
}

DrawCalls::Box DrawCalls::boxOf(const Batch& batch, const Vertex* vertices) {
  constexpr float far = std::numeric_limits<float>::max();
  Box box{far, far, -far, -far};
  const Vertex* v = vertices + size_t(batch.first) * 4;
  for (const Vertex* end = v + size_t(batch.count) * 4; v != end; v += 4) {
    bool isClear = (v[0].color | v[1].color | v[2].color | v[3].color) == 0;
    if (isClear && batch.blend != Blend::Erase) continue;  // an eraser takes away where it is clear
    for (int i = 0; i < 4; ++i) box.add({v[i].x, v[i].y, v[i].x, v[i].y});
  }
  return box;
}

bool DrawCalls::overlaps(const Group& group, const Box& box) const {
  if (!group.box.overlaps(box)) return false;
  for (int i = group.first; i >= 0; i = pieces_[size_t(i)].next)
    if (pieces_[size_t(i)].box.overlaps(box)) return true;
  return false;
}

// The group that the piece can join: the last one that is drawn like it, if the piece overlaps nothing that is drawn
// after that group.
DrawCalls::Group* DrawCalls::groupFor(const Piece& piece) {
  constexpr size_t mostCompared = 24;  // groups, so that a piece isn't compared with all before it
  for (size_t i = groups_.size(); i > 0 && i + mostCompared > groups_.size(); --i) {
    Group& group = groups_[i - 1];
    if (piece.batch->isDrawnLike(*pieces_[size_t(group.first)].batch)) return &group;
    if (overlaps(group, piece.box)) break;
  }
  return nullptr;
}

void DrawCalls::arrange(const DrawList& list, const Rect& seen) {
  pieces_.clear();
  groups_.clear();
  calls_.clear();
  const Vertex* listed = list.vertices().data();
  const Box window{seen.x, seen.y, seen.right(), seen.top()};

  for (const Batch& batch : list.batches()) {
    Piece piece{&batch, boxOf(batch, listed), -1};
    if (!piece.box.overlaps(window)) continue;
    const int index = int(pieces_.size());
    if (Group* group = groupFor(piece)) {
      group->box.add(piece.box);
      pieces_[size_t(group->last)].next = index;
      group->last = index;
    } else {
      groups_.push_back({piece.box, index, index});
    }
    pieces_.push_back(piece);
  }

  vertices_.resize(list.vertices().size());
  used_ = 0;
  for (const Group& group : groups_) {
    Batch call = *pieces_[size_t(group.first)].batch;
    call.first = uint32_t(used_ / 4);
    for (int i = group.first; i >= 0; i = pieces_[size_t(i)].next) {
      const Batch& batch = *pieces_[size_t(i)].batch;
      const size_t count = size_t(batch.count) * 4;
      copyCorners(listed + size_t(batch.first) * 4, count, *call.texture, vertices_.data() + used_);
      used_ += count;
    }
    call.count = uint32_t(used_ / 4) - call.first;
    calls_.push_back(call);
  }
}
