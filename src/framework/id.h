// A 64-bit id: role, legion, adviser, mail. Compared and used as a key, never calculated with.
#pragma once
#include <compare>
#include <cstdint>
#include <string>

struct Id {
  uint64_t value = 0;

  constexpr auto operator<=>(const Id&) const = default;
  constexpr uint32_t high() const { return uint32_t(value >> 32); }
  constexpr uint32_t low() const { return uint32_t(value); }

  // Zero stands for nobody and nothing: no legion, an empty slot.
  constexpr bool isZero() const { return value == 0; }
  // The sender of system notices.
  constexpr bool isGmNotice() const { return value == ~uint64_t(0); }
  // Some arena rivals and ranked names belong to no player.
  constexpr bool isNoPlayer() const { return value >> 56 == 0xFF; }

  // "high_low", as in storage keys and file names.
  std::string text() const { return std::to_string(high()) + "_" + std::to_string(low()); }
};
