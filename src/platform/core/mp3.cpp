#include "platform/core/mp3.h"

#include <cstdint>

namespace {

struct Mp3Frame {
  size_t bytes = 0;
  double seconds = 0;
};

// The piece of sound that begins here, nothing if none does.
Mp3Frame frameAt(std::string_view rest) {
  constexpr int rates[] = {44100, 48000, 32000};  // samples a second
  constexpr int kilobits[][16] = {{0, 8, 16, 24, 32, 40, 48, 56, 64, 80, 96, 112, 128, 144, 160, 0},
                                  {0, 32, 40, 48, 56, 64, 80, 96, 112, 128, 160, 192, 224, 256, 320, 0}};
  auto byte = [&](size_t at) { return uint8_t(rest[at]); };
  if (rest.size() < 4 || byte(0) != 0xff || (byte(1) & 0xe6) != 0xe2) return {};  // the third layer of a sound stream

  int version = byte(1) >> 3 & 3;  // 3: MPEG 1, 2: MPEG 2, 0: MPEG 2.5
  int rateNumber = byte(2) >> 2 & 3;
  bool isMpeg1 = version == 3;              // the others have half the sound, at half the rate or a quarter of it
  constexpr int halvings[] = {2, 0, 1, 0};  // of the rate, by version
  int bitRate = kilobits[isMpeg1][byte(2) >> 4];
  if (version == 1 || rateNumber == 3 || bitRate == 0) return {};  // the format gives these no meaning

  int sampleRate = rates[rateNumber] >> halvings[version];
  int samples = isMpeg1 ? 1152 : 576;
  const size_t padding = byte(2) >> 1 & 1;
  size_t bytes = size_t(samples / 8 * bitRate * 1000 / sampleRate) + padding;
  return bytes <= rest.size() ? Mp3Frame{bytes, double(samples) / sampleRate} : Mp3Frame();
}

// The length of a tag in front, which is written in four times seven bits.
size_t tagSize(std::string_view file) {
  constexpr size_t head = 10;
  if (file.size() < head || !file.starts_with("ID3")) return 0;
  size_t size = 0;
  for (size_t i = 6; i < head; ++i) size = size << 7 | (uint8_t(file[i]) & 0x7f);
  return std::min(file.size(), head + size);
}

}  // namespace

std::string soundOfMp3(std::string_view file, double longest) {
  file.remove_prefix(tagSize(file));
  size_t end = 0;
  double seconds = 0;
  for (Mp3Frame f = frameAt(file); f.bytes > 0; f = frameAt(file.substr(end))) {
    end += f.bytes;
    seconds += f.seconds;
  }
  return std::string(seconds > longest ? "" : file.substr(0, end));
}
