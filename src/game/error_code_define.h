// Results of checks that the client makes before it asks the server. They are the server's own for the same refusals,
// so that the same texts of ErrorCodeConfig tell them.
#pragma once

struct ErrorCodeDefine {
  // To build or upgrade (280001).
  static constexpr int M100001_1 = -1;    // no building and no slot there
  static constexpr int M100001_2 = -2;    // an upgrade is running
  static constexpr int M100001_3 = -3;    // highest level
  static constexpr int M100001_4 = -4;    // a resource is short
  static constexpr int M100001_5 = -5;    // another building's level is too low
  static constexpr int M100001_6 = -6;    // no free queue
  static constexpr int M100001_8 = -8;    // gold is short
  static constexpr int M100001_9 = -9;    // not open yet
  static constexpr int M100001_10 = -10;  // the type may not stand there
  static constexpr int M100001_11 = -11;  // another type stands there

  // To produce (280006).
  static constexpr int M100006_4 = -4;  // the queue is full
};
