#include "game/installation.h"

#include <set>

#include "framework/schemas.h"
#include "platform/core/log.h"

// A module's types are in one file. If any of them is known, that file can be read.
bool isInstallationWhole() {
  std::set<int> missing, known;
  for (const Schemas::Use& use : Schemas::uses()) {
    int module = Schemas::moduleOf(use.command);
    if (known.contains(module)) continue;
    if (Schemas::find(Schemas::typeName(use.command, use.way))) {
      known.insert(module);
      missing.erase(module);
    } else {
      missing.insert(module);
    }
  }
  for (int module : missing) logger::error("协议文件已损坏：M{}", module);
  return missing.empty();
}
