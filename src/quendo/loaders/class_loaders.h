// The loaders of the classes that scene files may name, as tables of what each class takes.
#pragma once

#include "src/quendo/loaders/node_loader.h"

#include <span>

namespace quendo {

struct ClassLoader {
    const char* className;
    NodeLoader* (*make)();
};

std::span<const ClassLoader> pictureLoaders(); // nodes, layers, sprites
std::span<const ClassLoader> textLoaders();
std::span<const ClassLoader> controlLoaders(); // menus, buttons
std::span<const ClassLoader> widgetLoaders(); // check boxes, sliders, edit boxes, progress bars, videos
std::span<const ClassLoader> listLoaders();
std::span<const ClassLoader> particleLoaders();
std::span<const ClassLoader> moduleParticleLoaders();
std::span<const ClassLoader> specialLoaders(); // polygons, mattes, the safe area
std::span<const ClassLoader> skeletonLoaders();
std::span<const std::span<const ClassLoader>> allLoaders();

// Shared by the loaders of other sprites and controls.
extern const PropertyTable spriteProperties, controlProperties;

// The row of a class whose table adds to that of its base loader, and which is made by its create().
template <typename Class, const PropertyTable& table, typename Base = NodeLoader> NodeLoader* loaderOf()
{
    return new LoaderOf<Class, Base>(table);
}

// The same for a class whose nodes need more than create().
template <const PropertyTable& properties, auto make> NodeLoader* loaderBy()
{
    struct Loader : NodeLoader {
        Loader() : NodeLoader(properties) { }
        vestra::Node* createNode(vestra::Node*, KIVReader* reader) override { return make(*reader); }
    };
    return new Loader;
}

}
