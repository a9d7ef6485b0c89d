// Sends the stand-in server every request that the schemas know, with random fields and random pauses. No rule may
// throw, give an answer that its schema can't hold, refuse without a text for the player, or take long.
//
//   ninja -C build/fast ask_all && build/fast/tests/ask_all 1 300         plays the seeds 1 to 300
//   build/fast/tests/ask_all 7 7 5000                                   sends 5000 requests instead of 2000
//
// Each seed runs in a process of its own, so that a crash of the server doesn't end the search.
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <iostream>
#include <set>

#include "framework/schemas.h"
#include "game/proxy/game_proxys.h"
#include "monkey/nonsense.h"
#include "platform/core/clock.h"
#include "platform/core/fault.h"
#include "platform/core/log.h"
#include "server/stand_in_server.h"

namespace {

const std::vector<std::string> kAccounts{"player", "veteran", "beginner", "settler", "newcomer"};
constexpr double kPatience = 3;  // s; a fight takes 0.1 s, but with sanitizers and on a busy machine a whole second

// The last request of the child process, which the parent tells if the child dies.
constexpr size_t kRequestSize = 1500;               // characters that are shown of its fields
constexpr size_t kMemorySize = kRequestSize + 100;  // with the command
char* lastRequest() {
  static void* const memory = mmap(nullptr, kMemorySize, PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
  return static_cast<char*>(memory);
}

std::vector<int> requestCommands() {
  std::vector<int> commands;
  for (const Schemas::Use& use : Schemas::uses())
    if (use.way == Way::C2S) commands.push_back(use.command);
  std::ranges::sort(commands);
  return commands;
}

// Returns whether nothing was wrong.
bool play(unsigned seed, int requests) {
  const std::vector<int> commands = requestCommands();
  Nonsense random{seed};
  GameProxys::create();  // the models say which refusals have words of their own
  StandInServer server;
  const std::string& account = random.oneOf(kAccounts);
  server.play(account);
  server.meddle([&](int, Json& message) {
    random.learn(message);
    return StandInServer::passOn;
  });

  std::set<std::string> reported;
  auto reportOnce = [&](const std::string& kind, const std::string& fault) {
    const bool isNew = reported.insert(kind).second;
    if (isNew) std::cout << "seed " << seed << ", " << account << ": " << fault << std::endl;
  };
  takeFaults();
  for (int i = 0; i < requests; ++i) {
    const int command = random.oneOf(commands);
    const std::string fields = random.message(Schemas::typeName(command, Way::C2S)).dump();
    const std::string request = std::to_string(command) + " " + fields.substr(0, kRequestSize);
    std::snprintf(lastRequest(), kMemorySize, "%s", request.c_str());

    const std::clock_t before = std::clock();
    server.ask(command, fields);
    if (random.chance(10)) {
      Clock::step(double(random.below(random.chance(5) ? 100'000 : 600)));
      server.poll();
    }
    const double seconds = double(std::clock() - before) / CLOCKS_PER_SEC;

    for (const std::string& fault : takeFaults())
      reportOnce(fault.substr(0, fault.find('{')), fault + " after " + request);
    if (seconds > kPatience)
      reportOnce("slow " + std::to_string(command), std::to_string(seconds) + " s for " + request);
  }
  return reported.empty();
}

// Returns whether the process of this seed has ended well and found nothing.
bool playInFork(unsigned seed, int requests) {
  std::cout << std::flush;
  const pid_t child = fork();
  if (child == 0) {
    const bool isSound = play(seed, requests);
    std::cout << std::flush;
    _exit(isSound ? 0 : 1);
  }

  int state = 0;
  waitpid(child, &state, 0);
  if (!WIFEXITED(state)) std::cout << "seed " << seed << " ended the server: " << lastRequest() << std::endl;
  return WIFEXITED(state) && WEXITSTATUS(state) == 0;
}

}  // namespace

int main(int count, char** arguments) {
  const int first = count > 1 ? std::atoi(arguments[1]) : 1;
  const int last = count > 2 ? std::atoi(arguments[2]) : first;
  const int requests = count > 3 ? std::atoi(arguments[3]) : 2000;
  setenv("TZ", "CST-8", 1);
  logger::level = LogLevel::Fatal;
  Clock::stepByHand(kStartTime);

  lastRequest();  // creates the memory before the first fork, so that the processes share it
  bool isSound = true;
  for (int seed = first; seed <= last; ++seed) isSound &= playInFork(unsigned(seed), requests);
  std::cout << (isSound ? "silent" : "not silent") << std::endl;
  return isSound ? 0 : 1;
}
