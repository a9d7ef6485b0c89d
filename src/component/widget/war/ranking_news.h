// A ranking changes while the player looks at it, and the server tells it on request alone:
//
//   void update() override { news_.everyTenSeconds([] { proxy<RebelsProxy>().askRanks(); }); }
#pragma once

class RankingNews {
 public:
  template <class F>
  void everyTenSeconds(const F& ask) {
    constexpr int pause = 10;  // s
    if (++seconds_ % pause != 0) return;
    ask();
  }

 private:
  int seconds_ = 0;
};
