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
    check.visit(root, root.worldBox());
    return check.wrong_;
  }

 private:
  struct Ink {
    Rect box;    // what the characters cover: texts with an area may fill only a part of it
    bool isCut;  // even at half its size, the smallest at which a text is shown, it is too long
  };
  struct SeenText {
    const Text* text;
    Rect inkBox;
    size_t coversBefore;  // how many of covers_ were drawn before it
  };

  // Measures the text on a copy, from which one limit after the other is taken away.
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

  // Goes through the nodes in the order in which they are drawn. `window` is the part of the screen in which this branch
  // is seen.
  void visit(const Node& node, Rect window) {
    if (!node.isVisible() || node.isCulled() || node.opacity() == 0 || dynamic_cast<const Effect*>(&node)) return;

    if (node.clipsChildren()) window = window.intersection(node.worldBox());
    if (covers(node)) covers_.push_back(node.worldBox());
    if (auto* text = dynamic_cast<const Text*>(&node); text && !text->text().empty()) check(*text, window);
    for (auto& child : node.children()) visit(*child, window);
  }

  // Whether nobody has to read the texts that lie behind the node.
  static bool covers(const Node& node) {
    auto* sprite = dynamic_cast<const Sprite*>(&node);
    constexpr int nearlySolid = 200;
    const bool isPicture = sprite && sprite->frame() && node.opacity() > nearlySolid;
    // An open screen takes every touch, also beside its buttons.
    const bool isScreen = node.isTouchEnabled() && !dynamic_cast<const ScrollView*>(&node);
    return isPicture || isScreen;
  }

  void check(const Text& text, const Rect& window) {
    const Ink ink = inkOf(text);
    const Rect inkBox = ink.box.intersection(window);
    const bool isTurned = text.worldTransform().b != 0;  // as on a wheel, where boxes say little
    if (inkBox.width <= 0 || inkBox.height <= 0 || isTurned) return;

    if (ink.isCut) wrong_.push_back({pathOf(text) + " is cut", text.text()});

    static const std::regex odd(
        R"(-[0-9]+(:|秒|分|时|小时|天|[smhd]\b)|:-|\b(nan|inf|nil|null)\b|%[sd]|\{[0-9]*\}|</?font|\[[A-Z_]+\])");
    if (std::regex_search(text.text(), odd)) wrong_.push_back({pathOf(text) + " reads odd", text.text()});

    for (const SeenText& other : seen_) {
      if (liesOver(text, inkBox, other))
        wrong_.push_back(
            {pathOf(text) + " lies over " + pathOf(*other.text), text.text() + " | " + other.text->text()});
    }
    seen_.push_back({&text, inkBox, covers_.size()});
  }

  // Whether the text lies over the earlier one, and no cover hides that one.
  bool liesOver(const Text& text, const Rect& inkBox, const SeenText& earlier) const {
    const Rect both = inkBox.intersection(earlier.inkBox);
    if (both.width < 0.6f * text.fontSize() || both.height < 4) return false;  // half of a "：" is empty

    const Vec2 middle = both.middle();
    const auto drawnBetween = covers_.begin() + long(earlier.coversBefore);
    return std::none_of(drawnBetween, covers_.end(), [&](const Rect& cover) { return cover.contains(middle); });
  }

  std::vector<Rect> covers_;
  std::vector<SeenText> seen_;
  std::vector<Wrong> wrong_;
};
