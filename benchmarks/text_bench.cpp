// Measuring and laying out texts as panels and lists do.
#include <benchmark/benchmark.h>

#include "platform/scene/text.h"

namespace {

std::vector<std::string> shortTexts() {
  const std::string all =
      "主公敌军已至城下粮草不足请速派兵支援曹操刘备孙权诸葛亮司马懿周瑜陆逊吕布貂蝉关羽张飞赵云马超黄忠";
  constexpr size_t characterSize = 3;  // in UTF-8
  std::vector<std::string> texts;
  for (size_t i = 0; i < 1000; ++i) {
    const size_t start = i * 7 % 35;
    const size_t length = 2 + i % 9;
    texts.push_back(all.substr(start * characterSize, length * characterSize));
  }
  return texts;
}

void measuringAThousandTexts(benchmark::State& state) {
  auto texts = shortTexts();
  for (auto _ : state)
    for (auto& text : texts) benchmark::DoNotOptimize(Text::measure(text, 22));
}
BENCHMARK(measuringAThousandTexts)->Unit(benchmark::kMicrosecond);

void changingAThousandTexts(benchmark::State& state) {
  auto texts = shortTexts();
  Text shown;
  for (auto _ : state)
    for (auto& text : texts) shown.setText(text);
}
BENCHMARK(changingAThousandTexts)->Unit(benchmark::kMicrosecond);

}  // namespace
