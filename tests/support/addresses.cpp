#include "addresses.h"

#include <dlfcn.h>
#include <netdb.h>

#include <condition_variable>
#include <map>
#include <mutex>

using boost::asio::ip::tcp;

namespace {
std::mutex mutex;
std::condition_variable changed;
std::map<std::string, std::vector<std::string>> addressesByName;
}  // namespace

void giveAddresses(const std::string& name, const std::vector<std::string>& addresses) {
  std::lock_guard lock(mutex);
  addressesByName[name] = addresses;
  changed.notify_all();
}

// Takes the place of the system's function, which it asks about all other names.
extern "C" int getaddrinfo(const char* name, const char* port, const addrinfo* wanted, addrinfo** found) {
  static const auto system = reinterpret_cast<decltype(&getaddrinfo)>(dlsym(RTLD_NEXT, "getaddrinfo"));
  std::unique_lock lock(mutex);
  const auto known = name ? addressesByName.find(name) : addressesByName.end();
  if (known == addressesByName.end()) {
    lock.unlock();
    return system(name, port, wanted, found);
  }

  changed.wait(lock, [&] { return !known->second.empty(); });
  addrinfo** end = found;  // where the next address is to be linked
  for (const std::string& address : known->second) {
    const int error = system(address.c_str(), port, wanted, end);
    if (error) return error;
    while (*end) end = &(*end)->ai_next;
  }
  return 0;
}

SilentAddress::SilentAddress(uint16_t port) {
  acceptor_.open(tcp::v4());
  acceptor_.bind({boost::asio::ip::make_address(address), port});
  acceptor_.listen(0);  // room for one link, which is never accepted
  linkInQueue_.connect(acceptor_.local_endpoint());
}
