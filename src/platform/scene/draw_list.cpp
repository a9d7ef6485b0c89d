#include "platform/scene/draw_list.h"

#include "platform/scene/corners.h"
#include "platform/scene/texture.h"

namespace {

constexpr uint32_t kOpaque = 255, kWhite = 0xffffff;

// Works out red and blue together, with x * (opacity + 1) / 256 in place of x * opacity / 255.
uint32_t premultiplied(uint32_t tint, uint32_t opacity) {
  if (opacity == kOpaque) return tint | 0xff000000u;
  uint32_t rb = ((tint & 0xff00ff) * (opacity + 1) >> 8) & 0xff00ff;
  uint32_t g = ((tint & 0xff00) * (opacity + 1) >> 8) & 0xff00;
  return rb | g | opacity << 24;
}

// Additive light keeps all of the ground below: it is normal blending with an opacity of 0. So glows and plain pictures
// of one texture stay one draw call.
Blend drawnAs(Blend blend) { return blend == Blend::Additive ? Blend::Normal : blend; }

uint32_t multiplied(uint32_t a, uint32_t b) {
  if (a == kWhite) return b;
  if (b == kWhite) return a;
  auto channel = [&](int s) { return ((a >> s & 255) * (b >> s & 255) + 127) / 255 << s; };
  return channel(0) | channel(8) | channel(16);
}

uint8_t opacityWithin(uint32_t outer, uint32_t own) { return uint8_t(outer == kOpaque ? own : own * (outer + 1) >> 8); }

}  // namespace

bool DrawList::refresh(Node& root) {
  looksDifferent_ = root_ != &root;
  written_ = 0;
  if (Node::orderChanged_ || looksDifferent_) {
    root_ = &root;
    batches_.swap(lastBatches_);
    batches_.clear();
    clips_.clear();
    quads_ = 0;
    ++Node::pass_;
    order(root, Batch::noClip);
    Node::orderChanged_ = false;
    vertices_.resize(size_t(quads_) * 4);
    looksDifferent_ |= batches_ != lastBatches_;
  }
  // A node that has just come into sight is marked as changed, and so all below it is written: a new scene, too.
  if (root.flags_ & (Node::Changed | Node::ChangedBelow)) visit(root, Transform{}, kOpaque, kWhite, false);
  return looksDifferent_;
}

// Lists the branch, and marks the nodes whose quads have got another place in the list.
void DrawList::order(Node& n, int clip) {
  if (n.flags_ & (Node::Hidden | Node::Culled)) return;
  if (n.flags_ & Node::ClipsChildren) {
    clips_.push_back({&n, clip});
    clip = int(clips_.size()) - 1;
  }
  size_t i = 0;
  for (; i < n.children_.size() && n.children_[i]->z_ < 0; ++i) order(*n.children_[i], clip);
  if (n.flags_ & Node::WritesQuads) n.prepare(Node::pass_);  // the time to choose a texture, as texts do
  if (n.quadCount_ && n.texture_) {
    if (n.firstQuad_ != quads_) {
      n.firstQuad_ = quads_;
      n.markChanged();
    }
    append(n, clip);
  }
  for (; i < n.children_.size(); ++i) order(*n.children_[i], clip);
}

void DrawList::append(const Node& n, int clip) {
  const Batch own{quads_, 0, n.texture_.get(), n.effect_.get(), drawnAs(n.blend_), clip};
  if (batches_.empty() || !batches_.back().isDrawnLike(own)) batches_.push_back(own);
  batches_.back().count += n.quadCount_;
  quads_ += n.quadCount_;
}

// Writes what has changed in the branch, or all of it if something around it has changed.
void DrawList::visit(Node& n, const Transform& parent, uint32_t opacity, uint32_t tint, bool all) {
  all |= bool(n.flags_ & Node::Changed);
  if (all) {
    n.world_ = parent * n.localTransform();
    n.shownOpacity_ = opacityWithin(opacity, n.opacity_);
    n.shownTint_ = multiplied(tint, n.tint_);
    looksDifferent_ |= n.clipsChildren();  // children that haven't moved may be cut differently
    if (n.quadCount_ && n.texture_) write(n, n.firstQuad_);
  }
  constexpr uint16_t changes = Node::Changed | Node::ChangedBelow;
  const bool hasChangedBelow = all || n.flags_ & Node::ChangedBelow;
  n.flags_ &= uint16_t(~changes);
  if (!hasChangedBelow) return;
  for (auto& child : n.children_) {
    const bool isDrawn = !(child->flags_ & (Node::Hidden | Node::Culled));
    if (isDrawn && (all || child->flags_ & changes)) visit(*child, n.world_, n.shownOpacity_, n.shownTint_, all);
  }
}

