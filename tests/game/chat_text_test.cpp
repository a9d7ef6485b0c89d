#include "game/chat_text.h"

#include "platform/core/until_restart.h"

namespace {

// The texts and faces of a line: "大笑|[6]" is a text and the face with the picture 6.
std::string piecesOf(const RichLine& line) {
  constexpr std::string_view folder = "images/faceIcon/", ending = ".png";
  std::string pieces;
  for (const RichText& piece : line) {
    const bool isFace = !piece.img.empty();
    if (isFace) {
      pieces += "[" + piece.img.substr(folder.size(), piece.img.size() - folder.size() - ending.size()) + "]";
    } else {
      pieces += piece.text + "|";
    }
  }
  return pieces;
}

struct ChatTextTest : testing::Test {
  ~ChatTextTest() override { resetServices(); }
};

TEST_F(ChatTextTest, facesStandWhereTheirCodesWere) {
  const std::pair<const char*, const char*> textsAndPieces[] = {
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
  for (auto [text, pieces] : textsAndPieces) {
    const RichLine line = ChatText::getChatItem(text, 0.6f);
    EXPECT_EQ(piecesOf(line), pieces);

    std::string written;
    for (const RichText& piece : line) written += piece.meaning;
    EXPECT_EQ(written, text);
  }
}

// An altered client could send whole pages, which would cover the screens of all others.
TEST_F(ChatTextTest, whatAnybodySaysIsOneLineOfLimitedLength) {
  EXPECT_EQ(piecesOf(ChatText::getChatItem("满\n满\r满")), "满 满 满|");

  const std::string character = "满";
  std::string page;
  for (int i = 0; i < 5000; ++i) page += character;
  EXPECT_EQ(ChatText::getChatItem(page)[0].text, page.substr(0, character.size() * ChatText::longest));
}

TEST_F(ChatTextTest, noticesAreReadAsData) {
  const char* notice = R"({{txt = "恭喜", color = "ff0000"}, {img = "images/faceIcon/3.png", scale = 0.5},
    {newline = 1}, {txt = '\"赵云\"', color = "#00ff00", isUnderLine = 1, data = 77}})";
  const RichLine line = ChatText::getNoticeParams(notice);
  ASSERT_EQ(line.size(), 4U);
  EXPECT_EQ(line[0].color, "#ff0000");
  EXPECT_EQ(line[1].scale, 0.5f);
  EXPECT_EQ(piecesOf(line), "恭喜|[3]\n|\"赵云\"|");
  EXPECT_TRUE(line[3].isUnderLine);
  EXPECT_EQ(line[3].meaning, "77");
  EXPECT_EQ(ChatText::getNoticeText(notice), "恭喜\"赵云\"");

  for (const char* noNotice : {"早安", "{{txt = os.time()}}", "{{txt = 'a' .. 'b'}}", "{{txt = 'a'}} x"}) {
    EXPECT_TRUE(ChatText::getNoticeParams(noNotice).empty()) << noNotice;
    EXPECT_EQ(ChatText::getNoticeText(noNotice), noNotice);
  }
}

TEST_F(ChatTextTest, aCutLeavesNoHalfFace) {
  const RichLine line = ChatText::getChatItem("一二三#大笑四五");
  EXPECT_EQ(piecesOf(ChatText::cut(line, 4)), "一二三|[6]");
  EXPECT_EQ(piecesOf(ChatText::cut(line, 3)), "一二三|");
  EXPECT_EQ(piecesOf(ChatText::cut(line, 5)), "一二三|[6]四|");
  EXPECT_EQ(piecesOf(ChatText::cut(line, 50)), piecesOf(line));
}

}  // namespace
