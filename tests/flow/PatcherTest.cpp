/*
 * Checks patching from the web server to the files on disk: a local site serves JSON documents and
 * zip archives, a PatchManager fetches and unpacks them below a temporary folder, and the tests
 * compare its final state, the files and the requests that the site has seen. The manager works in
 * the background, so a test waits until it is idle before it reads a result, or interferes on
 * purpose while it is busy. Further tests drive the patch folder directly, also with processes
 * killed midway, decide which patched scripts may run, and check the manifests of check sums.
 */
#include "cJSONObject.h"
#include "flow/patch/FileLock.h"
#include "flow/patch/PatchManager.h"
#include "flow/patch/Q9Util.h"
#include "flow/patch/cJSONScriptLoader.h"
#include "mirel2d/base/Paths.h"
#include "net/HttpTransfer.h"
#include "tests/flow/EarlierPatch.h"
#include "tests/flow/WebSite.h"
#include "tests/support/LogCapture.h"
#include "ui/script/CLua.h"
#include "z4/file/Z4FileUtils.h"
#include "z4/system/Z4Thread.h"

#include <gmock/gmock.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <map>
#include <set>

using testing::AnyOf;
using testing::Contains;
using testing::ElementsAre;
using testing::EndsWith;
using testing::IsEmpty;
using testing::Not;

namespace {

// Each test of the Patcher fixture runs once per mode: InTurn goes through PatchIt, SideBySide
// through PatchItEX with an argument of 2.
enum class Mode { InTurn, SideBySide };

struct Version {
    int number;
    std::vector<std::string> archives;
};

// Version 3 with a.zip gives {"Version":3,"File":[{"size":1000,"FileName":"a.zip"}]}. Each archive
// states a size of 1000 whatever its real one, so statedSize() tells how many were counted. With
// the default base, the archives of /PatchInfo.json are looked for under /files/.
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
    // Offers the archive as version 3, the first that a fresh folder lacks, since its GetVersion()
    // is 2. A later call replaces the document, and the archive too if it has the same name.
    void offer(const std::string& name, WebSite::Page archive) {
        site.serve("/PatchInfo.json", {documentOf({{3, {name}}})});
        site.serve("/files/" + name, std::move(archive));
    }

    void await() {
        while (patcher->isWorking())
            z4Sleep(1);
    }

    // The default address has a slash in its query, which must not be taken for the end of the
    // folder that the archives' addresses are built from. This returns while the patching is still
    // going on, so that a test can step in; run() is the variant that waits for the end.
    void start(const std::vector<std::string>& sources = {"/PatchInfo.json?v=/1"}) {
        // The new manager is built before the assignment destroys the one of an earlier run.
        patcher = std::make_unique<PatchManager>(root);
        for (const std::string& source : sources)
            patcher->AddPatch(site.address(source));
        patcher->GetPatchInfo();
        await();
        GetParam() == Mode::InTurn ? patcher->PatchIt() : patcher->PatchItEX(2);
    }

    PatchState run(const std::vector<std::string>& sources = {"/PatchInfo.json"}) {
        start(sources);
        await();
        return patcher->state();
    }

    // The iterator does not follow links to folders, and such a link counts as a folder here. So
    // files reached through "current" are listed once, under the folder that really holds them,
    // such as a/files/y. Empty folders do not show up at all.
    std::set<std::string> files() const {
        std::set<std::string> names;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(home.path())) {
            if (!entry.is_directory())
                names.insert(entry.path().lexically_relative(home.path()));
        }
        names.erase("lock");
        return names;
    }

    // Only the mode that works in turn tells a failed unpacking apart from other failures.
    PatchState unpackFailure() const {
        return GetParam() == Mode::InTurn ? PatchState::UnpackFailed : PatchState::Failed;
    }

    WebSite site;
    TempHome home;
    const std::string root = home.path() + "current/files/";
    const PatchFolder folder{root};
    const std::string download = folder.downloadOf(site.address("/files/a.zip"));
    const std::string large = std::string(20'000, 'x') + "end";
    // Declared last, so that it is destroyed first, while the site and the folder it works with
    // still exist.
    std::unique_ptr<PatchManager> patcher;
};

INSTANTIATE_TEST_SUITE_P(, Patcher, testing::Values(Mode::InTurn, Mode::SideBySide),
                         [](const auto& info) { return info.param == Mode::InTurn ? "InTurn" : "SideBySide"; });

