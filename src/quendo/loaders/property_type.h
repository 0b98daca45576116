// The types of properties, by the codes that scene files store.
#pragma once

namespace quendo {

// Gives names to the property type codes and sorts them for the node loader. handleProperties()
// first folds the integer variants together, then drops ignored codes, rejects unknown ones and
// asks isAnimatable() before it remembers a base value. The numbers are part of the stored format,
// so an existing code must keep its value, and a code added after the last one needs a higher
// bound in isKnown().
struct PropertyType {
    // Unscoped on purpose of use: tables and messages handle codes as plain int, and the names
    // convert to it without a cast.
    enum Code {
        Position = 0,
        Size = 1,
        Point = 2,
        PointLock = 3,
        ScaleLock = 4,
        Degrees = 5,
        Integer = 6,
        Float = 7,
        FloatVar = 8,
        Check = 9,
        SpriteFrame = 10,
        Texture = 11,
        Byte = 12,
        Color3 = 13,
        Color4FVar = 14,
        Flip = 15,
        BlendFunc = 16,
        FntFile = 17,
        Text = 18,
        FontTTF = 19,
        IntegerLabeled = 20,
        Block = 21,
        Integer2 = 22, // the same as Integer
        KIVFile = 23,
        String = 24,
        BlockControl = 25,
        FloatScale = 26,
        FloatXY = 27,
        SkelFrame = 28,
        SpineSkel = 29,
        SpineAtlas = 30,
        FrameSet = 31,
        Percent = 32,
        Color4 = 33,
        Callbacks = 34,
        Localization = 35,
        TableviewKivFile = 36,
        PbVertsFile = 37,
        SeparatorCheck = 38,
        MinMaxGradientData = 39,
        MinMaxCurveData = 40,
        EmissionData = 41,
        FloatXYZ = 42,
        MaterialFile = 43,
        MaterialBall = 44,
        BakeDataFile = 45,
        BakeAnimation = 46,
        PolygonFile = 47,
        Wise = 48,
        TimelineEvent = 49, // of keyframes only
        SpineSkin = 50,
        PolygonVerts = 51,
        LocalizationV2 = 52,
        SpriteFrameI18n = 53,
        FontI18n = 54,
        Unused55 = 55,
        Unused56 = 56,
        FontOptConfig = 57,
        ToggleGroup = 58,
        Unused59 = 59,
        LabelConfig = 60,
        VideoConfig = 61,
    };

    // Nothing is done with these.
    static constexpr bool isIgnored(int code) { return code == Unused55 || code == Unused56 || code == Unused59; }
    // Accepts 0 to 61 without 49: 48 and 50 pass, 49 and 62 do not. Ignored codes such as 55 count
    // as known.
    static constexpr bool isKnown(int code) { return code >= Position && code <= VideoConfig && code != TimelineEvent; }

    // The node's own value can be the one that a timeline goes back to.
    static constexpr bool isAnimatable(int code)
    {
        // A type missing here gets no base value, even if a timeline animates a property of that
        // name.
        switch (code) {
        case Position:
        case ScaleLock:
        case Degrees:
        case Check:
        case SpriteFrame:
        case Byte:
        case Color3:
        case Text:
        case SkelFrame:
        case Color4:
        case SeparatorCheck:
        case PolygonVerts: return true;
        default: return false;
        }
    }
};

}
