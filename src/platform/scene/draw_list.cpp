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
void DrawList::order(Node& node, int clip) {
  if (node.flags_ & (Node::Hidden | Node::Culled)) return;
  if (node.flags_ & Node::ClipsChildren) {
    clips_.push_back({&node, clip});
    clip = int(clips_.size()) - 1;
  }

  size_t i = 0;
  for (; i < node.children_.size() && node.children_[i]->z_ < 0; ++i) order(*node.children_[i], clip);

  if (node.flags_ & Node::WritesQuads) node.prepare(Node::pass_);  // the time to choose a texture, as texts do
  if (node.quadCount_ && node.texture_) {
    if (node.firstQuad_ != quads_) {
      node.firstQuad_ = quads_;
      node.markChanged();
    }
    append(node, clip);
  }

  for (; i < node.children_.size(); ++i) order(*node.children_[i], clip);
}

void DrawList::append(const Node& node, int clip) {
  const Batch own{quads_, 0, node.texture_.get(), node.effect_.get(), drawnAs(node.blend_), clip};
  if (batches_.empty() || !batches_.back().isDrawnLike(own)) batches_.push_back(own);
  batches_.back().count += node.quadCount_;
  quads_ += node.quadCount_;
}

// Writes what has changed in the branch, or all of it if something around it has changed.
void DrawList::visit(Node& node, const Transform& parent, uint32_t opacity, uint32_t tint, bool all) {
  all |= bool(node.flags_ & Node::Changed);
  if (all) {
    node.world_ = parent * node.localTransform();
    node.shownOpacity_ = opacityWithin(opacity, node.opacity_);
    node.shownTint_ = multiplied(tint, node.tint_);
    looksDifferent_ |= node.clipsChildren();  // children that haven't moved may be cut differently
    if (node.quadCount_ && node.texture_) write(node, node.firstQuad_);
  }

  constexpr uint16_t changes = Node::Changed | Node::ChangedBelow;
  const bool hasChangedBelow = all || node.flags_ & Node::ChangedBelow;
  node.flags_ &= uint16_t(~changes);
  if (!hasChangedBelow) return;

  for (auto& child : node.children_) {
    const bool isDrawn = !(child->flags_ & (Node::Hidden | Node::Culled));
    if (isDrawn && (all || child->flags_ & changes))
      visit(*child, node.world_, node.shownOpacity_, node.shownTint_, all);
  }
}

// Setting a text to what it says already, or moving a picture to where it is, doesn't count as a change.
void DrawList::write(Node& node, uint32_t first) {
  ++written_;
  const auto begin = vertices_.begin() + ptrdiff_t(first) * 4;
  const auto end = begin + ptrdiff_t(node.quadCount_) * 4;
  if (!looksDifferent_) before_.assign(begin, end);
  writeCorners(node, node.world_, node.shownOpacity_, node.shownTint_, first);
  looksDifferent_ = looksDifferent_ || std::memcmp(before_.data(), &*begin, before_.size() * sizeof(Vertex)) != 0;
}

void DrawList::writeCorners(Node& node, const Transform& world, uint32_t opacity, uint32_t tint, uint32_t first) {
  uint32_t color = premultiplied(tint, opacity);
  if (node.blend_ == Blend::Additive) [[unlikely]]
    color &= 0xffffff;

  Vertex* v = vertices_.data() + size_t(first) * 4;
  if (color == 0 || node.flags_ & Node::WritesQuads) std::fill_n(v, size_t(node.quadCount_) * 4, Vertex{});
  if (color == 0) return;  // what has faded may go on turning: the picture stays the same
  if (node.flags_ & Node::WritesQuads) return node.writeQuads(v, world, color);
  const Quad* q = node.quads_ ? node.quads_.get() : &node.quad_;
  for (uint32_t i = 0; i < node.quadCount_; ++i, v += 4) ::writeCorners(v, q[i], world, color);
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
void DrawList::collect(Node& node, const Transform& parent, uint32_t opacity, uint32_t tint, int clip) {
  if (node.flags_ & (Node::Hidden | Node::Culled)) return;
  const Transform world = parent * node.localTransform();
  opacity = opacityWithin(opacity, node.opacity_);
  tint = multiplied(tint, node.tint_);

  if (node.flags_ & Node::ClipsChildren) {
    Rect r = world * Rect{0, 0, node.width_, node.height_};
    fixedClips_.push_back(clip == Batch::noClip ? r : r.intersection(fixedClips_[size_t(clip)]));
    clip = int(fixedClips_.size()) - 1;
  }

  size_t i = 0;
  for (; i < node.children_.size() && node.children_[i]->z_ < 0; ++i)
    collect(*node.children_[i], world, opacity, tint, clip);

  if (node.flags_ & Node::WritesQuads) node.prepare(Node::pass_);
  if (node.quadCount_ && node.texture_) {
    uint32_t first = quads_;
    append(node, clip);
    vertices_.resize(size_t(quads_) * 4);
    writeCorners(node, world, opacity, tint, first);
  }

  for (; i < node.children_.size(); ++i) collect(*node.children_[i], world, opacity, tint, clip);
}