TEST_P(Patcher, NewVersionsOfAllSourcesAreAppliedInTheirOrder) {
    // Version 2 is not newer than a fresh folder, and its old.zip is not served, so an attempt to
    // fetch it would make the run fail.
    site.serve("/State.json", {documentOf({{2, {"old.zip"}}, {3, {"a.zip"}}}, site.address("/other/"))});
    // The document starts with a UTF-8 byte order mark, which must not spoil the parsing. Version
    // 5 has no archives and still becomes the version of the folder.
    site.serve("/PatchInfo.json", {"\xEF\xBB\xBF" + documentOf({{4, {"b.zip", "c.zip"}}, {5, {}}})});
    // The connection breaks twice, after 9 bytes each time, so the third request has to ask for
    // the rest from byte 18.
    site.serve("/other/a.zip",
               {.body = zipOf({{"spr/", ""}, {"spr/x", large}, {"y", "3"}}), .cuts = 2, .cutAfter = 9});
    site.serve("/files/b.zip", {zipOf({{"y", "4b"}, {"deep\\z.lua", "z"}})});
    site.serve("/files/c.zip", {.body = "moved", .status = 302, .location = "/files/c2.zip"});
    site.serve("/files/c2.zip", {zipOf({{"y", "4c"}})});

    ASSERT_EQ(run({"/State.json", "/PatchInfo.json?from=a/b"}), PatchState::Done);
    // Three archives of 1000 each: a.zip, b.zip and c.zip, without the skipped old.zip.
    EXPECT_EQ(patcher->statedSize(), 3000);
    EXPECT_EQ(patcher->progress().ratio(), 1);
    EXPECT_THAT(files(), ElementsAre("a/files/VersionInfo.ini", "a/files/deep/z.lua", "a/files/spr/x", "a/files/y",
                                     "a/runnable.txt"));
    EXPECT_EQ(readFile(root + "spr/x"), large);
    // The file y was "3" from a.zip, then "4b", then "4c": versions go up, and the archives of one
    // version are applied in the order of its list.
    EXPECT_EQ(readFile(root + "y"), "4c");
    EXPECT_EQ(readFile(root + "VersionInfo.ini"), "5");
    EXPECT_THAT(site.requests(), Contains("GET /other/a.zip bytes=18-"));
    EXPECT_EQ(run({"/State.json", "/PatchInfo.json"}), PatchState::NothingToDo);
}

TEST_P(Patcher, AStalledDownloadIsBrokenOffAtOnceAndResumedByTheNextRun) {
    const std::string archive = zipOf({{"x", large}});
    offer("a.zip", {.body = archive, .cutAfter = 300, .stalls = true});
    start();
    // Waits until all that the server sends before it stalls is on disk; only then are the ratio
    // and the later range exact.
    while (readFile(download).size() < 300)
        z4Sleep(1);
    EXPECT_FLOAT_EQ(patcher->progress().ratio(), 300.f / archive.size());
    patcher.reset();
    // Had the destructor waited for the stall to time out, the transfer would have gone on with a
    // request for the bytes from 300.
    EXPECT_THAT(site.requests(), Not(Contains("GET /files/a.zip bytes=300-"))) << "it sat out the stall";
    EXPECT_EQ(folder.GetVersion(), 2);

    offer("a.zip", {.body = "busy", .status = 503});
    EXPECT_EQ(run(), PatchState::Failed);
    EXPECT_EQ(readFile(download), archive.substr(0, 300)) << "an error page is no part of it";

    offer("a.zip", {archive});
    EXPECT_EQ(run(), PatchState::Done);
    EXPECT_EQ(site.requests().back(), "GET /files/a.zip bytes=300-");
    EXPECT_EQ(readFile(root + "x"), large);
}

TEST_P(Patcher, WhatAnEarlierRunLeftIsUsedAsFarAsTheServerAllows) {
    const std::string archive = zipOf({{"x", large}});
    // The whole archive leaves nothing to fetch. The part of 300 bytes meets a server that ignores
    // ranges and sends everything again, so it has to be replaced and not continued.
    for (const auto& [left, knowsRanges] : {std::pair{archive, true}, {archive.substr(0, 300), false}}) {
        // Makes the folder look unpatched again for the second round. This remove() deletes a link
        // or an empty folder only; in the first round there is nothing to delete, which is no
        // error.
        std::filesystem::remove(home.path() + "current");
        home.write(download.substr(home.path().size()), left);
        offer("a.zip", {.body = archive, .knowsRanges = knowsRanges});
        EXPECT_EQ(run(), PatchState::Done) << knowsRanges;
        EXPECT_EQ(readFile(root + "x"), large);
    }
}

// Version 4 applies a.zip again after b.zip, so y goes from "a" to "b" and back to "a", with one
// request for the archive and its size stated once.
TEST_P(Patcher, TwoVersionsThatNameOneArchiveShareItsDownload) {
    site.serve("/PatchInfo.json", {documentOf({{3, {"a.zip", "b.zip"}}, {4, {"a.zip"}}})});
    site.serve("/files/a.zip", {zipOf({{"x", large}, {"y", "a"}})});
    site.serve("/files/b.zip", {zipOf({{"y", "b"}})});
    ASSERT_EQ(run(), PatchState::Done);
    EXPECT_EQ(patcher->statedSize(), 2000);
    EXPECT_EQ(readFile(root + "x") + readFile(root + "y"), large + "a");
    EXPECT_EQ(std::ranges::count(site.requests(), "GET /files/a.zip"), 1);
}

