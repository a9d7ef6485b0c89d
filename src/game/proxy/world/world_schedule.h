// What the world has in store, by the time since the server has opened: the table WorldTimeConfig.
#pragma once
#include <string>

namespace WorldSchedule {

std::string getWorldTimeConfigAll();        // the event that comes next, in words; empty when none does
std::string getWorldTimeConfig(int group);  // the same for the events of one group
bool isShowCityWarBtns();                   // whether the wars for towns have begun

}  // namespace WorldSchedule
