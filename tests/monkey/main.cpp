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
//   ./monkey buyer 1 40 away     lets something befall him all the time: circumstances.cpp lists what. Several may, as
//                                in `phone operator`
//   ./monkey 7 -n2000            takes 2000 steps instead of 200
//   ./monkey 7 -l                shows the client's own log
//
// build/fast plays many times as quickly, without the sanitizers.
//
// A seed plays the same each time, but for `network`, whose sockets are real. A single one prints what it does, so that
// the last lines before a crash tell how it came about. With many, each plays in a process of its own, and what they
// have found is printed at the end.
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

struct Wish {
  std::string_view player;
  std::string circumstances = {};
  bool isLogged = false;
  unsigned first = 0, last = 0;
  int steps = 200, jobs = 1;
};

Wish read(int count, char** arguments) {
  Wish wish;
  for (int i = 1; i < count; ++i) {
    std::string_view word = arguments[i];
    const int number = std::atoi(arguments[i] + (word.starts_with('-') ? 2 : 0));
    if (kPlayers.contains(word)) {
      wish.player = word;
    } else if (word.ends_with("Module")) {
      RandomPlayer::screen = word;
    } else if (RandomPlayer::letBefall(word)) {
      wish.circumstances.append(" ").append(word);
    } else if (word == "-l") {
      wish.isLogged = true;
    } else if (word.starts_with("-n")) {
      wish.steps = number;
    } else if (word.starts_with("-j")) {
      wish.jobs = number;
    } else if (number <= 0) {
      throw std::invalid_argument(fmt::format("there is no player, screen or circumstance called {}", word));
    } else if (wish.first == 0) {
      wish.first = wish.last = unsigned(number);
    } else {
      wish.last = unsigned(number);
    }
  }
  return wish;
}

bool play(const Wish& wish) {
  logger::level = wish.isLogged ? LogLevel::Info : LogLevel::Fatal;
  Clock::stepByHand(1'772'589'600);  // Wednesday, 4 March 2026, 10:00
  try {
    auto player = kPlayers.at(wish.player)(wish.first);
    player->play(wish.steps);
    std::cout << kEndMark << std::endl;
    return player->found() == 0;
  } catch (const std::exception& wrong) {
    std::cout << "seed " << wish.first << ": " << wrong.what() << std::endl;
  } catch (const Failed& failed) {
    std::cout << "seed " << wish.first << ": no " << failed.expected << ", but " << failed.found << std::endl;
  }
  return false;
}

// What a seed that has crashed died of, taken from its last lines.
Finding deathOf(const std::deque<std::string>& lines) {
  Finding death{"ended", "", ""};
  for (const std::string& line : lines) {
    if (line.starts_with("seed ")) death.what = line.substr(line.find(": ") + 2);
    if (line.starts_with("SUMMARY: ")) death.what = line.substr(0, line.find(" in "));
    if (line.starts_with(' ') && line.size() < 300) death.trail += line + "\n";
  }
  return death;
}

class Seeds {
 public:
  explicit Seeds(const Wish& wish) : wish_(wish), next_(wish.first) {}

  bool play() {
    std::vector<std::jthread> jobs;
    for (int i = 0; i < wish_.jobs; ++i) jobs.emplace_back([this] { playNext(); });
    jobs.clear();
    found_.print();
    if (!looked_.empty()) tellLooked();
    return found_.empty();
  }

 private:
  void playNext() {
    for (unsigned seed = next_++; seed <= wish_.last; seed = next_++) playOne(seed);
  }
  void playOne(unsigned seed) {
    constexpr size_t kept = 40;  // last lines of each seed
    static const std::string program = std::filesystem::read_symlink("/proc/self/exe");
    const std::string by =
        fmt::format("{} {} {}{} -n{}", wish_.player, seed, RandomPlayer::screen, wish_.circumstances, wish_.steps);
    FILE* said = popen(fmt::format("exec '{}' {} 2>&1", program, by).c_str(), "r");
    std::deque<std::string> last;
    size_t findings = 0;
    char* line = nullptr;
    size_t room = 0;
    for (ssize_t length; (length = getline(&line, &room, said)) > 0;) {
      last.emplace_back(line, size_t(length) - 1);
      if (auto found = Finding::read(last.back())) {
        ++findings;
        add(*found, by);
      }
      if (auto looked = Looked::read(last.back())) {
        std::lock_guard lock(mutex_);
        looked_.merge(looked->panels);
        last.pop_back();
      }
      if (last.size() > kept) last.pop_front();
    }
    std::free(line);
    const int end = pclose(said);
    const bool isPlayed = std::ranges::find(last, kEndMark) != last.end();
    if (!isPlayed) add(deathOf(last), by);
    std::string outcome = findings == 0 ? "silent" : fmt::format("{} findings", findings);
    if (!isPlayed) {
      outcome += ", ended early";
    } else if (end != 0 && findings == 0) {
      outcome += ", but it ended badly";
    }
    std::lock_guard lock(mutex_);
    std::cout << fmt::format("seed {}: {}\n", seed, outcome) << std::flush;
  }
  void tellLooked() const {
    const std::set<std::string> all = Looked::all();
    std::string others;
    for (const std::string& panel : all)
      if (!looked_.contains(panel)) others += " " + panel;
    std::cout << fmt::format("\nlooked closely at {} panels, and not at:{}\n", looked_.size(), others);
  }
  void add(const Finding& found, const std::string& by) {
    std::lock_guard lock(mutex_);
    found_.add(found, by);
  }

  const Wish wish_;
  std::atomic<unsigned> next_;
  std::mutex mutex_;
  Findings found_;
  std::set<std::string> looked_;  // panels
};

}  // namespace

int main(int count, char** arguments) try {
  const Wish wish = read(count, arguments);
  setenv("TZ", "CST-8", 1);
  const bool isSound = wish.first == wish.last ? play(wish) : Seeds(wish).play();
  return isSound ? 0 : 1;
} catch (const std::invalid_argument& wrong) {
  std::cerr << wrong.what() << std::endl;
  return 2;
}
