/*
 * Converts the stored message of one property into the C++ type that a setter asks for. Each
 * as<T>() reads the message field belonging to T, and some let the property's type code choose
 * between fields. Many strings are stored as indexes into the reader's string cache, and positions
 * and sizes are resolved against the parent's container. Some conversions load pictures or
 * embedded files, so calling them has effects beyond the result. Handlers are looked up by name
 * through resolve(), on the target first and then with the reader's resolver.
 */
#include "src/quendo/loaders/property_value.h"

#include "platform/engine/scene/config.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/texture/sprite_frame_cache.h"
#include "platform/engine/texture/texture_cache.h"
#include "src/engine_ext/particles/values/records.h"
#include "src/engine_ext/text/label_plus.h"
#include "src/quendo/loaders/property_type.h"
#include "src/quendo/reader/kiv_reader.h"
#include "src/quendo/schema/quendo_info.pb.h"
#include "src/quendo/timeline/positions.h"

using namespace vestra;

namespace quendo {

namespace {

// Keeps the lowest eight bits and does not clamp: 300 becomes 44 and -1 becomes 255.
uint8_t low8(int value) { return static_cast<uint8_t>(value); }

Color3B colorOf(const QuendoInfo::Color3& color) { return { low8(color.r()), low8(color.g()), low8(color.b()) }; }

Color4B colorOf(const QuendoInfo::Color4& color)
{
    return { low8(color.r()), low8(color.g()), low8(color.b()), low8(color.a()) };
}

// Wraps like low8(), here at 65536: 70000 becomes 4464. Gradient key times, alpha keys and burst
// counts pass through it.
uint16_t low16(uint32_t value) { return static_cast<uint16_t>(value); }

RRP::AnimationCurveData recordOf(const QuendoInfo::AnimationCurveData& curve)
{
    // Starts with no keys; they are then appended in stored order, without sorting by time.
    RRP::AnimationCurveData record { {}, curve.preinfinity(), curve.postinfinity() };
    for (const QuendoInfo::KeyframeData& key : curve.curve())
        record.keys.push_back({ key.time(), key.value(), key.inslope(), key.outslope() });
    return record;
}

RRP::GradientNEWData recordOf(const QuendoInfo::GradientNEWData& gradient)
{
    RRP::GradientNEWData record;
    for (const QuendoInfo::Color3BData& key : gradient.colorkeys())
        record.colorKeys.push_back({ low16(key.time()), colorOf(key.color()) });
    for (const QuendoInfo::AlphaData& key : gradient.alphakeys())
        record.alphaKeys.push_back({ low16(key.time()), low16(key.alpha()) });
    return record;
}

// The name's handler on the target itself, else with the reader's resolver. It is not called once the target is gone.
template <typename... Arguments>
std::function<void(Arguments...)> resolve(std::function<void(Arguments...)> (KIVSelectorResolver::*ask)(Ref*, const char*),
    Ref* target, const std::string& name, KIVReader& reader)
{
    std::function<void(Arguments...)> handler;
    // An empty function means that there is nothing to call, so callers have to test the handler
    // before using it.
    if (!target || name.empty())
        return handler;
    if (auto* own = dynamic_cast<KIVSelectorResolver*>(target))
        handler = (own->*ask)(target, name.c_str());
    // Asked only if the target is no resolver itself or does not know the name. The target is
    // still passed along, so the resolver can tell which object is meant.
    if (!handler && reader.getKIVSelectorResolver())
        handler = (reader.getKIVSelectorResolver()->*ask)(target, name.c_str());
    if (!handler)
        return handler;
    // Holding the target weakly keeps a stored handler from prolonging the target's life.
    return [weak = Weak<Ref>(target), handler](Arguments... arguments) {
        // The strong reference lasts for the whole call, so the target survives even if the
        // handler releases it elsewhere.
        if (const RefPtr<Ref> living = weak.get())
            handler(arguments...);
    };
}

}

Ref* PropertyValue::target(int code) const
{
    enum { DocumentRoot = 1, Owner = 2 };
    // Code 2 gives the reader's owner and 1 the document's root. Another code, such as 0, gives
    // null, from which resolve() makes an empty handler.
    return code == Owner ? reader.getOwner() : code == DocumentRoot ? reader.getAnimationManager()->getRootNode() : nullptr;
}

// --- Numbers ----------------------------------------------------------------------------------------------------------

template <> bool PropertyValue::as<bool>() const { return value.boolvalue(); }

template <> int PropertyValue::as<int>() const
{
    // Percent and ToggleGroup have message fields of their own; the other types share intvalue. A
    // Byte is cut to eight bits even when read as int, so 256 gives 0.
    switch (type) {
    case PropertyType::Percent: return value.percent().percent();
    case PropertyType::ToggleGroup: return value.togglegroup();
    case PropertyType::Byte: return low8(value.intvalue());
    default: return value.intvalue();
    }
}

template <> uint8_t PropertyValue::as<uint8_t>() const { return low8(value.intvalue()); }

template <> float PropertyValue::as<float>() const { return value.floatvalue(); }

template <> Vec2 PropertyValue::as<Vec2>() const
{
    // Only Position carries a reference corner and units. Other types, such as Point or FloatXY,
    // are returned just as stored and do not depend on the parent.
    if (type != PropertyType::Position)
        return { value.vec2().x(), value.vec2().y() };
    const QuendoInfo::Position& position = value.position();
    return getAbsolutePosition(1, { position.x(), position.y() }, position.referencecorner(), position.xunit(), position.yunit(),
        reader.getAnimationManager()->getContainerSize(parent));
}

template <> Vec3 PropertyValue::as<Vec3>() const { return { value.vec3().x(), value.vec3().y(), value.vec3().z() }; }

template <> vestra::Size PropertyValue::as<vestra::Size>() const
{
    const QuendoInfo::Size& size = value.size();
    // Width and height have separate units, so one axis may be resolved differently from the other
    // against the same container.
    return getAbsoluteSize(1, { size.width(), size.height() }, size.widthunit(), size.heightunit(),
        reader.getAnimationManager()->getContainerSize(parent));
}

template <> std::vector<Vec2> PropertyValue::as<std::vector<Vec2>>() const
{
    std::vector<Vec2> points;
    for (const QuendoInfo::Vec2& vertex : value.polygonverts().verts())
        points.push_back({ vertex.x(), vertex.y() });
    return points;
}

// --- Colours ----------------------------------------------------------------------------------------------------------

template <> Color3B PropertyValue::as<Color3B>() const { return colorOf(value.color3()); }

template <> Color4B PropertyValue::as<Color4B>() const { return colorOf(value.color4()); }

template <> ColorWithVariance PropertyValue::as<ColorWithVariance>() const
{
    const QuendoInfo::Color4FVar& color = value.color4fvar();
    return { { color.r(), color.g(), color.b(), color.a() }, { color.rvar(), color.gvar(), color.bvar(), color.avar() } };
}

template <> vestra::BlendFunc PropertyValue::as<vestra::BlendFunc>() const
{
    return { static_cast<uint32_t>(value.mode().src()), static_cast<uint32_t>(value.mode().dst()) };
}

template <> Flips PropertyValue::as<Flips>() const { return { value.flip().flipx(), value.flip().flipy() }; }

// --- Particles --------------------------------------------------------------------------------------------------------

template <> RRP::MinMaxCurveData PropertyValue::as<RRP::MinMaxCurveData>() const
{
    const QuendoInfo::MinMaxCurveData& curve = value.minmaxcurvedata();
    // Filled by position, with the minimum curve before the maximum. The state is cast without a
    // range check.
    return { static_cast<RRP::MinMaxCurveState>(curve.minmaxstate()), curve.scalar(), recordOf(curve.mincurve()),
        recordOf(curve.maxcurve()) };
}

template <> RRP::MinMaxGradientData PropertyValue::as<RRP::MinMaxGradientData>() const
{
    const QuendoInfo::MinMaxGradientData& gradient = value.minmaxgradientdata();
    // Filled by position, and the order is uneven: the gradients go maximum first, the colours
    // minimum first. Swapping two neighbours would still compile, as their types are the same, but
    // would exchange the bounds.
    return { recordOf(gradient.maxgradient()), recordOf(gradient.mingradient()), colorOf(gradient.mincolor()),
        colorOf(gradient.maxcolor()), static_cast<RRP::MinMaxGradientState>(gradient.minmaxstate()) };
}

template <> RRP::EmissionData PropertyValue::as<RRP::EmissionData>() const
{
    RRP::EmissionData record;
    for (const QuendoInfo::BurstData& burst : value.emissiondata().bursts())
        record.bursts.push_back({ burst.time(), low16(burst.count()) });
    return record;
}

// --- Texts and pictures -----------------------------------------------------------------------------------------------

template <> std::string PropertyValue::as<std::string>() const
{
    // SpineSkin stores its text directly, while the others store a cache index. FntFile also gets
    // the root path in front: with root "res/" and cached name "a.fnt" the result is "res/a.fnt".
    switch (type) {
    case PropertyType::SpineSkin: return value.stringvalue();
    case PropertyType::FntFile: return reader.getKIVRootPath() + reader.readCachedString(value.intvalue());
    default: return reader.readCachedString(value.intvalue());
    }
}

template <> SpriteFrame* PropertyValue::as<SpriteFrame*>() const
{
    std::string name, sheet;
    // A Texture stores just one name, so the frame is searched with an empty sheet. findSetter()
    // uses this branch to find out whether a texture is really a frame.
    if (type == PropertyType::Texture) {
        name = reader.readCachedString(value.intvalue());
    } else {
        name = reader.readCachedString(value.spriteframe().spriteframename());
        sheet = reader.readCachedString(value.spriteframe().spritesheet());
    }
    // Null stands for no frame chosen, and the setters check for it.
    return name.empty() ? nullptr : reader.getSpriteFrameByName(name, sheet, true);
}

template <> Texture2D* PropertyValue::as<Texture2D*>() const
{
    const std::string path = reader.getKIVRootPath() + reader.readCachedString(value.intvalue());
    return path.empty() ? nullptr : Director::getInstance()->getTextureCache()->addImage(path);
}

template <> std::vector<FramePath> PropertyValue::as<std::vector<FramePath>>() const
{
    std::vector<FramePath> paths;
    for (const QuendoInfo::SpriteFrame& entry : value.frameset().frames()) {
        const std::string& frame = reader.readCachedString(entry.spriteframename());
        const std::string& sheet = reader.readCachedString(entry.spritesheet());
        // The flag in each entry tells a frame from a sheet (true) from a path or bare name
        // (false). With root "res/", frame "a.png" without a sheet gives "res/a.png" and false;
        // with sheet "s.plist" it gives "a.png" and true, after "res/s.plist" has been added to
        // the cache. Empty frames stay in the list, so the later entries keep their positions.
        if (frame.empty() || VestraConfig::getIgnoreQSBPath()) {
            paths.push_back({ frame, false });
        } else if (sheet.empty()) {
            paths.push_back({ reader.getKIVRootPath() + frame, false });
        } else {
            SpriteFrameCache::getInstance()->addSpriteFramesWithFile(reader.getKIVRootPath() + sheet);
            paths.push_back({ frame, true });
        }
    }
    return paths;
}

// Not a plain getter: each call goes to readEmbeddedFile() again, so a setter should ask once and
// keep the result.
template <> Node* PropertyValue::as<Node*>() const { return reader.readEmbeddedFile(value.intvalue(), parent, zappetKey); }

// --- Handlers ---------------------------------------------------------------------------------------------------------

template <> MenuItemHandler PropertyValue::as<MenuItemHandler>() const
{
    const QuendoInfo::Block& block = value.block();
    return resolve(&KIVSelectorResolver::onResolveKIVQSMenuItemSelector, target(block.selectortarget()),
        reader.readCachedString(block.selectorname()), reader);
}

template <> BlockControlData PropertyValue::as<BlockControlData>() const
{
    const QuendoInfo::BlockControl& block = value.block_control();
    // The control events are returned even when no handler was found, so the handler needs its own
    // test.
    return { resolve(&KIVSelectorResolver::onResolveKIVQSControlSelector, target(block.selectortarget()),
                 reader.readCachedString(block.selectorname()), reader),
        block.controlevents() };
}

std::optional<WidgetHandler> PropertyValue::callback(AskForHandler ask) const
{
    const std::string& callbackName = reader.readCachedString(value.callbacks().callbackname());
    Ref* owner = target(value.callbacks().callbacktarget());
    // No value means that the file names no usable callback. An optional holding an empty function
    // means that one was named but nobody resolved it, and callers can tell the two apart.
    if (!owner || callbackName.empty())
        return std::nullopt;
    return resolve(ask, owner, callbackName, reader);
}

template <> WiseEventData PropertyValue::as<WiseEventData>() const
{
    const QuendoInfo::Wise& wise = value.wise();
    WiseEventData event { wise.bnkfile(), wise.eventname(), {}, wise.isforce() };
    // Without an event name the parameters are left out, although the bank file and the force flag
    // are still filled in.
    if (event.eventName.empty())
        return event;
    for (const QuendoInfo::WiseParam& parameter : wise.params())
        event.params.push_back({ .name = parameter.key(), .value = parameter.value() });
    return event;
}

// --- Localisation -----------------------------------------------------------------------------------------------------

template <> LocalizationModel PropertyValue::as<LocalizationModel>() const
{
    const QuendoInfo::LocalizationModel& model = value.localization();
    return { model.enabled(), model.usecustomfile(), model.customfilepath(), model.key() };
}

template <> LocalizationModelV2 PropertyValue::as<LocalizationModelV2>() const
{
    const QuendoInfo::LocalizationModelV2& model = value.localizationv2();
    return { model.enabled(), model.lanfile(), model.lankey() };
}

static LocalizationFonts fontsOf(const QuendoInfo::FontI18n& message, const KIVReader& reader)
{
    LocalizationFonts fonts { .enabled = message.enabled() };
    // Each language maps to a cache index; the font name found there passes through mergedFont()
    // before it is stored.
    for (const auto& [language, index] : message.value())
        fonts.fonts[language] = reader.mergedFont(reader.readCachedString(index));
    return fonts;
}

template <> LocalizationFonts PropertyValue::as<LocalizationFonts>() const { return fontsOf(value.fonti18n(), reader); }

template <> std::vector<STLabelConfig> PropertyValue::as<std::vector<STLabelConfig>>() const
{
    std::vector<STLabelConfig> labels;
    // Each label brings its own font table next to its default font file. Items keep their stored
    // order, and opacity wraps as in low8().
    for (const QuendoInfo::LabelConfigItem& item : value.labelconfig().items())
        labels.push_back({ reader.readCachedString(item.fontfile()), fontsOf(item.fonti18n(), reader), colorOf(item.fontcolor()),
            low8(item.opacity()), { item.offset().x(), item.offset().y() } });
    return labels;
}

template <> ValueMap PropertyValue::as<ValueMap>() const
{
    ValueMap pictures;
    // The pair is sheet first, frame name second, the same order in which rememberBaseValue()
    // takes a sprite frame apart.
    for (const auto& [language, frame] : value.spriteframei18n().value())
        pictures[language] = Value(ValueVector {
            Value(reader.readCachedString(frame.spritesheet())), Value(reader.readCachedString(frame.spriteframename())) });
    return pictures;
}

template <> FontOptConfig PropertyValue::as<FontOptConfig>() const
{
    const QuendoInfo::FontOptConfig& config = value.fontoptconfig();
    // The font is taken from the message as it stands, whereas the label configuration looks its
    // font file up in the string cache.
    return { config.fontttf(), colorOf(config.fontcolor()), config.fontsize(), colorOf(config.outlinecolor()),
        config.outlinesize() };
}

}
