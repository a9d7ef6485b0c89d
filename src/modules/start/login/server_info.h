// The game's servers, among which the player chooses before he logs in.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "platform/core/handler.h"

class Text;

struct ServerInfo {
  std::string ip, port, area, name;
  int state = 0;  // a ServerState, or a number that only a newer client knows
  std::string serverId;
  int64_t openTime = 0;  // a timestamp in seconds; 0: unknown
  bool isPre = false;    // a preview server: runs a newer build than the others
  bool operator==(const ServerInfo& o) const { return serverId == o.serverId; }

  // Asks the web service for all servers. The list is empty if it can't be reached or has no proper answer.
  static void askForList(const Handler<void(const std::vector<ServerInfo>&)>& onList);
  // Reads the service's answer: records parted by ";", their fields by ",".
  static std::vector<ServerInfo> parseList(std::string_view text);
};

enum ServerState { SMOOTH = 1, BUSY, MAINTAINED, NOT_OPEN };
void showServerState(Text& label, int state);
