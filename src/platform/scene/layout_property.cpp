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

// The widget of class T that a property of the node is meant for; null when there is none.
template <class T>
T* targetIn(Node& node) {
  return dynamic_cast<T*>(&node);
}

template <>
Text* targetIn<Text>(Node& node) {  // a button's text is its title
  if (auto* button = dynamic_cast<Button*>(&node)) return &button->title();
  return dynamic_cast<Text*>(&node);
}

// Returns false when the node has no such widget, and so do set() and setAny() (LayoutPropertyKind::set).
template <class T, class Change>
bool applyTo(Node& node, Change&& change) {
  T* widget = targetIn<T>(node);
  if (widget) change(*widget);
  return widget != nullptr;
}

template <auto read, class T, class Value>
bool call(void (T::*setter)(Value), Node& node, std::string_view value) {
  return applyTo<T>(node, [&](T& widget) { (widget.*setter)(read(value)); });
}

// For a property that one setter of one class sets. `read` turns the text into what the setter takes.
template <auto setter, auto read>
bool set(Node& node, std::string_view value) {
  return call<read>(setter, node, value);
}

// For a property that several classes have, each with a setter of its own.
template <auto... sets>
bool setAny(Node& node, std::string_view value) {
  return (sets(node, value) || ...);
}

std::string plainText(std::string_view value) { return std::string(value); }

template <const auto& names>
auto oneOf(std::string_view value) {
  return choice(value, names);
}

constexpr std::pair<std::string_view, Vec2> kAnchors[] = {
    {"center", {0.5f, 0.5f}}, {"left", {0, 0.5f}}, {"right", {1, 0.5f}}, {"top", {0.5f, 1}},     {"bottom", {0.5f, 0}},
    {"corner", {0, 0}},       {"topLeft", {0, 1}}, {"topRight", {1, 1}}, {"bottomRight", {1, 0}}};
constexpr std::pair<std::string_view, Pin> kEdges[] = {
    {"left", Pin::Left}, {"right", Pin::Right}, {"bottom", Pin::Bottom}, {"top", Pin::Top}, {"center", Pin::None}};
constexpr std::pair<std::string_view, Arrange> kArrangements[] = {
    {"row", Arrange::Row}, {"column", Arrange::Column}, {"grid", Arrange::Grid}};
constexpr std::pair<std::string_view, ProgressBar::Edge> kFirstEdges[] = {
    {"left", ProgressBar::Left}, {"right", ProgressBar::Right}, {"bottom", ProgressBar::Bottom}};
