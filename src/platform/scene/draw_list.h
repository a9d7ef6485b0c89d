// Turns a tree of nodes into vertices and draw calls. The draw order is laid out anew only when the structure changes;
// otherwise a frame writes the corners of what moved. Neighbours of one texture are one draw call.
#pragma once
#include <memory>
#include <vector>

#include "platform/scene/node.h"

struct Batch {
  uint32_t first, count;  // quads
  Texture* texture;
  const ShaderEffect* effect;
  Blend blend;
  int clip;  // index into clips, -1: none
  bool operator==(const Batch&) const = default;
};

class DrawList {
 public:
  // The running scene's list. Returns whether anything that is seen has changed since the last call.
  bool refresh(Node& root);
  // Any branch as it stands, for a picture of it; the running scene's list stays as it is.
  void collect(Node& branch);

  const std::vector<Vertex>& vertices() const { return vertices_; }
  const std::vector<Batch>& batches() const { return batches_; }
  Rect clip(int index) const;                  // world units
  size_t written() const { return written_; }  // nodes written in the last refresh

 private:
  struct Clip {
    const Node* node;
    int outer;
  };
  void order(Node& node, int clip);
  void append(const Node& node, int clip);
  void visit(Node& node, const Transform& parent, uint32_t opacity, uint32_t tint, bool all);
  void write(Node& node, uint32_t first);
  void writeCorners(Node& node, uint32_t first);
  void collect(Node& node, const Transform& parent, uint32_t opacity, uint32_t tint, int clip);

  std::vector<Vertex> vertices_, before_;
  std::vector<Batch> batches_, lastBatches_;
  std::vector<Clip> clips_;
  std::vector<Rect> fixedClips_;  // of collect()
  uint32_t quads_ = 0;
  size_t written_ = 0;
  bool looksDifferent_ = false;  // something that was written looks different from before
  const Node* root_ = nullptr;
};
