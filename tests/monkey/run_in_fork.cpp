#include "monkey/run_in_fork.h"

#include <dlfcn.h>
#include <fcntl.h>
#include <fmt/format.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <iostream>

#include "platform/scene/worker.h"

void prepareForks() {
  setenv("SDL_AUDIODRIVER", "none", 1);  // sounds play on a thread, which a forked process doesn't have
}

namespace {

// The forked process shares the links of the first one, which plays on. So it shuts none down, even when the player
// logs out: the first one would lose it, too. And it takes all that is still unread off the links, or the first one
// would read it. To reach those that the client has closed by then, it keeps copies of all.
constexpr int kMostLinks = 256;
bool isForked = false;

void copyLinks() {
  for (int link = 0; link < kMostLinks; ++link) fcntl(link, F_DUPFD, kMostLinks);
}

void emptyLinks() {
  char bytes[65536];
  for (int link = 0; link < 2 * kMostLinks; ++link) {
    while (recv(link, bytes, sizeof bytes, MSG_DONTWAIT) > 0) {
    }
  }
}

std::string playToTheEnd(const std::function<Json()>& play) try {
  return play().dump();
} catch (const std::exception& wrong) {
  return Json{{"fault", wrong.what()}}.dump();
}

void writeAll(int pipeEnd, const std::string& text) {
  for (size_t at = 0; at < text.size();) {
    const ssize_t written = write(pipeEnd, text.data() + at, text.size() - at);
    if (written <= 0) return;
    at += size_t(written);
  }
}

std::string readAll(int pipeEnd) {
  std::string text;
  char part[65536];
  for (ssize_t count; (count = read(pipeEnd, part, sizeof part)) > 0;) text.append(part, size_t(count));
  return text;
}

}  // namespace

// Is called in place of the system's.
extern "C" int shutdown(int link, int how) {
  static const auto system = reinterpret_cast<decltype(&shutdown)>(dlsym(RTLD_NEXT, "shutdown"));
  return isForked ? 0 : system(link, how);
}

Json runInFork(const std::function<Json()>& play) {
  Worker::finish();
  Worker::stop();
  std::cout << std::flush;
  int pipeEnds[2];
  if (pipe(pipeEnds) != 0) throw std::runtime_error("no pipe");
  const auto& [readEnd, writeEnd] = pipeEnds;

  const pid_t child = fork();
  if (child == 0) {
    constexpr unsigned longest = 600;  // s
    alarm(longest);
    isForked = true;
    copyLinks();
    const std::string outcome = playToTheEnd(play);
    emptyLinks();
    writeAll(writeEnd, outcome);
    _exit(0);
  }

  close(writeEnd);
  const std::string outcome = readAll(readEnd);
  close(readEnd);
  int state = 0;
  waitpid(child, &state, 0);
  if (state != 0) throw std::runtime_error(fmt::format("a process ended with {}", state));
  return Json::parse(outcome);
}
