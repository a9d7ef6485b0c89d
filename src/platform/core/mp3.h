// MP3 recordings.
#pragma once
#include <string>
#include <string_view>

// The sound of an MP3 file without its tags. Empty when it is no MP3 file, or plays for more than `longest` seconds.
// The device's mixer unpacks whole files of many kinds into memory: without this check, a few bytes from another player
// could fill gigabytes.
std::string soundOfMp3(std::string_view file, double longest);
