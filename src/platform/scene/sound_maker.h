// Composes short pieces of music and sounds for names that have no file: plucked strings in a pentatonic scale, bells,
// drums.
#pragma once
#include <string>
#include <string_view>

// The bytes of a WAV file; none for an unknown name. Music can be repeated without a seam.
std::string composeSound(std::string_view name);
