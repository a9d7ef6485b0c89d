// Golden eggs: nine of them, and a hammer for each that is to be broken.
#pragma once
#include "game/proxy/events/smash_egg_proxy.h"
#include "modules/events/activity_module.h"
#include "platform/scene/text.h"

class SmashEggPanel : public ActivityPanel {
 public:
  static constexpr auto NAME = "SmashEggPanel";
  explicit SmashEggPanel(const PanelPlace& place);

 private:
  static constexpr int EGGS = 9;
  static constexpr int ALL = -1;  // in place of an egg's index
  struct Egg {
    Node& root;
    Sprite& shell = root.find("shell");
    Node& glow = root.find("glow");
    bool isBroken = false;
  };
  struct Prize {
    Node& root;
    Node& icon = root.find("icon");
    Vec2 home = root.position();
  };
  void updateValue();
  WinningsShown onSmashEggResp(const SmashedEggs& answer);
  void startAnew() override;
  void onShowHandler() override;
  void restoreEggs();
  void onEggTouched(int eggIndex);
  std::optional<Offer> smashOffer(int eggIndex);
  void smash(int eggIndex, int times);
  void breakEgg(size_t eggIndex, const RewardItem& reward);
  void crack(size_t eggIndex);
  void awaitCollect();
  void onCollect();
  void flyToBag(Prize& prize);
  void scheduleWobble();
  void wobble(Egg& egg, float degrees);
  void pulse(Text& number);
  // Makes the call after this many seconds, unless startAnew() comes before.
  void after(float seconds, const Handler<void()>& call);

  int tappedEgg_ = ALL;  // its index; ALL: the button for all eggs was tapped
  std::vector<Egg> eggs_ = findNumbered<Egg>("eggs/egg", EGGS);
  std::vector<Prize> prizes_ = findNumbered<Prize>("prizes/prize", EGGS);
  Node& dim_ = find("dim");    // lies between the eggs and the prizes
  Node& mask_ = find("mask");  // covers the eggs until the player takes the prizes
  Node& yard_ = find("eggs");
  Node& hint_ = find("mask/hintTxt");
  Text& hammersTxt_ = find("head/hammersTxt");
  Text& leftTxt_ = find("foot/leftTxt");
  Button& allBtn_ = find("foot/allBtn");
};

using SmashEggModule = ActivityScreenOf<ActivityDefine::LIMIT_SMASHEGG_ID, SmashEggPanel>;
