// The table of formations is drawn, not typed: the layout "battle_2" has a panel for each side of each formation
// ("zhenfa1_L", "zhenfa1_R") with a mark for each soldier's place ("p1").
#pragma once
#include <string>

class Node;

// The content of ZhenfaConfig.json. Nothing, and the reason, unless every formation that the table has now is there with
// the same places on both sides: battles would lose their soldiers.
std::string formationTable(const Node& panels, std::string& problem);
