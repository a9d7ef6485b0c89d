// Short pieces of music and sounds for names that have no file yet: plucked strings in a pentatonic scale, bells, drums.
#pragma once
#include <string>
#include <string_view>

// A WAV file's bytes; empty for a name that isn't known. Music can be repeated without a seam.
std::string composeSound(std::string_view name);
