#include "platform/core/mp3.h"

#include <gtest/gtest.h>

namespace {

// Frames of silence: the first is as in recorded speech and lasts 72 ms, the other as in music and lasts 26 ms.
const std::string kSpeech = "\xff\xe3\x18\xc4" + std::string(68, '\0');
const std::string kMusic = "\xff\xfb\x90\x64" + std::string(413, '\0');

constexpr double kLongest = 1;  // s

std::string repeated(int times, const std::string& frame) {
  std::string all;
  for (int i = 0; i < times; ++i) all += frame;
  return all;
}

TEST(Mp3, isReadWithoutItsTags) {
  const std::string tagInFront = std::string("ID3\x04\0\0\0\0\x01\x02", 10) + std::string(130, 'f');
  const std::string tagBehind = "TAG" + std::string(125, ' ');
  EXPECT_EQ(soundOfMp3(tagInFront + repeated(3, kSpeech) + tagBehind, kLongest), repeated(3, kSpeech));

  const std::string halfAFrame = kMusic.substr(0, 100);
  EXPECT_EQ(soundOfMp3(repeated(2, kMusic) + halfAFrame, kLongest), repeated(2, kMusic)) << "cut off";

  for (std::string other : {"", "ID3", "RIFF....WAVEfmt ", "fLaC", "\xff\xf1\x50\x80 aac", "MThd"})
    EXPECT_EQ(soundOfMp3(other, kLongest), "") << other;
}

TEST(Mp3, playsNoLongerThanAllowed) {
  EXPECT_NE(soundOfMp3(repeated(13, kSpeech), kLongest), "");
  EXPECT_EQ(soundOfMp3(repeated(14, kSpeech), kLongest), "");

  EXPECT_NE(soundOfMp3(repeated(38, kMusic), kLongest), "");
  EXPECT_EQ(soundOfMp3(repeated(39, kMusic), kLongest), "");
}

}  // namespace
