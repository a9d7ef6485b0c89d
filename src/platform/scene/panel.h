// A rectangle that holds other widgets. It may have a colour, and may place what it holds.
#pragma once
#include "platform/scene/node.h"

// How a panel places its children, beginning at the upper left.
enum class Arrange : uint8_t { None, Row, Column, Grid };
// The edges to which a child keeps its distance. With none it keeps its place between them.
enum class Pin : uint8_t { None = 0, Left = 1, Right = 2, Bottom = 4, Top = 8 };

class Panel : public Node {
 public:
  Panel() = default;
  Panel(Size size, Color color, int opacity = 255) {
    setSize(size);
    setBackground(color, opacity);
  }

  void setBackground(Color color, int opacity);  // opacity 0: none
  void setBackgroundOpacity(int opacity) { setBackground(color_, opacity); }

  // Places the visible children now, and again when the panel's size changes. Code that shows, hides or resizes one
  // calls arrange() itself.
  void arrange(Arrange how, float gap, float padding = 0);  // padding: what is left free around all of them
  void arrange();
  float columnHeight() const;  // what the visible children need, one below the other
  // From now on the child follows these edges (Pin, added up) when the panel's size changes. Between opposite ones it
  // stretches. Its name must stay.
  void pin(Node& child, int edges);
  bool isPinned(const Node& child) const;

  void setSize(Size size) override;
  using Node::setSize;

 protected:
  Panel(const Panel&) = default;
  std::shared_ptr<Node> copyWithoutChildren() const override;
  void writeQuads(Vertex* out, const Transform& world, uint32_t color) override;

 private:
  Color color_{0, 0, 0};
  uint8_t opacity_ = 0;
  Arrange arrangement_ = Arrange::None;
  float gap_ = 0, padding_ = 0;
  std::vector<std::pair<std::string, int>> pins_;  // by the child's name, so that they hold for a clone, too
};
