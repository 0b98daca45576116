// Plays the samples of scenes in every language and on every screen.
#pragma once

#include "app/samples/sample_checks.h"
#include "platform/engine/object/log.h"
#include "tests/support/screen_test.h"

class SampleStage : public ScreenTest {
protected:
    SampleStage() { allowFault(""); } // Samples collect the faults themselves.

    // Each fault once, with the first case in which it showed. A scene with a size of its own is the same on all screens.
    std::string faultsOf(const std::string& name)
    {
        const json11::Json& notes = samples::notesOf(name);
        std::map<std::string, std::string> faults;
        for (const json11::Json& sample : notes["samples"].array_items()) {
            const std::string& sampleName = sample["name"].string_value();
            bool isFirst = true;
            for (const Screen* screen : { &Screen::phone, &Screen::tallPhone, &Screen::tablet }) {
                for (const char* language : { "en", "zh-cn", "ar" }) {
                    const std::string label = vestra::format(" [%s, sample %s, %s, %.0f x %.0f]", name.c_str(),
                        sampleName.c_str(), language, screen->size.width, screen->size.height);
                    const bool isNeeded
                        = isFirst || (!sampleName.empty() && (screen == &Screen::phone || notes["fillsScreen"].bool_value()));
                    for (const std::string& fault : isNeeded ? play(name, sample, *screen, language, isFirst) : Faults())
                        faults.emplace(fault, label);
                    isFirst = false;
                }
            }
        }
        for (const std::string& fault : std::exchange(taps, {}).faults())
            faults.emplace(fault, " [" + name + "]");
        std::string lines;
        for (const auto& [fault, label] : faults)
            lines += fault + label + '\n';
        return lines;
    }

private:
    using Faults = std::set<std::string>;

    Faults play(const std::string& name, const json11::Json& sample, const Screen& screen, const char* language, bool withTaps)
    {
        constexpr float frameLength = 0.1f;
        useScreen(screen);
        useLanguage(language);
        scene->setContentSize(screen.size);
        const vestra::Rect safeArea { 0, screen.notch, screen.size.width, screen.size.height - 2 * screen.notch };
        samples::PlayedSample played(name, sample, *scene, safeArea);
        const bool isWritten = !sample["name"].string_value().empty();
        played.onLook = [&] {
            frame(0); // Rows and bars are arranged when they are visited.
            samples::checkLook(played);
            if (isWritten)
                samples::checkCovers(played);
        };
        step(0);
        while (!played.hasEnded()) {
            step(frameLength);
            played.update(frameLength);
        }
        if (withTaps && isWritten)
            taps.tapAll(played, [this](float seconds) { step(seconds); });
        return played.faults;
    }

    // Visiting the nodes would take most of the time.
    void step(float seconds)
    {
        scene->setVisible(false);
        frame(seconds);
        scene->setVisible(true);
    }

    samples::TapCheck taps;
};
