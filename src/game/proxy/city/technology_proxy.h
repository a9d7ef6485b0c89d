// The levels of the academy's sciences. They come with the academy's building record, and rise with its orders.
#pragma once
#include "framework/table.h"
#include "game/proxy/basic_proxy.h"

struct TechnologyInfo {
  int typeid_ = 0, level = 0;
  FIELDS(typeid_, level)
};

class TechnologyProxy final : public BasicProxy {
 public:
  void initTechnology(const std::vector<TechnologyInfo>& infos);  // sciences that it doesn't name are at level 0
  void updateTechnologyInfo(int type, int level) { levels_[type] = level; }
  int getTechnologyLevel(int type) const;
  bool isComplete() const;  // all sciences have reached their highest level

  static Row rowOf(int type);  // what it is called, does and needs
  // What the step from a level to the next one takes. The highest level has none.
  static Row stepFrom(int type, int level);
  // Whether a science raises what the city yields of a resource: iron, stones, wood, food, silver.
  static constexpr bool isResourcesType(int type) {
    return type == 1 || type == 4 || type == 7 || type == 10 || type == 14;
  }

 private:
  std::map<int, int> levels_;
};
