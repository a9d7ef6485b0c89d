#include "platform/scene/layout.h"

#include <map>
#include <optional>
#include <utility>

#include "platform/core/fault.h"
#include "platform/core/until_restart.h"
#include "platform/scene/button.h"
#include "platform/scene/count_text.h"
#include "platform/scene/digit_label.h"
#include "platform/scene/edit_box.h"
#include "platform/scene/effect.h"
#include "platform/scene/frame_clip.h"
#include "platform/scene/layout_file.h"
#include "platform/scene/layout_property.h"
#include "platform/scene/layout_value.h"
#include "platform/scene/list_view.h"
#include "platform/scene/page_view.h"
#include "platform/scene/particles.h"
#include "platform/scene/pictures.h"
#include "platform/scene/skeleton.h"

namespace {

struct Line {
  const LayoutFile* file;  // faults name it
  const LayoutElement* element;
};
struct State {
  std::map<std::string, Line, std::less<>> styles;  // by name
  std::map<const LayoutFile*, std::vector<std::string>> textures;
  bool hasReadStyles = false;
};
UntilRestart<State> state;

template <class T>
std::shared_ptr<Node> placedByCorner() {  // "at" tells where its lower left corner lies
  return std::make_shared<T>();
}

template <class T>
std::shared_ptr<Node> placedByMiddle() {
  auto widget = std::make_shared<T>();
  widget->setAnchor(0.5f, 0.5f);
  return widget;
}

std::shared_ptr<Node> fullSizeRoot() {
  auto root = std::make_shared<Panel>();
  root->fillScreen();
  return root;
}

using MakeWidget = std::shared_ptr<Node> (*)();
const std::map<std::string_view, MakeWidget> kWidgetClasses = {
    {"full", fullSizeRoot},
    {"Node", placedByCorner<Node>},
    {"Panel", placedByMiddle<Panel>},
    {"Sprite", placedByMiddle<Sprite>},
    {"Text", placedByMiddle<Text>},
    {"Count", placedByMiddle<CountText>},
    {"Button", placedByMiddle<Button>},
    {"CheckBox", placedByMiddle<CheckBox>},
    {"ProgressBar", placedByMiddle<ProgressBar>},
    {"Dial", placedByMiddle<Dial>},
    {"EditBox", placedByMiddle<EditBox>},
    {"DigitLabel", placedByMiddle<DigitLabel>},
    {"ScrollView", placedByMiddle<ScrollView>},
    {"ListView", placedByMiddle<ListView>},
    {"PageView", placedByMiddle<PageView>},
    {"Effect", placedByCorner<Effect>},
    {"Particles", placedByCorner<Particles>},
    {"Skeleton", placedByCorner<Skeleton>},
};

bool isStyle(const LayoutElement& element) { return element.kind.ends_with(':'); }
std::string styleName(const LayoutElement& style) { return style.kind.substr(0, style.kind.size() - 1); }

void readStyles() {
  for (const LayoutFile* file : LayoutFile::ofStyles()) {
    for (auto& style : file->elements) {
      if (!isStyle(style)) {
        file->fault(style.line, "a style starts with its name and a colon");
      } else if (!state->styles.emplace(styleName(style), Line{file, &style}).second) {
        file->fault(style.line, "a second style " + styleName(style));
      }
    }
  }
}

const std::map<std::string, Line, std::less<>>& sharedStyles() {
  if (!std::exchange(state->hasReadStyles, true)) readStyles();
  return state->styles;
}

// The style that a line of `file` names: one of the file's own, one that all share, or another layout, which so is a part
// of several screens. None for a widget's class, and for an unknown name.
std::optional<Line> styleOf(const LayoutFile& file, std::string_view name) {
  if (const LayoutElement* own = file.style(name)) return Line{&file, own};
  const auto& shared = sharedStyles();
  if (auto found = shared.find(name); found != shared.end()) return found->second;
  if (kWidgetClasses.contains(name)) return {};
  const LayoutFile* layout = LayoutFile::ofLayout(name);
  if (!layout || layout->elements.empty()) return {};
  return Line{layout, &layout->elements[0]};
}

// The kind that a style is based on: in "green: Button ..." it stands where other lines have a name.
const std::string& baseKind(const LayoutElement& style) { return isStyle(style) ? style.name : style.kind; }

class Builder {
 public:
  std::shared_ptr<Node> build(Line line, Node* parent) {
    // lines_ gets the widget's own line and then the styles that it is based on, from `first` to before `end`. They are
    // applied from the last one back to the line itself, which so overrides its styles.
    size_t first = lines_.size();
    lines_.push_back(line);
    MakeWidget makeWidget = findClass(line, line.element->kind, first);
    size_t end = lines_.size();

    std::shared_ptr<Node> node = makeWidget();
    if (parent) parent->content().addChild(node);
    node->setName(line.element->name);
    for (auto phase : {LayoutPhase::BeforeSize, LayoutPhase::Size, LayoutPhase::AfterSize})
      applyProperties(first, end, *node, phase);

    for (size_t i = end; i-- > first;) {
      outerElements_.push_back(lines_[i].element);
      for (auto& child : lines_[i].element->children) build({lines_[i].file, &child}, node.get());
      outerElements_.pop_back();
    }
    applyProperties(first, end, *node, LayoutPhase::AfterChildren);
    lines_.resize(first);

    if (auto* list = dynamic_cast<ListView*>(node.get())) takeItems(*list);
    if (auto* pages = dynamic_cast<PageView*>(node.get()))
      for (auto& page : std::vector(pages->content().children())) pages->append(page->detach());
    return node;
  }