TEST_P(Patcher, OfTwoGamesInOneFolderOnePatchesAndTheOtherTakesWhatItBrought) {
    // The rounds offer versions 3 and 4, 5 and 6, then 7 and 8, each above what the round before
    // has left.
    for (int version = 3; version < 9; version += 2) {
        site.serve("/PatchInfo.json", {documentOf({{version, {"a.zip"}}, {version + 1, {"b.zip"}}})});
        site.serve("/files/a.zip", {zipOf({{"x", large}, {"y", "a"}, {"z", std::to_string(version)}})});
        site.serve("/files/b.zip", {zipOf({{"y", "b"}})});
        start();
        // Moved away, or start() inside run() would destroy the first manager while it works.
        const std::unique_ptr<PatchManager> other = std::move(patcher);
        ASSERT_THAT(run(), AnyOf(PatchState::Done, PatchState::NothingToDo))
            << "if it begins after the other's end";
        while (other->isWorking())
            z4Sleep(1);
        ASSERT_EQ(other->state(), PatchState::Done);
        EXPECT_EQ(readFile(root + "x") + readFile(root + "y") + readFile(root + "z"),
                  large + "b" + std::to_string(version));
        // The requests add up over the rounds: 3 / 2, 5 / 2 and 7 / 2 give 1, 2 and 3, so just one
        // of the two managers fetches in each round.
        EXPECT_EQ(std::ranges::count(site.requests(), "GET /files/a.zip"), version / 2);
    }
}

TEST_P(Patcher, WhoeverWaitsForAnotherGameLeavesAtOnceAndOutlivesIt) {
    offer("a.zip", {zipOf({{"x", "1"}})});
    // No patching has run yet, so the folder of the lock file has to be made here.
    MkPath(folder.lockFile());
    auto lock = std::make_unique<FileLock>(folder.lockFile());
    ASSERT_TRUE(lock->holdAlone());
    // The child inherits the open lock. Once the parent drops its own handle, the child alone
    // keeps the lock held, until the kill below ends it.
    const pid_t otherGame = fork(); // has a share in the lock
    if (otherGame == 0) {
        while (true)
            pause();
    }
    lock.reset();
    // The first manager is destroyed while it waits, which must not hang. The second stays, and
    // goes on once the other process is dead.
    for (const bool leaves : {true, false}) {
        start();
        while (patcher->state() != PatchState::Waiting)
            z4Sleep(1);
        if (leaves)
            patcher.reset();
    }
    kill(otherGame, SIGKILL);
    waitpid(otherGame, nullptr, 0);
    await();
    EXPECT_EQ(patcher->state(), PatchState::Done);
    EXPECT_EQ(readFile(root + "x"), "1");
}

TEST_P(Patcher, AVersionOfTwoSourcesIsHereOnceBothHaveBroughtTheirs) {
    site.serve("/State.json", {documentOf({{3, {"a.zip"}}})});
    site.serve("/PatchInfo.json", {documentOf({{3, {"b.zip"}}})});
    site.serve("/files/a.zip", {zipOf({{"a", "1"}})});
    // The good a.zip alone must not make the folder version 3, or the next run would find nothing
    // to do and b.zip would be missing for good.
    site.serve("/files/b.zip", {"no archive"});
    EXPECT_EQ(run({"/State.json", "/PatchInfo.json"}), unpackFailure());
    site.serve("/files/b.zip", {zipOf({{"b", "1"}})});
    EXPECT_EQ(run({"/State.json", "/PatchInfo.json"}), PatchState::Done);
    EXPECT_EQ(run({"/PatchInfo.json", "/State.json"}), PatchState::NothingToDo);
    EXPECT_EQ(readFile(root + "a") + readFile(root + "b"), "11");
}

TEST_P(Patcher, AHostileArchiveChangesNothing) {
    // The good entry comes first, so an unpacking that stops at the bad one without clearing up
    // would leave the file "good" behind.
    const auto besideAGoodEntry = [](const std::string& name) { return zipOf({{"good", "1"}, {name, "9"}}); };
    std::string damaged = zipOf({{"good", "1"}, {"x", large}});
    // Finds the tail of the large content in the archive, which works only as long as zipOf()
    // stores content uncompressed. The check sum of the entry then no longer fits.
    damaged[damaged.find("end")] = 'E';
    std::string endless = zipOf({{"good", "1"}, {"x", large}});
    // Byte 27 of a central directory header is the highest byte of the unpacked size, so 20,003 or
    // 0x00004E23 turns into 0x7F004E23. rfind() picks the last header, the one of x.
    endless[endless.rfind("PK\1\2") + 27] = 0x7f; // stands for two gigabytes
    const std::string archives[] = {besideAGoodEntry("../out"),
                                    besideAGoodEntry("x\\..\\..\\out"),
                                    besideAGoodEntry(home.path() + "out"),
                                    besideAGoodEntry("./VersionInfo.ini"),
                                    besideAGoodEntry(std::string(200, 'a') + "/" + std::string(100, 'b')),
                                    damaged,
                                    endless,
                                    "<html>Please sign in to this network</html>"};
    for (const std::string& archive : archives) {
        offer("a.zip", {archive});
        EXPECT_EQ(run(), unpackFailure()) << &archive - archives;
        // Empty also means that the bad download itself is gone, so the next archive of the same
        // name starts afresh.
        EXPECT_THAT(files(), IsEmpty()) << &archive - archives;
    }
}

