// Players have to register under their real names where the server asks for it.
#pragma once
#include "game/proxy/basic_proxy.h"

struct RealNameInfo {
  enum { NOT_ASKED_FOR };
  int state = NOT_ASKED_FOR;
  FIELDS(state)
};

class RealNameProxy final : public BasicProxy {
 public:
  RealNameProxy();
};
