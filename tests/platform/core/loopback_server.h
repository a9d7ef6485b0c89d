// A server in the test's own process and thread, for web pages and one web socket. It says exactly what the test asks
// for, also what no good server would.
#pragma once
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

class LoopbackServer {
 public:
  LoopbackServer();
  ~LoopbackServer();
  std::string address() const;  // "127.0.0.1:43210"

  // Steps time, the server and the client until something holds; false when it doesn't within so many seconds.
  bool playUntil(const std::function<bool()>& holds, double seconds = 3);

  // Web pages: the whole answer by path, status line and all; then the link is closed. A path without one gets silence.
  std::map<std::string, std::string> answers;
  static std::string page(const std::string& body, const std::string& status = "200 OK");
  // Hears of each request first, and which part of which file it wants: bytes=5-"1"
  std::function<void(const std::string& path, const std::string& range)> onAsked;
  void goOn(const std::string& bytes);  // ends that silence, for who has asked last
  bool isMute = false;                  // answers nobody

  // The web socket.
  void send(const std::string& message);
  void sendRaw(const std::string& bytes);  // without the framing
  void close();
  void drop();  // ends the link without a word
  std::vector<std::string> received;
  bool isLeft = false;  // the client said goodbye

 private:
  struct State;
  std::unique_ptr<State> state_;
};
