// A ranking changes while the player looks at it, but the server sends it only on request. So the panel asks again and
// again. Its update() is called every second:
//
//   void update() override { news_.everyTenSeconds([] { proxy<RebelsProxy>().askRanks(); }); }
#pragma once

class RankingNews {
 public:
  template <class F>
  void everyTenSeconds(const F& ask) {
    constexpr int pause = 10;  // s
    ++seconds_;
    if (seconds_ % pause == 0) ask();
  }

 private:
  int seconds_ = 0;
};
