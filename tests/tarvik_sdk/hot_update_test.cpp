// The hot update against the local backend: what it asks, what it installs, and what it refuses to.
#include "app/backend/answers/files.h"
#include "platform/base/errand.h"
#include "platform/engine/file/encoding.h"
#include "platform/engine/file/user_defaults.h"
#include "src/tarvik_sdk/hot_update/hot_update_controller.h"
#include "src/tarvik_sdk/hot_update/updated_files.h"
#include "src/tarvik_sdk/tools/payload_codec.h"
#include "tests/support/sdk_fixture.h"
#include "tests/support/zip_file.h"

#include <csignal>
#include <gmock/gmock.h>
#include <sys/resource.h>

namespace HotUpdate {
namespace {

namespace fs = std::filesystem;
using json11::Json;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using Files = std::map<std::string, std::string>;

// Runs the real controller against local servers. A test sets an answer with offer(), lets start()
// build a fresh controller and carry out its launch run, and then looks at the files, the stored
// values, the last state and the reported events. The data folder is what connects one run with
// the next.
class HotUpdates : public SdkTest {
protected:
    void SetUp() override
    {
        SdkTest::SetUp();
        // Has to be noted before a controller exists, because installing a patch changes where
        // files are looked up.
        packagePaths = files->getSearchPaths();
        backend::serveFiles(servers(), served);
        package("a.txt", "packaged");
    }
    void TearDown() override
    {
        // The controller goes first, since its callbacks write to members of this fixture.
        controller = nullptr;
        files->setSearchPaths(packagePaths);
        SdkTest::TearDown();
    }

    // A new process: only the files are left of the last one.
    void construct(const std::string& host = "https://update.invalid", int retryDelay = 0)
    {
        // The old controller must be gone before another one opens the same folder. The search
        // paths belong to a singleton and outlive it, so they are reset too; otherwise a patched
        // file could be found although the new controller had not restored it.
        controller = nullptr;
        files->setSearchPaths(packagePaths);
        controller = std::make_unique<HotUpdateController>(HotUpdateController::Surroundings { host, dataDir, describePlayer,
            [this](const std::string& name, auto parameters) {
                // An event becomes one line: name, patches, values. An empty part leaves its space
                // behind, as in "HotUpdateComplete  first" with no patch.
                events.push_back(name + ' ' + parameters["hotupdate_patch_info"] + ' ' + parameters["hotupdate_kv_info"]);
            },
            retryDelay, secondsForFile, largestFile });
        // These members keep the last state and summary. They are not cleared for a new
        // controller, so a run that reports nothing leaves the old values standing.
        controller->onChange.append([this](const DownloadState& state) { run = state; });
        controller->onHotUpdateEnd.append([this](const DownloadSummary& given) { summary = given; });
    }
    void start()
    {
        construct();
        pass();
    }

    // The launch and a later startHotUpdate() use different addresses, so both get the same
    // answer.
    void offer(const std::string& answer)
    {
        http().serve("/hot-update/OnStart", backend::Answer { .body = answer });
        http().serve("/hot-update/Normal", backend::Answer { .body = answer });
    }
    void offer(const Json::array& patches, const Json::array& updates = {})
    {
        offer(Json(Json::object { { "patch", patches }, { "key_value", updates } }).dump());
    }

