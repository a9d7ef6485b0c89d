// Scenarios lead to nearly every panel, in the states that matter. This player looks on while one is played, and stops at
// whatever it shows: he looks closely in a process of its own, so that the scenario goes on as if he hadn't. In the end he
// logs in again. Each seed is a scenario; higher seeds play them again, on other phones.
#include <filesystem>
#include <iostream>

#include "component/screen/basic_panel.h"
#include "game/game_config.h"
#include "game/guide_manager.h"
#include "game/modules/world.h"
#include "monkey/aside.h"
#include "monkey/close_look.h"
#include "play/client.h"
#include "support/folders.h"

namespace {

class Reader final : public CloseLook {
 public:
  explicit Reader(unsigned seed) : CloseLook(seed), seed_(seed) {}

  void play(int) override {
    static const std::vector<Size> frames{{640, 960}, {1080, 2400}, {720, 1600}};
    const std::vector<std::string> all = scenarios();
    const std::string& scenario = all[seed_ % all.size()];
    player_.useFrame(frames[seed_ / all.size() % frames.size()]);
    prepareAside();
    account_ = "player";
    say(scenario);
    player_.onHeld = [this](const std::string& line) { look(line); };
    const std::string failure = player_.run(scenario);
    if (!failure.empty()) std::cout << failure << std::endl;  // no finding: on another phone its taps may miss
    if (isPlaying()) comeBack();
  }

 private:
  static std::vector<std::string> scenarios() {
    std::vector<std::string> files;
    for (const auto& file : std::filesystem::recursive_directory_iterator(inSource("tests/scenarios"))) {
      if (file.path().extension() == ".txt" && file.path().parent_path().filename() != "steps" &&
          file.path().stem() != "nonsense")
        files.push_back(file.path().string());
    }
    std::ranges::sort(files);
    return files;
  }

  void look(const std::string& line) {
    trail_ += ", " + line;
    isOnPhone_ |= line.starts_with("phone ");
    if (line.starts_with("server push") || line.starts_with("server answer") || line.starts_with("open Gallery"))
      isInvented_ = true;
    if (!isPlaying()) return;
    const std::set<std::string> shown = panels();
    const bool isNew = std::ranges::any_of(shown, [&](auto& name) { return !looked_.contains(name); });
    if (!isNew && !random_.chance(10)) return;
    pass(3);  // messages on their way would be lost to the other process
    const Json told = aside([this]() -> Json {
      pass(5 * second);
      if (isInvented_ || isBattle() || GuideManager::isStartGuide()) {  // a close look would end these
        readClosely();
      } else {
        stopTime();
        lookClosely();
        startTime();
      }
      const bool looksOn = !isInvented_;
      if (!isOnPhone_) tryButtons(looksOn);
      return {{"looked", listOf(looked_)}, {"tried", listOf(tried_)}};
    });
    if (told.contains("fault")) return report(told["fault"], "");
    for (const Json& name : told["looked"]) looked_.insert(name);
    for (const Json& name : told["tried"]) tried_.insert(name);
    looked_.insert(shown.begin(), shown.end());
    if (random_.chance(5)) comeBack();  // the scenario's next steps may fail after that
  }
  static bool isPlaying() {
    return Client::isAt(GameStates::Scene) && GameConfig::run().isConnected && GameConfig::run().isInitRoleInfo;
  }

  static bool isBattle() { return Client::panel("BattlePanel"); }

  // Logs in again, and compares the screens that stay open when the link is lost.
  void comeBack() {
    server().beLate(0);
    pass(5 * second);
    if (isInvented_ || isBattle() || Client::messageBoxes() > 0 || GameUi::current().isModuleShow(Modules::MapModule))
      return;
    auto look = [this] {
      pass(5 * second);
      endGuide();
      return Seen::now();
    };
    stopTime();
    const Seen first = look(), before = look();
    std::set<std::string> restless = Seen::moving(first, before);
    auto lookAfterLogin = [&] {
      const Seen after = look();
      restless.merge(Seen::comings(before, after));  // a login closes popups and the map
      return after;
    };
    logInAgain(before, lookAfterLogin, restless);
    startTime();
  }

  const unsigned seed_;
  bool isOnPhone_ = false;   // then many buttons only do something outside the client
  bool isInvented_ = false;  // the player has been shown what the server's rules don't know
};

}  // namespace

std::unique_ptr<RandomPlayer> makeReader(unsigned seed) { return std::make_unique<Reader>(seed); }
