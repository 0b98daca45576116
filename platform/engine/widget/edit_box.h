// A line of text that the player types.
#pragma once

#include "platform/engine/draw/scale9_sprite.h"
#include "platform/engine/input/text_input.h"
#include "platform/engine/text/label.h"
#include "platform/engine/widget/widget.h"

namespace vestra {

class EditBox;

class EditBoxDelegate {
public:
    enum EndAction { Left = 0, Return = 1 };
    virtual ~EditBoxDelegate() = default;
    virtual void editBoxEditingDidBegin(EditBox*) { }
    virtual void editBoxEditingDidEnd(EditBox*) { }
    virtual void editBoxTextChanged(EditBox* box, const std::string& text) = 0; // by the player, not by setText()
    virtual void editBoxReturn(EditBox* box) = 0;
    virtual void editBoxEditingDidEndWithAction(EditBox*, EndAction) { }
};

class EditBox : public Widget, public TextInputReceiver {
public:
    static EditBox* create(const Size& size, Scale9Sprite* background);
    ~EditBox() override;

    void setText(const std::string& newText); // UTF-8
    const std::string& getText() const { return text; }
    void setPlaceHolder(const std::string& newText); // shown while there is no text
    const std::string& getPlaceHolder() const { return placeholderText; }

    void setFontName(const std::string& name);
    void setFontSize(int size);
    void setFontColor(const Color4B& color);
    void setPlaceholderFontName(const std::string& name);
    void setPlaceholderFontSize(int size);
    void setPlaceholderFontColor(const Color4B& color);
    void setTextHorizontalAlignment(int alignment); // 0 left, 1 centre, 2 right

    void setInputMode(int mode) { inputMode = mode; } // 0: any text
    int getInputMode() const { return inputMode; }
    void setInputFlag(int flag); // 0: a password, shown as dots
    void setMaxLength(int characters) { maxLength = characters; } // below 1: any
    int getMaxLength() const { return maxLength; }

    void setDelegate(EditBoxDelegate* newDelegate) { delegate = newDelegate; } // not owned
    EditBoxDelegate* getDelegate() const { return delegate; }

    void openKeyboard();
    void closeKeyboard();
    bool isEditing() const { return editing; }

    void onExit() override;

protected:
    void initInput(const Size& size); // the text and the tap; the background is the caller's
    void setBackground(Scale9Sprite* sprite); // null: none
    void onSizeChanged() override;

    RefPtr<Scale9Sprite> background;

private:
    void insertText(const std::string& typed) override;
    void deleteBackward() override;
    void returnPressed() override;
    void changeText(const std::string& newText);
    void endEditing(EditBoxDelegate::EndAction action);
    void stopInput();
    void showText();
    void showEnd(std::u32string_view shown);

    RefPtr<Label> label, placeholder;
    RefPtr<TouchListener> elsewhere; // Ends the editing when the player taps outside the box.
    EditBoxDelegate* delegate = nullptr;
    std::string text, placeholderText;
    int alignment = 0;
    int inputMode = 0;
    int maxLength = 0;
    bool password = false;
    bool editing = false;
    bool cursorShown = false;
};

}
