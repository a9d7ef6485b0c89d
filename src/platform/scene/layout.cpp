#include "platform/scene/layout.h"

#include <map>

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
  bool stylesRead = false;
};
UntilRestart<State> state;

template <class T>
std::shared_ptr<Node> byCorner() {  // "at" tells where its lower left corner lies
  return std::make_shared<T>();
}

template <class T>
std::shared_ptr<Node> byMiddle() {
  auto widget = std::make_shared<T>();
  widget->setAnchor(0.5f, 0.5f);
  return widget;
}

std::shared_ptr<Node> full() {
  auto root = std::make_shared<Panel>();
  root->fillScreen();
  return root;
}

using Make = std::shared_ptr<Node> (*)();
const std::map<std::string_view, Make> kKinds = {
    {"full", full},
    {"Node", byCorner<Node>},
    {"Panel", byMiddle<Panel>},
    {"Sprite", byMiddle<Sprite>},
    {"Text", byMiddle<Text>},
    {"Count", byMiddle<CountText>},
    {"Button", byMiddle<Button>},
    {"CheckBox", byMiddle<CheckBox>},
    {"ProgressBar", byMiddle<ProgressBar>},
    {"Dial", byMiddle<Dial>},
    {"EditBox", byMiddle<EditBox>},
    {"DigitLabel", byMiddle<DigitLabel>},
    {"ScrollView", byMiddle<ScrollView>},
    {"ListView", byMiddle<ListView>},
    {"PageView", byMiddle<PageView>},
    {"Effect", byCorner<Effect>},
    {"Particles", byCorner<Particles>},
    {"Skeleton", byCorner<Skeleton>},
};

void readStyles() {
  const LayoutFile* file = LayoutFile::ofLayout("styles");
  if (!file) return reportFault("no ui/styles.layout");
  for (auto& style : file->elements) {
    if (style.kind.ends_with(':')) {
      state->styles[style.kind.substr(0, style.kind.size() - 1)] = {file, &style};
    } else {
      file->fault(style.line, "a style starts with its name and a colon");
    }
  }
}

// A layout serves as a style, too: as a part of several screens. Null for a widget's class, and for an unknown name.
const Line* styleOf(std::string_view name) {
  if (!std::exchange(state->stylesRead, true)) readStyles();
  auto found = state->styles.find(name);
  if (found != state->styles.end()) return &found->second;
  if (kKinds.contains(name)) return nullptr;
  const LayoutFile* file = LayoutFile::ofLayout(name);
  if (!file || file->elements.empty()) return nullptr;
  Line& layout = state->styles[std::string(name)];
  layout = {file, &file->elements[0]};
  return &layout;
}

// The kind that a style is based on: in "green: Button ..." it stands where other lines have a name.
const std::string& base(const LayoutElement& style) { return style.kind.ends_with(':') ? style.name : style.kind; }

class Builder {
 public:
  std::shared_ptr<Node> build(Line line, Node* parent) {
    // From here on lines_ holds the widget's own line and the styles that it is based on, one upon the other. They are
    // applied from the last one back, so that the line itself has the last word.
    size_t first = lines_.size();
    lines_.push_back(line);
    Make make = findClass(line, line.element->kind, first);
    size_t last = lines_.size();

    std::shared_ptr<Node> node = make();
    if (parent) parent->content().addChild(node);
    node->setName(line.element->name);
    for (auto turn : {LayoutTurn::BeforeSize, LayoutTurn::Size, LayoutTurn::AfterSize}) apply(first, last, *node, turn);

    for (size_t i = last; i-- > first;) {
      open_.push_back(lines_[i].element);
      for (auto& child : lines_[i].element->children) build({lines_[i].file, &child}, node.get());
      open_.pop_back();
    }
    apply(first, last, *node, LayoutTurn::AfterChildren);
    lines_.resize(first);

    if (auto* list = dynamic_cast<ListView*>(node.get())) takeItems(*list);
    if (auto* pages = dynamic_cast<PageView*>(node.get()))
      for (auto& page : std::vector(pages->content().children())) pages->append(page->detach());
    return node;
  }