TEST_P(Patcher, AFileMakesWayForAFolderAndNeverAFolderForAFile) {
    // The archive asks for a folder where "spr" is a file, and that file gives way. It asks for a
    // file where "y" is a folder, and that entry is passed over while the run still succeeds. An
    // entry for the existing folder "kept/" leaves its content alone.
    takePatch(folder, 2, {{"spr", "a file"}, {"y/z/old", "a folder"}, {"kept/old", "old"}});
    offer("a.zip", {zipOf({{"kept/", ""}, {"spr/a.z4spr", "a"}, {"y", "y"}})});
    ASSERT_EQ(run(), PatchState::Done);
    EXPECT_EQ(readFile(root + "spr/a.z4spr") + readFile(root + "y/z/old") + readFile(root + "kept/old"),
              "aa folderold");
}

TEST_P(Patcher, AHostileDocumentFails) {
    const TempDir elsewhere;
    elsewhere.write("a.zip", zipOf({{"x", "1"}}));
    // The redirection leads to a good archive on the local disk, so a patcher that followed it
    // would succeed and show up as Done.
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
    takePatch(folder, -7, {{"x", "old"}});
    // The archive lies there as if downloaded already, so the first run under the limit gets as
    // far as unpacking. The path is cut because write() takes it relative to the home folder.
    home.write(download.substr(home.path().size()), archive);
    offer("a.zip", {archive});

    rlimit before{};
    getrlimit(RLIMIT_FSIZE, &before);
    // A limit of 10,000 bytes per file stands in for the full disk: neither the archive nor the
    // 20,003 bytes of x fit.
    const rlimit full{10'000, before.rlim_max};
    // Without this the first write beyond the limit would kill the process; now it fails with an
    // error that the patcher can handle.
    std::signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &full);
    const PatchState whileUnpacking = run();
    // The failed unpacking has deleted the download, so this run must fetch it again and fails at
    // that.
    const PatchState whileDownloading = run();
    const bool isDiskFreed = !std::filesystem::exists(download);
    // The limit holds for the whole test process, so it is lifted before the results are checked
    // and reported.
    setrlimit(RLIMIT_FSIZE, &before);

    EXPECT_EQ(whileUnpacking, unpackFailure());
    EXPECT_EQ(whileDownloading, PatchState::Failed);
    EXPECT_TRUE(isDiskFreed);
    EXPECT_EQ(readFile(root + "x"), "old");
    // The version was set to -7, which reads as 0 and not as the 2 of a fresh folder.
    EXPECT_EQ(folder.GetVersion(), 0);
    EXPECT_EQ(run(), PatchState::Done);
}

TEST_P(Patcher, AVersionThatWouldLeaveTooLittleStorageWaitsForMoreAndIsFetchedOnce) {
    constexpr std::int64_t kBesideContent = 16 << 10;
    const std::string archive = zipOf({{"x", large}});
    offer("a.zip", {archive});
    mirel2d::Paths::setFreeBytes(1000);
    EXPECT_EQ(run(), PatchState::NoRoom) << "not even for the archive itself";
    // Before the archive is here, twice its size is asked for, less the 1000 bytes that are free.
    EXPECT_EQ(patcher->missingBytes(), 2 * std::ssize(archive) - 1000);

    mirel2d::Paths::setFreeBytes(PatchFolder::kLeftFree);
    // The first of these runs fetches the archive and keeps it, and the later ones find it. What
    // is missing is the 20,003 bytes of x plus 16,384, less the archive, whose own space comes
    // free again.
    for (int start = 0; start < 3; ++start) {
        ASSERT_EQ(run(), PatchState::NoRoom);
        EXPECT_EQ(patcher->missingBytes(), std::ssize(large) + kBesideContent - std::ssize(archive));
    }
    // Exactly the missing amount must be enough, not one byte more.
    mirel2d::Paths::setFreeBytes(PatchFolder::kLeftFree + patcher->missingBytes());
    ASSERT_EQ(run(), PatchState::Done);
    EXPECT_EQ(std::ranges::count(site.requests(), "GET /files/a.zip"), 1) << "all others ask for the rest";

    const std::string later = zipOf({{"x", large + "5"}});
    site.serve("/PatchInfo.json", {documentOf({{4, {"b.zip"}}, {5, {"c.zip"}}})});
    site.serve("/files/b.zip", {zipOf({{"y", large}})});
    site.serve("/files/c.zip", {later});
    // c.zip is on disk before its turn. Its space and that of the old x have to count as room for
    // b.zip, as nothing beyond the reserve is free.
    home.write(folder.downloadOf(site.address("/files/c.zip")).lexically_relative(home.path()), later);
    mirel2d::Paths::setFreeBytes(PatchFolder::kLeftFree);
    EXPECT_EQ(run(), PatchState::Done) << "what has come for later versions makes room, and what they replace";
    EXPECT_EQ(readFile(root + "x"), large + "5");
}

