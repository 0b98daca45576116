/*
 * Builds an edit box on the owner and ties three things to it: a delegate that passes on changes
 * and stores the text on return, a timer that refits the box and runs the tick, and the text
 * stored earlier. The storage key comes from the position, so moving an input to another whole
 * percent makes it start afresh.
 */
#include "src/debug/overlay/compo_debug_input.h"

#include "platform/engine/file/user_defaults.h"
#include "platform/engine/object/log.h"
#include "src/debug/overlay/placing.h"
#include "src/zaroz/tools/control_looks.h"

namespace zaroz::libdebug {

using namespace vestra;

namespace {

// The edit box owns it as its user object.
struct LibEditBoxDelegate : Ref, EditBoxDelegate {
    void editBoxTextChanged(EditBox* box, const std::string& text) override
    {
        if (onTextChanged)
            onTextChanged(box, text);
    }
    void editBoxReturn(EditBox* box) override { UserDefaults::getInstance()->setStringForKey(key, box->getText()); }

    CompoDebugInput::Changed onTextChanged;
    std::string key;
};

// Measures with a label whose font is 10 larger than the input's, for instance 60 for 50, which
// leaves some room. A space stands in for empty text so that the box keeps a line's height.
Size inputSizeFor(const std::string& text, int fontSize, int width)
{
    Label* label = Label::create();
    label->setSystemFontSize(fontSize + 10);
    label->setDimensions(width, 0);
    label->setString(text.empty() ? " " : text);
    return label->getContentSize();
}

}

EditBox* CompoDebugInput::addDebugInput(
    Vec2 percent, Vec2 anchor, const std::string& text, const Tick& tick, const Changed& changed, int fontSize, int width)
{
    constexpr int alignedRight = 2;
    const Size area = getOwner()->getContentSize();
    EditBox* box = EditBox::create(
        inputSizeFor(text, fontSize, width), Scale9Sprite::createWithSpriteFrame(looks::getSpriteFrameU(looks::grey)));
    box->setAnchorPoint(anchor);
    box->setPosition(area.width * percent.x / 100, area.height * percent.y / 100);
    box->setFontColor({ 255, 0, 0, 255 });
    box->setFontSize(fontSize);
    box->setPlaceHolder(text);
    box->setPlaceholderFontColor({ 0, 0, 0, 255 });
    box->setPlaceholderFontSize(fontSize);
    box->setTextHorizontalAlignment(alignedRight);
    getOwner()->addChild(box, topmost - 1);

    const auto delegate = makeRef<LibEditBoxDelegate>();
    delegate->onTextChanged = changed;
    // The casts cut fractions off: 12.7 and 40 end the key in "_12_40". Changing the prefix would
    // orphan texts already stored.
    delegate->key = format("2024_12_19_14_33_%s_%d_%d", Name, static_cast<int>(percent.x), static_cast<int>(percent.y));
    box->setUserObject(delegate);
    box->setDelegate(delegate);

    // The timer belongs to the box, so the captured bare pointer is used while the box exists;
    // text and tick are captured as copies.
    const auto refresh = [=](float) {
        // An empty box is measured by its placeholder, which is what it shows then.
        const Size size = inputSizeFor(box->getText().empty() ? text : box->getText(), fontSize, width);
        if (size != box->getContentSize())
            box->setContentSize(size);
        if (tick)
            tick(box);
    };
    box->schedule(refresh, 0.1f, "addDebugInput");
    // Fits the box without waiting for the timer. The first tick therefore runs before the stored
    // text is set, and the size for that text follows with the next refresh.
    refresh(0);
    box->setText(UserDefaults::getInstance()->getStringForKey(delegate->key, text));
    return box;
}

}
