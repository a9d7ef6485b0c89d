#include "platform/scene/layout.h"

#include <charconv>

#include "platform/core/fault.h"
#include "platform/core/files.h"
#include "platform/core/per_run.h"
#include "platform/scene/button.h"
#include "platform/scene/digit_label.h"
#include "platform/scene/edit_box.h"
#include "platform/scene/layout_file.h"
#include "platform/scene/list_view.h"
#include "platform/scene/page_view.h"
#include "platform/scene/pictures.h"
#include "platform/scene/screen.h"

namespace {

struct Style {
  const LayoutFile* file;
  const LayoutElement* element;
};
struct State {
  std::map<std::string, LayoutFile, std::less<>> files;
  std::map<std::string, Style, std::less<>> styles;  // by name
  std::map<std::string, std::vector<std::string>, std::less<>> textures;
  bool stylesRead = false;
};
PerRun<State> state;

struct Bad {  // a value that can't be used
  std::string why;
};

// values -------------------------------------------------------------------------------------------------------

std::string_view take(std::string_view& list) {  // up to the next comma
  std::string_view first = list.substr(0, list.find(','));
  list.remove_prefix(std::min(list.size(), first.size() + 1));
  return first;
}
float number(std::string_view text) {
  float value = 0;
  auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
  if (error != std::errc() || end != text.data() + text.size()) throw Bad{"not a number: " + std::string(text)};
  return value;
}
// 12, 50%, center, right-20, top-8
float place(std::string_view text, float length) {
  static constexpr std::pair<std::string_view, float> names[] = {
      {"left", 0}, {"bottom", 0}, {"center", 0.5f}, {"right", 1}, {"top", 1}};
  for (auto [name, part] : names)
    if (text.starts_with(name)) {
      text.remove_prefix(name.size());
      if (text.starts_with('+')) text.remove_prefix(1);
      return length * part + (text.empty() ? 0 : number(text));
    }
  if (text.ends_with('%')) return length * number(text.substr(0, text.size() - 1)) / 100;
  return number(text);
}
Color colour(std::string_view text) {
  if (auto c = colorFromText(text)) return *c;
  throw Bad{"not a colour: " + std::string(text)};
}
Size sizeOf(std::string_view text, Size outer) {
  size_t x = text.find('x');
  if (x == text.npos) throw Bad{"not a size: " + std::string(text)};
  return {place(text.substr(0, x), outer.width), place(text.substr(x + 1), outer.height)};
}
Insets insets(std::string_view text) {  // one for all sides, or left,bottom,right,top
  float v[4];
  int n = 0;
  while (!text.empty() && n < 4) v[n++] = number(take(text));
  if (n == 1) return {v[0], v[0], v[0], v[0]};
  if (n == 2) return {v[0], v[1], v[0], v[1]};
  if (n == 4) return {v[0], v[1], v[2], v[3]};
  throw Bad{"1, 2 or 4 numbers are needed"};
}
template <class E, size_t N>
E choice(std::string_view text, const std::pair<std::string_view, E> (&all)[N]) {
  std::string known;
  for (auto& [name, value] : all) {
    if (name == text) return value;
    known += (known.empty() ? "" : ", ") + std::string(name);
  }
  throw Bad{"\"" + std::string(text) + "\" is none of " + known};
}
bool flag(std::string_view text) {
  return text.empty() || choice(text, {std::pair<std::string_view, bool>{"yes", true}, {"no", false}});
}
Frame picture(std::string_view name) {
  if (name.find('.') == name.npos) {
    if (Frame frame = Pictures::find(std::string(name) + ".png")) return frame;
  } else if (Frame frame = Pictures::find(name)) {
    return frame;
  }
  throw Bad{"no picture named " + std::string(name)};
}

// properties ---------------------------------------------------------------------------------------------------

struct Property {
  std::string_view key;
  bool (*set)(Node& node, std::string_view value);  // false: not for this kind of widget
};

template <class T, class F>
bool on(Node& node, F&& set) {
  T* widget = dynamic_cast<T*>(&node);
  if (widget) set(*widget);
  return widget != nullptr;
}
// What lies around a widget, in the units of its place and of its size. They differ in height at the top of a layout.
Size roomForPlace(Node& n) {
  Size s = n.parent() ? n.parent()->size() : Screen::visible();
  return n.parent() && n.parent()->fitsChildren() ? Size{s.width / Screen::fit(), s.height} : s;
}
Size roomForSize(Node& n) {
  Size s = roomForPlace(n);
  return n.parent() && n.parent()->fitsChildren() ? Size{s.width, s.height / Screen::fit()} : s;
}

Text* textOf(Node& n) {
  if (auto* b = dynamic_cast<Button*>(&n)) return &b->title();
  return dynamic_cast<Text*>(&n);
}
template <class F>
bool onText(Node& n, F&& set) {
  Text* text = textOf(n);
  if (text) set(*text);
  return text != nullptr;
}

const std::string_view fonts[][2] = {{"plain", Text::plain}, {"brush", Text::brush}};

// Sorted by what they belong to. A key may mean something for several kinds.
const Property properties[] = {
    {"at",
     [](Node& n, std::string_view v) {
       Size o = roomForPlace(n);
       float x = place(take(v), o.width);
       n.setPosition(x, place(v, o.height));
       return true;
     }},
    {"size", [](Node& n, std::string_view v) { return n.setSize(sizeOf(v, roomForSize(n))), true; }},
    {"anchor",
     [](Node& n, std::string_view v) {
       static constexpr std::pair<std::string_view, Vec2> names[] = {
           {"center", {0.5f, 0.5f}}, {"left", {0, 0.5f}},   {"right", {1, 0.5f}},
           {"top", {0.5f, 1}},       {"bottom", {0.5f, 0}}, {"corner", {0, 0}},
           {"topLeft", {0, 1}},      {"topRight", {1, 1}},  {"bottomRight", {1, 0}}};
       if (v.find(',') == v.npos) {
         Vec2 a = choice(v, names);
         return n.setAnchor(a.x, a.y), true;
       }
       float x = number(take(v));
       return n.setAnchor(x, number(v)), true;
     }},
    {"scale",
     [](Node& n, std::string_view v) {
       float x = number(take(v));
       return n.setScale(x, v.empty() ? x : number(v)), true;
     }},
    {"rotation", [](Node& n, std::string_view v) { return n.setRotation(number(v)), true; }},
    {"z", [](Node& n, std::string_view v) { return n.setZ(int(number(v))), true; }},
    {"tag", [](Node& n, std::string_view v) { return n.setTag(int(number(v))), true; }},
    {"hidden", [](Node& n, std::string_view v) { return n.setVisible(!flag(v)), true; }},
    {"opacity", [](Node& n, std::string_view v) { return n.setOpacity(int(number(v))), true; }},
    {"tint", [](Node& n, std::string_view v) { return n.setTint(colour(v)), true; }},
    {"touch", [](Node& n, std::string_view v) { return n.setTouchEnabled(flag(v)), true; }},
    {"reach",
     [](Node& n, std::string_view v) {
       Size s = sizeOf(v, {});
       return n.setTouchMargin(s.width, s.height), true;
     }},
    {"pin",
     [](Node& n, std::string_view v) {
       static constexpr std::pair<std::string_view, Pin> names[] = {
           {"left", Pin::Left}, {"right", Pin::Right}, {"bottom", Pin::Bottom}, {"top", Pin::Top}};
       int edges = 0;
       while (!v.empty()) edges |= int(choice(take(v), names));
       return on<Panel>(*n.parent(), [&](Panel& p) { p.pin(n, edges); });
     }},

    {"color",
     [](Node& n, std::string_view v) {
       return onText(n, [&](Text& t) { t.setColor(colour(v)); }) ||
              on<EditBox>(n, [&](EditBox& e) { e.setColor(colour(v)); }) ||
              on<Panel>(n, [&](Panel& p) { p.setBackground(colour(v), 255); });
     }},
    {"alpha",
     [](Node& n, std::string_view v) {
       return on<Panel>(n, [&](Panel& p) { p.setBackgroundOpacity(int(number(v))); });
     }},
    {"clip", [](Node& n, std::string_view v) { return n.setClipsChildren(flag(v)), true; }},
    {"arrange",
     [](Node& n, std::string_view v) {  // how[,gap[,edge]]; done when the children are there
       static constexpr std::pair<std::string_view, Arrange> names[] = {
           {"row", Arrange::Row}, {"column", Arrange::Column}, {"grid", Arrange::Grid}};
       Arrange how = choice(take(v), names);
       float gap = v.empty() ? 0 : number(take(v));
       return on<Panel>(n, [&](Panel& p) { p.arrange(how, gap, v.empty() ? 0 : number(v)); });
     }},

    {"picture",
     [](Node& n, std::string_view v) {
       return on<Button>(n, [&](Button& b) { b.setPictures(picture(v)); }) ||
              on<CheckBox>(n, [&](CheckBox& c) { c.setPictures(picture(v), c.frame()); }) ||
              on<Sprite>(n, [&](Sprite& s) { s.setFrame(picture(v)); });
     }},
    {"pressed",
     [](Node& n, std::string_view v) {
       return on<Button>(n, [&](Button& b) { b.setPictures(b.frame(), picture(v)); });
     }},
    {"on",
     [](Node& n, std::string_view v) {
       return on<CheckBox>(n, [&](CheckBox& c) { c.setPictures(c.frame(), picture(v)); });
     }},
    {"selected",
     [](Node& n, std::string_view v) { return on<CheckBox>(n, [&](CheckBox& c) { c.setSelected(flag(v)); }); }},
    {"caps", [](Node& n, std::string_view v) { return on<Sprite>(n, [&](Sprite& s) { s.setCaps(insets(v)); }); }},
    {"flip",
     [](Node& n, std::string_view v) {
       return on<Sprite>(n, [&](Sprite& s) { s.setFlipped(v.find('x') != v.npos, v.find('y') != v.npos); });
     }},
    {"percent",
     [](Node& n, std::string_view v) {
       return on<ProgressBar>(n, [&](ProgressBar& b) { b.setPercent(number(v)); }) ||
              on<Dial>(n, [&](Dial& d) { d.setPercent(number(v)); });
     }},
    {"from",
     [](Node& n, std::string_view v) {
       static constexpr std::pair<std::string_view, ProgressBar::From> names[] = {
           {"left", ProgressBar::Left}, {"right", ProgressBar::Right}, {"bottom", ProgressBar::Bottom}};
       return on<ProgressBar>(n, [&](ProgressBar& b) { b.setFrom(choice(v, names)); });
     }},

    {"text",
     [](Node& n, std::string_view v) {
       return onText(n, [&](Text& t) { t.setText(std::string(v)); }) ||
              on<EditBox>(n, [&](EditBox& e) { e.setText(std::string(v)); }) ||
              on<DigitLabel>(n, [&](DigitLabel& d) { d.setText(std::string(v)); });
     }},
    {"fontSize",
     [](Node& n, std::string_view v) {
       return onText(n, [&](Text& t) { t.setFontSize(number(v)); }) ||
              on<EditBox>(n, [&](EditBox& e) { e.setFontSize(number(v)); });
     }},
    {"font",
     [](Node& n, std::string_view v) {
       for (auto& [name, file] : fonts)
         if (name == v) v = file;
       return onText(n, [&](Text& t) { t.setFont(v); });
     }},
    {"outline",
     [](Node& n, std::string_view v) {  // colour[,width]
       Color c = colour(take(v));
       return onText(n, [&](Text& t) { t.setOutline(c, v.empty() ? 2 : number(v)); });
     }},
    {"align",
     [](Node& n, std::string_view v) {
       static constexpr std::pair<std::string_view, TextAlign> names[] = {
           {"left", TextAlign::Left}, {"center", TextAlign::Center}, {"right", TextAlign::Right}};
       return onText(n, [&](Text& t) { t.setAlign(choice(v, names)); });
     }},
    {"maxWidth", [](Node& n, std::string_view v) { return onText(n, [&](Text& t) { t.setMaxWidth(number(v)); }); }},
    {"placeholder",
     [](Node& n, std::string_view v) { return on<EditBox>(n, [&](EditBox& e) { e.setPlaceholder(std::string(v)); }); }},
    {"maxLength",
     [](Node& n, std::string_view v) { return on<EditBox>(n, [&](EditBox& e) { e.setMaxLength(int(number(v))); }); }},
    {"digits",
     [](Node& n, std::string_view v) {  // picture,34x46[,first character]
       std::string_view name = take(v), cell = take(v);
       return on<DigitLabel>(
           n, [&](DigitLabel& d) { d.setStrip(picture(name), sizeOf(cell, {}), v.empty() ? '0' : v[0]); });
     }},

    {"direction",
     [](Node& n, std::string_view v) {
       static constexpr std::pair<std::string_view, ScrollView::Direction> names[] = {
           {"down", ScrollView::Vertical}, {"right", ScrollView::Horizontal}, {"both", ScrollView::Both}};
       return on<ScrollView>(n, [&](ScrollView& s) { s.setDirection(choice(v, names)); });
     }},
    {"inner",
     [](Node& n, std::string_view v) {
       return on<ScrollView>(n, [&](ScrollView& s) { s.setInnerSize(sizeOf(v, s.size())); });
     }},
    {"bounce",
     [](Node& n, std::string_view v) { return on<ScrollView>(n, [&](ScrollView& s) { s.setBounce(flag(v)); }); }},
    {"margin",
     [](Node& n, std::string_view v) { return on<ListView>(n, [&](ListView& l) { l.setMargin(number(v)); }); }},
};

const Property* propertyOf(std::string_view key) {
  static const auto byKey = [] {
    std::map<std::string_view, const Property*> all;
    for (auto& p : properties) all[p.key] = &p;
    return all;
  }();
  auto found = byKey.find(key);
  return found == byKey.end() ? nullptr : found->second;
}

// What the size of a widget follows from comes first, what follows from it last.
int rank(std::string_view key) {
  if (key == "picture" || key == "direction") return 0;
  if (key == "size") return 1;
  if (key == "arrange") return 3;
  return 2;
}

// widgets ------------------------------------------------------------------------------------------------------

template <class T>
std::shared_ptr<Node> create() {
  return std::make_shared<T>();
}

std::shared_ptr<Node> centred(std::shared_ptr<Node> n) {
  n->setAnchor(0.5f, 0.5f);
  return n;
}
std::shared_ptr<Node> full() {
  auto root = std::make_shared<Panel>();
  root->setSize(Screen::visible());
  root->setFitsChildren(true);
  return root;
}

const std::map<std::string_view, std::shared_ptr<Node> (*)()> kinds = {
    {"full", full},
    {"Panel", [] { return centred(std::make_shared<Panel>()); }},
    {"Node", create<Node>},
    {"Sprite", create<Sprite>},
    {"Text", [] { return centred(std::make_shared<Text>()); }},
    {"Button", create<Button>},
    {"CheckBox", create<CheckBox>},
    {"ProgressBar", create<ProgressBar>},
    {"Dial", create<Dial>},
    {"EditBox", create<EditBox>},
    {"DigitLabel", create<DigitLabel>},
    {"ScrollView", [] { return centred(std::make_shared<ScrollView>()); }},
    {"ListView", [] { return centred(std::make_shared<ListView>()); }},
    {"PageView", [] { return centred(std::make_shared<PageView>()); }},
};

const LayoutFile* fileOf(std::string_view name) {
  auto found = state->files.find(name);
  if (found != state->files.end()) return &found->second;
  std::string path = "ui/" + std::string(name) + ".layout";
  if (Files::find(path).empty()) return nullptr;
  return &state->files.emplace(name, LayoutFile::parse(path, Files::read(path))).first->second;
}

const std::map<std::string, Style, std::less<>>& styles() {
  if (std::exchange(state->stylesRead, true)) return state->styles;
  const LayoutFile* file = fileOf("styles");
  if (!file) return reportFault("no ui/styles.layout"), state->styles;
  for (auto& style : file->elements)
    if (style.kind.ends_with(':'))
      state->styles[style.kind.substr(0, style.kind.size() - 1)] = {file, &style};
    else
      file->fault(style.line, "a style starts with its name and a colon");
  return state->styles;
}

class Builder {
 public:
  // A style's own properties and children come first, those of the line that uses it after them.
  std::shared_ptr<Node> build(const LayoutFile& file, const LayoutElement& e, Node* parent) {
    return build(file, e, e.kind, e.name, parent);
  }

