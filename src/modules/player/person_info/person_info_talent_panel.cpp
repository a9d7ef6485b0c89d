#include "modules/player/person_info/person_info_talent_panel.h"

#include "component/screen/basic_module.h"
#include "component/screen/effects.h"
#include "component/screen/node_utils.h"
#include "component/screen/texture_manager.h"
#include "component/widget/offer_button.h"
#include "component/widget/ui_tip.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "game/proxy/city/building_proxy.h"
#include "game/proxy/player/talent_proxy.h"
#include "game/text_words.h"
#include "modules/player/person_info/person_info_talent_tip_panel.h"
#include "platform/scene/layout.h"

namespace {
int resetPrice() { return TalentProxy::getWarBookParameter(); }
}  // namespace

PersonInfoTalentPanel::PersonInfoTalentPanel(const PanelPlace& place) : BasicPanel(place) {
  onTap(find("foot/helpBtn"), &PersonInfoTalentPanel::showHelp);
  setText("foot/resetBtn/price/numTxt", std::to_string(resetPrice()));
  listen(AppEvent::PROXY_TALENT_UPDATE, &PersonInfoTalentPanel::refresh);
  listen(AppEvent::PROXY_TALENT_USED, &PersonInfoTalentPanel::refresh);
  listen(AppEvent::PROXY_TALENT_UPDATE_SINGLE, &PersonInfoTalentPanel::refresh);
  listen(AppEvent::BUILDING_LEVEL_UP, &PersonInfoTalentPanel::refresh);  // a new level may open talents
}

// Four talents of a class are spread evenly over the row. If there are fewer, they stand as if there were three.
void PersonInfoTalentPanel::buildTree() {
  std::map<int, std::vector<int>> classes;
  for (Row row : ConfigDataManager::table(ConfigData::WarBookTalent))
    classes[row.num("talentClass")].push_back(row.num("ID"));

  constexpr float leastHeight = 152;
  float height = std::max(leastHeight, list_.height() / float(std::max<size_t>(1, classes.size())));
  tree_ = &list_.append();
  tree_->setSize(tree_->width(), height * float(classes.size()));

  float y = tree_->height() - height / 2;
  for (const auto& [talentClass, talents] : classes) {
    const size_t firstEighth = talents.size() >= 4 ? 1 : 2;  // of the row's width
    for (size_t i = 0; i < talents.size(); ++i) {
      Node& cell = tree_->addChild(Layout::make("talentCell"));
      cell.setPosition(tree_->width() * float(firstEighth + 2 * i) / 8, y);
      cells_[talents[i]] = &cell;
    }
    y -= height;
  }
}

bool PersonInfoTalentPanel::isAnyLearnt() const {
  return std::ranges::any_of(
      cells_, [](const auto& cell) { return proxy<TalentProxy>().getTalentInfoById(cell.first) != nullptr; });
}

void PersonInfoTalentPanel::refresh() {
  if (!tree_) buildTree();
  offerOn(find("foot/resetBtn"), this, &PersonInfoTalentPanel::resetOffer);
  NodeUtils::setEnable(find("foot/resetBtn"), isAnyLearnt());  // without one, a reset would cost gold for nothing

  for (Node* joint : joints_) joint->removeFromParent();
  joints_.clear();
  for (auto [id, cell] : cells_) {
    Talent talent(TalentProxy::getWarBookConfById(id));
    drawTalent(cell->getOrAttach<Cell>(), talent);
    for (const Talent::Need& need : talent.needs())
      if (auto from = cells_.find(need.id); from != cells_.end()) joinTalents(*from->second, *cell, need.isMet());
  }
  wasDrawn_ = true;
}

void PersonInfoTalentPanel::drawTalent(Cell& cell, const Talent& talent) {
  bool isReady = talent.isOpen && !talent.isClassFull;

  TextureManager::updateImageView(cell.icon, talent.picture());
  TextureManager::updateImageView(cell.frame, talent.framePicture());
  NodeUtils::setGray(cell.icon, !isReady);
  NodeUtils::setGray(cell.frame, !isReady);

  cell.name.setText(talent.name());
  cell.level.setText(fmt::format("{}/{}", talent.level, talent.highestLevel));
  Color readyColor = talent.next ? ColorUtils::wordColorDark03 : ColorUtils::wordWhiteColor;
  cell.level.setColor(isReady ? readyColor : ColorUtils::wordGrayColor);
  NodeUtils::alignNodeL2R({&cell.name, &cell.level}, 6);
  NodeUtils::centerNodes({&cell.name, &cell.level}, cell.root.width());

  bool hasComeIntoUse = talent.isInUse && !cell.used.isVisible() && wasDrawn_;
  cell.used.setPlaying(talent.isInUse);
  if (hasComeIntoUse)
    Effects::play("rpg-zhanfashengjiyuan", cell.root, {.once = true}).setPosition(cell.icon.position());

  onTap(cell.root, &PersonInfoTalentPanel::showTalentTip, talent.id);
  exposeToGuide("talent" + std::to_string(talent.id), cell.root);
}

// The joint leads down from one talent, across, and down to the other.
void PersonInfoTalentPanel::joinTalents(const Node& from, const Node& to, bool isLit) {
  constexpr float thickness = 5;
  Vec2 start = from.position() - Vec2{0, from.height() / 2};
  Vec2 end = to.position() + Vec2{0, to.height() / 2};
  float middle = (start.y + end.y) / 2;

  auto line = [&](Vec2 a, Vec2 b) {
    Node& joint = tree_->addChild(Layout::make(isLit ? "talentJointLit" : "talentJoint"));
    joint.setSize(std::abs(a.x - b.x) + thickness, std::abs(a.y - b.y) + thickness);
    joint.setPosition((a.x + b.x) / 2, (a.y + b.y) / 2);
    joints_.push_back(&joint);
  };
  line(start, {start.x, middle});
  if (start.x != end.x) line({start.x, middle}, {end.x, middle});
  line({end.x, middle}, end);
}

void PersonInfoTalentPanel::showTalentTip(int id) { module().show<PersonInfoTalentTipPanel>(id); }

std::optional<Offer> PersonInfoTalentPanel::resetOffer() const {
  if (!isAnyLearnt()) return {};
  int price = resetPrice();
  return Offer{.key = {"talents"},
               .gold = price,                          // the question is always asked, as all levels are lost
               .content = TextWords::get(571, price),  // 是否花费{}元宝重置全部兵书？\n领悟所用的材料将会返还
               .onYes = handler([] { proxy<TalentProxy>().resetTalents(); })};
}

void PersonInfoTalentPanel::showHelp() {
  const RichText rules(TextWords::get(572), ColorUtils::tipSize20);  // · 逐层领悟兵法，提升部队的战斗力
  UITip::show({{rules}});
}
