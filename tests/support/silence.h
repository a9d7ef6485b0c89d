// A moment of silence, as phones send what a player says: an MP3 in base64.
#pragma once
#include <string>

inline const std::string kSilence = "/+MYxAAA" + std::string(88, 'A');
