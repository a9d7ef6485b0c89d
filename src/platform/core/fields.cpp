#include "platform/core/fields.h"

#include "platform/core/characters.h"

std::vector<std::string_view> fieldNames(std::string_view list) {
  std::vector<std::string_view> names;
  while (!list.empty()) {
    std::string_view name = takeUntil(list, ',');
    while (name.front() == ' ') name.remove_prefix(1);
    if (name.back() == '_') name.remove_suffix(1);
    names.push_back(name);
  }
  return names;
}
