// Plays the client at random, to find faults that nobody has thought of. To build it and go to it:
// ninja -C build/checked monkey; cd build/checked/tests
//
//   ./monkey 1 500               plays seeds 1 to 500: the player taps anything, and the server sends nonsense.
//                                Nothing may crash, hang or report a fault
//
// The other players have a sound server, and each judges in his own way (-j4: four seeds at once):
//
//   ./monkey mirror 1 500 -j4    looks closely: the screens must show what is true
//   ./monkey reader 1 500 -j4    looks as closely while scenarios are played, a scenario for each seed
//   ./monkey hasty 1 500 -j4     goes on before he is answered, and presses while the page changes: he must get what he
//                                has seen, or nothing
//   ./monkey winner 1 500 -j4    takes what he can get: each gain must be shown, and once
//   ./monkey buyer 1 500 -j4     is rich and takes what he is offered: the server must grant it
//   ./monkey calm 1 500 -j4      looks for half a second before each tap: each must work
//   ./monkey drummer 1 500 -j4   keeps tapping one place: faster taps must get as much done, and cost no more
//
//   ./monkey mirror 7 BagModule  always goes to the same screen, as hasty, calm and drummer can, too
//   ./monkey buyer 1 40 away     lets something befall the player all the time: circumstances.cpp lists what. Several
//                                things may, as in `phone operator`
//   ./monkey 7 -n2000            takes 2000 steps instead of 200
//   ./monkey 7 -l                shows the client's own log
//
// build/fast plays many times as quickly, without the sanitizers.
//
// A seed plays the same each time, with two exceptions: the sockets of `network` are real, and iPhones look up the
// server's name in real time. `update` has iPhones, and so have a few seeds of the first player.
//
// A single seed prints what the player does, so that the last lines before a crash tell how it came about. With many,
// each plays in a process of its own, and what they have found is printed at the end.
#include <fmt/format.h>
#include <sys/wait.h>

#include <atomic>
#include <cstdlib>
#include <deque>
#include <filesystem>
#include <iostream>
#include <mutex>
#include <thread>

#include "monkey/findings.h"
#include "monkey/random_player.h"
#include "platform/core/clock.h"
#include "platform/core/log.h"
#include "play/client.h"

// Numbers that no server should send may overflow. The sum is wrong then, but nothing worse happens: the optimised
// build's options see to that.
extern "C" const char* __ubsan_default_options() { return "halt_on_error=0"; }

namespace {

constexpr std::string_view kEndMark = "played to the end";

const std::map<std::string_view, std::unique_ptr<RandomPlayer> (*)(unsigned)> kPlayers{
    {"", makeMonkey},       {"mirror", makeMirror}, {"reader", makeReader},   {"hasty", makeHasty},
    {"winner", makeWinner}, {"buyer", makeBuyer},   {"drummer", makeDrummer}, {"calm", makeCalm}};

struct Options {
  std::string_view player;
  std::string circumstances = {};  // each behind a space
  bool isLogShown = false;
  unsigned firstSeed = 0, lastSeed = 0;
  int steps = 200;
  int jobs = 1;  // seeds that play at once
};

Options readOptions(int count, char** arguments) {
  Options options;
  for (int i = 1; i < count; ++i) {
    const std::string_view word = arguments[i];
    const bool isOption = word.starts_with('-');  // a letter and a number, as in -j4
    const int number = std::atoi(arguments[i] + (isOption ? 2 : 0));
    if (kPlayers.contains(word)) {
      options.player = word;
    } else if (word.ends_with("Module")) {
      RandomPlayer::onlyScreen = word;
    } else if (RandomPlayer::isCircumstance(word)) {
      RandomPlayer::addCircumstance(word);
      options.circumstances.append(" ").append(word);
    } else if (word == "-l") {
      options.isLogShown = true;
    } else if (word.starts_with("-n")) {
      options.steps = number;
    } else if (word.starts_with("-j")) {
      options.jobs = number;
    } else if (number <= 0) {
      throw std::invalid_argument(fmt::format("there is no player, screen or circumstance called {}", word));
    } else if (options.firstSeed == 0) {
      options.firstSeed = options.lastSeed = unsigned(number);
    } else {
      options.lastSeed = unsigned(number);
    }
  }
  return options;
}

// Returns whether the seed has played to the end and found nothing.
bool playSeed(const Options& options) {
  const unsigned seed = options.firstSeed;
  logger::level = options.isLogShown ? LogLevel::Info : LogLevel::Fatal;
  Clock::stepByHand(kStartTime);
  try {
    auto player = kPlayers.at(options.player)(seed);
    player->play(options.steps);
    std::cout << kEndMark << std::endl;
    return player->findings() == 0;
  } catch (const std::exception& wrong) {
    std::cout << "seed " << seed << ": " << wrong.what() << std::endl;
  } catch (const Failed& failed) {
    std::cout << "seed " << seed << ": no " << failed.expected << ", but " << failed.found << std::endl;
  }
  return false;
}

// What a seed has died of that didn't play to the end, taken from its last lines.
Finding causeOfDeath(const std::deque<std::string>& lines) {
  constexpr size_t longest = 300;  // characters of a line that tells what the player has done
  Finding death{"ended", "", ""};
  for (const std::string& line : lines) {
    if (line.starts_with("seed ")) death.fault = line.substr(line.find(": ") + 2);
    if (line.starts_with("SUMMARY: ")) death.fault = line.substr(0, line.find(" in "));
    if (line.starts_with(' ') && line.size() < longest) death.trail += line + "\n";
  }
  return death;
}

// Plays seeds in processes of their own, and gathers what they find.
class ManySeeds {
 public:
  explicit ManySeeds(const Options& options) : options_(options), nextSeed_(options.firstSeed) {}

