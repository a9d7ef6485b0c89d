// What screens are made of: layouts that are loaded, long lists that are scrolled.
#include <benchmark/benchmark.h>

#include <sstream>

#include "platform/scene/draw_list.h"
#include "platform/scene/layout.h"
#include "platform/scene/list_view.h"
#include "platform/scene/text.h"
#include "support/data_folder.h"

namespace {

// A list of 50 or 5000 rows with two texts each. The visible ones cost the same, however many there are.
void scrollList(benchmark::State& state) {
  auto list = std::make_shared<ListView>();
  list->setSize(600, 640);
  auto model = std::make_shared<Node>();
  model->setSize(600, 100);
  model->add<Text>("赤焰铁骑").setName("name");
  model->add<Text>("0").setName("count");
  list->setModel(model);

  int rows = int(state.range(0));
  struct Row {
    Node& root;
    Text& count = root.find("count");
  };
  list->showRows(rows,
                 handler([](const ListRow& r) { r.widget.getOrAttach<Row>().count.setText(std::to_string(r.index)); }));

  list->beginScene();
  DrawList drawn;
  float percent = 0;
  for (auto _ : state) {
    percent = percent > 90 ? 0 : percent + 20 / float(rows);  // some 20 units a frame
    list->jumpTo(percent);
    drawn.refresh(*list);
  }
  list->endScene();
}
BENCHMARK(scrollList)->Arg(50)->Arg(5000)->Unit(benchmark::kMicrosecond);

// 100 widgets: rows of a panel, two texts and a button from a style.
void loadLayout(benchmark::State& state) {
  const DataFolder folder;
  Files::writeFile(folder / "ui/styles.layout",
                   "green: Button size=160x66 fontSize=27 color=#fff4d8 outline=#0e2b22\n");

  std::ostringstream layout;
  layout << "full\n";
  for (int i = 0; i < 20; ++i) {
    layout << "  Panel row" << i << " at=320," << i * 40 << " size=600x40\n"
           << "    Text nameTxt at=112,65 anchor=left fontSize=28 color=#1f1a17 text=赤焰铁骑\n"
           << "    Text infoTxt at=112,31 anchor=left fontSize=19 text=\"冲锋破阵 +18%\"\n"
           << "    green useBtn at=right-80,center text=招募\n";  // with its title: the fifth widget
  }
  Files::writeFile(folder / "ui/Bench.layout", layout.str());

  Files::searchFirst(folder / "");
  Layout::forget();
  for (auto _ : state) benchmark::DoNotOptimize(Layout::load("Bench"));
}
BENCHMARK(loadLayout)->Unit(benchmark::kMicrosecond);

}  // namespace
