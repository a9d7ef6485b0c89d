// MP3 recordings.
#pragma once
#include <string>
#include <string_view>

// The sound of an MP3 file without its tags. Empty when it is no such file, or would play longer than that many seconds.
// The device's mixer opens files whole and knows many kinds, so a few bytes from a stranger may ask for gigabytes.
std::string readMp3(std::string_view file, double longest);
