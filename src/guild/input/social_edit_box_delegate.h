// Stands behind every text field of the guild and the profile. It keeps what the player types, holds it to a length and, for
// names, to words of ASCII letters and digits, and tells its owner what happened. It shows nothing by itself.
//
//     nameFilter.bind(box, { .checkLetters = true, .onOtherKey = [this] { notice("key5"); }, .hintScene = scene });
//     if (nameFilter.verdict() == TextVerdict::fine)
//         send(nameFilter.getQuaInputText());
#pragma once

#include "platform/engine/widget/edit_box.h"
#include "src/kivutils/script_scene.h"

namespace guild {

// The first rule that a text breaks, in the order in which they are checked.
enum class TextVerdict { fine, tooShort, sensitive, otherCharacters };

struct TextFieldRules {
    int minLength = 3; // All lengths are bytes of UTF-8.
    int maxLength = 15;
    bool checkLetters = false;
    std::function<void()> onOtherKey {};

    // The scene whose hint gives way when typing begins, and comes back if the field stays empty.
    kivutils::ScriptScene hintScene {};
    std::string hideHint = "隐藏文字提示";
    std::string showHint = "显示文字提示";
};

class SocialEditBoxDelegate : public vestra::EditBoxDelegate {
public:
    using Callback = std::function<void()>;

    SocialEditBoxDelegate() = default;
    SocialEditBoxDelegate(const SocialEditBoxDelegate&) = delete;
    ~SocialEditBoxDelegate() override { unbind(); }

    // Becomes the delegate of the edit box, which is the node or lies in it. The box may outlive the filter.
    void bind(vestra::Node* field, const TextFieldRules& rules);
    void setText(const std::string& text); // Both the filter's text and that of the bound box.

    TextVerdict verdict() const; // Other characters count only with checkLetters.
    std::string getQuaInputText(); // The text cut and filtered, as it is sent to the server.
    bool haveOtherWord() const; // Also true for an empty text.
    static bool checkSensitiveWords(const std::string& text);
    static void initSensi(); // Reads the word list ahead of the first check.

    void editBoxEditingDidBegin(vestra::EditBox* box) override;
    void editBoxEditingDidEnd(vestra::EditBox* box) override;
    void editBoxTextChanged(vestra::EditBox* box, const std::string& text) override;
    void editBoxReturn(vestra::EditBox* box) override;

    Callback onBegin = [] {};
    Callback onBlank = [] {}; // Editing ended without a text.
    Callback onEnd = [] {};
    Callback onReturn = [] {};
    Callback onLessThanMin = [] {};
    Callback onMoreThanMax = [] {};
    Callback onHaveOtherKey = [] {};
    bool isSent = false; // Free for the owner.
    bool isEditing = false;
    int minLength = 3;
    int maxLength = 15;
    bool checkLength = false;
    bool checkLetters = false;
    std::string inputText; // As the box last reported it: cut to the length, but not filtered.

private:
    void unbind();
    bool isTooShort() const { return std::ssize(inputText) < minLength; }
    bool isTooLong() const { return checkLength && std::ssize(inputText) > maxLength; }
    bool needsFiltering() const { return checkLetters && !inputText.empty() && haveOtherWord(); }
    void cutInBox(vestra::EditBox* box);

    vestra::Weak<vestra::EditBox> boundBox;
};

}
