// A node that is the root of a scene-builder file and plays that file's timelines.
#pragma once

#include "platform/engine/builder/reader.h"

namespace ad {

// The engine's loaders and timeline properties, with those that the game adds.
vestra::builder::NodeLoaderLibrary houseAdLoaders();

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
        vestra::builder::NodeLoaderLibrary library = houseAdLoaders();
        library.registerNodeLoader(className, vestra::builder::NodeLoader::of<View>());
        vestra::builder::Reader reader(std::move(library));
        auto* view = dynamic_cast<View*>(reader.readNodeGraphFromFile(file));
        if (view)
            view->animations = reader.getAnimationManager();
        return view;
    }
    template <typename View> static View* read(const std::string& className)
    {
        return read<View>(className, className + vestra::builder::kFileExtension);
    }

    vestra::RefPtr<vestra::builder::AnimationManager> animations;
};

}
