#include "platform/scene/effect.h"

#include <map>
#include <sstream>

#include "platform/core/fault.h"
#include "platform/core/files.h"
#include "platform/core/until_restart.h"
#include "platform/scene/action.h"
#include "platform/scene/layout.h"
#include "platform/scene/layout_file.h"
#include "platform/scene/particles.h"

namespace {

constexpr int kMostInside = 500;              // effects that may lie in one
constexpr float kSecondsBetweenMarks = 0.3f;  // in an effect without a file
constexpr bool kOnce = false;                 // for runMarks(): the marks don't come again

// The marks that screens wait for, from effect/marks.txt.
struct AwaitedMarks {
  std::map<std::string, std::vector<std::string>, std::less<>> byEffect;
  AwaitedMarks() {
    std::istringstream text(Files::read("effect/marks.txt"));
    for (std::string line; std::getline(text, line);) {
      std::istringstream words(line.substr(0, line.find('#')));
      std::string effect;
      if (words >> effect)
        for (std::string mark; words >> mark;) byEffect[effect].push_back(mark);
    }
  }
};
UntilRestart<AwaitedMarks> awaitedMarks;

std::vector<std::string> awaitedMarksOf(const std::string& effect) {
  auto marks = awaitedMarks->byEffect.find(effect);
  return marks == awaitedMarks->byEffect.end() ? std::vector<std::string>() : marks->second;
}

template <class Call>
void forEachInBranch(Node& node, const Call& call) {
  call(node);
  for (auto& child : node.children()) forEachInBranch(*child, call);
}

template <class Call>
void forEachParticles(Node& root, const Call& call) {
  forEachInBranch(root, [&](Node& node) {
    if (auto* particles = dynamic_cast<Particles*>(&node)) call(*particles);
  });
}

}  // namespace

std::shared_ptr<Node> Effect::copyWithoutChildren() const { return std::shared_ptr<Node>(new Effect(*this)); }

const LayoutFile* Effect::file(std::string_view name) {
  return LayoutFile::at("effect/" + std::string(name) + ".effect");
}

const std::vector<std::string>& Effect::textures(std::string_view name) { return Layout::textures(file(name)); }

void Effect::load(std::string_view name) {
  // The effects being built, outermost first, and how many lie in the outermost one, itself included.
  static std::vector<std::string_view> beingBuilt;
  static int countInside;

  removeChildren();
  effectName_ = name;
  if (name.empty()) return;
  if (beingBuilt.empty()) countInside = 0;

  const LayoutFile* layout = file(name);
  const bool isInsideItself = std::find(beingBuilt.begin(), beingBuilt.end(), name) != beingBuilt.end();
  if (isInsideItself) return layout->fault(1, "an effect inside itself");  // it has a file, or nothing would lie in it
  ++countInside;
  if (countInside == kMostInside) reportFault("too many effects inside " + std::string(beingBuilt[0]));
  if (countInside >= kMostInside) return;

  beingBuilt.push_back(effectName_);
  if (layout) {
    for (auto& element : layout->elements)
      if (element.kind != "timeline") Layout::add(*this, *layout, element);
  }
  beingBuilt.pop_back();
  start();
}

void Effect::start() {
  const LayoutFile* layout = file(effectName_);
  marks_.clear();
  missingMarks_.clear();
  duration_ = 0;

  if (!layout) {
    reportFault("no file effect/" + effectName_ + ".effect");
    return runMarksEvenly(awaitedMarksOf(effectName_));
  }

  forEachInBranch(*this, [this](Node& node) {
    auto* inside = dynamic_cast<Effect*>(&node);
    if (!inside || inside == this) return;
    duration_ = std::max(duration_, inside->duration_);
    if (inside->passesMarksOn_) marks_.insert(marks_.end(), inside->marks_.begin(), inside->marks_.end());
  });

  for (auto& element : layout->elements) {
    if (element.kind != "timeline") continue;
    Timeline timeline(*layout, element, *this);
    timeline.run();
    duration_ = std::max(duration_, timeline.duration());
    if (!timeline.marks().empty()) runMarks(timeline.marks(), timeline.duration(), timeline.loops());
  }
}

void Effect::runMarksEvenly(const std::vector<std::string>& names) {
  std::vector<Timeline::Mark> marks;
  for (const std::string& name : names) marks.push_back({kSecondsBetweenMarks * float(marks.size() + 1), name});
  const float end = kSecondsBetweenMarks * float(marks.size() + 1);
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
      if (node->parent()) static_cast<Effect*>(node->parent())->onReached(mark);
    })));
    reached = time;
  }
  steps.push_back(act::delay(duration - reached));

  ActionPtr all = act::sequence(std::move(steps));
  node->run(loops ? act::forever(std::move(all)) : std::move(all));
}

void Effect::onMark(std::string_view mark, const Handler<void()>& call) {
  for (auto& [awaited, oldCall] : calls_) {
    if (awaited == mark) {
      oldCall = call;
      return;
    }
  }
  calls_.emplace_back(mark, call);
  if (!effectName_.empty()) provideIfMissing(mark);
}

void Effect::provideIfMissing(std::string_view mark) {
  const auto needed = std::max<ptrdiff_t>(1, std::ranges::count(awaitedMarksOf(effectName_), mark));
  const ptrdiff_t missing = needed - std::ranges::count(marks_, mark);
  if (missing <= 0) return;
  reportFault("effect/" + effectName_ + ".effect doesn't call " + std::string(mark));
  if (mark != "complete") missingMarks_.insert(missingMarks_.end(), size_t(missing), std::string(mark));
  if (std::ranges::count(marks_, "complete") == 0) runMarks({{duration_, "complete"}}, duration_, kOnce);
}

void Effect::onReached(const std::string& mark) {
  if (mark == "complete" && !missingMarks_.empty()) {
    const std::vector<std::string> missing = std::exchange(missingMarks_, {});
    return runMarksEvenly(missing);
  }
  for (auto& [awaited, call] : std::vector(calls_))  // a copy, since a call may add another one
    if (awaited == mark) call();
  if (!passesMarksOn_) return;
  for (Node* outer = parent(); outer; outer = outer->parent())
    if (auto* effect = dynamic_cast<Effect*>(outer)) return effect->onReached(mark);
}

void Effect::pauseAll() {
  forEachInBranch(*this, [](Node& node) { node.pause(); });
}

void Effect::resumeAll() {
  if (isAtRest_) return;
  forEachInBranch(*this, [](Node& node) { node.resume(); });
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
  forEachParticles(*this, [on](Particles& particles) { particles.setFree(on); });
}

void Effect::setParticlesAdditive(bool on) {
  forEachParticles(*this, [on](Particles& particles) { particles.setAdditive(on); });
}
