// Cleaning what a player typed: a line of chat, and a text full of banned words, from a list of 8,000 words.
#include <benchmark/benchmark.h>

#include <sstream>

#include "game/filter_word_manager.h"
#include "support/data_folder.h"

namespace {

// The characters from 一 on, in UTF-8.
std::string character(int number) { return {char(0xE4), char(0xB8 + number / 64), char(0x80 + number % 64)}; }

void cleaning(benchmark::State& state, const std::string& text) {
  std::ostringstream table;
  table << R"({"columns": {"ID": "text", "words": "[text]"}, "rows": [)";
  for (int first = 0; first < 200; ++first) {
    table << (first ? ",\n[\"" : "\n[\"") << character(first) << "\", [";
    for (int i = 0; i < 40; ++i) table << (i ? ", \"" : "\"") << character(first) << 1000 + i << '"';
    table << "]]";
  }
  table << "\n]}";

  resetServices();
  const DataFolder folder;
  Files::writeFile(folder / "excelConfig/FilterwordConfig.json", table.str());
  Files::searchFirst(folder / "");
  FilterWordManager::wordFilter("");
  for (auto _ : state) benchmark::DoNotOptimize(FilterWordManager::wordFilter(text));
}

void cleaningAChatLine(benchmark::State& state) { cleaning(state, "主公敌军已至城下，粮草不足，请速派兵支援"); }
BENCHMARK(cleaningAChatLine);

void cleaningBannedWords(benchmark::State& state) {
  std::string text;
  for (int i = 0; i < 6400; ++i) text += character(i % 200) + "1039";
  cleaning(state, text);
}
BENCHMARK(cleaningBannedWords)->Unit(benchmark::kMillisecond);

}  // namespace
