// A wheel with the prizes of a lottery. A light runs over them, slows down and stops on what was won.
//
//   PrizeWheel& wheel = find("wheel").getOrAttach<PrizeWheel>();  // on a "prizeWheel" of the layout
//   wheel.show(rows);                                             // of CurrentRewardConfig
//   wheel.run(pauses, handler(this, &X::onStopped));              // it stops after as many slots as there are pauses
#pragma once
#include "component/screen/basic_component.h"
#include "framework/table.h"
#include "platform/scene/sprite.h"

class PrizeWheel : public BasicComponent {
 public:
  explicit PrizeWheel(Node& layout);  // made by getOrAttach()

  enum Names { WITHOUT_NAMES, WITH_NAMES };  // under the prizes
  void show(const std::vector<Row>& rows, Names names = WITHOUT_NAMES);
  int count() const { return count_; }  // places on the wheel: 8 or 12
  // The row's place on the wheel, counted from 0. A row that isn't there yields 0, too.
  int slotOf(int rowId) const;
  // The light begins at slot 0. `pauses` are the seconds that it stays on each slot before the last.
  void run(const std::vector<float>& pauses, const Handler<void()>& onStopped);
  void shine(int slot);  // the prize on this slot was won
  void rest();           // ends whatever runs

 private:
  static constexpr int MOST = 12;
  struct Slot {
    Node& root;
    Node& icon = root.find("icon");
    int rowId = 0;
  };
  void light(size_t step, float pause);
  void flash(std::string_view effect, int slot);

  std::vector<Slot> slots_ = findNumbered<Slot>("slot", MOST);
  Sprite& disc_ = find("disc");
  Sprite& needle_ = find("needle");
  Node& running_ = find("running");
  int count_ = MOST;
};
