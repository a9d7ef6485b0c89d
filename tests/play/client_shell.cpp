#include "play/shell.h"

std::unique_ptr<Shell> makeShell() { return std::make_unique<Shell>(); }