 private:
  std::shared_ptr<Node> build(const LayoutFile& file, const LayoutElement& e, const std::string& kind,
                              const std::string& name, Node* parent) {
    std::shared_ptr<Node> node;
    if (auto made = kinds.find(kind); made != kinds.end()) {
      node = made->second();
      if (parent) parent->content().addChild(node);
    } else if (auto style = styles().find(kind); style != styles().end() && depth_ < 8) {
      ++depth_;
      const LayoutElement& s = *style->second.element;
      node = build(*style->second.file, s, s.name, {}, parent);  // "green: Button ...": its name is its kind
      --depth_;
    } else {
      file.fault(e.line, "unknown kind " + kind);
      node = std::make_shared<Panel>();
      if (parent) parent->content().addChild(node);
    }
    if (!name.empty()) node->setName(name);
    for (int turn = 0; turn < 3; ++turn) apply(file, e, *node, turn);
    for (auto& child : e.children) build(file, child, node.get());
    apply(file, e, *node, 3);
    if (auto* list = dynamic_cast<ListView*>(node.get())) takeModel(*list);
    return node;
  }

  void apply(const LayoutFile& file, const LayoutElement& e, Node& node, int turn) {
    for (auto& [key, value] : e.properties) {
      if (rank(key) != turn) continue;
      const Property* property = propertyOf(key);
      try {
        if (!property)
          file.fault(e.line, "unknown property " + key);
        else if (!property->set(node, value))
          file.fault(e.line, key + " means nothing to a " + e.kind);
      } catch (const Bad& bad) {
        file.fault(e.line, key + ": " + bad.why);
      }
    }
  }

