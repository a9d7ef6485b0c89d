// For developers who change a design table while the client runs, and for servers that share its process.
#pragma once
#include <memory>

#include "framework/config_data.h"

void readTableAgain(TableName name);  // at its next use; rows of the old one stay valid

// A second set of design tables, for a game server in the same process whose tables are newer than the client's.
class OtherTables {
 public:
  OtherTables();
  ~OtherTables();
  void exchange();  // with those in use

 private:
  struct Kept;
  std::unique_ptr<Kept> kept_;
};
