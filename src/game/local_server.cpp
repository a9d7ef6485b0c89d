#include "game/local_server.h"

namespace {
LocalServer* server = nullptr;
}

LocalServer* LocalServer::current() { return server; }
void LocalServer::setCurrent(LocalServer* to) { server = to; }
