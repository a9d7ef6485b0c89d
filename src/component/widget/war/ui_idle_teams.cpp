#include "component/widget/war/ui_idle_teams.h"

#include "framework/string_utils.h"
#include "game/proxy/player/role_proxy.h"
#include "game/text_words.h"

UIIdleTeams::UIIdleTeams(const PanelPlace& place) : BasicPanel(place) { setTitle(TextWords::get(471023)); }  // 待战部队

void UIIdleTeams::setSubject(const std::vector<TownIdleTeam>& teams) {
  fillRows(find("list"), teams, &UIIdleTeams::draw);
}

void UIIdleTeams::draw(Line& line, const TownIdleTeam& team) {
  line.own.setVisible(team.playerName == proxy<RoleProxy>().getRoleName());
  line.rank.setText(std::to_string(team.sort));
  line.name.setText(team.playerName);
  line.legion.setText(team.legionName);
  line.power.setText(StringUtils::formatNumberByK3(double(team.capacity)));
}
