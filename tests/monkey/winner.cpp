// A player who takes what he can get: he claims, opens, draws, buys and fights. What the server gives him, his screen must
// show, and once: neither nothing, nor twice, nor another number.
#include "component/screen/basic_panel.h"
#include "game/effect_queue_manager.h"
#include "monkey/random_player.h"
#include "monkey/shown_gains.h"
#include "platform/scene/button.h"
#include "play/client.h"

namespace {

class Winner final : public RandomPlayer {
 public:
  using RandomPlayer::RandomPlayer;

  void play(int steps) override {
    account_ = random_.oneOf(allAccounts);
    server().play(account_);
    equip();
    enter(chosenWindow());
    for (int step = 0; step < steps; ++step) {
      trail_.clear();
      say(account_);
      compareGains([this] {
        reachCity();  // he agrees to what stands open
        endGuide();
        leave();
      });
      if (random_.chance(5)) compareGains([this] { beginDay(); });
      compareGains(chooseScreen());
      for (size_t acts = 4 + random_.below(10); acts > 0; --acts, ++step) compareGains([this] { act(); });
    }
  }

 private:
  Way chooseScreen() {
    static const std::vector<std::string> generous{
        "ArenaModule",       "BagModule",         "DungeonModule",        "DungeonXModule",  "EmperorCityModule",
        "LegionSceneModule", "LegionTaskModule",  "LegionWelfareModule",  "LimitExpModule",  "LordCityModule",
        "MailModule",        "MapMilitaryModule", "PopularSupportModule", "PubModule",       "RebelsModule",
        "RegionModule",      "RoleInfoModule",    "TaskModule",           "VipSupplyModule", "WorldBossModule"};
    const size_t kind = random_.below(100);
    if (kind < 30) return toActivity();
    if (kind < 35) return toTile();
    return kind < 80 ? toScreen(random_.oneOf(generous)) : toScreen();
  }

  // Mostly a button with text: it does something.
  Node* choose() {
    if (Node* box = Client::popup("UIMessageBox"); box && random_.chance(80)) return &box->find<Button>("okBtn");
    Node* chosen = something();
    for (int tries = random_.chance(85) ? 20 : 0; tries > 0; --tries, chosen = something())
      if (auto* button = dynamic_cast<Button*>(chosen); button && !button->text().empty()) break;
    return chosen;
  }
  static bool isBusy() { return !EffectQueueManager::isComplete() || isFighting(); }

  void act() {
    endGuide();
    Node* chosen = choose();
    if (!chosen) return;
    say("tap " + nameOf(*chosen));
    tap(middleOf(*chosen));
    if (random_.chance(10) && Client::isAt(GameStates::Scene)) {
      say("leave at once");
      leave();
    }
  }

  void leave() {
    closeScreens();
    hasLeft_ = true;
  }
  void frame() override {
    constexpr unsigned framesPerLook = 5;
    RandomPlayer::frame();
    if (shown_ && ++frames_ % framesPerLook == 0) shown_->look();
  }
  // Collects what the server gives him meanwhile. Returns whether there was something, or his screen still shows it.
  bool collectGains(size_t frames) {
    pass(frames);
    const auto more = server().takeGained();
    for (const auto& [by, some] : more) gained_[by].insert(gained_[by].end(), some.begin(), some.end());
    return !more.empty() || isBusy();
  }
  void compareGains(const std::function<void()>& deed) {
    constexpr size_t showFrames = 400;
    constexpr int mostLooks = 5;
    if (!shown_) {
      shown_.emplace();
      gained_.clear();
      server().takeGained();
      server().forgetSent();
    }
    deed();
    const size_t answered = 40 + size_t(lateness() * second);
    if (collectGains(answered)) {
      for (int looks = 0; collectGains(showFrames); ++looks)
        if (looks == mostLooks) return;  // the rest is shown after his next taps
    }
    if (std::exchange(mayMissGains_, false)) return shown_.reset();
    std::string asked;
    for (const std::string& one : server().sent())
      if (gained_.contains(std::atoi(one.c_str()))) asked += ", asked " + one;
    for (const auto& wrong : shown_->compare(gained_, std::exchange(hasLeft_, false)))
      report(wrong.what, wrong.example + asked);
    shown_.reset();
  }

  std::optional<ShownGains> shown_;  // while he gains something
  bool hasLeft_ = false;             // the screen that he has tapped, meanwhile
  unsigned frames_ = 0;
  std::map<int, std::vector<RewardItem>> gained_;
};

}  // namespace

std::unique_ptr<RandomPlayer> makeWinner(unsigned seed) { return std::make_unique<Winner>(seed); }
