#include "platform/core/clock.h"

#include <chrono>
#include <cmath>
#include <ctime>

namespace {
using std::chrono::duration;
const auto start = std::chrono::steady_clock::now();
bool byHand = false;
double handStart = 0, handTime = 0;
}  // namespace

double Clock::wall() {
  if (byHand) return handStart + handTime;
  return duration<double>(std::chrono::system_clock::now().time_since_epoch()).count();
}
int64_t Clock::now() { return int64_t(std::floor(wall())); }
double Clock::seconds() {
  return byHand ? handTime : duration<double>(std::chrono::steady_clock::now() - start).count();
}
double Clock::processor() { return byHand ? handTime : double(std::clock()) / CLOCKS_PER_SEC; }

void Clock::stepByHand(int64_t unixStart) {
  byHand = true;
  handStart = double(unixStart);
  handTime = 0;
}
void Clock::step(double seconds) { handTime += seconds; }
bool Clock::steppedByHand() { return byHand; }
