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
  uint16_t port() const;
  std::string address() const;  // "127.0.0.1:43210"

  // Lets the client, the server and the link between them live on until something holds. False when it still doesn't
  // after this many seconds.
  bool playUntil(const std::function<bool()>& holds, double seconds = 3);
  void passTime(double seconds);  // lets them live on for this long

  // Web pages by path: each is a whole answer with its status line, after which the link is closed. Whoever asks for
  // another path gets silence.
  std::map<std::string, std::string> answers;
  static std::string page(const std::string& body, const std::string& status = "200 OK");
  // Called for each request before it is answered. The range says from which byte on the client wants the file, and the
  // tag of the file that it means: bytes=5-"1"
  std::function<void(const std::string& path, const std::string& range)> onAsked;
  void breakSilence(const std::string& bytes);  // sends this to the last one who got silence
  bool isMute = false;                          // nobody gets an answer

  // The web socket.
  void send(const std::string& message);
  void sendRaw(const std::string& bytes);  // without the framing
  void close();
  void drop();                        // ends the link without a word
  std::vector<std::string> received;  // messages
  bool hasClientLeft = false;         // and has said so

 private:
  struct State;
  std::unique_ptr<State> state_;
};
