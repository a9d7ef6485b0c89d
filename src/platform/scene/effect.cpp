#include "platform/scene/effect.h"

#include <map>
#include <sstream>

#include "platform/core/fault.h"
#include "platform/core/files.h"
#include "platform/core/log.h"
#include "platform/core/until_restart.h"
#include "platform/scene/action.h"
#include "platform/scene/layout.h"
#include "platform/scene/layout_file.h"
#include "platform/scene/particles.h"

namespace {

constexpr int kMostInside = 500;      // effects that may lie in one
constexpr float kTimeOfAMark = 0.3f;  // s from one to the next, in an effect without a file
constexpr bool kOnce = false;         // for runMarks(): the marks don't come again

// The marks that screens wait for, by effect.
struct KnownMarks {
  std::map<std::string, std::vector<std::string>, std::less<>> of;
  KnownMarks() {
    std::istringstream text(Files::read("effect/marks.txt"));
    for (std::string line; std::getline(text, line);) {
      std::istringstream words(line.substr(0, line.find('#')));
      std::string name;
      if (words >> name)
        for (std::string mark; words >> mark;) of[name].push_back(mark);
    }
  }
};
UntilRestart<KnownMarks> known;

std::vector<std::string> knownMarks(const std::string& effect) {
  auto needed = known->of.find(effect);
  return needed == known->of.end() ? std::vector<std::string>() : needed->second;
}

template <class F>
void forBranch(Node& node, const F& f) {
  f(node);
  for (auto& child : node.children()) forBranch(*child, f);
}

template <class F>
void forParticles(Node& node, const F& f) {
  forBranch(node, [&](Node& n) {
    if (auto* particles = dynamic_cast<Particles*>(&n)) f(*particles);
  });
}

}  // namespace

std::shared_ptr<Node> Effect::copy() const { return std::shared_ptr<Node>(new Effect(*this)); }

const LayoutFile* Effect::file(std::string_view name) {
  return LayoutFile::at("effect/" + std::string(name) + ".effect");
}

const std::vector<std::string>& Effect::textures(std::string_view name) { return Layout::textures(file(name)); }

void Effect::load(std::string_view name) {
  // The effects being built, outermost first, and how many lie in the outermost one.
  static std::vector<std::string_view> open;
  static int inside;

  removeChildren();
  effect_ = name;
  if (name.empty()) return;
  if (open.empty()) inside = 0;

  const LayoutFile* lines = file(name);
  // `lines` isn't null here: an effect that has others inside has a file.
  if (std::find(open.begin(), open.end(), name) != open.end()) return lines->fault(1, "an effect inside itself");
  if (++inside == kMostInside) reportFault("too many effects inside " + std::string(open[0]));
  if (inside >= kMostInside) return;

  open.push_back(effect_);
  if (lines) {
    for (auto& element : lines->elements)
      if (element.kind != "timeline") Layout::add(*this, *lines, element);
  }
  open.pop_back();
  start();
}

void Effect::start() {
  const LayoutFile* lines = file(effect_);
  marks_.clear();
  missing_.clear();
  end_ = 0;

  if (!lines) {
    logger::info("没有特效文件：{}", effect_);
    return runOneByOne(knownMarks(effect_));
  }

  forBranch(*this, [this](Node& node) {
    auto* inside = dynamic_cast<Effect*>(&node);
    if (!inside || inside == this) return;
    end_ = std::max(end_, inside->end_);
    if (inside->passesMarksOn_) marks_.insert(marks_.end(), inside->marks_.begin(), inside->marks_.end());
  });

  for (auto& element : lines->elements) {
    if (element.kind != "timeline") continue;
    Timeline timeline(*lines, element, *this);
    timeline.run();
    end_ = std::max(end_, timeline.duration());
    if (!timeline.marks().empty()) runMarks(timeline.marks(), timeline.duration(), timeline.loops());
  }
}

void Effect::runOneByOne(const std::vector<std::string>& names) {
  std::vector<Timeline::Mark> marks;
  for (const std::string& name : names) marks.push_back({kTimeOfAMark * float(marks.size() + 1), name});
  float end = kTimeOfAMark * float(marks.size() + 1);
  marks.push_back({end, "complete"});
  runMarks(marks, end, kOnce);
}

// Marks run on a node of their own: the caller may stop what runs on the effect.
void Effect::runMarks(const std::vector<Timeline::Mark>& marks, float duration, bool loops) {
  Node* node = &add<Node>();
  for (auto& [time, name] : marks) marks_.push_back(name);

  std::vector<ActionPtr> steps;
  float reached = 0;
  for (auto& [time, name] : marks) {
    steps.push_back(act::delay(time - reached));
    steps.push_back(act::call(handler(node, [node, mark = name] {
      if (node->parent()) static_cast<Effect*>(node->parent())->reach(mark);
    })));
    reached = time;
  }
  steps.push_back(act::delay(duration - reached));

  ActionPtr all = act::sequence(std::move(steps));
  node->run(loops ? act::forever(std::move(all)) : std::move(all));
}

void Effect::onMark(std::string_view mark, const Handler<void()>& call) {
  for (auto& [awaited, before] : calls_) {
    if (awaited == mark) {
      before = call;
      return;
    }
  }
  calls_.emplace_back(mark, call);
  if (!effect_.empty()) provide(mark);
}

void Effect::provide(std::string_view mark) {
  auto needed = std::max<ptrdiff_t>(1, std::ranges::count(knownMarks(effect_), mark));
  ptrdiff_t missing = needed - std::ranges::count(marks_, mark);
  if (missing <= 0) return;
  reportFault("effect/" + effect_ + ".effect doesn't call " + std::string(mark));
  if (mark != "complete") missing_.insert(missing_.end(), size_t(missing), std::string(mark));
  if (std::ranges::count(marks_, "complete") == 0) runMarks({{end_, "complete"}}, end_, kOnce);
}

void Effect::reach(const std::string& mark) {
  if (mark == "complete" && !missing_.empty()) return runOneByOne(std::exchange(missing_, {}));
  for (auto& [awaited, call] : std::vector(calls_))
    if (awaited == mark) call();
  if (!passesMarksOn_) return;
  for (Node* outer = parent(); outer; outer = outer->parent())
    if (auto* effect = dynamic_cast<Effect*>(outer)) return effect->reach(mark);
}

void Effect::pauseAll() {
  forBranch(*this, [](Node& n) { n.pause(); });
}

void Effect::resumeAll() {
  if (isAtRest_) return;
  forBranch(*this, [](Node& n) { n.resume(); });
}

void Effect::setPlaying(bool on) {
  isAtRest_ = !on;
  setVisible(on);
  if (on) {
    resumeAll();
  } else {
    pauseAll();
  }
}

void Effect::setParticlesFree(bool on) {
  forParticles(*this, [on](Particles& p) { p.setFree(on); });
}

void Effect::setParticlesAdditive(bool on) {
  forParticles(*this, [on](Particles& p) { p.setAdditive(on); });
}