 private:
  // The class on which a kind is based in the end. The styles in between are added to lines_.
  MakeWidget findClass(Line line, std::string_view kind, size_t first) {
    while (true) {
      auto widgetClass = kWidgetClasses.find(kind);
      if (widgetClass != kWidgetClasses.end()) return widgetClass->second;
      const auto style = styleOf(*lines_.back().file, kind);
      const bool isInsideItself = style && isBeingBuilt(*style->element, first);
      if (!style || isInsideItself) {
        const std::string problem = isInsideItself ? "a style inside itself: " : "unknown kind ";
        line.file->fault(line.element->line, problem + std::string(kind));
        lines_.resize(first + 1);
        return placedByMiddle<Panel>;
      }
      lines_.push_back(*style);
      kind = baseKind(*style->element);
    }
  }

  // Whether the style belongs to the widget whose lines begin at `first`, or to one around it.
  bool isBeingBuilt(const LayoutElement& style, size_t first) const {
    return std::find(outerElements_.begin(), outerElements_.end(), &style) != outerElements_.end() ||
           std::any_of(lines_.begin() + long(first), lines_.end(), [&](const Line& l) { return l.element == &style; });
  }

  void applyProperties(size_t first, size_t end, Node& node, LayoutPhase phase) {
    for (size_t i = end; i-- > first;) {
      auto [file, element] = lines_[i];
      for (auto& property : element->properties) {
        const bool isOwn = property.widget.empty();  // not that of a widget inside
        const LayoutPhase ownPhase = isOwn ? property.kind->phase : LayoutPhase::AfterChildren;
        if (ownPhase != phase) continue;
        try {
          Node* target = node.lookUp(property.widget);
          if (!target) {
            file->fault(element->line, "no widget " + property.widget);
          } else if (!property.kind->set(*target, property.value)) {
            file->fault(element->line, std::string(property.kind->key) + " means nothing to a " + element->kind);
          }
        } catch (const BadValue& bad) {
          file->fault(element->line, std::string(property.kind->key) + ": " + bad.why);
        }
      }
    }
  }

  // The first widget in a list is the model of its rows, the others are rows.
  void takeItems(ListView& list) {
    auto inside = list.content().children();  // a copy, since they are detached
    for (size_t i = 0; i < inside.size(); ++i) {
      if (i == 0) {
        list.setModel(inside[i]->detach());
      } else {
        list.append(inside[i]->detach());
      }
    }
  }

  std::vector<Line> lines_;                          // those of the widgets that are being built, outermost first
  std::vector<const LayoutElement*> outerElements_;  // those whose children are being built, outermost first
};

// Collects the textures of lines, of the styles that they are based on and of what lies inside.
class TextureKeys {
 public:
  void collect(const LayoutFile* file) {
    if (file)
      for (auto& element : file->elements) collect({file, &element});
  }
  std::vector<std::string> keys;

 private:
  void collect(Line line) {
    const auto& [file, element] = line;
    if (std::find(collected_.begin(), collected_.end(), element) != collected_.end()) return;
    collected_.push_back(element);
    for (auto& property : element->properties) collectProperty(property.kind->key, property.value);
    if (const auto style = styleOf(*file, baseKind(*element))) collect(*style);
    for (auto& child : element->children) collect({file, &child});
  }
  void collectProperty(std::string_view key, std::string_view value) {
    const std::string_view first = value.substr(0, value.find(','));  // of the values that the property takes
    if (key == "effect") collect(Effect::file(value));
    if (key == "frames") add(clipTextureKey(first));
    if (key == "particles") add(Pictures::textureKey(ParticleStyle::named(value).picture));
    if (key == "picture" || key == "pressed" || key == "on" || key == "digits")
      add(Pictures::textureKey(layout::pictureName(first)));
  }
  void add(std::string key) {
    if (!key.empty() && std::find(keys.begin(), keys.end(), key) == keys.end()) keys.push_back(std::move(key));
  }

  std::vector<const LayoutElement*> collected_;
};

}  // namespace

std::shared_ptr<Node> Layout::load(std::string_view name) {
  const LayoutFile* file = LayoutFile::ofLayout(name);
  std::shared_ptr<Node> root;
  if (!file || file->elements.empty()) {
    root = fullSizeRoot();
    root->reportMissing("no layout ui/" + std::string(name) + ".layout");
  } else {
    root = Builder().build({file, &file->elements[0]}, nullptr);
    for (size_t i = 1; i < file->elements.size(); ++i) {
      const LayoutElement& element = file->elements[i];
      if (isStyle(element)) {
        const std::string style = styleName(element);
        const bool isSecond = file->style(style) != &element || sharedStyles().contains(style);
        if (isSecond) file->fault(element.line, "a second style " + style);
      } else if (element.kind != "timeline") {
        file->fault(element.line, "a second root");
      }
    }
  }
  root->setName(std::string(name));
  return root;
}

std::shared_ptr<Node> Layout::make(std::string_view kind) {
  static const LayoutFile noFile{"(code)", {}};  // what faults name in place of a file
  LayoutElement element{std::string(kind), {}, {}, {}, 0};
  return Builder().build({&noFile, &element}, nullptr);
}

Node& Layout::add(Node& parent, const LayoutFile& file, const LayoutElement& element) {
  return *Builder().build({&file, &element}, &parent);
}

const std::vector<std::string>& Layout::textures(std::string_view name) { return textures(LayoutFile::ofLayout(name)); }

const std::vector<std::string>& Layout::textures(const LayoutFile* file) {
  auto found = state->textures.find(file);
  if (found != state->textures.end()) return found->second;
  TextureKeys textures;
  textures.collect(file);
  return state->textures.emplace(file, std::move(textures.keys)).first->second;
}

void Layout::forget() {
  *state = {};
  LayoutFile::forgetAll();
}
