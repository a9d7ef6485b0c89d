#include "platform/core/clock.h"

#include <algorithm>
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
const double start = steady();
const double startWall = std::chrono::duration<double>(std::chrono::system_clock::now().time_since_epoch()).count();
bool byHand = false;
double handStart = 0, handTime = 0;
constexpr double stall = 0.1, longestOfAll = 0.25;  // s
double awayBefore = 0, lastFrame = 0;
double longest = stall, longestBefore = stall;  // what the time since the last frame counts at most, and until then
double lengthBefore = 0;                        // of the last frame
}  // namespace

double Clock::wall() {
  if (byHand) return handStart + handTime;
  return startWall + steady() - start;
}
int64_t Clock::now() { return int64_t(std::floor(wall())); }
double Clock::seconds() { return byHand ? handTime : steady() - start; }
double Clock::away() { return awayBefore + std::max(0., seconds() - lastFrame - longest); }
double Clock::longestFrame() { return longestBefore; }
void Clock::frame() {
  awayBefore = away();
  const double length = seconds() - lastFrame, shorter = std::min(length, std::exchange(lengthBefore, length));
  longestBefore = std::exchange(longest, std::clamp(shorter, stall, longestOfAll));
  lastFrame = seconds();
}
// std::clock() runs over after 36 minutes on phones of 32 bits.
double Clock::processor() { return byHand ? handTime : timeOf(CLOCK_PROCESS_CPUTIME_ID); }

void Clock::stepByHand(int64_t unixStart) {
  byHand = true;
  handStart = double(unixStart);
  handTime = awayBefore = lastFrame = lengthBefore = 0, longest = longestBefore = stall;
}
void Clock::step(double seconds) { handTime += seconds; }
bool Clock::steppedByHand() { return byHand; }
