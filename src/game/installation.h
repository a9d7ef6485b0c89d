#pragma once

// Whether the messages of every server module can be read. Without one of them the client would wait for ever for answers
// that it doesn't understand.
bool isInstallationWhole();
