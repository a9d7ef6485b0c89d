#include "framework/frame_codec.h"

#include <gtest/gtest.h>

#include "platform/core/files.h"
#include "platform/core/until_restart.h"
#include "support/folders.h"

namespace {

constexpr int kModule = 7, kCommand = 70001;

struct Body {
  int typeid_ = 0;
  std::string name;
  FIELDS(typeid_, name)
};

std::string bytes(std::initializer_list<int> values) {
  std::string text;
  for (int value : values) text += char(value);
  return text;
}

class FrameCodecTest : public testing::Test {
 protected:
  void SetUp() override {
    resetServices();
    Files::searchFirst(inBuild("tests/schemas/own"));
  }

  static NetMessage messageWith(int typeId, const std::string& name = "") {
    return {kModule, kCommand, Message::of("M7.M70001.S2C", Body{typeId, name})};
  }
  static std::vector<int> typeIdsOf(const std::vector<NetMessage>& messages) {
    std::vector<int> ids;
    for (const NetMessage& message : messages) ids.push_back(message.data.as<Body>().typeid_);
    return ids;
  }
};

TEST_F(FrameCodecTest, laysAFrameToTheServerOutByteByByte) {
  const std::string payload = bytes({0x08, 5});
  const NetMessage request{28, 70000, Message("M7.M70001.S2C", payload)};

  const std::string frame = FrameCodec::toServer({request, request}, 0x01020304);

  const std::string length = bytes({0, 0, 0, 2});
  const std::string module = bytes({28});
  const std::string command = bytes({0, 1, 0x11, 0x70});
  const std::string message = length + module + command + payload;
  const std::string total = bytes({0, 0, 0, 27});  // of the bytes behind it
  const std::string stamp = bytes({1, 2, 3, 4});
  const std::string count = bytes({2});
  EXPECT_EQ(frame, total + stamp + count + message + message);
}

TEST_F(FrameCodecTest, bringsMessagesOverInOrder) {
  const std::vector<NetMessage> sent{messageWith(1, "一"), messageWith(2, std::string(100000, 'x')), messageWith(3)};
  for (bool isCompressed : {false, true}) {
    const std::string frame = FrameCodec::toClient(sent, isCompressed);
    EXPECT_EQ(frame.size() < 1000, isCompressed);

    const std::vector<NetMessage> received = FrameCodec::fromServer(frame);
    EXPECT_EQ(typeIdsOf(received), (std::vector<int>{1, 2, 3}));
    EXPECT_EQ(received[0].data.as<Body>().name, "一");
    EXPECT_EQ(received[0].cmdId, kCommand);
  }
}

TEST_F(FrameCodecTest, readsASingleMessageWithoutItsLength) {
  constexpr int singleMessage = 0, notCompressed = 9;  // any flag but 1
  const std::string frame = bytes({singleMessage, notCompressed, 0, 0, 0, kModule, 0, 1, 0x11, 0x71});

  EXPECT_EQ(typeIdsOf(FrameCodec::fromServer(frame)), std::vector<int>{0});
  EXPECT_EQ(typeIdsOf(FrameCodec::fromServer(frame + bytes({0x08, 5}))), std::vector<int>{5});
}

TEST_F(FrameCodecTest, keepsWhatCanBeReadOfADamagedFrame) {
  const std::string sound = FrameCodec::toClient({messageWith(1), messageWith(2)});
  auto withByte = [&](size_t place, int value) {
    std::string frame = sound;
    frame[place] = char(value);
    return frame;
  };

  // Places in the frame, and in each of its two messages.
  constexpr size_t count = 0, flag = 1, first = 2;
  constexpr size_t length = 0, module = 4, command = 8, payload = 12, payloadSize = 4;
  constexpr size_t second = first + payload + payloadSize;
  const struct {
    const char* damage;
    std::string frame;
    std::vector<int> typeIds;  // of the messages that can be read
  } cases[] = {{"empty", "", {}},
               {"flag missing", bytes({1}), {}},
               {"cut short", sound.substr(0, sound.size() - 1), {1}},
               {"count too high", withByte(count, 200), {1, 2}},
               {"count too low", withByte(count, 1), {1}},
               {"length too high", withByte(second + length, 0x7F), {1}},
               {"unknown module", withByte(second + module, 9), {1}},
               {"unknown command", withByte(second + command, 1), {1}},
               {"undecodable payload", withByte(second + payload, 0x0F), {1}},
               {"unknown command first", withByte(first + command, 1), {2}},
               {"undecodable payload first", withByte(first + payload, 0x0F), {2}},
               {"compressed by its flag alone", withByte(flag, 1), {}}};
  for (const auto& [damage, frame, typeIds] : cases)
    EXPECT_EQ(typeIdsOf(FrameCodec::fromServer(frame)), typeIds) << damage;
}

TEST_F(FrameCodecTest, refusesFramesThatUnpackToFarMoreThanTheyHold) {
  constexpr size_t megabyte = 1 << 20;
  const std::vector<NetMessage> many(40, messageWith(1, std::string(megabyte, 'x')));
  const std::string frame = FrameCodec::toClient(many, true);
  EXPECT_LT(frame.size(), megabyte);
  EXPECT_TRUE(FrameCodec::fromServer(frame).empty());
}

}  // namespace
