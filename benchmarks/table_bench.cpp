// A table of 20,000 rows and 20 columns: loading it, against the JSON library's bare parse of the same text; finds.
#include <benchmark/benchmark.h>
#include <malloc.h>

#include <nlohmann/json.hpp>

#include "framework/table.h"

namespace {

const std::string& file() {
  static const std::string text = [] {
    std::string json = R"({"columns": {"ID": "number", "type": "number", "lv": "number")";
    for (int c = 3; c < 14; ++c) json += ", \"field" + std::to_string(c) + "\": \"number\"";
    json += R"(, "name": "text", "info": "text", "frame": "text", "need": "[[number, number]]", )"
            R"("reward": "[[number, number, number]]", "open": "[number]"}, "rows": [)";

    for (int row = 1; row <= 20000; ++row) {
      std::string n = std::to_string(row);
      json += (row > 1 ? ",\n[" : "\n[") + n + "," + std::to_string(row % 200) + "," + std::to_string(row / 200);
      for (int c = 3; c < 14; ++c) json += "," + std::to_string(row * c % 100000);
      json += ",\"名字" + n + "\",\"说明文字 " + std::to_string(row % 500) + "\",\"Item_blue\",[[202," + n + "],[204," +
              n + "]],[[407,206," + std::to_string(row % 900) + "]],[]]";
    }
    return json + "\n]}\n";
  }();
  return text;
}

double usedMemory() {
  auto heap = mallinfo2();
  return double(heap.uordblks + heap.hblkhd);  // small blocks, and those that have pages of their own
}

void tableByLibrary(benchmark::State& state) {
  for (auto _ : state) benchmark::DoNotOptimize(nlohmann::json::parse(file()));
}
BENCHMARK(tableByLibrary)->Unit(benchmark::kMillisecond);

void tableLoaded(benchmark::State& state) {
  for (auto _ : state) benchmark::DoNotOptimize(Table("Big.json", file()));
  double before = usedMemory();
  Table table("Big.json", file());
  state.counters["memory / file"] = (usedMemory() - before) / double(file().size());
}
BENCHMARK(tableLoaded)->Unit(benchmark::kMillisecond);

// Finds one key after another, in an order that no cache can guess.
template <class F>
void measureFind(benchmark::State& state, F&& find) {
  Table table("Big.json", file());
  int key = 1;
  for (auto _ : state) {
    key = (key * 7919 + 13) % 20000 + 1;
    benchmark::DoNotOptimize(find(table, key));
  }
}

void findByKey(benchmark::State& state) {
  measureFind(state, [](const Table& table, int key) { return table.find(key); });
}
BENCHMARK(findByKey);

void findByTwoFields(benchmark::State& state) {
  measureFind(state, [](const Table& table, int key) { return table.find({{"type", key % 200}, {"lv", key / 200}}); });
}
BENCHMARK(findByTwoFields);

void findByText(benchmark::State& state) {
  measureFind(state, [](const Table& table, int key) { return table.find({{"info", "说明文字 77"}, {"ID", key}}); });
}
BENCHMARK(findByText);

void readFields(benchmark::State& state) {
  measureFind(state, [](const Table& table, int key) {
    Row row = table.find(key);
    return row.num("field9") + int(row.text("name").size()) + int(row.cells<int>("open").size());
  });
}
BENCHMARK(readFields);

}  // namespace
