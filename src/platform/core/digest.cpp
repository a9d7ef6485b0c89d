#include "platform/core/digest.h"

#include <fmt/format.h>
#include <openssl/evp.h>
#include <xxhash.h>

std::string calcMD5(std::string_view text) {
  unsigned char digest[EVP_MAX_MD_SIZE];
  unsigned size = 0;
  EVP_Digest(text.data(), text.size(), digest, &size, EVP_md5(), nullptr);
  std::string digits;
  for (unsigned i = 0; i < size; ++i) digits += fmt::format("{:02x}", digest[i]);
  return digits;
}

uint32_t calcXXHash(std::string_view text, uint32_t seed) { return XXH32(text.data(), text.size(), seed); }

std::string base64Decode(std::string_view text) {
  constexpr std::string_view digits = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
  std::string bytes;
  uint32_t bits = 0;
  int bitCount = 0;  // of those that no byte has used yet

  for (char c : text.substr(0, text.find('='))) {
    if (c == '\n' || c == '\r') continue;
    size_t value = digits.find(c);
    if (value == digits.npos) return {};
    bits = bits << 6 | uint32_t(value);
    bitCount += 6;
    if (bitCount < 8) continue;
    bitCount -= 8;
    bytes += char(bits >> bitCount);
  }
  return bytes;
}
