// How screens show a treasure.
//
//   TreasureHead::on(find("head")).show(treasure);    // the style "treasureHead"
//   TreasureFacts::on(find("facts")).show(treasure);  // on its lines "basal1", "basal2"... and "high1", "high2"...
#pragma once
#include "component/screen/basic_component.h"
#include "component/widget/fact_line.h"
#include "game/proxy/gear/hero_treasure_proxy.h"

// A treasure's name and quality, the level of the slot that wears it, and its picture in the light of its quality. A
// weapon floats, a horse stands.
class TreasureHead final : public BasicComponent {
 public:
  static TreasureHead& on(Node& place) { return place.getOrAttach<TreasureHead>(); }
  explicit TreasureHead(Node& place) : BasicComponent(place) {}  // made by on()

  void show(const TreasureInfo& treasure);
  Node& nodeOverPicture() const { return effectsOver_; }  // where effects lie over the picture

 private:
  void showPlace(bool isWeapon);
  void showLights(bool isWeapon, int quality);

  Sprite& name_ = find("treasureNameImg");
  Sprite& color_ = find("treasureColorImg");
  Sprite& stage_ = find("stageNumImg");
  Node& picture_ = find("picture");
  Node& back_ = find("picture/back");
  Node& front_ = find("picture/front");
  Sprite& img_ = find("picture/img");
  Node& effectsOver_ = find("picture/shows");
  std::pair<int64_t, int> shown_;  // id and kind of the treasure that is seen
};

// What a treasure gives: its own attributes (basal) and the purified ones (high), which its record calls baseInfo.
// Lines it doesn't need are hidden.
class TreasureFacts final {
 public:
  static TreasureFacts& on(Node& place) { return place.getOrAttach<TreasureFacts>(); }
  explicit TreasureFacts(Node& place);  // made by on()

  enum Names { FULL, SHORT };  // 生命加成 or 生命
  void show(const TreasureInfo& treasure, Names names = FULL);
  static std::string levelText(int level);
  // One star for each purified attribute that the treasure may have, lit if the attribute has a level.
  static void renderStars(Node& stars, const TreasureInfo& treasure);

 private:
  static std::vector<FactLine> lines(Node& place, const std::string& name);
  std::vector<FactLine> basal_, high_;
  // Where the treasure's own attributes begin if there are purified ones beside them.
  const float besideX_;
};
