#include "game/chat_text.h"

#include "platform/core/until_restart.h"

namespace {

// "[1]" is the face with that picture.
std::string shown(const RichLine& line) {
  std::string all;
  for (const RichText& piece : line)
    all += piece.img.empty() ? piece.text + "|" : "[" + piece.img.substr(16, piece.img.size() - 20) + "]";
  return all;
}

struct ChatTextTest : testing::Test {
  ~ChatTextTest() override { resetServices(); }
};

TEST_F(ChatTextTest, facesStandWhereTheirCodesWere) {
  std::pair<const char*, const char*> cases[] = {
      {"", ""},
      {"大笑", "大笑|"},
      {"#大笑", "[6]"},
      {"#大笑了", "[6]了|"},
      {"大笑#大笑#PK", "大笑|[6][27]"},
      {"#PKs", "[27]s|"},
      {"#pk", "#pk|"},
      {"#", "#|"},
      {"##赞#", "#|[26]#|"},
      {"好#赞啊#abc", "好|[26]啊|#abc|"},
  };
  for (auto [text, expected] : cases) {
    RichLine line = ChatText::getChatItem(text, 0.6f);
    EXPECT_EQ(shown(line), expected);
    std::string written;
    for (const RichText& piece : line) written += piece.meaning;
    EXPECT_EQ(written, text);
  }
}

// An altered client sends whole pages: they would cover the screens of all others.
TEST_F(ChatTextTest, whatAnybodySaysIsOneLineOfItsLength) {
  EXPECT_EQ(shown(ChatText::getChatItem("满\n满\r满")), "满 满 满|");
  std::string page;
  for (int i = 0; i < 5000; ++i) page += "满";
  EXPECT_EQ(ChatText::getChatItem(page)[0].text, page.substr(0, 3 * ChatText::longest));
}

TEST_F(ChatTextTest, noticesAreReadAsData) {
  const char* notice = R"({{txt = "恭喜", color = "ff0000"}, {img = "images/faceIcon/3.png", scale = 0.5},
    {newline = 1}, {txt = '\"赵云\"', color = "#00ff00", isUnderLine = 1, data = 77}})";
  RichLine line = ChatText::getNoticeParams(notice);
  ASSERT_EQ(line.size(), 4U);
  EXPECT_EQ(line[0].color, "#ff0000");
  EXPECT_EQ(line[1].scale, 0.5f);
  EXPECT_EQ(shown(line), "恭喜|[3]\n|\"赵云\"|");
  EXPECT_TRUE(line[3].isUnderLine);
  EXPECT_EQ(line[3].meaning, "77");
  EXPECT_EQ(ChatText::getNoticeText(notice), "恭喜\"赵云\"");
  for (const char* none : {"早安", "{{txt = os.time()}}", "{{txt = 'a' .. 'b'}}", "{{txt = 'a'}} x"}) {
    EXPECT_TRUE(ChatText::getNoticeParams(none).empty()) << none;
    EXPECT_EQ(ChatText::getNoticeText(none), none);
  }
}

TEST_F(ChatTextTest, aCutLeavesNoHalfFace) {
  RichLine line = ChatText::getChatItem("一二三#大笑四五");
  EXPECT_EQ(shown(ChatText::cut(line, 4)), "一二三|[6]");
  EXPECT_EQ(shown(ChatText::cut(line, 3)), "一二三|");
  EXPECT_EQ(shown(ChatText::cut(line, 5)), "一二三|[6]四|");
  EXPECT_EQ(shown(ChatText::cut(line, 50)), shown(line));
}

}  // namespace