    // Writes the bytes where the file server finds them and describes them with a matching digest.
    // Using an id again replaces the bytes that were served under it.
    Json::object download(const std::string& id, const std::string& bytes)
    {
        TemporaryFolder::write(served + id, bytes);
        return { { "url", backend::filesAddress + id }, { "file_id", id }, { "md5", vestra::md5Hex(bytes) } };
    }
    // The archive always has the id "all.zip", so a second call overwrites the first and a test
    // can offer one archive at a time. Compression lets a large member travel in a small file.
    Json::object archive(const ZipEntries& members)
    {
        writeZipFile(folder.writable() + "made.zip", members, nullptr, ZIP_CM_DEFLATE);
        return download("all.zip", files->getStringFromFile(folder.writable() + "made.zip"));
    }
    static Json add(const std::string& id, const std::string& path)
    {
        return Json::object { { "file_assetId", id }, { "config_path", path } };
    }
    // Each file is a download of its own, named by its digest.
    Json::object patch(const std::string& name, int version, const Files& added, const Lines& deleted = {})
    {
        Json::array downloads, adds, deletes;
        // The map is sorted by path, which fixes the order of the additions. Two paths with equal
        // bytes yield two entries with the same id.
        for (const auto& [path, bytes] : added) {
            downloads.push_back(download(vestra::md5Hex(bytes), bytes));
            adds.push_back(add(vestra::md5Hex(bytes), path));
        }
        for (const std::string& path : deleted)
            deletes.push_back(Json::object { { "config_path", path } });
        return { { "patch_name", name }, { "to_version", version }, { "file_download_list", downloads }, { "add", adds },
            { "delete", deletes } };
    }
    // Values are passed as text whatever their type, and the controller has to convert them.
    static Json update(const std::string& id, const std::vector<std::array<std::string, 3>>& pairs)
    {
        Json::array list;
        for (const auto& [key, type, value] : pairs)
            list.push_back(Json::object { { "key", key }, { "type", type }, { "value", value } });
        return Json::object { { "id", id }, { "key_value", list } };
    }

    std::string read(const std::string& name) const { return files->getStringFromFile(name); }
    std::string installed() const { return controller->getCurrentHotUpdatePatchInfo(); }
    // Returns the Range header of each file request, or an empty text where there was none. It
    // also empties the list of requests, so calling it just to discard earlier ones is useful.
    Lines rangesAsked()
    {
        Lines ranges;
        for (const backend::Request& request : http().takeRequests()) {
            if (request.path.starts_with("/files/"))
                ranges.push_back(request.header("range"));
        }
        return ranges;
    }

