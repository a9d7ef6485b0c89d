// The design tables as they were before an update that the game server already has.
#pragma once
#include <string>

#include "monkey/nonsense.h"

// Writes the tables that differ into the folder, as excelConfig/..., and says what they lack.
std::string writeOlderTables(const std::string& folder, Nonsense& random);