// Setting a text to what it says already, or moving a picture to where it is, doesn't count as a change.
void DrawList::write(Node& n, uint32_t first) {
  ++written_;
  const auto begin = vertices_.begin() + ptrdiff_t(first) * 4;
  const auto end = begin + ptrdiff_t(n.quadCount_) * 4;
  if (!looksDifferent_) before_.assign(begin, end);
  writeCorners(n, n.world_, n.shownOpacity_, n.shownTint_, first);
  looksDifferent_ = looksDifferent_ || std::memcmp(before_.data(), &*begin, before_.size() * sizeof(Vertex)) != 0;
}

void DrawList::writeCorners(Node& n, const Transform& world, uint32_t opacity, uint32_t tint, uint32_t first) {
  uint32_t color = premultiplied(tint, opacity);
  if (n.blend_ == Blend::Additive) [[unlikely]]
    color &= 0xffffff;
  Vertex* v = vertices_.data() + size_t(first) * 4;
  if (color == 0 || n.flags_ & Node::WritesQuads) std::fill_n(v, size_t(n.quadCount_) * 4, Vertex{});
  if (color == 0) return;  // what has faded may go on turning: the picture stays the same
  if (n.flags_ & Node::WritesQuads) return n.writeQuads(v, world, color);
  const Quad* q = n.quads_ ? n.quads_.get() : &n.quad_;
  for (uint32_t i = 0; i < n.quadCount_; ++i, v += 4) ::writeCorners(v, q[i], world, color);
}

Rect DrawList::clip(int index) const {
  if (!fixedClips_.empty()) return fixedClips_[size_t(index)];
  const Clip& c = clips_[size_t(index)];
  Rect r = c.node->world_ * Rect{0, 0, c.node->width_, c.node->height_};
  return c.outer == Batch::noClip ? r : r.intersection(clip(c.outer));
}

void DrawList::collect(Node& branch) {
  batches_.clear();
  vertices_.clear();
  fixedClips_.clear();
  quads_ = 0;
  Transform parent = branch.parent_ ? branch.parent_->worldTransform() : Transform{};
  ++Node::pass_;
  collect(branch, parent, kOpaque, kWhite, Batch::noClip);
  Node::orderChanged_ = true;  // the branch may have taken texture space from the running scene
}

// Does the work of order() and visit() at once, but notes nothing on the nodes: they know their places in the running
// scene's list.
void DrawList::collect(Node& n, const Transform& parent, uint32_t opacity, uint32_t tint, int clip) {
  if (n.flags_ & (Node::Hidden | Node::Culled)) return;
  const Transform world = parent * n.localTransform();
  opacity = opacityWithin(opacity, n.opacity_);
  tint = multiplied(tint, n.tint_);
  if (n.flags_ & Node::ClipsChildren) {
    Rect r = world * Rect{0, 0, n.width_, n.height_};
    fixedClips_.push_back(clip == Batch::noClip ? r : r.intersection(fixedClips_[size_t(clip)]));
    clip = int(fixedClips_.size()) - 1;
  }
  size_t i = 0;
  for (; i < n.children_.size() && n.children_[i]->z_ < 0; ++i) collect(*n.children_[i], world, opacity, tint, clip);
  if (n.flags_ & Node::WritesQuads) n.prepare(Node::pass_);
  if (n.quadCount_ && n.texture_) {
    uint32_t first = quads_;
    append(n, clip);
    vertices_.resize(size_t(quads_) * 4);
    writeCorners(n, world, opacity, tint, first);
  }
  for (; i < n.children_.size(); ++i) collect(*n.children_[i], world, opacity, tint, clip);
}
