// For developers who change a design table while the client runs.
#pragma once
#include "framework/config_data.h"

void readTableAgain(TableName name);  // at its next use; rows of the old one stay valid
