// Turns a tree of nodes into one list of vertices, in the order in which they are drawn. This order is laid out anew
// only when Node::markOrderChanged() asks for it. Otherwise a frame writes just the corners of what has moved.
#pragma once
#include <memory>
#include <vector>

#include "platform/scene/node.h"

// Quads that follow each other in the list and are drawn alike.
struct Batch {
  uint32_t first, count;  // quads
  Texture* texture;
  const ShaderEffect* effect;  // null: none
  Blend blend;
  int clip;  // index for DrawList::clip(), or noClip
  static constexpr int noClip = -1;
  bool isDrawnLike(const Batch& o) const {
    return texture == o.texture && effect == o.effect && blend == o.blend && clip == o.clip;
  }
  bool operator==(const Batch&) const = default;
};

class DrawList {
 public:
  // Lists the running scene. Returns whether anything that is seen has changed since the last call.
  bool refresh(Node& root);
  // Lists any branch once, for a picture of it. That takes another DrawList than the running scene's, which stays right.
  void collect(Node& branch);

  const std::vector<Vertex>& vertices() const { return vertices_; }
  const std::vector<Batch>& batches() const { return batches_; }
  Rect clip(int index) const;                  // world units
  size_t written() const { return written_; }  // nodes whose corners the last refresh has written

 private:
  struct Clip {
    const Node* node;  // it cuts its children
    int outer;         // index of the clip around it, or Batch::noClip
  };
  // `clip` is an index as in Batch, and `firstQuad` the node's place in the list. An opacity and a tint are those of what
  // lies around the node.
  void listBranch(Node& node, int clip);
  void appendQuads(const Node& node, int clip);
  void writeChanges(Node& node, const Transform& parent, uint32_t opacity, uint32_t tint, bool hasOuterChanged);
  void writeNode(Node& node, uint32_t firstQuad);
  void collectBranch(Node& node, const Transform& parent, uint32_t opacity, uint32_t tint, int clip);
  // Here the opacity and the tint include the node's own.
  void writeCorners(Node& node, const Transform& world, uint32_t opacity, uint32_t tint, uint32_t firstQuad);

  std::vector<Vertex> vertices_;
  std::vector<Vertex> oldCorners_;  // those that writeNode() has just replaced
  std::vector<Batch> batches_, lastBatches_;
  std::vector<Clip> clips_;
  std::vector<Rect> fixedClips_;  // collect() notes where they lie, since nodes may move after it
  uint32_t quadCount_ = 0;        // how many are listed so far
  size_t written_ = 0;
  bool looksDifferent_ = false;  // something that was written looks different from before
  const Node* root_ = nullptr;   // of the scene that refresh() has listed last
};
