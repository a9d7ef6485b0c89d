// What a hero is worth now, and what the next level or star would add: the style "heroGains".
#pragma once
#include "component/screen/basic_component.h"
#include "game/proxy/heroes/hero_proxy.h"
#include "platform/scene/button.h"

class HeroGains final : public BasicComponent {
 public:
  static HeroGains& on(Node& place) { return place.getOrAttach<HeroGains>(); }
  explicit HeroGains(Node& place) : BasicComponent(place) {}  // called by on()

  // `digits`: how many decimals a gain in percent has.
  void show(const HeroInfo& hero, const HeroProxy::Attrs& attrs, int digits);
  void showStar(int command, int firstAttack);  // what the next star adds to these two; 0: nothing
  void celebrate();                             // after a level: the attributes gleam, one after the other

 private:
  struct Line {
    Node& root;
    Sprite& icon = root.find("icon");
    Text& name = root.find("nameTxt");
    Text& value = root.find("valueTxt");
    Text& add = root.find("addTxt");
    Node& light = root.find("light");
    void write(const std::string& current, const std::string& gain);
  };
  void beginGleaming();
  void gleam();
  std::vector<Line> lines_ = findNumbered<Line>("item", 8);
  size_t gleaming_ = 0;  // the line that gleams next
};
