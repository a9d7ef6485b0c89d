// Links, files, tables and data formats. All links go to this machine.
#include <arpa/inet.h>
#include <fcntl.h>
#include <sys/socket.h>
#include <unistd.h>

#include "debug/tests.h"
#include "framework/config_data_manager.h"
#include "framework/frame_codec.h"
#include "framework/value.h"
#include "game/audio_manager.h"
#include "game/count_down_manager.h"
#include "game/local_db_manager.h"
#include "game/proxy/start/system_proxy.h"
#include "game/proxy/war/battle_proxy.h"
#include "platform/core/files.h"
#include "platform/core/package_download.h"
#include "platform/core/web_socket_client.h"

namespace {

constexpr const char* kHost = "127.0.0.1";
constexpr int kPort = 8080;

std::string reasonOf(PackageError error) {
  switch (error) {
    case PackageError::NO_NEW_VERSION:
      return "没有版本内容可以更新";
    case PackageError::UNCOMPRESS:
      return "解压失败";
    case PackageError::NETWORK:
      return "网络异常";
    default:
      return fmt::format("未知错误：{}", int(error));
  }
}

void download(TestPanel& page) {
  const std::string server = fmt::format("http://{}:{}/", kHost, kPort);
  const PackageDownload::Events events{
      .onProgress = handler(&page, [&page](int percent) { page.print("onProgress {}", percent); }),
      .onSuccess = handler(&page, [&page] { page.print("onSuccess"); }),
      .onError =
          handler(&page, [&page](PackageError error) { page.print("onError {} {}", int(error), reasonOf(error)); })};
  PackageDownload& package =
      page.keep<PackageDownload>(server + "version/version.txt", Files::writablePath() + "tmpdir5", events);
  package.setPackage(server + "patch/5-package-0-5.zip", 5);
  package.update();
}

void openSocket(TestPanel& page) {
  const std::string url = fmt::format("ws://{}:{}", kHost, kPort);
  page.print("{}", url);
  const WebSocketClient::Events events{
      .onOpen = handler(&page, [&page] { page.print("已连接"); }),
      .onMessage = {},
      .onClose = handler(&page, [&page] { page.print("连接已断开"); }),
      .onError = handler(&page, [&page](const std::string& reason) { page.print("没有连上：{}", reason); })};
  page.keep<WebSocketClient>(url, events);
}

// A link without the web socket's frames.
void plainSocket(TestPanel& page) {
  const std::string text(10, '1');
  int link = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
  sockaddr_in address{};
  address.sin_family = AF_INET;
  address.sin_port = htons(kPort);
  inet_pton(AF_INET, kHost, &address.sin_addr);
  if (connect(link, reinterpret_cast<sockaddr*>(&address), sizeof address) != 0) {
    page.print("{}:{} 没有服务器", kHost, kPort);
  } else {
    fcntl(link, F_SETFL, O_NONBLOCK);
    const ssize_t sentBytes = send(link, text.data(), text.size(), MSG_NOSIGNAL);
    page.print("已发送 {} 字节", sentBytes);
  }
  close(link);
}

struct FightAnswer {
  int rc = 0, saveTraffic = 0;
  FIELDS(rc, saveTraffic)
};

void writeMessage(TestPanel& page) {
  const std::string type = Schemas::typeName(BattleProxy::FIGHT, Way::S2C);
  const std::string path = Files::writablePath() + "proto.tmp";
  const bool isWritten = LocalDBManager::writeProtobuf(path, Message::of(type, FightAnswer{1, 1}));
  if (!isWritten) return page.print("写不了 {}", path);
  const auto answer = LocalDBManager::readProtobuf(path, type).as<FightAnswer>();
  page.print("{} rc = {}", path, answer.rc);
}

void compressFrame(TestPanel& page) {
  const std::string text = "-----!!---!!-------------!XX";
  constexpr bool isCompressed = true;
  const Message message = Message::of(Schemas::typeName(SystemProxy::OTHER_LOGIN, Way::S2C), OtherLogin{text});
  std::string frame = FrameCodec::toClient({{1, SystemProxy::OTHER_LOGIN, message}}, isCompressed);
  auto messages = FrameCodec::fromServer(frame);
  page.print("{} 字节：{}", frame.size(), messages.empty() ? "解压失败" : messages[0].data.as<OtherLogin>().reason);
}

void readJson(TestPanel& page) {
  const std::string text = R"({"version": "6", "url": "http:\/\/127.0.0.1:8080\/client.apk",)"
                           R"( "versionUrl": "http:\/\/127.0.0.1:8080\/version.txt"})";
  page.print("{}", jsonDecode(text)["versionUrl"].text());
}

void findRows(TestPanel& page) {
  Row chapter;
  double time = TestPanel::timed([&] { chapter = ConfigDataManager::find(ConfigData::ChapterConfig, {{"sort", 1}}); });
  page.print("{}：{:.3f}毫秒", chapter.text("name"), time);
  for (Row row : ConfigDataManager::filter(ConfigData::ChapterConfig, {{"sort", 1}}))
    page.print("{}", row.text("name"));
}

void countDown(TestPanel& page) {
  CountDownManager::add(10, handler(&page, [&page](int left) { page.print("{}", left); }));
}

void packList(TestPanel& page) {
  const Value arguments(Value::List{"1", "3", Value(), "", 1});
  for (size_t i = 0; i < arguments.list().size(); ++i) page.print("{} = {}", i + 1, serialize(arguments.at(i)));
}

}  // namespace

std::vector<DeveloperTest> dataTests() {
  return {
      {"testHttp", "下载补丁包", download},
      {"testSocket", "打开网络连接", openSocket},
      {"testNewSocket", "不带协议的连接", plainSocket},
      {"testWriteProto", "消息写入文件再读出", writeMessage},
      {"testCompress", "压缩后解压", compressFrame},
      {"testJson", "读取JSON", readJson},
      {"testConfig", "查表时间", findRows},
      {"testCountDown", "十秒倒计时", countDown},
      {"testPlayPcm", "播放声音",
       [](TestPanel& page) {
         AudioManager::playEffect("8_8.10.39.54");
         page.print("8_8.10.39.54");
       }},
      {"testArgs", "中间有空值的参数", packList},
      emptyTest("testBase64"),
      emptyTest("testInt64"),
  };
}
