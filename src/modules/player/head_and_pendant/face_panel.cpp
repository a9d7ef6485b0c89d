#include "modules/player/head_and_pendant/face_panel.h"

#include "component/widget/offer_button.h"
#include "component/widget/ui_tip.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "framework/time_utils.h"
#include "game/building_config.h"
#include "game/custom_head_manager.h"
#include "game/proxy/player/honour_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/player/setting_proxy.h"
#include "game/say.h"
#include "game/sdk_manager.h"
#include "game/words.h"
#include "platform/scene/layout.h"

namespace {
int priceOfPicture() { return ConfigDataManager::find(ConfigData::CustomIconConfig, 1).num("price"); }
}  // namespace

FacePanel::FacePanel(const PanelPlace& place, What what) : BasicPanel(place, "FacePanel"), what_(what) {
  setText("foot/saveBtn", TextWords::get(Words::save));
  setText("foot/uploadBtn/price/numTxt", std::to_string(priceOfPicture()));
  const bool canUpload = what == HEADS && SDKManager::hasPictures();
  find("foot/uploadBtn")->setVisible(canUpload);
  if (!canUpload) find("foot/saveBtn")->setX(find("foot")->width() / 2);
  offerOn(find("foot/uploadBtn"), this, &FacePanel::uploadOffer);

  listen(AppEvent::PROXY_UPDATE_ROLE_HEAD, &FacePanel::onWorn);
  listen(AppEvent::PROXY_UPDATE_ROLE_CUSTOM_HEAD, &FacePanel::refresh);
  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &FacePanel::refresh);

  build();
}

// A head that is of no other kind is won in events.
FacePanel::Kind FacePanel::kindOf(Row row) {
  int type = row.num("type");
  return type == USUAL || type == VIP || type == OWN_PICTURE ? Kind(type) : EVENT;
}

void FacePanel::build() {
  std::map<Kind, std::vector<Row>> kinds;
  for (Row row : ConfigDataManager::table(what_ == HEADS ? ConfigData::HeadPortraitConfig : ConfigData::PendantConfig))
    kinds[kindOf(row)].push_back(row);
  if (!SDKManager::hasPictures()) kinds.erase(OWN_PICTURE);
  for (const auto& [kind, all] : kinds) addKind(kind, all);
}

void FacePanel::addKind(Kind kind, const std::vector<Row>& all) {
  // By the kind, each for heads and for pendants.
  static constexpr const char* names[][2] = {
      {"普通头像", "普通挂饰"}, {"VIP专用头像", "VIP专用挂饰"}, {"活动头像", "活动挂饰"}, {"我的个性头像", ""}};
  Node& heading = list_.append(Layout::make("faceHeading"));
  std::string name = names[kind - 1][what_];
  if (const auto& need = all[0].cells<int>("useneed"); kind == VIP && need.size() > 1)
    name += fmt::format("  [VIP{}以上]", need[1]);  // the level, after the attribute
  heading.find<Text>("nameTxt").setText(name);
  heading.find("helpBtn")->setVisible(kind == OWN_PICTURE);
  onHarmlessTap(heading.find("helpBtn"), &FacePanel::onHelp);

  constexpr size_t inRow = 4;
  for (size_t first = 0; first < all.size(); first += inRow) {
    Node& row = list_.append(Layout::make("faceRow"));
    for (size_t i = 0; i < inRow; ++i) {
      Node& cell = row.find("cell" + std::to_string(i + 1));
      cell.setVisible(first + i < all.size());
      if (cell.isVisible()) draw(cell.getOrAttach<Cell>(), all[first + i]);
    }
  }
}

void FacePanel::draw(Cell& cell, Row row) {
  int id = row.num("id");
  int icon = row.num("icon");
  UIHeadImg& head = UIHeadImg::on(cell.holder);
  if (what_ == HEADS) {
    head.updateData({.icon = icon, .playerId = proxy<RoleProxy>().getPlayerId()});
  } else {
    head.updateData({.icon = UIHeadImg::nullHead, .pendant = icon});
  }
  cells_[id] = &cell.root;
  onTap(cell.root, &FacePanel::onFace, id);
}

