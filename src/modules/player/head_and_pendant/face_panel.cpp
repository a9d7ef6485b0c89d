#include "modules/player/head_and_pendant/face_panel.h"

#include "component/widget/offer_button.h"
#include "component/widget/ui_tip.h"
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

FacePanel::FacePanel(const PanelPlace& place, Page page) : BasicPanel(place, "FacePanel"), page_(page) {
  setText("foot/saveBtn", TextWords::get(Words::save));
  setText("foot/uploadBtn/price/numTxt", std::to_string(priceOfPicture()));
  const bool canUpload = page == HEADS && SDKManager::hasPictures();
  find("foot/uploadBtn")->setVisible(canUpload);
  if (!canUpload) find("foot/saveBtn")->setX(find("foot")->width() / 2);
  offerOn(find("foot/uploadBtn"), this, &FacePanel::uploadOffer);

  listen(AppEvent::PROXY_UPDATE_ROLE_HEAD, &FacePanel::onHeadAnswer);
  listen(AppEvent::PROXY_UPDATE_ROLE_CUSTOM_HEAD, &FacePanel::refresh);
  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &FacePanel::refresh);

  buildList();
}

// Heads and pendants of all other types are won in events.
FacePanel::Kind FacePanel::kindOf(Row row) {
  int type = row.num("type");
  return type == USUAL || type == VIP || type == OWN_PICTURE ? Kind(type) : EVENT;
}

void FacePanel::buildList() {
  std::map<Kind, std::vector<Row>> kinds;
  for (Row row : ConfigDataManager::table(table_)) kinds[kindOf(row)].push_back(row);
  if (!SDKManager::hasPictures()) kinds.erase(OWN_PICTURE);
  for (const auto& [kind, rows] : kinds) addKind(kind, rows);
}

void FacePanel::addKind(Kind kind, const std::vector<Row>& rows) {
  // The headings of each kind: for heads, and for pendants.
  static constexpr const char* names[][2] = {
      {"普通头像", "普通挂饰"}, {"VIP专用头像", "VIP专用挂饰"}, {"活动头像", "活动挂饰"}, {"我的个性头像", ""}};
  Node& heading = list_.append(Layout::make("faceHeading"));
  std::string name = names[kind - 1][page_];
  if (const auto& needed = rows[0].cells<int>("useneed"); kind == VIP && needed.size() > 1)
    name += fmt::format("  [VIP{}以上]", needed[1]);  // needed[0] is the attribute, needed[1] its level
  heading.find<Text>("nameTxt").setText(name);
  heading.find("helpBtn")->setVisible(kind == OWN_PICTURE);
  onTap(heading.find("helpBtn"), &FacePanel::showUploadHelp);

  constexpr size_t cellsPerRow = 4;
  for (size_t first = 0; first < rows.size(); first += cellsPerRow) {
    Node& row = list_.append(Layout::make("faceRow"));
    for (size_t i = 0; i < cellsPerRow; ++i) {
      Node& cell = row.find("cell" + std::to_string(i + 1));
      cell.setVisible(first + i < rows.size());
      if (cell.isVisible()) drawFace(cell.getOrAttach<Cell>(), rows[first + i]);
    }
  }
}

void FacePanel::drawFace(Cell& cell, Row row) {
  int id = row.num("id");
  int icon = row.num("icon");
  UIHeadImg& head = UIHeadImg::on(cell.holder);
  if (page_ == HEADS) {
    head.updateData({.icon = icon, .playerId = proxy<RoleProxy>().getPlayerId()});
  } else {
    head.updateData({.icon = UIHeadImg::nullHead, .pendant = icon});
  }
  cells_[id] = &cell.root;
  onGuardedTap(cell.root, &FacePanel::chooseFace, id);
}

