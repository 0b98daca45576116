// Switches that change how the engine and the scene readers behave. Set once at start, before the first scene is read.
#pragma once

#include <string>

namespace vestra {

// Holds settings as static values for the whole program, each with a getter and a setter that one
// VESTRA_SWITCH line generates. Nothing is ever constructed: callers use the class name, as in
// VestraConfig::setMergeScale(2). The values are inline statics, so all sources that include this
// header share one copy, and no source file has to define them. A setter only stores the value and
// tells nobody, so a change reaches just the code that calls the getter afterwards. There is no
// lock around the values.
class VestraConfig {
public:
// The field takes the getter's name with Value appended: getMergeScale is backed by
// getMergeScaleValue, which starts at 1.0f. The getter returns a copy, so a caller cannot change
// the field through it. The setter takes its argument by value and moves it in, which spares
// strings a second copy. The expansion ends in public so that the next switch's functions can be
// called from outside. An initial value must not contain a bare comma, which would split it into
// two macro arguments.
#define VESTRA_SWITCH(type, getter, setter, initial)                                                                             \
    static type getter() { return getter##Value; }                                                                               \
    static void setter(type value) { getter##Value = std::move(value); }                                                         \
                                                                                                                                 \
private:                                                                                                                         \
    static inline type getter##Value = initial;                                                                                  \
                                                                                                                                 \
public:

    // Sounds of the scene files
    VESTRA_SWITCH(bool, getQSBAudioEnable, setQSBAudioEnable, true)
    VESTRA_SWITCH(std::string, getQsbEfxPrefix, setQsbEfxPrefix, {})
    VESTRA_SWITCH(bool, pushNotificationWhenQSBSoundPlayed, setPushNotificationWhenQSBSoundPlayed, false)
    VESTRA_SWITCH(bool, isAndroidMp3ReplaceOgg, setAndroidMp3ReplaceOgg, false)
    VESTRA_SWITCH(int, minAudioCacheSupportAndroidSystemVersion, setMinAudioCacheSupportAndroidSystemVersion, 17)

    // Finding pictures
    VESTRA_SWITCH(bool, getIgnoreQSBPath, setIgnoreQSBPath, false)
    VESTRA_SWITCH(std::string, getDefaultEmptyPic, setDefaultEmptyPic, {})
    VESTRA_SWITCH(bool, getAutoAddSingleImage2Cache, setAutoAddSingleImage2Cache, false)
    VESTRA_SWITCH(bool, isPictureReplaceWebp, setPictureReplaceWebp, false)
    VESTRA_SWITCH(bool, isPictureReplaceAstc, setPictureReplaceAstc, false)
    VESTRA_SWITCH(bool, isAddImageAsyncWith2Threads, setAddImageAsyncWith2Threads, false)

    // Nodes of builder files hand their opacity and colour down
    VESTRA_SWITCH(bool, getOpacityQSBEnable, setOpacityQSBEnable, false)
    VESTRA_SWITCH(bool, getColorQSBEnable, setColorQSBEnable, false)

    // Particles
    VESTRA_SWITCH(bool, getParticleVisibleReset, setParticleVisibleReset, false)
    VESTRA_SWITCH(bool, getParticleOpacity, setParticleOpacity, false)
    VESTRA_SWITCH(bool, isParticleUpdateOptimize, setParticleUpdateOptimize, false)
    VESTRA_SWITCH(bool, isQSBParticleUseEmitrate, setQSBParticleUseEmitrate, false)
    VESTRA_SWITCH(bool, isQSBParticleUseTexturePlist, setQSBParticleUseTexturePlist, false)
    VESTRA_SWITCH(bool, isQSBParticlePositionTypeSettable, setQSBParticlePositionTypeSettable, true)
    VESTRA_SWITCH(bool, isParticlePositionTypeGroupWhenSetTexture, setParticlePositionTypeGroupWhenSetTexture, true)

    // Others
    VESTRA_SWITCH(bool, isIgnoreScaleFactor4Label, setIgnoreScaleFactor4Label, false)
    VESTRA_SWITCH(bool, isCharacterRbCache, setCharacterRbCache, true)
    VESTRA_SWITCH(bool, isScrollViewContentOffsetForceLessThanZero, setScrollViewContentOffsetForceLessThanZero, false)

    // Read by nobody; callers may still set them
    VESTRA_SWITCH(bool, isAdmobBannerMoveToUpByNumPixels, setAdmobBannerMoveToUpByNumPixels, false)
    VESTRA_SWITCH(float, getMergeScale, setMergeScale, 1.0f)

#undef VESTRA_SWITCH
};

}