void FacePanel::onShowHandler() {
  constexpr int first = 101;  // in the tables of heads and of pendants
  const RoleProxy& role = proxy<RoleProxy>();
  if (chosen_ == 0) {  // else this is a new login, and his choice stays
    chosen_ = worn_ = what_ == HEADS ? role.getHeadId() : role.getPendantId();
    if (chosen_ == 0) chosen_ = first;
  }
  refresh();
  update();
}

bool FacePanel::isOwned(Row row) const {
  if (kindOf(row) == VIP) {
    const AttrCell& need = row.cell<AttrCell>("useneed");
    return proxy<RoleProxy>().getRoleAttrValue(need.id) >= need.value;
  }
  if (kindOf(row) != EVENT) return true;
  const SettingProxy& owned = proxy<SettingProxy>();
  return what_ == HEADS ? owned.isHasHead(row.num("id")) : owned.isHasPendant(row.num("id"));
}

void FacePanel::refresh() {
  constexpr int faintOpacity = 80;  // of what the player doesn't have
  const RoleProxy& role = proxy<RoleProxy>();
  TableName table = what_ == HEADS ? ConfigData::HeadPortraitConfig : ConfigData::PendantConfig;
  for (auto [id, node] : cells_) {
    Row row = ConfigDataManager::find(table, id);
    Cell& cell = node->getOrAttach<Cell>();
    draw(cell, row);  // the player's own picture may be a new one
    cell.chosen.setVisible(id == chosen_);
    cell.holder.setOpacity(isOwned(row) ? 255 : faintOpacity);
  }

  auto iconOf = [](TableName of, int id) { return ConfigDataManager::find(of, id).num("icon"); };
  int head = what_ == HEADS ? chosen_ : role.getHeadId();
  int pendant = what_ == HEADS ? role.getPendantId() : chosen_;
  preview_.updateData({.icon = iconOf(ConfigData::HeadPortraitConfig, head),
                       .pendant = iconOf(ConfigData::PendantConfig, pendant),
                       .frameId = proxy<FrameProxy>().getMyUsingFrameId(),
                       .playerId = role.getPlayerId()});

  setText("stage/ribbon/nameTxt", role.getRoleName());
  onTap(find("foot/saveBtn"), &FacePanel::onSave, chosen_);
}

// A picture that the player has uploaded becomes his head without a choice here. The choice follows what he wears,
// unless he has chosen something else meanwhile.
void FacePanel::onWorn(const HeadAnswer& worn) {
  int id = what_ == HEADS ? worn.iconId : worn.pendantId;
  if (worn.rs == 0 && id != 0) {
    if (chosen_ == worn_) chosen_ = id;
    worn_ = id;
  }
  refresh();
}

void FacePanel::update() {
  int64_t left = what_ == HEADS ? proxy<CustomHeadManager>().getCustomHeadCoolTime() : 0;
  // {}后可再次上传
  waitTxt_.setText(left > 0 ? TextWords::get(142009, TimeUtils::getStandardFormatTimeString7(left)) : "");
}

void FacePanel::onFace(int id) {
  if (id == chosen_) return;
  chosen_ = id;
  refresh();
}

void FacePanel::onSave(int face) {
  TableName table = what_ == HEADS ? ConfigData::HeadPortraitConfig : ConfigData::PendantConfig;
  Row row = ConfigDataManager::find(table, face);
  // The server may grant what is for higher VIP levels to others, too.
  const bool mayAsk = row && (kindOf(row) == VIP || isOwned(row));
  if (!mayAsk) return say(what_ == HEADS ? 1433 : 1434);  // 请先选择已拥有的头像 / 请先选择已拥有的挂饰

  if (what_ == HEADS) {
    proxy<RoleProxy>().changeHead(face);
  } else {
    proxy<RoleProxy>().changePendant(face);
  }
}

std::optional<Offer> FacePanel::uploadOffer() const {
  return Offer{
      .key = {"picture"}, .gold = priceOfPicture(), .onYes = handler([] { proxy<CustomHeadManager>().upload(); })};
}

void FacePanel::onHelp() {
  // 可以上传自己的照片作为头像。
  UITip::show({{{TextWords::get(142010), ColorUtils::tipSize20, ColorUtils::commonColor::MiaoShu}}});
}
