// A node that is the root of a scene-builder file and plays that file's timelines.
#pragma once

#include "platform/engine/builder/reader.h"

namespace ad {

// The engine's factories and timeline properties, with those that the game adds.
vestra::builder::NodeFactories houseAdFactories();

template <typename Base> class BuilderView : public Base, public vestra::builder::ReaderHooks {
public:
    void onEnter() override
    {
        Base::onEnter();
        if (animations && animations->getRunningSequenceName().empty())
            animations->runAnimationsForSequenceIdTweenDuration(animations->getAutoPlaySequenceId(), 0);
    }

protected:
    // Null unless the file can be read and its root is of the named class.
    template <typename View> static View* read(const std::string& className, const std::string& file)
    {
        vestra::builder::NodeFactories factories = houseAdFactories();
        factories.registerFactory(className, vestra::builder::NodeFactory::of<View>());
        vestra::builder::Reader reader(std::move(factories));
        auto* view = dynamic_cast<View*>(reader.readNodeGraphFromFile(file));
        if (view)
            view->animations = reader.getTimelinePlayer();
        return view;
    }
    template <typename View> static View* read(const std::string& className)
    {
        return read<View>(className, className + vestra::builder::kFileExtension);
    }

    vestra::RefPtr<vestra::builder::TimelinePlayer> animations;
};

}
