// A ranking changes while the player looks at it, and the server tells it on request alone:
//
//   void update() override { news_.ask([] { proxy<RebelsProxy>().askRanks(); }); }       // every second
#pragma once

class RankingNews {
 public:
  template <class F>
  void ask(const F& question) {
    constexpr int pause = 10;  // s
    if (++seconds_ % pause != 0) return;
    question();
  }

 private:
  int seconds_ = 0;
};
