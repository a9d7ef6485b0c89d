#include "platform/core/unzip.h"

#include <gmock/gmock.h>

#include "archive.h"
#include "platform/core/scheduler.h"
#include "support/data_folder.h"

namespace {

struct UnzipTest : testing::Test, Owner {
  // Unpacks the archive. Returns "done" or what was wrong.
  std::string howUnpackingEnds() {
    end.clear();
    unzip =
        std::make_unique<Unzip>(archive, data / "out",
                                Unzip::Events{handler(this, [this](int percent) { percents.push_back(percent); }),
                                              handler(this, [this] { onEnd("done"); }),
                                              handler(this, [this](const UnzipError& error) { onEnd(error.what); })});
    for (int frame = 0; frame < 10'000 && unzip; ++frame) Scheduler::callDue(0.02);
    return end;
  }
  void onEnd(const std::string& how) {
    end += how;
    unzip.reset();
  }
  std::string unpacked(const std::string& name) { return Files::readFile(data / "out/" + name); }

  DataFolder data;
  const std::string archive = data / "a.zip";
  std::unique_ptr<Unzip> unzip;
  std::vector<int> percents;
  std::string end;
};

TEST_F(UnzipTest, unpacksAPartEachFrame) {
  const std::string large(10 << 20, 'x');
  writeArchive(archive, {{"empty/", ""}, {"res/ui/三国.txt", "text"}, {"none", ""}, {"large", large}, {"z", "last"}});

  EXPECT_EQ(howUnpackingEnds(), "done");

  EXPECT_EQ(unpacked("res/ui/三国.txt") + unpacked("z"), "textlast");
  EXPECT_TRUE(unpacked("large") == large);
  EXPECT_TRUE(Files::exists(data / "out/empty") && Files::exists(data / "out/none"));
  EXPECT_GT(percents.size(), 3U);
  EXPECT_TRUE(std::ranges::is_sorted(percents));
  EXPECT_EQ(percents.back(), 100);
}

TEST_F(UnzipTest, unpacksWhatWasPackedOnWindows) {
  writeArchive(archive, {{"res\\ui\\", ""}, {"res\\ui\\a.txt", "text"}});
  EXPECT_EQ(howUnpackingEnds(), "done");
  EXPECT_EQ(unpacked("res/ui/a.txt"), "text");
}

TEST_F(UnzipTest, refusesWhatLeadsOutOfTheFolder) {
  for (const char* name : {"../evil", "a/../../evil", "..\\evil", "/tmp/client_test_evil", ".."}) {
    writeArchive(archive, {{"good", "good"}, {name, "evil"}});
    EXPECT_THAT(howUnpackingEnds(), testing::HasSubstr("leads out")) << name;
  }

  writeArchive(archive, {{"link", "/etc"}, {"link/evil", "evil"}}, S_IFLNK);
  EXPECT_THAT(howUnpackingEnds(), testing::HasSubstr("link"));

  EXPECT_FALSE(Files::exists(data / "out")) << "looks before it writes";
}

TEST_F(UnzipTest, refusesWhatWouldFillTheDisk) {
  constexpr size_t size = 0x0b0b0b;
  const std::string writtenSize("\x0b\x0b\x0b\0", 4);  // as it stands in the archive
  const std::string absurdSize("\xff\xff\xff\xf0", 4);
  writeArchive(archive, {{"bomb", std::string(size, 'x')}});
  replaceInFile(archive, writtenSize, absurdSize);
  EXPECT_EQ(howUnpackingEnds(), "too large");
}

TEST_F(UnzipTest, damagedArchivesEndInOneError) {
  std::string content(100'000, 'x');
  for (size_t i = 0; i < content.size(); ++i) content[i] = char(i * i >> 3);  // can hardly be packed
  writeArchive(archive, {{"a", "first"}, {"b", content}});
  const std::string whole = Files::readFile(archive);

  const std::pair<const char*, std::string> cases[] = {
      {"nothing", ""}, {"no archive", "hello"}, {"cut short", whole.substr(0, whole.size() / 2)}};
  for (const auto& [what, bytes] : cases) {
    Files::writeFile(archive, bytes);
    EXPECT_THAT(howUnpackingEnds(), testing::AnyOf("no archive", testing::HasSubstr("damaged"))) << what;
  }

  int unnoticed = 0;  // a few bytes of an archive mean nothing
  for (size_t at = 40; at < whole.size(); at += whole.size() / 50) {
    std::string bytes = whole;
    bytes[at] = char(~bytes[at]);
    Files::writeFile(archive, bytes);
    EXPECT_NE(howUnpackingEnds(), "") << at;
    unnoticed += end == "done";
  }
  EXPECT_LT(unnoticed, 5);

  Files::remove(archive);
  EXPECT_EQ(howUnpackingEnds(), "no archive");
}

TEST_F(UnzipTest, aFileThatCannotBeWrittenIsAnErrorOfItsOwn) {
  writeArchive(archive, {{"a/b", "b"}});
  Files::writeFile(data / "out/a", "in the way");

  bool cannotWrite = false;
  unzip = std::make_unique<Unzip>(
      archive, data / "out",
      Unzip::Events{{}, {}, handler(this, [&](const UnzipError& error) { cannotWrite = error.cannotWrite; })});
  Scheduler::callDue(0.02);

  EXPECT_TRUE(cannotWrite);
}

}  // namespace
