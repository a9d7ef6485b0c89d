// Figures and blows that consist of moving parts.
#include "debug/tests.h"
#include "platform/core/chance.h"
#include "platform/core/scheduler.h"
#include "platform/scene/edit_box.h"
#include "platform/scene/skeleton.h"

namespace {

struct Figure {
  std::string folder, animation;
  float scale = 1;
  float facing = 1;  // -1: mirrored
  float rotation = 0;
};

std::function<void(TestPanel&)> shows(const Figure& figure) {
  return [figure](TestPanel& page) {
    auto& skeleton = page.stage.add<Skeleton>(figure.folder);
    skeleton.setPosition(page.centre());
    skeleton.setScale(figure.scale * figure.facing, figure.scale);
    skeleton.setRotation(figure.rotation);
    skeleton.play(figure.animation, true);
  };
}

void preload(TestPanel& page) {
  auto data = SkeletonData::load("model/101");
  page.print("模型101已载入：{} 个部件，{} 个动作", data->parts.size(), data->animations.size());
}

// Everything goes faster until the test ends.
struct FastTime {
  FastTime() { Scheduler::setTimeScale(3.6); }
  ~FastTime() { Scheduler::setTimeScale(usualScale); }
  double usualScale = Scheduler::timeScale();
};

void playFast(TestPanel& page) {
  page.keep<FastTime>();
  shows({"model/109", "attack"})(page);
  page.print("时间倍率 {}", Scheduler::timeScale());
}

void showAnywhere(TestPanel& page) {
  auto& figure = page.stage.add<Skeleton>("model/20310");
  auto somewhere = [] { return Chance::between(100, 630); };
  figure.setPosition(somewhere(), somewhere());
  figure.play(figure.data()->animations.begin()->first, true);
}

// Adds blows by name, as many as are asked for, and takes them all away.
class BlowPool : public BasicComponent {
 public:
  explicit BlowPool(Node& layout) : BasicComponent(layout) {
    onGuardedTap(find("addBtn"), &BlowPool::onAdd);
    onGuardedTap(find("removeBtn"), &BlowPool::onRemove);
  }

 private:
  void onAdd() {
    auto& blow = pool_.add<Skeleton>("effect/skeleton/" + name_.text());
    blow.setPosition(float(pool_.children().size() % 5) * 110 + 100, 200);
    blow.play("animation", true);
  }
  void onRemove() { pool_.removeChildren(); }

  EditBox& name_ = find("nameBox");
  Node& pool_ = find("pool");
};

}  // namespace

std::vector<DeveloperTest> figureTests() {
  return {
      {"testSpineModelFinalize", "预载模型", preload},
      {"testSpineModelPool", "胜利动作，两倍大小", shows({"model/101", "win", 2})},
      {"testModelLogin", "大模型，一半大小", shows({"model/209", "animation", 0.5f})},
      {"testSpine", "全局时间加快，测试结束后复原", playFast},
      {"testSpineEffect", "弓箭命中特效", shows({"effect/skeleton/gong01_hit", "animation"})},
      {"testRoate", "镜像并旋转30度的特效", shows({"effect/skeleton/qi01_atk", "animation", 1, -1, 30})},
      {"testSpinePoolN", "按名字添加特效，一次全部移除",
       [](TestPanel& page) { page.showLayout("BlowPool").getOrAttach<BlowPool>(); }},
      {"testModel", "随机位置的模型", showAnywhere},
  };
}
