/*
 * Takes the reports of one edit box, keeps the text in inputText and calls the owner back. Each
 * change is cut to the length first and then, for names, filtered in the box. The stored text
 * stays unfiltered until getQuaInputText is called, so the verdict can still see what was wrong
 * with it and should be asked for first. The link to the box is weak, and bind and the destructor
 * both release it.
 */
#include "src/guild/input/social_edit_box_delegate.h"

#include "platform/base/unicode.h"
#include "src/guild/core/dorl_func.h"
#include "src/guild/input/sensitive_words.h"

namespace guild {

namespace {

constexpr int fieldFontSize = 24; // In the points of a phone's own text fields, each of which is two of the scenes' points.
constexpr int scenePointsPerFieldPoint = 2;

bool isAlphanumeric(char byte)
{
    return ('0' <= byte && byte <= '9') || ('A' <= byte && byte <= 'Z') || ('a' <= byte && byte <= 'z');
}

// Keeps letters, digits and one space after each word.
std::string wordsOf(const std::string& text)
{
    // For example, "  Ab  c! " becomes "Ab c ": no leading or double space, but one may remain at
    // the end.
    std::string kept;
    for (const char byte : text) {
        if (isAlphanumeric(byte) || (byte == ' ' && !kept.empty() && kept.back() != ' '))
            kept += byte;
    }
    return kept;
}

std::string finishedWordsOf(const std::string& text)
{
    std::string kept = wordsOf(text);
    // Removing one space is enough, because wordsOf never leaves two in a row.
    if (kept.ends_with(' '))
        kept.pop_back();
    return kept;
}

}

void SocialEditBoxDelegate::bind(vestra::Node* field, const TextFieldRules& rules)
{
    // Releases the earlier box, which would otherwise go on reporting to this filter.
    unbind();
    minLength = rules.minLength;
    maxLength = rules.maxLength;
    checkLength = true;
    checkLetters = rules.checkLetters;
    isEditing = false;
    // Without a new callback, the one set earlier stays in force.
    if (rules.onOtherKey)
        onHaveOtherKey = rules.onOtherKey;
    // The handlers hold their own copies of the scene and the function names, as the rules may be
    // gone when they run.
    if (const auto scene = kivutils::ScriptScene::of(rules.hintScene.node())) {
        onBegin = [scene, function = rules.hideHint] { scene.run(function); };
        onBlank = [scene, function = rules.showHint] { scene.run(function); };
    }

    auto* box = dynamic_cast<vestra::EditBox*>(field);
    boundBox = box ? box : DorlFunc::findEditBoxInChildren(field);
    // The rules are already in force here, so setText and verdict work even without a box.
    if (!boundBox)
        return;
    boundBox->setFontSize(fieldFontSize * scenePointsPerFieldPoint);
    boundBox->setPlaceholderFontSize(fieldFontSize * scenePointsPerFieldPoint);
    boundBox->setDelegate(this);
}

void SocialEditBoxDelegate::unbind()
{
    // Another filter may have taken over the box since, and its link must not be cut.
    if (boundBox && boundBox->getDelegate() == this)
        boundBox->setDelegate(nullptr);
}

void SocialEditBoxDelegate::setText(const std::string& text)
{
    // Stored as given: cutting waits for the next change in the box or for getQuaInputText.
    inputText = text;
    if (boundBox)
        boundBox->setText(text);
}

TextVerdict SocialEditBoxDelegate::verdict() const
{
    if (isTooShort())
        return TextVerdict::tooShort;
    if (checkSensitiveWords(inputText))
        return TextVerdict::sensitive;
    // An empty text gets this far only if minLength is 0 or less, and then counts as
    // otherCharacters when letters are checked.
    return checkLetters && haveOtherWord() ? TextVerdict::otherCharacters : TextVerdict::fine;
}

std::string SocialEditBoxDelegate::getQuaInputText()
{
    // Cut first, then filtered, which can only shorten the text further. With a maxLength of 4,
    // "abc def" becomes "abc " and then "abc".
    if (isTooLong())
        inputText = os::cutToWholeCharacters(inputText, maxLength);
    if (checkLetters)
        inputText = finishedWordsOf(inputText);
    return inputText;
}

bool SocialEditBoxDelegate::haveOtherWord() const { return inputText.empty() || inputText != finishedWordsOf(inputText); }

bool SocialEditBoxDelegate::checkSensitiveWords(const std::string& text) { return SensitiveWords::getInstance()->occurIn(text); }

void SocialEditBoxDelegate::initSensi() { SensitiveWords::getInstance(); }

// --- What the edit box reports ----------------------------------------------------------------------------------------

void SocialEditBoxDelegate::editBoxEditingDidBegin(vestra::EditBox*)
{
    // However often the box reports a beginning, onBegin runs once until the editing has ended.
    if (!std::exchange(isEditing, true))
        onBegin();
}

void SocialEditBoxDelegate::editBoxEditingDidEnd(vestra::EditBox*)
{
    isEditing = false;
    // These checks don't exclude each other: an empty text with a minLength of 3 sets off both
    // onBlank and onLessThanMin. onEnd comes last in any case.
    if (inputText.empty())
        onBlank();
    if (checkLength && isTooShort())
        onLessThanMin();
    if (isTooLong())
        onMoreThanMax();
    onEnd();
}

void SocialEditBoxDelegate::editBoxTextChanged(vestra::EditBox* box, const std::string& text)
{
    // A line break counts as the end of the input, so it is turned into an end and a return.
    if (text.find_first_of("\r\n") != std::string::npos) {
        box->setText(inputText); // With the line break left in the box, nothing typed after it would ever be taken.
        editBoxEditingDidEnd(box);
        editBoxReturn(box);
        return;
    }
    inputText = text;
    cutInBox(box);
    // A lone space may stay. The filter would empty the box and report a wrong key.
    if (!needsFiltering() || inputText == " ")
        return;
    // "ab!" becomes "ab" and is reported. "ab " also differs from its finished form, but keeps its
    // space without a notice.
    const std::string words = wordsOf(inputText);
    box->setText(words);
    if (!words.ends_with(' ')) // The player is between two words.
        onHaveOtherKey();
}

void SocialEditBoxDelegate::editBoxReturn(vestra::EditBox* box)
{
    isEditing = false;
    cutInBox(box);
    if (needsFiltering()) {
        box->setText(finishedWordsOf(inputText));
        onHaveOtherKey();
    }
    onReturn();
}

void SocialEditBoxDelegate::cutInBox(vestra::EditBox* box)
{
    if (!isTooLong())
        return;
    // The limit is in bytes and no character is split: with 15, six characters of three bytes each
    // (18) are cut to five.
    inputText = os::cutToWholeCharacters(inputText, maxLength);
    box->setText(inputText);
    onMoreThanMax();
}

}
