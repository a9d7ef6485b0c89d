// Small tools: looking at figures and effects, letting go of textures, writing the table of formations.
#include "component/screen/effects.h"
#include "component/screen/texture_manager.h"
#include "debug/formation_table.h"
#include "debug/tests.h"
#include "framework/number_text.h"
#include "framework/string_utils.h"
#include "game/game_ui.h"
#include "platform/core/files.h"
#include "platform/core/log.h"
#include "platform/core/whole.h"
#include "platform/scene/edit_box.h"
#include "platform/scene/pictures.h"
#include "platform/scene/skeleton.h"

namespace {

class ModelViewer : public BasicComponent {
 public:
  explicit ModelViewer(Node& layout) : BasicComponent(layout) { onGuardedTap(find("playBtn"), &ModelViewer::onPlay); }

 private:
  // Only the figures of soldiers have such an id. Its last digit is the grade, from 1 to 9: 203 has the grade 3.
  static bool isModel(int id) { return id > 0 && id % 100 > 0 && id % 100 < 10; }

  void onPlay() {
    if (id_.text().empty()) return;
    const int model = toWhole(textNumber(id_.text()).value_or(0));
    if (!isModel(model)) return GameUi::current().showSysMessage("= 输入的模型id 有误 =");
    const double size = textNumber(scale_.text()).value_or(0);
    figure_.setData(SkeletonData::load("model/" + std::to_string(model)));
    figure_.setScale(size > 0 ? float(std::min(size, 10.)) : 1);
    figure_.play(action_.text().empty() ? "attack" : action_.text(), true);
  }

  EditBox& scale_ = find("scaleBox");
  EditBox& id_ = find("idBox");
  EditBox& action_ = find("actionBox");
  Skeleton& figure_ = find("figure");
};

class EffectPreview : public BasicComponent {
 public:
  explicit EffectPreview(Node& layout) : BasicComponent(layout) {
    onGuardedTap(find("playBtn"), &EffectPreview::onPlay);
    onGuardedTap(find("releaseBtn"), &EffectPreview::onRelease);
  }

 private:
  void onPlay() {
    TimerManager::remove(handler(this, &EffectPreview::endEffect));
    place_.removeChildren();
    if (!Effect::file(name_.text())) return GameUi::current().showSysMessage("没有特效 " + name_.text());
    Effects::play(name_.text(), place_);
    constexpr double playTime = 2000;  // ms
    TimerManager::addOnce(playTime, handler(this, &EffectPreview::endEffect));
  }
  void endEffect() {
    place_.removeChildren();
    logger::info("特效 {} 结束", name_.text());
  }
  // Releases two pictures that many effects share, whatever effect was played.
  void onRelease() {
    for (const char* picture : {"images/effect/spark", "images/effect/glow"})
      TextureManager::removeTextureForKey(Pictures::textureKey(picture));
  }

  EditBox& name_ = find("nameBox");
  Node& place_ = find("place");
};

void releaseTextures(TestPanel& page) {
  page.print("{}", StringUtils::toLowerCaseFirstOne("STRrrrr"));  // textures of modules are named in this way
  auto release = [&page] {
    const auto keys = TextureCache::keys();
    if (keys.empty()) return page.print("没有纹理");
    TextureManager::removeTextureForKey(keys[0]);
    page.print("{} 张纹理，释放 {}", keys.size(), keys[0]);
  };
  page.addButton("释放", {320, 480}, handler(&page, release));
}

void makeZhenfa(TestPanel& page) {
  std::string problem;
  Node& panels = page.showLayout("battle_2").find("zhenfaPanel");
  const std::string table = formationTable(panels, problem);
  const std::string path = Files::find("excelConfig/ZhenfaConfig.json");
  if (table.empty()) {
    page.print("没有写入：{}", problem);
  } else if (Files::readFile(path) == table) {
    page.print("没有变化");
  } else {
    const bool isWritten = Files::writeFile(path, table);
    page.print("{}：{}", isWritten ? "已写入" : "写入失败", path);
  }
}

}  // namespace

std::vector<DeveloperTest> toolTests() {
  return {
      {"testSoldierModel", "模型预览",
       [](TestPanel& page) { page.showLayout("ModelViewer").getOrAttach<ModelViewer>(); }},
      {"testEffectPreview", "特效预览",
       [](TestPanel& page) { page.showLayout("EffectPreview").getOrAttach<EffectPreview>(); }},
      {"testMemory", "逐张释放纹理", releaseTextures},
      {"makeZhenfa", "从布局写出阵法表", makeZhenfa},
  };
}