    vestra::FileUtils* files = vestra::FileUtils::getInstance();
    vestra::UserDefaults* defaults = vestra::UserDefaults::getInstance();
    const std::string dataDir = folder.writable() + "sdk_hot_update", served = folder.writable() + "served/";
    Lines packagePaths, events;
    // The controller receives both limits when it is constructed, so a test has to change them
    // before start().
    double secondsForFile = 60;
    uint64_t largestFile = 1 << 20;
    DownloadState run;
    DownloadSummary summary;
    std::unique_ptr<HotUpdateController> controller;
};

TEST_F(HotUpdates, theRequestDescribesThePlayerAndWhatIsInstalled)
{
    defaults->setIntegerForKey(kRolloutIDKey, 37);
    // A patch without files still counts as installed, which is how version 12 shows up in the
    // second request.
    offer({ patch("ui", 12, {}) }, { update("k1", {}) });
    start();
    EXPECT_TRUE(controller->startHotUpdate({ { "current_level", "mine" } }));
    pass();

    const auto requests = http().takeRequests();
    ASSERT_EQ(requests.size(), 2U);
    EXPECT_EQ(requests[0].path, "/hot-update/OnStart");
    EXPECT_EQ(requests[0].header("user-agent"), "TarvikSDK/1.0");
    EXPECT_EQ(requests[1].path, "/hot-update/Normal");
    // The caller's own "current_level" is sent among the SDK's fields. The exact pattern works
    // because a JSON object is written with its keys in sorted order.
    EXPECT_THAT(requests[1].body,
        testing::MatchesRegex(
            R"(\{"applied_hotfix_patch_info":\[\{"id":"ui","ver":12\}\],"applied_kv_update_info":\[\{"id":"k1"\}\],)"
            R"("client_group":"0","crash_times":0,"current_level":"mine","max_level":[0-9]+,)"
            R"("package_name":"com.example.game","random_uuid":"[a-zA-Z0-9]{50}","rollout_id":37,"version":[0-9]+\})"));
}

TEST_F(HotUpdates, versionsReplaceRemoveAndUninstall)
{
    int reloads = 0;
    // The counter rises only if the new content can already be read when the watcher is called, so
    // files have to be switched before anyone is told.
    const vestra::Connection watch = whenFileUpdated("a.txt", [&] { reloads += read("a.txt") == "one"; });
    offer({ patch("ui", 1, { { "/a.txt", "one" }, { "/sub/b.txt", "b1" }, { "sub/c.txt", "c1" }, { "/twin.txt", "one" } }) });
    start();
    EXPECT_TRUE(summary.success);
    // Paths are reported without their leading slash. "sub/c.txt" comes last because '/' sorts
    // before letters in the map of added files.
    EXPECT_THAT(summary.changedFiles, ElementsAre("a.txt", "sub/b.txt", "twin.txt", "sub/c.txt"));
    EXPECT_EQ(reloads, 1);
    EXPECT_EQ(read("twin.txt") + read("sub/c.txt"), "onec1");

    // Version 2 builds on version 1: c.txt is not mentioned and stays. Deleting a.txt brings the
    // packaged copy back into view, and deleting a file that never existed is no error.
    offer({ patch("ui", 2, { { "/sub/b.txt", "b2" } }, { "/a.txt", "/never.txt" }) });
    start();
    EXPECT_EQ(read("a.txt") + read("sub/b.txt") + read("sub/c.txt"), "packagedb2c1");

    // An answer without patches means nothing new, not that the installed patch should go.
    offer("{}");
    start();
    EXPECT_TRUE(summary.success) << run.lasterrormsg();
    EXPECT_EQ(read("a.txt") + read("sub/b.txt") + read("sub/c.txt"), "packagedb2c1");
    EXPECT_EQ(files->listFolder(dataDir).size(), 4U) << "the main folder, its seal and the two state files";
    EXPECT_EQ(installed(), "ui:2");

    // Version 0 uninstalls. The files are out of reach after this run, and the folder itself is
    // checked after one more.
    offer({ patch("ui", 0, {}) });
    start();
    EXPECT_FALSE(files->isFileExist("sub/b.txt"));
    start();
    EXPECT_FALSE(fs::exists(dataDir + "/ui/sub"));
}

TEST_F(HotUpdates, valuesAreWrittenOnceByTheirType)
{
    // " 12abc" is read as 12, while 99999999999 does not fit an int and leaves the key unset. Only
    // the exact text "true" is true, and the type "double" is ignored. The second update repeats
    // the id "first" and is skipped, so "a" is not set to 2.
    offer({},
        { update("first",
              { { "a", "int", " 12abc" }, { "b", "int", "99999999999" }, { "c", "float", "1.5" }, { "d", "bool", "true" },
                  { "e", "bool", "True" }, { "f", "string", "text" }, { "g", "double", "1" } }),
            update("first", { { "a", "int", "2" } }) });
    start();
    EXPECT_EQ(defaults->getIntegerForKey("a"), 12);
    EXPECT_EQ(defaults->getIntegerForKey("b", -1), -1);
    EXPECT_EQ(defaults->getFloatForKey("c"), 1.5F);
    EXPECT_TRUE(defaults->getBoolForKey("d"));
    EXPECT_FALSE(defaults->getBoolForKey("e"));
    EXPECT_EQ(defaults->getStringForKey("f"), "text");
    EXPECT_EQ(defaults->getDoubleForKey("g"), 0);

    // A value that the player has changed since is not overwritten when the same update is offered
    // again, and no second event is sent.
    defaults->setIntegerForKey("a", 5);
    start();
    EXPECT_EQ(defaults->getIntegerForKey("a"), 5);
    EXPECT_THAT(events, ElementsAre("HotUpdateComplete  first"));
    EXPECT_EQ(controller->getCurrentLocalStateDebugInfo()["kv_infos"][0]["kv_pairs"][2]["value"], "1.5");
}

TEST_F(HotUpdates, aDownloadCutAtAnyByteGoesOn)
{
    const std::string bytes = "0123456789", path = "/files/" + vestra::md5Hex(bytes);
    // A new version for each cut forces a new download. The first answer promises ten bytes and
    // breaks off after the cut.
    for (int cut = 0; cut < 10; ++cut) {
        offer({ patch("ui", cut + 1, { { "/a.txt", bytes } }) });
        const std::string broken = "HTTP/1.1 200 OK\r\nContent-Length: 10\r\n\r\n" + bytes.substr(0, cut);
        http().answerInstead(path, { .body = broken, .form = backend::Answer::Form::Raw });
        start();
        EXPECT_EQ(run.lasterrormsg(), "下载资源失败: ui");
        // The body of an error must not be added to the bytes already kept; the range asked for in
        // the last run would reveal it.
        http().answerInstead(path, { .status = 500, .body = "not part of the file" });
        start();
        http().answerAsUsual();
        // Discards the requests of the two failed runs. After a cut at 4 the next one must ask for
        // "bytes=4-", and after a cut at 0 it has no range at all.
        rangesAsked();
        start();
        EXPECT_THAT(rangesAsked(), ElementsAre(cut ? "bytes=" + std::to_string(cut) + '-' : ""));
        EXPECT_EQ(installed(), "ui:" + std::to_string(cut + 1));
    }
}

TEST_F(HotUpdates, whatIsCompleteOutlivesAnotherFilesFailure)
{
    offer({ patch("ui", 1, { { "/a.txt", "a" }, { "/b.txt", "b" }, { "/c.txt", "c" } }) });
    // The first round asks for three files although b fails. The exchange then expects a single
    // request, because a and c are kept, and the same holds for the final run.
    size_t asked = 3;
    for (const backend::Answer& answer : { backend::Answer { .status = 404 }, { .body = "another file" } }) {
        http().answerInstead("/files/" + vestra::md5Hex("b"), answer);
        start();
        EXPECT_EQ(run.lasterrormsg(), "下载资源失败: ui");
        EXPECT_THAT(rangesAsked(), testing::SizeIs(std::exchange(asked, 1)));
    }
    http().answerAsUsual();
    start();
    EXPECT_THAT(rangesAsked(), testing::SizeIs(asked));
    EXPECT_EQ(read("a.txt") + read("b.txt") + read("c.txt"), "abc");
}

// The folder of a patch is installed whole.
TEST_F(HotUpdates, whatAFailedRunLeftIsNotInstalledWithTheFilesThatItKept)
{
    const Json::object sound = patch("ui", 1, { { "/b.txt", "b" } });
    Json::object wrong = sound;
    // The first member is harmless and may be unpacked before the second one is refused. The sound
    // patch that follows has the same name and version but does not add a.txt, so the packaged
    // copy must still be the one read.
    wrong["zip_download_list"] = Json::array { archive({ { "a.txt", "wrong" }, { "../../victim", "wrong" } }) };
    for (const Json::object& offered : { wrong, sound }) {
        offer({ offered });
        start();
    }
    EXPECT_EQ(read("a.txt") + read("b.txt"), "packagedb");
}

TEST_F(HotUpdates, twoPatchesOfOneVersionShareTheirFolder)
{
    // Both entries have the same name and version. The second must add to what the first installs,
    // not replace it.
    offer({ patch("ui", 1, { { "/a.txt", "a" } }), patch("ui", 1, { { "/b.txt", "b" } }) });
    start();
    EXPECT_EQ(read("a.txt") + read("b.txt"), "ab");
}

TEST_F(HotUpdates, aDownloadThatNobodyOffersAnyMoreGoes)
{
    const std::string bytes = "0123456789";
    offer({ patch("ui", 1, { { "/a.txt", bytes } }) });
    // Half of the promised bytes arrive, so the run leaves the download folder, made of name and
    // version, for a later attempt.
    http().answerInstead("/files/" + vestra::md5Hex(bytes),
        { .body = "HTTP/1.1 200 OK\r\nContent-Length: 10\r\n\r\n01234", .form = backend::Answer::Form::Raw });
    start();
    EXPECT_TRUE(fs::exists(dataDir + "/ui___1"));
    http().answerAsUsual();
    // Version 2 makes that attempt pointless, and the folder of version 1 has to disappear even
    // though its download was never finished.
    offer({ patch("ui", 2, { { "/a.txt", bytes } }) });
    start();
    EXPECT_FALSE(fs::exists(dataDir + "/ui___1"));
    EXPECT_EQ(read("a.txt"), bytes);
}

TEST_F(HotUpdates, whatIsTooLargeOrTooSlowGoesWithItsFolder)
{
    secondsForFile = 0.5;
    largestFile = 100'000;
    // One byte above the limit is enough. The text is tiny once compressed, so the limit must
    // count the unpacked bytes, both for a packed response and for an archive member. The silent
    // answer runs into the half second instead.
    const std::string large(largestFile + 1, 'x'), path = "/files/" + vestra::md5Hex("new");
    const Json::object plain = patch("ui", 1, { { "/a.txt", "new" } });
    Json::object zipped = patch("ui", 1, {});
    zipped["zip_download_list"] = Json::array { archive({ { "member", large } }) };
    const std::pair<Json, backend::Answer> cases[] = {
        { plain, { .body = tarvik::gzip(large), .headers = { { "Content-Encoding", "gzip" } } } },
        { plain, { .form = backend::Answer::Form::Silence } },
        { zipped, {} },
    };
    for (const auto& [offered, answer] : cases) {
        offer({ offered });
        http().answerInstead(path, answer);
        // These failures throw away the whole folder, including the part of a file that was there
        // before. A broken connection, by contrast, keeps its part for the next run.
        TemporaryFolder::write(dataDir + "/ui___1/" + vestra::md5Hex("new"), "n"); // from an earlier run
        start();
        EXPECT_EQ(run.lasterrormsg(), "下载资源失败: ui");
        EXPECT_FALSE(fs::exists(dataDir + "/ui___1"));
    }
}

TEST_F(HotUpdates, whatAnEarlierRunLeftNeverBlocksThePatch)
{
    const std::string bytes = "0123456789", id = vestra::md5Hex(bytes);
    const backend::Answer packed { .body = tarvik::gzip(bytes), .headers = { { "Content-Encoding", "gzip" } } };
    // A complete file needs no request. The 20 bytes of "longer than the file" first lead to a
    // request from byte 20, and then the download starts over without a range. An empty remainder
    // also asks without one, even when the answer comes compressed.
    const struct {
        std::string left;
        std::optional<backend::Answer> answer;
        Lines ranges;
    } cases[] = {
        { bytes, {}, {} },
        { "longer than the file", {}, { "bytes=20-", "" } },
        { "012", backend::Answer { .body = bytes }, { "bytes=3-" } }, // The server ignores the range.
        { "", packed, { "" } },
    };
    int version = 0;
    for (const auto& [left, answer, ranges] : cases) {
        // Each case has its own version and so its own download folder, into which the remainder
        // is written before the run.
        offer({ patch("ui", ++version, { { "/a.txt", bytes } }) });
        TemporaryFolder::write(dataDir + "/ui___" + std::to_string(version) + '/' + id, left);
        if (answer)
            http().answerInstead("/files/" + id, *answer);
        start();
        EXPECT_EQ(rangesAsked(), ranges);
        EXPECT_EQ(installed(), "ui:" + std::to_string(version));
        EXPECT_EQ(read("a.txt"), bytes);
    }
}

TEST_F(HotUpdates, aFaultyOrHostilePatchInstallsNothingAndStaysInItsFolder)
{
    // Lies two levels above a download folder: "../../victim" seen from "ui___1" in the data
    // folder ends exactly here. Its content must survive every case.
    const std::string victim = folder.writable() + "victim";
    TemporaryFolder::write(victim, "safe");
    // Starts from a patch that would install and replaces a single key, so a refusal can be traced
    // to that key. The added a.txt lets the test notice a partial installation.
    const auto changed = [&](const char* key, Json value, const char* name = "ui") {
        Json::object made = patch(name, 1, { { "/a.txt", "new" } });
        made[key] = std::move(value);
        return made;
    };
    // Does the same for one download entry: only the given key is wrong.
    const auto downloadWith = [&](const char* key, const std::string& value) {
        Json::object made = download("x", "x");
        made[key] = value;
        return Json::array { made };
    };
    // The cases are functions because building a patch also writes the files to be served. The
    // messages show how far each one gets: the download, the commit, or the creation of the local
    // patch.
    const std::pair<std::function<Json()>, const char*> cases[] = {
        { [&] { return changed("file_download_list", downloadWith("md5", vestra::md5Hex("y"))); }, "下载资源失败: ui" },
        { [&] { return changed("file_download_list", downloadWith("file_id", "../../victim")); }, "下载资源失败: ui" },
        { [&] {
             return changed("zip_download_list", Json::array { archive({ { "../../victim", "x" } }) });
         },
            "下载资源失败: ui" },
        { [&] { return changed("zip_download_list", Json::array { download("z", "no archive") }); }, "下载资源失败: ui" },
        { [&] { return changed("add", Json::array { add("missing", "/b.txt") }); }, "Commit错误:下载资源不存在: /b.txt" },
        { [&] { return changed("add", Json::array { add("../../victim", "/b.txt") }); }, "Commit错误:下载资源不存在: /b.txt" },
        { [&] { return changed("add", Json::array { add(vestra::md5Hex("new"), "/../../victim") }); }, "资源提交失败" },
        { [&] {
             return patch("ui", 1, { { "/a.txt", "new" } }, { "/../../victim" });
         },
            "资源提交失败" },
        { [&] {
             return patch("../escaped", 1, { { "/a.txt", "new" } });
         },
            "下载资源失败" },
        { [&] { return patch("..", 0, {}); }, "创建本地补丁失败: .." },
        { [&] { return patch("/./", 0, {}); }, "创建本地补丁失败" },
        { [&] { return patch("", 0, {}); }, "创建本地补丁失败" },
    };
    for (const auto& [make, message] : cases) {
        offer({ make() });
        start();
        EXPECT_THAT(run.lasterrormsg(), HasSubstr(message));
        // Naming errors at version 0 may end in a successful run, but then no file may be reported
        // as changed.
        EXPECT_TRUE(!summary.success || summary.changedFiles.empty()) << message;
        EXPECT_THAT(events.back(), HasSubstr("HotUpdateFail"));
        // A following run without patches must find nothing to install and clear away what the
        // failed one left.
        offer("{}");
        start();
        EXPECT_THAT(installed(), testing::AnyOf("", "ui:0")) << message;
        EXPECT_FALSE(fs::exists(dataDir + "/ui___1")) << message;
        EXPECT_EQ(read("a.txt") + read(victim), "packagedsafe") << message;
    }
    // The name "../escaped" would have put its download folder beside the data folder.
    EXPECT_FALSE(fs::exists(folder.writable() + "escaped___1"));
}

TEST_F(HotUpdates, aFullDiskInstallsNothingAndTheNextRunFinishes)
{
    const std::string large(100'000, 'x');
    Json::object zipped = patch("zipped", 1, {});
    // The plain patch exceeds the limit while downloading. This archive is small enough to arrive,
    // and the limit is met when its member is unpacked.
    zipped["zip_download_list"] = Json::array { archive({ { "member", large } }) };
    zipped["add"] = Json::array { add("member", "/zipped.txt") };
    for (const Json::object& offered : { patch("plain", 1, { { "/plain.txt", large } }), zipped }) {
        const std::string name = offered.at("patch_name").string_value();
        offer({ offered });
        rlimit usual {};
        getrlimit(RLIMIT_FSIZE, &usual);
        // Files may grow to 50,000 bytes, half of what is needed. Only the soft limit is lowered,
        // so it can be raised again afterwards.
        const rlimit small { 50'000, usual.rlim_max };
        // By default this signal ends the process. Ignored, it lets the write fail with an error
        // that the controller has to handle.
        std::signal(SIGXFSZ, SIG_IGN);
        setrlimit(RLIMIT_FSIZE, &small);
        start();
        setrlimit(RLIMIT_FSIZE, &usual);
        EXPECT_FALSE(summary.success);
        EXPECT_FALSE(files->isFileExist(name + ".txt"));
        // The same answer is still offered, and with the usual limit back the run must complete
        // despite the leftovers.
        start();
        EXPECT_TRUE(read(name + ".txt") == large);
    }
}

TEST_F(HotUpdates, aKillAtAnyStepIsMadeGoodByTheNextRun)
{
    offer({ patch("ui", 1, { { "/a.txt", "old" }, { "/sub/b.txt", "old" }, { "/gone.txt", "old" } }) });
    start();
    // The second version changes two files and deletes one, so a half-finished switch would be
    // visible as a mixture.
    Json::object second = patch("ui", 2, {}, { "/gone.txt" });
    second["zip_download_list"] = Json::array { archive({ { "m", "new" } }) };
    second["add"] = Json::array { add("m", "/a.txt"), add("m", "/sub/b.txt") };
    const Json answer = Json::object { { "patch", Json::array { second } },
        { "key_value", Json::array { update("k", { { "key", "int", "7" } }) } } };
    // The patch is offered until the request lists "k" among the applied updates. A run resumed
    // from an early copy therefore gets the work again, and one resumed after the end gets
    // nothing.
    http().serve("/hot-update/OnStart", [&](const backend::Request& request) {
        return backend::Answer { .body = request.body.find(R"("id":"k")") == std::string::npos ? answer.dump() : "{}" };
    });

    std::vector<std::string> moments;
    construct();
    controller->onChange.append([&](const DownloadState&) {
        // Each reported change of state copies the data folder, as a process killed at that moment
        // would have left it. The copies lie beside the folder, so they are not copied themselves.
        fs::copy(dataDir, moments.emplace_back(dataDir + std::to_string(moments.size())), fs::copy_options::recursive);
    });
    pass();
    // Guards against a loop over too few copies, which would pass without having tested much.
    ASSERT_GT(moments.size(), 12U);

    for (const std::string& moment : moments) {
        // The controller must be gone before its folder is replaced by the copy.
        controller = nullptr;
        fs::remove_all(dataDir);
        fs::rename(moment, dataDir);
        construct();
        // Checked before the run goes on: after construction alone, both files must come from the
        // same version. "oldnew" would mean that a half-installed folder is in use.
        EXPECT_THAT(read("a.txt") + read("sub/b.txt"), testing::AnyOf("oldold", "newnew")) << moment;
        pass();
        EXPECT_EQ(read("a.txt") + read("sub/b.txt") + read("gone.txt"), "newnew") << moment;
        EXPECT_EQ(installed(), "ui:2");
        EXPECT_TRUE(controller->getCurrentLocalState().kvinfos(0).applied());
    }
}

TEST_F(HotUpdates, theStateFileHasItsFixedFormAndForeignFoldersAreLeftAlone)
{
    const std::string foreign = folder.writable() + "foreign";
    TemporaryFolder::write(foreign + "/file", "safe");
    // Writes a tag, one byte for the length and then the bytes. The length has a single byte, so
    // nested parts, paths included, must stay short.
    const auto field = [](char tag, const std::string& bytes) { return std::string { tag, char(bytes.size()) } + bytes; };
    const std::string pair = field(0x0a, "key") + field(0x12, "7") + field(0x1a, "int");
    TemporaryFolder::write(dataDir + "/ui/a.txt", "patched");
    // A truncated file must not keep the controller from starting or from reading the other one.
    TemporaryFolder::write(dataDir + "/sdk_hot_update_data.bin", "\x3a\x7f cut short");
    TemporaryFolder::write(dataDir + "/sdk_hot_update_local_state.bin",
        field(0x12, "\x08\x03" + field(0x12, "ui") + field(0x22, dataDir + "/ui")) + field(0x12, field(0x22, foreign))
            + field(0x12, "\x08\x01" + field(0x12, "pathless")) + field(0x2a, field(0x0a, "k") + field(0x12, pair)));
    construct();
    // Patch and value are in effect after construction, before any request is made. The event
    // about them follows with pass().
    EXPECT_EQ(read("a.txt"), "patched");
    EXPECT_EQ(defaults->getIntegerForKey("key"), 7);
    pass();
    // Of the three recorded patches only "ui" is reported. The one without a path is passed over,
    // and the one that points outside the data folder must not lead to that folder being deleted.
    EXPECT_THAT(events, ElementsAre("HotUpdateComplete ui:3 k"));
    EXPECT_EQ(read(foreign + "/file"), "safe");
}

TEST_F(HotUpdates, aBadAnswerEndsInAnError)
{
    http().answerInstead("/hot-update/OnStart", { .status = 500, .body = "busy" });
    start();
    // The request is made once and repeated twice. The fixture sets the delay between attempts to
    // 0, so the test does not wait.
    EXPECT_EQ(http().takeRequests().size(), 3U);
    EXPECT_EQ(run.lasterrormsg(), "请求失败: 500 body: busy");
    // Valid JSON followed by 17 MiB of spaces, so nothing but its unpacked size can cause the
    // failure.
    const std::string endless = tarvik::gzip("{}" + std::string(17 << 20, ' '));
    for (const backend::Answer& answer :
        { backend::Answer { .body = "<html>" }, { .body = endless, .headers = { { "Content-Encoding", "gzip" } } } }) {
        http().answerInstead("/hot-update/OnStart", answer);
        start();
        EXPECT_EQ(run.stage(), Error);
        EXPECT_FALSE(summary.success);
    }
    // A run that fails before any patch is known reports no event, unlike the failure of a patch.
    EXPECT_THAT(events, IsEmpty());
}

TEST_F(HotUpdates, onlyAnUpgradeRequestWithContentIsPassedOn)
{
    std::vector<AskForUpdateConfig> asked;
    // An empty object and a bare number must not reach the listener.
    for (const char* upgrade : { "{}", "1", R"({"is_force":true,"url":"store"})" }) {
        offer(std::string(R"({"ask_upgrade_config":)") + upgrade + '}');
        construct();
        // Has to be added before pass(), during which the answer arrives.
        controller->onAskUpgradeTrigger.append([&](const AskForUpdateConfig& config) { asked.push_back(config); });
        pass();
    }
    ASSERT_EQ(asked.size(), 1U);
    EXPECT_TRUE(asked[0].isForce && asked[0].url == "store");
}

TEST_F(HotUpdates, aReturnAsksAgainAfterTwentyMinutes)
{
    start();
    http().takeRequests();
    // The seconds count from the start time. At 1199 nothing is asked and at 1200 one request goes
    // out; a clock that was set back by 5000 seconds causes none.
    for (const auto& [seconds, requests] : { std::pair(-5000, 0U), { 1199, 0U }, { 1200, 1U } }) {
        os::clock::freeze(startTime + seconds);
        controller->onResume();
        pass();
        EXPECT_EQ(http().takeRequests().size(), requests) << seconds;
    }
}

TEST_F(HotUpdates, withoutAHostNothingHappens)
{
    // An empty host switches the update off so completely that not even the data folder is
    // created, and the stage never leaves its initial value.
    construct("");
    controller->onResume();
    controller->forceUpdate();
    pass();
    controller = nullptr;
    EXPECT_FALSE(fs::exists(dataDir));
    EXPECT_EQ(run.stage(), Waiting);
}

TEST_F(HotUpdates, closingInterruptsAWaitAndATransfer)
{
    os::Errand::setOrdered(false);
    // The first answer leaves the controller waiting 60 seconds for its next attempt, the second
    // leaves it in a transfer that never delivers.
    for (const backend::Answer& answer : { backend::Answer { .status = 500 }, { .form = backend::Answer::Form::Silence } }) {
        http().answerInstead("/hot-update/OnStart", answer);
        construct("https://update.invalid", 60);
        pass();
        // Closing is meant to hit a run in progress, so the test waits until the request has
        // reached the server.
        while (http().takeRequests().empty())
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        // While one run is under way, another cannot be started.
        EXPECT_FALSE(controller->startHotUpdate());
        const auto before = std::chrono::steady_clock::now();
        controller = nullptr;
        // Destroying the controller has to end the wait or the transfer. Sitting it out would take
        // about a minute, far more than the five seconds allowed.
        EXPECT_LT(std::chrono::steady_clock::now() - before, std::chrono::seconds(5));
    }
}

}
}
