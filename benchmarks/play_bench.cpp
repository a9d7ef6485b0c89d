// What a player would feel, measured on the running client: the wait for the login screen, frames of a large city, a bag
// that opens, floods of messages. Only the main thread's time counts. It includes the drawing commands, but nobody
// carries them out: on a phone that is the graphics chip's work.
#include <benchmark/benchmark.h>
#include <google/protobuf/dynamic_message.h>

#include <algorithm>
#include <ctime>

#include "framework/frame_codec.h"
#include "game/battle_type.h"
#include "game/net_channel.h"
#include "game/proxy/player/rank_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/social/chat_proxy.h"
#include "game/proxy/world/world_proxy.h"
#include "platform/scene/touch.h"
#include "server/fight.h"
#include "server/world.h"
#include "session.h"

size_t allocationCount();  // scene_bench.cpp

namespace pb = google::protobuf;

namespace {

Json snapshot() { return World("player").handle(NetChannel::LOGIN_SNAPSHOT, Json::object()).front().second; }

// Measures frames, each of which begins with the call.
template <class Call = void (*)()>
void measureFrames(benchmark::State& state, Session& session, const Call& begin = [] {}) {
  double longest = 0;
  for (auto _ : state) {
    const double seconds = session.playFrame(begin);
    longest = std::max(longest, seconds);
    state.SetIterationTime(seconds);
  }

  state.counters["longest (ms)"] = longest * 1000;
  state.counters["quads"] = double(session.drawList.vertices().size() / 4);
  state.counters["drawCalls"] = Director::renderer().drawCalls();
}

// ---- the login screen: its first picture, from nothing

void start(benchmark::State& state) {
  int frames = 0;
  for (auto _ : state) {
    Session session;
    const double start = Clock::threadTime();
    double serverTime = 0;  // of the game server that this process plays, too
    Client::start({640, 960}, session.player.standIn());

    for (frames = 0; !Client::panel("LoginPanel"); ++frames) {
      const double pollStart = Clock::threadTime();
      session.player.standIn().poll();
      serverTime += Clock::threadTime() - pollStart;
      Clock::step(Director::frameInterval());
      Director::frame(Director::frameInterval());
    }

    Director::draw();
    state.SetIterationTime(Clock::threadTime() - start - serverTime);
  }
  state.counters["frames"] = frames;
}
BENCHMARK(start)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(3);

// ---- what the threads beside the client's own paint before the city opens, on two phones' screens

void paintedBeforeCity(benchmark::State& state) {
  auto otherThreadsTime = [] { return double(std::clock()) / CLOCKS_PER_SEC - Clock::threadTime(); };
  for (auto _ : state) {
    Session session;
    const double start = otherThreadsTime();
    session.play(fmt::format("frame {} {}\nstart\n", state.range(0), state.range(1)));
    state.SetIterationTime(otherThreadsTime() - start);
  }
}
BENCHMARK(paintedBeforeCity)
    ->Unit(benchmark::kMillisecond)
    ->UseManualTime()
    ->Iterations(1)
    ->Args({1080, 2400})
    ->Args({720, 1600});

// ---- ten seconds of a screen that nobody touches: how often it is drawn

void atRest(benchmark::State& state, const char* module) {
  Session session;
  session.play(fmt::format("frame 1080 2400\naccount veteran\nstart\nwait 1\nopen {}\nwait 3\n", module));
  const int before = Director::renderer().pictures();
  for (auto _ : state) state.SetIterationTime(session.playFrame());
  state.counters["pictures"] = Director::renderer().pictures() - before;
}
BENCHMARK_CAPTURE(atRest, mail, "MailModule")->Unit(benchmark::kMicrosecond)->UseManualTime()->Iterations(400);
BENCHMARK_CAPTURE(atRest, ranking, "RankModule")->Unit(benchmark::kMicrosecond)->UseManualTime()->Iterations(400);
BENCHMARK_CAPTURE(atRest, tasks, "TaskModule")->Unit(benchmark::kMicrosecond)->UseManualTime()->Iterations(400);
BENCHMARK_CAPTURE(atRest, legion, "LegionModule")->Unit(benchmark::kMicrosecond)->UseManualTime()->Iterations(400);

// ---- the city: of the highest level, with 40 buildings, of which five grow

std::string largeCity() {
  Json city = snapshot(), buildings;
  auto add = [&](int type, int index, int level) {
    buildings.push_back({{"buildingType", type}, {"index", index}, {"level", level}});
    if (buildings.size() % 8 == 0) buildings.back()["levelTime"] = 3000 + 700 * buildings.size();
  };

  // The types of the buildings on the fixed places, as BuildBlankConfig allows them there; the first is the palace.
  constexpr int types[] = {1, 9, 9, 10, 12, 13, 14, 15, 7, 7, 11, 8, 16, 17};
  for (int i = 0; i < 14; ++i) add(types[i], i + 1, i == 0 ? 60 : 10 + i);
  // On the field slots: the mint, farms, then mines, woods and quarries by turns.
  add(2, 1, 20);
  for (int i = 2; i <= 26; ++i) add(i < 8 ? 6 : 3 + i % 3, i, 10 + i);

  city["buildingInfos"] = buildings;
  return city.dump();
}

void cityFrames(benchmark::State& state, bool isPanned) {
  Session session;
  session.play("server answer 20000 " + largeCity() + "\nstart\nwait 25\n");  // until it rains
  for (int i = 0; i < 50; ++i) session.playFrame();

  const size_t allocationsBefore = allocationCount();
  Vec2 finger{320, 480};
  if (isPanned) Touch::began(0, finger);
  int frames = 0;
  measureFrames(state, session, [&] {
    ++frames;
    const int shift = std::abs(frames % 200 - 100);  // to and fro
    if (isPanned) Touch::moved(0, finger + Vec2{float(shift), 0});
  });

  state.counters["allocations"] =
      benchmark::Counter(double(allocationCount() - allocationsBefore), benchmark::Counter::kAvgIterations);
}
BENCHMARK_CAPTURE(cityFrames, still, false)->Unit(benchmark::kMicrosecond)->UseManualTime()->Iterations(2000);
BENCHMARK_CAPTURE(cityFrames, panned, true)->Unit(benchmark::kMicrosecond)->UseManualTime()->Iterations(2000);

// ---- the world map, with 50 armies on the road: at rest, dragged to and fro among them, and over ever new land

enum class Finger { Away, Among, Onward };

// The steps that lead there.
std::string worldMap() {
  Json marches = Json::array();
  for (int i = 0; i < 50; ++i) {
    marches.push_back({{"teamId", 100 + i},
                       {"startX", 116 + i % 9},
                       {"startY", 41 + i % 7},
                       {"endX", 124 - i % 9},
                       {"endY", 49 - i % 5},
                       {"alreadyTime", 0},
                       {"totalTime", 4000}});
  }
  return "start\nwait 3\nserver answer 80100 " + Json{{"rs", 0}, {"teamInfoList", marches}}.dump() +
         "\nopen MapModule\nwait 5\n";
}

void worldFrames(benchmark::State& state, Finger finger) {
  Session session;
  session.play(worldMap());

  constexpr Vec2 from{200, 300}, step{9, 14};
  constexpr int strokeLength = 35;  // frames for which the finger stays on the map
  int frames = 0;
  measureFrames(state, session, [&] {
    if (finger == Finger::Away) return;
    const int at = frames % strokeLength;
    ++frames;
    const bool isBack = finger == Finger::Among && frames / strokeLength % 2 == 1;
    const Vec2 place = from + step * float(isBack ? strokeLength - at : at);
    if (at == 0) Touch::began(0, place);
    Touch::moved(0, place);
    if (at == strokeLength - 1) Touch::ended(0, place);
  });
}
BENCHMARK_CAPTURE(worldFrames, still, Finger::Away)->Unit(benchmark::kMicrosecond)->UseManualTime()->Iterations(1000);
BENCHMARK_CAPTURE(worldFrames, dragged, Finger::Among)
    ->Unit(benchmark::kMicrosecond)
    ->UseManualTime()
    ->Iterations(1000);
BENCHMARK_CAPTURE(worldFrames, onward, Finger::Onward)
    ->Unit(benchmark::kMicrosecond)
    ->UseManualTime()
    ->Iterations(1000);

// All tiles of the screen give way to others, whose pictures are known.
void worldLaid(benchmark::State& state) {
  Session session;
  session.play(worldMap());

  constexpr WorldTile places[] = {{118, 44}, {126, 50}, {110, 38}};
  int round = 0;
  double longest = 0;
  for (auto _ : state) {
    const WorldTile& place = places[round % std::size(places)];
    const double start = Clock::threadTime();
    proxy<WorldProxy>().showTile(place);
    const double seconds = Clock::threadTime() - start;
    state.SetIterationTime(seconds);
    ++round;
    const bool isKnown = round > int(std::size(places));  // seen before, so that no picture had to be painted
    if (isKnown) longest = std::max(longest, seconds);
    session.playFrame();
  }
  state.counters["longest (ms)"] = longest * 1000;
}
BENCHMARK(worldLaid)->Unit(benchmark::kMicrosecond)->UseManualTime()->Iterations(300);

// ---- a battle: two teams of six posts with all their men, from the march-in through the first rounds

Army fullTeam() {
  constexpr int kinds[] = {101, 201, 301, 401, 102, 202};
  constexpr int men = 5000;
  Army army{.name = "先锋", .headIcon = 1};
  for (int post = 1; post <= 6; ++post) army.troops.push_back({post, kinds[post - 1], men});
  return army;
}

void battleFrames(benchmark::State& state) {
  Session session;
  session.play("account veteran\nstart\nwait 1\n");
  FightOrder order{.type = BattleType::kill, .left = fullTeam(), .right = fullTeam()};
  Json report = fight(order).report();
  report["battle"]["id"] = 1;
  session.play("server push 50000 " + report.dump() + "\nexpect shown BattlePanel\nwait 1\n");
  measureFrames(state, session);
}
BENCHMARK(battleFrames)->Unit(benchmark::kMicrosecond)->UseManualTime()->Iterations(400);

// ---- the bag, with 300 kinds of items: the longest frame while it opens, the first time and the next

void bagOpens(benchmark::State& state) {
  Session session;
  session.play("start\nserver give 401 3000-3299 3\nwait 2\n");
  for (auto _ : state) {
    state.SetIterationTime(session.longestFrame(41, [] { GameUi::current().openModule({.moduleName = "BagModule"}); }));
    GameUi::current().closeModule({"BagModule"});
    for (int i = 0; i < 40; ++i) session.playFrame();
  }
}
BENCHMARK(bagOpens)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(1);

// ---- a login snapshot of 1 MB: decoded, dispatched and applied, against the library's own parse of the same bytes

// Gives all fields values that follow the number, and the lists an element each. Records within records are filled
// down to the second level.
void fill(pb::Message& record, int number, int depth) {
  const pb::Reflection& fields = *record.GetReflection();
  for (int i = 0; i < record.GetDescriptor()->field_count(); ++i) {
    const pb::FieldDescriptor* field = record.GetDescriptor()->field(i);
    bool isRecord = field->cpp_type() == pb::FieldDescriptor::CPPTYPE_MESSAGE;
    if (isRecord && depth < 2) {
      pb::Message* inner =
          field->is_repeated() ? fields.AddMessage(&record, field) : fields.MutableMessage(&record, field);
      fill(*inner, number, depth + 1);
    }

    if (field->is_repeated() || isRecord) continue;
    if (field->cpp_type() == pb::FieldDescriptor::CPPTYPE_INT32) fields.SetInt32(&record, field, number);
    if (field->cpp_type() == pb::FieldDescriptor::CPPTYPE_INT64)
      fields.SetInt64(&record, field, 1'700'000'000 + number);
    if (field->type() == pb::FieldDescriptor::TYPE_FIXED64) fields.SetUInt64(&record, field, uint64_t(number));
    if (field->type() == pb::FieldDescriptor::TYPE_STRING) fields.SetString(&record, field, "战报：进攻洛阳");
  }
}

const std::string kSnapshotType = Schemas::typeName(NetChannel::LOGIN_SNAPSHOT, Way::S2C);

// The usual one with longer lists of everything but buildings.
std::unique_ptr<pb::Message> largeSnapshot(pb::DynamicMessageFactory& factory) {
  std::unique_ptr<pb::Message> record(factory.GetPrototype(Schemas::find(kSnapshotType))->New());
  record->ParseFromString(fromJson(kSnapshotType, snapshot()).bytes());
  const pb::Reflection& fields = *record->GetReflection();

  for (int number = 1; record->ByteSizeLong() < 1 << 20; ++number) {
    for (int i = 0; i < record->GetDescriptor()->field_count(); ++i) {
      const pb::FieldDescriptor* field = record->GetDescriptor()->field(i);
      if (field->is_repeated() && field->cpp_type() == pb::FieldDescriptor::CPPTYPE_MESSAGE &&
          field->name() != "buildingInfos")
        fill(*fields.AddMessage(record.get(), field), number, 0);
    }
  }
  return record;
}

void snapshotParsed(benchmark::State& state) {
  Schemas::find(kSnapshotType);
  pb::DynamicMessageFactory factory;
  auto record = largeSnapshot(factory);
  std::string bytes = record->SerializeAsString();
  for (auto _ : state) benchmark::DoNotOptimize(record->ParseFromString(bytes));
}
BENCHMARK(snapshotParsed)->Unit(benchmark::kMillisecond);

void snapshotApplied(benchmark::State& state) {
  Session session;
  session.play("start\nwait 2\n");
  pb::DynamicMessageFactory factory;
  Message message(kSnapshotType, largeSnapshot(factory)->SerializeAsString());
  std::string frame = FrameCodec::toClient({{2, NetChannel::LOGIN_SNAPSHOT, message}});

  for (auto _ : state) state.SetIterationTime(session.playFrame([&] { NetChannel::onRecv(frame); }));
}
BENCHMARK(snapshotApplied)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(20);

NetMessage fromServer(int command, const Json& body) {
  return {Schemas::moduleOf(command), command, fromJson(Schemas::typeName(command, Way::S2C), body)};
}

// ---- 10,000 messages at once

void burst(benchmark::State& state) {
  Session session;
  session.play("start\nwait 2\n");
  const Json diff{{"typeid", 201}, {"value", 5}};
  const NetMessage change = fromServer(RoleProxy::ATTRIBUTES_CHANGED, {{"diffs", {diff}}});
  const std::vector<NetMessage> messages(250, change);
  for (int i = 0; i < 40; ++i) session.player.standIn().sendFrame(FrameCodec::toClient(messages));
  measureFrames(state, session);
}
BENCHMARK(burst)->Unit(benchmark::kMicrosecond)->UseManualTime()->Iterations(2000);

// ---- an answer of 3 KB, handed to every model

void answerTold(benchmark::State& state) {
  Session session;
  session.play("start\nwait 2\n");
  Json ranks = Json::array();
  for (int i = 1; i <= 80; ++i) {
    ranks.push_back(
        {{"rank", i}, {"name", "常山赵子龙"}, {"level", 60}, {"rankValue", 1'000'000 - i}, {"playerId", i}});
  }
  const Json list{{"typeId", 1}, {"powerRankInfo", ranks}};
  const NetMessage answer = fromServer(RankProxy::ASK_RANKS, {{"rs", 0}, {"rankListInfo", {list}}});

  for (auto _ : state)
    for (BasicProxy* model : BasicProxy::all()) model->syncNetRecv(answer);
}
BENCHMARK(answerTold)->Unit(benchmark::kMicrosecond);

// ---- 1,000 lines of chat in one push: the longest frame from then on

void chatFlood(benchmark::State& state) {
  Session session;
  session.play("start\nwait 2\n");
  for (auto _ : state) {
    Json chats = Json::array();
    for (int i = 0; i < 1000; ++i) {
      chats.push_back({{"playerId", 1000 + i},
                       {"name", "常山赵子龙"},
                       {"type", 1},
                       {"time", int64_t(Clock::now()) + i / 10},
                       {"context", "今夜子时，#赞#PK同盟全体集合攻打许昌城！谁都不许迟到"}});
    }

    const NetMessage push = fromServer(ChatProxy::SAY, {{"rs", 0}, {"chats", chats}});
    session.player.standIn().sendFrame(FrameCodec::toClient({push}));
    state.SetIterationTime(session.longestFrame(60));
  }
}
BENCHMARK(chatFlood)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(10);

}  // namespace
