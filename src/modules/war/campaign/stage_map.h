// The map of a campaign: a long road with its cities, which the player scrolls. Those that can't be fought for yet lie
// in fog. On a layout's "stageMap map", whose "world" holds the ground and the cities "city1", "city2" ...
//
//   StageMap& map = StageMap::on(find("map"));
//   map.showName(map.city(3), name, badge);
//   map.setFog(map.city(3), false);        // the fog lifts, if there was any
#pragma once
#include "component/screen/basic_component.h"

class Effect;
class ScrollView;

class StageMap : public BasicComponent {
 public:
  static StageMap& on(Node& place) { return place.getOrAttach<StageMap>(); }
  explicit StageMap(Node& place);  // called by on()

  static void loadGround(int number);  // reads it ahead
  void setGround(int number);          // the number of a picture in bg/dungeon
  Node& city(int place) const { return world_.find("city" + std::to_string(place)); }
  // `badge`: 1 elite, 2 commander, anything else none.
  static void showName(Node& city, std::string_view name, int badge);
  static void setFog(Node& city, bool on);

  void pointAt(Node* city);  // the city to be fought for next; null: none
  bool isPointing() const;

  // Both scroll to a place of the road, in percent. The same jump again does nothing: the player may have scrolled the
  // map since.
  void jumpTo(float percent);
  void scrollTo(float percent);
  // The place nearest to `percent` from which the whole city is seen.
  float nearestPercentShowing(const Node& city, float percent) const;
  // Shows the start of the road, or as much further on as is needed to see the city that is pointed at.
  void jumpToStart();
  void forgetPosition() { shownPercent_.reset(); }  // so that the next jump scrolls in any case

 private:
  ScrollView& view_;
  Node& world_ = view_.content().find("world");
  Effect* marker_;
  int ground_ = 0;
  std::optional<float> shownPercent_;  // where jumpTo() or scrollTo() has scrolled last
};
