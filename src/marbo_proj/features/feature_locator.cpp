/*
 * Holds the one locator that registration and lookup share.
 */
#include "src/marbo_proj/features/feature_locator.h"

#include "platform/base/singleton.h"

z5::FeatureLocator* z5::FeatureLocator::getInstance() { return os::singleton<FeatureLocator>(); }