TEST_P(Patcher, TheLogNamesTheAddressAndTheCauseOfAFailure) {
    const std::string document = documentOf({{3, {"a.zip"}}});
    struct Failure {
        std::string document;
        WebSite::Page archive;
        std::string line;
    };
    for (const Failure& failure : {
             Failure{"{\"UpdateFileList\": [],\n }", {}, "/PatchInfo.json: no JSON near line 2, column"},
             {R"({"UpdateFileList":[{"File":[]}]})", {}, "/PatchInfo.json: a version lacks its \"Version\""},
             {document, {.body = "", .status = 404}, "/files/a.zip: the server answers 404"},
             {document, {"a page"}, "/files/a.zip: it is no whole zip archive"},
             {document, {zipOf({{"../x", "1"}})}, "/files/a.zip: \"../x\" is no safe name"},
         }) {
        site.serve("/PatchInfo.json", {failure.document});
        site.serve("/files/a.zip", failure.archive);
        const LogCapture log;
        run();
        // The count is exactly one: a failure must be logged, but not once per attempt.
        EXPECT_EQ(log.count(failure.line), 1) << failure.line << " is not in\n"
                                              << testing::PrintToString(log.lines());
    }
    const LogCapture log;
    run({"/nothing.json"});
    EXPECT_EQ(log.count("/nothing.json: the server answers 404"), 1);
    // A document that cannot be had is asked for four times in all, while the log line above
    // appears once.
    EXPECT_EQ(std::ranges::count(site.requests(), "GET /nothing.json"), 4);
}

TEST_P(Patcher, WhoeverQuitsWhileItUnpacksLeavesTheRemovingToTheNextRun) {
    // Unpacked without SetVersion(), this is what a run leaves that ended before its version was
    // complete.
    folder.ExtractFile(home.write("x.zip", zipOf({{"x", "of an earlier run"}})), true, [] { return false; });
    std::vector<std::pair<std::string, std::string>> many;
    // So many entries keep the unpacking busy long enough for the test to quit in the middle of
    // it.
    for (int file = 0; file < 2000; ++file)
        many.emplace_back(std::to_string(file), "1");
    offer("a.zip", {zipOf(many)});
    start();
    while (!std::filesystem::exists(home.path() + "a/files/0"))
        z4Sleep(1);
    patcher.reset();
    // The half-made files are still there because quitting does not wait for their removal, while
    // x of the earlier run was cleared away before this unpacking began.
    EXPECT_THAT(files(), Contains(EndsWith("/files/0")));
    EXPECT_THAT(files(), Not(Contains(EndsWith("/files/x"))));
}

/// Patches a folder over and over, and takes the patches away again.
[[noreturn]] void patchForEver(const PatchFolder& folder, const std::map<int, std::string>& archives) {
    const LogCapture silent;
    while (true) {
        // The map is sorted, so the versions come as 3, 4, 5 in each round, and makeReady(true)
        // lets the next round begin with 3 again.
        for (const auto& [version, archive] : archives) {
            folder.ExtractFile(archive, true, [] { return false; });
            folder.SetVersion(version);
            folder.tidy({}, [] { return false; });
        }
        folder.makeReady(true);
    }
}

TEST(PatchedFiles, AKillAtAnyMomentLeavesAWholeVersionOrNone) {
    setenv("TMPDIR", "/dev/shm", 1); // where nobody waits for a disk
    const TempDir home;
    unsetenv("TMPDIR");
    const PatchFolder folder(home.path() + "current/files/");
    // A folder at version 2 or below holds no patch, and its files then read as empty.
    const auto contentOf = [](int version) { return version > 2 ? std::to_string(version) : ""; };
    std::map<int, std::string> archives;
    for (const int version : {3, 4, 5}) {
        const std::string content = contentOf(version);
        // Each version overwrites a and b/c and adds a file named after itself, so a mixture of
        // two versions or a lost older file can be seen.
        archives[version] = home.write(content + ".zip", zipOf({{"a", content}, {"b/c", content}, {content, "1"}}));
    }
    for (int kill = 0; kill < 24; ++kill) {
        const pid_t game = fork();
        if (game == 0)
            patchForEver(folder, archives);
        // Waits for version 3, 4 or 5 in turn; the delay below then grows from 0 to 3979
        // microseconds, so the kills hit different steps of the patching.
        while (folder.GetVersion() != 3 + kill % 3)
            usleep(50);
        usleep(173 * kill);
        ::kill(game, SIGKILL);
        waitpid(game, nullptr, 0);

        const int version = folder.GetVersion();
        ASSERT_EQ(home.read("current/files/a"), contentOf(version));
        ASSERT_EQ(home.read("current/files/b/c"), contentOf(version));
        for (int older = 3; older <= version; ++older)
            ASSERT_EQ(home.read("current/files/" + contentOf(older)), "1")
                << "is still here in version " << version;
        ASSERT_EQ(folder.mayRun(home.path() + "current/files/a", contentOf(version)), version > 2);
        ASSERT_TRUE(folder.makeReady(false));
        // Of the two folders that versions alternate between, at most one may be left after
        // clearing up.
        ASSERT_FALSE(std::filesystem::exists(home.path() + "a") && std::filesystem::exists(home.path() + "b"));
    }
}

