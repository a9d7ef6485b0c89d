// Four numbers that are worked out together, above all a colour's red, green, blue and opacity.
#pragma once
#include <cstdint>

using Channels = float __attribute__((vector_size(16)));
using Numbers = int __attribute__((vector_size(16)));
using Bytes = uint8_t __attribute__((vector_size(4)));