constexpr std::pair<std::string_view, std::string_view> kFonts[] = {{"plain", Font::plain}, {"brush", Font::brush}};
constexpr std::pair<std::string_view, Blend> kBlends[] = {{"normal", Blend::Normal}, {"add", Blend::Additive}};
constexpr std::pair<std::string_view, BesideList> kBesideListPurposes[] = {
    {"no", BesideList::No}, {"empty", BesideList::Empty}, {"rest", BesideList::Rest}, {"behind", BesideList::Behind}};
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
       n.setSize(size(v, outerSize(n)));
       return true;
     },
     LayoutPhase::Size},
    {"anchor",
     [](Node& n, std::string_view v) {
       Vec2 a = v.find(',') == v.npos ? choice(v, kAnchors) : point(v);
       n.setAnchor(a.x, a.y);
       return true;
     }},
    {"scale",
     [](Node& n, std::string_view v) {  // 2: both ways; 2,1: x,y; 1|1.3: 1.3 on tall phones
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
     LayoutPhase::AfterChildren},
    {"rotation", set<&Node::setRotation, number>},
    {"z", set<&Node::setZ, wholeNumber>},
    {"hidden",
     [](Node& n, std::string_view v) {
       n.setVisible(!flag(v));
       return true;
     }},
    {"opacity", set<&Node::setOpacity, wholeNumber>},
    {"tint", set<&Node::setTint, colour>},
    {"blend", set<&Node::setBlend, oneOf<kBlends>>},
    {"clip", set<&Node::setClipsChildren, flag>},
    {"besideList", set<&Node::setBesideList, oneOf<kBesideListPurposes>>},
    {"touch", set<&Node::setTouchEnabled, flag>},
    {"reach",
     [](Node& n, std::string_view v) {  // 20x20: the touched area is this much larger than the widget
       Size s = size(v, {});
       n.setTouchMargin(s.width, s.height);
       return true;
     }},
    {"pin",
     [](Node& n, std::string_view v) {
       int edges = 0;
       while (!v.empty()) edges |= int(choice(takePart(v), kEdges));
       return n.parent() && applyTo<Panel>(*n.parent(), [&](Panel& p) { p.pin(n, edges); });
     }},

    // panels
    {"alpha", set<&Panel::setBackgroundOpacity, wholeNumber>},
    {"arrange",
     [](Node& n, std::string_view v) {  // how[,gap[,padding]]
       const Arrange how = choice(takePart(v), kArrangements);
       const float gap = v.empty() ? 0 : number(takePart(v));
       return applyTo<Panel>(n, [&](Panel& p) { p.arrange(how, gap, v.empty() ? 0 : number(v)); });
     },
     LayoutPhase::AfterChildren},

    // pictures
    {"picture",
     [](Node& n, std::string_view v) {
       return applyTo<Button>(n, [&](Button& b) { b.setPictures(picture(v)); }) ||
              applyTo<CheckBox>(n, [&](CheckBox& c) { c.setPictures(picture(v), c.onPicture()); }) ||
              applyTo<Sprite>(n, [&](Sprite& s) { s.setFrame(picture(v)); });
     },
     LayoutPhase::BeforeSize},
    {"pressed",
     [](Node& n, std::string_view v) {
       return applyTo<Button>(n, [&](Button& b) { b.setPictures(b.picture(), picture(v)); });
     }},
    {"on",
     [](Node& n, std::string_view v) {
       return applyTo<CheckBox>(n, [&](CheckBox& c) { c.setPictures(c.offPicture(), picture(v)); });
     }},
    {"selected", set<&CheckBox::setSelected, flag>},
    {"cover",
     [](Node& n, std::string_view v) {
       return applyTo<Sprite>(n, [&](Sprite& s) { s.cover(size(v, outerSize(n))); });
     },
     LayoutPhase::Size},
    {"caps", set<&Sprite::setCaps, insets>},  // edges that keep their size when the picture is stretched
    {"flip",
     [](Node& n, std::string_view v) {
       if (v != "x" && v != "y" && v != "xy") throw BadValue{"x, y or xy is needed"};
       return applyTo<Sprite>(n, [&](Sprite& s) { s.setFlipped(v[0] == 'x', v.back() == 'y'); });
     }},
    {"percent", setAny<set<&ProgressBar::setPercent, number>, set<&Dial::setPercent, number>>},
    {"from", set<&ProgressBar::setFirstEdge, oneOf<kFirstEdges>>},
    {"clockwise", set<&Dial::setClockwise, flag>},

    // texts
    {"text",
     setAny<set<&Text::setText, plainText>, set<&EditBox::setText, plainText>, set<&DigitLabel::setText, plainText>>},
    {"fontSize", setAny<set<&Text::setFontSize, number>, set<&EditBox::setFontSize, number>>},
    {"font", set<&Text::setFont, oneOf<kFonts>>},
    {"color",
     [](Node& n, std::string_view v) {
       Color c = colour(v);
       return applyTo<Text>(n, [c](Text& t) { t.setOwnColor(c); }) ||
              applyTo<EditBox>(n, [c](EditBox& e) { e.setColor(c); }) ||
              applyTo<Panel>(n, [c](Panel& p) { p.setBackground(c, 255); });
     },
     LayoutPhase::Size},  // before "alpha", since this makes a panel opaque
    {"outline",
     [](Node& n, std::string_view v) {  // colour[,width]
       Color c = colour(takePart(v));
       return applyTo<Text>(n, [&](Text& t) { t.setOutline(c, v.empty() ? 2 : number(v)); });
     }},
    {"align", set<&Text::setAlign, oneOf<kAlignments>>},
    {"maxWidth", set<&Text::setMaxWidth, number>},
    {"placeholder", set<&EditBox::setPlaceholder, plainText>},
    {"maxLength", set<&EditBox::setMaxLength, wholeNumber>},
    {"digits",
     [](Node& n, std::string_view v) {  // picture,34x46[,first character]
       std::string_view name = takePart(v);
       std::string_view cell = takePart(v);
       const char first = v.empty() ? '0' : v[0];
       return applyTo<DigitLabel>(n, [&](DigitLabel& d) { d.setStrip(picture(name), size(cell, {}), first); });
     }},

    // what scrolls
    {"direction", set<&ScrollView::setDirection, oneOf<kDirections>>, LayoutPhase::BeforeSize},
    {"inner",
     [](Node& n, std::string_view v) {
       return applyTo<ScrollView>(n, [&](ScrollView& s) { s.setInnerSize(size(v, s.size())); });
     }},
    {"bounce", set<&ScrollView::setBounce, flag>},
    {"margin", set<&ListView::setMargin, number>},
    {"fitPopup", set<&ListView::setFitPopup, oneOf<kPopupFits>>},

    // what moves by itself
    {"effect", set<&Effect::load, plainText>, LayoutPhase::BeforeSize},
    {"calls", set<&Effect::setPassesMarksOn, flag>},
    {"particles", set<&Particles::load, plainText>, LayoutPhase::BeforeSize},
    {"frames",
     [](Node& n, std::string_view v) {  // clip[,seconds each]
       std::vector<Frame> frames = clipFrames(takePart(v));
       const float secondsEach = v.empty() ? 0.04f : number(v);
       return applyTo<Sprite>(
           n, [&](Sprite& s) { s.run(act::forever(act::frames(std::move(frames), secondsEach))); });
     },
     LayoutPhase::BeforeSize},
    {"skeleton",
     [](Node& n, std::string_view v) {  // folder[,animation]
       std::string folder(takePart(v));
       return applyTo<Skeleton>(n, [&](Skeleton& s) {
         constexpr bool loop = true;
         s.setData(SkeletonData::load(folder));
         s.play(v.empty() ? "wait" : v, loop);
       });
     },
     LayoutPhase::BeforeSize},

    // timelines: words that Timeline reads by itself, and that no widget has
    {"ease", [](Node&, std::string_view) { return false; }},
    {"call", [](Node&, std::string_view) { return false; }},
    {"loop", [](Node&, std::string_view) { return false; }},
};

}  // namespace

const LayoutPropertyKind* LayoutPropertyKind::find(std::string_view key) {
  static const auto byKey = [] {
    std::map<std::string_view, const LayoutPropertyKind*> all;
    for (auto& property : kProperties) all[property.key] = &property;
    return all;
  }();
  auto found = byKey.find(key);
  return found == byKey.end() ? nullptr : found->second;
}
