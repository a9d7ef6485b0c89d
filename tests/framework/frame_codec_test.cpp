#include "framework/frame_codec.h"

#include <gtest/gtest.h>

#include "platform/core/files.h"
#include "platform/core/until_restart.h"
#include "support/folders.h"

namespace {

struct Body {
  int typeid_ = 0;
  std::string name;
  FIELDS(typeid_, name)
};

std::string bytes(std::initializer_list<int> all) {
  std::string out;
  for (int byte : all) out += char(byte);
  return out;
}

class FrameCodecTest : public testing::Test {
 protected:
  void SetUp() override {
    resetServices();
    Files::searchFirst(inBuild("tests/schemas/own"));
  }
  NetMessage message(int typeId, const std::string& name = "") {
    return {7, 70001, Message::of("M7.M70001.S2C", Body{typeId, name})};
  }
  static std::vector<int> typeIds(const std::vector<NetMessage>& messages) {
    std::vector<int> ids;
    for (const NetMessage& m : messages) ids.push_back(m.data.as<Body>().typeid_);
    return ids;
  }
};

TEST_F(FrameCodecTest, laysASendFrameOutByteByByte) {
  NetMessage request{28, 70000, Message("M7.M70001.S2C", bytes({0x08, 5}))};
  std::string frame = FrameCodec::toServer({request, request}, 0x01020304);
  std::string one = bytes({0, 0, 0, 2, 28, 0, 1, 0x11, 0x70, 0x08, 5});
  EXPECT_EQ(frame, bytes({0, 0, 0, 27, 1, 2, 3, 4, 2}) + one + one);
}

TEST_F(FrameCodecTest, bringsMessagesOverInOrder) {
  std::vector<NetMessage> sent{message(1, "一"), message(2, std::string(100000, 'x')), message(3)};
  for (bool compressed : {false, true}) {
    std::string frame = FrameCodec::toClient(sent, compressed);
    EXPECT_EQ(frame.size() < 1000, compressed);
    auto received = FrameCodec::fromServer(frame);
    EXPECT_EQ(typeIds(received), (std::vector<int>{1, 2, 3}));
    EXPECT_EQ(received[0].data.as<Body>().name, "一");
    EXPECT_EQ(received[0].cmdId, 70001);
  }
}

TEST_F(FrameCodecTest, readsTheFormWithoutLength) {
  std::string frame = bytes({0, 9, 0, 0, 0, 7, 0, 1, 0x11, 0x71});  // any flag but 1 is plain
  EXPECT_EQ(typeIds(FrameCodec::fromServer(frame)), std::vector<int>{0});
  EXPECT_EQ(typeIds(FrameCodec::fromServer(frame + bytes({0x08, 5}))), std::vector<int>{5});
}

TEST_F(FrameCodecTest, keepsWhatCanBeRead) {
  std::string good = FrameCodec::toClient({message(1), message(2)});
  auto bent = [&](size_t at, int byte) {
    std::string frame = good;
    frame[at] = char(byte);
    return frame;
  };
  // Each message: 12 bytes of head, 4 of payload.
  const size_t first = 2;
  const size_t second = first + 12 + 4;
  struct Case {
    const char* what;
    std::string frame;
    std::vector<int> left;
  };
  for (const Case& c : std::initializer_list<Case>{{"empty", "", {}},
                                                   {"flag missing", bytes({1}), {}},
                                                   {"cut short", good.substr(0, good.size() - 1), {1}},
                                                   {"count too high", bent(0, 200), {1, 2}},
                                                   {"count too low", bent(0, 1), {1}},
                                                   {"length too high", bent(second, 0x7F), {1}},
                                                   {"unknown module", bent(second + 4, 9), {1}},
                                                   {"unknown command", bent(second + 8, 1), {1}},
                                                   {"undecodable payload", bent(second + 12, 0x0F), {1}},
                                                   {"unknown command first", bent(first + 8, 1), {2}},
                                                   {"undecodable payload first", bent(first + 12, 0x0F), {2}},
                                                   {"flag lies", bent(1, 1), {}}})
    EXPECT_EQ(typeIds(FrameCodec::fromServer(c.frame)), c.left) << c.what;
}

TEST_F(FrameCodecTest, refusesFramesThatUnpackToGigabytes) {
  std::vector<NetMessage> many(40, message(1, std::string(1 << 20, 'x')));
  std::string frame = FrameCodec::toClient(many, true);
  EXPECT_LT(frame.size(), 1u << 20);
  EXPECT_TRUE(FrameCodec::fromServer(frame).empty());
}

}  // namespace