TEST(PatchedFiles, AnOldVersionThatCannotBeMovedNeverComesBack) {
    setenv("TMPDIR", "/dev/shm", 1); // another disk
    const TempDir elsewhere;
    unsetenv("TMPDIR");
    const TempDir home;
    // With the downloads on another file system, a rename into them fails, so old versions cannot
    // simply be moved out of the way.
    std::filesystem::create_directory_symlink(elsewhere.path(), home.path() + "downloads");
    const PatchFolder folder(home.path() + "current/files/");
    for (const auto& [version, file] : {std::pair{3, "a"}, {4, "a"}, {5, "b"}}) {
        takePatch(folder, version, {{file, std::to_string(version)}});
        folder.tidy({}, [] { return false; });
    }
    // Version 5 brought only b, so a is carried over from version 4.
    EXPECT_EQ(home.read("current/files/a"), "4");

    ASSERT_TRUE(folder.makeReady(true));
    takePatch(folder, 3, {{"b", "3"}});
    // Version 3 now brings only b. An a with content would be a remnant of the versions that were
    // thrown away.
    EXPECT_EQ(home.read("current/files/a"), "") << "a game has died with it";
}

TEST(PatchedFiles, WhatOnlyOldVersionsHaveCountsOnceAmongTheDownloads) {
    const TempDir home;
    const PatchFolder folder(home.path() + "current/files/");
    const std::string large(1'000'000, 'x');
    takePatch(folder, 3, {{"replaced", large}, {"kept", large}});
    for (const int version : {4, 5}) {
        ASSERT_TRUE(folder.makeReady(false));
        takePatch(folder, version, {{version == 5 ? "replaced" : "more", "1"}});
    }
    ASSERT_TRUE(folder.makeReady(false));
    // Version 5 replaces one of the two megabytes, which then only old versions hold, while "kept"
    // is still in use. Were it counted for versions 3 and 4 separately, the result would be 2. The
    // division drops the few small bytes.
    EXPECT_EQ(folder.downloadedBytes() / std::ssize(large), 1);
}

TEST(PatchedFiles, UnpackingThemIsBrokenOffBetweenAnyTwoEntries) {
    const TempDir home;
    const PatchFolder folder(home.path() + "current/files/");
    const std::string archive = home.write("a.zip", zipOf({{"a", "1"}, {"b/", ""}, {"c", "1"}, {"d", "1"}}));
    int patience = 0;
    for (int asked = patience + 1; asked > patience; ++patience) {
        EXPECT_TRUE(std::filesystem::exists(archive));
        asked = 0;
        // The answer turns to "stop" with question number patience + 1, so each round lets the
        // unpacking get one question further.
        folder.ExtractFile(archive, true, [&] { return ++asked > patience; });
    }
    EXPECT_GT(patience, 6) << "it is asked for each entry, and for each block of one";
}

