#include "component/widget/fact_line.h"

#include "component/screen/texture_manager.h"

void FactLine::show(const std::string& picture, std::string_view what, const std::string& much) {
  root.setVisible(true);
  TextureManager::updateImageView(icon, picture, "");  // some attributes have none
  name.setText(what);
  value.setText(much);
}
