#include "framework/schemas.h"

#include <google/protobuf/descriptor.pb.h>
#include <google/protobuf/descriptor_database.h>

#include <set>

#include "framework/message.h"
#include "platform/core/files.h"
#include "platform/core/log.h"
#include "platform/core/until_restart.h"

namespace pb = google::protobuf;

namespace {

// Hands the library what it asks for: a module's file for the module's types, and the files that these build on.
class DescriptorFiles : public pb::DescriptorDatabase {
 public:
  bool FindFileByName(const std::string& name, pb::FileDescriptorProto* out) override {
    load(std::string_view(name).substr(name.rfind('/') + 1));
    return files_.FindFileByName(name, out);
  }
  bool FindFileContainingSymbol(const std::string& symbol, pb::FileDescriptorProto* out) override {
    load(symbol);
    return files_.FindFileContainingSymbol(symbol, out);
  }
  bool FindFileContainingExtension(const std::string&, int, pb::FileDescriptorProto*) override { return false; }

 private:
  // "M28.proto" and "M28.M280001.C2S" both stand in "proto/M28.pb".
  void load(std::string_view name) {
    std::string file = "proto/" + std::string(name.substr(0, name.find('.'))) + ".pb";
    const bool isNew = loaded_.insert(file).second;
    if (!isNew) return;
    pb::FileDescriptorSet set;
    if (!set.ParseFromString(Files::read(file))) logger::error("协议描述文件无法读取：{}", file);
    for (const pb::FileDescriptorProto& descriptor : set.file()) {
      pb::FileDescriptorProto same;  // a set may repeat the files that it builds on
      if (!files_.FindFileByName(descriptor.name(), &same)) files_.Add(descriptor);
    }
  }

  std::set<std::string> loaded_;
  pb::SimpleDescriptorDatabase files_;
};

class Errors : public pb::DescriptorPool::ErrorCollector {
  void AddError(const std::string& file, const std::string& element, const pb::Message*, ErrorLocation,
                const std::string& message) override {
    logger::error("协议描述文件有误：{} {} {}", file, element, message);
  }
};

struct State {
  DescriptorFiles files;
  Errors errors;
  pb::DescriptorPool pool{&files, &errors};
};
UntilRestart<State> state;

}  // namespace

const pb::Descriptor* Schemas::find(const std::string& type) { return state->pool.FindMessageTypeByName(type); }

std::string Schemas::typeName(int module, int command, Way way) {
  return "M" + std::to_string(module) + ".M" + std::to_string(command) + (way == Way::C2S ? ".C2S" : ".S2C");
}

std::vector<Schemas::Use>& Schemas::uses() {
  static std::vector<Use> all;
  return all;
}

bool Schemas::addUse(const Use& use) {
  uses().push_back(use);
  return true;
}

void Schemas::checkUses() {
  for (const Use& use : uses()) Message::checkFields(typeName(use.command, use.way), use.shape());
}
