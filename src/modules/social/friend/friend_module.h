// The player's friends, and the places of the world map that he has marked.
#pragma once
#include "component/screen/basic_module.h"

class FriendModule : public BasicModule {
 public:
  FriendModule();

 private:
  void onHideModule() override;
};
