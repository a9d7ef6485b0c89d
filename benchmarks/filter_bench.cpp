// Cleaning what a player typed: a line of chat, and a text full of banned words, from a list of 8,000 words.
#include <benchmark/benchmark.h>

#include <filesystem>
#include <fstream>

#include "game/filter_word_manager.h"
#include "platform/core/files.h"
#include "platform/core/until_restart.h"

namespace {

namespace fs = std::filesystem;

// The characters from 一 on, in UTF-8.
std::string character(int number) { return {char(0xE4), char(0xB8 + number / 64), char(0x80 + number % 64)}; }

void cleaning(benchmark::State& state, const std::string& text) {
  fs::path folder = fs::temp_directory_path() / "filter_bench";
  fs::create_directories(folder / "excelConfig");
  std::ofstream file(folder / "excelConfig/FilterwordConfig.json");
  file << R"({"columns": {"ID": "text", "words": "[text]"}, "rows": [)";
  for (int first = 0; first < 200; ++first) {
    file << (first ? ",\n[\"" : "\n[\"") << character(first) << "\", [";
    for (int i = 0; i < 40; ++i) file << (i ? ", \"" : "\"") << character(first) << 1000 + i << '"';
    file << "]]";
  }
  file << "\n]}";
  file.close();

  resetServices();
  Files::searchFirst(folder);
  FilterWordManager::wordFilter("");
  for (auto _ : state) benchmark::DoNotOptimize(FilterWordManager::wordFilter(text));
  resetServices();
  fs::remove_all(folder);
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
