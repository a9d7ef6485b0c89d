// An adviser at full length, with name, stars, skills and what he is busy with, on the place that a layout keeps for him.
//
//   AdviserCard::on(row.card).show({.typeId = adviser.typeId, .stars = adviser.lv});
//   AdviserFacts::on(find("facts")).show(ConsigliereProxy::getLvDataOrBase(adviser.typeId, adviser.lv));
#pragma once
#include <string>
#include <vector>

#include "component/screen/basic_component.h"
#include "component/widget/fact_line.h"
#include "framework/table.h"

struct AdviserCardLook {
  int typeId = 0;  // 0: an empty card
  int stars = 0;
  // The path of the picture that names his post, or says that he is away.
  std::string title = {};
  std::string description = {};  // below the card
  bool showSkills = true, showLight = true, showGround = false;
  bool greyed = false;  // for an adviser whom the player doesn't have
  bool isKnown = true;  // false: only his shadow is seen
  bool operator==(const AdviserCardLook&) const = default;
};

class AdviserCard : public Owner {
 public:
  static AdviserCard& on(Node& holder) { return holder.getOrAttach<AdviserCard>(); }
  void show(const AdviserCardLook& look);

  explicit AdviserCard(Node& holder);  // made by on()

 private:
  void showFigure(const Row& adviser, const AdviserCardLook& look);
  void showTitle(const std::string& picture);
  void showLight(int quality);
  void showSkills(const Row& adviser, bool greyed);

  Node& root_;
  Vec2 bodyPlace_;  // where a figure stands whose picture needs no shift
  AdviserCardLook look_;
  bool isDrawn_ = false;
  std::string lightEffect_;  // the one that plays now
};

// One of several advisers in a row of a list: the style "adviserRow".
struct AdviserCell {
  Node& root;
  Node& card = root.find("card");
};

// What an adviser adds to the soldiers of his team: up to six lines, in the middle of the place ("adviserFacts"). The
// row is one of CounsellorConfig, or of CounsellorLvupConfig from the first star on.
class AdviserFacts : public BasicComponent {
 public:
  static AdviserFacts& on(Node& place) { return place.getOrAttach<AdviserFacts>(); }
  explicit AdviserFacts(Node& place) : BasicComponent(place) {}  // made by on()
  void show(const Row& level);

 private:
  std::vector<FactLine> lines_ = findNumbered<FactLine>("line", 6);
};

struct AdviserSkill {
  std::string name;    // with its level: "火攻Lv3"
  std::string effect;  // what it does, in words

  // `level` is a row as for AdviserFacts.
  static std::vector<AdviserSkill> of(const Row& level);
  static std::vector<AdviserSkill> withTalent(int typeId, int stars);  // the talent comes last
};
