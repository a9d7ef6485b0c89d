// What opens with a level is announced once, also when the level was reached while the player was away.
#pragma once

struct UnlockOpen;

void rememberAnnounced(const UnlockOpen& reached);
void announceMissed();  // since the last time on this device
