// Digests and encodings that the servers use, too.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>

std::string calcMD5(std::string_view text);  // 32 hexadecimal digits, in lower case
uint32_t calcXXHash(std::string_view text, uint32_t seed);
std::string base64Decode(std::string_view text);  // line breaks are skipped; empty when the text isn't base64
