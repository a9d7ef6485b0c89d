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
  static constexpr int EGGS = 9, ALL = -1;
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
  Winnings onSmashEggResp(const SmashedEggs& answer);
  void startAnew() override;
  void onShowHandler() override;
  void makeWhole();
  void onTouched(int egg);
  std::optional<Offer> smashesOffer(int egg);
  void send(int egg, int times);
  void breakEgg(size_t egg, const RewardItem& prize);
  void crack(size_t egg);
  void awaitCollect();
  void onCollect();
  void fly(Prize& prize);
  void awaitWobble();
  void wobble(Egg& egg, float degrees);
  void pulse(Text& number);
  void after(float seconds, const Handler<void()>& call);  // unless startAnew() comes before

  int egg_ = ALL;  // index of the egg that was tapped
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
