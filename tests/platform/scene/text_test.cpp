#include "platform/scene/text.h"

#include <gtest/gtest.h>

#include "platform/scene/director.h"
#include "platform/scene/glyph_pages.h"
#include "platform/scene/screen.h"
#include "support/picture.h"

namespace {

class TextPicture : public testing::TestWithParam<Size> {
 protected:
  void SetUp() override {
    ASSERT_EQ(Director::open("text", int(GetParam().width), int(GetParam().height)), "");
    Director::runScene(scene);
  }
  void TearDown() override { Director::close(); }
  std::shared_ptr<Node> scene = std::make_shared<Node>();
};

TEST_P(TextPicture, samples) {
  Node& root = scene->add<Node>();
  root.setFitsChildren(true);
  auto paper = std::make_shared<Node>();
  Image white(2, 2);
  std::fill_n(white.pixels.get(), 4, 0xffcfe4f2u);
  paper->setTexture(Texture::from(white));
  Quad q{0, 0, 640, 2000, 0, 0, 65535, 65535};
  paper->setQuads(&q, 1);
  root.addChild(paper);
  float y = 930;
  auto put = [&](const std::string& text, float size, const char* font = Text::plain) -> Text& {
    Text& t = root.add<Text>(text, size, font);
    t.setAnchor(0, 1), t.setPosition(20, y), t.setColor(color(0x33231a));
    y -= t.height() + 4;
    return t;
  };
  for (float size : {14.f, 18.f, 22.f, 26.f}) put("主公，敌军已至城下！Lv.12 +3500 粮草", size);
  put("三国风云", 60, Text::brush).setColor(color(0xb1301c));
  Text& title = put("武将详情", 40, Text::brush);
  title.setColor(color(0xfff1cf)), title.setOutline(color(0x4a120c), 2);
  Text& shaded = put("立即出征 123", 30, Text::brush);
  shaded.setColor(color(0xffe08a)), shaded.setOutline(color(0x301008), 1.5f), shaded.setShadow();
  put("阴影 shadow", 24).setShadow(color(0x999999));
  Text& area =
      put("曹操自领大军，先至许昌，“挟天子以令诸侯”。遂命夏侯惇、于禁、李典、韩浩等(共 12000 人)前往博望坡。",
          22);
  area.setArea({300, 0});
  y -= area.height() - 29;
  Text& centred = put("第一行\n第二行长一些\n三", 20);
  centred.setAlign(TextAlign::Center), centred.setX(360), centred.setY(area.y());
  put("缺字 \xf0\x9f\x98\x80 坏字节 \xff\xc3 控制\x01\x02符 \xe4\xb8", 22);
  Text& narrow = put("这一行太长了所以变小", 24);
  narrow.setMaxWidth(180);
  Text& cut = put("这一行实在是太长了所以变小以后还要截断它的尾巴", 24);
  cut.setMaxWidth(180);
  Text& turned = put("旋转的字 Rotate", 26, Text::brush);
  turned.setRotation(-12), turned.setPosition(380, 400);
  put("ABCDEFGHIJKLMNOPQRSTUVWXYZ abcdefghijklmnopqrstuvwxyz", 20);
  put("0123456789 ，。、；：？！…—·“”‘’（）《》【】", 22);
  put("繁體字 壹貳叁 魏蜀吳 龘 饕餮", 28, Text::brush);
  EXPECT_TRUE(savePicture(Director::shot(),
                          testing::TempDir() + "text_" + std::to_string(int(GetParam().width)) + ".png"));
}

INSTANTIATE_TEST_SUITE_P(frames, TextPicture, testing::Values(Size{640, 960}, Size{1080, 2400}));

}  // namespace
