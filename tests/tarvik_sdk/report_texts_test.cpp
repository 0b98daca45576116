// The codec and the text functions, which need no installation.

#include "src/tarvik_sdk/core/tarvik_tool.h"
#include "src/tarvik_sdk/report/game_tool_net.h"
#include "src/tarvik_sdk/report/referrer.h"
#include "src/tarvik_sdk/report/report_utils.h"
#include "src/tarvik_sdk/tools/payload_codec.h"
#include "tests/engine/temporary_folder.h"

#include <ctime>
#include <gtest/gtest.h>

namespace {

using Texts = std::vector<std::string>;

// A round trip would still succeed if encoder and decoder changed together; a fixed payload does
// not.
TEST(PayloadCodec, readsWhatAnotherImplementationWrote)
{
    EXPECT_EQ(tarvik::decodePayload("Q4HIsAAAAAAQCA6AWtje55Q5mVKo05ffvQsvZ7qRRADDQf_QgAAAA"), R"({"瓶":"🍾?>"})");
}

TEST(PayloadCodec, bothFrontsWriteOneFormat)
{
    TarvikTool tool;
    // Steps of 7 run through all remainders of a division by three, and so through the cases of
    // base64 padding.
    for (int length = 0; length < 300; length += 7) {
        const std::string text = tool.randomString(length);
        const std::string payload = tool.encrypt(text);
        // Base64 makes four characters of every three bytes begun: 20 bytes give 22 / 3 * 4 = 28.
        const size_t base64Length = (tarvik::gzip(text).size() + 2) / 3 * 4;
        // The payload has one more character for every ten begun: 28 becomes 28 + 37 / 10 = 31.
        EXPECT_EQ(payload.size(), base64Length + (base64Length + 9) / 10);
        EXPECT_EQ(payload.find_first_of("+/"), payload.npos);
        EXPECT_EQ(GameToolNet::decrypt(payload), text);
        EXPECT_EQ(tool.decrypt(GameToolNet::encrypt(text)), text);
        EXPECT_EQ(tool.decompress(tool.compress(text)), text);
    }
    // The length is given, so the zero byte does go in, but the decoded text ends before it.
    EXPECT_EQ(tool.decrypt(tool.encrypt(std::string("a\0b", 3))), "a");
}

TEST(PayloadCodec, whatIsCutShortDecodesToNothing)
{
    const std::string payload = tarvik::encodePayload("some report");
    // Tries every shorter length, the empty text included.
    for (size_t length = 0; length < payload.size(); ++length)
        EXPECT_EQ(tarvik::decodePayload(payload.substr(0, length)), "") << length;

    const std::string packed = GameToolNet::gzip("some report");
    // One byte longer than the text's eleven and zeroed, so the text is terminated for the
    // comparison below.
    char buffer[12] {};
    // Four bytes cannot hold the text, and the result must differ from the 1 of a success.
    EXPECT_NE(gzDecompress(packed.data(), packed.size(), buffer, 4), 1);
    EXPECT_EQ(gzDecompress(packed.data(), packed.size(), buffer, 11), 1);
    EXPECT_STREQ(buffer, "some report");
}

TEST(GzipInPieces, compressesOnlyWhatTheLastTextDidNotHave)
{
    std::string history;
    // Gives about 1.09 million digits, enough for the packing time to be measurable.
    for (int number = 0; number < 200'000; ++number)
        history += std::to_string(number);
    tarvik::GzipInPieces packer;
    // Takes exactly three pieces. It measures processor time, so waiting for other programs does
    // not count, and the check by unzipping falls outside the measured span.
    const auto processorTimeOf = [&packer](const Texts& pieces) {
        const std::clock_t start = std::clock();
        const std::string packed = packer.pack(pieces);
        const std::clock_t duration = std::clock() - start;
        EXPECT_EQ(tarvik::unzip(packed), pieces[0] + pieces[1] + pieces[2]);
        return duration;
    };
    const std::clock_t first = processorTimeOf({ "", history, "today" });
    EXPECT_LT(processorTimeOf({ "later", history, "" }), first / 4);
    // The long piece has moved to the first place and must still be cheap, so its work may not be
    // tied to a position.
    EXPECT_LT(processorTimeOf({ history, "", "tomorrow" }), first / 4);
}

TEST(ReportUtils, splitsReplacesAndFormats)
{
    EXPECT_EQ(split1(",a;;b,", ",;"), (Texts { "", "a", "", "b", "" }));
    EXPECT_EQ(split1("", ","), Texts { "" });
    EXPECT_EQ(split1("abc", ""), Texts { "abc" });
    // Inserted text is not searched again, or this replacement would never end.
    EXPECT_EQ(GTReplace("aa", "a", "aa"), "aaaa");
    EXPECT_EQ(GTReplace("aaaaa", "aa", "b"), "bba");
    EXPECT_EQ(GTReplace("a", "", "b"), "a");
    // Here the search does start over: removing the middle "ab" leaves another "ab", which goes
    // too.
    EXPECT_EQ(deleteSubString("aabb", "ab"), "");
    EXPECT_EQ(deleteSubString("a", ""), "a");
    // Longer results are cut at 100 * 1024 - 1 characters.
    EXPECT_EQ(GTFormat("%s", std::string(200'000, 'x').c_str()).size(), 102'399);
    // 31 + 28 days, as 1900 was no leap year.
    EXPECT_EQ(daysTo19000101(1900, 3), 59);
    EXPECT_EQ(daysTo19000101(1900, 14), 395);
}

TEST(ReportUtils, aFileHoldsOneLineAndAFailureIsTold)
{
    const TemporaryFolder folder;
    const std::string path = folder.writable() + "report";
    TemporaryFolder::write(path, "old\nlines\n");
    EXPECT_EQ(readFileWithPath(path), "oldlines");
    // Despite its name the function replaces the content, as the next read shows.
    EXPECT_EQ(write_string_to_file_append(path, "x"), 0);
    EXPECT_EQ(readFileWithPath(path), "x");
    // A file cannot serve as a folder, so opening this path fails.
    EXPECT_NE(write_string_to_file_append(path + "/below a file", "x"), 0);
}

TEST(Referrer, theFirstRuleThatFitsNamesTheChannel)
{
    const std::string link = adsource::adDeepLinkPrefix;
    // A key is also found inside a longer word, as in "xutm_source". An empty utm_source ends the
    // search although a gclid follows. The deep link counts only at the very start: a leading
    // space is enough to lose it.
    const std::pair<std::string, const char*> cases[] = {
        { "utm_source=google-play&utm_medium=organic", "google-play" },
        { "xutm_source=inside", "inside" },
        { "utm_source=&gclid=1", "" },
        { "gclid=1&utm_medium=cpc", "gclid" },
        { "adsplayload=CAE&mat_click_id=1", "mat_click_id" },
        { "adsplayload=CAB", "" },
        { link + "?mat_click_id=1", "facebook" },
        { " " + link, "" },
    };
    for (const auto& [referrer, channel] : cases)
        EXPECT_EQ(adsource::parseGoogleReferrerApi(referrer), channel) << referrer;
}

TEST(Referrer, aDeepLinkHasTwoForms)
{
    const auto parse = [](const std::string& referrer) {
        // Values that no parser would give, so an output that was left untouched can be told from
        // one that was set.
        std::string from = "?", creative = "?", country = "?", campaign = "?", deeplink = "?";
        float price = -1;
        adsource::parseFacebookApiReferrer(referrer, from, creative, country, price, campaign, deeplink);
        return Texts { from, creative, country, GTFormat("%g", price), campaign, deeplink };
    };
    // In this form the price comes from "price", where "abc" reads as 0. Adding creative_name
    // switches to the other form: the price is then the ecpm of 2.5, the creative is "c" and the
    // link itself is handed out.
    const std::string old
        = adsource::adDeepLinkPrefix + std::string("?pid=p&video=v&country=US&price=abc&ecpm=2.5&campaign_id=7");
    EXPECT_EQ(parse(old), (Texts { "p", "v", "US", "0", "7", "?" }));
    EXPECT_EQ(parse(old + "&creative_name=c"), (Texts { "p", "c", "US", "2.5", "7", old + "&creative_name=c" }));
    EXPECT_EQ(parse("pid=p"), (Texts { "?", "?", "?", "-1", "?", "?" }));
}

}
