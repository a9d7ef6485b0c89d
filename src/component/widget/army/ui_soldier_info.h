// A kind of soldiers: what it is good at, and what each of its values gains by all that its master has done for his army.
//
//   UISoldierInfo::show(typeId);                      // as they serve the player
//   UISoldierInfo::showShared(typeId, soldierInfo);   // as they serve the one who shared them in a chat
//   UISoldierInfo::showKind(typeId);                  // as everybody gets them; icons of soldiers open it by themselves
#pragma once
#include <map>
#include <optional>

#include "component/widget/tip_popup.h"
#include "framework/table.h"
#include "platform/scene/button.h"

class UIIcon;

struct SoldierPower {
  int powerId = 0, value = 0;
  FIELDS(powerId, value)
};
// What a share in a chat says of its soldiers (`soldierInfo`).
struct SharedSoldier {
  std::vector<SoldierPower> powerInfo;
  FIELDS(powerInfo)
};

class UISoldierInfo : public TipPopup {
 public:
  static void show(int typeId);
  static void showShared(int typeId, const SharedSoldier& shared);
  static void showKind(int typeId);
  static bool showOf(const UIIcon& icon);  // false for a kind that isn't in the tables

  explicit UISoldierInfo(Node& layout);  // made by show()

 private:
  static constexpr auto NAME = "UISoldierInfo";
  using Powers = std::map<int, int64_t>;  // by the ids of SoldierDefine
  struct Fact {
    Node& root;
    Sprite& icon = root.find("icon");
    Text& name = root.find("nameTxt");
    Text& value = root.find("valueTxt");
    Text& gain = root.find("gainTxt");
  };
  enum class Whose { Own, Shared, Nobodys };
  static void open(int typeId, Whose whose, const Powers& shared = {});
  void update() override;
  void drawFact(int id, const char* column, const Row& kind);
  void onShare();

  int typeId_ = 0;
  Whose whose_ = Whose::Nobodys;
  Powers powers_;
  Button& shareBtn_ = find("shareBtn");
};
