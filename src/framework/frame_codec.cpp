#include "framework/frame_codec.h"

#include <cmath>

#include <zlib.h>

#include "platform/core/clock.h"
#include "platform/core/log.h"
#include "platform/core/web_socket_client.h"

namespace {

// How many bytes the number of a server's module takes in each direction.
constexpr int kModuleWidthToServer = 1, kModuleWidthToClient = 4;

void putNumber(std::string& out, int width, size_t n) {
  for (int byte = width - 1; byte >= 0; --byte) out += char(n >> 8 * byte);
}

struct Reader {
  std::string_view rest;
  bool isGood = true;

  std::string_view bytes(size_t count) {
    isGood = isGood && count <= rest.size();
    std::string_view taken = isGood ? rest.substr(0, count) : std::string_view();
    rest.remove_prefix(taken.size());
    return taken;
  }
  uint32_t number(size_t width) {
    uint32_t number = 0;
    for (char byte : bytes(width)) number = number << 8 | uint8_t(byte);
    return number;
  }
};

// Empty when the bytes are damaged or too many.
std::string unpack(std::string_view packed) {
  z_stream stream{};
  constexpr int eitherHeader = 32 + MAX_WBITS;  // of zlib or gzip
  if (inflateInit2(&stream, eitherHeader) != Z_OK) return {};
  stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(packed.data()));
  stream.avail_in = uInt(packed.size());

  std::string out;
  int result = Z_OK;
  while (result == Z_OK && out.size() <= WebSocketClient::largestMessage) {
    char part[1 << 15];
    stream.next_out = reinterpret_cast<Bytef*>(part);
    stream.avail_out = sizeof part;
    result = inflate(&stream, Z_NO_FLUSH);
    out.append(part, sizeof part - stream.avail_out);
  }

  inflateEnd(&stream);
  return result == Z_STREAM_END ? out : std::string();
}

std::string pack(const std::string& plain) {
  uLongf size = compressBound(plain.size());
  std::string packed(size, '\0');
  compress(reinterpret_cast<Bytef*>(packed.data()), &size, reinterpret_cast<const Bytef*>(plain.data()), plain.size());
  packed.resize(size);
  return packed;
}

void putMessages(std::string& out, const std::vector<NetMessage>& messages, int moduleWidth) {
  for (const NetMessage& message : messages) {
    putNumber(out, 4, message.data.bytes().size());
    putNumber(out, moduleWidth, size_t(message.mId));
    putNumber(out, 4, size_t(message.cmdId));
    out += message.data.bytes();
  }
}

// A count of 0 stands for a single message, which has no length and fills the rest of the frame.
std::vector<NetMessage> takeMessages(Reader& in, uint32_t count, int moduleWidth, Way way) {
  std::vector<NetMessage> messages;
  bool hasSkipped = false;
  const bool hasLength = count > 0;
  for (uint32_t i = 0; i < std::max(count, 1u); ++i) {
    size_t length = hasLength ? in.number(4) : 0;
    int module = int(in.number(size_t(moduleWidth)));
    int command = int(in.number(4));
    std::string payload(in.bytes(hasLength ? length : in.rest.size()));
    Message data = in.isGood ? Message(Schemas::typeName(module, command, way), std::move(payload)) : Message();

    if (!data && hasLength && in.isGood) {  // the length has led past this message
      if (!hasSkipped)
        logger::error("跳过无法读取的消息：第{}条，共{}条，模块{}，命令{}", i + 1, count, module, command);
      hasSkipped = true;
      continue;
    }
    if (!data) {
      logger::error("协议帧有误，丢弃其余部分：第{}条，共{}条，模块{}，命令{}", i + 1, count, module, command);
      return messages;
    }
    messages.push_back({module, command, std::move(data)});
  }

  if (!in.rest.empty()) logger::error("协议帧有误，丢弃多余的{}字节", in.rest.size());
  return messages;
}

}  // namespace

std::string FrameCodec::toServer(const std::vector<NetMessage>& messages, uint32_t stamp) {
  std::string body;
  putNumber(body, 4, stamp);
  putNumber(body, 1, messages.size());
  putMessages(body, messages, kModuleWidthToServer);
  std::string frame;
  putNumber(frame, 4, body.size());
  return frame + body;
}

std::string FrameCodec::toClient(const std::vector<NetMessage>& messages, bool compressed) {
  std::string frame, body;
  putNumber(frame, 1, messages.size());
  putNumber(frame, 1, compressed);
  putMessages(body, messages, kModuleWidthToClient);
  return frame + (compressed ? pack(body) : body);
}

std::vector<NetMessage> FrameCodec::fromClient(std::string_view frame) {
  constexpr size_t totalAndStamp = 8;
  Reader in{frame};
  in.bytes(totalAndStamp);
  uint32_t count = in.number(1);
  return count ? takeMessages(in, count, kModuleWidthToServer, Way::C2S) : std::vector<NetMessage>();
}

std::vector<NetMessage> FrameCodec::fromServer(std::string_view frame) {
  Reader in{frame};
  uint32_t count = in.number(1);
  const bool isCompressed = in.number(1) == 1;
  std::string unpacked;
  if (isCompressed) {
    unpacked = unpack(in.rest);
    in.rest = unpacked;
  }
  return takeMessages(in, count, kModuleWidthToClient, Way::S2C);
}

uint32_t FrameCodec::stamp() { return uint32_t(std::ceil(Clock::processorTime() * 100)); }
