#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

class Text;

struct ServerInfo {
  std::string ip, port, area, name;
  int state = 0;
  std::string serverId;
  int64_t openTime = 0;
  bool isPre = false;  // a preview server
  bool operator==(const ServerInfo& o) const { return serverId == o.serverId; }

  // Records parted by ";", their fields by ",".
  static std::vector<ServerInfo> parseList(std::string_view text);
};

enum ServerState { SMOOTH = 1, BUSY, MAINTAINED, NOT_OPEN };
void showServerState(Text& label, int state);
