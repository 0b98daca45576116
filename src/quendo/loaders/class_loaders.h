// The loaders of the classes that scene files may name, as tables of what each class takes.
#pragma once

#include "src/quendo/loaders/node_loader.h"

#include <span>

namespace quendo {

struct ClassLoader {
    const char* className;
    NodeLoader* (*make)();
};

// Nodes, layers and sprites; texts; menus and buttons.
std::span<const ClassLoader> pictureLoaders();
std::span<const ClassLoader> textLoaders();
std::span<const ClassLoader> controlLoaders();

// The row of a class whose table adds to that of its base loader, and which is made by its create().
template <typename Class, const PropertyTable& table, typename Base = NodeLoader> NodeLoader* loaderOf()
{
    return new LoaderOf<Class, Base>(table);
}

}
