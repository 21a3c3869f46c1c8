#include "flow/patch/PatchManager.h"
#include "flow/patch/Q9Util.h"
#include "net/HttpTransfer.h"
#include "tests/flow/WebSite.h"
#include "tests/support/TempDir.h"
#include "tests/support/ZipArchive.h"
#include "z4/system/Z4Thread.h"

#include <gmock/gmock.h>

#include <sys/resource.h>

#include <csignal>
#include <set>

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

enum class Mode { InTurn, SideBySide };

struct Version {
    int number;
    std::vector<std::string> archives;
};

std::string documentOf(const std::vector<Version>& versions, const std::string& base = "##CURPATH##/files/") {
    std::string list;
    for (const Version& version : versions) {
        std::string files;
        for (const std::string& name : version.archives)
            files += (files.empty() ? "" : ",") + (R"({"size":1000,"FileName":")" + name + "\"}");
        list += (list.empty() ? "" : ",") + (R"({"Version":)" + std::to_string(version.number)) + R"(,"File":[)" +
                files + "]}";
    }
    return R"({"UpdateBaseURL_AND":")" + base + R"(","UpdateFileList":[)" + list + "]}";
}

class Patcher : public testing::TestWithParam<Mode> {
protected:
    void offer(const std::string& name, WebSite::Page archive) {
        site.serve("/PatchInfo.json", {documentOf({{3, {name}}})});
        site.serve("/files/" + name, std::move(archive));
    }

    void await() {
        while (patcher->isWorking())
            z4Sleep(1);
    }

    void start(const std::vector<std::string>& sources = {"/PatchInfo.json?v=/1"}) {
        patcher = std::make_unique<PatchManager>();
        for (const std::string& source : sources)
            patcher->AddPatch(site.address(source), root);
        patcher->GetPatchInfo();
        await();
        GetParam() == Mode::InTurn ? patcher->PatchIt() : patcher->PatchItEX(2);
    }

    PatchState run(const std::vector<std::string>& sources = {"/PatchInfo.json"}) {
        start(sources);
        await();
        return patcher->state();
    }

    std::set<std::string> files() const {
        std::set<std::string> names;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(home.path())) {
            if (!entry.is_directory())
                names.insert(entry.path().lexically_relative(root));
        }
        return names;
    }

    PatchState unpackFailure() const {
        return GetParam() == Mode::InTurn ? PatchState::UnpackFailed : PatchState::Failed;
    }

    WebSite site;
    TempDir home;
    const std::string root = home.path() + "a/patch/";
    const PatchFolder folder{root};
    const std::string large = std::string(20'000, 'x') + "end";
    std::unique_ptr<PatchManager> patcher;
};

INSTANTIATE_TEST_SUITE_P(, Patcher, testing::Values(Mode::InTurn, Mode::SideBySide),
                         [](const auto& info) { return info.param == Mode::InTurn ? "InTurn" : "SideBySide"; });

TEST_P(Patcher, NewVersionsOfAllSourcesAreAppliedInTheirOrder) {
    site.serve("/State.json", {documentOf({{2, {"old.zip"}}, {3, {"a.zip"}}}, site.address("/other/"))});
    site.serve("/PatchInfo.json", {"\xEF\xBB\xBF" + documentOf({{4, {"b.zip", "c.zip"}}, {5, {}}})});
    site.serve("/other/a.zip",
               {.body = zipOf({{"spr/", ""}, {"spr/x", large}, {"y", "3"}}), .cuts = 2, .cutAfter = 9});
    site.serve("/files/b.zip", {zipOf({{"y", "4b"}, {"deep\\z.lua", "z"}})});
    site.serve("/files/c.zip", {.body = "moved", .status = 302, .location = "/files/c2.zip"});
    site.serve("/files/c2.zip", {zipOf({{"y", "4c"}})});

    ASSERT_EQ(run({"/State.json", "/PatchInfo.json?from=a/b"}), PatchState::Done);
    EXPECT_EQ(patcher->statedSize(), 3000);
    EXPECT_EQ(patcher->progress().ratio(), 1);
    EXPECT_THAT(files(), ElementsAre("VersionInfo.ini", "deep/z.lua", "spr/x", "y"));
    EXPECT_EQ(readFile(root + "spr/x"), large);
    EXPECT_EQ(readFile(root + "y"), "4c");
    EXPECT_EQ(readFile(root + "VersionInfo.ini"), "5");
    EXPECT_THAT(site.requests(), Contains("GET /other/a.zip bytes=18-"));
    EXPECT_EQ(run({"/State.json", "/PatchInfo.json"}), PatchState::NothingToDo);
}

