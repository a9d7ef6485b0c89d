// A talent of the war books as it stands for the player.
#pragma once
#include "framework/table.h"

struct Talent {
  explicit Talent(Row talent);

  // The row in WarBookTalent. With an `effectShow` above 0, as formations have it, the talent has a larger frame and
  // effect.
  Row row;
  int id;
  int level;  // 0: the talent isn't learnt
  int highestLevel;
  bool isOpen = false;       // all that the talent needs has been learnt and built
  bool isClassFull = false;  // it isn't learnt, and no further one of its class can be
  bool isFormation;          // only formations are put to use, one at a time
  bool isInUse = false;
  Row next;  // a row of WarBookUpgrade; none at the highest level

  bool canRise() const { return isOpen && next; }
  std::string name() const { return std::string(row.text("name")); }
  std::string picture() const;
  const char* framePicture() const {
    return row.num("effectShow") > 0 ? "images/personInfo/skillbg2.png" : "images/personInfo/skillbg1.png";
  }

  struct Need {
    int id = 0, level = 0;  // the id of a talent, or a kind of building
    FIELDS(id, level)
    bool isMet() const;  // only for talents; for the building, ask hasBuilding()
  };
  // The talent needs all of needs(), or one of others(); and the building.
  const std::vector<Need>& needs() const { return row.cells<Need>("unlockCondition"); }
  const std::vector<Need>& others() const { return row.cells<Need>("otherCondition"); }
  const Need& building() const { return row.cell<Need>("buildCondition"); }
  bool hasBuilding() const;
};
