#include "platform/core/clock.h"

#include <algorithm>
#include <array>
#include <chrono>
#include <cmath>
#include <ctime>

namespace {
double timeOf(clockid_t clock) {
  timespec time{};
  clock_gettime(clock, &time);
  return double(time.tv_sec) + double(time.tv_nsec) / 1e9;
}

const double kSteadyStart = Clock::steady();
const double kUnixStart = std::chrono::duration<double>(std::chrono::system_clock::now().time_since_epoch()).count();

// While the clock is stepped by hand: the Unix time at which it began, and the seconds since then.
bool isByHand = false;
double handStart = 0, handTime = 0;

constexpr double kLeastLimit = 0.1, kMostLimit = 0.25;  // s

double awayAtLastFrame = 0, awayAtThisFrame = 0;  // secondsAway() when the frame before this one began, and this one
double frameBegin = 0;                            // when this frame began
std::array<double, 3> frameLengths{};             // of the frames before this one in seconds, the latest one first

// How many seconds a frame counts at most, by the lengths of the two before it.
double limitAfter(double last, double secondLast) {
  return std::clamp(std::min(last, secondLast), kLeastLimit, kMostLimit);
}
}  // namespace

double Clock::steady() {
#ifdef CLOCK_BOOTTIME
  return timeOf(CLOCK_BOOTTIME);
#else
  return timeOf(CLOCK_MONOTONIC);  // Apple's monotonic clock goes on by itself
#endif
}

double Clock::preciseNow() {
  if (isByHand) return handStart + handTime;
  return kUnixStart + steady() - kSteadyStart;
}

int64_t Clock::now() { return int64_t(std::floor(preciseNow())); }

double Clock::seconds() {
  if (!isByHand) return steady() - kSteadyStart;
  constexpr double readingTime = 1e-9;
  handTime += readingTime;
  return handTime;
}

// The limit of the frame before this one: its own length is frameLengths[0].
double Clock::frameLimit() { return limitAfter(frameLengths[1], frameLengths[2]); }

double Clock::secondsAway() {
  const double sinceFrame = seconds() - frameBegin;
  return awayAtThisFrame + std::max(0., sinceFrame - limitAfter(frameLengths[0], frameLengths[1]));
}

double Clock::secondsAwayBeforeLastFrame() { return awayAtLastFrame; }

void Clock::beginFrame() {
  const double away = secondsAway();  // counts from this frame's values, so it is read before they change
  awayAtLastFrame = awayAtThisFrame;
  awayAtThisFrame = away;
  frameLengths = {seconds() - frameBegin, frameLengths[0], frameLengths[1]};
  frameBegin = seconds();
}

// std::clock() runs over after 36 minutes on phones of 32 bits.
double Clock::processorTime() { return isByHand ? handTime : timeOf(CLOCK_PROCESS_CPUTIME_ID); }
double Clock::threadTime() { return timeOf(CLOCK_THREAD_CPUTIME_ID); }

void Clock::stepByHand(int64_t unixStart) {
  isByHand = true;
  handStart = double(unixStart);
  handTime = awayAtLastFrame = awayAtThisFrame = frameBegin = 0;
  frameLengths = {};
}

void Clock::step(double seconds) { handTime += seconds; }
bool Clock::steppedByHand() { return isByHand; }
