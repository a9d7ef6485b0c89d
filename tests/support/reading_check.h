// Finds what a player can't read: texts that are cut off, lie over each other, or say what nobody would write.
#pragma once
#include <regex>

#include "platform/scene/effect.h"
#include "platform/scene/scroll_view.h"
#include "platform/scene/sprite.h"
#include "support/text_check.h"

class ReadingCheck {
 public:
  struct Wrong {
    std::string what;  // where the text stands, and what is wrong with it
    std::string text;
  };
  static std::vector<Wrong> of(const Node& root) {
    ReadingCheck check;
    check.read(root, root.worldBox());
    return check.wrong_;
  }

 private:
  struct Written {
    const Text* text;
    Rect box;
    size_t covers;  // pictures drawn before it
  };

  struct Ink {
    Rect box;    // what the characters cover: texts with an area may fill only a part of it
    bool isCut;  // even at half its size, the smallest at which a text is shown, it is too long
  };
  // Measures how much room the text would take: a copy is freed of one limit after the other.
  static Ink inkOf(const Text& text) {
    auto copy = std::static_pointer_cast<Text>(text.clone());
    copy->setMaxWidth(0);
    copy->setArea({text.area().width, 0});
    const float height = std::min(copy->height(), text.height());
    copy->setFontSize(text.fontSize() / 2);
    const bool isTooHigh = text.area().height > 0 && copy->height() > text.area().height + 1;
    copy->setArea({});
    const bool isTooWide = text.maxWidth() > 0 && copy->width() > text.maxWidth() + 1;
    copy->setFontSize(text.fontSize());
    const float width = std::min(copy->width(), text.width());
    const float spare = text.width() - width;
    float left = 0;
    if (text.align() != TextAlign::Left) left = text.align() == TextAlign::Center ? spare / 2 : spare;
    const float rim = 0.17f * text.fontSize();  // a line is higher than its characters
    const Rect box =
        Transform{text.worldTransform()} * Rect{left, text.height() - height + rim, width, height - 2 * rim};
    return {box, isTooHigh || isTooWide};
  }

  void read(const Node& node, Rect seen) {
    if (!node.isVisible() || node.isCulled() || node.opacity() == 0 || dynamic_cast<const Effect*>(&node)) return;
    if (node.clipsChildren()) seen = seen.intersection(node.worldBox());
    auto* sprite = dynamic_cast<const Sprite*>(&node);
    constexpr int nearlySolid = 200;
    const bool isPicture = sprite && sprite->frame() && node.opacity() > nearlySolid;
    // An open screen takes every touch, also beside its buttons: nobody has to read the texts behind it.
    const bool isVeil = node.isTouchEnabled() && !dynamic_cast<const ScrollView*>(&node);
    if (isPicture || isVeil) covers_.push_back(node.worldBox());
    if (auto* text = dynamic_cast<const Text*>(&node); text && !text->text().empty()) add(*text, seen);
    for (auto& child : node.children()) read(*child, seen);
  }
  void add(const Text& text, const Rect& seen) {
    const Ink ink = inkOf(text);
    const Rect box = ink.box.intersection(seen);
    if (box.width <= 0 || box.height <= 0 || text.worldTransform().b != 0) return;  // on a wheel boxes say little
    static const std::regex odd(
        R"(-[0-9]+(:|秒|分|时|小时|天|[smhd]\b)|:-|\b(nan|inf|nil|null)\b|%[sd]|\{[0-9]*\}|</?font|\[[A-Z_]+\])");
    if (ink.isCut) wrong_.push_back({pathOf(text) + " is cut", text.text()});
    if (std::regex_search(text.text(), odd)) wrong_.push_back({pathOf(text) + " reads odd", text.text()});
    for (const Written& other : written_) {
      const Rect both = box.intersection(other.box);
      if (both.width < 0.6f * text.fontSize() || both.height < 4) continue;  // half of a "：" is empty
      const Vec2 middle{both.x + both.width / 2, both.y + both.height / 2};
      if (std::any_of(covers_.begin() + long(other.covers), covers_.end(), [&](auto& c) { return c.contains(middle); }))
        continue;
      wrong_.push_back({pathOf(text) + " lies over " + pathOf(*other.text), text.text() + " | " + other.text->text()});
    }
    written_.push_back({&text, box, covers_.size()});
  }

  std::vector<Rect> covers_;
  std::vector<Written> written_;
  std::vector<Wrong> wrong_;
};