TEST(Documents, OneThatNeverEndsIsGivenUpAndLeftAtOnce) {
    WebSite site;
    const TempDir home;
    site.serve("/endless", {.body = std::string(100'000, ' '), .trickles = true});
    std::string text;
    EXPECT_EQ(HttpTransfer({.address = site.address("/endless"), .mostSeconds = 1}).runInto(text).outcome,
              HttpTransfer::Outcome::Unreachable);
    EXPECT_NE(text, "");

    PatchManager patcher(home.path());
    patcher.AddPatch(site.address("/endless"));
    patcher.GetPatchInfo();
    // Holds its own reference, as draining the pool drops the one from create().
    const mirel2d::RefPtr loader = cJSONScriptLoader::create();
    mirel2d::drainAutoreleasePool();
    loader->startLoad(site.address("/endless"));
    // One request came from the transfer above, so three mean that the patcher and the loader are
    // both in the middle of theirs. They are then destroyed at the end of the test without waiting
    // for the document.
    while (site.requests().size() < 3)
        z4Sleep(1);

    cJSONScript script;
    script.setURL("http://go.example/a/b.json?c=/d");
    EXPECT_EQ(script.getPath(), "http://go.example/a");
}

/// Patches from this machine, which are trusted, and from an address that leads here too, but does not say so.
class PatchedScripts : public testing::Test {
protected:
    void SetUp() override {
        setenv("no_proxy", "*", 1);
        Z4FileUtils::updateCDNDataPath("here");
        Z4FileUtils::SetDownloadedCachePath(Z4FileUtils::GetCDNDataPath());
    }
    void TearDown() override {
        Z4FileUtils::SetDownloadedCachePath("");
        CLua::release();
    }

    // Keeps port and path and changes only the host. The colon is looked up in the bare address,
    // as a path might contain one too.
    std::string foreign(const std::string& path) const {
        return "http://0.0.0.0" + site.address(path).substr(site.address().rfind(':'));
    }

    PatchState patch(const std::string& document, bool addressIsAuthentic = true) {
        PatchManager patcher(Z4FileUtils::GetCDNDataPath());
        patcher.AddPatch(document, addressIsAuthentic);
        const auto await = [&] {
            while (patcher.isWorking())
                z4Sleep(1);
        };
        patcher.GetPatchInfo();
        await();
        patcher.PatchIt();
        await();
        return patcher.state();
    }

    // The version has to rise from call to call within a test, or the patcher finds nothing to do.
    void offer(int version, const std::string& name, WebSite::Page archive) {
        site.serve("/PatchInfo.json", {documentOf({{version, {name}}})});
        site.serve("/files/" + name, std::move(archive));
    }

    static std::string art() { return readFile(Z4FileUtils::GetCDNDataPath() + "art"); }
    static bool runs(const char* file) { return CLua::sharedClass()->executeScriptFile(file) == 0; }

    TempHome home;
    WebSite site;
    // The rest of the line is a Lua comment, so a cut-off beginning of this script is a valid
    // script as well and would run if it were let.
    const std::string script = "x = 1 --" + std::string(500, '-');
};

TEST_F(PatchedScripts, RunOnlyIfNobodyOnTheWayCanHaveChangedThemWhateverTheirName) {
    const std::string names[] = {"luaCommandFunc.lua", "<btn>run.lua.dat", "Script/X.LUA"};
    const std::string archive = zipOf({{names[0], script}, {names[1], script}, {names[2], script}, {"art", "new"}});
    const auto expectScripts = [&](bool run) {
        for (const std::string& name : names)
            EXPECT_EQ(runs(name.c_str()), run) << name;
    };
    offer(3, "a.zip", {archive});
    ASSERT_EQ(patch(foreign("/PatchInfo.json")), PatchState::Done);
    EXPECT_EQ(art(), "new");
    expectScripts(false);

    // The same content from the site's own address must still not run when the address itself is
    // not vouched for; version 5 below differs only in that.
    offer(4, "a.zip", {archive}); // somebody has changed the configuration that names this server
    ASSERT_EQ(patch(site.address("/PatchInfo.json"), false), PatchState::Done);
    expectScripts(false);

    offer(5, "a.zip", {archive});
    ASSERT_EQ(patch(site.address("/PatchInfo.json")), PatchState::Done);
    expectScripts(true);

    // The script's trusted content is in this archive too, but under another name, which must not
    // help the changed one.
    offer(6, "a.zip", {zipOf({{names[0], "evil = 1"}, {"data/b", script}})});
    ASSERT_EQ(patch(foreign("/PatchInfo.json")), PatchState::Done);
    EXPECT_FALSE(runs("luaCommandFunc.lua"));
}

TEST_F(PatchedScripts, OnlyTheLastTrustedContentOfANameRuns) {
    const std::string newer = script + "-";
    offer(3, "a.zip", {zipOf({{"a.lua", script}, {"b.lua", newer}})});
    ASSERT_EQ(patch(site.address("/PatchInfo.json")), PatchState::Done);
    offer(4, "a.zip", {zipOf({{"a.lua", newer}})});
    ASSERT_EQ(patch(site.address("/PatchInfo.json")), PatchState::Done);
    EXPECT_TRUE(runs("a.lua") && runs("b.lua"));

    // The foreign patch puts an outdated but once trusted content back under a.lua, and under
    // c.lua a content trusted only for other names. Neither may run, while the untouched b.lua
    // still does.
    offer(5, "a.zip", {zipOf({{"a.lua", script}, {"c.lua", newer}})});
    ASSERT_EQ(patch(foreign("/PatchInfo.json")), PatchState::Done);
    EXPECT_FALSE(runs("a.lua"));
    EXPECT_TRUE(runs("b.lua"));
    EXPECT_FALSE(runs("c.lua"));
}

TEST_F(PatchedScripts, APartIsNoScriptAndIsOnlyContinuedFromWhereItCame) {
    offer(3, "luaCommandFunc.lua", {.body = script, .cuts = 9, .cutAfter = 100});
    EXPECT_EQ(patch(foreign("/PatchInfo.json")), PatchState::Failed);
    EXPECT_FALSE(runs("luaCommandFunc.lua"));

    // The part is longer than the trusted archive, whose server would answer a request for the rest with 416.
    const std::string evil = zipOf({{"luaCommandFunc.lua", script}, {"more", script}});
    offer(3, "a.zip", {.body = evil, .cuts = 9, .cutAfter = 100});
    EXPECT_EQ(patch(foreign("/PatchInfo.json")), PatchState::Failed);
    offer(3, "a.zip", {zipOf({{"art", "new"}})});
    EXPECT_EQ(patch(site.address("/PatchInfo.json")), PatchState::Done);
    // No range in the request: the part that came from the foreign address was dropped, although
    // the archive has the same name.
    EXPECT_EQ(site.requests().back(), "GET /files/a.zip");
    EXPECT_EQ(art(), "new");
    EXPECT_FALSE(runs("luaCommandFunc.lua"));
}

TEST_F(PatchedScripts, ATrustedAddressNeverLeadsToOneThatIsNot) {
    site.serve("/a", {"a"});
    site.serve("/b", {.body = "", .status = 301, .location = foreign("/a")});
    site.serve("/c", {.body = "", .status = 301, .location = site.address("/a")});
    EXPECT_EQ(HttpTransfer{.address = site.address("/b")}.run().outcome, HttpTransfer::Outcome::Unreachable);
    // A redirection within the site keeps the result authentic. One that starts at the foreign
    // address does not, even if it ends at the site, because its first step could have been
    // changed.
    for (const auto& [address, authentic] :
         {std::pair{site.address("/c"), true}, {foreign("/a"), false}, {foreign("/c"), false}}) {
        const HttpTransfer::Result result = HttpTransfer{.address = address}.run();
        EXPECT_TRUE(result.done());
        EXPECT_EQ(result.authentic, authentic) << address;
    }
}

TEST(Manifest, ItListsTheDescribedFilesAndTellsWhatDiffers) {
    using namespace Q9Util;
    const TempDir folder;
    folder.write("a.dat", "abc");
    folder.write("b.dat", "b");
    folder.write("c.txt", "c");
    CCheckSumCreator manifest;
    ASSERT_TRUE(manifest.loadfile(folder.write("list", R"({"patterns":["a*.dat", "*"],"filenames":["c.txt"]})")));
    // The pattern "*" adds nothing: b.dat is not listed, and c.txt is there because it is named.
    EXPECT_EQ(manifest.getJSONData(), R"({"a.dat":"kAFQmDzST7DWlj99KOF/cg==","c.txt":"SooI8J03tzeVZJA4QItfMw=="})");

    CCheckSumDiff diff;
    ASSERT_TRUE(manifest.compareCheckSumJSONData(R"({"a.dat":"kAFQmDzST7DWlj99KOF/cg==","c.txt":1,"d":""})", diff));
    EXPECT_EQ(diff.getCountChanged(), 2);
    EXPECT_EQ(diff.getJSONData(), R"({"ModFiles":["c.txt"],"NewFiles":[],"Missing":[]})");
    EXPECT_EQ(diff.size(), 2u);
    // The same diff object is used again, so comparing must first clear what the last comparison
    // left in it.
    ASSERT_TRUE(manifest.compareCheckSumJSONData(manifest.getJSONData(), diff));
    EXPECT_TRUE(diff.empty());
    cJSONObject root;
    ASSERT_TRUE(root.parse(R"({"a":{"b":1}})"));
    // Adding a name that exists succeeds and keeps its content, so "a" keeps its b and "new"
    // appears once.
    for (const char* name : {"a", "new", "new"})
        EXPECT_TRUE(CCheckSumDiff::_AddNewJSONObject(root.getItem(), name)) << name;
    EXPECT_EQ(root.toString(), R"({"a":{"b":1},"new":{}})");
    EXPECT_FALSE(CCheckSumDiff::_AddNewJSONObject(nullptr, "a"));

    std::string total;
    // The code tells an empty description, broken JSON, a pattern that is no string and a named
    // file that does not exist apart; the second function only says whether it worked.
    for (const auto& [description, code] : {std::pair{"{}", 0},
                                            {"", 101},
                                            {"{", 202},
                                            {R"({"patterns":[1]})", 203},
                                            {R"({"filenames":["none"]})", 303}}) {
        EXPECT_EQ(makeFileCheckSumTotalMD5Str(folder.write("list", description), total), code) << description;
        EXPECT_EQ(getFileCheckSumTotalMD5Str(folder.path() + "list", total), code == 0) << description;
    }
    std::string text;
    EXPECT_TRUE(convertBase64("go", text));
    EXPECT_EQ(text, "Z28=");
    EXPECT_FALSE(convertBase64("", text));
}

} // namespace