void FacePanel::onShowHandler() {
  constexpr int defaultId = 101;  // the first row, of heads as of pendants
  const RoleProxy& role = proxy<RoleProxy>();
  // After a new login, this is called again, and keeps what the player has chosen.
  if (chosenId_ == 0) {
    wornId_ = page_ == HEADS ? role.getHeadId() : role.getPendantId();
    chosenId_ = wornId_ != 0 ? wornId_ : defaultId;
  }
  refresh();
  update();
}

bool FacePanel::isOwned(Row row) const {
  if (kindOf(row) == VIP) {
    const AttrCell& needed = row.cell<AttrCell>("useneed");
    return proxy<RoleProxy>().getRoleAttrValue(needed.id) >= needed.value;
  }
  if (kindOf(row) != EVENT) return true;
  const SettingProxy& owned = proxy<SettingProxy>();
  return page_ == HEADS ? owned.isHasHead(row.num("id")) : owned.isHasPendant(row.num("id"));
}

void FacePanel::refresh() {
  constexpr int faintOpacity = 80;  // of what the player doesn't have
  const RoleProxy& role = proxy<RoleProxy>();
  for (auto [id, node] : cells_) {
    Row row = ConfigDataManager::find(table_, id);
    Cell& cell = node->getOrAttach<Cell>();
    drawFace(cell, row);  // the player's own picture may be a new one
    cell.chosen.setVisible(id == chosenId_);
    cell.holder.setOpacity(isOwned(row) ? 255 : faintOpacity);
  }

  auto iconOf = [](TableName faces, int id) { return ConfigDataManager::find(faces, id).num("icon"); };
  int headId = page_ == HEADS ? chosenId_ : role.getHeadId();
  int pendantId = page_ == HEADS ? role.getPendantId() : chosenId_;
  preview_.updateData({.icon = iconOf(ConfigData::HeadPortraitConfig, headId),
                       .pendant = iconOf(ConfigData::PendantConfig, pendantId),
                       .frameId = proxy<FrameProxy>().getMyUsingFrameId(),
                       .playerId = role.getPlayerId()});

  setText("stage/ribbon/nameTxt", role.getRoleName());
  onGuardedTap(find("foot/saveBtn"), &FacePanel::saveFace, chosenId_);
}

// A picture that the player has uploaded becomes his head without being chosen here. The choice then moves to it, unless
// he has chosen something else meanwhile.
void FacePanel::onHeadAnswer(const HeadAnswer& answer) {
  int id = page_ == HEADS ? answer.iconId : answer.pendantId;
  if (answer.rs == 0 && id != 0) {
    if (chosenId_ == wornId_) chosenId_ = id;
    wornId_ = id;
  }
  refresh();
}

void FacePanel::update() {
  int64_t secondsLeft = page_ == HEADS ? proxy<CustomHeadManager>().getCustomHeadCoolTime() : 0;
  // {}后可再次上传
  waitTxt_.setText(secondsLeft > 0 ? TextWords::get(142009, TimeUtils::getStandardFormatTimeString7(secondsLeft)) : "");
}

void FacePanel::chooseFace(int id) {
  if (id == chosenId_) return;
  chosenId_ = id;
  refresh();
}

void FacePanel::saveFace(int id) {
  Row row = ConfigDataManager::find(table_, id);
  // The server may grant what is for higher VIP levels to others, too.
  const bool mayAsk = row && (kindOf(row) == VIP || isOwned(row));
  if (!mayAsk) return say(page_ == HEADS ? 1433 : 1434);  // 请先选择已拥有的头像 / 请先选择已拥有的挂饰

  if (page_ == HEADS) {
    proxy<RoleProxy>().changeHead(id);
  } else {
    proxy<RoleProxy>().changePendant(id);
  }
}

std::optional<Offer> FacePanel::uploadOffer() const {
  return Offer{
      .key = {"picture"}, .gold = priceOfPicture(), .onYes = handler([] { proxy<CustomHeadManager>().upload(); })};
}

// 可以上传自己的照片作为头像。
void FacePanel::showUploadHelp() { UITip::showTexts(142010, 142010, Words::notice); }
