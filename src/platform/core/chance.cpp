#include "platform/core/chance.h"

#include <random>

#include "platform/core/clock.h"
#include "platform/core/until_restart.h"

namespace {
struct Generator : std::mt19937 {
  Generator() : std::mt19937(Clock::steppedByHand() ? 1 : std::random_device{}()) {}
};
UntilRestart<Generator> generator;
}  // namespace

uint32_t Chance::operator()() const { return uint32_t((*generator)()); }
int Chance::pick(int least, int most) { return std::uniform_int_distribution(least, most)(*generator); }

float Chance::between(float least, float most) {
  return std::uniform_real_distribution<float>(least, most)(*generator);
}