  // The first widget in a list is the look of its rows, the others are rows.
  void takeModel(ListView& list) {
    auto inside = list.content().children();
    for (size_t i = 0; i < inside.size(); ++i) {
      auto item = inside[i]->detach();
      if (i == 0)
        list.setModel(item);
      else
        list.append(item);
    }
  }

  int depth_ = 0;
};

}  // namespace

std::shared_ptr<Node> Layout::load(std::string_view name) {
  const LayoutFile* file = fileOf(name);
  std::shared_ptr<Node> root;
  if (!file || file->elements.empty()) {
    reportFault("no layout ui/" + std::string(name) + ".layout");
    root = full();
  } else {
    root = Builder().build(*file, file->elements[0], nullptr);
    if (file->elements.size() > 1) file->fault(file->elements[1].line, "a second root");
  }
  root->setName(std::string(name));
  return root;
}

std::shared_ptr<Node> Layout::make(std::string_view kind) {
  static const LayoutFile code{"(code)", {}};
  return Builder().build(code, {std::string(kind), {}, {}, {}, 0}, nullptr);
}

const std::vector<std::string>& Layout::textures(std::string_view name) {
  auto found = state->textures.find(name);
  if (found != state->textures.end()) return found->second;
  std::vector<std::string> keys;
  auto collect = [&](auto& self, const LayoutElement& e) -> void {
    for (auto& [key, value] : e.properties)
      if (key == "picture" || key == "pressed" || key == "on")
        if (std::string texture = Pictures::textureKey(value);
            !texture.empty() && std::find(keys.begin(), keys.end(), texture) == keys.end())
          keys.push_back(texture);
    for (auto& child : e.children) self(self, child);
  };
  if (const LayoutFile* file = fileOf(name))
    for (auto& e : file->elements) collect(collect, e);
  return state->textures.emplace(name, std::move(keys)).first->second;
}

void Layout::forget() { *state = {}; }
