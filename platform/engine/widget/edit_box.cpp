/*
 * Edits one line of text inside a widget. A tap opens the keyboard, which makes the box the view's
 * text receiver, listens for taps elsewhere and starts the cursor blinking. Typed input arrives
 * through insertText(), deleteBackward() and returnPressed(), and changes reach the delegate
 * through changeText(). showText() rebuilds both labels from the stored text, so whatever alters
 * text, size or fonts must call it. stopInput() undoes the opening, and each way out of editing
 * goes through it.
 */
#include "platform/engine/widget/edit_box.h"

#include "platform/base/unicode.h"
#include "platform/engine/input/event_dispatcher.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/scene/gl_view.h"
#include "platform/engine/text/bidi.h"

namespace vestra {

namespace {

constexpr int defaultFontSize = 18;
constexpr float padding = 5; // between the border and the text
constexpr const char* cursorKey = "EditBox::cursor";

}

EditBox* EditBox::create(const Size& size, Scale9Sprite* background)
{
    auto* box = new EditBox;
    // Handed to the pool before init(), so a box that fails is still freed.
    box->autorelease();
    if (!box->Widget::init())
        return nullptr;
    box->initInput(size);
    box->setBackground(background);
    return box;
}

// The view, the dispatcher's listener and the blinking all refer to this box and must not outlive
// it.
EditBox::~EditBox() { stopInput(); }

void EditBox::initInput(const Size& size)
{
    ignoreContentAdaptWithSize(false);
    // Both labels come before the size is set, because showText() tests the first one but uses
    // both.
    label = Label::create("", "", defaultFontSize);
    placeholder = Label::create("", "", defaultFontSize);
    placeholder->setTextColor({ 160, 160, 160, 255 });
    addProtectedChild(label, 0);
    addProtectedChild(placeholder, 0);
    setContentSize(size);
    setTouchEnabled(true);
    setClickListener([this](Ref*) { openKeyboard(); });
}

void EditBox::setBackground(Scale9Sprite* sprite)
{
    // Holds the sprite during the removal, so the current background can be passed again.
    const RefPtr<Scale9Sprite> next = sprite;
    if (background)
        removeProtectedChild(background);
    background = next;
    if (background) {
        background->setAnchorPoint({ 0.5f, 0.5f });
        addProtectedChild(background, -1);
    }
    onSizeChanged();
}

void EditBox::onSizeChanged()
{
    Widget::onSizeChanged();
    if (background) {
        const Size& size = getContentSize();
        background->setPosition(size.width / 2, size.height / 2);
        background->setContentSize(size);
    }
    showText();
}

// --- Text -------------------------------------------------------------------------------------------------------------

void EditBox::setText(const std::string& newText)
{
    text = newText;
    showText();
}

void EditBox::setPlaceHolder(const std::string& newText)
{
    placeholderText = newText;
    showText();
}

void EditBox::setFontName(const std::string& name)
{
    label->setSystemFontName(name);
    showText();
}

void EditBox::setFontSize(int size)
{
    label->setSystemFontSize(static_cast<float>(size));
    showText();
}

// A colour does not change the width, so no new fitting is needed.
void EditBox::setFontColor(const Color4B& color) { label->setTextColor(color); }

void EditBox::setPlaceholderFontName(const std::string& name)
{
    placeholder->setSystemFontName(name);
    showText();
}

void EditBox::setPlaceholderFontSize(int size)
{
    placeholder->setSystemFontSize(static_cast<float>(size));
    showText();
}

void EditBox::setPlaceholderFontColor(const Color4B& color) { placeholder->setTextColor(color); }

void EditBox::setTextHorizontalAlignment(int newAlignment)
{
    alignment = newAlignment;
    showText();
}

void EditBox::setInputFlag(int flag)
{
    password = flag == 0;
    showText();
}

// What is being typed stands at the end: as much of it as fits, and one character at least.
void EditBox::showEnd(std::u32string_view shown)
{
    // Trying a start also writes that text to the label, so the last call decides what is seen. A
    // box 200 wide leaves 190 for it.
    const auto fitsFrom = [&](size_t start) {
        label->setString(os::toUtf8(shown.substr(start)));
        return label->getContentSize().width <= getContentSize().width - 2 * padding;
    };
    if (fitsFrom(0) || shown.empty())
        return;
    // Halves the range between a start that is too wide and one taken as good. With ten characters
    // of which four fit, it tries 4, 6 and 5 and settles on 6. The last character is never tested
    // here, which is why it shows even in a box too narrow for it.
    size_t tooMuch = 0, start = shown.size() - 1;
    while (start - tooMuch > 1) {
        const size_t middle = tooMuch + (start - tooMuch) / 2;
        (fitsFrom(middle) ? start : tooMuch) = middle;
    }
    // The last try may have been one that was too wide, as 5 is in that case, so the label is set
    // once more.
    fitsFrom(start);
}

void EditBox::showText()
{
    // The size can change before initInput() has made the labels.
    if (!label)
        return;
    const Size& size = getContentSize();
    std::u32string shown = os::toCodePoints(text);
    // One dot for each code point, in a copy; the stored text stays as typed.
    if (password)
        shown.assign(shown.size(), U'•');
    for (char32_t& character : shown) {
        if (character == U'\n' || character == U'\r')
            character = U' ';
    }
    // Added after the dots, so that the cursor is not masked, and before fitting, so that it has
    // room.
    if (cursorShown)
        shown += U'|';
    showEnd(shown);
    placeholder->setString(placeholderText);
    placeholder->setVisible(text.empty() && !editing);

    for (const auto& line : { label, placeholder }) {
        // Alignments 0, 1 and 2 become 0, 0.5 and 1, mirrored for right-to-left text. In a box 200
        // wide these shares lie at 5, 100 and 195. The anchor uses the same share, so the text's
        // own edge or middle stands there. Each label is judged by its own string, so text and
        // placeholder may lie on opposite sides.
        const float fromLeft = static_cast<float>(alignment) / 2;
        const float share = beginsRightToLeft(os::toCodePoints(line->getString())) ? 1 - fromLeft : fromLeft;
        line->setAnchorPoint({ share, 0.5f });
        line->setPosition(padding + (size.width - 2 * padding) * share, size.height / 2);
    }
}

// --- Editing ----------------------------------------------------------------------------------------------------------

void EditBox::openKeyboard()
{
    // A second opening would add another listener and lose hold of the first.
    if (editing)
        return;
    editing = true;
    if (GLView* view = Director::getInstance()->getGLView())
        view->setTextInputReceiver(this);
    elsewhere = TouchListener::create();
    elsewhere->onTouchBegan = [this](Touch* touch, Event*) {
        if (!isInside(touch))
            closeKeyboard();
        // The touch is not claimed, inside or outside the box.
        return false;
    };
    Director::getInstance()->getEventDispatcher()->addListener(elsewhere, -1);
    schedule(
        [this](float) {
            cursorShown = !cursorShown;
            showText();
        },
        0.5f, cursorKey);
    // Shows the cursor at once instead of after the first half second.
    cursorShown = true;
    showText();
    if (delegate)
        delegate->editBoxEditingDidBegin(this);
}

void EditBox::closeKeyboard() { endEditing(EditBoxDelegate::Left); }

void EditBox::onExit()
{
    stopInput(); // the delegate may be gone already, so it is not told
    Widget::onExit();
}

void EditBox::stopInput()
{
    // Reads and clears the flag in one step, so leaving the scene and then being destroyed cleans
    // up just once.
    if (!std::exchange(editing, false))
        return;
    GLView* view = Director::getInstance()->getGLView();
    // Another box may have become the receiver since, and must keep it.
    if (view && view->getTextInputReceiver() == this)
        view->setTextInputReceiver(nullptr);
    Director::getInstance()->getEventDispatcher()->removeEventListener(elsewhere);
    elsewhere = nullptr;
    unschedule(cursorKey);
    cursorShown = false;
}

void EditBox::endEditing(EditBoxDelegate::EndAction action)
{
    if (!editing)
        return;
    // The delegate may release the box in one of the calls below.
    const RefPtr<EditBox> alive = this;
    stopInput();
    showText();
    if (delegate)
        delegate->editBoxEditingDidEnd(this);
    // Asked again before each call, since the one before may have cleared or replaced the
    // delegate.
    if (delegate)
        delegate->editBoxEditingDidEndWithAction(this, action);
    if (delegate && action == EditBoxDelegate::Return)
        delegate->editBoxReturn(this);
}

void EditBox::insertText(const std::string& typed)
{
    // Counted in code points, not bytes. With a limit of 5, typing "defg" after "abc" leaves
    // "abcde".
    std::u32string characters = os::toCodePoints(text + typed);
    if (maxLength > 0 && characters.size() > static_cast<size_t>(maxLength))
        characters.resize(static_cast<size_t>(maxLength));
    changeText(os::toUtf8(characters));
}

void EditBox::deleteBackward()
{
    // Decoded first, so that a character of several bytes goes as a whole.
    std::u32string characters = os::toCodePoints(text);
    if (!characters.empty())
        characters.pop_back();
    changeText(os::toUtf8(characters));
}

void EditBox::returnPressed() { endEditing(EditBoxDelegate::Return); }

void EditBox::changeText(const std::string& newText)
{
    // Typing into a full box or deleting from an empty one ends here, and the delegate hears
    // nothing.
    if (newText == text)
        return;
    const RefPtr<EditBox> alive = this;
    setText(newText);
    if (delegate)
        delegate->editBoxTextChanged(this, newText);
}

}
