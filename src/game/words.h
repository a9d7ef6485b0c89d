// Texts of TextWords that many screens use, by name: one for all rows that say the same. All others are given by number
// where they are used.
//
//   button.setText(TextWords::get(Words::ok));
#pragma once

namespace Words {

inline constexpr int ok = 100;                        // 确定
inline constexpr int cancel = 101;                    // 取消
inline constexpr int amount = 103;                    // 数量：
inline constexpr int use = 104;                       // 使用
inline constexpr int buy = 105;                       // 购买
inline constexpr int notice = 122;                    // 提示
inline constexpr int sweep = 125;                     // 扫荡
inline constexpr int noHeroes = 127;                  // 无武将
inline constexpr int power = 136;                     // 战力：
inline constexpr int legionOf = 137;                  // 同盟：
inline constexpr int accountWanted = 202;             // 请输入账号
inline constexpr int place = 306;                     // ({},{})
inline constexpr int levelAndName = 318;              // {}级{}
inline constexpr int cityMoved = 353;                 // 这座城池已迁往别处
inline constexpr int resources = 500;                 // 资源
inline constexpr int playerInfo = 506;                // 玩家信息
inline constexpr int gold = 522;                      // 元宝
inline constexpr int level = 529;                     // Lv.{}
inline constexpr int bought = 541;                    // 购买成功！
inline constexpr int done = 543;                      // 操作成功
inline constexpr int topLevel = 553;                  // 已满级
inline constexpr int spendGold = 560;                 // 是否花费{}元宝？
inline constexpr int raise = 580;                     // 提升
inline constexpr int upgrade = 594;                   // 升级
inline constexpr int opensAtLordLevel = 613;          // 主公{}级开启
inline constexpr int march = 701;                     // 行军
inline constexpr int guardCity = 705;                 // 守护主城
inline constexpr int save = 760;                      // 保存
inline constexpr int garrison = 770;                  // 驻军
inline constexpr int amountOf = 806;                  // 数量：{}
inline constexpr int owned = 807;                     // 拥有：{}
inline constexpr int legionFirst = 915;               // 请先加入同盟
inline constexpr int friends = 1101;                  // 好友
inline constexpr int favourites = 1103;               // 收藏
inline constexpr int take = 1111;                     // 领取
inline constexpr int taken = 1112;                    // 已领取
inline constexpr int received = 1118;                 // 领取成功
inline constexpr int powerOf = 1217;                  // 战力 {}
inline constexpr int goThere = 1307;                  // 前往
inline constexpr int allRewards = 1325;               // 奖励一览
inline constexpr int topVip = 1507;                   // 已是最高VIP等级
inline constexpr int notRanked = 1701;                // 未上榜
inline constexpr int spendGoldToBuy = 1817;           // 是否花费{}元宝购买？
inline constexpr int free = 1818;                     // 免费
inline constexpr int noLegionNotice = 3006;           // 盟主还没有发布公告
inline constexpr int noLegionDeclaration = 3007;      // 这个同盟还没有宣言
inline constexpr int legion = 3021;                   // 同盟
inline constexpr int legionNotice = 3040;             // 同盟公告
inline constexpr int chooseJoining = 3043;            // 请选择加入方式
inline constexpr int none = 3108;                     // 无
inline constexpr int rank = 3126;                     // 第{}名
inline constexpr int enterLegionName = 3141;          // 输入同盟名字
inline constexpr int resourcesShort = 3208;           // 资源不足
inline constexpr int treasures = 3803;                // 宝具
inline constexpr int noSoldiers = 7079;               // 城中没有士兵，可到兵营训练
inline constexpr int activityRules = 7500;            // 活动说明
inline constexpr int evolvesFrom4 = 8229;             // 玄铁军械改造达到4级后方可进化
inline constexpr int remaining = 8233;                // 剩余
inline constexpr int exchange = 8238;                 // 兑换
inline constexpr int activityNotOpen = 18014;         // 活动尚未开启
inline constexpr int ranking = 18017;                 // 排行
inline constexpr int militaryRank = 50206;            // 军衔
inline constexpr int sweepNeedsThreeStars = 200100;   // 三星通关后才能扫荡
inline constexpr int activityOverOrNotOpen = 249992;  // 活动暂未开启或已经结束
inline constexpr int redBagsForAll = 249996;          // 红包与共，福泽同享
inline constexpr int raiseStar = 270010;              // 升星
inline constexpr int dismiss = 270011;                // 遣散
inline constexpr int underWay = 280010;               // 正在进行中，请稍候
inline constexpr int restOver = 280129;               // 休整已结束，可直接攻击
inline constexpr int formation = 290010;              // 阵法
inline constexpr int recruit = 290013;                // 招募
inline constexpr int obtain = 290014;                 // 获取
inline constexpr int dismissHero = 290025;            // 遣散武将
inline constexpr int heroes = 290065;                 // 武将
inline constexpr int opensAtLevel = 340000;           // 主公达到{}级开放{}
inline constexpr int ownReports = 371001;             // 个人战报
inline constexpr int sentRedBag = 391009;             // 发了一个红包
inline constexpr int lord = 401011;                   // 主公
inline constexpr int left = 410010;                   // 余量 {}
inline constexpr int tooFarForBattle = 471031;        // 部队无法在战斗结束前到达
inline constexpr int firmlyHeld = 550032;             // 占领稳固
inline constexpr int whenWhollyHeld = 550034;         // 完全占领后生效
inline constexpr int changedMeanwhile = 800012;       // 情况已变，此次操作已取消
inline constexpr int activityOver = 800020;           // 活动已结束

}  // namespace Words