TEST_P(Patcher, AStalledDownloadIsBrokenOffAtOnceAndResumedByTheNextRun) {
    const std::string archive = zipOf({{"x", large}});
    offer("a.zip", {.body = archive, .cutAfter = 300, .stalls = true});
    start();
    while (readFile(root + "a.zip").size() < 300)
        z4Sleep(1);
    EXPECT_FLOAT_EQ(patcher->progress().ratio(), 300.f / archive.size());
    patcher.reset();
    EXPECT_THAT(site.requests(), testing::Not(Contains("GET /files/a.zip bytes=300-"))) << "it sat out the stall";
    EXPECT_EQ(folder.GetVersion(), 2);

    offer("a.zip", {.body = "busy", .status = 503});
    EXPECT_EQ(run(), PatchState::Failed);
    EXPECT_EQ(readFile(root + "a.zip"), archive.substr(0, 300)) << "an error page is no part of it";

    offer("a.zip", {archive});
    EXPECT_EQ(run(), PatchState::Done);
    EXPECT_EQ(site.requests().back(), "GET /files/a.zip bytes=300-");
    EXPECT_EQ(readFile(root + "x"), large);
}

TEST_P(Patcher, WhatAnEarlierRunLeftIsUsedAsFarAsTheServerAllows) {
    const std::string archive = zipOf({{"x", large}});
    for (const auto& [left, knowsRanges] : {std::pair{archive, true}, {archive.substr(0, 300), false}}) {
        std::filesystem::remove_all(root);
        home.write("a/patch/a.zip", left);
        offer("a.zip", {.body = archive, .knowsRanges = knowsRanges});
        EXPECT_EQ(run(), PatchState::Done) << knowsRanges;
        EXPECT_EQ(readFile(root + "x"), large);
    }
}

TEST_P(Patcher, AHostileArchiveChangesNothing) {
    const auto besideAGoodEntry = [](const std::string& name) { return zipOf({{"good", "1"}, {name, "9"}}); };
    std::string damaged = zipOf({{"good", "1"}, {"x", large}});
    damaged[damaged.find("end")] = 'E';
    const std::string archives[] = {besideAGoodEntry("../out"),
                                    besideAGoodEntry("x\\..\\..\\out"),
                                    besideAGoodEntry(home.path() + "out"),
                                    besideAGoodEntry("./VersionInfo.ini"),
                                    besideAGoodEntry(std::string(200, 'a') + "/" + std::string(100, 'b')),
                                    damaged,
                                    "<html>Please sign in to this network</html>"};
    for (const std::string& archive : archives) {
        offer("a.zip", {archive});
        EXPECT_EQ(run(), unpackFailure()) << &archive - archives;
        EXPECT_THAT(files(), IsEmpty()) << &archive - archives;
    }
}

TEST_P(Patcher, AHostileDocumentFails) {
    const TempDir elsewhere;
    elsewhere.write("a.zip", zipOf({{"x", "1"}}));
    site.serve("/files/a.zip", {.body = "", .status = 302, .location = "file://" + elsewhere.path() + "a.zip"});
    const WebSite::Page documents[] = {{documentOf({{3, {"../a.zip"}}})},
                                       {documentOf({{3, {"VersionInfo.ini"}}})},
                                       {documentOf({{3, {"a.zip"}}}, "file://" + elsewhere.path())},
                                       {documentOf({{3, {"a.zip"}}})},
                                       {documentOf({{3, {"missing.zip"}}})},
                                       {R"({"UpdateFileList":[{"Version":3,"File":[{}]}]})"},
                                       {R"({"error":"try later"})", 500},
                                       {"{}"},
                                       {"no JSON"}};
    for (const WebSite::Page& document : documents) {
        site.serve("/PatchInfo.json", document);
        EXPECT_EQ(run(), PatchState::Failed) << document.body;
        EXPECT_THAT(files(), IsEmpty()) << document.body;
    }
}

