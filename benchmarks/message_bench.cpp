// A login snapshot of 1 MB: what the client does with it, against the library's own parse of the same bytes.
#include <benchmark/benchmark.h>
#include <google/protobuf/descriptor.h>
#include <google/protobuf/dynamic_message.h>

#include "game/net_channel.h"

namespace {

struct Order {
  int typeid_ = 0, num = 0, state = 0, remainTime = 0, order = 0;
  FIELDS(typeid_, num, state, remainTime, order)
};
struct Building {
  int buildingType = 0, index = 0, level = 0, levelTime = 0;
  std::vector<Order> productionInfos;
  FIELDS(buildingType, index, level, levelTime, productionInfos)
};
struct Mail {
  Id id;
  int type = 0, state = 0;
  int64_t createTime = 0;
  std::string title, name;
  FIELDS(id, type, state, createTime, title, name)
};
struct Snapshot {
  std::vector<Building> buildingInfos;
  std::vector<Mail> mails;
  FIELDS(buildingInfos, mails)
};

const std::string kType = Schemas::typeName(NetChannel::LOGIN_SNAPSHOT, Way::S2C);

const std::string& snapshotBytes() {
  static const std::string bytes = [] {
    Snapshot s;
    for (int i = 0; i < 12000; ++i) {
      s.buildingInfos.push_back({i % 20, i, i % 60, i * 3, {{i, 2, 3, 4, 5}}});
      s.mails.push_back({{uint64_t(i)}, i % 4, 1, 1700000000 + i, "战报：进攻洛阳", "曹操"});
    }
    return Message::of(kType, s).bytes();
  }();
  return bytes;
}

void snapshotByLibrary(benchmark::State& state) {
  const std::string& data = snapshotBytes();
  google::protobuf::DynamicMessageFactory factory;
  std::unique_ptr<google::protobuf::Message> message(factory.GetPrototype(Schemas::find(kType))->New());
  for (auto _ : state) benchmark::DoNotOptimize(message->ParseFromString(data));
  state.SetBytesProcessed(int64_t(state.iterations() * data.size()));
}
BENCHMARK(snapshotByLibrary)->Unit(benchmark::kMillisecond);

void snapshotToStructs(benchmark::State& state) {
  const std::string& data = snapshotBytes();
  for (auto _ : state) benchmark::DoNotOptimize(Message(kType, data).as<Snapshot>().mails.size());
  state.SetBytesProcessed(int64_t(state.iterations() * data.size()));
}
BENCHMARK(snapshotToStructs)->Unit(benchmark::kMillisecond);

}  // namespace
