#include "platform/core/mp3.h"

#include <gtest/gtest.h>

namespace {

// 72 ms of silence in 72 bytes, and 26 ms in 417.
const std::string kSpeech = "\xff\xe3\x18\xc4" + std::string(68, '\0');
const std::string kMusic = "\xff\xfb\x90\x64" + std::string(413, '\0');

std::string times(int count, const std::string& frame) {
  std::string all;
  while (count-- > 0) all += frame;
  return all;
}

TEST(Mp3, isReadWithoutItsTags) {
  const std::string front = std::string("ID3\x04\0\0\0\0\x01\x02", 10) + std::string(130, 'f');
  EXPECT_EQ(soundOfMp3(front + times(3, kSpeech) + "TAG" + std::string(125, ' '), 1), times(3, kSpeech));
  EXPECT_EQ(soundOfMp3(times(2, kMusic) + kMusic.substr(0, 100), 1), times(2, kMusic)) << "cut off";
  for (std::string other : {"", "ID3", "RIFF....WAVEfmt ", "fLaC", "\xff\xf1\x50\x80 aac", "MThd"})
    EXPECT_EQ(soundOfMp3(other, 1), "") << other;
}

TEST(Mp3, playsNoLongerThanAllowed) {
  EXPECT_NE(soundOfMp3(times(13, kSpeech), 1), "");
  EXPECT_EQ(soundOfMp3(times(14, kSpeech), 1), "");
  EXPECT_NE(soundOfMp3(times(38, kMusic), 1), "");
  EXPECT_EQ(soundOfMp3(times(39, kMusic), 1), "");
}

}  // namespace
