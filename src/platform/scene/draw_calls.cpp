#include "platform/scene/draw_calls.h"

#include <limits>

#include "platform/scene/texture.h"

namespace {

// Vertices give places as parts of the texture's height. A page that isn't full yet has fewer rows on the card, so they
// are stretched here. If the card did it, each call would have to tell it the factor.
void copy(const Vertex* from, size_t count, const Texture& texture, Vertex* to) {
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

bool DrawCalls::overlaps(const Call& call, const Box& box) const {
  if (!call.box.overlaps(box)) return false;
  for (int i = call.first; i >= 0; i = pieces_[size_t(i)].next)
    if (pieces_[size_t(i)].box.overlaps(box)) return true;
  return false;
}

// The call that the piece can join: the last one of its kind, if the piece overlaps nothing that is drawn after that.
DrawCalls::Call* DrawCalls::callFor(const Piece& piece) {
  constexpr size_t reach = 24;  // calls, so that no piece is compared with all before it
  for (size_t i = arranged_.size(); i > 0 && i + reach > arranged_.size(); --i) {
    Call& call = arranged_[i - 1];
    if (piece.batch->isDrawnLike(*pieces_[size_t(call.first)].batch)) return &call;
    if (overlaps(call, piece.box)) break;
  }
  return nullptr;
}

void DrawCalls::arrange(const DrawList& list, const Rect& seen) {
  pieces_.clear();
  arranged_.clear();
  calls_.clear();
  const Vertex* from = list.vertices().data();
  const Box window{seen.x, seen.y, seen.right(), seen.top()};

  for (const Batch& batch : list.batches()) {
    Piece piece{&batch, boxOf(batch, from), -1};
    if (!piece.box.overlaps(window)) continue;
    int index = int(pieces_.size());
    if (Call* call = callFor(piece)) {
      call->box.add(piece.box);
      pieces_[size_t(call->last)].next = index;
      call->last = index;
    } else {
      arranged_.push_back({piece.box, index, index});
    }
    pieces_.push_back(piece);
  }

  vertices_.resize(list.vertices().size());
  used_ = 0;
  for (const Call& call : arranged_) {
    Batch all = *pieces_[size_t(call.first)].batch;
    all.first = uint32_t(used_ / 4);
    for (int i = call.first; i >= 0; i = pieces_[size_t(i)].next) {
      const Batch& batch = *pieces_[size_t(i)].batch;
      copy(from + size_t(batch.first) * 4, size_t(batch.count) * 4, *all.texture, vertices_.data() + used_);
      used_ += size_t(batch.count) * 4;
    }
    all.count = uint32_t(used_ / 4) - all.first;
    calls_.push_back(all);
  }
}
