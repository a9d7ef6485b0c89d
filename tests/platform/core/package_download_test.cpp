#include "platform/core/package_download.h"

#include <fmt/format.h>
#include <gmock/gmock.h>

#include "archive.h"
#include "loopback_server.h"
#include "support/data_folder.h"

namespace {

using FileList = std::vector<std::pair<std::string, std::string>>;  // names and contents

std::ptrdiff_t entriesIn(const std::string& folder) {
  std::error_code ignored;  // without the folder there are none
  return std::distance(std::filesystem::directory_iterator(folder, ignored), {});
}

// Bytes that can't be packed.
std::string noise(size_t size) {
  std::string bytes;
  uint32_t state = 1;
  for (size_t i = 0; i < size; ++i) {
    state = state * 1664525 + 1013904223;
    bytes += char(state >> 24);
  }
  return bytes;
}

// The folder "patch" is updated. It holds two files already.
struct PackageDownloadTest : testing::Test, Owner {
  PackageDownloadTest() {
    server.answers["/version"] = LoopbackServer::page("1.5");
    Files::writeFile(data / "patch/ui/a.txt", "old");
    Files::writeFile(data / "patch/kept.txt", "kept");
    offer({{"ui/a.txt", "new"}, {"ui/b.txt", std::string(100'000, 'b')}});
  }

  std::string url(const std::string& path) { return "http://" + server.address() + path; }
  std::string packed(const FileList& files) {
    writeArchive(data / "offer.zip", files);
    return Files::readFile(data / "offer.zip");
  }
  void offer(const FileList& files) { server.answers["/package"] = LoopbackServer::page(packed(files)); }

  std::unique_ptr<PackageDownload> makeDownload() {
    auto onError = [this](PackageError error) {
      constexpr std::array names{"file", "incomplete", "network", "nothing new", "unpacking"};
      end += names[size_t(error)];
    };
    auto made = std::make_unique<PackageDownload>(
        url("/version"), data / "patch",
        PackageDownload::Events{handler(this, &PackageDownloadTest::onProgress),
                                handler(this, [this] { end += "done"; }), handler(this, onError)});
    made->setPackage(url("/package"), 0);
    return made;
  }
  void onProgress(int percent) {
    percents.push_back(percent);
    if (isLeaving) download.reset();
  }
  // Updates the folder. Returns "done" or the error's name.
  std::string howUpdateEnds() {
    end.clear();
    download->update();
    EXPECT_TRUE(server.playUntil([this] { return !end.empty(); }, 30));
    return end;
  }
  void leaveDuringUpdate() {
    isLeaving = true;
    download->update();
    ASSERT_TRUE(server.playUntil([this] { return !download; }));
    isLeaving = false;
  }
  std::string installed(const std::string& name) { return Files::readFile(data / "patch/" + name); }

  // ---- the server's answers for an archive that comes in two parts

  // With `lost` the answer promises more bytes than come.
  static std::string answer(const char* status, const std::string& tag, const std::string& body, size_t lost = 0) {
    const std::string tagLine = tag.empty() ? "" : "ETag: \"" + tag + "\"\r\n";
    return fmt::format("HTTP/1.1 {}\r\n{}Content-Length: {}\r\n\r\n{}", status, tagLine, body.size() + lost, body);
  }
  std::string firstPart() const { return answer("200 OK", "1", large.substr(0, cut), large.size() - cut); }
  // The client asks for the last byte that it has once more, so that there is always something to send.
  std::string restFrom(size_t byte) const { return answer("206 Partial Content", "1", large.substr(byte)); }
  std::string bothParts() const { return answer("200 OK", "1", large); }

  DataFolder data;
  LoopbackServer server;
  static constexpr size_t cut = 100'000;  // bytes of the first part
  const std::string large = packed({{"ui/a.txt", "new"}, {"noise", noise(200'000)}});
  std::vector<int> percents;
  std::string end;  // how the update has ended; empty while it is under way
  bool isLeaving = false;
  std::unique_ptr<PackageDownload> download = makeDownload();
};

TEST_F(PackageDownloadTest, installsOverWhatIsThere) {
  EXPECT_EQ(howUpdateEnds(), "done");
  EXPECT_EQ(installed("ui/a.txt"), "new");
  EXPECT_EQ(installed("ui/b.txt").size(), 100'000U);
  EXPECT_EQ(installed("kept.txt"), "kept");
  ASSERT_FALSE(percents.empty());
  EXPECT_EQ(percents.back(), 100);

  download.reset();
  EXPECT_EQ(entriesIn(data / ""), 2) << "only the offer and the folder are left";
}

TEST_F(PackageDownloadTest, fetchesAPackageOnce) {
  EXPECT_EQ(howUpdateEnds(), "done");
  EXPECT_EQ(howUpdateEnds(), "nothing new");

  download->deleteVersion();
  EXPECT_EQ(howUpdateEnds(), "done");

  server.answers["/version"] = LoopbackServer::page("1.6");
  EXPECT_EQ(howUpdateEnds(), "done");

  server.answers["/other"] = server.answers["/package"];
  download->setPackage(url("/other"), 1);
  EXPECT_EQ(howUpdateEnds(), "done");
  download->setPackage(url("/other"), 2);
  EXPECT_EQ(howUpdateEnds(), "done") << "a new version may lie under the old address";

  server.answers["/version"] = LoopbackServer::page("", "404 Not Found");
  EXPECT_EQ(howUpdateEnds(), "done") << "without a version each package is new";
}

TEST_F(PackageDownloadTest, spreadsAPatchOfManyFilesOverFrames) {
  FileList files;
  for (int i = 0; i < 500; ++i) files.push_back({"many/" + std::to_string(i), "x"});
  offer(files);

  download->update();
  std::ptrdiff_t moved = 0, mostPerFrame = 0;
  auto countUntilEnd = [&] {
    const std::ptrdiff_t before = moved;
    moved = entriesIn(data / "patch/many");
    mostPerFrame = std::max(mostPerFrame, moved - before);
    return !end.empty();
  };
  server.playUntil(countUntilEnd, 30);

  EXPECT_EQ(end, "done");
  EXPECT_EQ(moved, 500);
  EXPECT_LE(mostPerFrame, 100);
}

TEST_F(PackageDownloadTest, whatFailsLeavesTheFolderAsItWas) {
  const std::string good = server.answers["/package"];
  std::string damaged = packed({{"ui/a.txt", "new"}, {"z.txt", "damaged"}});
  damaged.replace(damaged.find("damaged"), 3, "???");
  const std::string leadingOut = packed({{"ui/a.txt", "new"}, {"../evil", "evil"}});
  const struct {
    const char* what;
    std::string answer, end;
  } cases[] = {
      {"no such package", LoopbackServer::page("none", "404 Not Found"), "network"},
      {"cut short", good.substr(0, good.size() / 2), "network"},
      {"no archive", LoopbackServer::page("hello"), "unpacking"},
      {"a damaged file", LoopbackServer::page(damaged), "unpacking"},
      {"a name that leads out", LoopbackServer::page(leadingOut), "unpacking"},
  };
  for (const auto& one : cases) {
    server.answers["/package"] = one.answer;
    EXPECT_EQ(howUpdateEnds(), one.end) << one.what;
    EXPECT_EQ(installed("ui/a.txt"), "old") << one.what;
  }

  server.answers.erase("/package");
  EXPECT_EQ(howUpdateEnds(), "network") << "silence";

  download.reset();
  PackageDownload::dropArchive(data / "patch");
  EXPECT_EQ(entriesIn(data / ""), 2) << "nothing half-done stays";
}

TEST_F(PackageDownloadTest, filesThatCannotBeMovedIntoTheFolderAreFoundAllTheSame) {
  std::filesystem::create_directory_symlink("/proc", data / "patch/full");  // nobody can write there
  offer({{"full/c.txt", "new"}, {"kept.txt/d.txt", "new"}, {"ui/a.txt", "new"}});
  auto expectAllNew = [](const char* when) {
    for (const char* file : {"full/c.txt", "kept.txt/d.txt", "ui/a.txt"}) EXPECT_EQ(Files::read(file), "new") << when;
  };

  PackageDownload::search(data / "patch");
  testing::internal::CaptureStderr();
  EXPECT_EQ(howUpdateEnds(), "done");
  EXPECT_THAT(testing::internal::GetCapturedStderr(), testing::HasSubstr("full/c.txt"));
  expectAllNew("at once");

  download.reset();
  data.restartClient();
  PackageDownload::finishInstall(data / "patch");
  PackageDownload::search(data / "patch");
  expectAllNew("at the next start");

  std::filesystem::remove(data / "patch/full");
  PackageDownload::finishInstall(data / "patch");
  EXPECT_EQ(installed("full/c.txt"), "new") << "when there is room again";

  PackageDownload::remove(data / "patch");
  EXPECT_EQ(entriesIn(data / ""), 1) << "only the offer is left";
}

TEST_F(PackageDownloadTest, fetchesTheRestAfterALinkWasLost) {
  const std::string changed = packed({{"ui/a.txt", "newer"}});
  const struct {
    const char* what;
    std::vector<std::string> answers;  // one after the other; each link is lost when its answer is over
    std::string end, installed;
  } cases[] = {
      {"the same archive", {firstPart(), restFrom(cut - 1)}, "done", "new"},
      {"another one by now", {firstPart(), answer("200 OK", "2", changed)}, "done", "newer"},
      {"a shorter one by now",
       {firstPart(), answer("416 Range Not Satisfiable", "2", ""), answer("200 OK", "2", changed)},
       "done",
       "newer"},
      {"parts that don't belong together",
       {firstPart(), answer("206 Partial Content", "1", "x"), bothParts()},
       "done",
       "new"},
      {"a damaged one",
       {firstPart(), answer("206 Partial Content", "1", "x"), firstPart(), restFrom(cut)},  // a byte is missing
       "unpacking",
       "old"},
      {"a server that sends all of it again", {firstPart(), firstPart()}, "network", "old"},
      {"a server that doesn't say which it is", {answer("200 OK", "", large.substr(0, cut), 1)}, "network", "old"},
      {"a link over which nothing more comes",
       {firstPart(), answer("206 Partial Content", "1", "", 1)},
       "network",
       "old"},
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(one.what);
    Files::writeFile(data / "patch/ui/a.txt", "old");
    download->deleteVersion();
    std::vector<std::string> askedRanges;
    server.onAsked = [&](const std::string& path, const std::string& range) {
      if (path == "/version") return;
      server.answers[path] = one.answers[std::min(askedRanges.size(), one.answers.size() - 1)];
      askedRanges.push_back(range);
    };

    EXPECT_EQ(howUpdateEnds(), one.end);

    ASSERT_EQ(askedRanges.size(), one.answers.size());
    EXPECT_EQ(askedRanges[0], "");
    if (askedRanges.size() > 1) EXPECT_EQ(askedRanges[1], fmt::format("bytes={}-\"1\"", cut - 1));
    EXPECT_EQ(installed("ui/a.txt"), one.installed);
    PackageDownload::dropArchive(data / "patch");
  }
}

TEST_F(PackageDownloadTest, fetchesTheRestAfterTheClientWasEnded) {
  server.answers["/package"] = firstPart();
  leaveDuringUpdate();

  download = makeDownload();
  server.onAsked = [this](const std::string& path, const std::string& range) {
    if (path == "/package") server.answers[path] = restFrom(std::stoul(range.substr(range.find('=') + 1)));
  };
  EXPECT_EQ(howUpdateEnds(), "done");
  EXPECT_EQ(installed("ui/a.txt"), "new");
}

TEST_F(PackageDownloadTest, breaksOffInSilenceAndInstallsNothing) {
  leaveDuringUpdate();
  server.passTime(1);
  EXPECT_EQ(end, "");
  EXPECT_EQ(installed("ui/a.txt"), "old");
}

TEST_F(PackageDownloadTest, anInstallationThatWasCutOffIsFinished) {
  Files::writeFile(data / "patch.whole/ui/a.txt", "new");  // of a whole package, whose other files have been moved
  Files::writeFile(data / "patch.part/ui/a.txt", "next");  // of one that was only half unpacked
  server.answers.erase("/version");

  download->update();

  EXPECT_EQ(installed("ui/a.txt"), "new");
  EXPECT_FALSE(Files::exists(data / "patch.part"));
}

// The client still runs with the files that the package replaces, so it has to hear that there are new ones.
TEST_F(PackageDownloadTest, anInstallationThatWasBrokenOffCountsAsNewOnceItIsFinished) {
  FileList files;
  for (int i = 0; i < 300; ++i) files.push_back({"many/" + std::to_string(i), "x"});
  offer(files);
  download->setPackage(url("/package"), 1);
  download->update();
  ASSERT_TRUE(server.playUntil([this] { return Files::exists(data / "patch/many"); }, 30));
  EXPECT_EQ(end, "");

  EXPECT_EQ(howUpdateEnds(), "done");
  EXPECT_EQ(entriesIn(data / "patch/many"), 300);
  EXPECT_EQ(howUpdateEnds(), "nothing new");
}

}  // namespace
