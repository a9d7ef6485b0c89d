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
  auto channel = [&](int shift) { return ((a >> shift & 255) * (b >> shift & 255) + 127) / 255 << shift; };
  return channel(0) | channel(8) | channel(16);
}

uint8_t opacityWithin(uint32_t outer, uint32_t own) { return uint8_t(outer == kOpaque ? own : own * (outer + 1) >> 8); }

}  // namespace

bool DrawList::refresh(Node& root) {
  looksDifferent_ = root_ != &root;
  written_ = 0;

  if (Node::hasOrderChanged_ || looksDifferent_) {
    root_ = &root;
    batches_.swap(lastBatches_);
    batches_.clear();
    clips_.clear();
    quadCount_ = 0;
    ++Node::pass_;
    listBranch(root, Batch::noClip);
    Node::hasOrderChanged_ = false;
    vertices_.resize(size_t(quadCount_) * 4);
    looksDifferent_ |= batches_ != lastBatches_;
  }

  // A node that has just come into sight is marked as changed, and so all below it is written: a new scene, too.
  constexpr bool hasOuterChanged = false;  // nothing lies around the scene
  if (root.flags_ & (Node::Changed | Node::ChangedBelow))
    writeChanges(root, Transform{}, kOpaque, kWhite, hasOuterChanged);
  return looksDifferent_;
}

// Also marks the nodes whose quads have got another place in the list.
void DrawList::listBranch(Node& node, int clip) {
  if (node.flags_ & (Node::Hidden | Node::Culled)) return;
  if (node.flags_ & Node::ClipsChildren) {
    clips_.push_back({&node, clip});
    clip = int(clips_.size()) - 1;
  }

  size_t i = 0;
  for (; i < node.children_.size() && node.children_[i]->z_ < 0; ++i) listBranch(*node.children_[i], clip);

  if (node.flags_ & Node::WritesQuads) node.prepare(Node::pass_);  // the time to choose a texture, as texts do
  if (node.quadCount_ && node.texture_) {
    if (node.firstQuad_ != quadCount_) {
      node.firstQuad_ = quadCount_;
      node.markChanged();
    }
    appendQuads(node, clip);
  }

  for (; i < node.children_.size(); ++i) listBranch(*node.children_[i], clip);
}

void DrawList::appendQuads(const Node& node, int clip) {
  const Batch own{quadCount_, 0, node.texture_.get(), node.effect_.get(), drawnAs(node.blend_), clip};
  if (batches_.empty() || !batches_.back().isDrawnLike(own)) batches_.push_back(own);
  batches_.back().count += node.quadCount_;
  quadCount_ += node.quadCount_;
}

// Writes what has changed in the branch, or all of it if something around it has changed.
void DrawList::writeChanges(Node& node, const Transform& parent, uint32_t opacity, uint32_t tint,
                            bool hasOuterChanged) {
  const bool hasChanged = hasOuterChanged || node.flags_ & Node::Changed;
  if (hasChanged) {
    node.world_ = parent * node.localTransform();
    node.shownOpacity_ = opacityWithin(opacity, node.opacity_);
    node.shownTint_ = multiplied(tint, node.tint_);
    looksDifferent_ |= node.clipsChildren();  // children that haven't moved may be cut differently
    if (node.quadCount_ && node.texture_) writeNode(node, node.firstQuad_);
  }

  constexpr uint16_t changes = Node::Changed | Node::ChangedBelow;
  const bool hasChangedBelow = hasChanged || node.flags_ & Node::ChangedBelow;
  node.flags_ &= uint16_t(~changes);
  if (!hasChangedBelow) return;

  for (auto& child : node.children_) {
    const bool isDrawn = !(child->flags_ & (Node::Hidden | Node::Culled));
    if (isDrawn && (hasChanged || child->flags_ & changes))
      writeChanges(*child, node.world_, node.shownOpacity_, node.shownTint_, hasChanged);
  }
}

