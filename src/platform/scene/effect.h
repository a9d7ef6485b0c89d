// Effects: pictures, lights and particles that move by a timeline. A file like "effect/rgb-dianji.effect" is written as
// layouts are (layout.h), but places count from the effect's own:
//
//   Sprite ring picture=images/effect/ring blend=add
//   Particles sparks particles=glitter
//   Effect light effect=shared/icon tint=#80c0ff calls  # another one inside; "calls": its marks are this one's, too
//   Text nameTxt                                  # code finds it by its name
//   timeline                                      # starts by itself; "timeline loop" goes on for ever
//     ring 0   scale=0.2 opacity=255
//     ring 0.4 scale=1 opacity=0 ease=sineOut
//     mark 0.4 call=complete                      # a mark: makes the call that waits for "complete" (onMark)
//
// Screens wait for marks, and would stop if one didn't come. So an effect without a file shows nothing, but reaches the
// marks that effect/marks.txt lists for it, and then "complete". If a file lacks a mark that is waited for, that is a
// fault, and the mark comes at the effect's end.
#pragma once
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "platform/scene/layout_timeline.h"
#include "platform/scene/node.h"

class Effect : public Node {
 public:
  Effect() = default;
  explicit Effect(std::string_view name) { load(name); }

  void load(std::string_view name);
  const std::string& effectName() const { return effectName_; }
  // After load(): calls each time that the mark is reached. A later call for the same mark replaces the earlier one.
  void onMark(std::string_view mark, const Handler<void()>& call);
  // On: its marks are also marks of the effect in which it lies.
  void setPassesMarksOn(bool on) { passesMarksOn_ = on; }
  bool isAwaited() const { return !calls_.empty(); }  // code waits for one of its marks

  // Pauses the effect with all that lies in it. While an effect is out of the running scene it stands still by itself.
  void pauseAll();
  void resumeAll();
  void setPlaying(bool on);  // on: it is seen and moves; off: it is hidden and at rest
  // On: particles on their way stay where they are on the screen when the effect moves.
  void setParticlesFree(bool on);
  void setParticlesAdditive(bool on);

  static const LayoutFile* file(std::string_view name);  // null when the effect has no file
  // The texture keys of the pictures that an effect shows.
  static const std::vector<std::string>& textures(std::string_view name);

 protected:
  Effect(const Effect& other) : Node(other), effectName_(other.effectName_), passesMarksOn_(other.passesMarksOn_) {}
  std::shared_ptr<Node> copyWithoutChildren() const override;
  void onCloned(const Node&) override { load(std::string(effectName_)); }  // what runs inside is not copied

 private:
  void start();
  void runMarks(const std::vector<Timeline::Mark>& marks, float duration, bool loops);
  void onReached(const std::string& mark);
  // Reaches these marks one after another, at equal distances, and then "complete".
  void runMarksEvenly(const std::vector<std::string>& names);
  void provideIfMissing(std::string_view mark);  // makes it come at the end, if the file lacks it

  std::string effectName_;
  std::vector<std::pair<std::string, Handler<void()>>> calls_;  // by mark
  std::vector<std::string> marks_;                              // those that will come by themselves
  std::vector<std::string> missingMarks_;  // those that the file lacks: they come before "complete"
  float duration_ = 0;                     // s until all has ended, also in effects inside
  bool passesMarksOn_ = false;
  bool isAtRest_ = false;  // setPlaying(false)
};
