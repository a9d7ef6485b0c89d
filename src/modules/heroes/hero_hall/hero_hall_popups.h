// Small popups of the mansion: one kind of pieces with what can be done about it, and the sale of an
// experience card.
#pragma once
#include "component/screen/basic_panel.h"
#include "component/widget/question.h"

class HeroCompoundPanel final : public BasicPanel {
 public:
  static constexpr auto NAME = "HeroCompoundPanel";
  explicit HeroCompoundPanel(const PanelPlace& place);
  void setSubject(int pieceId);

 private:
  void draw();
  void onUpdate();
  std::optional<Offer> recruitOffer();
  void recruit();
  void onGet();
  int pieceId_ = 0;
  Button& recruitBtn_ = find("recruitBtn");
  Button& getBtn_ = find("getBtn");
};

class HeroHallSalePanel final : public BasicPanel {
 public:
  static constexpr auto NAME = "HeroHallSalePanel";
  explicit HeroHallSalePanel(const PanelPlace& place);
  void setSubject(int64_t heroDbId);

 private:
  void draw();
  void onSale();
  void onCancel() { hide(); }
  int64_t heroDbId_ = 0;
};
