#include "platform/scene/layout_property.h"

#include <map>

#include "platform/scene/button.h"
#include "platform/scene/digit_label.h"
#include "platform/scene/edit_box.h"
#include "platform/scene/effect.h"
#include "platform/scene/frame_clip.h"
#include "platform/scene/layout_value.h"
#include "platform/scene/list_view.h"
#include "platform/scene/particles.h"
#include "platform/scene/screen.h"
#include "platform/scene/skeleton.h"

using namespace layout;

namespace {

// The widget to which a property of a T applies; null when the node has none.
template <class T>
T* as(Node& node) {
  return dynamic_cast<T*>(&node);
}

template <>
Text* as<Text>(Node& node) {  // a button's text is its title
  if (auto* button = dynamic_cast<Button*>(&node)) return &button->title();
  return dynamic_cast<Text*>(&node);
}

// For a property that one setter of one class sets. `read` turns the text into what the setter takes.
template <auto setter, auto read>
bool set(Node& node, std::string_view value) {
  return []<class T, class A>(Node& n, std::string_view v, void (T::*method)(A)) {
    T* widget = as<T>(n);
    if (widget) (widget->*method)(read(v));
    return widget != nullptr;
  }(node, value, setter);
}

// For one that means something to several classes.
template <auto... setters>
bool either(Node& node, std::string_view value) {
  return (setters(node, value) || ...);
}

template <class T, class F>
bool on(Node& node, F&& change) {  // false when the node is no T
  T* widget = as<T>(node);
  if (widget) change(*widget);
  return widget != nullptr;
}

std::string words(std::string_view v) { return std::string(v); }

template <const auto& names>
auto named(std::string_view v) {
  return choice(v, names);
}

constexpr std::pair<std::string_view, Vec2> kAnchors[] = {
    {"center", {0.5f, 0.5f}}, {"left", {0, 0.5f}}, {"right", {1, 0.5f}}, {"top", {0.5f, 1}},     {"bottom", {0.5f, 0}},
    {"corner", {0, 0}},       {"topLeft", {0, 1}}, {"topRight", {1, 1}}, {"bottomRight", {1, 0}}};
constexpr std::pair<std::string_view, Pin> kEdges[] = {
    {"left", Pin::Left}, {"right", Pin::Right}, {"bottom", Pin::Bottom}, {"top", Pin::Top}, {"center", Pin::None}};
constexpr std::pair<std::string_view, Arrange> kArrangements[] = {
    {"row", Arrange::Row}, {"column", Arrange::Column}, {"grid", Arrange::Grid}};
constexpr std::pair<std::string_view, ProgressBar::From> kSides[] = {
    {"left", ProgressBar::Left}, {"right", ProgressBar::Right}, {"bottom", ProgressBar::Bottom}};
constexpr std::pair<std::string_view, std::string_view> kFonts[] = {{"plain", Font::plain}, {"brush", Font::brush}};
constexpr std::pair<std::string_view, Blend> kBlends[] = {{"normal", Blend::Normal}, {"add", Blend::Additive}};
// What a widget beside a list is for: to say that the list is empty, to fill what its rows leave free, or to lie behind
// them.
constexpr std::pair<std::string_view, BesideList> kBesides[] = {
    {"no", BesideList::No}, {"empty", BesideList::Empty}, {"rest", BesideList::Rest}, {"behind", BesideList::Behind}};
// How high a list makes its popup: as its rows, or as the screen allows.
constexpr std::pair<std::string_view, FitPopup> kPopupFits[] = {{"rows", FitPopup::Rows}, {"screen", FitPopup::Screen}};
constexpr std::pair<std::string_view, TextAlign> kAlignments[] = {
    {"left", TextAlign::Left}, {"center", TextAlign::Center}, {"right", TextAlign::Right}};
constexpr std::pair<std::string_view, ScrollView::Direction> kDirections[] = {
    {"down", ScrollView::Vertical}, {"right", ScrollView::Horizontal}, {"both", ScrollView::Both}};

const LayoutPropertyKind kProperties[] = {
    // any widget
    {"at",
     [](Node& n, std::string_view v) {
       n.setPosition(place(v, n));
       return true;
     }},
    {"size",
     [](Node& n, std::string_view v) {
       n.setSize(size(v, room(n)));
       return true;
     },
     LayoutTurn::Size},
    {"anchor",
     [](Node& n, std::string_view v) {
       Vec2 a = v.find(',') == v.npos ? choice(v, kAnchors) : point(v);
       n.setAnchor(a.x, a.y);
       return true;
     }},
    {"scale",
     [](Node& n, std::string_view v) {  // one for both sides, or x,y; 1|1.3: 1.3 on tall phones
       v = forThisShape(v);
       Vec2 s = v.find(',') == v.npos ? Vec2{number(v), number(v)} : point(v);
       n.setScale(s.x, s.y);
       return true;
     }},
    {"grow",
     [](Node& n, std::string_view v) {  // 1.4: grows with the room that a taller screen has, up to 1.4 times
       float times = std::clamp(Screen::tallness(), 1.f, number(v));
       n.setScale(n.scaleX() * times, n.scaleY() * times);
       return true;
     },
     LayoutTurn::AfterChildren},
    {"rotation", set<&Node::setRotation, number>},
    {"z", set<&Node::setZ, whole>},
    {"hidden",
     [](Node& n, std::string_view v) {
       n.setVisible(!flag(v));
       return true;
     }},
    {"opacity", set<&Node::setOpacity, whole>},
    {"tint", set<&Node::setTint, colour>},
    {"blend", set<&Node::setBlend, named<kBlends>>},
    {"clip", set<&Node::setClipsChildren, flag>},
    {"besideList", set<&Node::setBesideList, named<kBesides>>},
    {"touch", set<&Node::setTouchEnabled, flag>},
    {"reach",
     [](Node& n, std::string_view v) {  // 20x20: the touched area is this much larger than the widget
       Size s = size(v, {});
       n.setTouchMargin(s.width, s.height);
       return true;
     }},
    {"pin",
     [](Node& n, std::string_view v) {
       int all = 0;
       while (!v.empty()) all |= int(choice(take(v), kEdges));
       return n.parent() && on<Panel>(*n.parent(), [&](Panel& p) { p.pin(n, all); });
     }},

    // panels
    {"alpha", set<&Panel::setBackgroundOpacity, whole>},
    {"arrange",
     [](Node& n, std::string_view v) {  // how[,gap[,edge]]
       Arrange how = choice(take(v), kArrangements);
       float gap = v.empty() ? 0 : number(take(v));
       return on<Panel>(n, [&](Panel& p) { p.arrange(how, gap, v.empty() ? 0 : number(v)); });
     },
     LayoutTurn::AfterChildren},

    // pictures
    {"picture",
     [](Node& n, std::string_view v) {
       return on<Button>(n, [&](Button& b) { b.setPictures(picture(v)); }) ||
              on<CheckBox>(n, [&](CheckBox& c) { c.setPictures(picture(v), c.onPicture()); }) ||
              on<Sprite>(n, [&](Sprite& s) { s.setFrame(picture(v)); });
     },
     LayoutTurn::BeforeSize},
    {"pressed",
     [](Node& n, std::string_view v) {
       return on<Button>(n, [&](Button& b) { b.setPictures(b.picture(), picture(v)); });
     }},
    {"on",
     [](Node& n, std::string_view v) {
       return on<CheckBox>(n, [&](CheckBox& c) { c.setPictures(c.offPicture(), picture(v)); });
     }},
    {"selected", set<&CheckBox::setSelected, flag>},
    {"cover", [](Node& n, std::string_view v) { return on<Sprite>(n, [&](Sprite& s) { s.cover(size(v, room(n))); }); },
     LayoutTurn::Size},
    {"caps", set<&Sprite::setCaps, insets>},  // edges that keep their size when the picture is stretched
    {"flip",
     [](Node& n, std::string_view v) {
       if (v != "x" && v != "y" && v != "xy") throw BadValue{"x, y or xy is needed"};
       return on<Sprite>(n, [&](Sprite& s) { s.setFlipped(v[0] == 'x', v.back() == 'y'); });
     }},
    {"percent", either<set<&ProgressBar::setPercent, number>, set<&Dial::setPercent, number>>},
    {"from", set<&ProgressBar::setFrom, named<kSides>>},
    {"clockwise", set<&Dial::setClockwise, flag>},

    // texts
    {"text", either<set<&Text::setText, words>, set<&EditBox::setText, words>, set<&DigitLabel::setText, words>>},
    {"fontSize", either<set<&Text::setFontSize, number>, set<&EditBox::setFontSize, number>>},
    {"font", set<&Text::setFont, named<kFonts>>},
    {"color",
     [](Node& n, std::string_view v) {
       Color c = colour(v);
       return on<Text>(n, [c](Text& t) { t.setOwnColor(c); }) || on<EditBox>(n, [c](EditBox& e) { e.setColor(c); }) ||
              on<Panel>(n, [c](Panel& p) { p.setBackground(c, 255); });
     },
     LayoutTurn::Size},  // before "alpha", since this makes a panel opaque
    {"outline",
     [](Node& n, std::string_view v) {  // colour[,width]
       Color c = colour(take(v));
       return on<Text>(n, [&](Text& t) { t.setOutline(c, v.empty() ? 2 : number(v)); });
     }},
    {"align", set<&Text::setAlign, named<kAlignments>>},
    {"maxWidth", set<&Text::setMaxWidth, number>},
    {"placeholder", set<&EditBox::setPlaceholder, words>},
    {"maxLength", set<&EditBox::setMaxLength, whole>},
    {"digits",
     [](Node& n, std::string_view v) {  // picture,34x46[,first character]
       std::string_view name = take(v);
       std::string_view cell = take(v);
       return on<DigitLabel>(n,
                             [&](DigitLabel& d) { d.setStrip(picture(name), size(cell, {}), v.empty() ? '0' : v[0]); });
     }},

    // what scrolls
    {"direction", set<&ScrollView::setDirection, named<kDirections>>, LayoutTurn::BeforeSize},
    {"inner",
     [](Node& n, std::string_view v) {
       return on<ScrollView>(n, [&](ScrollView& s) { s.setInnerSize(size(v, s.size())); });
     }},
    {"bounce", set<&ScrollView::setBounce, flag>},
    {"margin", set<&ListView::setMargin, number>},
    {"fitPopup", set<&ListView::setFitPopup, named<kPopupFits>>},

    // what moves by itself
    {"effect", set<&Effect::load, words>, LayoutTurn::BeforeSize},
    {"calls", set<&Effect::setPassesMarksOn, flag>},
    {"particles", set<&Particles::load, words>, LayoutTurn::BeforeSize},
    {"frames",
     [](Node& n, std::string_view v) {  // clip[,seconds each]
       std::vector<Frame> all = clipFrames(take(v));
       float each = v.empty() ? 0.04f : number(v);
       return on<Sprite>(n, [&](Sprite& s) { s.run(act::forever(act::frames(std::move(all), each))); });
     },
     LayoutTurn::BeforeSize},
    {"skeleton",
     [](Node& n, std::string_view v) {  // folder[,animation]
       std::string folder(take(v));
       return on<Skeleton>(n, [&](Skeleton& s) {
         constexpr bool loop = true;
         s.setData(SkeletonData::load(folder));
         s.play(v.empty() ? "wait" : v, loop);
       });
     },
     LayoutTurn::BeforeSize},

    // timelines: words that Timeline reads by itself, and that no widget has
    {"ease", [](Node&, std::string_view) { return false; }},
    {"call", [](Node&, std::string_view) { return false; }},
    {"loop", [](Node&, std::string_view) { return false; }},
};

}  // namespace

const LayoutPropertyKind* LayoutPropertyKind::find(std::string_view key) {
  static const auto byKey = [] {
    std::map<std::string_view, const LayoutPropertyKind*> all;
    for (auto& p : kProperties) all[p.key] = &p;
    return all;
  }();
  auto found = byKey.find(key);
  return found == byKey.end() ? nullptr : found->second;
}
