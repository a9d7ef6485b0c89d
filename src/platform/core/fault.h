// A mistake of our own: a missing layout, widget, table, column, field or effect mark. The client plays on with a
// stand-in; a test or scenario that meets one fails. Bad input from outside is no fault: it is dropped with a log line.
#pragma once
#include <string>
#include <vector>

void reportFault(const std::string& what);
void onFault(void (*listener)(const std::string& what));  // is called once for each fault

// The faults reported since the last call.
std::vector<std::string> takeFaults();
