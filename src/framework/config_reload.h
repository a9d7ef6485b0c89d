// For developers who change a design table while the client runs, and for a game server in the client's process.
#pragma once
#include <memory>

#include "framework/config_data.h"

// The table is read anew at its next use. Rows of the old one stay valid.
void readTableAgain(TableName name);

// A second set of design tables, for a server whose tables are newer than the client's. ConfigDataManager reads them
// while the server is at work.
class OtherTables {
 public:
  OtherTables();
  ~OtherTables();
  void swapWithUsed();  // before the server's work, and again after it

 private:
  struct Kept;
  std::unique_ptr<Kept> kept_;
};
