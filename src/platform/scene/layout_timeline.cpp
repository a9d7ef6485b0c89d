// Timelines of a layout file, as actions of the widgets that they move.
#include <optional>

#include "platform/scene/action.h"
#include "platform/scene/layout.h"
#include "platform/scene/layout_file.h"
#include "platform/scene/layout_property.h"
#include "platform/scene/layout_value.h"

using namespace layout;

namespace {

int tagOf(std::string_view timeline) { return int(std::hash<std::string_view>{}(timeline)&0x3fffffff) | 0x40000000; }

const LayoutElement* find(const LayoutFile* file, std::string_view timeline) {
  if (file)
    for (auto& e : file->elements)
      if (e.kind == "timeline" && e.name == timeline) return &e;
  return nullptr;
}

constexpr std::pair<std::string_view, act::Curve> curves[] = {
    {"sineIn", act::Curve::SineIn},   {"sineOut", act::Curve::SineOut}, {"sineInOut", act::Curve::SineInOut},
    {"backOut", act::Curve::BackOut}, {"in", act::Curve::In},           {"out", act::Curve::Out}};

ActionPtr change(Node& n, std::string_view key, std::string_view v, float seconds) {
  if (key == "at") return act::moveTo(seconds, place(v, n));
  if (key == "scale") {
    Vec2 s = v.find(',') == v.npos ? Vec2{number(v), number(v)} : point(v);
    return act::scaleTo(seconds, s.x, s.y);
  }
  if (key == "rotation") return act::rotateTo(seconds, number(v));
  if (key == "opacity") return act::fadeTo(seconds, whole(v));
  if (key == "tint") return act::tintTo(seconds, colour(v));
  if (key == "hidden") return act::sequence(act::delay(seconds), flag(v) ? act::hide() : act::show());
  throw BadValue{std::string(key) + ": does not change over time"};
}

// One property of one widget.
struct Track {
  Node* node;
  const LayoutPropertyKind* property;
  float reached = 0;
  std::vector<ActionPtr> steps = {};
};

class Tracks {
 public:
  Tracks(const LayoutFile& file, const LayoutElement& timeline, Node& root) {
    for (auto& line : timeline.children) {
      try {
        add(line, root);
      } catch (const BadValue& bad) {
        file.fault(line.line, bad.why);
      }
    }
  }

  float end() const {
    float last = 0;
    for (auto& t : all) last = std::max(last, t.reached);
    return last;
  }
  std::vector<Track> all;

 private:
  void add(const LayoutElement& line, Node& root) {
    Node* node = root.lookUp(line.kind);
    if (!node) throw BadValue{"no widget " + line.kind};
    float time = number(line.name);
    std::optional<act::Curve> curve;
    for (auto& p : line.properties)
      if (p.kind->key == "ease") curve = choice(p.value, curves);
    for (auto& p : line.properties) {
      if (p.kind->key == "ease") continue;
      Track& track = trackOf(*node, p.kind);
      if (time < track.reached) throw BadValue{"goes back in time"};
      ActionPtr step = change(*node, p.kind->key, p.value, time - track.reached);
      track.steps.push_back(curve ? act::ease(*curve, std::move(step)) : std::move(step));
      track.reached = time;
    }
  }
  Track& trackOf(Node& node, const LayoutPropertyKind* property) {
    for (Track& t : all)
      if (t.node == &node && t.property == property) return t;
    return all.emplace_back(Track{&node, property});
  }
};

}  // namespace

bool Layout::play(Node& root, std::string_view name, const Handler<void()>& done) {
  const LayoutFile* file = LayoutFile::read(root.name());
  const LayoutElement* timeline = find(file, name);
  if (!timeline) return false;
  stop(root, name);
  Tracks tracks(*file, *timeline, root);
  float end = tracks.end();
  bool loops = !timeline->properties.empty() && timeline->properties[0].kind->key == "loop";
  bool told = loops;
  for (Track& track : tracks.all) {
    track.steps.push_back(act::delay(end - track.reached));
    if (!std::exchange(told, true)) track.steps.push_back(act::call(done));
    ActionPtr all = act::sequence(std::move(track.steps));
    track.node->run(loops ? act::forever(std::move(all)) : std::move(all), tagOf(name));
  }
  return true;
}

void Layout::stop(Node& root, std::string_view name) {
  if (const LayoutElement* timeline = find(LayoutFile::read(root.name()), name))
    for (auto& line : timeline->children)
      if (Node* node = root.lookUp(line.kind)) node->stopActions(tagOf(name));
}
