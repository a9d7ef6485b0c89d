// The deeds that Player::did counts. Some are counted apart by `what` they were about.
#pragma once

struct PlayerDeeds {
  enum Deed {
    // these have the numbers that tables have for them
    STAGE = 10,  // what: the stage; counts its stars
    GATHER = 22,
    HAUL = 23,  // what: the resource; counts how much of it he brought home
    DRAW = 27,
    ARENA = 30,  // fights there, won or lost
    WIN_ARENA = 31,
    BEAT_BANDITS = 41,  // what: their level
    TRAIN = 45,         // what: the kind of soldiers; counts each of them
    WIN_EXPEDITION = 46,
    USE_ITEM = 48,
    TAKE_TOWN = 60,
    FIGHT_FOR_THRONE = 62,
    TAKE_IMPERIAL_CITY = 63,  // what: the city's type
    TAKE_LORD_CITY = 64,
    SIT_EXAM = 65,
    LEGION_WAR = 66,
    CLEAR_CAMP = 67,
    SIT_PALACE_EXAM = 69,
    TALK_TO_LEGION = 71,  // what: the channel
    TAKE_GIFT = 72,       // in the activity hall; what: the activity
    BLESS = 73,
    // these have numbers of their own
    LOG_IN = 100,
    DAILY_GIFT,
    BUILD,
    RESEARCH,
    STUDY_ARMS,
    TRAIN_BATCH,
    REMOULD_BATCH,
    SPEND_GOLD,
    RAISE_HERO,
    RAISE_TREASURES,
    WIN_STAGE,
    FIGHT_BANDITS,
    FIGHT_REBELS,
    BEAT_REBELS,
    ATTACK_CITY,
    TAKE_POINT,
    WIN_ON_MAP,
    FIGHT_BOSS,
    LORD_CITY_WAR,
    DONATE,
    DONATE_TO_SCIENCE,
    HELP_BUILDING,
    GARRISON,
    LEGION_TRIAL,
    TRIAL_BOX,
    LEGION_SHOP,
    KILL_SOLDIERS,  // soldiers of others, in any fight
    DRAW_EQUIPMENT,
    TALK_TO_WORLD,
    CHANGE_HEAD,
    ADD_FRIEND,
    EXPLOIT_BOX
  };
};
