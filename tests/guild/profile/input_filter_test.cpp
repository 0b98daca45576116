/*
 * Checks how typed text is held to the permitted characters and length, and how unwanted words are
 * found. The fixture binds a filter to an edit box and lets each callback append its name to one
 * string, which thus shows what fired and in what order. change() empties that string first, so it
 * tells of the latest change only.
 */
#include "src/guild/input/sensitive_words.h"
#include "src/guild/input/social_edit_box_delegate.h"
#include "tests/support/stage.h"

namespace {

using namespace guild;

class InputFilter : public Stage {
protected:
    void SetUp() override
    {
        Stage::SetUp();
        box = vestra::EditBox::create({ 300, 60 }, nullptr);
        filter.bind(box, { .checkLetters = true, .onOtherKey = note("other ") });
        filter.onBegin = note("begin ");
        filter.onBlank = note("blank ");
        filter.onLessThanMin = note("short ");
        filter.onMoreThanMax = note("long ");
        filter.onEnd = note("end ");
        filter.onReturn = note("return ");
    }

    std::function<void()> note(const char* event)
    {
        // Keeps the bare pointer, which is fine for the string literals passed here, as they last
        // as long as the program.
        return [this, event] { events += event; };
    }

    void change(const std::string& text)
    {
        events.clear();
        box->setText(text);
        filter.editBoxTextChanged(box, text);
    }

    vestra::RefPtr<vestra::EditBox> box;
    SocialEditBoxDelegate filter;
    std::string events;
};

TEST_F(InputFilter, holdsANameToWordsOfLettersAndDigits)
{
    // Shown and sent text differ by a trailing space, which stays in the box for the next word.
    // Cutting comes before filtering: "ab!defghijklmnopq" is cut to 15 characters and then loses
    // the "!", leaving 14.
    const struct {
        std::string typed, shown, events, sent;
    } cases[] = {
        { "Ab 12", "Ab 12", "", "Ab 12" },
        { "ab!", "ab", "other ", "ab" },
        { "word ", "word ", "", "word" },
        { "word  ", "word ", "", "word" },
        { "two  words", "two words", "other ", "two words" },
        { " lead", "lead", "other ", "lead" },
        { " ", " ", "", "" },
        { "小雨ليلى", "", "other ", "" },
        { "a🦊%s'\"b", "asb", "other ", "asb" },
        { "abcdefghijklmnopq", "abcdefghijklmno", "long ", "abcdefghijklmno" },
        { "ab!defghijklmnopq", "abdefghijklmno", "long other ", "abdefghijklmno" },
    };
    for (const auto& expected : cases) {
        SCOPED_TRACE(expected.typed);
        change(expected.typed);
        EXPECT_EQ(box->getText(), expected.shown);
        EXPECT_EQ(events, expected.events);
        EXPECT_EQ(filter.getQuaInputText(), expected.sent);
    }
}

TEST_F(InputFilter, cutsFreeTextAfterAWholeCharacter)
{
    filter.checkLetters = false;
    // The limit of 15 counts bytes: "a" and four characters of three bytes make 13, and a fifth
    // would make 16. Likewise three foxes take 12 bytes and four would take 16.
    change("a一二三四五");
    EXPECT_EQ(box->getText(), "a一二三四");
    change("🦊🦊🦊🦊");
    EXPECT_EQ(filter.getQuaInputText(), "🦊🦊🦊");
}

TEST_F(InputFilter, aLineBreakEndsEditingAndIsNotKept)
{
    change("abc");
    change("abc\ndef");
    EXPECT_EQ(events, "end return ");
    // The line break counts as the return key, and what follows it is dropped as well.
    EXPECT_EQ(filter.inputText, "abc");
    EXPECT_EQ(box->getText(), "abc");
}

TEST_F(InputFilter, tellsTheCourseOfEditing)
{
    filter.editBoxEditingDidBegin(box);
    filter.editBoxEditingDidBegin(box);
    filter.editBoxEditingDidEnd(box);
    // Beginning twice is reported once. Ending with an empty box reports it as blank and also as
    // too short.
    EXPECT_EQ(events, "begin blank short end ");

    change("word ");
    filter.editBoxReturn(box);
    EXPECT_EQ(events, "other return ");
    // On return the trailing space goes from the box too, and its removal is reported as "other".
    EXPECT_EQ(box->getText(), "word");
}

TEST_F(InputFilter, leavesABoxThatOutlivesIt)
{
    // The temporary filter is gone after this statement and must have detached itself, or the box
    // would keep a dangling pointer.
    SocialEditBoxDelegate().bind(box, {});
    EXPECT_EQ(box->getDelegate(), nullptr);
}

TEST(SensitiveWordList, findsPatternsInAnyCaseAndAcrossWhiteSpace)
{
    // "(broken" is not a valid regular expression: it must neither throw nor match, and the
    // patterns after it must still work. "gru+mp" allows repeated "u", as in "G r\tUUmPy" once
    // case and white space are ignored.
    const SensitiveWords words({ "(broken", "gru+mp", "笨蛋" });
    EXPECT_TRUE(words.occurIn("So G r\tUUmPy"));
    EXPECT_TRUE(words.occurIn("大笨 蛋"));
    EXPECT_FALSE(words.occurIn("(broken grape"));
}

}