 private:
  // The class that a kind comes down to; the styles on the way are added to the lines.
  Make findClass(Line line, std::string_view kind, size_t first) {
    while (true) {
      if (auto made = kKinds.find(kind); made != kKinds.end()) return made->second;
      const Line* style = styleOf(kind);
      bool isCircle = style && isBeingBuilt(*style->element, first);
      if (!style || isCircle) {
        line.file->fault(line.element->line, (style ? "a style inside itself: " : "unknown kind ") + std::string(kind));
        lines_.resize(first + 1);
        return byMiddle<Panel>;
      }
      lines_.push_back(*style);
      kind = base(*style->element);
    }
  }

  bool isBeingBuilt(const LayoutElement& style, size_t first) const {
    return std::find(open_.begin(), open_.end(), &style) != open_.end() ||
           std::any_of(lines_.begin() + long(first), lines_.end(), [&](const Line& l) { return l.element == &style; });
  }

  void apply(size_t first, size_t last, Node& node, LayoutTurn turn) {
    for (size_t i = last; i-- > first;) {
      auto [file, element] = lines_[i];
      for (auto& property : element->properties) {
        const bool isOwn = property.widget.empty();  // not that of a widget inside
        if ((isOwn ? property.kind->turn : LayoutTurn::AfterChildren) != turn) continue;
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

  // The first widget in a list is the look of its rows, the others are rows.
  void takeItems(ListView& list) {
    auto inside = list.content().children();
    for (size_t i = 0; i < inside.size(); ++i) {
      if (i == 0) {
        list.setModel(inside[i]->detach());
      } else {
        list.append(inside[i]->detach());
      }
    }
  }

  std::vector<Line> lines_;                 // those of the widgets that are being built, outermost first
  std::vector<const LayoutElement*> open_;  // the ones whose children are being built
};

// The textures of a line, of the styles it is based on and of what lies inside.
class TextureKeys {
 public:
  void collect(const LayoutFile* file) {
    if (file)
      for (auto& element : file->elements) collect(element);
  }
  std::vector<std::string> keys;

 private:
  void collect(const LayoutElement& element) {
    if (std::find(seen_.begin(), seen_.end(), &element) != seen_.end()) return;
    seen_.push_back(&element);
    for (auto& property : element.properties) collect(property.kind->key, property.value);
    if (const Line* style = styleOf(base(element))) collect(*style->element);
    for (auto& child : element.children) collect(child);
  }
  void collect(std::string_view key, std::string_view value) {
    if (key == "effect") collect(Effect::file(value));
    if (key == "frames") add(clipTextureKey(layout::take(value)));
    if (key == "particles") add(Pictures::textureKey(ParticleStyle::named(value).picture));
    if (key == "picture" || key == "pressed" || key == "on" || key == "digits")
      add(Pictures::textureKey(layout::pictureName(layout::take(value))));
  }
  void add(std::string key) {
    if (!key.empty() && std::find(keys.begin(), keys.end(), key) == keys.end()) keys.push_back(std::move(key));
  }

  std::vector<const LayoutElement*> seen_;
};

}  // namespace

std::shared_ptr<Node> Layout::load(std::string_view name) {
  const LayoutFile* file = LayoutFile::ofLayout(name);
  std::shared_ptr<Node> root;
  if (!file || file->elements.empty()) {
    root = full();
    root->reportMissing("no layout ui/" + std::string(name) + ".layout");
  } else {
    root = Builder().build({file, &file->elements[0]}, nullptr);
    for (size_t i = 1; i < file->elements.size(); ++i)
      if (file->elements[i].kind != "timeline") file->fault(file->elements[i].line, "a second root");
  }
  root->setName(std::string(name));
  return root;
}

std::shared_ptr<Node> Layout::make(std::string_view kind) {
  static const LayoutFile code{"(code)", {}};
  LayoutElement line{std::string(kind), {}, {}, {}, 0};
  return Builder().build({&code, &line}, nullptr);
}

Node& Layout::add(Node& parent, const LayoutFile& file, const LayoutElement& element) {
  return *Builder().build({&file, &element}, &parent);
}

const std::vector<std::string>& Layout::textures(std::string_view name) { return textures(LayoutFile::ofLayout(name)); }

const std::vector<std::string>& Layout::textures(const LayoutFile* file) {
  auto found = state->textures.find(file);
  if (found != state->textures.end()) return found->second;
  TextureKeys all;
  all.collect(file);
  return state->textures.emplace(file, std::move(all.keys)).first->second;
}

void Layout::forget() {
  *state = {};
  LayoutFile::forgetAll();
}
