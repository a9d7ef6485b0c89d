// Painting, reading and finding pictures. The login screen may take half a second from the start to its first frame.
#include <benchmark/benchmark.h>

#include <filesystem>

#include "platform/core/files.h"
#include "platform/scene/image_file.h"
#include "platform/scene/paint/style_sheet.h"
#include "platform/scene/pictures.h"

namespace {

void paintPicture(benchmark::State& state, const char* name) {
  paint::StyleSheet sheet(Files::read("ui/styles.txt"));
  auto style = sheet.find(name);
  int64_t pixels = 0;
  for (auto _ : state) {
    Image image = paint::paintPicture(*style, paint::viewDetail);
    pixels += image.width * image.height;
  }
  state.SetItemsProcessed(pixels);
}
BENCHMARK_CAPTURE(paintPicture, button, "images/newGui1/BtnBigGreed1.png")->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(paintPicture, head, "images/heroIcon/7.png")->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(paintPicture, building, "images/mainScene/building_1.png")->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(paintPicture, cityTile, "bg/scene/1_02.webp")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(paintPicture, fullScreen, "bg/createRole/bg.jpg")->Unit(benchmark::kMillisecond);

void readPng(benchmark::State& state) {
  paint::StyleSheet sheet(Files::read("ui/styles.txt"));
  std::string file = std::filesystem::temp_directory_path() / "picture_bench.png";
  writePng(file, paint::paintPicture(*sheet.find("bg/createRole/bg.jpg"), 1));
  for (auto _ : state) benchmark::DoNotOptimize(readImage(file));
  std::filesystem::remove(file);
}
BENCHMARK(readPng)->Unit(benchmark::kMillisecond);

void findKnownPicture(benchmark::State& state) {
  Pictures::find("images/newGui1/BtnBigGreed1.png");
  for (auto _ : state) benchmark::DoNotOptimize(Pictures::find("images/newGui1/BtnBigGreed1.png"));
}
BENCHMARK(findKnownPicture)->Unit(benchmark::kNanosecond);

void readStyleSheet(benchmark::State& state) {
  std::string text = Files::read("ui/styles.txt");
  for (auto _ : state) benchmark::DoNotOptimize(paint::StyleSheet(text));
}
BENCHMARK(readStyleSheet)->Unit(benchmark::kMicrosecond);

}  // namespace
