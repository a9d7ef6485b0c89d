// A player who takes what he can get: he claims, opens, draws, buys and fights. What the server gives him, his screen
// must show, and once: neither nothing, nor twice, nor another number.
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
    giveRiches();
    startAndReachCity(windowOfSeed());

    for (int step = 0; step < steps; ++step) {
      trail_.clear();
      log(account_);
      compareGains([this] {
        reachCity();  // says yes to a question that is still open
        skipGuide();
        leaveScreens();
      });
      if (random_.chance(5)) compareGains([this] { beginDay(); });
      compareGains(toGenerousPlace());
      for (size_t acts = 4 + random_.below(10); acts > 0; --acts, ++step) compareGains([this] { act(); });
    }
  }

 private:
  // ---- what he does

  Route toGenerousPlace() {
    static const std::vector<std::string> generous{
        "ArenaModule",       "BagModule",         "DungeonModule",        "DungeonXModule",  "EmperorCityModule",
        "LegionSceneModule", "LegionTaskModule",  "LegionWelfareModule",  "LimitExpModule",  "LordCityModule",
        "MailModule",        "MapMilitaryModule", "PopularSupportModule", "PubModule",       "RebelsModule",
        "RegionModule",      "RoleInfoModule",    "TaskModule",           "VipSupplyModule", "WorldBossModule"};
    const size_t kind = random_.below(100);
    if (kind < 30) return toRandomActivity();
    if (kind < 35) return toRandomTile();
    return kind < 80 ? toScreen(random_.oneOf(generous)) : toRandomScreen();
  }

  void act() {
    skipGuide();
    Node* chosen = chooseTarget();
    if (!chosen) return;
    log("tap " + pathOf(*chosen));
    tap(middleOf(*chosen));
    if (random_.chance(10) && Client::isAt(GameStates::Scene)) {
      log("leave at once");
      leaveScreens();
    }
  }

  Node* chooseTarget() {
    if (Node* question = Client::popup("UIMessageBox"); question && random_.chance(80))
      return &question->find<Button>("okBtn");
    return randomTargetPreferringButtons(85);
  }

  void leaveScreens() {
    closeScreens();
    hasLeft_ = true;
  }

  // ---- what he gains

  void compareGains(const std::function<void()>& deed) {
    constexpr size_t showLength = 400;  // frames
    constexpr int mostLooks = 5;
    if (!shown_) {
      shown_.emplace();
      gained_.clear();
      server().takeGained();
      server().forgetSent();
    }

    deed();
    const size_t untilAnswered = 40 + size_t(secondsLate() * second);
    collectGains(untilAnswered);
    for (int looks = 0; mayShowMore_; ++looks) {
      collectGains(showLength);
      if (mayShowMore_ && looks == mostLooks) return;  // the rest is shown after his next taps
    }
    if (std::exchange(mayMissGains_, false)) return shown_.reset();

    std::string asked;
    for (const std::string& request : server().sent())
      if (gained_.contains(commandOf(request))) asked += ", asked " + request;
    for (const ShownGains::Fault& fault : shown_->findFaults(gained_, std::exchange(hasLeft_, false)))
      report(fault.what, fault.example + asked);
    shown_.reset();
  }

  // Lets time pass, and collects what the server gives the player meanwhile.
  void collectGains(size_t frames) {
    passFrames(frames);
    const std::map<int, std::vector<RewardItem>> gains = server().takeGained();
    for (const auto& [command, things] : gains)
      gained_[command].insert(gained_[command].end(), things.begin(), things.end());
    mayShowMore_ = !gains.empty() || !EffectQueueManager::isComplete() || isFighting();
  }

  void playFrame() override {
    constexpr unsigned framesPerLook = 5;
    RandomPlayer::playFrame();
    if (!shown_) return;
    ++frames_;
    if (frames_ % framesPerLook == 0) shown_->look();
  }

  std::optional<ShownGains> shown_;                // while he gains something
  std::map<int, std::vector<RewardItem>> gained_;  // by the command that brought it
  bool mayShowMore_ = false;                       // something has just come, or the screen still shows it
  bool hasLeft_ = false;                           // the screen that he has tapped, meanwhile
  unsigned frames_ = 0;                            // while he gains something
};

}  // namespace

std::unique_ptr<RandomPlayer> makeWinner(unsigned seed) { return std::make_unique<Winner>(seed); }
