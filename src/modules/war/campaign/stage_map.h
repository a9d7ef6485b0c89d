// The map of a campaign: a long road with its towns, which a finger moves. Those that can't be fought for yet lie in
// fog. On a layout's "stageMap map", whose "world" holds the ground and the towns "city1", "city2" ...
//
//   StageMap& map = StageMap::on(find("map"));
//   map.write(map.city(3), name, badge);
//   map.setFog(map.city(3), false);        // lifts, if there was any
#pragma once
#include "component/screen/basic_component.h"

class Effect;
class ScrollView;

class StageMap : public BasicComponent {
 public:
  static StageMap& on(Node& place) { return place.getOrAttach<StageMap>(); }
  explicit StageMap(Node& place);  // called by on()

  void setGround(int number);  // the number of a picture in bg/dungeon
  Node& city(int place) const { return world_.find("city" + std::to_string(place)); }
  // `badge`: 1 elite, 2 commander, anything else none.
  static void write(Node& city, std::string_view name, int badge);
  static void setFog(Node& city, bool on);

  void point(Node* city);  // points at the town to be fought for next; null: at none
  bool isPointing() const;

  // Both show a place of the road, in percent. The same jump again does nothing: the player may have moved the map
  // since.
  void jumpTo(float percent);
  void scrollTo(float percent);
  // The place nearest to `percent` that shows the whole town.
  float nearestShowing(const Node& city, float percent) const;
  // Shows the start of the road, or so much further on that the town pointed at is seen.
  void jumpToStart();
  void leave() { shown_.reset(); }  // the next jump moves the map in any case

 private:
  ScrollView& view_;
  Node& world_ = view_.content().find("world");
  Effect* marker_;
  int ground_ = 0;
  std::optional<float> shown_;  // the place that jumpTo() or scrollTo() has shown last
};
