// A talent of the war books as it stands for the player.
#pragma once
#include "framework/table.h"

struct Talent {
  explicit Talent(Row talent);

  Row row;  // of WarBookTalent; `effectShow` above 0, as of formations: shown with another frame and effect
  int id, level, most;
  bool isOpen = false;       // all that the talent needs has been learnt and built
  bool isClassFull = false;  // it isn't learnt, and no further one of its class can be
  bool isFormation, isInUse = false;
  Row next;  // a row of WarBookUpgrade; none at the highest level

  bool canRise() const { return isOpen && next; }
  std::string name() const { return std::string(row.text("name")); }
  std::string picture() const;

  struct Need {
    int what = 0, level = 0;  // a talent, or a kind of building
    FIELDS(what, level)
    bool isMet() const;  // only of a talent; hasBuilding() tells it of the building
  };
  const std::vector<Need>& needs() const { return row.cells<Need>("unlockCondition"); }  // it needs all of these
  const std::vector<Need>& others() const { return row.cells<Need>("otherCondition"); }  // or one of these
  const Need& building() const { return row.cell<Need>("buildCondition"); }
  bool hasBuilding() const;
};
