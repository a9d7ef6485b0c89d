// The names of modules, and the messages that open and close them.
#pragma once
#include <any>
#include <string>
#include <string_view>

#include "platform/core/handler.h"

// A module's name carries the type of what it is opened with: a wrong payload does not compile.
// The names are in game/modules/, one file for each subject. Tables, saved records and the server write them as texts,
// so they never change. The payload is defined beside the model that it belongs to; the module's name needs no more of
// it than `struct HeroTrainOpen;`.
template <class P = None>
struct ModuleName {
  std::string_view name;
  operator std::string() const { return std::string(name); }
};

// What a module is shown with.
struct ExtraMsg {
  std::string panelName = {};  // a panel or tab of the module; empty: the usual one
  std::any data = {};

  // Null when the module was opened by its bare name: tables, jumps and the guide know no payload.
  template <class P>
  const P* get(ModuleName<P>) const {
    return std::any_cast<P>(&data);
  }
};

struct ModuleOpenMsg {
  std::string moduleName;
  ExtraMsg extraMsg = {};
  bool isPerLoad = false;  // it shows at once, without its entrance
  // The module that this one replaces on screen. It comes back when this one closes.
  std::string srcModule = {};
};

struct ModuleCloseMsg {
  std::string moduleName;
  bool unlink = false;  // the module that this one replaced stays away
};
