// The tavern: two tables at which cards are opened, and a counter where the wine points they bring buy other things.
#pragma once
#include "component/screen/basic_module.h"

class PubModule : public BasicModule {
 public:
  PubModule();

 private:
  void askAll();
};
