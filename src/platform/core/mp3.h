// MP3 recordings.
#pragma once
#include <string>
#include <string_view>

// The sound of an MP3 file without its tags. Empty when it is no MP3 file, or plays for more than `longest` seconds.
// Unchecked, a few bytes from a stranger could take gigabytes: the device's mixer unpacks whole files of many kinds.
std::string soundOfMp3(std::string_view file, double longest);
