/*
 * Points the asset folder at the built content while a ContentPackage lives.
 */
#include "tests/support/package.h"

ContentPackage::ContentPackage() { os::setAssetFolder(SOURCE_FOLDER "/build/content/"); }

ContentPackage::~ContentPackage() { os::setAssetFolder({}); }
