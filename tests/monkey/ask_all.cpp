// Sends the stand-in server every request that the schemas know, with random fields and random pauses. No rule may
// throw, give an answer that its schema can't hold, refuse without a text for the player, or take long.
//
//   ninja -C build/fast ask_all && build/fast/tests/ask_all 1 300         plays the seeds 1 to 300
//   build/fast/tests/ask_all 7 7 5000                                   puts 5000 requests in place of 2000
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
constexpr size_t kTextSize = 1500;
constexpr double kPatience = 3;  // s; with sanitizers and on a busy machine, a fight of 0.1 s takes a whole one

// What the child process was asked last, for the parent to tell if the child dies.
char* shared() {
  static void* const memory = mmap(nullptr, kTextSize + 100, PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
  return static_cast<char*>(memory);
}

bool play(unsigned seed, int requests) {
  std::vector<int> commands;
  for (const Schemas::Use& use : Schemas::uses())
    if (use.way == Way::C2S) commands.push_back(use.command);
  std::ranges::sort(commands);
  Nonsense random{seed};
  GameProxys::create();  // the models say which refusals have words of their own
  StandInServer server;
  const std::string& account = random.oneOf(kAccounts);
  server.play(account);
  server.meddle([&](int, Json& message) {
    random.learn(message);
    return StandInServer::passOn;
  });
  std::set<std::string> told;
  auto tell = [&](const std::string& kind, const std::string& what) {
    if (told.insert(kind).second) std::cout << "seed " << seed << ", " << account << ": " << what << std::endl;
  };
  takeFaults();
  for (int i = 0; i < requests; ++i) {
    const int command = random.oneOf(commands);
    const std::string text = random.message(Schemas::typeName(command, Way::C2S)).dump();
    const std::string asked = std::to_string(command) + " " + text.substr(0, kTextSize);
    std::snprintf(shared(), kTextSize + 100, "%s", asked.c_str());
    const std::clock_t before = std::clock();
    server.ask(command, text);
    if (random.chance(10)) {
      Clock::step(double(random.below(random.chance(5) ? 100'000 : 600)));
      server.poll();
    }
    for (const std::string& fault : takeFaults()) tell(fault.substr(0, fault.find('{')), fault + " after " + asked);
    const double took = double(std::clock() - before) / CLOCKS_PER_SEC;
    if (took > kPatience) tell("slow " + std::to_string(command), std::to_string(took) + " s for " + asked);
  }
  return told.empty();
}

}  // namespace

int main(int count, char** arguments) {
  const int first = count > 1 ? std::atoi(arguments[1]) : 1;
  const int last = count > 2 ? std::atoi(arguments[2]) : first;
  const int requests = count > 3 ? std::atoi(arguments[3]) : 2000;
  setenv("TZ", "CST-8", 1);
  logger::level = LogLevel::Fatal;
  Clock::stepByHand(1'772'589'600);  // Wednesday, 4 March 2026, 10:00
  bool isSilent = true;
  shared();
  for (int seed = first; seed <= last; ++seed) {
    std::cout << std::flush;
    const pid_t child = fork();
    if (child == 0) {
      const bool isGood = play(unsigned(seed), requests);
      std::cout << std::flush;
      _exit(isGood ? 0 : 1);
    }
    int state = 0;
    waitpid(child, &state, 0);
    if (!WIFEXITED(state)) std::cout << "seed " << seed << " ended the server: " << shared() << std::endl;
    isSilent = isSilent && WIFEXITED(state) && WEXITSTATUS(state) == 0;
  }
  std::cout << (isSilent ? "silent" : "not silent") << std::endl;
  return isSilent ? 0 : 1;
}
