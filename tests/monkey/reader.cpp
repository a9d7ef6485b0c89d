// Scenarios lead to nearly every panel, in the states that matter. This player looks on while one is played, and stops
// at whatever it shows: he looks closely in a process of its own, so that the scenario goes on as if he hadn't. In the
// end he logs in again. Each seed is a scenario; higher seeds play them again, on other phones.
#include <filesystem>
#include <iostream>

#include "component/screen/basic_panel.h"
#include "game/guide_manager.h"
#include "game/modules/world.h"
#include "monkey/close_look.h"
#include "monkey/run_in_fork.h"
#include "play/client.h"
#include "support/folders.h"

namespace {

class Reader final : public CloseLook {
 public:
  using CloseLook::CloseLook;

  void play(int) override {
    static const std::vector<Size> windows{{640, 960}, {1080, 2400}, {720, 1600}};
    const std::vector<std::string> all = scenarios();
    const std::string& scenario = all[seed_ % all.size()];
    play_.useFrame(windows[seed_ / all.size() % windows.size()]);
    prepareForks();
    account_ = "player";

    log(scenario);
    play_.onHeld = [this](const std::string& line) { lookAfterStep(line); };
    const std::string failure = play_.run(scenario);
    if (!failure.empty()) std::cout << failure << std::endl;  // no finding: on another phone its taps may miss
    if (isPlaying()) compareWithNewLogin();
  }

 private:
  static std::vector<std::string> scenarios() {
    std::vector<std::string> files;
    for (const auto& file : std::filesystem::recursive_directory_iterator(inSource("tests/scenarios"))) {
      const std::filesystem::path& path = file.path();
      const bool isPartOfOthers = path.parent_path().filename() == "steps";
      if (path.extension() == ".txt" && !isPartOfOthers && path.stem() != "nonsense") files.push_back(path.string());
    }
    std::ranges::sort(files);
    return files;
  }

  void lookAfterStep(const std::string& line) {
    trail_ += ", " + line;
    isOnPhone_ |= line.starts_with("phone ");
    isInvented_ |=
        line.starts_with("server push") || line.starts_with("server answer") || line.starts_with("open Gallery");
    if (!isPlaying()) return;

    const std::set<std::string> shown = panelNames();
    const bool isNew = std::ranges::any_of(shown, [&](const std::string& name) { return !lookedAt_.contains(name); });
    if (!isNew && !random_.chance(10)) return;

    passFrames(3);  // messages on their way would be lost to the other process
    const Json outcome = runInFork([this]() -> Json {
      passFrames(5 * second);
      if (isInvented_ || isBattle() || GuideManager::isStartGuide()) {  // a close look would end these
        checkTexts();
      } else {
        stopTime();
        lookClosely();
        startTime();
      }
      const bool looksClosely = !isInvented_;
      if (!isOnPhone_) tryButtons(looksClosely);
      return {{"looked", lookedAt_}, {"tried", triedButtons_}};
    });
    if (outcome.contains("fault")) return report(outcome["fault"], "");

    for (const Json& name : outcome["looked"]) lookedAt_.insert(name);
    for (const Json& name : outcome["tried"]) triedButtons_.insert(name);
    lookedAt_.insert(shown.begin(), shown.end());
    if (random_.chance(5)) compareWithNewLogin();  // the scenario's next steps may fail after that
  }

  static bool isBattle() { return Client::panel("BattlePanel"); }

  // Compares the screens that stay open when the link is lost.
  void compareWithNewLogin() {
    server().beLate(0);
    passFrames(5 * second);
    if (isInvented_ || isBattle() || Client::messageBoxes() > 0 || GameUi::current().isModuleShow(Modules::MapModule))
      return;

    auto look = [this] {
      passFrames(5 * second);
      skipGuide();
      return Seen::now();
    };
    stopTime();
    const Seen first = look();
    const Seen before = look();
    std::set<std::string> restless = Seen::differing(first, before);
    auto lookAfterLogin = [&] {
      const Seen after = look();
      restless.merge(Seen::panelsThatCameOrWent(before, after));  // a login closes popups and the map
      return after;
    };
    logInAgain(before, lookAfterLogin, restless);
    startTime();
  }

  bool isOnPhone_ = false;   // then many buttons only do something outside the client
  bool isInvented_ = false;  // the player has been shown what the server's rules don't know
};

}  // namespace

std::unique_ptr<RandomPlayer> makeReader(unsigned seed) { return std::make_unique<Reader>(seed); }
