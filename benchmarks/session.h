// The running client as the benchmarks play it: time is stepped, and what a frame takes is measured.
#pragma once
#include <fmt/format.h>

#include "platform/core/clock.h"
#include "platform/core/log.h"
#include "platform/scene/director.h"
#include "platform/scene/draw_list.h"
#include "platform/scene/paint/style_sheet.h"
#include "platform/scene/painted_pictures.h"
#include "platform/scene/renderer.h"
#include "play/client.h"
#include "play/play.h"

class Session {
 public:
  // Plays the steps of a scenario.
  void play(const std::string& steps) {
    if (std::string failure = player.runSteps(steps); !failure.empty()) throw std::runtime_error(failure);
  }
  // Plays a frame. Returns the seconds that the client took for it.
  double playFrame() {
    player.standIn().poll();
    const double interval = Director::frameInterval();
    const double start = Clock::threadTime();
    Clock::step(interval);
    Director::frame(interval);
    return Clock::threadTime() - start;
  }
  // The same for a frame that begins with a call, such as a tap, whose time counts, too.
  template <class Call>
  double playFrame(const Call& begin) {
    const double start = Clock::threadTime();
    begin();
    const double beginTime = Clock::threadTime() - start;
    return beginTime + playFrame();
  }
  // Plays some frames, the first of them with the call. Returns the seconds of the one that took longest.
  template <class Call = void (*)()>
  double longestFrame(int frames, const Call& begin = [] {}) {
    double longest = playFrame(begin);
    for (int i = 1; i < frames; ++i) longest = std::max(longest, playFrame());
    return longest;
  }

  // Made before `player`, whose server's world begins at this time.
  const struct Surroundings {
    Surroundings() {
      setenv("SDL_VIDEODRIVER", "offscreen", 1);
      setenv("SDL_AUDIODRIVER", "dummy", 1);
      setenv("GALLIUM_NOOP", "1", 0);  // Mesa's drivers take the commands and draw nothing
      logger::level = LogLevel::Fatal;
      setenv("TZ", "CST-8", 1);
      Clock::stepByHand(1'772'589'600);
      PaintedPictures::setPainter(paint::paintPicture);  // not the tests', which reads what others have painted
      if (Director::isOpen()) Director::close();         // another benchmark's
    }
  } surroundings;
  Play player;
  const DrawList& drawList = Director::drawList();
};
