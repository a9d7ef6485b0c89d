#include "monkey/aside.h"

#include <dlfcn.h>
#include <fcntl.h>
#include <fmt/format.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <iostream>

#include "platform/scene/worker.h"

void prepareAside() {
  setenv("SDL_AUDIODRIVER", "none", 1);  // sounds play on a thread, which a forked process doesn't have
}

namespace {

// The forked process shares the links of the first one, which plays on. So it shuts none down, even when the player logs
// out: the first one would lose it, too. And it takes all that is still unread off the links, or the first one would read
// it. To reach those that the client has closed by then, it keeps copies of all.
constexpr int kMostLinks = 256;
bool isAside = false;

void keepLinks() {
  isAside = true;
  for (int link = 0; link < kMostLinks; ++link) fcntl(link, F_DUPFD, kMostLinks);
}

void emptyLinks() {
  char bytes[65536];
  for (int link = 0; link < 2 * kMostLinks; ++link) {
    while (recv(link, bytes, sizeof bytes, MSG_DONTWAIT) > 0) {
    }
  }
}

}  // namespace

// Is called in place of the system's.
extern "C" int shutdown(int link, int how) {
  static const auto system = reinterpret_cast<decltype(&shutdown)>(dlsym(RTLD_NEXT, "shutdown"));
  return isAside ? 0 : system(link, how);
}

Json aside(const std::function<Json()>& play) {
  Worker::finish();
  Worker::stop();
  std::cout << std::flush;
  int ends[2];
  if (pipe(ends) != 0) throw std::runtime_error("no pipe");
  const pid_t child = fork();
  if (child == 0) {
    constexpr unsigned longest = 600;
    alarm(longest);
    keepLinks();
    std::string told;
    try {
      told = play().dump();
    } catch (const std::exception& wrong) {
      told = Json{{"fault", wrong.what()}}.dump();
    }
    emptyLinks();
    for (size_t at = 0; at < told.size();) {
      ssize_t written = write(ends[1], told.data() + at, told.size() - at);
      if (written <= 0) break;
      at += size_t(written);
    }
    _exit(0);
  }
  close(ends[1]);
  std::string told;
  char part[65536];
  for (ssize_t count; (count = read(ends[0], part, sizeof part)) > 0;) told.append(part, size_t(count));
  close(ends[0]);
  int state = 0;
  waitpid(child, &state, 0);
  if (state != 0) throw std::runtime_error(fmt::format("a process ended with {}", state));
  return Json::parse(told);
}
