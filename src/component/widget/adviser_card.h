// An adviser at full length, with name, stars, skills and what he is busy with, on the place that a layout keeps for him.
//
//   AdviserCard::on(row.card).show({.typeId = adviser.typeId, .stars = adviser.lv});
//   RichLabel::on(infoTxt).setString(AdviserTexts::attributes(row));
#pragma once
#include <string>
#include <vector>

#include "framework/table.h"
#include "platform/core/rich_text.h"
#include "platform/scene/node.h"

struct AdviserCardLook {
  int typeId = 0;  // 0: an empty card
  int stars = 0;
  std::string title = {};        // a picture: his post, or that he is away
  std::string description = {};  // below the card
  bool showSkills = true, showLight = true, showGround = false;
  bool greyed = false;      // not owned
  bool isKnown = true;      // else a shadow stands for him
  bool operator==(const AdviserCardLook&) const = default;
};

class AdviserCard : public Owner {
 public:
  static AdviserCard& on(Node& holder) { return holder.as<AdviserCard>(); }
  void show(const AdviserCardLook& look);

  explicit AdviserCard(Node& holder);  // by on()

 private:
  void showFigure(const Row& adviser, const AdviserCardLook& look);
  void showTitle(const std::string& picture);
  void showLight(int quality);
  void showSkills(const Row& adviser, bool greyed);

  Node& root_;
  AdviserCardLook look_;
  bool drawn_ = false;
  std::string effect_;  // that plays
};

// What an adviser is good for. The row is one of CounsellorConfig, or of CounsellorLvupConfig from the first star on.
struct AdviserTexts {
  static RichLabelLines attributes(const Row& row);
  struct Skill {
    std::string key, val;  // "火攻Lv3", what it does
  };
  static std::vector<Skill> skills(const Row& adviser);  // the talent last
};