// Compares the corners with the old ones: setting a text to what it says already, or moving a picture to where it is,
// doesn't count as a change.
void DrawList::writeNode(Node& node, uint32_t firstQuad) {
  ++written_;
  const auto begin = vertices_.begin() + ptrdiff_t(firstQuad) * 4;
  const auto end = begin + ptrdiff_t(node.quadCount_) * 4;
  if (!looksDifferent_) oldCorners_.assign(begin, end);
  writeCorners(node, node.world_, node.shownOpacity_, node.shownTint_, firstQuad);
  if (looksDifferent_) return;
  looksDifferent_ = std::memcmp(oldCorners_.data(), &*begin, oldCorners_.size() * sizeof(Vertex)) != 0;
}

void DrawList::writeCorners(Node& node, const Transform& world, uint32_t opacity, uint32_t tint, uint32_t firstQuad) {
  uint32_t color = premultiplied(tint, opacity);
  if (node.blend_ == Blend::Additive) [[unlikely]]
    color &= 0xffffff;  // without opacity (drawnAs)

  Vertex* corners = vertices_.data() + size_t(firstQuad) * 4;
  if (color == 0 || node.flags_ & Node::WritesQuads) std::fill_n(corners, size_t(node.quadCount_) * 4, Vertex{});
  if (color == 0) return;  // a node that has faded may go on turning: its corners stay empty, so nothing changes
  if (node.flags_ & Node::WritesQuads) return node.writeQuads(corners, world, color);
  const Quad* quads = node.quads_ ? node.quads_.get() : &node.quad_;
  for (uint32_t i = 0; i < node.quadCount_; ++i, corners += 4) ::writeCorners(corners, quads[i], world, color);
}

Rect DrawList::clip(int index) const {
  if (!fixedClips_.empty()) return fixedClips_[size_t(index)];
  const auto [node, outer] = clips_[size_t(index)];
  const Rect own = node->world_ * Rect{0, 0, node->width_, node->height_};
  return outer == Batch::noClip ? own : own.intersection(clip(outer));
}

void DrawList::collect(Node& branch) {
  batches_.clear();
  vertices_.clear();
  fixedClips_.clear();
  quadCount_ = 0;

  Transform parent = branch.parent_ ? branch.parent_->worldTransform() : Transform{};
  ++Node::pass_;
  collectBranch(branch, parent, kOpaque, kWhite, Batch::noClip);
  Node::hasOrderChanged_ = true;  // the branch may have taken texture space from the running scene
}

// Does the work of listBranch() and writeChanges() at once, but notes nothing on the nodes: they know their places in the
// running scene's list.
void DrawList::collectBranch(Node& node, const Transform& parent, uint32_t opacity, uint32_t tint, int clip) {
  if (node.flags_ & (Node::Hidden | Node::Culled)) return;
  const Transform world = parent * node.localTransform();
  opacity = opacityWithin(opacity, node.opacity_);
  tint = multiplied(tint, node.tint_);

  if (node.flags_ & Node::ClipsChildren) {
    const Rect own = world * Rect{0, 0, node.width_, node.height_};
    fixedClips_.push_back(clip == Batch::noClip ? own : own.intersection(fixedClips_[size_t(clip)]));
    clip = int(fixedClips_.size()) - 1;
  }

  size_t i = 0;
  for (; i < node.children_.size() && node.children_[i]->z_ < 0; ++i)
    collectBranch(*node.children_[i], world, opacity, tint, clip);

  if (node.flags_ & Node::WritesQuads) node.prepare(Node::pass_);
  if (node.quadCount_ && node.texture_) {
    const uint32_t firstQuad = quadCount_;
    appendQuads(node, clip);
    vertices_.resize(size_t(quadCount_) * 4);
    writeCorners(node, world, opacity, tint, firstQuad);
  }

  for (; i < node.children_.size(); ++i) collectBranch(*node.children_[i], world, opacity, tint, clip);
}
