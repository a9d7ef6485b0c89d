// The publisher's lines at the foot of the loading and login screens ("legal" in ui/start/styles.layout).
#pragma once
class Node;

void showLegalLines(Node& panel);
