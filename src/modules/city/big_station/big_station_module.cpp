#include "modules/city/big_station/big_station_module.h"

#include <fmt/format.h>

#include "component/screen/texture_manager.h"
#include "component/widget/army/ui_soldier_info.h"
#include "framework/config_data_manager.h"
#include "game/proxy/army/soldier_proxy.h"

namespace {

constexpr int kHighGrade = 2;  // a value of the column `show`
constexpr int kLowestGrade = 6;

// Soldiers in the rear ranks look smaller; on a tall screen, where the ranks have more room, all look larger.
float scaleAt(size_t place, const Node& ground) {
  constexpr float usualHeight = 960, maxScale = 1.35f;
  constexpr size_t perRank = 4;  // the rearmost rank comes first
  float scale = 1;
  if (place < 2 * perRank) scale = 0.8f;
  if (place < perRank) scale = 0.7f;
  return scale * std::clamp(ground.height() / usualHeight, 1.0f, maxScale);
}

std::vector<Row> highGradeKinds() {
  auto kinds = ConfigDataManager::table(ConfigData::ArmKindsConfig).filter([](Row kind) {
    return kind.num("show") == kHighGrade && kind.num("gradation") >= kLowestGrade;
  });
  std::ranges::stable_sort(kinds, {}, [](Row kind) { return std::pair(kind.num("gradation"), kind.num("ID")); });
  return kinds;
}

}  // namespace

BigStationPanel::BigStationPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("bigStation");
  frame().setBgType(ModulePanelBgType::BIGSTATION);

  std::vector<Row> kinds = highGradeKinds();
  for (size_t i = 0; i < std::min(posts_.size(), kinds.size()); ++i) {
    posts_[i].kind = kinds[i];
    posts_[i].plate.setVisible(true);
    posts_[i].name.setText(kinds[i].text("name"));
    posts_[i].shade.setScale(scaleAt(i, getPanelRoot()));
    TextureManager::updateImageView(posts_[i].shade, fmt::format("images/soldierIcon/{}.png", kinds[i].num("model")));
    onTap(posts_[i].root, &BigStationPanel::onPost, int(i));
  }
  listen(AppEvent::PROXY_SOLIDER_MOFIDY, &BigStationPanel::onShowHandler);
}

// The figures appear when the screen has slid in.
void BigStationPanel::onShowHandler() {
  if (module().isModuleRunAction()) return;
  for (size_t i = 0; i < posts_.size(); ++i) {
    Post& post = posts_[i];
    int count = proxy<SoldierProxy>().getSoldierCountById(post.kind.num("ID"));
    if (!post.kind || post.drawnCount == count) continue;
    post.drawnCount = count;
    drawPost(post, i);
  }
}

void BigStationPanel::drawPost(Post& post, size_t place) {
  bool hasSoldiers = post.drawnCount > 0;
  post.nobody.setVisible(!hasSoldiers);
  post.info.setVisible(hasSoldiers);
  post.figure.setVisible(hasSoldiers);
  if (!hasSoldiers) return;

  constexpr int grounds = 5;  // pictures in different colours, which the grades take in turn
  int grade = post.kind.num("gradation");
  post.count.setText(std::to_string(post.drawnCount));
  TextureManager::updateImageView(post.ground, fmt::format("images/newGui2/Icon_bg_level{}.png", grade % grounds));
  TextureManager::updateImageView(post.grade, fmt::format("images/newGui2/Icon_level{}.png", grade));

  if (post.figure.data()) return;  // it stands there already
  post.figure.setData(SkeletonData::load(fmt::format("model/{}", post.kind.num("model"))));
  post.figure.setScale(float(post.kind.num("scale")) / 100 * scaleAt(place, getPanelRoot()));
  if (const auto& offset = post.kind.cells<int>("deviation"); offset.size() == 2)
    post.figure.setPosition(post.figure.position() + Vec2{float(offset[0]), float(offset[1])});
  constexpr bool forEver = true;
  post.figure.play("wait", forEver);
}

void BigStationPanel::onPost(int index) {
  const Post& post = posts_[size_t(index)];
  if (post.drawnCount > 0) UISoldierInfo::show(post.kind.num("ID"));
}