TEST_P(Patcher, AFullDiskLeavesTheOldFilesAndTheOldVersion) {
    const std::string archive = zipOf({{"x", large}});
    home.write("a/patch/x", "old");
    home.write("a/patch/VersionInfo.ini", "-7\n");
    home.write("a/patch/a.zip", archive);
    offer("a.zip", {archive});

    rlimit before{};
    getrlimit(RLIMIT_FSIZE, &before);
    const rlimit full{10'000, before.rlim_max};
    std::signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &full);
    const PatchState whileUnpacking = run();
    const PatchState whileDownloading = run();
    setrlimit(RLIMIT_FSIZE, &before);

    EXPECT_EQ(whileUnpacking, unpackFailure());
    EXPECT_EQ(whileDownloading, PatchState::Failed);
    EXPECT_EQ(readFile(root + "x"), "old");
    EXPECT_EQ(folder.GetVersion(), 0);
    EXPECT_EQ(run(), PatchState::Done);
}

TEST(PatchedScripts, OneThatCameOverPlainHttpFromAnotherMachineIsLeftOut) {
    WebSite site;
    site.serve("/a", {"a"});
    // This address leads to this machine, but nothing in it says so.
    const std::string foreign = "http://0.0.0.0" + site.address("/a").substr(site.address().rfind(':'));
    site.serve("/b", {.body = "", .status = 301, .location = foreign});
    setenv("no_proxy", "*", 1);
    EXPECT_TRUE(HttpTransfer{.address = site.address("/a")}.run().authentic);
    const HttpTransfer::Result redirected = HttpTransfer{.address = site.address("/b")}.run();
    EXPECT_TRUE(redirected.done());
    EXPECT_FALSE(redirected.authentic);

    const TempDir folder;
    const std::string archive = folder.write("a.zip", zipOf({{"luaCommandFunc.lua", "x = 1"}, {"picture", "p"}}));
    EXPECT_TRUE(PatchFolder(folder.path()).ExtractFile(archive, false, [] { return false; }));
    EXPECT_EQ(folder.read("picture"), "p");
    EXPECT_EQ(folder.read("luaCommandFunc.lua"), "");
}

TEST(Manifest, ItListsTheDescribedFilesAndTellsWhatDiffers) {
    using namespace Q9Util;
    const TempDir folder;
    folder.write("a.dat", "abc");
    folder.write("b.dat", "b");
    folder.write("c.txt", "c");
    CCheckSumCreator manifest;
    ASSERT_TRUE(manifest.loadfile(folder.write("list", R"({"patterns":["a*.dat", "*"],"filenames":["c.txt"]})")));
    EXPECT_EQ(manifest.getJSONData(), R"({"a.dat":"kAFQmDzST7DWlj99KOF/cg==","c.txt":"SooI8J03tzeVZJA4QItfMw=="})");

    CCheckSumDiff diff;
    ASSERT_TRUE(manifest.compareCheckSumJSONData(R"({"a.dat":"kAFQmDzST7DWlj99KOF/cg==","c.txt":1,"d":""})", diff));
    EXPECT_EQ(diff.getCountChanged(), 2);
    EXPECT_EQ(diff.getJSONData(), R"({"ModFiles":["c.txt"],"NewFiles":[],"Missing":[]})");

    std::string total;
    for (const auto& [description, code] : {std::pair{"{}", 0},
                                            {"", 101},
                                            {"{", 202},
                                            {R"({"patterns":[1]})", 203},
                                            {R"({"filenames":["none"]})", 303}})
        EXPECT_EQ(makeFileCheckSumTotalMD5Str(folder.write("list", description), total), code) << description;
}

} // namespace
