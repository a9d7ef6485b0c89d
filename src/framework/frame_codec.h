// The frames on the link to the game server: one web socket message, several server messages. Both ends stand here,
// since the client's own code plays the server in tests.
//
//   to the server    total 4 | stamp 4 | n 1 | n x (length 4, module 1, command 4, payload)
//   to the client    n 1 | flag 1 | n x (length 4, module 4, command 4, payload)
//
// All numbers are big-endian. To the client, n = 0 is one message without its length, and flag 1 says that all behind
// the flag is compressed.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "framework/message.h"

struct NetMessage {
  int mId = 0, cmdId = 0;  // the server's module, and the command
  Message data;
};

class FrameCodec {
 public:
  static std::string toServer(const std::vector<NetMessage>& messages, uint32_t stamp);
  static std::string toClient(const std::vector<NetMessage>& messages, bool compressed = false);

  // The messages that can be read; a log line names the first that can't. Where lengths don't fit, the rest is lost.
  static std::vector<NetMessage> fromClient(std::string_view frame);
  static std::vector<NetMessage> fromServer(std::string_view frame);

  // The client's processor time in hundredths of a second. A server may ignore it.
  static uint32_t stamp();
};