  // Returns whether nothing was found.
  bool play() {
    {
      std::vector<std::jthread> jobs;
      for (int i = 0; i < options_.jobs; ++i) jobs.emplace_back([this] { playSeeds(); });
    }
    findings_.print();
    if (!lookedAt_.empty()) printPanels();
    return findings_.empty();
  }

 private:
  void playSeeds() {
    for (unsigned seed = nextSeed_++; seed <= options_.lastSeed; seed = nextSeed_++) playAndRead(seed);
  }

  void playAndRead(unsigned seed) {
    constexpr size_t mostLines = 40;  // that are kept, the last ones
    static const std::string program = std::filesystem::read_symlink("/proc/self/exe");
    const std::string command = fmt::format("{} {} {}{} -n{}", options_.player, seed, RandomPlayer::onlyScreen,
                                            options_.circumstances, options_.steps);
    FILE* output = popen(fmt::format("exec '{}' {} 2>&1", program, command).c_str(), "r");

    std::deque<std::string> lastLines;
    size_t findings = 0;
    char* buffer = nullptr;
    size_t bufferSize = 0;
    for (ssize_t length; (length = getline(&buffer, &bufferSize, output)) > 0;) {
      const std::string line(buffer, size_t(length) - 1);
      if (auto lookedAt = LookedAt::read(line)) {
        std::lock_guard lock(mutex_);
        lookedAt_.merge(lookedAt->panels);
        continue;
      }
      if (auto finding = Finding::read(line)) {
        ++findings;
        add(*finding, command);
      }
      lastLines.push_back(line);
      if (lastLines.size() > mostLines) lastLines.pop_front();
    }
    std::free(buffer);
    const int exitCode = pclose(output);

    const bool isPlayedToEnd = std::ranges::find(lastLines, kEndMark) != lastLines.end();
    if (!isPlayedToEnd) add(causeOfDeath(lastLines), command);
    std::string outcome = findings == 0 ? "silent" : fmt::format("{} findings", findings);
    if (!isPlayedToEnd) {
      outcome += ", ended early";
    } else if (exitCode != 0 && findings == 0) {
      outcome += ", but it ended badly";  // after its last line, as when a sanitizer finds a leak
    }
    std::lock_guard lock(mutex_);
    std::cout << fmt::format("seed {}: {}\n", seed, outcome) << std::flush;
  }

  void add(const Finding& finding, const std::string& command) {
    std::lock_guard lock(mutex_);
    findings_.add(finding, command);
  }

  void printPanels() const {
    std::string others;
    for (const std::string& panel : LookedAt::allPanels())
      if (!lookedAt_.contains(panel)) others += " " + panel;
    std::cout << fmt::format("\nlooked closely at {} panels, and not at:{}\n", lookedAt_.size(), others);
  }

  const Options options_;
  std::atomic<unsigned> nextSeed_;
  std::mutex mutex_;  // for what the jobs share
  Findings findings_;
  std::set<std::string> lookedAt_;  // panels
};

}  // namespace

int main(int count, char** arguments) try {
  const Options options = readOptions(count, arguments);
  setenv("TZ", "CST-8", 1);
  const bool isSingle = options.firstSeed == options.lastSeed;
  const bool isSound = isSingle ? playSeed(options) : ManySeeds(options).play();
  return isSound ? 0 : 1;
} catch (const std::invalid_argument& wrong) {
  std::cerr << wrong.what() << std::endl;
  return 2;
}
