// The table of formations is drawn, not typed: the layout "battle_2" has a panel for each side of each formation
// ("zhenfa1_L", "zhenfa1_R") with a mark for each soldier's place ("p1").
#pragma once
#include <string>

class Node;

// The new content of ZhenfaConfig.json. It is empty, and `problem` says why, if a place of the present table is
// missing, or if the two sides of a formation differ: battles would lose soldiers.
std::string formationTable(const Node& panels, std::string& problem);
