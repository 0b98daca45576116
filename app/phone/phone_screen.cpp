/*
 * Shows what Java asks for over the game, and sends the answer to a dialog back. The natives turn
 * their Java arguments into text on the calling thread, and showSoon carries them to the engine
 * thread, where the present PhoneScreen and the running scene are looked up. A dialog stands in a
 * ModalLayer of its own, while a notice is opened on the stage itself.
 */
#include "app/phone/phone_screen.h"

#include "app/phone/modal_layer.h"
#include "platform/engine/java/jni.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/scene/scene.h"
#include "src/tarvik_sdk/hot_update/updated_files.h"

#include <limits>

namespace {

namespace jni = vestra::jni;

constexpr char screenClass[] = "standin/Screen";
constexpr size_t mostDialogButtons = 3;

vestra::Watched<PhoneScreen> presentScreen; // used on the engine thread only

// Java calls from any thread, and also before the game has its scene.
void showSoon(std::function<void(PhoneScreen&, vestra::Node&)> show)
{
    // With a screen but no scene yet the request puts itself back in the queue; without a screen
    // it is dropped.
    vestra::runOnEngineThread([show = std::move(show)] {
        vestra::Node* stage = vestra::Director::getInstance()->getRunningScene();
        if (presentScreen && stage)
            show(*presentScreen, *stage);
        else if (presentScreen)
            showSoon(show);
    });
}

void nativeShowNotice(JNIEnv*, jclass, jstring kind, jstring detail)
{
    // The strings are read here, since a jstring is valid only during this native call and on its
    // thread.
    showSoon([kind = jni::toText(kind), detail = jni::toText(detail)](
                 auto& screen, auto& stage) { screen.showNotice(stage, kind, detail); });
}

void nativeShowDialog(JNIEnv* env, jclass, jstring title, jstring message, jobjectArray buttons)
{
    std::vector<std::string> labels;
    // LocalRef lets go of each element in turn, so a long list doesn't fill the table of local
    // references. A null array gives no labels.
    for (jsize i = 0; buttons && i < env->GetArrayLength(buttons); ++i)
        labels.push_back(jni::toText(jni::LocalRef(static_cast<jstring>(env->GetObjectArrayElement(buttons, i)))));
    showSoon([title = jni::toText(title), message = jni::toText(message), labels](
                 auto& screen, auto& stage) { screen.showDialog(stage, title, message, labels); });
}

void nativeShowAd(JNIEnv*, jclass, jstring key, jboolean isVideo)
{
    showSoon([key = jni::toText(key), isVideo](auto& screen, auto& stage) { screen.ads.showFullScreen(stage, key, isVideo); });
}

void nativeSetBanner(JNIEnv*, jclass, jstring key, jboolean visible)
{
    showSoon([key = jni::toText(key), visible](
                 auto& screen, auto& stage) { visible ? screen.ads.showBanner(stage, key) : screen.ads.hideBanner(key); });
}

JNINativeMethod native(const char* name, const char* signature, auto* function)
{
    return { const_cast<char*>(name), const_cast<char*>(signature), reinterpret_cast<void*>(function) };
}

}

PhoneScreen::PhoneScreen()
{
    filesUpdated = HotUpdate::updatedFiles().connect([](const std::vector<std::string>& names) {
        showSoon([names](auto& screen, auto& stage) { screen.showNotice(stage, "update", names.front()); });
    });
    const JNINativeMethod natives[] = {
        native("nativeShowNotice", "(Ljava/lang/String;Ljava/lang/String;)V", nativeShowNotice),
        native("nativeShowDialog", "(Ljava/lang/String;Ljava/lang/String;[Ljava/lang/String;)V", nativeShowDialog),
        native("nativeShowAd", "(Ljava/lang/String;Z)V", nativeShowAd),
        native("nativeSetBanner", "(Ljava/lang/String;Z)V", nativeSetBanner),
    };
    // Without the class or its method presentScreen stays empty, and showSoon then drops each
    // request, that of filesUpdated too.
    const jni::Method found = jni::findStatic(screenClass, "setPresent", "(Z)V");
    if (!found)
        return;
    found.env->RegisterNatives(found.type, natives, std::size(natives));
    // Set before Java hears of it, so that a request made right after setPresent finds the screen.
    presentScreen = this;
    jni::callStatic<void>(screenClass, "setPresent", !jni::clearException(found.env));
}

PhoneScreen::~PhoneScreen() { jni::callStatic<void>(screenClass, "setPresent", false); }

// --- Notices ----------------------------------------------------------------------------------------------------------

void PhoneScreen::showNotice(vestra::Node& stage, const std::string& kind, const std::string& detail)
{
    notice.close();
    notice = kivutils::ScriptScene::open(&stage, "phone_notice.quendo", { { "gone", [this] { notice.close(); } } });
    if (notice)
        notice.node()->setLocalZOrder(std::numeric_limits<int>::max());
    notice.set("kind", kind);
    notice.set("detail", detail);
    notice.run("show");
}

// --- Dialogs ----------------------------------------------------------------------------------------------------------

void PhoneScreen::showDialog(
    vestra::Node& stage, const std::string& title, const std::string& message, const std::vector<std::string>& buttons)
{
    // A dialog that is replaced this way sends no answer to Java.
    closeDialog();
    dialogLayer = ModalLayer::openOver(stage);
    const size_t count = std::min(buttons.size(), mostDialogButtons);
    kivutils::ScriptTable answers;
    // The script counts from 1 and Java from 0: the second button answers "2" and reports 1. Of
    // five labels only the first three get an answer.
    for (size_t i = 0; i < count; ++i)
        answers.push_back({ "answer", std::to_string(i + 1), [this, i] { answerDialog(static_cast<int>(i)); } });
    dialog = kivutils::ScriptScene::open(dialogLayer.get(), "phone_dialog.quendo", answers);
    // answerDialog also removes the layer opened above, which would otherwise go on blocking the
    // game.
    if (!dialog || count == 0) // nobody could answer, and the game must not wait for ever
        return answerDialog(0);

    dialog.set("title", title);
    dialog.set("message", message);
    dialog.set("buttons", count);
    // All three names are set: two labels leave button3 with an empty text.
    for (size_t i = 0; i < mostDialogButtons; ++i)
        dialog.set("button" + std::to_string(i + 1), i < count ? buttons[i] : "");
}

void PhoneScreen::answerDialog(int button)
{
    // Done first, so that a dialog that Java asks for in reply is not closed along with this one.
    closeDialog();
    jni::callStatic<void>(screenClass, "onDialogAnswered", button);
}

void PhoneScreen::closeDialog()
{
    dialog.close();
    // The member is emptied before the removal, and the strong reference holds the layer until it
    // is done. A layer that is already gone gives null.
    if (const vestra::RefPtr<vestra::Node> layer = std::exchange(dialogLayer, nullptr).get())
        layer->removeFromParent();
}
