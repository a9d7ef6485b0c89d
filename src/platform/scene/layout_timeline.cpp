#include "platform/scene/layout_timeline.h"

#include <optional>

#include "platform/core/log.h"
#include "platform/scene/action.h"
#include "platform/scene/layout.h"
#include "platform/scene/layout_file.h"
#include "platform/scene/layout_property.h"
#include "platform/scene/layout_value.h"

using namespace layout;

namespace {

constexpr float kShortestLoop = 0.02f;  // s

constexpr std::pair<std::string_view, act::Curve> kCurves[] = {
    {"sineIn", act::Curve::SineIn},   {"sineOut", act::Curve::SineOut}, {"sineInOut", act::Curve::SineInOut},
    {"backOut", act::Curve::BackOut}, {"in", act::Curve::PowerIn},      {"out", act::Curve::PowerOut},
    {"hold", act::Curve::Hold}};

// Brings a property to this value.
ActionPtr changeAction(Node& node, std::string_view key, std::string_view value, float seconds) {
  if (key == "at") return act::moveTo(seconds, place(value, node));
  if (key == "scale") {
    Vec2 s = value.find(',') == value.npos ? Vec2{number(value), number(value)} : point(value);
    return act::scaleTo(seconds, s.x, s.y);
  }
  if (key == "rotation") return act::rotateTo(seconds, number(value));
  if (key == "opacity") return act::fadeTo(seconds, wholeNumber(value));
  if (key == "tint") return act::tintTo(seconds, colour(value));
  if (key == "hidden") return act::sequence(act::delay(seconds), flag(value) ? act::hide() : act::show());
  throw BadValue{std::string(key) + ": does not change over time"};
}

bool hasProperty(const LayoutElement& line, std::string_view key) {
  return std::any_of(line.properties.begin(), line.properties.end(), [=](auto& p) { return p.kind->key == key; });
}

// Far above all tags that code gives its own actions.
int tagOf(std::string_view timeline) { return int(std::hash<std::string_view>{}(timeline) & 0x3fffffff) | 0x40000000; }

const LayoutElement* findTimeline(const LayoutFile* file, std::string_view name) {
  if (file) {
    for (auto& element : file->elements)
      if (element.kind == "timeline" && element.name == name) return &element;
  }
  return nullptr;
}

}  // namespace

// How one property of one widget changes.
struct Timeline::Track {
  Node* node;
  const LayoutPropertyKind* property;
  float reached = 0;  // s; the steps so far end there
  std::vector<ActionPtr> steps = {};
};

// In "timeline loop" the word stands in the place of a name.
Timeline::Timeline(const LayoutFile& file, const LayoutElement& element, Node& root)
    : loops_(element.name == "loop" || hasProperty(element, "loop")) {
  for (auto& line : element.children) {
    try {
      add(line, root);
    } catch (const BadValue& bad) {
      file.fault(line.line, bad.why);
    }
  }
  std::stable_sort(marks_.begin(), marks_.end(), [](auto& a, auto& b) { return a.time < b.time; });
  if (loops_ && duration_ < kShortestLoop) {
    file.fault(element.line, "too short to go on for ever");
    loops_ = false;
  }
}

Timeline::~Timeline() = default;

void Timeline::add(const LayoutElement& line, Node& root) {
  float time = number(line.name);
  if (time < 0) throw BadValue{"a time before the start"};
  if (line.kind == "mark") {
    addMark(line, time);
  } else if (Node* widget = root.lookUp(line.kind)) {
    addSteps(line, time, *widget);
  } else {
    throw BadValue{"no widget " + line.kind};
  }
  duration_ = std::max(duration_, time);
}

void Timeline::addMark(const LayoutElement& line, float time) {
  for (auto& p : line.properties) {
    if (p.kind->key != "call") throw BadValue{"a mark only calls"};
    marks_.push_back({time, p.value});
  }
}

void Timeline::addSteps(const LayoutElement& line, float time, Node& widget) {
  std::optional<act::Curve> curve;
  for (auto& property : line.properties)
    if (property.kind->key == "ease") curve = choice(property.value, kCurves);

  for (auto& property : line.properties) {
    if (property.kind->key == "ease") continue;
    Track& track = findOrAddTrack(widget, property.kind);
    const float seconds = time - track.reached;
    if (seconds < 0) throw BadValue{"goes back in time"};
    ActionPtr step = changeAction(widget, property.kind->key, property.value, seconds);
    track.steps.push_back(curve ? act::ease(*curve, std::move(step)) : std::move(step));
    track.reached = time;
    if (time == 0) property.kind->set(widget, property.value);
  }
}

Timeline::Track& Timeline::findOrAddTrack(Node& node, const LayoutPropertyKind* property) {
  for (Track& track : tracks_)
    if (track.node == &node && track.property == property) return track;
  return tracks_.emplace_back(Track{&node, property});
}

Node& Timeline::firstMovedOr(Node& fallback) const { return tracks_.empty() ? fallback : *tracks_[0].node; }

void Timeline::run(int tag) {
  for (Track& track : tracks_) {
    track.steps.push_back(act::delay(duration_ - track.reached));
    ActionPtr all = act::sequence(std::move(track.steps));
    if (loops_) all = act::forever(std::move(all));
    track.node->run(std::move(all), tag);
  }
}

bool Layout::play(Node& root, std::string_view timelineName, const Handler<void()>& done) {
  const LayoutFile* file = LayoutFile::ofLayout(root.name());
  const LayoutElement* element = findTimeline(file, timelineName);
  if (!element) {
    logger::warn("布局没有动作：{} {}", root.name(), timelineName);
    return false;
  }

  stop(root, timelineName);
  Timeline timeline(*file, *element, root);
  timeline.run(tagOf(timelineName));

  if (timeline.loops()) return true;
  Node& caller = timeline.firstMovedOr(root);  // if this widget is taken away before the end, `done` isn't called
  caller.run(act::after(timeline.duration(), done), tagOf(timelineName));
  return true;
}

void Layout::stop(Node& root, std::string_view timelineName) {
  root.stopActions(tagOf(timelineName));
  const LayoutElement* timeline = findTimeline(LayoutFile::ofLayout(root.name()), timelineName);
  if (!timeline) return;
  for (auto& line : timeline->children)  // the kind of such a line is a widget's path
    if (Node* node = root.lookUp(line.kind)) node->stopActions(tagOf(timelineName));
}
