#include "platform/core/digest.h"

#include <gtest/gtest.h>

namespace {

TEST(Digest, isWhatOtherProgramsCompute) {
  EXPECT_EQ(calcMD5("abc"), "900150983cd24fb0d6963f7d28e17f72");
  EXPECT_EQ(calcMD5(""), "d41d8cd98f00b204e9800998ecf8427e");

  constexpr uint32_t digestOfAbc = 0x32D153FF;
  EXPECT_EQ(calcXXHash("", 0), 0x02CC5D05U);
  EXPECT_EQ(calcXXHash("abc", 0), digestOfAbc);
  EXPECT_NE(calcXXHash("abc", 1), digestOfAbc) << "with another seed";
}

TEST(Digest, base64MayHaveLineBreaksAndNonsenseIsEmpty) {
  const struct {
    const char *text, *bytes;
  } cases[] = {{"", ""},     {"YQ==", "a"},        {"YWI=", "ab"},        {"YWJj", "abc"},
               {"YQ", "a"},  {"/+8=", "\xff\xef"}, {"YW\r\nJj\n", "abc"}, {"Y W", ""},
               {"Y*==", ""}, {"三国", ""}};
  for (const auto& [text, bytes] : cases) EXPECT_EQ(base64Decode(text), bytes) << text;
}

}  // namespace
