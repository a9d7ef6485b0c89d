// The record that has a value, and nullptr when none has:
//
//   if (const Exchange* made = lookUp(info.exchanges, id, &Exchange::id)) ...    // in a list
//   const MailShortInfo* mail = lookUp(mails_, id);                              // in a map, by its key
//   const CookInfo& cook = lookUpOrEmpty(cooks_, activityId);                    // an empty record in place of nullptr
//
// The records of a map as a list, in the order of their keys:
//
//   auto all = valuesOf(teams_);
//   auto own = valuesOf(teams_, &TaskTeamInfo::isOwn);    // only those for which this is true
#pragma once
#include <algorithm>
#include <functional>
#include <vector>

template <class List, class Value, class Field>
auto lookUp(List& list, const Value& value, Field field) {
  auto found = std::ranges::find(list, value, field);
  return found == std::ranges::end(list) ? nullptr : &*found;
}

// Puts the record in the place of the one that has the same key, or at the end if none has.
template <class T, class Key>
void addOrReplace(std::vector<T>& list, const T& record, Key T::* key) {
  if (T* known = lookUp(list, record.*key, key)) {
    *known = record;
  } else {
    list.push_back(record);
  }
}

template <class Map>
auto lookUp(Map& map, const typename Map::key_type& key) {
  auto found = map.find(key);
  return found == map.end() ? nullptr : &found->second;
}

template <class Map>
const typename Map::mapped_type& lookUpOrEmpty(const Map& map, const typename Map::key_type& key) {
  static const typename Map::mapped_type empty{};
  auto* found = lookUp(map, key);
  return found ? *found : empty;
}

template <class Map, class F>
auto valuesOf(const Map& map, F fits) {
  std::vector<typename Map::mapped_type> values;
  for (const auto& [key, value] : map)
    if (std::invoke(fits, value)) values.push_back(value);
  return values;
}

template <class Map>
auto valuesOf(const Map& map) {
  return valuesOf(map, [](const auto&) { return true; });
}
