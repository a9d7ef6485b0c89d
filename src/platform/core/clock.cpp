#include "platform/core/clock.h"

#include <algorithm>
#include <array>
#include <chrono>
#include <cmath>
#include <ctime>
#include <utility>

namespace {
double timeOf(clockid_t clock) {
  timespec time{};
  clock_gettime(clock, &time);
  return double(time.tv_sec) + double(time.tv_nsec) / 1e9;
}

// A clock that never jumps, and goes on while the device sleeps.
double steady() {
#ifdef CLOCK_BOOTTIME
  return timeOf(CLOCK_BOOTTIME);
#else
  return timeOf(CLOCK_MONOTONIC);  // Apple's monotonic clock goes on by itself
#endif
}

const double kStart = steady();
const double kStartTime = std::chrono::duration<double>(std::chrono::system_clock::now().time_since_epoch()).count();

// While the clock is stepped by hand: the Unix time at which it began, and the seconds since then.
bool byHand = false;
double handStart = 0, handTime = 0;

constexpr double kLeastLimit = 0.1, kMostLimit = 0.25;  // s

double awayBeforeLast = 0, awayBefore = 0;  // secondsAway() when the last frame and this one began
double lastFrame = 0;                       // when this one began
std::array<double, 3> lengths{};            // of the last whole frames in seconds, the latest one first

// How many seconds a frame counts at most, by the lengths of the two before it.
double limitAfter(double one, double other) { return std::clamp(std::min(one, other), kLeastLimit, kMostLimit); }
}  // namespace

double Clock::preciseNow() {
  if (byHand) return handStart + handTime;
  return kStartTime + steady() - kStart;
}

int64_t Clock::now() { return int64_t(std::floor(preciseNow())); }

double Clock::seconds() {
  if (!byHand) return steady() - kStart;
  constexpr double readingTime = 1e-9;
  handTime += readingTime;
  return handTime;
}

double Clock::frameLimit() { return limitAfter(lengths[1], lengths[2]); }  // of the last whole frame, lengths[0]

double Clock::secondsAway() {
  const double sinceFrame = seconds() - lastFrame;
  return awayBefore + std::max(0., sinceFrame - limitAfter(lengths[0], lengths[1]));
}

double Clock::secondsAwayBeforeLastFrame() { return awayBeforeLast; }

void Clock::beginFrame() {
  awayBeforeLast = std::exchange(awayBefore, secondsAway());
  lengths = {seconds() - lastFrame, lengths[0], lengths[1]};
  lastFrame = seconds();
}

// std::clock() runs over after 36 minutes on phones of 32 bits.
double Clock::processorTime() { return byHand ? handTime : timeOf(CLOCK_PROCESS_CPUTIME_ID); }

void Clock::stepByHand(int64_t unixStart) {
  byHand = true;
  handStart = double(unixStart);
  handTime = awayBeforeLast = awayBefore = lastFrame = 0;
  lengths = {};
}

void Clock::step(double seconds) { handTime += seconds; }
bool Clock::steppedByHand() { return byHand; }
